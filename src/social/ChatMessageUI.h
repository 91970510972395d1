// One message in a chat.
#pragma once

#include "platform/time/Clock.h"
#include "platform/time/Routine.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "server_client/services/ChatRoom.h"
#include "server_client/services/People.h"

namespace social {

using Message = server_client::QuarnServer::ChatRoom::Message;

// A message with the time of its arrival, so that its age grows while it is shown.
struct RoomMessage : Message {
  RoomMessage() = default;
  explicit RoomMessage(Message message) : Message(std::move(message)) {}
  platform::TimeSpan Age() const {
    return TimeSpan + platform::TimeSpan::FromSeconds(Clock::RealTime() - cameAt);
  }
  uint64_t Number() const { return number ? number : number = std::hash<std::string>{}(Id); }  // a row's id

 private:
  double cameAt = Clock::RealTime();
  mutable uint64_t number = 0;
};
using MessageRef = std::shared_ptr<const RoomMessage>;

class ChatMessageUI : public Component {
 public:
  static constexpr std::string_view kInvite = "[INVITE]:";    // the code of a friendly room follows
  static constexpr const char* kWaiting = "در انتظار تأیید";  // in place of the time, until it has arrived

  Ref<Image> BackgroundImage;
  Ref<Label> usernameText, usernameText_Outline, usernameText_Gold, messageText, timeText;
  Ref<Button> messageClickButton, joinInviteButton, avatarButton;
  Ref<Image> avatarImage;
  Ref<Node> avatarContainer, bubbleRect, inviteIcon;
  Ref<Label> inviteTitle, inviteNote;
  Picture NormalBackgroundImage, GoldenBackgroundImage;
  Color normalColor{1, 1, 1, 0.05f};
  Color myMessageColor{0.10f, 0.64f, 0.70f, 0.32f};
  Color inviteColor{1, 0.78f, 0.2f, 0.3f};
  Ref<Image> stickerImage;

  // For chat rooms: a tap opens the message's menu, the button of an invitation joins its room.
  void Setup(const MessageRef& message, bool isMyMessage);
  void SetupNotice(std::string_view text);  // a system message, without an author
  void PlayAppleStyleAnimation();           // for a message that has just arrived

  // For the rows of a clan's chat.
  void SetupClan(std::string_view author, std::string_view body, bool mine, bool golden, Callback<> clicked);
  void SetClanInvite(bool canJoin, Callback<> join);

  // The author's picture; a tap on it opens the profile.
  void ShowAuthor(const std::string& accountId, const QuarnServer::Person& record);

  static std::string GetRelativeTime(platform::TimeSpan age);

  void OnCreate() override;
  void OnEnable() override { Run(FollowTime()); }
  void OnDisable() override;

 private:
  Routine FollowTime();
  void ShowAuthor();
  MessageRef shown;  // none for a clan's rows
  std::string authorId;
  QuarnServer::Person author;  // as the message came
  enum class Kind { Text, Sticker, Invitation, Notice };
  void Write(std::string_view author, std::string_view body, bool mine, bool golden);
  void Tint(const Color& tint);
  void Arrange(Kind kind, bool mine, bool golden);
};
ChatMessageUI& ChatMessageLayout(Node& list);

}  // namespace social
