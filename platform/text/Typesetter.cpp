// The only file that knows the text libraries: Pango lays out, Cairo draws glyphs.
#include <pango/pangocairo.h>

#include "text/Characters.h"
#include "text/Directions.h"
#include "text/GlyphPictures.h"
#include "text/TextLayout.h"

namespace Vantrel::Text {

namespace {

enum class HanForms { Japanese, Korean, Simplified, Traditional, HongKong };
constexpr const char* HanFonts[] = {"Noto Sans CJK JP", "Noto Sans CJK KR", "Noto Sans CJK SC", "Noto Sans CJK TC",
    "Noto Sans CJK HK"};
constexpr const char* OtherFonts = "Noto Sans Arabic,Noto Sans Symbols,Noto Sans Symbols2,Noto Sans Math";

// Longer words make the search for line breaks slow, and so do longer paragraphs.
constexpr int LongestWord = 1000, LongestParagraph = 50000;
constexpr int LongestText = 200000;  // the rest is not laid out: this much takes a second already
// Accents and vowel signs of one letter. Real texts need eight at most; thousands would take seconds, and reach far beyond
// the text's rectangle.
constexpr int MostMarks = 12;
// Every text is laid out at this size: finding the fonts for another one would take milliseconds.
constexpr double LayoutSize = 64;

HanForms usualForms = HanForms::Japanese;

template <class T, auto Free> struct Freeing {
    void operator()(T* object) const { Free(object); }
};
template <class T, auto Free> using Freed = std::unique_ptr<T, Freeing<T, Free>>;

struct UsedFont {
    PangoFont* font;
    std::map<float, Freed<cairo_scaled_font_t, cairo_scaled_font_destroy>> scaled;  // by size in pixels
};

PangoLayout* CreatePangoLayout() {
    PangoContext* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
    // Without hinted or rounded measures, line breaks are the same at every window size.
    Freed<cairo_font_options_t, cairo_font_options_destroy> options(cairo_font_options_create());
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
    pango_cairo_context_set_font_options(context, options.get());
    pango_context_set_round_glyph_positions(context, FALSE);
    PangoLayout* layout = pango_layout_new(context);
    // Add no hyphens at line breaks: in a link, they would look like part of the address.
    Freed<PangoAttrList, pango_attr_list_unref> attributes(pango_attr_list_new());
    pango_attr_list_insert(attributes.get(), pango_attr_insert_hyphens_new(FALSE));
    pango_layout_set_attributes(layout, attributes.get());
    return layout;
}

double FromPango(int length) { return pango_units_to_double(length) / LayoutSize; }

// A place without a width, behind the character.
TextLayout::Character EndOf(const TextLayout::Character& before) {
    return {before.isRightToLeft ? before.x : before.x + before.width, 0, before.isRightToLeft};
}

// Lays out one text after another.
class Typesetter {
public:
    TextLayout LayOut(std::string_view text, FontStyle style, const TextBounds& bounds);
    UsedFont& GetFont(int number) { return fonts_[number]; }

private:
    void SetFont(FontStyle style, HanForms forms);
    void PrepareParagraph(std::string_view text);
    void AddParagraph(std::string_view text, const TextBounds& bounds);
    void AddLine(const PangoLayoutLine& line);
    double AddRun(PangoGlyphItem& run, double x);  // returns its right end
    void PlaceLeftOut();
    int NumberOf(PangoFont* font);

    PangoLayout* layout_ = CreatePangoLayout();
    std::vector<UsedFont> fonts_;
    std::unordered_map<PangoFont*, int> fontNumbers_;

