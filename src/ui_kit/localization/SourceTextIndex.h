// Finds the table's entry for a text that a screen has written, numbers and all.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "ui_kit/localization/StringTables.h"

namespace ui_kit::SourceTextIndex {

struct Match {
  std::string key;
  std::vector<std::string> arguments;  // numbers by their places, as programs write them
};

void Initialize();  // reads the table of the source language once it is there
bool IsReady();
Event<>& Ready();
void Rebuild(const StringTable& table);

// A text that stands in the table as it is comes before any pattern; of several the preferred key's. What is
// still doubtful then isn't resolved.
std::optional<Match> TryResolve(std::string_view source, std::string_view preferredKey = {});
std::string KeyForId(int64_t id);

}  // namespace ui_kit::SourceTextIndex
