#include "platform/device/Launch.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

extern char** environ;

namespace platform {

bool Launch(const std::vector<std::string>& command) {
  static std::mutex lock;
  static auto& started = *new std::vector<pid_t>;
  std::lock_guard guard(lock);
  std::erase_if(started, [](pid_t id) { return waitpid(id, nullptr, WNOHANG) != 0; });

  std::vector<char*> arguments;
  for (auto& argument : command) {
    if (argument.find('\0') != std::string::npos) return false;
    arguments.push_back(const_cast<char*>(argument.c_str()));
  }
  if (arguments.empty()) return false;
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (int handle : {0, 1, 2}) posix_spawn_file_actions_addopen(&files, handle, "/dev/null", O_RDWR, 0);
  posix_spawn_file_actions_addclosefrom_np(&files, 3);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);  // it stays when we end

  pid_t id = 0;
  int error = posix_spawnp(&id, arguments[0], &files, &attributes, arguments.data(), environ);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  if (error != 0) return false;
  started.push_back(id);
  return true;
}

}  // namespace platform
