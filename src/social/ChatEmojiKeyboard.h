// The keyboard of emoji and stickers that takes the place of the phone's own.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "social/ChatStickers.h"

namespace social {

// A heading with its cells; in a pack that is locked, also what it costs.
class ChatKeyboardSection : public Component {
 public:
  Ref<Label> Heading, Subtitle, Empty;
  Ref<Node> Grid, PurchasePanel;
  Ref<Label> PurchaseDescription, Price;
  Ref<Button> BuyButton, PremiumButton;
};

class ChatKeyboardSectionList : public Component {
 public:
  std::vector<Ref<ChatKeyboardSection>> Sections;
  int Columns = 9;
  float JumpDuration = 0.22f;
  Event<int> SelectionChanged;
};

class ChatStickerPicker : public Component {
 public:
  Template<Button> ItemTemplate;
  Ref<Button> RecentButton;
  std::vector<Ref<Button>> PackTabs;
  Ref<ChatKeyboardSectionList> SectionList;
  Ref<Label> Status;

  void UpdateCells(int section, const std::vector<int>& ids, bool active);
  void SelectedSection(int index);
};

class ChatEmojiKeyboard : public Component {
 public:
  Ref<Node> Panel;
  Ref<FadeGroup> Visibility;
  Ref<Button> CloseButton, BackspaceButton, EmojiTab, StickerTab;
  Ref<ChatStickerPicker> StickerPicker;
  std::vector<Ref<Button>> Categories;
  Ref<Node> EmojiPage, StickerPage, CategoryBar, StickerPacksBar;
  Template<Button> EmojiTemplate;
  Ref<ChatKeyboardSectionList> EmojiSections;
  Ref<Label> SectionTitle;
  float DesktopPreviewHeight = 720;
  Color SelectedColor{0.25f, 0.75f, 0.63f};

  void PopulateSection(int index, const std::vector<const char*>& values);
  void SelectTab(bool sticker);
  void CategorySelected(int category);
};

ChatEmojiKeyboard& ChatKeyboardLayout(Node& canvas);

}  // namespace social
