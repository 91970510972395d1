// Texts that come in seven languages at once.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Json.h"

namespace framework {

enum class Language { Farsi, English, Arabic, Russian, Deutsch, French, Spanish };

struct LParam {
  std::string value;
};

struct LString {
  std::string Farsi, English, Arabic, Russian, Deutsch, French, Spanish;
  std::vector<LParam> Params;

  // What a text needs to know about the player. The server client fills these at start.
  static inline std::function<Language()> CurrentLanguage;  // Farsi without it
  static inline std::function<std::string()> Nickname;

  LString() = default;
  explicit LString(const std::string& value);  // the same in every language

  void SetParam(std::vector<LParam> params) { Params = std::move(params); }
  void SetParam(const std::vector<std::string>& params);

  // The text in the player's language, or in English where that is empty. "[P0]", "[P1]", ... become the
  // parameters, "[NICKNAME]" the player's name; Farsi and Arabic get Persian digits, the name keeps its own.
  std::string Value() const;

  // From {"Fa", "En", "Ar", "Ru", "De", "Fr", "Es"}, each of which may be missing; none for any other text.
  static std::optional<LString> Parse(std::string_view data);
  static LString Parse(const JsonObject& data);
};

// A table of such texts by key.
struct TranslatorConfig {
  struct Item {
    std::string key;
    LString text;
  };
  std::vector<Item> items;

  const LString* Get(std::string_view Key) const;  // none where no key equals it exactly

  // [{"key", "text": {"Fa", ...}}, ...], as the packaged "Translator" has it. None where that is missing.
  static std::optional<TranslatorConfig> Load();
  static TranslatorConfig Parse(const Json& data);
};

}  // namespace framework
