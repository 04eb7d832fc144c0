#include <gtest/gtest.h>

#include "Core/Content/ContentInfo.h"
#include "Core/Items.h"
#include "Core/LevelData.h"
#include "Core/Localization.h"
#include "Core/ReplayData.h"
#include "Core/Server/ServerInfo.h"
#include "Core/Server/ServerItemCommunity.h"
#include "Core/Server/ServerItems.h"
#include "Core/Server/ServerLevelResult.h"
#include "Core/Service/ServiceUserProfile.h"
#include "Internationalization/Catalogue.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "files/Gzip.h"
#include "support/ContentServer.h"
#include "support/Frames.h"
#include "web/HttpRequest.h"

using namespace Vantrel;
using namespace Vantrel::Core;
using namespace Vantrel::Core::Server;

namespace {

class SampleServerTest : public testing::Test {
protected:
    Testing::ContentServer server{Testing::Content::SampleServer()};

    std::string Get(const String& path) {
        auto request = Web::HttpRequest::Get(server.Address() + path.ToStd());
        request.Send();
        RunFramesUntil([&] { return request.IsDone(); });
        EXPECT_EQ(request.Status(), 200) << path.View();
        return *request.Body();
    }
    // Reads a document, and validates it as the program does.
    template <class T, class... Kind>
    Shared<T> Read(const String& path, Kind... kind) {
        try {
            return Validator::Validate(Json::Deserialize<T>(Get(path), kind...));
        } catch (const Error& error) {
            throw Error(Join(path, ": ", error.what()).ToStd());
        }
    }
    template <class T>
    Shared<T> ReadFile(const Shared<Vrl>& file) {
        return Validator::Validate(Json::Deserialize<T>(Files::Gunzip(Get(file->url))));
    }
};

}  // namespace

TEST_F(SampleServerTest, WhateverAVisitorOpensIsThere) {
    server.hasMembers = true;
    EXPECT_GT(Read<ServerInfo>("/vantrel/info")->buttons.Size(), 10);
    EXPECT_EQ(Read<Content::ContentInfo>("/info.json")->themes.Size(), 5);
    EXPECT_EQ(Read<Service::ServiceUserProfile>("/users/handle/0101")->name, "Juniper");
    EXPECT_EQ(Read<ServerLevelResultInfo::Response>("/vantrel/levels/result/info")->submits.Size(), 1);
    Read<ServerItemInfo>("/vantrel/levels/info?type=event", ItemType::Level);
    for (ItemType kind : ItemTypeUtils::Values()) {
        Read<ServerItemInfo>(ServerItemInfo::GetUrl(kind), kind);
        auto list = Read<ServerItemList>(ServerItemList::GetUrl(kind), kind);
        EXPECT_FALSE(list->searches.IsNull()) << "else it cannot be searched";
        if (kind == ItemType::Level) EXPECT_GE(list->pageCount, 10);
        for (auto& item : list->items) {
            EXPECT_TRUE(item->IsCompatible()) << item->Title().View();
            auto details = Read<ServerItemDetails>(ServerItemDetails::GetUrl(kind, item->Name()), kind);
            Read<ServerItemCommunityInfo>(ServerItemCommunityInfo::GetUrl(kind, item->Name()));
            Read<ServerItemCommunityCommentList>(ServerItemCommunityCommentList::GetUrl(kind, item->Name()));
            for (auto& board : details->leaderboards) {
                Read<ServerItemLeaderboardDetails>(ServerItemLeaderboardDetails::GetUrl(kind, item->Name(), board->name));
                auto records = Read<ServerItemLeaderboardRecordList>(
                    ServerItemLeaderboardRecordList::GetUrl(kind, item->Name(), board->name))->records;
                auto best = Read<ServerItemLeaderboardRecordDetails>(
                    ServerItemLeaderboardRecordDetails::GetUrl(kind, item->Name(), board->name, records[0]->name));
                EXPECT_EQ(best->replays[0]->level->title, item->Title());
            }
        }
    }
    auto level = Read<ServerItemList>("/vantrel/levels/list?page=1", ItemType::Level)->items[0].As<LevelItem>();
    EXPECT_GT(ReadFile<LevelData>(level->data)->entities.Size(), 20);
    auto replay = Read<ServerItemList>("/vantrel/replays/list", ItemType::Replay)->items[0].As<ReplayItem>();
    auto played = ReadFile<ReplayData>(replay->data);
    EXPECT_EQ(played->entities.Size(), ReadFile<LevelData>(replay->level->data)->entities.Size());
    ReadFile<ReplayConfiguration>(replay->configuration);
}

