#include <gtest/gtest.h>

#include "Core/Items.h"
#include "Core/Server/ServerInfo.h"
#include "Core/Server/ServerItemCommunity.h"
#include "Core/Server/ServerItems.h"
#include "Core/Server/ServerLevelResult.h"
#include "Json/Json.h"
#include "Json/Validator.h"

using namespace Vantrel;
using namespace Vantrel::Core;
using namespace Vantrel::Core::Server;

namespace {

TEST(ServerPaths, HoldAnyName) {
    const auto level = ItemType::Level;
    const String server = "https://h.example:8080";
    std::pair<String, String> cases[] = {
        {ServerItemDetails::GetUrl(level, "a b/c"), "/vantrel/levels/a%20b%2Fc"},
        {ServerItemDetails::GetUrl(ItemType::Post, "é+%:~{0}"), "/vantrel/posts/%C3%A9%2B%25%3A~%7B0%7D"},
        {ServerSubmitItemAction::GetUrl(level, ""), "/vantrel/levels//submit"},
        {ServerUploadItemCommunityAction::GetUrl(level, "a", "/"), "/vantrel/levels/a/community/comments/%2F/upload"},
        {ServerItemLeaderboardRecordDetails::GetUrl(level, "a", "b", "c"), "/vantrel/levels/a/leaderboards/b/records/c"},
        {ServerLevelResultInfo::GetUrl(), "/vantrel/levels/result/info"},
        {ServerItemInfo::GetShareLink(ItemType::Skin, server), "https://h.example:8080/skins/info"},
        {ServerItemDetails::GetDeepLink(ItemType::Post, Join(server, "/"), "p"), "vantrel://h.example:8080/posts/p"},
    };
    for (auto& [path, expected] : cases) EXPECT_EQ(path.ToStd(), expected.ToStd());
    EXPECT_THROW(ServerItemDetails::GetUrl(level, nullptr), Error);
    EXPECT_THROW(ServerItemDetails::GetDeepLink(level, "h.example", "p"), Error);
}

TEST(ServerForms, SendTheirAnswersAsOneText) {
    EXPECT_EQ(ServerFormData().SerializedValues(), "");
    ServerFormData data{.values = {{"type", "quick"}, {"keywords", "a b&c"}, {"é", "!*'()~"}}};
    EXPECT_EQ(data.SerializedValues(), "type=quick&keywords=a%20b%26c&%C3%A9=%21%2A%27%28%29~");

    ServerMultiOption option;
    option.values = {{{"a", "A"}}, {{"b", "B"}}, {{"c", "C"}}};
    EXPECT_EQ(option.Serialize({{true, false, true}}), "a,c");
    EXPECT_EQ(option.Serialize({{false, false, false}}), "");
    EXPECT_EQ(option.Deserialize("c,x,a"), (MultiValue{{true, false, true}}));
    EXPECT_EQ(option.Deserialize(""), (MultiValue{{false, false, false}}));
    EXPECT_THROW(option.Serialize({{true}}), RangeError);

    ServerForm form{.description = "   ", .options = Array<Shared<ServerOption>>(std::vector<Shared<ServerOption>>())};
    EXPECT_TRUE(form.CanQuickSubmit());
    form.help = "x";
    EXPECT_FALSE(form.CanQuickSubmit());
}

// Reads, validates and writes a document. Returns the new text, or the error.
template <class T> std::string Again(std::string_view json) {
    try {
        return Json::Serialize(Validator::Validate(Json::Deserialize<T>(json, ItemType::User)));
    } catch (const Error& error) {
        return error.what();
    }
}

std::string FormWith(std::string option) {
    return R"({"type":"t","title":"T","requireConfirmation":false,"options":[{"type":"toggle","query":"q","name":"n",)"
           R"("required":true,"def":false},{"query":"q","name":"n","required":false,)" + option + "}]}";
}

TEST(ServerRecords, KeepWhatTheyRead) {
    for (std::string same : {
             R"({"type":"file","minSize":0,"maxSize":2147483647})",
             R"({"type":"levelBgm","minSize":0,"maxSize":2147483647,"minLength":0,"maxLength":3.4028235e+38})",
         }) {
        EXPECT_EQ(Again<ServerFileOptionValidation>(same), same);
    }
    EXPECT_EQ(Again<ServerFileOptionValidation>(R"({"maxWidth":512,"type":"levelCover","type":"zip"})"),
        R"({"type":"levelCover","minSize":0,"maxSize":2147483647,"minWidth":0,"maxWidth":512,"minHeight":0,"maxHeight":2147483647})");

    std::string info = R"({"title":"T","buttons":[{"type":"authentication"},{"type":"level","badgeCount":0}],)"
                       R"("configuration":{"options":[]}})";
    EXPECT_EQ(Again<ServerInfo>(info), info);
    auto buttons = Json::Deserialize<ServerInfo>(info)->buttons;
    EXPECT_EQ(buttons[1].As<ServerInfoItemButton>()->type, ItemType::Level);

    auto list = Json::Deserialize<ServerItemList>(
        R"({"pageCount":-1,"items":[{"name":"u","title":"U","tags":[]}]})", ItemType::User);
    EXPECT_EQ(list->items[0]->GetType(), ItemType::User);
    auto details = Json::Deserialize<ServerItemInfo>(
        R"({"sections":[{"title":"","items":[{"name":"u","title":"U","tags":[]}],"itemType":"user"},)"
        R"({"title":"","items":[],"itemType":"replay"}]})", ItemType::Level);
    EXPECT_EQ(details->sections[0]->items[0]->GetType(), ItemType::User);
    EXPECT_EQ(Json::Deserialize<ServerSubmitItemCommunityAction::Response>(R"({"key":"","hashes":[]})")
        ->shouldNavigateCommentsToPage, -1);
}

TEST(ServerRecords, RefuseWhatIsIncomplete) {
    const std::string Fine = "fine", select = R"("type":"select","values":[{"name":"a","title":"A"}],"def":)",
        slider = R"("type":"slider","min":0,"max":1,"step":0,"def":)",
        items = R"("type":"serverItems","itemType":"level","allowOtherServers":true,"def":[],"limit":)";
    auto test = [&]<class T>(std::type_identity<T>, std::vector<std::pair<std::string, std::string>> cases) {
        for (auto& [json, expected] : cases) {
            std::string result = Again<T>(json);
            if (result.starts_with('{')) result = Fine;
            EXPECT_TRUE(result.contains(expected)) << json << " gives " << result;
        }
    };
    test(std::type_identity<ServerItemInfo>(), {{R"({"sections":[]})", Fine}, {"{}", "\"sections\" is missing"},
        {R"({"sections":[{"title":"","items":[]}]})", "\"itemType\" is missing"},
        {R"({"sections":[{"title":"","items":[],"itemType":"levels"}]})", "this is no itemType"}});
    test(std::type_identity<ServerItemList>(), {{R"({"pageCount":0,"items":[]})", Fine},
        {R"({"items":[]})", "\"pageCount\" is missing"}, {R"({"pageCount":1,"items":null})", "$.Items is null"}});
    test(std::type_identity<ServerItemDetails>(), {
        {R"({"item":{"name":"u","title":"U","tags":[]},"actions":[],"hasCommunity":false,"leaderboards":[],)"
         R"("sections":[{"itemType":"user","title":"","items":[null]}]})", "$.Sections[0].Items[0] is null"}});
    test(std::type_identity<ServerCreateItem::Response>(), {{R"({"key":"","hashes":[]})", Fine},
        {R"({"hashes":[]})", "\"key\" is missing"}, {R"({"key":"","hashes":["a",null]})", "$.Hashes[1] is null"}});
    test(std::type_identity<ServerInfo>(), {
        {R"({"title":"","buttons":[{"type":"levels"}],"configuration":{"options":[]}})", "\"levels\" is no type"}});
    test(std::type_identity<ServerFileOptionValidation>(), {{R"({"type":"json"})", "\"json\" is no type"}});
    test(std::type_identity<ServerLevelResultInfo::Response>(), {{"{}", Fine}, {R"({"submits":null})", Fine}});
    test(std::type_identity<ServerForm>(), {
        {FormWith(select + R"("a")"), Fine}, {FormWith(select + R"("A")"), "$.Options[1].Def is not a valid value"},
        {FormWith(slider + "1"), Fine}, {FormWith(slider + "1.5"), "$.Options[1].Def is out of range"},
        {FormWith(R"("type":"multi","values":[],"def":[true])"), "$.Options[1].Def does not match"},
        {FormWith(items + "0"), Fine}, {FormWith(items + "-1"), "$.Options[1].Def is out of range"},
        {FormWith(R"("type":"serverItem","itemType":"level","allowOtherServers":true,"def":null)"), Fine},
        {FormWith(R"("type":"collectionItem")"), "\"itemType\" is missing"},
        {FormWith(R"("type":"collectionItem","itemType":11)"), "$.Options[1].ItemType is not a valid value"},
        {FormWith(R"("type":"number","def":1)"), "\"number\" is no type"}});
}

}  // namespace
