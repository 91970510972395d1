// A palace that has been lived in: its room, the ways to change it, and its furniture.
#include "palace/PalaceControls.h"
#include "palace/PalaceInventoryView.h"
#include "platform/input/Input.h"
#include "platform/text/Utf.h"
#include "platform/ui/Headless.h"
#include "shell/menu/ProfilePalaceDrawer.h"
#include "shell/menu/ProfileUI.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

using namespace platform;
using namespace ui_kit;
using namespace palace;

namespace {

void Menu(Node& screen) {
  ShowMenu(screen, {.overlays = {[](Node& menu) { shell::ProfilePageLayout(menu); }}});
}

void ShowPalace(float open) {
  auto& profile = Its<shell::ProfileUI>();
  profile.nicknameText->SetText("شهرزاد");
  profile.avatarImage->SetPicture(AvatarPicture("Avatar08"));
  DressProfile(*profile.bannerImage, *profile.avatarImage, true);
  AutoPanelAnimator::OpenPopup(&profile.node);
  Its<shell::ProfilePalaceDrawer>().Apply(open);
  Headless::Advance(1);
}

void Edit() {
  ShowPalace(1);
  Headless::Tap("Arrange");
  Headless::Advance(0.6);
}

std::string UidOf(const char* id) {
  for (auto& item : Its<PalaceController>().Layout().items)
    if (item.defId == id) return item.uid;
  return {};
}

void Select(const char* id) {
  Edit();
  Its<PalaceController>().Select(UidOf(id));
}

// A finger holds the piece and has carried it so many cells.
void Carry(const char* id, int x, int y) {
  ShowPalace(1);
  auto& board = Its<PalaceBoardView>();
  Node& piece = board.GetView(UidOf(id))->node;
  Vec2 place = piece.LocalToWorld({0, piece.RectSize().y / 2});
  float cell = Its<PalaceController>().config->cellSize * board.node.Scale().x;
  Input::PointerDown(0, place);
  Headless::Advance(0.5);
  Input::PointerMove(0, place + Vec2{static_cast<float>(x), static_cast<float>(-y)} * cell);
  Headless::Advance(0.5);
}

void Drop(const char* id, int x, int y) {
  Carry(id, x, y);
  Input::PointerUp(0, Input::Touches()[0].position);
}

void Slots() {
  Edit();
  auto& controller = Its<PalaceController>();
  controller.SaveToSlot(1);
  controller.ToggleFlip(UidOf("armchair"));
  controller.MoveItem(UidOf("peacock"), 5, 12);
  controller.SaveToSlot(0);
  controller.ToggleFlip(UidOf("armchair"));
  Headless::Tap("Slots");
  Headless::Advance(0.5);
}

// What the server has told of a player who has won much.
void Inventory() {
  ShowPalace(1);
  Headless::Tap("Inventory");
  for (auto& item : Its<PalaceInventoryView>().items) {
    bool owned = item.itemId % 4 != 0;
    item.owned->SetActive(owned);
    item.missing->SetActive(!owned);
    item.levelLabel->SetText("Lvl." + std::to_string(1 + item.itemId * 7 % 5));
  }
}

void InventoryEnd() {
  Inventory();
  Its<PalaceInventoryView>().page->GetInChildren<ScrollView>()->SetVertical(0.35f);
}

void Item(const char* id, const char* rarity, const char* ground, int level, int cards, int cost,
          const char* price) {
  Inventory();
  auto& panel = Its<PalaceInventoryView>().panel;
  const PalaceItemDefinition& def = *PalaceConfig::Shipped().GetItem(id);
  panel.title->SetText(def.displayName);
  panel.rarity->SetText(rarity);
  for (auto& [name, place] : panel.grounds) place->SetActive(name == ground);
  int shown = level;
  for (auto* part : {&panel.current, &panel.next}) {
    part->image->SetPicture(def.sprite);
    part->text->SetText("سطح " + PersianDigits(std::to_string(shown)));
    for (size_t i = 0; i < part->stars.size(); ++i) part->stars[i]->SetActive(static_cast<int>(i) < shown);
    ++shown;
  }
  panel.cards->SetText(std::to_string(cards) + "/" + std::to_string(cost));
  panel.slider->maximum = static_cast<float>(cost);
  panel.slider->SetValue(static_cast<float>(std::min(cards, cost)));
  panel.upgradeLabel->SetText("ارتقا");
  panel.price->SetText(price);
  panel.upgrade->SetInteractable(cards >= cost);
  panel.status->SetText(cards >= cost ? "" : "کارت بیشتری نیاز داری");
  AutoPanelAnimator::OpenPopup(panel.node);
}

void HighestLevel() {
  Item("fountain", "افسانه‌ای", "Epic", 5, 12, 1, "");
  auto& panel = Its<PalaceInventoryView>().panel;
  panel.cards->SetText("12");
  panel.upgradeLabel->SetText("بالاترین سطح");
  panel.next.text->SetText("بالاترین سطح");
  panel.currency->SetActive(false);
  panel.upgrade->SetInteractable(false);
}

const AddPages kPages{
    {"Palace", Menu, [] { ShowPalace(1); }},
    {"PalaceDrawer", Menu, [] { ShowPalace(0); }},
    {"PalaceEdit", Menu, Edit},
    {"PalaceSelected", Menu, [] { Select("armchair"); }},
    {"PalaceDragFree", Menu, [] { Carry("peacock", 0, -1); }},
    {"PalaceDragBlocked", Menu, [] { Carry("armchair", 0, -5); }},
    {"PalaceLanded", Menu, [] { Drop("armchair", 0, 2); }, 0.3},
    {"PalaceToast", Menu, [] { Drop("armchair", 0, -5); }, 0.5},
    {"PalaceReset", Menu,
     [] {
       Edit();
       Headless::Tap("Reset");
     }},
    {"PalaceSlots", Menu, Slots},
    {"PalaceSlotSaved", Menu,
     [] {
       Slots();
       Headless::Tap("Save");
     }},
    {"PalaceSlotDelete", Menu,
     [] {
       Slots();
       Headless::Tap("Delete");
     }},
    {"PalaceInventory", Menu, Inventory},
    {"PalaceInventoryEnd", Menu, InventoryEnd},
    {"PalaceItemHighest", Menu, HighestLevel},
    {"PalaceItem", Menu, [] { Item("throne", "افسانه‌ای", "Epic", 2, 26, 20, "۴٬۵۰۰"); }},
    {"PalaceItemTooFew", Menu, [] { Item("vaseblue", "معمولی", "Common", 2, 7, 10, "۸۰۰"); }},
};

}  // namespace
