// A plain text log of its own, for finding faults in purchases on players' devices. Begun anew in each run.
// Never hand it a receipt: players share these files. Main thread.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/Namespaces.h"

namespace economy {

class DebugFile {
 public:
  DebugFile(std::string_view fileName, std::string_view title);  // in the data folder
  // False once, when it can't be written any more: it is then left alone for the rest of the run.
  bool Line(std::string_view message);
  const std::filesystem::path& Path() const { return path; }

 private:
  bool Write(const char* mode, std::string_view text);
  std::filesystem::path path;
  bool hasBegun = false;
  bool isGivenUp = false;
};

}  // namespace economy
