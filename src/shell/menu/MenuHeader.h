// The player's name, portrait and level above the menu's pages. A tap opens the player's own profile.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace shell {

class MenuHeader : public Component {
 public:
  Ref<Image> portrait;
  Ref<Label> nickname;
  Ref<Button> profileButton;
  Ref<Node> profilePage;

  void OnStart() override;

 private:
  void Meet();  // after each login: shows the player and initialises ProfileManager
  void Show();
};

}  // namespace shell
