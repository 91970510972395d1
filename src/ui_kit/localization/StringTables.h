// The app's texts by key: one table for each language of the build.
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

// Read from the assets Localization/LOCALE/NAME.json: [{"id": 1, "key": "menu.play", "value": "..."}].
namespace StringTables {

void Load();  // starts reading them in the background
void Add(StringTable table);
bool IsReady();
void WhenReady(Callback<> call);  // called at once if they are ready

bool HasLocale(std::string_view code);
size_t LocaleCount();
const StringTable* Find(std::string_view name, std::string_view locale);

const std::string& Selected();  // "" before the first choice
void Select(std::string_view locale);
Event<>& OnSelected();

// Fills in the arguments; numbers are passed as "1234.5". "{{" gives a brace.
std::string Format(std::string_view value, const std::vector<std::string>& arguments);

}  // namespace StringTables
}  // namespace ui_kit
