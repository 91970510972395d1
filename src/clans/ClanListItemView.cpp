#include "clans/ClanListItemView.h"

#include <algorithm>

#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Players.h"
#include "ui_kit/localization/StringTables.h"

namespace clans {

void ClanListItemView::OnCreate() {
  Button& whole = node.GetOrAdd<Button>();
  if (auto* plate = dynamic_cast<ShadedGraphic*>(Background.Get())) whole.target = plate;
  Listen(whole.onTap, [this] { Clicked(*this); });
}

void ClanListItemView::Set(std::string_view heading, std::string_view body, bool mine, bool golden) {
  headingText = heading;
  Heading->SetText(heading);
  for (auto& label : {Score, MemberCount})
    if (label) label->SetText("");
  if (ChatStyle) {
    ChatStyle->SetupClan(heading, body, mine, golden, Bind(this, [this] { Clicked(*this); }));
  } else {
    if (Body) {
      Body->SetText(body);
      Body->node.SetActive(!body.empty());
    }
    if (Background) Background->SetColor(mine ? MineColor : NormalColor);
  }
  Clicked = nullptr;
  MenuActions.clear();
  for (auto& button : buttons) button->node.SetActive(false);
  buttonsInUse = 0;
  if (Actions) Actions->SetActive(false);
}

void ClanListItemView::AddAction(std::string_view label, Callback<> action, bool enabled, bool negative) {
  if (!Actions)
    return (void)MenuActions.push_back({std::string(label), std::move(action), enabled, negative});
  if (buttonsInUse == buttons.size()) buttons.push_back(ActionTemplate(*Actions));
  Button& button = *buttons[buttonsInUse++];
  TextOf(button).SetText(label);
  button.SetInteractable(enabled);
  button.SetTap(std::move(action));
  button.node.SetActive(true);
  Actions->SetActive(true);
}

void ClanContextMenuView::Show(std::string_view title, std::vector<ItemAction> actions, Node* source) {
  for (auto& button : buttons)
    if (button) button->node.Destroy();
  buttons.clear();
  Title->SetText(title);
  std::ranges::stable_partition(actions, [](const ItemAction& action) { return !action.Negative; });
  for (const ItemAction& action : actions) {
    Button& button = (action.Negative ? NegativeActionTemplate : ActionTemplate)(*Box);
    TextOf(button).SetText(action.Label);
    button.SetInteractable(action.Enabled);
    button.SetTap(Bind(this, [this, invoke = action.Invoke] {
      AutoPanelAnimator::ClosePopup(&node);
      invoke();
    }));
    button.node.SetActive(true);
    buttons.push_back(button);
  }
  AutoPanelAnimator::OpenPopup(&node);

  // Centred on its row, at least `kEdge` from every edge of the screen.
  constexpr float kEdge = 20, kWidth = 640, kTitle = 100, kAction = 106;
  Vec2 room = node.RectSize();
  Vec2 size{std::min(room.x - 2 * kEdge, kWidth), kTitle + kAction * static_cast<float>(actions.size())};
  Vec2 place = source ? node.WorldToLocal(MiddleOf(*source)) - node.LocalRect().Center() : Vec2{};
  auto within = [](float wanted, float all, float part) {
    float limit = std::max(0.f, (all - part) / 2 - kEdge);
    return std::clamp(wanted, -limit, limit);
  };
  Box->SetAnchor({0.5f, 0.5f}).SetPivot({0.5f, 0.5f}).SetSize(size);
  Box->SetPosition({within(place.x, room.x, size.x), within(place.y, room.y, size.y)});
}

void ClanGoldenPassGiftMessageView::Show(int32_t rewardCoins, std::string_view claimLabel, bool can,
                                         Callback<> onClaim) {
  RewardAmount->SetText(StringTables::Format(RewardAmountFormat, {Amount(rewardCoins)}));
  ClaimLabel->SetText(claimLabel);
  ClaimButton->SetTap(std::move(onClaim));
  ClaimButton->showsState = can;  // a disabled button isn't dimmed: its text says why
  ClaimButton->SetInteractable(can);
  auto paint = [&](Surface& surface, const Tone& tone) {
    ShapeLook look = surface.look;
    look.color = tone.upper;
    look.lower = tone.lower;
    look.borderColor = {1, 1, 1, can ? 0.38f : 0.12f};
    surface.SetLook(look);
  };
  constexpr Tone kHollow{Rgb(0x2B1850), Rgb(0x2B1850)}, kThick{Rgb(0x8F5C18), Rgb(0x8F5C18)};
  paint(*ClaimButton->node.NeedChild("Face").Get<Surface>(), can ? Tones::kGold : kHollow);
  paint(*ClaimButton->node.Get<Surface>(), can ? kThick : kHollow);
  ClaimLabel->SetTextColor(can ? kInk : kPaleGold);
}

}  // namespace clans
