#include "tools/sounds/Ogg.h"

#include <sndfile.h>

#include <cstdint>
#include <fstream>
#include <iterator>

namespace {

uint32_t Checksum(const std::string& data, size_t from, size_t to) {
  uint32_t sum = 0;
  for (size_t i = from; i < to; ++i) {
    sum ^= static_cast<uint32_t>(static_cast<uint8_t>(data[i])) << 24;
    for (int bit = 0; bit < 8; ++bit) sum = sum << 1 ^ (sum >> 31 ? 0x04c11db7 : 0);
  }
  return sum;
}

void Put(std::string& data, size_t at, uint32_t number) {
  for (int byte = 0; byte < 4; ++byte) data[at++] = static_cast<char>(number >> 8 * byte);
}

// The library gives every file a random number, which is in each of its pages.
bool Renumber(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  std::string data(std::istreambuf_iterator<char>(in), {});
  for (size_t page = 0; page + 27 <= data.size();) {
    size_t parts = static_cast<uint8_t>(data[page + 26]), end = page + 27 + parts;
    for (size_t part = 0; part < parts; ++part) end += static_cast<uint8_t>(data[page + 27 + part]);
    Put(data, page + 14, 1);
    Put(data, page + 22, 0);
    Put(data, page + 22, Checksum(data, page, end));
    page = end;
  }
  std::ofstream out(file, std::ios::binary);
  return static_cast<bool>(out << data << std::flush);
}

}  // namespace

bool WriteOgg(const std::string& file, const Sound& left, const Sound& right) {
  SF_INFO info{};
  info.samplerate = kRate;
  info.channels = 2;
  info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
  SNDFILE* handle = sf_open(file.c_str(), SFM_WRITE, &info);
  if (!handle) return false;
  double quality = 0.1;
  sf_command(handle, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  size_t written = 0;
  for (size_t i = 0; i < left.size(); ++i) {
    double both[] = {left[i], right[i]};
    written += static_cast<size_t>(sf_writef_double(handle, both, 1));
  }
  return sf_close(handle) == 0 && written == left.size() && Renumber(file);
}
