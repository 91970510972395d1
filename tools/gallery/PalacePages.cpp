// A palace that has been lived in: its room, the ways to change it, and its furniture.
#include "palace/PalaceControls.h"
#include "palace/PalaceInventoryView.h"
#include "platform/text/Utf.h"
#include "platform/ui/Headless.h"
#include "shell/menu/ProfileUI.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

using namespace platform;
using namespace ui_kit;
using namespace palace;

namespace {

void Menu(Node& screen) {
  ShowMenu(screen, {.overlays = {[](Node& menu) { shell::ProfilePageLayout(menu); },
                                 [](Node& menu) { PalaceInventoryLayout(menu); }}});
}

PalaceLayout Furnished() {
  PalaceLayout layout;
  struct Piece {
    const char* id;
    int x, y;
    bool flip = false;
  };
  for (auto [id, x, y, flip] :
       {Piece{"rugred", 2, 4},       Piece{"bookcase", 0, 0},   Piece{"cabinet", 7, 0},
        Piece{"candelabra", 2, 2},   Piece{"throne", 3, 1},     Piece{"vasegold", 6, 2},
        Piece{"gramophone", 0, 4},   Piece{"vaseblue", 8, 3},   Piece{"divan", 3, 5},
        Piece{"samovarstand", 0, 6}, Piece{"floorlamp", 8, 6},  Piece{"lowtable", 0, 8},
        Piece{"armchair", 7, 8},     Piece{"cardtable", 3, 8},  Piece{"cushion", 2, 9},
        Piece{"cushion", 6, 9},      Piece{"brazier", 0, 10},   Piece{"fountain", 1, 12},
        Piece{"orangetree", 7, 13},  Piece{"flowerpot", 0, 13}, Piece{"peacock", 4, 13}})
    layout.items.push_back({id + std::to_string(layout.items.size()), id, x, y, flip});
  return layout;
}

std::string UidOf(const char* id) {
  for (auto& item : Its<PalaceController>().Layout.items)
    if (item.defId == id) return item.uid;
  return {};
}

void ShowPalace(float open, bool editing = false) {
  auto& profile = Its<shell::ProfileUI>();
  profile.nicknameText->SetText("شهرزاد");
  profile.avatarImage->SetPicture(AvatarPicture("Avatar08"));
  profile.bannerImage->SetPicture(profile.premiumBannerSprite);
  AutoPanelAnimator::OpenPopup(&profile.node);
  Its<shell::ProfilePalaceDrawer>().Apply(open);

  auto& controller = Its<PalaceController>();
  controller.Layout = Furnished();
  controller.IsEditMode = editing;
  auto& board = Its<PalaceBoardView>();
  board.Fit();
  board.SyncItems();
  board.RefreshGrid();
  auto& edit = Its<PalaceEditBar>();
  edit.bar->SetActive(editing);
  edit.redo->SetInteractable(false);
  edit.status->SetText(editing ? "اسلات ۱ · تغییرات ذخیره نشده" : "برای چیدن، روی یک وسیله نگه دار");
  Its<PalaceView>().viewingBar->SetActive(!editing);
}

void Select(const char* id) {
  ShowPalace(1, true);
  Its<PalaceController>().SelectedUid = UidOf(id);
  Its<PalaceBoardView>().RefreshSelection();
  Its<PalaceToolsPopup>().Refresh();
}

void Drag(const char* id, int x, int y, bool ok) {
  ShowPalace(1, true);
  auto& controller = Its<PalaceController>();
  auto& board = Its<PalaceBoardView>();
  std::string uid = controller.SelectedUid = UidOf(id);
  controller.InputLocked = true;
  board.BeginDragVisuals(uid);
  board.UpdateGhost(uid, x, y, ok);
  PalaceItemView& view = *board.GetView(uid);
  view.Lift();
  view.node.SetPosition(
      PalaceBoardView::RootPosition(controller.config->SpriteRect(*view.Definition, x, y, false)) +
      Vec2{9, 6});
}

void Say(const char* text) {
  Its<PalaceToast>().label->SetText(text);
  Its<PalaceToast>().group->SetAlpha(1);
}

void Ask(const char* title, const char* message, const char* yes) {
  auto& dialog = Its<PalaceConfirmDialog>();
  dialog.title->SetText(title);
  dialog.message->SetText(message);
  dialog.yesLabel->SetText(yes);
  dialog.group->node.SetActive(true);
}

void Slots() {
  ShowPalace(1, true);
  auto& slots = Its<PalaceSlotsPanel>();
  slots.group->node.SetActive(true);
  LayoutNow(slots.group->node);
  const PalaceConfig& config = PalaceConfig::Shipped();
  PalaceLayout now = Furnished();
  const PalaceLayout* layouts[] = {&now, &config.defaultLayout, nullptr};
  const char* titles[] = {"اسلات ۱ · فعال، تغییر کرده", "اسلات ۲", "اسلات ۳"};
  const char* dates[] = {"۱۴۰۵/۱۰/۰۹  ۲۱:۴۰", "۱۴۰۵/۰۹/۲۷  ۱۸:۰۵", "خالی"};
  for (size_t i = 0; i < 3; ++i) {
    PalaceSlotRow& row = *slots.rows[i];
    row.title->SetText(titles[i]);
    row.subtitle->SetText(dates[i]);
    row.saveLabel->SetText(layouts[i] ? "ذخیره روی این" : "ذخیره در این اسلات");
    row.load->node.SetActive(layouts[i]);
    row.deleteButton->node.SetActive(layouts[i]);
    row.emptyMark->SetActive(!layouts[i]);
    row.preview->Show(config, layouts[i]);
    row.frame->look.borderColor.a = i == 0 ? 1 : 0.3f;
  }
}

void Inventory() {
  auto& view = Its<PalaceInventoryView>();
  int index = 0;
  for (auto& item : view.items) {
    bool owned = ++index % 5 != 3 && index % 7 != 5;
    item.image->node.SetActive(owned);
    item.badge->SetActive(owned);
    item.missing->SetActive(!owned);
    item.levelLabel->SetText("Lvl." + std::to_string(1 + index * 7 % 6));
  }
  AutoPanelAnimator::OpenPopup(view.page);
}

void InventoryEnd() {
  Inventory();
  auto& list = *Its<PalaceInventoryView>().page->GetInChildren<ScrollView>();
  list.SetVertical(0.35f);
}

void Item(const char* id, const char* rarity, const char* ground, int level, int cards, int cost,
          const char* price) {
  Inventory();
  Node& panel = *Scenes::Root().Find("ItemInfoAndUpgradePanel");
  const PalaceItemDefinition& def = *PalaceConfig::Shipped().GetItem(id);
  auto write = [&](Node& place, std::string text) { place.GetInChildren<Label>()->SetText(text); };
  write(*panel.Find("ItemName"), def.displayName);
  write(*panel.Find("RarityTXT"), rarity);
  for (const char* suffix : {"Common", "Rare", "Epic"})
    panel.Find(std::string("RarityBG-") + suffix)->SetActive(std::string_view(ground) == suffix);
  for (auto [name, step] : {std::pair{"CurrentLevelImage", 0}, std::pair{"NextLevelImage", 1}}) {
    panel.Find(name)->Find("Image")->Get<Image>()->SetPicture(def.sprite);
    write(*panel.Find(name), "سطح " + PersianDigits(std::to_string(level + step)));
  }
  write(*panel.Find("HowManyHandsTXT"), std::to_string(cards) + "/" + std::to_string(cost));
  auto& slider = *panel.Find("HandSlider")->Get<ProgressBar>();
  slider.maximum = static_cast<float>(cost);
  slider.SetValue(static_cast<float>(std::min(cards, cost)));
  write(*panel.Find("UpgradeLabel"), "ارتقا");
  write(*panel.Find("Price"), price);
  panel.Find("UpgradeBTN")->Get<Button>()->SetInteractable(cards >= cost);
  write(*panel.Find("UpgradeStatus"), cards >= cost ? "" : "کارت بیشتری نیاز داری");
  AutoPanelAnimator::OpenPopup(&panel);
}

void HighestLevel() {
  Item("fountain", "افسانه‌ای", "Epic", 5, 12, 1, "");
  Node& panel = *Scenes::Root().Find("ItemInfoAndUpgradePanel");
  auto write = [&](const char* place, const char* text) {
    panel.Find(place)->GetInChildren<Label>()->SetText(text);
  };
  write("HowManyHandsTXT", "12");
  write("UpgradeLabel", "بالاترین سطح");
  write("NextLevelImage", "بالاترین سطح");
  panel.Find("Currency")->SetActive(false);
  panel.Find("UpgradeBTN")->Get<Button>()->SetInteractable(false);
}

const AddPages kPages{
    {"Palace", Menu, [] { ShowPalace(1); }},
    {"PalaceDrawer", Menu, [] { ShowPalace(0); }},
    {"PalaceEdit", Menu, [] { ShowPalace(1, true); }},
    {"PalaceSelected", Menu, [] { Select("armchair"); }},
    {"PalaceDragFree", Menu, [] { Drag("peacock", 4, 12, true); }},
    {"PalaceDragBlocked", Menu, [] { Drag("armchair", 7, 3, false); }},
    {"PalaceLanded", Menu,
     [] {
       ShowPalace(1, true);
       Headless::Advance(1);  // the page has come in
       auto& controller = Its<PalaceController>();
       const PalacePlacedItem& item = *controller.Layout.Find(UidOf("armchair"));
       Its<PalaceFeedback>().Drop(
           controller.config->FootprintRect(*controller.config->GetItem(item.defId), item.x, item.y));
     },
     0.1},
    {"PalaceToast", Menu,
     [] {
       ShowPalace(1, true);
       Say("اینجا جا نیست");
     }},
    {"PalaceReset", Menu,
     [] {
       ShowPalace(1, true);
       Ask("بازگشت به چیدمان اول؟",
           "همه وسایل به جای اولشان برمی‌گردند. اسلات‌ها دست نمی‌خورند و با دکمه برگشت می‌توانی لغوش کنی.",
           "ریست");
     }},
    {"PalaceSlots", Menu, Slots},
    {"PalaceInventory", Menu, Inventory},
    {"PalaceSlotDelete", Menu,
     [] {
       Slots();
       Ask("حذف اسلات ۲؟", "این کار قابل برگشت نیست.", "حذف");
     }},
    {"PalaceInventoryEnd", Menu, InventoryEnd},
    {"PalaceItemHighest", Menu, HighestLevel},
    {"PalaceItem", Menu, [] { Item("throne", "افسانه‌ای", "Epic", 2, 26, 20, "۴٬۵۰۰"); }},
    {"PalaceItemTooFew", Menu, [] { Item("vaseblue", "معمولی", "Common", 2, 7, 10, "۸۰۰"); }},
};

}  // namespace
