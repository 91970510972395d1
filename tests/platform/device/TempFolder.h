// A folder that goes away with its test.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/device/Preferences.h"

namespace platform {

class TempFolder {
 public:
  TempFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "dovi-test-XXXXXX").string();
    path = mkdtemp(name.data());
  }
  ~TempFolder() {
    Preferences::Save();  // or their writer comes back to a folder that is being removed
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
  TempFolder(const TempFolder&) = delete;

  std::filesystem::path path;
};

}  // namespace platform
