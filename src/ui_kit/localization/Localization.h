// The language in which the app shows its texts. The code contains Persian texts; a build with tables of
// other languages shows the translations instead.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/Event.h"

namespace ui_kit {

enum class DigitStyle : int32_t { Preserve, Latin, Persian, Arabic };

struct FontReplacement {
  std::string source, replacement;
};

struct LanguageStyle {
  std::string code;
  bool rightToLeft = false;
  std::string font;                               // of all texts; "": each keeps its own
  std::vector<FontReplacement> fontReplacements;  // in place of these fonts, before that one
  float fontScale = 1;
  DigitStyle digits = DigitStyle::Preserve;
};

// The available languages, from the asset "RTLLocalizationStudio". Missing fields have these values.
struct LocalizationProfile {
  std::string table = "Game";
  std::string defaultLanguage = "fa";  // of the texts in the code
  std::string preferenceKey = "rtl-localization-studio.language";
  int schemaVersion = 0;
  std::vector<LanguageStyle> languages{
      {.code = "fa", .rightToLeft = true}, {.code = "en"}, {.code = "ar", .rightToLeft = true}};

  const LanguageStyle* Find(std::string_view code) const;
  // In this language, for a label that was made with the font `source`.
  std::string ResolveFont(const std::string& source, std::string_view code) const;
  static std::optional<LocalizationProfile> Parse(std::string_view text);
};

namespace Localization {

// Selects the language that was chosen last. Without a profile all texts stay Persian.
void Start();
void Start(std::optional<LocalizationProfile> profile);

const LocalizationProfile* Profile();
std::string Language();
const LanguageStyle* Style();

void SetLanguage(std::string_view code, bool save = true);
Event<>& LanguageChanged();

// Digits inside markup tags stay as they are.
std::string FormatDigits(std::string_view value, DigitStyle style);

}  // namespace Localization

// The languages for which tables can be made.
namespace LanguageCatalog {

inline constexpr int SchemaVersion = 3;
inline constexpr std::array<std::string_view, 29> Codes = {
    "fa", "en",      "ar", "zh-Hans", "ko", "ja", "fr", "de", "es", "it", "nl", "nb", "pt",  "tr", "fi",
    "ru", "zh-Hant", "ms", "id",      "th", "vi", "pl", "tl", "uk", "hi", "el", "ku", "ckb", "bn"};
inline constexpr std::array<std::string_view, 29> Names = {"Persian",
                                                           "English",
                                                           "Arabic",
                                                           "Chinese (Simplified)",
                                                           "Korean",
                                                           "Japanese",
                                                           "French",
                                                           "German",
                                                           "Spanish",
                                                           "Italian",
                                                           "Dutch",
                                                           "Norwegian (Bokmal)",
                                                           "Portuguese",
                                                           "Turkish",
                                                           "Finnish",
                                                           "Russian",
                                                           "Chinese (Traditional)",
                                                           "Malay",
                                                           "Indonesian",
                                                           "Thai",
                                                           "Vietnamese",
                                                           "Polish",
                                                           "Tagalog",
                                                           "Ukrainian",
                                                           "Hindi",
                                                           "Greek",
                                                           "Kurdish (Kurmanji)",
                                                           "Kurdish (Sorani)",
                                                           "Bengali"};
constexpr bool IsRightToLeft(std::string_view code) { return code == "fa" || code == "ar" || code == "ckb"; }
std::string_view Name(std::string_view code);  // the code itself for one that isn't listed

}  // namespace LanguageCatalog
}  // namespace ui_kit
