// One message in a chat, and the list of them.
#pragma once

#include <map>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecycledList.h"
#include "server_client/services/ChatRoom.h"

namespace clans {
class ClanListItemView;
}

namespace social {

using Message = server_client::QuarnServer::ChatRoom::Message;

class ChatMessageUI : public Component {
 public:
  Ref<Image> BackgroundImage;
  Ref<Label> usernameText, usernameText_Outline, usernameText_Gold, messageText, timeText;
  Ref<Button> messageClickButton, joinInviteButton;
  Ref<Image> avatarImage;
  Ref<Node> avatarContainer, bubbleRect, inviteIcon;
  Picture NormalBackgroundImage, GoldenBackgroundImage;
  Color normalColor{1, 1, 1, 0.05f};
  Color myMessageColor{0.10f, 0.64f, 0.70f, 0.32f};
  Color inviteColor{1, 0.78f, 0.2f, 0.3f};
  Ref<Image> stickerImage;

  void Setup(const Message& msg, bool isMyMessage);
  void SetupNotice(std::string_view text);  // what happened, said by no one

  // The rows of a clan's chat are such bubbles too.
  void BindClanRow(clans::ClanListItemView& row);
  void SetupClan(std::string_view author, std::string_view body, bool mine, bool golden, Callback<> clicked);
  void SetClanAvatar(std::string_view avatar);
  bool SetClanInvite(bool canJoin, Callback<> join);

  static std::string GetRelativeTime(platform::TimeSpan age);

 private:
  enum class Kind { Text, Sticker, Invitation, Notice };
  void Write(std::string_view author, std::string_view body, bool mine, bool golden);
  void Tint(const Color& tint);
  void Arrange(Kind kind, bool mine, bool golden);
};
ChatMessageUI& ChatMessageLayout(Node& list);

// Keeps the rows that are seen, and the newest message in view for whoever reads it.
class ChatScrollerController : public Component, public RowSource {
 public:
  Ref<RecycledList> scroller;
  Template<ChatMessageUI> messageTemplate;
  float minCellHeight = 120;

  void SetMessages(std::vector<Message> newMessages);
  void ScrollToBottom();
  bool IsAwayFromLatest() const;
  Node* RowOf(int index) const { return scroller->RowAt(index); }

  int RowCount() override { return static_cast<int>(messages.size()); }
  float RowHeight(int index) override;
  Node& MakeRow(Node& parent, int kind) override;
  void FillRow(Node& row, int index) override;
  void OnResize() override;
  void OnFrame() override;

 private:
  std::vector<Message> messages;  // oldest first
  std::map<std::string, float> heights;
  Ref<Node> ruler;  // a row that is never seen: it is filled, and asked how high it wants to be
  float rulerWidth = 0, shownHeight = 0;
  bool wasAtEnd = true;
};

}  // namespace social
