#include "economy/BoosterStatusUI.h"
#include "economy/DailyRewardUI.h"
#include "economy/GiftInboxPanelUI.h"
#include "economy/HomeShortcuts.h"
#include "economy/ZiviveRaruUI.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Softness.h"

namespace economy {

Node& HomeShortcut(Node& column, const char* picture, std::string_view name, const char* id, float delay,
                   Callback<> open) {
  Node& place = Column(column, {.gap = 0, .name = id});
  Node& disc = Box(place, "Disc", {132, 132});
  Lit(disc, Tones::kNight, 44);
  Icon(disc, Picture::Load(picture), {112, 112}, "Picture");
  Label& label = Sized(Note(place, name), 27, TextWeight::Bold);
  label.style.color = Theme::kText;
  Tappable(Springy(place)).onTap.Add(std::move(open));
  return Arrives(place, delay);
}

Node& HomeShortcutsRight(Node& column) {
  HomeShortcut(column, "Pictures/Rewards/Calendar", "جایزهٔ روز", "OpenDailyReward", 0.1f, [] {
    if (DailyRewardUI::Instance) DailyRewardUI::Instance->Open();
  });
  Node& path = HomeShortcut(column, "Pictures/Shop/GoldenPass", "مسیر طلایی", "OpenZiviveRaru", 0.15f, [] {
    if (ZiviveRaruUI::Instance) ZiviveRaruUI::Instance->OpenZiviveRaruMenu();
  });
  return Badge(path.NeedChild("Disc"), "!", "RewardAvailable").node;
}

void HomeShortcutsLeft(Node& column) {
  Node& booster =
      HomeShortcut(column, "Pictures/Shop/BoosterGold", "شتاب‌دهنده", "OpenBooster", 0.1f, [] {
        if (BoosterStatusUI::Instance) BoosterStatusUI::Instance->OpenPopup();
      });
  Node& disc = booster.NeedChild("Disc");
  Node& light = Layer(disc, "Active");  // behind the picture while one is running
  Ground(light, "Today", 44);
  light.SetSiblingIndex(0);
  booster.Add<BoosterBadgeManager>().badges = {BoosterBadgeLayout(disc), {light, {}}};
  Node& gifts = HomeShortcut(column, "Pictures/Rewards/Gift", "هدیه‌ها", "OpenGiftInbox", 0.15f, [] {
    if (GiftInboxPanelUI::Instance) GiftInboxPanelUI::Instance->OpenPanel();
  });
  gifts.Add<GiftBadgeUI>([&](GiftBadgeUI& view) {
    view.countText = Badge(gifts.NeedChild("Disc"), "", "GiftBadge");
    view.badgeObject = view.countText->node;
  });
}

}  // namespace economy
