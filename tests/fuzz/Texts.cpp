// Formats, colours and keys of texts come from servers and translations. None may fail, whatever it holds.
#include <cstdlib>

#include "Internationalization/TextKeys.h"
#include "Settings/Settings.h"
#include "Values/HtmlColor.h"
#include "Values/SemVer.h"
#include "base/Format.h"

using namespace Vantrel;

static void SetLanguages() {
    Core::AvailableLocalization english{"en", "English"};
    static_cast<Ref<Core::AvailableLocalization>&>(Settings::UI::Localization) = Ref(english);
    static_cast<Ref<Core::AvailableLocalization>&>(Settings::UI::FallbackLocalization) = Ref(english);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view text(reinterpret_cast<const char*>(data), size);
    Format(text, -1234.5678f, 42, "text", 1e300);
    for (const FormatValue& value : {FormatValue(0.05f), FormatValue(-7), FormatValue(5e-324)}) FormatNumber(value, text);
    Color color = HtmlColor::FromOrDefault(text);
    if (HtmlColor::FromOrDefault(HtmlColor::To(color)) != color) std::abort();
    if (auto number = ParseFloat(text); number && ParseFloat(ToFileText(*number)) != number) std::abort();
    SemVer::ParseOrZeros(text);
    if (Settings::UI::Localization.IsAbsent()) SetLanguages();
    I18n::Text(text);
    Counted::EmptyBin();
    return 0;
}
