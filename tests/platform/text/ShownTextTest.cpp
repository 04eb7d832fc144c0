#include <gtest/gtest.h>

#include <ctime>

#include "base/Frame.h"
#include "loop/Display.h"
#include "text/Characters.h"
#include "text/GlyphAtlas.h"
#include "text/ShownText.h"

namespace Vantrel::Text {

// A text on a canvas with one unit to a pixel.
struct ShownTextTest : testing::Test {
    ShownTextTest() {
        Display::SetSize(1422, 800);
        text.GetObject().SetParent(canvas.Get());
        text.GetObject().rect.anchorMin = text.GetObject().rect.anchorMax = {0.5f, 0.5f};
        Resize(300, 200);
    }
    ~ShownTextTest() override {
        Scene::Object::DestroyAll();
        canvas = object = nullptr;
        Counted::EmptyBin();
    }
    void Resize(float width, float height) { text.GetObject().rect.sizeDelta = {width, height}; }
    std::span<const Scene::Vertex> Draw() {
        painter.Collect(*canvas);
        return painter.Vertices();
    }

    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas");
    Handle<Scene::Object> object = Scene::Object::Create<ShownText>("Text");
    ShownText& text = *object->Get<ShownText>();
    Scene::Painter painter;
};

TEST_F(ShownTextTest, MeasuresWrapsAndDrawsEveryScript) {
    for (const char* sample : {"A title by somebody else", "Τίτλος από κάποιον άλλον", "عنوان من شخص آخر تماما",
             "誰か他の人のタイトルです", "다른 사람이 지은 제목입니다"}) {
        text.text = sample;
        float width = text.PreferredWidth(), lineHeight = text.font.LineHeight();
        EXPECT_EQ(text.PreferredHeight(width), lineHeight) << sample;
        EXPECT_EQ(text.PreferredHeight(width * 0.7f), 2 * lineHeight) << sample;

        Resize(width * 0.7f, 200);
        std::span<const Scene::Vertex> glyphs = Draw();
        EXPECT_GT(glyphs.size(), 40u) << sample;
        for (const Scene::Vertex& corner : glyphs) {
            ASSERT_NEAR(corner.x, 711, width * 0.35f + 3) << sample;  // within the rectangle
            ASSERT_GE(corner.y, 495 - 2 * lineHeight) << sample;      // on the two upper lines
        }
    }
}

TEST_F(ShownTextTest, ShrinksToFitAndNoFurther) {
    struct Case {
        const char* text;
        int size, smallest, shownSize, shownLines;
    };
    Resize(200, 40);
    for (auto [shown, size, smallest, shownSize, shownLines] : {
             Case{"Fits", 32, 16, 32, 1},
             {"Konfigurationen", 36, 18, 26, 1},  // as one word
             {"Two lines at the smallest size", 32, 16, 16, 2},
             {"Donaudampfschifffahrtsgesellschaft", 20, 10, 11, 1},
             {"Donaudampfschifffahrtsgesellschaft", 32, 16, 16, 2},  // too long at any size, so it is broken
             {"Much too long for its place, wherever it may end in the end", 21, 10, 13, 2},
             {"Keeps its size, being no label", 32, 0, 32, 1},
         }) {
        text.text = shown;
        text.font.size = size;
        text.smallestSize = smallest;
        EXPECT_NEAR(text.CaretAt(0).height, shownSize * 1.2f, 0.01f) << shown;
        Draw();
        std::vector<Rect> lines;
        text.AddBoxes(0, 1000, lines);
        EXPECT_EQ(std::ssize(lines), shownLines) << shown;
    }
    text.text = "Low";
    text.smallestSize = 16;
    Resize(200, 30);
    EXPECT_NEAR(text.CaretAt(0).height, 30, 0.01f);
}

// Links and selections lie on boxes around characters, one for each line.
TEST_F(ShownTextTest, FindsCharactersAndBack) {
    text.text = "🎵 one two three\nnext";
    Resize(150, 200);
    std::vector<Rect> boxes;
    text.AddBoxes(3, 16, boxes);  // "one two three"
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_GT(boxes[0].x, -75);
    EXPECT_EQ(boxes[1].x, -75);
    EXPECT_FLOAT_EQ(boxes[0].y, 100 - text.font.LineHeight());
    EXPECT_FLOAT_EQ(boxes[1].y, boxes[0].y - text.font.LineHeight());
    for (int character : {0, 2, 3, 12, 17}) {
        Rect caret = text.CaretAt(character);
        EXPECT_EQ(text.CharacterAt(caret.Center() + Vector2{1, 0}), character);
    }

    // Cut off at the bottom: what is not shown has no box.
    Resize(150, 50);
    boxes.clear();
    text.AddBoxes(17, 21, boxes);
    EXPECT_TRUE(boxes.empty());

    // The first character of a text from right to left is on the right.
    text.text = "عنوان";
    EXPECT_GT(text.CaretAt(0).x, text.CaretAt(4).x);
    EXPECT_EQ(text.CharacterAt(text.CaretAt(2).Center() - Vector2{1, 0}), 2);
    text.text = "ask ليلى\n";  // the name's first letter is the last one on the right
    boxes.clear();
    text.AddBoxes(0, 5, boxes);
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_GT(boxes[1].x, boxes[0].Max().x + 10);
    EXPECT_EQ(text.CaretAt(8).x, text.CaretAt(8, true).x) << "at the end of the line, behind the name";
    text.text = "ask ليلى now";  // wrapped: the blank that ends the first line stands on its right
    boxes.clear();
    text.AddBoxes(7, 9, boxes);
    EXPECT_LT(boxes.at(0).Max().x, text.CaretAt(4).x - 10);
    text.text = "ليلى#0104";  // but the number of such a name is read from left to right, with its sign
    Resize(500, 50);
    for (int character = 4; character < 8; ++character) EXPECT_LT(text.CaretAt(character).x, text.CaretAt(character + 1).x);
    // A name within a sentence does not change the sentence's direction, wherever it stands.
    for (const char* sentence : {"\u2068ليلى\u2069 waits", "wait for \u2068ليلى\u2069."}) {
        text.text = sentence;
        EXPECT_GT(text.CaretAt(Text::CountCharacters(sentence)).x, text.CaretAt(0).x + 50) << sentence;
    }
    text.text = "\u2068Ann\u2069 هنا";
    EXPECT_LT(text.CaretAt(9).x, text.CaretAt(1).x);
    Resize(150, 50);
    text.anchor = Anchor::LowerRight;
    text.text = "end";
    EXPECT_FLOAT_EQ(text.CaretAt(3).x, 75);
    EXPECT_FLOAT_EQ(text.CaretAt(3).y, -25);
}

TEST_F(ShownTextTest, MarksStayAtTheirLetter) {
    auto repeat = [](std::string_view mark, int count) {
        std::string all;
        while (count-- > 0) all += mark;
        return String(all);
    };
    auto layOut = [](const String& shown) { return *LayOut(shown); };
    String accents = repeat("\u0301", 5000), joined = repeat("\u0301\u200d", 5000);
    for (const String& many : {accents, joined}) {
        auto cut = layOut(Join("a", many, "b"));
        EXPECT_LT(std::ranges::max(cut.glyphs, {}, [](auto& glyph) { return glyph.pen.y; }).pen.y, 3);
        EXPECT_FLOAT_EQ(cut.width, layOut("ab").width);
        ASSERT_EQ(std::ssize(cut.characters), CountCharacters(many.View()) + 2);
        EXPECT_FLOAT_EQ(cut.characters[4000].x, cut.characters.back().x);
    }
    // Every script is drawn completely, up to the last mark: Thai, Hindi, Tibetan, Hebrew and Arabic, a family, a flag.
    auto draw = [&](std::string_view written) {
        std::vector<std::tuple<uint32_t, float, float>> glyphs;
        for (auto& glyph : layOut(String(written)).glyphs) glyphs.emplace_back(glyph.index, glyph.pen.x, glyph.pen.y);
        return glyphs;
    };
    for (std::string_view written : {"ที่นี่", "क्ष्म्यै", "ཧྐྵྨླྺྼྻྂ", "שָּׁ", "مُحَمَّدٌ", "👨‍👩‍👧‍👦", "🏴󠁧󠁢󠁷󠁬󠁳󠁿"}) {
        EXPECT_NE(draw(written), draw(Slice(written, 0, CountCharacters(written) - 1))) << written;
    }
}

TEST_F(ShownTextTest, ALetterMayBeWiderThanItsLine) {
    std::string signs;  // all of them and the skin tone are one letter, in which a line could end
    for (int i = 0; i < 40; ++i) signs += "\U000110bd";
    for (const std::string& shown : {signs + "🏽\u200daa", std::string("🏽🏽\u200daa"), std::string(" \u05b8\U00010516")}) {
        for (float width : {0.1f, 1.0f, 10.0f}) {
            EXPECT_EQ(std::ssize(LayOut(shown, {}, {.width = width})->characters), CountCharacters(shown));
        }
    }
    auto lines = LayOut(" \u0304 seven letters of aVeryLongWord", {}, {.width = 5})->lines;
    EXPECT_EQ(lines.at(1).firstCharacter, 9) << "an accent on a blank must not let shorter words be broken";
}

// Compares with an ordinary text of the same length, since the machine may be slow or busy.
TEST_F(ShownTextTest, LongWordsCostNotMuchMoreThanShortOnes) {
    auto measure = [this](const std::string& word, int count) {
        std::string all;
        for (int i = 0; i < count; ++i) all += word;
        auto start = std::clock();
        text.text = all;
        EXPECT_GT(text.PreferredHeight(300), 10000);
        text.smallestSize = 16;
        Draw();
        return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    };
    double ordinary = measure("seven ", 7000);
    EXPECT_LT(measure("x", 40000), 10 * ordinary + 0.1);
    EXPECT_LT(measure("漢", 20000), 10 * ordinary + 0.1);
    std::string han;
    for (int i = 0; i < 20000; ++i) han += "漢";
    EXPECT_EQ(LayOut(han + "\n" + han)->lines.size(), 2u);
}

// While a text grows, its glyphs are stretched. They are rendered again once it has come to rest.
TEST_F(ShownTextTest, DrawsGlyphsAtTheirSizeOnTheScreen) {
    text.text = "I";
    auto density = [&] {
        std::span<const Scene::Vertex> glyph = Draw();
        return (glyph[2].u - glyph[0].u) * 2048 / (glyph[2].x - glyph[0].x);
    };
    EXPECT_FLOAT_EQ(density(), 1);
    object->rect.scale = {2, 2};
    EXPECT_FLOAT_EQ(density(), 0.5f);
    EXPECT_FLOAT_EQ(density(), 1);
    object->rect.rotation = 30;
    EXPECT_GT(Draw()[1].x, 0);
}

// A field cuts off what runs past its sides, but not the dots and vowels below a line, without which words are others.
TEST_F(ShownTextTest, FieldsShowMarksBelowTheirLine) {
    Resize(300, text.font.LineHeight());
    for (const char* sample : {"علي", "ฎู"}) {
        text.text = sample;
        text.editing.reset();
        auto lowest = [&] { return std::ranges::min(Draw(), {}, &Scene::Vertex::y).y; };
        float expected = lowest();
        text.editing = {.text = sample};
        EXPECT_EQ(lowest(), expected) << sample;
    }
}

TEST_F(ShownTextTest, TheAtlasMakesRoomForNewGlyphs) {
    GlyphAtlas& atlas = GlyphAtlas::Get();
    atlas.Clear();
    Resize(1422, 800);
    text.font.size = 300;
    auto drawFrame = [&, frame = 0](char32_t first) mutable {
        Frame::Begin(++frame);
        std::string shown;
        for (char32_t character = first; character < first + 8; ++character) shown += {char(0xe4), char(0xb8 + character / 64), char(0x80 + character % 64)};
        text.text = shown;
        Draw();
        return painter.Batches()[0].texture;
    };
    for (char32_t first = 0; first < 448; first += 8) ASSERT_TRUE(drawFrame(first)->Exists());
    EXPECT_LE(atlas.CountPages(), 6);
}

}  // namespace Vantrel::Text
