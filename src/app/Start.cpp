#include "app/Start.h"

#include <charconv>

#include "card_core/rules/DoviMatchConfig.h"
#include "framework/data/QuarnConfig.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Frame.h"
#include "shell/ShellScenes.h"

namespace app {
namespace {

class MatchPreferences : public card_core::IPreferenceStore {
 public:
  void SetString(const std::string& key, const std::string& value) override {
    platform::Preferences::SetText(key, value);
  }
  void SetInt(const std::string& key, int value) override { platform::Preferences::SetInt(key, value); }
  void Save() override { platform::Preferences::Save(); }
};

}  // namespace

void RegisterScenes() {
  platform::Scenes::Register("LoginScene", shell::LoginScene);
  platform::Scenes::Register("Menu", shell::MenuScene);
  platform::Scenes::Register("GameScene - Copy", shell::GameScene);
}

void ConnectLayers() {
  static MatchPreferences preferences;
  card_core::DoviMatchConfig::I().Preferences = &preferences;
}

bool UseServer(const std::string& address) {
  auto config = framework::QuarnConfig::Load();
  auto colon = address.rfind(':');
  if (!config || colon == std::string::npos) return false;
  const char* end = address.data() + address.size();
  if (std::from_chars(address.data() + colon + 1, end, config->Port).ptr != end || config->Port <= 0) return false;
  config->ServerAddress = address.substr(0, colon);
  framework::QuarnConfig::Use(config);
  return true;
}

}  // namespace app