TEST_F(SampleServerTest, EveryLanguageHasAllTextsWithTheirGaps) {
    auto gapsOf = [](std::string_view words) {
        std::string gaps;
        for (char number = '0'; number <= '9'; ++number) {
            if (words.contains(std::string{'{', number, '}'})) gaps += number;
        }
        return gaps;
    };
    auto languages = Json::Deserialize<Array<Shared<AvailableLocalization>>>(Get("/list.json"));
    EXPECT_GT(languages.Size(), 1);
    for (auto& language : languages) {
        std::map<std::string, std::string> texts;
        for (auto& entry : Json::Deserialize<Array<Shared<LocalizationEntry>>>(Get(Join("/", language->name, ".json")))) {
            texts[entry->key.ToStd()] = entry->value.ToStd();
        }
        for (auto& row : I18n::Rows) {
            auto text = texts.extract(std::string(row.path));
            ASSERT_FALSE(text.empty()) << row.path << " is missing in tests/content/languages/" << language->name.View();
            EXPECT_EQ(gapsOf(text.mapped()), gapsOf(row.words)) << row.path;
            if (language->name == "en") EXPECT_EQ(text.mapped(), I18n::TextAt(row.path).Get().ToStd());
        }
        EXPECT_TRUE(texts.empty()) << "No screen has " << texts.begin()->first;
    }
}

TEST_F(SampleServerTest, APageShowsNoItemTwice) {
    std::set<std::string> shown;
    for (auto& section : Read<ServerItemInfo>("/vantrel/levels/info", ItemType::Level)->sections) {
        for (auto& item : section->items) EXPECT_TRUE(shown.insert(item->Name().ToStd()).second) << item->Title().View();
    }
    EXPECT_GT(shown.size(), 20u);
    for (auto& section : Read<ServerItemInfo>("/vantrel/levels/info?maxRating=4", ItemType::Level)->sections) {
        for (auto& item : section->items) {
            if (auto level = item.As<LevelItem>()) EXPECT_LE(level->rating, 4) << "the player wants none that is harder";
        }
    }
}

TEST_F(SampleServerTest, PostsAreNewUntilOneLooks) {
    EXPECT_TRUE(Get("/vantrel/info").contains("badgeCount"));
    Get("/vantrel/posts/info");
    EXPECT_FALSE(Get("/vantrel/info").contains("badgeCount"));
}

TEST_F(SampleServerTest, SearchesNarrowTheList) {
    auto find = [&](const char* queries) {
        std::string titles;
        auto list = Read<ServerItemList>(Join("/vantrel/levels/list?", queries), ItemType::Level);
        for (auto& item : list->items) titles += (titles.empty() ? "" : "/") + item->Title().ToStd();
        return titles;
    };
    EXPECT_EQ(find("keywords=kettle"), "Kettle Song/Kettle Song (Full Boil)");
    EXPECT_EQ(find("title=song&artists=quiet%20thursday"), "Kettle Song");
    EXPECT_EQ(find("titles=porch%20swing%20blues%0Amoth%20season&sort=title"), "Moth Season/Porch Swing Blues");
    EXPECT_EQ(find("tags=%23METAL%2C%23FOLK&keywords=apple"), "Black Apple");
    EXPECT_EQ(find("authors=%5B%7B%22address%22%3A%22%22%2C%22name%22%3A%220101%22%7D%5D&keywords=zzz"), "");
    EXPECT_EQ(find("minRating=21"), "");
}
