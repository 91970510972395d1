#include "ui_kit/localization/StringTables.h"

#include <filesystem>

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"

namespace ui_kit {
namespace {

struct State {
  std::vector<StringTable> tables;
  bool isReady = false;
  std::vector<Callback<>> waiting;
  std::string selected;
  Event<> onSelected;
};
Global<State> state;

StringTable Read(const std::filesystem::path& file, std::string locale) {
  StringTable table{.name = file.stem().string(), .locale = std::move(locale)};
  Json entries = ParseJson(Files::Read(file).value_or("")).value_or(nullptr);
  if (!entries.is_array()) {
    Log::Error("[Localization] " + file.filename().string() + " is no list of texts.");
    return table;
  }
  for (const Json& entry : entries.get_array())
    if (entry.is_object())
      table.entries.push_back(
          {IntOf(Find(entry, "id")), TextOf(Find(entry, "key")), TextOf(Find(entry, "value"))});
  return table;
}

std::string Shown(const std::string& number, std::string_view format) {
  bool isWhole = number.find('.') == std::string::npos;
  if (format == "N0") return GroupedNumber(std::llround(std::strtod(number.c_str(), nullptr)));
  if (format.starts_with('D') && isWhole && number[0] != '-') {
    size_t width = std::strtoul(std::string(format.substr(1)).c_str(), nullptr, 10);
    return std::string(width > number.size() ? std::min<size_t>(width - number.size(), 32) : 0, '0') + number;
  }
  return number;
}

}  // namespace

const StringTable::Entry* StringTable::Find(std::string_view key) const {
  auto found = std::ranges::find(entries, key, &Entry::key);
  return found == entries.end() ? nullptr : &*found;
}

namespace StringTables {

void Load() {
  MainThread::Post([] {
    std::error_code error;
    namespace fs = std::filesystem;
    for (auto& locale : fs::directory_iterator(Folders::Assets() / "Localization", error))
      for (auto& file : fs::directory_iterator(locale, error))
        if (file.path().extension() == ".json") Add(Read(file, locale.path().filename().string()));
    state->isReady = true;
    for (auto& call : std::exchange(state->waiting, {})) call();
  });
}

void Add(StringTable table) { state->tables.push_back(std::move(table)); }
bool IsReady() { return state->isReady; }

void WhenReady(Callback<> call) {
  if (state->isReady)
    call();
  else
    state->waiting.push_back(std::move(call));
}

bool HasLocale(std::string_view code) {
  return std::ranges::any_of(state->tables, [&](auto& table) { return table.locale == code; });
}

size_t LocaleCount() {
  std::set<std::string> locales;
  for (auto& table : state->tables) locales.insert(table.locale);
  return locales.size();
}

const StringTable* Find(std::string_view name, std::string_view locale) {
  for (auto& table : state->tables)
    if (table.name == name && table.locale == locale) return &table;
  return nullptr;
}

const std::string& Selected() { return state->selected; }

void Select(std::string_view locale) {
  if (state->selected == locale) return;
  state->selected = locale;
  state->onSelected();
}

Event<>& OnSelected() { return state->onSelected; }

std::string Format(std::string_view value, const std::vector<std::string>& arguments) {
  std::string text;
  for (size_t i = 0; i < value.size(); ++i) {
    char c = value[i];
    size_t end = c == '{' ? value.find('}', i) : value.npos;
    if ((c == '{' || c == '}') && i + 1 < value.size() && value[i + 1] == c) {
      text += c;
      ++i;
    } else if (end != value.npos && end > i + 1 && std::isdigit(static_cast<unsigned char>(value[i + 1]))) {
      std::string_view place = value.substr(i + 1, end - i - 1);
      auto index = static_cast<size_t>(place[0] - '0');
      if (index < arguments.size() && !arguments[index].empty())
        text += Shown(arguments[index], place.size() > 2 ? place.substr(2) : "");
      i = end;
    } else {
      text += c;
    }
  }
  return text;
}

}  // namespace StringTables
}  // namespace ui_kit
