// The chats of a scene. Each shows the room that ChatRoomManager is in, if it is the chat's own one.
#pragma once

#include "social/ChatComposerView.h"
#include "social/ChatScrollerController.h"

namespace social {

// A message list with its composer. Unsent text is kept for each room and account.
class ChatView : public Component {
 public:
  Ref<ChatComposerView> Composer;
  Ref<ChatScrollerController> Adapter;
  Ref<Node> Nothing;   // shown while the room has no messages
  Ref<Label> Opening;  // shown while joining the room takes more than half a second

  bool offersTables = true;  // whether friendly rooms can be created from here: only in the menu

  void Show(const std::string& roomId);
  bool ShowsRoom() const;  // whether the manager is in this room
  void Update();           // reads the manager's messages again
  // For invitations: the unsent text comes back when the invitation is sent or dropped.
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

  std::string room, listedRoom;  // listedRoom: the one whose messages are in the list
  bool hasNews = false;          // messages have come since the last frame
  double sendingUntil = 0;       // the next text can be sent then, or after the answer to the last one
  double shownAt = 0;
  bool wasOpen = false;  // the manager has been in the room since `shownAt`
};

class ChatRoomUI : public Component {
 public:
  static inline Ref<ChatRoomUI> Instance;

  // The global chat as a popup over the friendly room.
  Ref<Node> globalChatMenuUI;
  Ref<ChatView> overlay;
  Ref<Button> closeGlobalBtn;
  // The private chat with one other player.
  Ref<Node> privateChatPanel;
  Ref<ChatView> privateChat;
  Ref<Label> privateHeaderTitle, privateHeaderUsername;
  Ref<Image> privateHeaderAvatar;
  Ref<Button> closePrivateBtn;
  // The chat after a match.
  Ref<Node> matchChatPanel;
  Ref<ChatView> matchChat;
  Ref<Button> closeMatchBtn;
  std::vector<Ref<Button>> openMatchBtns;  // on the result; shown if another person was in the match

  void OpenPrivateChat(const std::string& accountId, const QuarnServer::Person& record);
  void SetHeaderTitle(std::string_view title);  // the line below the name
  // Puts the invitation to a friendly room into the field; the player sends it.
  void OpenPrivateChatWithInvite(const std::string& accountId, const QuarnServer::Person& record,
                                 const std::string& roomCode);
  void OpenChatWithInvite(const std::string& roomCode);
  // Joins the match's room at its end. The chat stays hidden until it is opened.
  void PrepareMatchChat(const std::string& matchId);
  void OpenPreparedMatchChat();
  void OpenMatchChat(const std::string& matchId);
  bool IsMatchChatOpen() const { return matchChatPanel && matchChatPanel->IsVisible(); }
  void CloseChatUI();
  void HideForFriendlyRoom();  // without leaving the room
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
  std::string preparedMatchChatId;
};

ChatView& GlobalChatLayout(Node& page);
ChatRoomUI& MenuChatsLayout(Node& screen);  // private chats, and the global one over a friendly room
ChatRoomUI& MatchChatLayout(Node& screen);
Node& UnreadDot(Node& parent, Vec2 corner, Vec2 inset);  // the red dot for unread messages

}  // namespace social
