// The two panels of the login scene about a newer version: optional, or required.
#pragma once

#include "platform/objects/Node.h"
#include "platform/ui/Controls.h"

namespace shell {

// Listens before LoginManager does, which loads no scene while the optional panel is open.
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
};

}  // namespace shell
