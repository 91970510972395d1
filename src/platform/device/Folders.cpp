#include "platform/device/Folders.h"

#include <fmt/format.h>

#include <cstdlib>

#include "platform/Log.h"

namespace fs = std::filesystem;

namespace platform::Folders {
namespace {

constexpr const char* kName = "dovi";

struct State {
  std::recursive_mutex lock;  // a log listener may ask for a folder while one fails to be made
  fs::path data;
};
State& Shared() {
  static State& state = *new State;
  return state;
}

fs::path UserFolder() {
  // A relative path in this variable is to be ignored.
  if (const char* set = std::getenv("XDG_DATA_HOME"); set && fs::path(set).is_absolute()) return set;
  const char* home = std::getenv("HOME");
  return home && *home ? fs::path(home) / ".local/share" : fs::temp_directory_path();
}

void Make(const fs::path& folder) {
  std::error_code error;
  bool isNew = fs::create_directories(folder, error);
  if (error)
    Log::Error(fmt::format("The folder {} cannot be made: {}", folder.string(), error.message()));
  else if (isNew)
    fs::permissions(folder, fs::perms::owner_all, error);
}

fs::path FindAssets() {
  // Programs lie in a build folder somewhere below the one that holds the assets.
  std::error_code error;
  for (fs::path start : {fs::read_symlink("/proc/self/exe", error).parent_path(), fs::current_path(error)})
    for (fs::path at = start; !at.empty(); at = at.parent_path()) {
      if (fs::is_directory(at / "assets", error)) return at / "assets";
      if (at == at.root_path()) break;
    }
  return "assets";
}

}  // namespace

fs::path Data() {
  State& state = Shared();
  std::lock_guard guard(state.lock);
  if (state.data.empty()) {
    state.data = UserFolder() / kName;
    Make(state.data);
  }
  return state.data;
}

void SetData(const fs::path& folder) {
  State& state = Shared();
  std::lock_guard guard(state.lock);
  std::error_code error;
  state.data = fs::absolute(folder, error);
  Make(state.data);
}

fs::path Assets() {
  static const fs::path& folder = *new fs::path(FindAssets());
  return folder;
}

}  // namespace platform::Folders
