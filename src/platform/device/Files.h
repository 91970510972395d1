// Writing files so that a crash never leaves half of one.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform::Files {

// None where it cannot be read.
std::optional<std::string> Read(const std::filesystem::path& file);

// Writes a neighbour and renames it over `file`: whoever reads sees the old text or the new one, also after a
// power cut. Only the owner may read it. False, and the old file as it was, when that fails.
bool Replace(const std::filesystem::path& file, std::string_view text);

// Keeps a folder for this program until it ends, however it does. False while another program has it.
bool Occupy(const std::filesystem::path& folder);

}  // namespace platform::Files
