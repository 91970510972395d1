// The popup in which players change their name, portrait and social media ids.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace profile {

// Lies on the popup's own node, so OnEnable runs whenever it opens.
class EditProfilePanelUI : public Component {
 public:
  static inline Ref<EditProfilePanelUI> Instance;
  static constexpr int MIN_CHAR = 3, MAX_CHAR = 12;

  Ref<Button> btnClose;
  Ref<Image> currentAvatarImage;
  Ref<Button> btnEditAvatar;
  Ref<TextField> usernameInput;
  Ref<Button> btnSubmitUsername;
  Ref<Label> submitUsernameText, successMessageText;
  Ref<TextField> instagramInput, telegramInput, rubikaInput;
  Ref<Button> btnSaveSocialIds;

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void InitializeProfile();
  void RefreshProfileData();
  void UpdateAvatarUI(const std::string& key);
  void UpdateSubmitButton(std::string_view name);
  void ShowPrice();
  void OnClick_SubmitUsername();
  void OnClick_SaveSocialIds();
  Routine ShowSuccessMessage(std::string message);

  bool initialized = false;
  bool isChangingName = false;  // until the answer comes the button is off, so nothing is paid twice
  std::string nameAsShown;      // the current name, cut to the length of the field
  RoutineHandle success;
  Subscription login, avatarChanges;
};

EditProfilePanelUI& EditProfileLayout(Node& screen);

}  // namespace profile
