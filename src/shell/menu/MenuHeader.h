// The player's name and balances above the menu's pages.
#pragma once

#include "framework/data/FlexData.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace shell {

class MenuHeader : public Component {
 public:
  Ref<Image> portrait;
  Ref<Label> nickname, coins, cash;

  void OnStart() override;

 private:
  void Follow();  // each login brings new trees
  void Show();
  FlexData resources;
  Subscription changes;
};

}  // namespace shell
