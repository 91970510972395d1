// In which every chat is written, that of a clan too.
#pragma once

#include <functional>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "ui_kit/Composer.h"

namespace social {

// A bar at the lower edge of its chat. It keeps itself above the keyboard (see ClanKeyboardLayout) and sends
// nothing by itself: the chat listens to `Send`, and tells what else it can do.
class ChatComposerView : public ui_kit::ComposerArea {
 public:
  Ref<TextField> Input;
  Ref<Button> Send, ScrollToLatest, Plus, FriendlyMatch, EmojiButton;
  Ref<Node> ActionsPanel;
  // Stands in the field's place while that holds an invitation to a friendly room, until it is sent or
  // dropped.
  Ref<Node> Invitation;
  Ref<Label> InvitationText;
  Ref<Button> DropInvitation;

  // Whether the list shows something older than the newest message, and the way back there.
  void BindScroll(std::function<bool()> isAway, Callback<> scroll);
  // Takes a message's body, and whom to tell whether it was sent.
  using StickerSender = Callback<const std::string&, Callback<bool>>;
  void BindSticker(StickerSender send) { sendSticker = std::move(send); }
  void SendSticker(const std::string& message, Callback<bool> completed);
  // Asked when a friendly room is to be made; what it returns takes the room's code. None: not now.
  using Publisher = Callback<const std::string&>;
  void BindFriendlyMatch(std::function<Publisher()> prepare) { prepareInvitation = std::move(prepare); }
  void CreateFriendlyRoom();

  void CloseKeyboard() override;
  bool EmojiKeyboardOpen() const;
  float KeyboardHeight() const;  // of the phone's or ours, also on its way; from the screen's lower edge

  void OnCreate() override;
  void OnEnable() override { ShowInvitation(); }
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  void ShowInvitation();

  std::function<bool()> isAwayFromLatest;
  StickerSender sendSticker;
  std::function<Publisher()> prepareInvitation;
  bool creatingRoom = false;
};

// Below its list, which it keeps clear of; between both stands who is writing.
ChatComposerView& ComposerLayout(Node& panel, Node& list, Label* typing = nullptr);
Label& TypingLine(Node& panel);

}  // namespace social
