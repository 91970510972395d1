// The popup with the player's unclaimed prizes of monthly leaderboards, and the button to collect them.
#pragma once

#include "platform/Json.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace profile {

// Lies on the popup's own node, which is hidden until there is a prize.
class MonthlyPrizePanelUI : public Component {
 public:
  static inline Ref<MonthlyPrizePanelUI> Instance;

  // Each {"Cash", "Rank", "Board": "monthly-1404-7"}.
  void ShowIfAny(const JsonArray& prizes);
  static std::string BuildMessage(const JsonArray& prizes);

  Ref<Label> messageText, amountText;
  Ref<Button> claimButton;
  Ref<Label> claimButtonText;

 private:
  void Show(int64_t totalCash, std::string_view message);
  void OnClaimClicked();
  void SetClaimState(std::string_view label, bool interactable);
  void PlayCollected(int64_t collected);
  bool claiming = false;
};

MonthlyPrizePanelUI& MonthlyPrizeLayout(Node& screen);

}  // namespace profile