    TextLayout result_;
    std::string paragraph_;
    std::vector<int> charactersAt_;  // the character at each byte of the paragraph
    std::vector<int> leftOut_;       // characters that are not laid out: accents beyond MostMarks
    std::vector<int> widths_;
};

Typesetter& GetTypesetter() {
    static Typesetter& typesetter = *new Typesetter;
    return typesetter;
}

// Text as Pango takes it: valid, without zero bytes, and with the same number of characters.
std::string Clean(std::string_view text) {
    if (g_utf8_validate_len(text.data(), text.size(), nullptr)) return std::string(text);
    std::string clean;
    for (size_t byte = 0; byte < text.size();) {
        char32_t character = Decode(text, byte);
        Encode(character ? character : 0xfffd, clean);
    }
    return clean;
}

HanForms FormsOf(std::string_view text) {
    for (size_t byte = 0; byte < text.size();) {
        if (static_cast<uint8_t>(text[byte]) < 0xe1) {
            ++byte;
            continue;
        }
        char32_t character = Decode(text, byte);
        if (character >= 0x3040 && character < 0x3100) return HanForms::Japanese;
        if ((character >= 0xac00 && character < 0xd7b0) || (character >= 0x1100 && character < 0x1200)) return HanForms::Korean;
    }
    return usualForms;
}

void Typesetter::SetFont(FontStyle style, HanForms forms) {
    static std::map<std::pair<FontStyle, HanForms>, PangoFontDescription*> descriptions;
    PangoFontDescription*& description = descriptions[{style, forms}];
    if (!description) {
        description = pango_font_description_new();
        std::string families = std::string("Noto Sans,") + HanFonts[static_cast<int>(forms)] + "," + OtherFonts;
        pango_font_description_set_family(description, families.c_str());
        pango_font_description_set_absolute_size(description, LayoutSize * PANGO_SCALE);
        bool isBold = style == FontStyle::Bold || style == FontStyle::BoldAndItalic;
        bool isItalic = style == FontStyle::Italic || style == FontStyle::BoldAndItalic;
        if (isBold) pango_font_description_set_weight(description, PANGO_WEIGHT_BOLD);
        if (isItalic) pango_font_description_set_style(description, PANGO_STYLE_ITALIC);
    }
    pango_layout_set_font_description(layout_, description);
}

bool HasLongWord(std::string_view text) {
    int length = 0;
    for (size_t byte = 0; byte < text.size() && length <= LongestWord;) {
        char32_t character = Decode(text, byte);
        bool endsWord = character == ' ' || character == '\t' || character >= 0x2e80;  // Han text can break anywhere
        length = endsWord ? 0 : length + 1;
    }
    return length > LongestWord;
}

std::vector<PangoLogAttr> FindBreaks(std::string_view text) {
    std::vector<PangoLogAttr> breaks(g_utf8_strlen(text.data(), std::ssize(text)) + 1);
    pango_get_log_attrs(text.data(), static_cast<int>(text.size()), -1, pango_language_get_default(), breaks.data(),
        static_cast<int>(breaks.size()));
    return breaks;
}

// Whether a line could end within a letter, as it can before a skin tone that does not belong to a face. An accent on a blank
// doesn't count, as in "( ̄▽ ̄)": no line is narrower than a blank.
bool HasDividedLetter(std::string_view text) {
    auto breaks = FindBreaks(text);
    return std::ranges::adjacent_find(breaks, [](auto& before, auto& at) {
        bool isOnBlank = before.is_char_break && before.is_expandable_space;
        return at.is_line_break && !at.is_char_break && !isOnBlank;
    }) != breaks.end();
}

TextLayout Typesetter::LayOut(std::string_view source, FontStyle style, const TextBounds& bounds) {
    result_ = {};
    std::string clean = Clean(source);
    std::string_view text = clean;
    if (text.size() > LongestText) {
        text = text.substr(0, FindByte(text, LongestText));
        result_.isWhole = text.size() == clean.size();
    }
    SetFont(style, FormsOf(text));
    double mostInLine = std::max(bounds.width * 20, 1.0f);  // no line of a real text has more characters
    while (true) {
        int end, next;
        pango_find_paragraph_boundary(text.data(), static_cast<int>(text.size()), &end, &next);
        double linesLeft = std::max(1.0 + bounds.lines - result_.lines.size(), 1.0);
        double most = std::min(linesLeft * mostInLine, double(LongestParagraph));
        int cut = end > most ? static_cast<int>(FindByte(text.substr(0, end), static_cast<int>(most))) : end;
        if (cut < end) end = next = cut;
        AddParagraph(text.substr(0, end), bounds);

        int breakCharacters = CountCharacters(text.substr(end, next - end));
        bool isEmpty = result_.lines.back().firstCharacter == std::ssize(result_.characters);
        result_.characters.insert(
            result_.characters.end(), breakCharacters, isEmpty ? TextLayout::Character() : EndOf(result_.characters.back()));
        text.remove_prefix(next);
        if (text.empty() && breakCharacters == 0) break;
        if (std::ssize(result_.lines) > bounds.lines) {
            result_.isWhole = false;
            break;
        }
    }
    return std::move(result_);
}

// Pango takes a paragraph's direction from its first letter, even if that belongs to an inserted name. Returns an invisible
// mark for the direction of the first letter outside of inserted texts.
std::string_view FindDirectionMark(std::string_view text) {
    if (!text.contains(BeginInserted)) return "";
    int depth = 0;
    for (size_t byte = 0; byte < text.size();) {
        auto rest = text.substr(byte);
        if (rest.starts_with(BeginInserted)) ++depth;
        if (rest.starts_with(EndInserted)) depth = std::max(depth - 1, 0);
        PangoDirection direction = pango_unichar_direction(Decode(text, byte));
        if (depth == 0 && direction != PANGO_DIRECTION_NEUTRAL) return direction == PANGO_DIRECTION_RTL ? "\u200f" : "\u200e";
    }
    return "";
}

// Prepares the paragraph for Pango. In a name such as "...#0104" with Arabic letters, the number would read "0104#". An
// invisible left-to-right mark in front of the # prevents this; it does not count as a character.
void Typesetter::PrepareParagraph(std::string_view text) {
    int character = static_cast<int>(result_.characters.size()), marks = 0;
    paragraph_ = FindDirectionMark(text);
    charactersAt_.assign(paragraph_.size(), character);
    leftOut_.clear();
    bool isRightToLeft = false;
    for (size_t byte = 0; byte < text.size();) {
        size_t start = byte;
        char32_t code = Decode(text, byte);
        if (g_unichar_ismark(code)) ++marks;
        else if (g_unichar_type(code) != G_UNICODE_FORMAT) marks = 0;  // joiners do not begin a new letter
        if (marks > MostMarks) {
            for (int units = UnitsOf(code); units > 0; --units) leftOut_.push_back(character++);
            continue;
        }
        if (code == '#' && isRightToLeft && text[start - 1] != ' ') paragraph_ += "\u200e";
        PangoDirection direction = pango_unichar_direction(code);
        if (direction != PANGO_DIRECTION_NEUTRAL) isRightToLeft = direction == PANGO_DIRECTION_RTL;
        paragraph_ += text.substr(start, byte - start);
        charactersAt_.resize(paragraph_.size(), character);
        character += UnitsOf(code);
    }
    charactersAt_.push_back(character);
    result_.characters.resize(character);
}

void Typesetter::AddParagraph(std::string_view text, const TextBounds& bounds) {
    PrepareParagraph(text);
    bool isWrapped = bounds.width < 10000;
    // Pango ends the program if a divided letter is wider than the line and only words that are too long may be broken.
    bool breaksAnywhere = isWrapped && ((text.size() > LongestWord && HasLongWord(text)) || HasDividedLetter(paragraph_));
    float width = std::max(bounds.width, 1.0f) + TextLayout::Tolerance;
    pango_layout_set_width(layout_, isWrapped ? static_cast<int>(width * LayoutSize * PANGO_SCALE) : -1);
    pango_layout_set_wrap(layout_,
        breaksAnywhere ? PANGO_WRAP_CHAR : bounds.breaksWords ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_WORD);
    pango_layout_set_text(layout_, paragraph_.data(), static_cast<int>(paragraph_.size()));
    GSList* lines = pango_layout_get_lines_readonly(layout_);
    if (lines->next) result_.isWrapped = true;
    for (GSList* line = lines; line; line = line->next) AddLine(*static_cast<PangoLayoutLine*>(line->data));
    PlaceLeftOut();
}

// Places each character that was left out at the end of the one before it.
void Typesetter::PlaceLeftOut() {
    for (int character : leftOut_) result_.characters[character] = EndOf(result_.characters[character - 1]);
}

void Typesetter::AddLine(const PangoLayoutLine& line) {
    bool isRightToLeft = line.resolved_dir == PANGO_DIRECTION_RTL;
    result_.lines.push_back({charactersAt_[line.start_index], static_cast<int>(result_.glyphs.size()), 0, isRightToLeft});
    double x = 0;
    for (GSList* run = line.runs; run; run = run->next) x = AddRun(*static_cast<PangoGlyphItem*>(run->data), x);
    result_.lines.back().width = static_cast<float>(x);
    result_.width = std::max(result_.width, result_.lines.back().width);
}

double Typesetter::AddRun(PangoGlyphItem& run, double x) {
    int font = NumberOf(run.item->analysis.font);
    double end = x;
    for (int i = 0; i < run.glyphs->num_glyphs; ++i) {
        const PangoGlyphInfo& glyph = run.glyphs->glyphs[i];
        // A character that no font has is drawn as this font's sign for missing ones.
        uint32_t index = glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG ? 0 : glyph.glyph;
        if (index != PANGO_GLYPH_EMPTY) {
            result_.glyphs.push_back({font, index, {static_cast<float>(end + FromPango(glyph.geometry.x_offset)),
                static_cast<float>(-FromPango(glyph.geometry.y_offset))}});
        }
        end += FromPango(glyph.geometry.width);
    }

    // Widths come in the order of reading.
    bool isRightToLeft = run.item->analysis.level % 2 == 1;
    widths_.resize(run.item->num_chars);
    pango_glyph_item_get_logical_widths(&run, paragraph_.data(), widths_.data());
    double place = isRightToLeft ? end : x;
    size_t byte = run.item->offset;
    for (int width : widths_) {
        int first = charactersAt_[byte];
        int units = UnitsOf(Decode(paragraph_, byte));
        double length = FromPango(width);
        if (isRightToLeft) place -= length;
        for (int i = 0; i < units; ++i) {
            // The second half of a surrogate pair has no width of its own.
            double left = i == 1 && !isRightToLeft ? place + length : place;
            result_.characters[first + i] = {
                static_cast<float>(left), static_cast<float>(i == 0 ? length : 0), isRightToLeft};
        }
        if (!isRightToLeft) place += length;
    }
    return end;
}

int Typesetter::NumberOf(PangoFont* font) {
    auto [place, isNew] = fontNumbers_.try_emplace(font, std::ssize(fonts_));
    if (isNew) {
        g_object_ref(font);  // keeps its address, which is a key here, from being reused
        fonts_.push_back({font, {}});
    }
    return place->second;
}

// A cache of layouts in two generations. When the current one is full, it becomes the former one, and the old former one is
// dropped. A layout found in the former generation moves to the current one.
class LayoutCache {
public:
    struct Key {
        String text;
        FontStyle style;
        TextBounds bounds;
        bool operator==(const Key&) const = default;
    };
    using Entry = std::shared_ptr<const TextLayout>;

