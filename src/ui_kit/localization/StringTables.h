// The app's texts by key: a table for each language that the build carries.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/Event.h"

namespace ui_kit {

struct StringTable {
  struct Entry {
    int64_t id = 0;
    std::string key,
        value;  // "{0}" ... stand for the arguments; "{0:N0}" groups thousands, "{0:D2}" fills up
  };
  std::string name, locale;
  std::vector<Entry> entries;

  const Entry* Find(std::string_view key) const;  // none where it is missing
};

// They lie in the assets as Localization/LOCALE/NAME.json: [{"id": 1, "key": "menu.play", "value": "..."}].
namespace StringTables {

void Load();  // begins to read them: they are ready a moment later
void Add(StringTable table);
bool IsReady();
void WhenReady(Callback<> call);  // at once if they are

bool HasLocale(std::string_view code);
size_t LocaleCount();
const StringTable* Find(std::string_view name, std::string_view locale);

const std::string& Selected();  // "" before the first choice
void Select(std::string_view locale);
Event<>& OnSelected();

// Numbers as they are written in programs: "1234.5". "{{" is a brace.
std::string Format(std::string_view value, const std::vector<std::string>& arguments);

}  // namespace StringTables
}  // namespace ui_kit
