// Which server this build talks to, and as what.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "platform/Json.h"

namespace framework {

struct QuarnConfig {
  std::string BuildName;
  std::string ServerAddress;  // "ws://..." and "wss://..." choose a WebSocket, anything else is a plain host
  std::string ServiceName;
  int Port = 0;
  double Version = 0;
  std::string ApiKey;
  std::string StoreKey;  // of the app store's billing service
  // "https://...", for devices without the app store's own program. May be empty.
  std::string StoreWebsite;

  // The packaged "QuarnConfig", or what Use put in its place. Without either there is no server to go to.
  static std::optional<QuarnConfig> Load();
  // For a server named at start, and for tests; none brings the packaged one back.
  static void Use(std::optional<QuarnConfig> config);

  static std::optional<QuarnConfig> Read(const std::filesystem::path& file);
};

}  // namespace framework
