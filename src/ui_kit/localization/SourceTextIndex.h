// Finds the table's entry for a Persian text, also for one with numbers in it.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "ui_kit/localization/StringTables.h"

namespace ui_kit::SourceTextIndex {

struct Match {
  std::string key;
  std::vector<std::string> arguments;  // the numbers in the text, in the order of the placeholders: "1234.5"
};

void Initialize();  // call it once; reads the Persian table when that has loaded
bool IsReady();
Event<>& Ready();
void Rebuild(const StringTable& table);

// An exact match is preferred to a pattern with placeholders, and the preferred key to others. None where
// more than one entry remains.
std::optional<Match> TryResolve(std::string_view source, std::string_view preferredKey = {});
std::string KeyForId(int64_t id);

}  // namespace ui_kit::SourceTextIndex
