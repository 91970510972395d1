// The chats of a scene: each shows the manager's room, if it is its kind of room.
#pragma once

#include "social/ChatComposerView.h"
#include "social/ChatScrollerController.h"

namespace social {

// A list and the composer below it. What was written there and not sent comes back with its room.
class ChatView : public Component {
 public:
  Ref<ChatComposerView> Composer;
  Ref<ChatScrollerController> Adapter;
  Ref<Node> Nothing;   // in place of messages, as long as there are none
  Ref<Label> Opening;  // the same, where the room lets itself be waited for

  bool offersTables = true;  // for friends; they are made in the menu alone

  // From now on it shows that room; until the manager is in there, that it is on its way.
  void Show(const std::string& roomId);
  bool ShowsRoom() const;  // that of the manager
  void Update();           // the manager has news
  // To be sent or thrown away; what stood there comes back then.
  void PutText(const std::string& text) { Composer->Input->SetText(text); }

  void OnCreate() override;
  void OnFrame() override;

 private:
  void TellOfNothing();
  void SendTyped();
  void SendSticker(const std::string& body, Callback<bool> completed);
  void SendBody(const std::string& body, Callback<bool> completed);
  ChatComposerView::Publisher PrepareInvitation();
  void Publish(const std::string& roomId, const std::string& code);

  std::string room, listedRoom;  // to be shown, and whose messages the list holds
  bool hasNews = false;          // however many messages come at once, they are shown once
  double sendingUntil = 0;       // unless there is an answer before
  double shownAt = 0;
  bool wasOpen = false;  // since then
};

class ChatRoomUI : public Component {
 public:
  static inline Ref<ChatRoomUI> Instance;

  // Over the friendly room: the global chat.
  Ref<Node> globalChatMenuUI;
  Ref<ChatView> overlay;
  Ref<Button> closeGlobalBtn;
  // With one other player.
  Ref<Node> privateChatPanel;
  Ref<ChatView> privateChat;
  Ref<Label> privateHeaderUsername, privateHeaderTitle;
  Ref<Image> privateHeaderAvatar;
  Ref<Button> closePrivateBtn;
  // After a match.
  Ref<Node> matchChatPanel;
  Ref<ChatView> matchChat;
  Ref<Button> closeMatchBtn;
  std::vector<Ref<Button>> openMatchBtns;  // on the results; shown when there is somebody to talk to

  void OpenPrivateChat(const std::string& accountId, const QuarnServer::Person& record);
  // The code of a friendly room stands in the field, ready to be sent.
  void OpenPrivateChatWithInvite(const std::string& accountId, const QuarnServer::Person& record,
                                 const std::string& roomCode);
  void OpenChatWithInvite(const std::string& roomCode);
  // Joined when the match has ended, seen only once somebody opens it.
  void PrepareMatchChat(const std::string& matchId);
  void OpenPreparedMatchChat();
  void OpenMatchChat(const std::string& matchId);
  bool IsMatchChatOpen() const { return matchChatPanel && matchChatPanel->IsVisible(); }
  void CloseChatUI();
  void HideForFriendlyRoom();  // without leaving the room
  // One of them lies over the screen.
  bool IsAnyOpen() const;

  void OnCreate() override;
  void OnStart() override;
  void OnDestroy() override;

 private:
  std::array<Ref<Node>, 3> Panels() const { return {globalChatMenuUI, privateChatPanel, matchChatPanel}; }
  void Open(Node& panel);

  void ShowPartner();

  std::string partnerId;  // of the private chat
  QuarnServer::Person partner;
  bool wasFriend = false;  // when it was opened
  std::string preparedMatchChatId;
};

ChatView& GlobalChatLayout(Node& page);
ChatRoomUI& MenuChatsLayout(Node& screen);  // private chats, and the global one over a friendly room
ChatRoomUI& MatchChatLayout(Node& screen);
Node& UnreadDot(Node& parent, Vec2 corner, Vec2 inset);  // somebody has written

}  // namespace social
