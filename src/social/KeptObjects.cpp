#include "social/KeptObjects.h"

#include "platform/objects/Frame.h"
#include "profile/ChatPhoneAccess.h"
#include "social/ChatEmojiCatalog.h"
#include "social/ChatRoomManager.h"
#include "social/VoiceChatManager.h"

namespace social {

void MakeKeptObjects() {
  Node& node = Scenes::Kept().AddChild("Talking");
  node.Add<ChatRoomManager>();
  node.Add<VoiceChatManager>();
  node.SetActive(true);
  profile::ChatPhoneAccess::Bootstrap();
  ChatEmojiCatalog::PictureOf("😀");  // the first takes longest: all that there are are looked through
}

}  // namespace social
