#include "Internationalization/Catalogue.h"

#include <gtest/gtest.h>

#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "I18n/Web.h"
#include "Internationalization/ForSource.h"

using namespace Vantrel;

namespace {

TEST(Catalogue, CodeAndTranslationsReachTheSameCell) {
    EXPECT_EQ(I18n::FindText("Common.Tip.Title"), I18n::Common.Tip.Title.Ref());
    EXPECT_EQ(I18n::FindText("Texts.#UI_Combo"), I18n::Texts.UiCombo.Ref());
    Dep<String> label = I18n::Common.Ok;
    I18n::FindText("Common.Ok").Set("Gut");
    EXPECT_EQ(label.Value(), "Gut");
    for (auto path : {"", "Common", "Common.Tip", "common.Ok", "Common.Ok ", "Texts.UI_Combo", "Texts.#UI_COMBO", "Zzz"}) {
        EXPECT_TRUE(I18n::FindText(path).IsAbsent()) << path;
    }
}

TEST(Catalogue, FilledTextFollowsItsWordsAndItsValues) {
    auto words = I18n::Web.ServerHttpError.Ref();
    Ref<String> message("{0}");
    Dep<String> label = I18n::Web.ServerHttpError(message), other = I18n::Web.ServerHttpError("busy");
    EXPECT_EQ(label.Value(), "Server response: {0}");
    message.Set(nullptr);
    EXPECT_EQ(label.Value(), "Server response: ");
    message.Set("late");
    words.Set("Antwort: {0}");
    EXPECT_EQ(label.Value(), "Antwort: late");
    EXPECT_EQ(other.Value(), "Antwort: busy");
    words.Set("{1} {");  // a translation may say anything
    EXPECT_EQ(label.Value(), "{1} {");
}

TEST(Catalogue, InsertedTextKeepsItsOwnDirection) {
    const auto& text = I18n::Routes.Server.Multiplayer.Play.Selecting.Description.Other;
    EXPECT_EQ(text("Ann").Value(), "Ann is selecting...");
    EXPECT_EQ(text("ليلى#0104").Value(), "\u2068ليلى#0104\u2069 is selecting...");
    text.Ref().Set("{0} يختار");
    EXPECT_EQ(text("Ann").Value(), "\u2068Ann\u2069 يختار");
}

TEST(Catalogue, EachKindOfItemsHasItsOwnTexts) {
    for (auto kind : Core::ItemTypeUtils::Values()) {
        auto name = Core::ItemTypeUtils::GetName(kind);
        auto title = I18n::ForKind(kind, I18n::Routes.Server.Lists, [](auto& texts) { return texts.ShareSuccess.Title; });
        auto error = I18n::ForSource(I18n::Source::Kvx, kind, [](auto& texts) { return texts.List.Error; });
        EXPECT_EQ(I18n::ForKind(kind, I18n::Routes.Server.Home).Ref(), I18n::TextAt(Join("Routes.Server.Home.", name)));
        EXPECT_EQ(title.Ref(), I18n::TextAt(Join("Routes.Server.Lists.", name, ".ShareSuccess.Title")));
        EXPECT_EQ(error.Ref(), I18n::TextAt(Join("Clients.Kvx.", name, ".List.Error")));
    }
    EXPECT_THROW(I18n::ForKind(Core::ItemType(11), I18n::Routes.Server.Home), Error);
}

}  // namespace
