#include "framework/data/LString.h"

#include <charconv>

#include "framework/util/Util.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/text/Utf.h"

namespace framework {
namespace {

// The parameter that a marker such as "[P12]" at the head of the text stands for; `length` is the marker's.
const LParam* ParameterAt(std::string_view text, const std::vector<LParam>& params, size_t& length) {
  if (!text.starts_with("[P")) return nullptr;
  size_t index = 0;
  auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), index);
  length = static_cast<size_t>(end - text.data()) + 1;
  if (error != std::errc() || length > text.size() || *end != ']' || index >= params.size()) return nullptr;
  bool leadingZero = text[2] == '0' && length > 4;
  return leadingZero ? nullptr : &params[index];
}

}  // namespace

LString::LString(const std::string& value)
    : Farsi(value), English(value), Arabic(value), Russian(value), Deutsch(value) {}

void LString::SetParam(const std::vector<std::string>& params) {
  Params.clear();
  for (auto& value : params) Params.push_back({value});
}

std::string LString::Value() const {
  Language language = CurrentLanguage ? CurrentLanguage() : Language::Farsi;
  const std::string* const texts[] = {&Farsi, &English, &Arabic, &Russian, &Deutsch, &French, &Spanish};
  auto number = static_cast<size_t>(language);
  if (number >= std::size(texts)) return "NONE";
  std::string_view text = texts[number]->empty() ? English : *texts[number];

  // One pass from left to right: what is put in is never looked at for markers itself.
  constexpr std::string_view kNickname = "[NICKNAME]";
  bool persian = language == Language::Farsi || language == Language::Arabic;
  std::string result, plain;  // `plain` is what still waits for its digits
  auto flush = [&] {
    result += persian ? PersianDigits(plain) : plain;
    plain.clear();
  };
  while (!text.empty()) {
    size_t length = 1;
    if (text.starts_with(kNickname)) {
      flush();
      if (Nickname) result += Nickname();
      length = kNickname.size();
    } else if (const LParam* parameter = ParameterAt(text, Params, length)) {
      plain += parameter->value;
    } else {
      length = 1;
      plain += text.front();
    }
    text.remove_prefix(length);
  }
  flush();
  return result;
}

LString LString::Parse(const JsonObject& data) {
  LString text;
  text.Farsi = Util::AsStringDef(data, "Fa", "");
  text.English = Util::AsStringDef(data, "En", "");
  text.Arabic = Util::AsStringDef(data, "Ar", "");
  text.Russian = Util::AsStringDef(data, "Ru", "");
  text.Deutsch = Util::AsStringDef(data, "De", "");
  text.French = Util::AsStringDef(data, "Fr", "");
  text.Spanish = Util::AsStringDef(data, "Es", "");
  return text;
}

std::optional<LString> LString::Parse(std::string_view data) {
  auto json = ParseJson(data);
  if (!json || !json->is_object()) return std::nullopt;
  return Parse(json->get_object());
}

const LString* TranslatorConfig::Get(std::string_view Key) const {
  for (const Item& item : items)
    if (item.key == Key) return &item.text;
  return nullptr;
}

TranslatorConfig TranslatorConfig::Parse(const Json& data) {
  TranslatorConfig table;
  if (!data.is_array()) return table;
  for (const Json& item : data.get_array()) {
    const Json* text = Find(item, "text");
    if (text && text->is_object())
      table.items.push_back({TextOf(Find(item, "key")), LString::Parse(text->get_object())});
  }
  return table;
}

std::optional<TranslatorConfig> TranslatorConfig::Load() {
  auto text = Files::Read(Folders::Assets() / "Translator.json");
  auto json = text ? ParseJson(*text) : std::nullopt;
  if (!json) return std::nullopt;
  return Parse(*json);
}

}  // namespace framework
