#include <gtest/gtest.h>

#include "AppData/Repository.h"
#include "Assets.h"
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
