#include "draw/Picture.h"

#include <gtest/gtest.h>

#include "crypto/Crypto.h"

using namespace Vantrel;

// Two by two pixels, in two scans.
constexpr const char* GreyJpeg =
    "/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDABALDA4MChAODQ4SERATGCgaGBYWGDEjJR0oOjM9PDkzODdASFxOQERXRTc4UG1RV19iZ2hnPk1xeXBk"
    "eFxlZ2P/wgALCAACAAIBAREA/8QAFAABAAAAAAAAAAAAAAAAAAAABf/aAAgBAQAAAAE//9oACAEBAAAAEH//2Q==";
// Two pixels, in grey with one shade that is transparent.
constexpr const char* GreyPng =
    "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAAAAADRSSBWAAAAAnRSTlMAyOMsh7oAAAALSURBVHicY0g5AQABkwEtgUO+dgAAAABJRU5ErkJggg==";
// One pixel, in a printer's four inks.
constexpr const char* InkJpeg =
    "/9j/7gAOQWRvYmUAZAAAAAAA/9sAQwABAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEBAQEB"
    "/8AAFAgAAQABBEMRAE0RAFkRAEsRAP/EABUAAQEAAAAAAAAAAAAAAAAAAAoI/8QAFBABAAAAAAAAAAAAAAAAAAAAAP/aAA4EQwBNAFkASwAAPwBICHxj"
    "z+H/2Q==";

TEST(Picture, DecodesWhatItEncodesWithTheLowestRowFirst) {
    Draw::Picture picture{1, 2, {255, 0, 0, 255, 0, 0, 255, 128}};
    std::string file = Draw::EncodePng(picture);
    auto read = Draw::DecodePicture(file);
    EXPECT_EQ(read.height, 2);
    EXPECT_EQ(read.pixels, picture.pixels);
    EXPECT_EQ(Draw::MakeTexture(read)->Pixels()[2], 0);

    auto jpeg = Draw::DecodePicture(*Crypto::FromBase64(GreyJpeg));
    EXPECT_EQ(jpeg.width, 2);
    EXPECT_EQ(jpeg.pixels[3], 255);

    using Pixels = std::vector<uint8_t>;
    EXPECT_EQ(Draw::DecodePicture(*Crypto::FromBase64(GreyPng)).pixels, (Pixels{100, 100, 100, 255, 200, 200, 200, 0}));
    EXPECT_EQ(Draw::DecodePicture(*Crypto::FromBase64(InkJpeg)).pixels, (Pixels{200, 100, 50, 255}));
}

TEST(Picture, BecomesSmallerWhenNoScreenCanShowIt) {
    Draw::Picture large{8000, 30, {}};
    for (int i = 0; i < large.width * large.height; ++i) {
        bool isOpaque = i % 2 == 0;  // columns of red and of transparent green
        for (int channel : {isOpaque ? 200 : 0, isOpaque ? 0 : 255, 0, isOpaque ? 255 : 0}) {
            large.pixels.push_back(static_cast<uint8_t>(channel));
        }
    }
    auto read = Draw::DecodePicture(Draw::EncodePng(large));
    EXPECT_EQ(read.width, 4000);
    EXPECT_EQ(read.height, 15);
    EXPECT_EQ(std::vector(read.pixels.end() - 4, read.pixels.end()), (std::vector<uint8_t>{200, 0, 0, 127}));

    // All pictures together have a limit: the more memory they take, the smaller new ones become.
    std::string file = Draw::EncodePng({1000, 1000, std::vector<uint8_t>(4'000'000)});
    auto held = New<Draw::Texture>(8192, 16384);
    EXPECT_EQ(Draw::DecodePicture(file).width, 500);
    held->Destroy();
    EXPECT_EQ(Draw::DecodePicture(file).width, 1000);
}

TEST(Picture, KeepsTheLibraryFromWhatAPngFileHasBesideThePicture) {
    std::string file = Draw::EncodePng({1, 1, {1, 2, 3, 4}});
    constexpr size_t AfterHeader = 33;
    file.insert(AfterHeader, std::string("\0\0\0\0t3xtabcd", 12));  // it would refuse this name
    EXPECT_EQ(Draw::DecodePicture(file).pixels, (std::vector<uint8_t>{1, 2, 3, 4}));
}

TEST(Picture, RefusesGiantsAndOtherFilesBeforeDecodingThem) {
    std::string file = Draw::EncodePng({1, 1, {1, 2, 3, 4}}), giant = file, cutOff = file;
    cutOff[33] = 0x7f;  // a chunk that claims to go on beyond the end
    giant[17] = 1;
    std::string late = file;  // another chunk stands where the size is looked for
    late.insert(8, std::string("\0\0\0\x8" "abCd" "\0\0\0\1\0\0\0\1" "\0\0\0\0", 20));
    std::string endless = *Crypto::FromBase64(GreyJpeg);  // the same scan again and again
    size_t scan = endless.find("\xff\xda"), end = endless.rfind("\xff\xd9"), size = endless.find("\xff\xc2") + 5;
    for (std::string again = endless.substr(scan, end - scan); endless.size() < 10000;) endless.insert(end, again);
    EXPECT_EQ(Draw::DecodePicture(endless).width, 2) << "which costs little in a small picture";
    endless[size] = endless[size + 2] = 0x1f;  // eight thousand pixels to each side
    std::string hidden = endless;              // behind an unknown marker, which the library skips to find a restart
    hidden.insert(hidden.find("\xff\xda", scan + 2), "\xff\x02\xff\xff");
    hidden.insert(scan, std::string("\xff\xdd\0\4\0\1", 6));
    std::string arithmetic = *Crypto::FromBase64(GreyJpeg);
    arithmetic[arithmetic.find("\xff\xc2") + 1] = '\xca';
    for (const std::string& bad : {std::string(), std::string("GIF89a"), file.substr(0, 40), giant, cutOff,
             std::string("\xff\xd8\xff\xff"), late, endless, hidden, arithmetic}) {
        EXPECT_THROW(Draw::DecodePicture(bad), Error);
    }
    CancellationSource left;
    left.Cancel();
    EXPECT_THROW(Draw::DecodePicture(file, left.Token()), Cancelled);
}
