#include "app/Start.h"

#include <charconv>

#include "app/Features.h"
#include "framework/data/QuarnConfig.h"
#include "platform/objects/Frame.h"
#include "shell/ShellScenes.h"
#include "table/GameScene.h"

namespace app {

void RegisterScenes() {
  JoinFeatures();
  platform::Scenes::Register("LoginScene", shell::LoginScene);
  platform::Scenes::Register("Menu", shell::MenuScene);
  platform::Scenes::Register("GameScene - Copy", table::GameScene);
}

bool UseServer(const std::string& address) {
  auto config = framework::QuarnConfig::Load();
  auto colon = address.rfind(':');
  if (!config || colon == std::string::npos) return false;
  const char* end = address.data() + address.size();
  if (std::from_chars(address.data() + colon + 1, end, config->Port).ptr != end || config->Port <= 0)
    return false;
  config->ServerAddress = address.substr(0, colon);
  framework::QuarnConfig::Use(config);
  return true;
}

}  // namespace app
