#include "clans/ClanListItemView.h"
#include "ui_kit/Players.h"

namespace clans {

void ClanListItemView::Wire() {
  if (std::exchange(isWired, true)) return;
  if (Avatar && !Avatar->Shown()) Avatar->SetPicture(AvatarPicture("Avatar01"));
  Button& whole = node.GetOrAdd<Button>();
  if (auto* plate = dynamic_cast<ShadedGraphic*>(Background.Get())) whole.target = plate;
  for (auto& button : node.GetAllInChildren<Button>()) Listen(button->onTap, [this] { Clicked(*this); });
}

void ClanListItemView::Set(std::string_view heading, std::string_view body, bool mine, bool golden) {
  Wire();
  headingText = heading;
  Heading->SetText(heading);
  for (auto& label : {RoleLabel, Score, MemberCount})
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
  buttonsInUse = 0;
  for (auto& button : buttons) button->node.SetActive(false);
  if (Actions) Actions->SetActive(false);
}

void ClanListItemView::AddAction(std::string_view label, Callback<> action, bool enabled, bool negative) {
  if (UseContextMenu) {
    MenuActions.push_back({std::string(label), std::move(action), enabled, negative});
    return;
  }
  if (!Actions || !ActionTemplate) return;
  Actions->SetActive(true);
  if (buttonsInUse == buttons.size()) buttons.push_back(ActionTemplate(*Actions));
  Button& button = *buttons[buttonsInUse++];
  if (Label* text = button.node.GetInChildren<platform::Label>()) text->SetText(label);
  button.SetInteractable(enabled);
  button.SetTap(std::move(action));
  button.node.SetActive(true);
}

void ClanGoldenPassGiftMessageView::SetClaimable(bool can) {
  using namespace ui_kit;
  ClaimButton->showsState = can;  // what it says stays readable
  ClaimButton->SetInteractable(can);
  auto paint = [&](Surface& surface, const Tone& tone) {
    ShapeLook look = surface.look;
    look.color = tone.upper;
    look.lower = tone.lower;
    look.borderColor = {1, 1, 1, can ? 0.38f : 0.12f};
    surface.SetLook(look);
  };
  constexpr Tone kHollow{Rgb(0x2B1850), Rgb(0x2B1850)}, kThick{Rgb(0x8F5C18), Rgb(0x8F5C18)};
  paint(*ClaimButton->node.FindChild("Face")->Get<Surface>(), can ? Tones::kGold : kHollow);
  paint(*ClaimButton->node.Get<Surface>(), can ? kThick : kHollow);
  ClaimLabel->SetTextColor(can ? kInk : kPaleGold);
}

}  // namespace clans
