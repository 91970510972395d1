// Where players change their name, their portrait and the ways to find them elsewhere.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace profile {

class EditProfilePanelUI : public Component {
 public:
  static constexpr int MIN_CHAR = 3, MAX_CHAR = 12;

  Ref<Node> editProfilePanel;
  Ref<Button> btnClose;
  Ref<Image> currentAvatarImage;
  Ref<Button> btnEditAvatar;
  Ref<Node> avatarSelectionPanel;
  Ref<TextField> usernameInput;
  Ref<Button> btnSubmitUsername;
  Ref<Label> submitUsernameText, successMessageText;
  Ref<TextField> instagramInput, telegramInput, rubikaInput;
  Ref<Button> btnSaveSocialIds;
  Ref<Node> buyPremiumPanel;
  bool initialized = false;
  bool isFirstTimeFree = false;
};

EditProfilePanelUI& EditProfileLayout(Node& screen);

}  // namespace profile
