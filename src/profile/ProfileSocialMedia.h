// Where a player can be found elsewhere: a card with three names. On the own profile each can be changed.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "profile/SocialLinks.h"

namespace profile {

// Only owners of the golden pass can; others are offered it.
bool MaySaveSocialIds();

class ProfileSocialMedia : public Component {
 public:
  // Of others only the names that they have given are shown.
  void SetupProfile(bool isMyProfile, const std::string& tgId, const std::string& instaId,
                    const std::string& rubikaId);

  struct Entry {
    const char* platform;  // as the server calls it
    const char* editTitle;
    SocialPlatform page;
    Ref<Button> open, edit;
    Ref<Label> name;
    std::string id;
  };
  std::vector<Entry> entries;
  Ref<Node> editPanel;
  Ref<Label> txtEditTitle;
  Ref<TextField> inputFieldId;
  Ref<Button> saveButton;

  void OnCreate() override;

 private:
  void OpenEditPanel(size_t entry);
  void SaveSocialId();
  void Show();
  bool isMine = false;
  size_t editing = 0;
};

// `popups` holds the field in which a name is changed.
ProfileSocialMedia& SocialMediaLayout(Node& column, Node& popups);

}  // namespace profile
