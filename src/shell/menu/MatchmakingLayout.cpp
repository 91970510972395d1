#include "platform/ui/WayBack.h"
#include "shell/menu/MatchmakingManager.h"
#include "table/TableWarmUp.h"
#include "ui_kit/FeltTable.h"
#include "ui_kit/Popups.h"

namespace shell {
namespace {

// A window in a golden frame, behind which faces roll by.
UVRoulette& Roulette(Node& seat, Vec2 size, float firstFace) {
  constexpr float kFrame = 12;
  Node& place = Box(seat, "Roulette", size);
  Lit(place, Tones::kDeep, 40).shadow = 30;
  Node& window = place.AddChild("Window").Stretch(kFrame, kFrame, kFrame, kFrame);
  window.Add<Mask>();
  auto& roulette = place.Add<UVRoulette>();
  auto& strip = window.AddChild("Strip").Stretch().Add<RawImage>();
  strip.SetPicture(AvatarPicture("Strip"));
  strip.SetPart({0, firstFace, 1, (size.y - 2 * kFrame) / (size.x - 2 * kFrame) / 8});
  // The faces turn on a drum: dark where they come and go.
  for (float end : {0.f, 1.f})
    strip.node.AddChild("Shade")
        .SetAnchors({0, end}, {1, end})
        .SetPivot({0.5f, end})
        .SetPosition({0, 0})
        .SetSize({0, size.y * 0.32f})
        .Add<Surface>([&](Surface& shade) {
          constexpr Color kDark = Rgb(0x060B14, 0.85f), kClear = Rgb(0x060B14, 0.01f);
          shade.look = {.color = end ? kDark : kClear, .lower = end ? kClear : kDark};
          shade.takesTouches = false;
        });
  roulette.spinningStrip = strip;
  roulette.finalAvatarImage = Icon(window, {}, {}, "Final");
  float side = size.y - 2 * kFrame;  // as high as the window; its sides are cut
  roulette.finalAvatarImage->node.SetSize({side, side}).SetActive(false);

  for (auto [width, color] : {std::pair{kFrame + 3, kGoldEdge}, std::pair{4.f, Rgb(0xFFE9A8)}})
    place.AddChild("Frame").Stretch().Add<Surface>([&](Surface& frame) {
      frame.look = {.color = {0, 0, 0, 0}, .radius = 40, .border = width, .borderColor = color};
      frame.takesTouches = false;
    });
  return roulette;
}

}  // namespace

MatchmakingManager& MatchmakingLayout(Node& screen) {
  Node& column = MakeFullPanel(screen, "MatchmakingPanel", {.gap = 14, .padding = {36, 60, 36, 0}});
  column.Parent()->Get<AutoPanelAnimator>()->animType = AutoPanelAnimator::AnimType::Fade;
  table::AddTableWarmUp(*column.Parent());
  return screen.Add<MatchmakingManager>([&](MatchmakingManager& manager) {
    manager.matchmakingPanel = *column.Parent();
    manager.defaultAvatarSprite = AvatarPicture("");
    manager.tableText = Title(column, "");
    Large(column, "در جستجوی حریف").style.color = Theme::kTextSoft;

    FeltTable table = AddFeltTable(Grow(FillAcross(Box(column, "Place", {}))), {700, 1200});
    constexpr Vec2 kWindow{244, 272};
    for (size_t seat = 0; seat < 4; ++seat) {
      Node& place = *table.seats[seat];
      manager.playerAvatarRoulettes[seat] = Roulette(place, kWindow, 0.3f * static_cast<float>(seat));
      manager.playerNameTexts[seat] = NamePlate(place, kWindow.y / 2 + 14, {284, 62});
    }
    // What the winners take lies in the middle.
    manager.tableImage = Icon(*table.middle, {}, {270, 230}, "Prize");
    Node& prize = Row(*table.middle, {.padding = Insets::Sides(34, 6), .name = "PrizePlate"});
    prize.Add<Surface>([](Surface& hollow) { hollow.look = {.color = {0, 0, 0, 0.3f}, .radius = 44}; });
    manager.rewardText = Gild(Sum(prize, kCoin, "", 60, "Reward"));
    manager.rewardImage = prize.Need("Icon").Get<Image>();
    Node& clock =
        Column(*table.middle, {.gap = 0, .along = Align::Center, .size = {210, 210}, .name = "Clock"});
    clock.Add<Surface>([](Surface& disc) {
      disc.look = {.color = {0, 0, 0, 0.26f}, .radius = 105, .border = 5, .borderColor = kGoldEdge};
    });
    manager.timerText = Sized(Title(clock, "0", "Timer"), 84, TextWeight::Black);
    manager.timerText->style.persianDigits = true;
    manager.timerText->style.lineSpacing = 0.8f;
    Note(clock, "ثانیه").style.color = {1, 1, 1, 0.8f};

    manager.cancelButton = LeadsBack(ActionButton(column, "انصراف", "Cancel", Tones::kSlate));
  });
}

}  // namespace shell
