// Small values that last: settings, what was already shown, the login token.
#pragma once

#include <string>
#include <string_view>

#include "platform/Namespaces.h"

// They lie in one file in the data folder, which only its owner may read. A change is on disk within a
// second; whoever cannot wait calls Save. Any thread.
namespace platform::Preferences {

// The fallback is also given where the value is of the other kind.
std::string GetText(std::string_view key, std::string_view fallback = {});
int GetInt(std::string_view key, int fallback = 0);
void SetText(std::string_view key, std::string_view value);
void SetInt(std::string_view key, int value);

bool Has(std::string_view key);
void Delete(std::string_view key);
void DeleteAll();

// When it returns, every change made before is on disk.
void Save();

}  // namespace platform::Preferences
