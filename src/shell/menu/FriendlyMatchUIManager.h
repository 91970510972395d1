// Friendly rooms: create one, join with its code, or go back to it.
#pragma once

#include "platform/time/Task.h"
#include "platform/ui/TextField.h"
#include "server_client/core/Entity.h"
#include "shell/menu/FriendlyLobby.h"
#include "ui_kit/Doors.h"

namespace shell {

// The server keeps the rooms and remembers which one a player is in: after a restart of the app it is offered
// again. The page to create or join is the home page's panel "private table"; `lobby` is the room itself.
class FriendlyMatchUIManager : public FriendlyRooms {
 public:
  static inline Ref<FriendlyMatchUIManager> Instance;

  int requiredLevel = 3;  // to create a room
  Ref<Node> lockedWarningPanel;
  Ref<Label> lockedTitleText, lockedStatusText;
  Ref<MatchmakingManager> networkManager;
  Ref<FriendlyLobby> lobby;
  Ref<TextField> joinCodeInput;
  Ref<Button> joinButton, createButton;
  Ref<Node> resumeRoomPanel;
  Ref<Label> resumeRoomCodeText;
  Ref<Button> resumeRoomButton, clearResumeButton;
  Ref<Label> freeRoomsCountText;
  Ref<Node> ziviveRaruPanel;  // the golden pass, opened when no free room is left

  void OpenFriendlyMenu();
  void CloseFriendlyMenu();

  std::string RoomCode() const override { return lobby->RoomCode(); }
  void JoinFromInvite(const std::string& code) override;
  // `asker` is disabled until the server has answered or the call has failed.
  Task<> CreateRoom(Ref<Button> asker, int hands = FriendlyRoom::kUsualHands,
                    Callback<const std::string&> publishInvite = {}, Callback<> completed = {});
  void CreateRoomFromChat(Callback<const std::string&> publishInvite, Callback<> completed) override {
    CreateRoom(createButton, FriendlyRoom::kUsualHands, publishInvite, completed);
  }
  void ShowChatActionNotice(std::string_view message) override;

  void OnCreate() override;
  void OnStart() override;

 private:
  // Calls the server's rooms. `asker` is disabled meanwhile, and for 10 seconds at most.
  Task<server_client::RPCCallBack> Call(const char* procedure, server_client::Arguments arguments = {},
                                        Ref<Button> asker = {});
  void ShowPage();
  void UpdateFreeRoomsDisplay();
  // Asks the server for `lastRoom` and offers it. False where no answer has come.
  Task<bool> CheckForActiveRoom(Ref<Button> asker = {});
  void Offer(const FriendlyRoom& room);  // as the way back
  Task<> TellOfLastRoom();               // to whoever was taken from it
  void ClearActiveRoom();

  using Created = std::pair<FriendlyRoom, std::string>;  // or why there is none
  // The one that is still open, as a new one would close it and friends may wait there, or a new one.
  Task<Created> OwnRoom(Ref<Button> asker, int hands);
  static Created ReadNewRoom(const server_client::RPCCallBack& answer, int hands);
  void Refuse(const std::string& why);
  void Invite(const std::string& code, const Callback<const std::string&>& publish);

  Task<> Join(std::string code, bool isInvited = false);
  Task<> OnResumeRoomClicked();
  void Enter(const FriendlyRoom& room);

  FriendlyRoom lastRoom;  // stays when the lobby closes: the player may return to it
  bool creatingRoom = false;
  int visit = 0;  // counts rooms entered and left: answers to an older one are ignored
};

// `place` shows the page to create or join.
FriendlyMatchUIManager& FriendlyMatchLayout(Node& place, Node& screen);

}  // namespace shell
