#include "clans/ClanListItemView.h"
#include "ui_kit/Looks.h"

namespace clans {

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
