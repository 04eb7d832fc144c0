#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Resources/Repository.h"
#include "support/Frames.h"

using namespace Vantrel;

TEST(AssetsTest, EverythingInTheCatalogueIsThere) {
#define ICON(Name, ...) EXPECT_TRUE(Assets::Name.Get()) << #Name;
#define SHAPE ICON
#define STRIP ICON
#define PICTURE ICON
#define MATERIAL ICON
#define SOUND ICON
#define LAZY_SOUND(Name, ...) EXPECT_FALSE(Await(Assets::Name.Load()).IsNull()) << #Name;
#include "../assets/Catalogue.inc"
    EXPECT_EQ(Assets::PackagedResourceHashes().size(), 4u);
    for (const String& hash : Assets::PackagedResourceHashes()) {
        EXPECT_EQ(AppData::Repository::GetHash(*Await(Assets::GetPackagedResource(hash))), hash) << "the recipe has changed";
    }
    EXPECT_THROW(Await(Assets::GetPackagedResource("0000")), Error);
}

// A glyph that reached into the next cell would be cut off, and show beside the neighbour.
TEST(AssetsTest, GlyphsKeepWithinTheirCells) {
    struct Sheet {
        const Asset<Assets::Texture>& picture;
        int columns, rows;
    };
    for (auto& [picture, columns, rows] : std::initializer_list<Sheet>{{Assets::NormalBackgroundNormal, 10, 2},
             {Assets::BoldBackgroundNormal, 10, 2}, {Assets::JudgmentBackgroundNormal, 1, 4}, {Assets::ErrorBackgroundNormal, 5, 4}}) {
        const Draw::Texture& sheet = *picture.Get();
        int width = sheet.Width() / columns, height = sheet.Height() / rows, bytes = sheet.BytesPerPixel();
        for (int i = 0; i < sheet.Width() * sheet.Height(); ++i) {
            int x = i % sheet.Width(), y = i / sheet.Width();
            if (x % width != 0 && (x + 1) % width != 0 && y % height != 0 && (y + 1) % height != 0) continue;
            ASSERT_EQ(sheet.Pixels()[i * bytes + bytes - 1], 0) << columns << " columns: " << x / width << ", " << y / height;
        }
    }
}

TEST(AssetsTest, IconsAreFoundByTheKeysOfServersLetterForLetter) {
    EXPECT_EQ(Assets::GetIcon("globe"), Assets::IconGlobe.Get());
    EXPECT_EQ(Assets::GetIcon("sortDown19"), Assets::IconSortDown19.Get());
    EXPECT_EQ(Assets::GetIcon("xMark"), Assets::IconXMark.Get());
    for (const char* key : {"Globe", "sortdown19", "", "play", "\xC3\xA9", static_cast<const char*>(nullptr)}) {
        EXPECT_FALSE(Assets::GetIcon(key)) << (key ? key : "null");
    }
    EXPECT_EQ(Assets::GetTexture(Core::ItemType(2)), Assets::Level.Get());
    EXPECT_THROW(Assets::GetTexture(Core::ItemType(11)), Error);
}

TEST(AssetsTest, WhatIsMissingIsNullAndSaidSo) {
    int errors = 0;
    auto before = SetLogSink([&](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });
    Asset<Assets::Texture> missing("Missing.Texture2D", Assets::LoadTones);
    EXPECT_FALSE(missing.Get());
    EXPECT_FALSE(missing.Get());
    EXPECT_EQ(errors, 2) << "each use tries again";
    SetLogSink(before);

    LazyAsset lazy("_Missing.TextAsset");
    Task<Bytes> first = lazy.Load(), second = lazy.Load();
    EXPECT_THROW(Await(first), Error);
    EXPECT_THROW(Await(second), Error);
    EXPECT_TRUE(lazy.Load().Result().IsNull());
    EXPECT_EQ(Assets::Transparent.Get()->Pixels()[0], 0);
}
