// Where the program's files lie.
#pragma once

#include <filesystem>

#include "platform/Namespaces.h"

namespace platform::Folders {

// What must last: preferences, saves, logs. Made when first asked for, for its owner's eyes only. Unless
// SetData named another, it lies in the user's data folder.
std::filesystem::path Data();
// A client of its own: its preferences, its files, its device id. Start-up calls it before anything else;
// test hosts call it again.
void SetData(const std::filesystem::path& folder);

// The program's own pictures, sounds, fonts and texts. Read only.
std::filesystem::path Assets();

}  // namespace platform::Folders
