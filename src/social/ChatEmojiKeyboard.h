// The keyboard of emoji and stickers that takes the place of the phone's own.
#pragma once

#include "social/ChatKeyboardSections.h"
#include "social/ChatStickerPicker.h"
#include "ui_kit/Composer.h"

namespace social {

class EmojiGrid;

// One for all chats of a scene, created when it is first opened. It writes into the field of the composer
// that opened it.
class ChatEmojiKeyboard : public ui_kit::ComposerArea {
 public:
  static inline Ref<ChatEmojiKeyboard> Instance;
  static void Toggle(ChatComposerView& composer);  // between this one and the phone's
  static void CloseActive();
  static bool IsOpenFor(const ChatComposerView& composer);
  static float HeightFor(const ChatComposerView& composer);  // units above the screen's lower edge
  static bool IsAnyUp();

  Ref<Button> CloseButton, BackspaceButton;
  ChatKeyboardTab EmojiTab, StickerTab;
  Ref<ChatStickerPicker> StickerPicker;
  std::vector<ChatKeyboardTab> Categories;
  Ref<Node> EmojiPage, StickerPage, CategoryBar, StickerPacksBar;
  Ref<ChatKeyboardSectionList> EmojiSections;
  float DesktopPreviewHeight = 720;
  Color SelectedColor{0.25f, 0.75f, 0.63f};

  void Open(ChatComposerView& composer);
  void Close();
  void Insert(const std::string& emoji);
  void Backspace();
  void SelectTab(bool sticker);
  void CategorySelected(int category);
  void CloseKeyboard() override { Close(); }

  void OnCreate() override;
  void OnFrame() override;

 private:
  void ShowRecent();
  float Height() const;
  EmojiGrid& Grid(size_t section) const;
  void Place(float height);

  Ref<ChatComposerView> owner;
  bool emojiMode = false;
  float risen = 0;  // units above the screen's lower edge, while it slides in or out
  int tabAtOpen = -1;
};

ChatEmojiKeyboard& ChatKeyboardLayout(Node& canvas);

}  // namespace social
