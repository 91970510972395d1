#include "profile/PhoneAccountUI.h"

namespace profile {

void PhoneAccountRowView::SetData(std::string_view playerName, std::string_view uniqueId, bool current) {
  PlayerName->SetText(playerName);
  UniqueId->SetText("#" + std::string(uniqueId));
  CurrentAccountBadge->SetActive(current);
  ForwardSign->SetActive(!current);
  SelectButton->SetInteractable(!current);
}

PhoneAccountPanelView* PhoneAccountUIRoot::FindPage(std::string_view id) const {
  for (auto& panel : Panels)
    if (panel && panel->PageId == id) return &*panel;
  return nullptr;
}

}  // namespace profile
