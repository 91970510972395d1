// Sounds as they lie in files.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

struct Samples {
  std::vector<int16_t> values;
  int channels = 1;
  int rate = 44100;

  double Length() const { return static_cast<double>(values.size()) / channels / rate; }  // in seconds
};

namespace SoundFile {

// Both take a file that can't be read for an empty one. Any thread.
double Length(const std::string& file);  // in seconds
Samples Read(const std::string& file);

}  // namespace SoundFile
}  // namespace platform
