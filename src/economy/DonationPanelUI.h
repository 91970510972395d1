// Gives coins to the player whose profile was open.
#pragma once

#include "economy/DonationManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class DonationPanelUI : public Component {
 public:
  static inline Ref<DonationPanelUI> Instance;
  static constexpr int REQUIRED_LEVEL = 3;

  // False for players who may not give yet.
  bool OpenPanel(const std::string& targetAccountId, std::string_view nickname = {});
  void ShowInfo(const DonationManager::Info& news);
  void SelectPackage(int packageId);  // 1 to 3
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
  // Fixed at the tap: by the time the coins are there, the panel may be open for somebody else.
  struct Gift {
    std::string targetId;
    int packageId = 0;
    int opening = 0;
  };
  void LoadInfo();
  void PayWithCash(const Gift& gift, int32_t cash);
  void Send(const Gift& gift);
  void ShowResult(int32_t remainingQuota, bool success);
  void UpdateButton();

  std::string currentTargetId;
  int selectedPackageId = 1;
  DonationManager::Info info;
  int opening = 0;  // which one this is
  bool sending = false;
};

DonationPanelUI& DonationLayout(Node& screen);

}  // namespace economy
