#include "framework/data/QuarnConfig.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace framework {
namespace {

std::optional<QuarnConfig>& Used() {
  static std::optional<QuarnConfig> config;
  return config;
}

}  // namespace

std::optional<QuarnConfig> QuarnConfig::Load() {
  return Used() ? Used() : Read(Folders::Assets() / "QuarnConfig.json");
}

void QuarnConfig::Use(std::optional<QuarnConfig> config) { Used() = std::move(config); }

std::optional<QuarnConfig> QuarnConfig::Read(const std::filesystem::path& file) {
  auto text = Files::Read(file);
  if (!text) return std::nullopt;
  auto json = ParseJson(*text);
  if (!json || !json->is_object()) {
    Log::Error(fmt::format("{} is no JSON object.", file.filename().string()));
    return std::nullopt;
  }
  QuarnConfig config;
  config.BuildName = TextOf(Find(*json, "BuildName"));
  config.ServerAddress = TextOf(Find(*json, "ServerAddress"));
  config.ServiceName = TextOf(Find(*json, "ServiceName"));
  config.Port = Int32Of(Find(*json, "Port"));
  config.Version = NumberOf(Find(*json, "Version"));
  config.ApiKey = TextOf(Find(*json, "ApiKey"));
  config.StoreKey = TextOf(Find(*json, "StoreKey"));
  config.StoreWebsite = TextOf(Find(*json, "StoreWebsite"));
  return config;
}

}  // namespace framework
