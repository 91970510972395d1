// In which every chat is written, that of a clan too.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "ui_kit/Composer.h"

namespace social {

class ChatComposerView : public ui_kit::ComposerArea {
 public:
  Ref<TextField> Input;
  Ref<Button> Send, ScrollToLatest, Plus, FriendlyMatch, EmojiButton;
  Ref<Node> ActionsPanel;

  Ref<Node> list;  // ends above the bar, however high that is

  void RestOn(float height);  // the keyboard's, within the bar's parent; 0 without one
  void OnStart() override;    // the bar grows with what is written
  void OnResize() override { RestOn(rest); }

 private:
  float rest = 0;
};

// At the lower edge of a chat, below its list, which it keeps clear of.
ChatComposerView& ComposerLayout(Node& panel, Node& list);
inline constexpr float kComposerHeight = 152;  // with what is around it, while one line is written
Label& TypingLine(Node& panel);                // who is writing, above it

}  // namespace social
