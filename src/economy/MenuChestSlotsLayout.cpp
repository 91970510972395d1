#include "economy/MenuChestSlots.h"
#include "platform/motion/Ease.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Softness.h"

namespace economy {
namespace {

constexpr float kSlotHeight = 262;

MenuChestSlots::SlotView Slot(Node& row, int number) {
  Node& slot = Box(row, "ChestSlot" + std::to_string(number), {0, kSlotHeight});
  Lit(slot, Tones::kNight, 38);
  MenuChestSlots::SlotView view;

  Node& empty = slot.AddChild("Empty").Stretch();
  Icon(empty, Picture::Load("Pictures/Rewards/LockedSlot"), {150, 130}, "Place").node.SetPosition({0, 26});
  Label& hint = Sized(Note(empty, "جای صندوق"), 26);
  hint.style.color = Rgb(0x7F90AA);
  AtBottom(hint.node, 16, 44);
  view.empty = empty;

  Node& light = slot.AddChild("Ready").Stretch();
  Ground(light, "Today", 38);
  view.readyLight = light;

  view.chest = Icon(slot, {}, {190, 176}, "Chest");
  view.chest->node.SetPosition({0, 30});

  Node& locked = slot.AddChild("Locked").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  locked.SetPosition({0, 14}).SetSize({-24, 50});
  view.waits = Sized(Note(locked, "قفل است"), 27, TextWeight::Medium).node.Stretch();
  Label& canStart = Sized(Note(locked, "شروعش کن!"), 30, TextWeight::Black);
  canStart.style.color = Theme::kText;
  view.canStart = canStart.node.Stretch();
  view.lockedPanel = locked;

  Node& timer = slot.AddChild("Timer").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  timer.SetPosition({0, 14}).SetSize({-24, 52});
  timer.Add<Surface>([](Surface& surface) { surface.look = {.color = Rgb(0x0B1220, 0.75f), .radius = 26}; });
  view.timerBackground = timer;
  view.time = Sized(Note(slot, "", "Time"), 31);
  view.time->style.color = {1, 1, 1};
  view.time->style.persianDigits = view.time->style.evenDigits = true;
  view.time->style.wrap = false;
  AtBottom(view.time->node, 14, 52, 12);
  view.button = Tappable(Springy(slot));
  return view;
}

constexpr float kRhythm = 1.6f;

}  // namespace

void Tremble(Node& chest, float seconds) {
  float t = std::fmod(seconds, kRhythm);
  chest.SetTurn(Keyed({{0, 0}, {0.08f, 4}, {0.18f, -5}, {0.28f, 4}, {0.38f, -3}, {0.48f, 0}}, t));
}

MenuChestSlots& ChestSlotsLayout(Node& place) {
  Node& row = Grid(place, {.columns = 4, .cell = {0, kSlotHeight}, .gap = 18, .name = "ChestSlots"});
  return row.Add<MenuChestSlots>([&](MenuChestSlots& chests) {
    for (int i = 1; i <= 4; ++i) chests.slots.push_back(Slot(row, i));
    chests.wooden = Picture::Load("Pictures/Chests/WoodenSmall");
    chests.silver = Picture::Load("Pictures/Chests/SilverSmall");
    chests.golden = Picture::Load("Pictures/Chests/GoldenSmall");
    chests.magical = Picture::Load("Pictures/Chests/MagicalSmall");
    chests.readyFont = Theme::Text(33, TextWeight::Black, kPaleGold);
    chests.readyFont.align = TextAlign::Center;
    chests.readyIdle = {"IDLEShakingAnimation", kRhythm, Tremble, true};
  });
}

}  // namespace economy
