// The two panels of the login scene that offer a newer version, or insist on it.
#pragma once

#include "platform/objects/Node.h"
#include "platform/ui/Controls.h"

namespace shell {

// Starts before the LoginManager, which finds an optional offer already on the screen and holds.
class UpdateManager : public Component {
 public:
  Ref<Node> forceUpdatePanel, optionalUpdatePanel;
  Ref<Button> skipButton;
  std::vector<Ref<Button>> updateButtons;  // lead to the store's page

  void SkipUpdate();
  bool IsOffering() const { return optionalUpdatePanel && optionalUpdatePanel->IsActive(); }

  void OnStart() override;

 private:
  void HandleForceUpdate();
  void CheckForOptionalUpdate();
  void OpenStorePage();
};

}  // namespace shell
