// A card with the player's Telegram, Instagram and Rubika ids. On the own profile each can be edited.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "profile/SocialLinks.h"

namespace profile {

// Whether the player owns the golden pass. If not, opens the popup that sells it.
bool MaySaveSocialIds();

class ProfileSocialMedia : public Component {
 public:
  // On other players' profiles empty ids are hidden.
  void SetupProfile(bool isMyProfile, const std::string& tgId, const std::string& instaId,
                    const std::string& rubikaId);

  struct Entry {
    const char* platform;  // the server's name for it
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

// `popups` is the parent of the popup in which an id is edited.
ProfileSocialMedia& SocialMediaLayout(Node& column, Node& popups);

}  // namespace profile
