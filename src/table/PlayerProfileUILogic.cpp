#include "table/PlayerProfileUILogic.h"

#include "profile/ProfilePanelUI.h"

namespace table {

void PlayerProfileUILogic::Initialize() {
  for (int seat = 0; seat < kSeatCount; ++seat)
    Listen(ui.seats[static_cast<size_t>(seat)]->playerProfileButton->onTap,
           [this, seat] { OnAvatarClicked(seat); });
}

void PlayerProfileUILogic::OnAvatarClicked(int seatIndex) {
  std::string account = ui.GetPlayerAccountId(ui.ToPlayerIndex(seatIndex));
  if (seatIndex != 0 && !account.empty()) profile::OpenProfile(account);
}

}  // namespace table
