// The home page's panel for playing with others: create a room, friends who are online, the chats.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "server_client/services/Friends.h"

namespace shell {

class DorhamiPage : public Component {
 public:
  // The row of a friend who is online.
  struct Seat {
    Ref<Node> place;
    Ref<Image> portrait;
    Ref<Label> name;
    Ref<Button> button;
  };
  std::vector<Seat> seats;
  Ref<Label> nobodyText;
  Ref<Button> createButton, chatButton, friendsButton, voiceButton;

  void OnCreate() override;
  void OnEnable() override { ShowFriends(); }

 private:
  using Friend = server_client::QuarnServer::Friends::Friend;
  void ShowFriends();
  void WriteTo(size_t seat);
  std::vector<Friend> online;
};

DorhamiPage& DorhamiLayout(Node& place);

}  // namespace shell
