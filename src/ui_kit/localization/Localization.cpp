#include "ui_kit/localization/Localization.h"

#include "platform/Json.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "ui_kit/localization/StringTables.h"

namespace ui_kit {
namespace {

struct State {
  std::optional<LocalizationProfile> profile;
  std::string requested;
  Event<> changed;
};
Global<State> state;

}  // namespace

const LanguageStyle* LocalizationProfile::Find(std::string_view code) const {
  auto found = std::ranges::find(languages, code, &LanguageStyle::code);
  return found == languages.end() ? nullptr : &*found;
}

std::string LocalizationProfile::ResolveFont(const std::string& source, std::string_view code) const {
  auto* style = Find(code);
  if (!style) return source;
  for (auto& [from, to] : style->fontReplacements)
    if (from == source && !to.empty()) return to;
  return style->font.empty() ? source : style->font;
}

std::optional<LocalizationProfile> LocalizationProfile::Parse(std::string_view text) {
  auto json = ParseJson(text);
  if (!json || !json->is_object()) return std::nullopt;
  LocalizationProfile profile;
  const JsonObject& object = json->get_object();
  profile.table = TextOf(platform::Find(object, "table"), profile.table);
  profile.defaultLanguage = TextOf(platform::Find(object, "defaultLanguage"), profile.defaultLanguage);
  profile.preferenceKey = TextOf(platform::Find(object, "preferenceKey"), profile.preferenceKey);
  profile.schemaVersion = Int32Of(platform::Find(object, "schemaVersion"));
  const Json* languages = platform::Find(object, "languages");
  if (!languages || !languages->is_array()) return profile;
  profile.languages.clear();
  for (const Json& language : languages->get_array()) {
    if (!language.is_object()) continue;
    const Json* scale = platform::Find(language, "fontScale");
    profile.languages.push_back({.code = TextOf(platform::Find(language, "code")),
                                 .rightToLeft = BoolOf(platform::Find(language, "rightToLeft")),
                                 .font = TextOf(platform::Find(language, "font")),
                                 .fontScale = scale && scale->is_number() ? scale->to_number<float>() : 1,
                                 .digits = static_cast<DigitStyle>(
                                     std::clamp<int64_t>(IntOf(platform::Find(language, "digits")), 0, 3))});
    const Json* fonts = platform::Find(language, "fontReplacements");
    if (!fonts || !fonts->is_array()) continue;
    for (const Json& font : fonts->get_array())
      profile.languages.back().fontReplacements.push_back(
          {TextOf(platform::Find(font, "source")), TextOf(platform::Find(font, "replacement"))});
  }
  return profile;
}

namespace Localization {

void Start() {
  auto text = Files::Read(Folders::Assets() / "RTLLocalizationStudio.json");
  Start(text ? LocalizationProfile::Parse(*text) : std::nullopt);
}

void Start(std::optional<LocalizationProfile> profile) {
  state->profile = std::move(profile);
  if (!state->profile) return;
  StringTables::OnSelected().Add(Bind(state, [] { state->changed(); }));
  auto& chosen = *state->profile;
  std::string code = Preferences::GetText(chosen.preferenceKey, chosen.defaultLanguage);
  SetLanguage(chosen.Find(code) ? code : chosen.defaultLanguage, false);
}

const LocalizationProfile* Profile() { return state->profile ? &*state->profile : nullptr; }

std::string Language() {
  if (!StringTables::Selected().empty()) return StringTables::Selected();
  return state->profile ? state->profile->defaultLanguage : "fa";
}

const LanguageStyle* Style() { return state->profile ? state->profile->Find(Language()) : nullptr; }

void SetLanguage(std::string_view code, bool save) {
  if (!state->profile || !state->profile->Find(code)) return;
  state->requested = code;
  StringTables::WhenReady(Bind(state, [code = std::string(code), save] {
    // A later request holds, and a language needs a table.
    if (state->requested != code || !StringTables::HasLocale(code)) return;
    StringTables::Select(code);
    if (!save) return;
    Preferences::SetText(state->profile->preferenceKey, code);
    Preferences::Save();
  }));
}

Event<>& LanguageChanged() { return state->changed; }

std::string FormatDigits(std::string_view value, DigitStyle style) {
  if (style == DigitStyle::Preserve) return std::string(value);
  constexpr char32_t kPersian = 0x06F0, kArabic = 0x0660;
  char32_t zero = style == DigitStyle::Persian ? kPersian : style == DigitStyle::Arabic ? kArabic : U'0';
  std::string text;
  bool inTag = false;
  for (size_t at = 0; at < value.size();) {
    size_t begin = at;
    char32_t c = NextCodePoint(value, at);
    if (c == '<' && value.find('>', at) != value.npos) inTag = true;
    char32_t digit = c;
    for (char32_t other : {U'0', kArabic, kPersian})
      if (!inTag && c >= other && c < other + 10) digit = zero + (c - other);
    if (digit != c)
      AppendUtf8(text, digit);
    else
      text += value.substr(begin, at - begin);
    if (c == '>') inTag = false;
  }
  return text;
}

}  // namespace Localization

std::string_view LanguageCatalog::Name(std::string_view code) {
  auto found = std::ranges::find(Codes, code);
  return found == Codes.end() ? code : Names[static_cast<size_t>(found - Codes.begin())];
}

}  // namespace ui_kit
