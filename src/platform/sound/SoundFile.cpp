#include "platform/sound/SoundFile.h"

#include <fmt/format.h>
#include <sndfile.h>

#include <filesystem>

#include "platform/Log.h"

namespace platform::SoundFile {
namespace {

constexpr double kLongest = 600;  // seconds; what is longer is no sound of ours

struct Reader {
  explicit Reader(const std::string& file) : handle(sf_open(file.c_str(), SFM_READ, &info)) {
    if (!IsSound())
      Log::Warning(
          fmt::format("The sound {} can't be read.", std::filesystem::path(file).filename().string()));
  }
  ~Reader() {
    if (handle) sf_close(handle);
  }
  bool IsSound() const {
    return handle && info.samplerate > 0 && info.frames > 0 && (info.channels == 1 || info.channels == 2) &&
           Length() < kLongest;
  }
  double Length() const { return static_cast<double>(info.frames) / info.samplerate; }

  SF_INFO info{};
  SNDFILE* handle;
};

}  // namespace

double Length(const std::string& file) {
  Reader reader(file);
  return reader.IsSound() ? reader.Length() : 0;
}

Samples Read(const std::string& file) {
  Reader reader(file);
  Samples samples;
  if (!reader.IsSound()) return samples;
  samples.channels = reader.info.channels;
  samples.rate = reader.info.samplerate;
  samples.values.resize(static_cast<size_t>(reader.info.frames * reader.info.channels));
  auto read = sf_readf_short(reader.handle, samples.values.data(), reader.info.frames);
  samples.values.resize(static_cast<size_t>(std::max<sf_count_t>(read, 0) * reader.info.channels));
  return samples;
}

}  // namespace platform::SoundFile
