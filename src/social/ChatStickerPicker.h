// The sticker page of the emoji keyboard: recently sent stickers, then all packs. Some packs have to be
// bought.
#pragma once

#include "platform/ui/Image.h"
#include "social/ChatKeyboardSections.h"

namespace social {

class ChatComposerView;
struct StickerPack;

class ChatStickerCell : public Component {
 public:
  Ref<Image> Picture;
  Ref<Node> Locked;
  Ref<Button> Tap;
};

class ChatStickerPicker : public Component {
 public:
  static constexpr size_t kMostRecent = 12;

  Ref<ChatComposerView> owner;  // sends the stickers
  Template<ChatStickerCell> ItemTemplate;
  ChatKeyboardTab RecentTab;
  std::vector<ChatKeyboardTab> PackTabs;
  Ref<ChatKeyboardSectionList> SectionList;  // the recent ones, then each static pack
  Ref<Label> Status;

  void Refresh();
  void Send(int id);
  void BuyPack(const StickerPack& pack);
  void OpenPremium();

  void OnCreate() override;
  void OnEnable() override;
  void OnFrame() override;

 private:
  bool UpdateCells(size_t section, const std::vector<int>& ids, bool active);
  bool UpdatePack(size_t section, const StickerPack& pack);
  void ShowStatus(std::string_view text);
  void SelectedSection(int index);
  void Sent(int number, int id, bool ok);
  void PurchaseFailed(const std::string& error);

  std::vector<int> recent;                  // when the page came up: nothing moves under the finger
  std::vector<std::string> cellSignatures;  // what each section showed when its cells were last filled
  bool sending = false;
  double sendingSince = 0;
  int sendSequence = 0;
  std::string buying;  // the pack that is being bought
  double nextRefresh = 0;
};

}  // namespace social
