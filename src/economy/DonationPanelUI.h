// The donation panel: gives one of three packages of coins to another player.
#pragma once

#include "economy/DonationManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class DonationPanelUI : public Component {
 public:
  static inline Ref<DonationPanelUI> Instance;
  static constexpr int REQUIRED_LEVEL = 3;

  // False when the player's own level is too low; a popup says so.
  bool OpenPanel(const std::string& targetAccountId, std::string_view nickname = {});
  void ShowInfo(const DonationManager::Info& news);
  void SelectPackage(int packageId);  // 1 to 3; any other selects none
  void OnDonateClicked();
  void CloseAll();

  Ref<Node> mainPanel, successPanel, successfulObject, notSuccessfulObject;
  Ref<Label> recipientText, balanceText, remainingQuotaText, successQuotaText, notSuccessfulText;
  Ref<Button> btnDonate, btnCloseMain, btnCloseSuccess;
  std::vector<Ref<Button>> packageButtons;
  std::vector<Ref<Node>> darkOverlays;
  std::vector<Ref<Label>> packageTexts;

  void OnCreate() override;

 private:
  // What the player has chosen. Kept with the request: the panel may be open for somebody else when it ends.
  struct Gift {
    std::string targetId;
    int packageId = 0;
    int opening = 0;
  };
  // `quotaIfGiven`: the remaining quota that proves a gift whose answer was lost.
  void LoadInfo(std::optional<int32_t> quotaIfGiven = {});
  void PayWithCash(const Gift& gift, int32_t cash);
  void Send(const Gift& gift);
  void ShowResult(int32_t remainingQuota, bool success);
  void UpdateButton();

  std::string currentTargetId;
  int selectedPackageId = 1;  // -1: none
  DonationManager::Info info;
  int opening = 0;  // counts how often the panel was opened; answers to an earlier opening are ignored
  bool sending = false;
};

DonationPanelUI& DonationLayout(Node& screen);

}  // namespace economy