    Entry Find(const Key& key) {
        if (auto place = current_.find(key); place != current_.end()) return place->second;
        auto place = former_.find(key);
        if (place == former_.end()) return nullptr;
        Entry entry = place->second;
        Add(key, entry);
        return entry;
    }
    void Add(const Key& key, const Entry& entry) {
        constexpr size_t MostCharacters = 200000;
        characterCount_ += entry->characters.size() + 20;
        if (characterCount_ > MostCharacters) {
            former_ = std::exchange(current_, {});
            characterCount_ = entry->characters.size() + 20;
        }
        current_[key] = entry;
    }
    void Clear() { current_ = former_ = {}; }

private:
    struct Hash {
        size_t operator()(const Key& key) const {
            return std::hash<String>()(key.text) ^ std::hash<float>()(key.bounds.width + key.bounds.lines);
        }
    };
    using Entries = std::unordered_map<Key, Entry, Hash>;
    Entries current_, former_;
    size_t characterCount_ = 0;
};

LayoutCache& GetLayoutCache() {
    static LayoutCache& cache = *new LayoutCache;
    return cache;
}

}  // namespace

std::shared_ptr<const TextLayout> LayOut(const String& text, FontStyle style, const TextBounds& bounds) {
    LayoutCache& cache = GetLayoutCache();
    // A layout that needs no wrapping serves every width that is large enough.
    LayoutCache::Key unwrapped{text, style, {}},
        unlimited{text, style, {bounds.width, TextBounds().lines, bounds.breaksWords}};
    if (auto known = cache.Find(unwrapped); known && known->Suits(bounds.width)) return known;
    if (auto known = cache.Find(unlimited)) return known;
    LayoutCache::Key exact{text, style, bounds};
    if (auto known = cache.Find(exact)) return known;

    auto made = std::make_shared<const TextLayout>(GetTypesetter().LayOut(text.ViewOrEmpty(), style, bounds));
    cache.Add(!made->isWhole ? exact : made->Suits(bounds.width) ? unwrapped : unlimited, made);
    return made;
}

bool RunsToTheLeft(std::string_view text) {
    return pango_find_base_dir(text.data(), static_cast<int>(text.size())) == PANGO_DIRECTION_RTL;
}

void SetLanguage(std::string_view code) {
    auto isOneOf = [&](std::initializer_list<std::string_view> codes) {
        return std::ranges::any_of(codes, [&](std::string_view known) { return code.starts_with(known); });
    };
    usualForms = isOneOf({"ko"}) ? HanForms::Korean
        : isOneOf({"zh-HK", "zh-MO"}) ? HanForms::HongKong
        : isOneOf({"zh-TW", "zh-Hant", "zht"}) ? HanForms::Traditional
        : isOneOf({"zh"}) ? HanForms::Simplified : HanForms::Japanese;
    GetLayoutCache().Clear();
}

std::vector<TextStop> FindStops(std::string_view source) {
    std::string text = Clean(source);
    std::vector<TextStop> stops;
    size_t byte = 0;
    char32_t last = 0;
    for (const PangoLogAttr& at : FindBreaks(text)) {
        // Not the second half of a line break, nor what chooses a form of the letter, which is invisible on its own.
        bool isPart = last <= '\n' || (last >= 0xfe00 && last < 0xfe10) || last > 0xffff;
        stops.push_back({at.is_cursor_position != 0, at.is_word_start != 0, at.is_word_end != 0,
            at.backspace_deletes_character && !isPart});
        last = byte < text.size() ? Decode(text, byte) : 0;
        if (UnitsOf(last) == 2) stops.emplace_back();
    }
    return stops;
}

static cairo_scaled_font_t* ScaledFont(UsedFont& used, float size) {
    constexpr size_t MostSizes = 50;
    if (auto known = used.scaled.find(size); known != used.scaled.end()) return known->second.get();
    if (used.scaled.size() == MostSizes) used.scaled.clear();
    cairo_scaled_font_t* font = pango_cairo_font_get_scaled_font(PANGO_CAIRO_FONT(used.font));
    cairo_matrix_t shape, unscaled;
    cairo_scaled_font_get_font_matrix(font, &shape);
    cairo_matrix_scale(&shape, size / LayoutSize, size / LayoutSize);
    cairo_matrix_init_identity(&unscaled);
    Freed<cairo_font_options_t, cairo_font_options_destroy> options(cairo_font_options_create());
    cairo_scaled_font_get_font_options(font, options.get());
    auto& scaled = used.scaled[size];
    scaled.reset(cairo_scaled_font_create(cairo_scaled_font_get_font_face(font), &shape, &unscaled, options.get()));
    return scaled.get();
}

GlyphPicture DrawGlyph(int font, uint32_t index, float size, int fourths) {
    cairo_scaled_font_t* scaled = ScaledFont(GetTypesetter().GetFont(font), size);
    cairo_glyph_t glyph{index, 0, 0};
    cairo_text_extents_t extents;
    cairo_scaled_font_glyph_extents(scaled, &glyph, 1, &extents);
    GlyphPicture picture;
    if (extents.width <= 0 || extents.height <= 0) return picture;
    // Leave a pixel around the glyph for its smoothed edges.
    int left = static_cast<int>(std::floor(extents.x_bearing)) - 1, top = static_cast<int>(std::floor(extents.y_bearing)) - 1;
    picture.left = left;
    picture.top = -top;
    picture.width = static_cast<int>(std::ceil(extents.x_bearing + extents.width)) + 2 - left;
    picture.height = static_cast<int>(std::ceil(extents.y_bearing + extents.height)) + 1 - top;

    Freed<cairo_surface_t, cairo_surface_destroy> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height));
    Freed<cairo_t, cairo_destroy> context(cairo_create(surface.get()));
    cairo_set_scaled_font(context.get(), scaled);
    cairo_set_source_rgb(context.get(), 1, 1, 1);
    glyph.x = fourths / 4.0 - left;
    glyph.y = -top;
    cairo_show_glyphs(context.get(), &glyph, 1);
    cairo_surface_flush(surface.get());

    const uint8_t* rows = cairo_image_surface_get_data(surface.get());
    int stride = cairo_image_surface_get_stride(surface.get());
    auto forEachPixel = [&](auto&& use) {
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                uint32_t pixel;
                std::memcpy(&pixel, rows + y * stride + x * 4, 4);
                use(pixel >> 24, pixel >> 16 & 255, pixel >> 8 & 255, pixel & 255);
            }
        }
    };
    // Drawn in white, a plain glyph has the same value in each colour as in alpha. Any other is a coloured one.
    forEachPixel([&](uint32_t alpha, uint32_t red, uint32_t green, uint32_t blue) {
        if (red != alpha || green != alpha || blue != alpha) picture.isColored = true;
    });
    forEachPixel([&](uint32_t alpha, uint32_t red, uint32_t green, uint32_t blue) {
        if (picture.isColored) {
            for (uint32_t part : {red, green, blue}) picture.pixels.push_back(alpha ? part * 255 / alpha : 0);
        }
        picture.pixels.push_back(alpha);
    });
    return picture;
}

}  // namespace Vantrel::Text
