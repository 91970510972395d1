// Who is playing, above the menu's pages. A tap leads to the own profile.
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
  void Meet();  // from now on the others see how far this player has come
  void Show();
};

}  // namespace shell
