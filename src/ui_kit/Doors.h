// Interfaces of screens that are opened by folders which may not include them. The screen derives from its
// interface here and is found by it; in a scene without that screen nothing opens:
//
//   if (auto* rooms = Scenes::Find<FriendlyRooms>()) rooms->JoinFromInvite(code);
#pragma once

#include "platform/objects/Frame.h"

namespace ui_kit {

// The popup about any player.
class ProfileOpener : public Component {
 public:
  virtual void OpenProfileFromNetwork(const std::string& accountId) = 0;
};

// The preview of any clan.
class ClanPreviewOpener : public Component {
 public:
  virtual void OpenPreview(const std::string& clanId) = 0;
};

// Tables for friends, which chats invite to.
class FriendlyRooms : public Component {
 public:
  virtual std::string RoomCode() const = 0;  // of the room that the player waits in; "" outside
  virtual void JoinFromInvite(const std::string& code) = 0;
  // Passes the code of the player's room, or else of a new one, to `publishInvite`. `completed` is always
  // called once, also after a failure.
  virtual void CreateRoomFromChat(Callback<const std::string&> publishInvite, Callback<> completed) = 0;
  virtual void ShowChatActionNotice(std::string_view message) = 0;
};

}  // namespace ui_kit
