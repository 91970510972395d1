#include "platform/device/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>

namespace platform::Files {

std::optional<std::string> Read(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in) return std::nullopt;
  std::string text;
  char piece[16384];
  // This tells of a bad sector or a folder in the end; the stream's iterators would throw.
  while (in.read(piece, sizeof piece), in.gcount() > 0) text.append(piece, static_cast<size_t>(in.gcount()));
  if (in.bad()) return std::nullopt;
  return text;
}

bool Replace(const std::filesystem::path& file, std::string_view text) {
  // A name of its own, so that two writers never mix their bytes.
  std::string neighbour = file.string() + ".XXXXXX";
  int handle = mkostemp(neighbour.data(), O_CLOEXEC);  // made readable by its owner only
  if (handle < 0) return false;
  bool done = true;
  while (done && !text.empty()) {
    ssize_t written = write(handle, text.data(), text.size());
    if (written > 0)
      text.remove_prefix(static_cast<size_t>(written));
    else
      done = written < 0 && errno == EINTR;
  }
  done = done && fdatasync(handle) == 0;
  done = close(handle) == 0 && done;
  done = done && rename(neighbour.c_str(), file.c_str()) == 0;
  if (!done) unlink(neighbour.c_str());
  return done;
}

bool Occupy(const std::filesystem::path& folder) {
  int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);  // never closed
  return handle < 0 || flock(handle, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

}  // namespace platform::Files
