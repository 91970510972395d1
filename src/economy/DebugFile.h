// A text log of its own for finding faults in purchases on players' devices; each run begins a new one.
// Never write a receipt to it: players share these files. For the main thread only.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/Namespaces.h"

namespace economy {

class DebugFile {
 public:
  DebugFile(std::string_view fileName, std::string_view title);  // in the data folder
  // False for the first line that can't be written; nothing more is written in this run.
  bool Line(std::string_view message);
  const std::filesystem::path& Path() const { return path; }

 private:
  bool Write(const char* mode, std::string_view text);
  std::filesystem::path path;
  bool hasBegun = false;
  bool isGivenUp = false;
};

}  // namespace economy
