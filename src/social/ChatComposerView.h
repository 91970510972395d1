// The bar in which messages are written, the same for chat rooms and clans.
#pragma once

#include <functional>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "ui_kit/Composer.h"

namespace social {

// Stands at the lower edge of its chat and stays above the keyboard (see ClanKeyboardLayout). It sends
// nothing by itself: the chat listens to `Send` and binds what else it can do.
class ChatComposerView : public ui_kit::ComposerArea {
 public:
  static constexpr size_t kMostLetters = 200;  // of a text, as UTF-16 units
  static constexpr const char* kHint = "پیام بنویسید…";

  Ref<TextField> Input;
  Ref<Button> Send, ScrollToLatest, Plus, FriendlyMatch, EmojiButton;
  Ref<Node> ActionsPanel;
  // Shown in place of the field while its text is an invitation to a friendly room.
  Ref<Node> Invitation;
  Ref<Label> InvitationText;
  Ref<Button> DropInvitation;
  double sentAt = 0;  // unscaled time at which a text or sticker was last sent from here

  // `isAway`: whether the list is scrolled away from the newest message. `scroll` goes back to it.
  void BindScroll(std::function<bool()> isAway, Callback<> scroll);
  // Takes a message's body and a callback that hears whether it was sent.
  using StickerSender = Callback<const std::string&, Callback<bool>>;
  void BindSticker(StickerSender send) { sendSticker = std::move(send); }
  void SendSticker(const std::string& message, Callback<bool> completed);
  // `prepare` is called when the player creates a friendly room. It returns a callback for the room's code,
  // or none while nothing can be sent.
  using Publisher = Callback<const std::string&>;
  void BindFriendlyMatch(std::function<Publisher()> prepare) { prepareInvitation = std::move(prepare); }
  void CreateFriendlyRoom();

  // Puts a text that wasn't sent before what has been written since. False where there is no room for both.
  static bool PutBefore(std::string& written, const std::string& unsent);

  void CloseKeyboard() override;
  bool EmojiKeyboardOpen() const;
  // From the screen's lower edge, in units: of the phone's keyboard or ours, also while it slides in or out.
  float KeyboardHeight() const;

  void OnCreate() override;
  void OnEnable() override { ShowText(); }
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void ShowText();

  std::function<bool()> isAwayFromLatest;
  StickerSender sendSticker;
  std::function<Publisher()> prepareInvitation;
  bool creatingRoom = false;
};

// The list ends above the composer. `typing` tells who is writing and stands between them.
ChatComposerView& ComposerLayout(Node& panel, Node& list, Label* typing = nullptr);
Label& TypingLine(Node& panel);

}  // namespace social
