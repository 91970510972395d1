// The rating prompt: after enough won games the menu asks for one to five stars.
#pragma once

#include "platform/ui/Controls.h"

namespace economy {

class RateManager : public Component {
 public:
  void OnStarClicked(int starIndex);  // 1 to 5
  void SubmitRate();
  void CloseRatePanel();  // the prompt comes back after three times as many won games
  void OpenStoreToRate();

  Ref<Node> ratePanel, thankYouPanel, profileEditPanel;  // the last two may be missing
  std::vector<Ref<Image>> starImages;
  std::vector<Ref<Button>> starButtons;
  Color FilledStarColor{1, 1, 1, 1}, EmptyStarColor{0, 0, 0, 0};
  Ref<Button> submitButton, dismissButton;

  void OnStart() override;

 private:
  int currentSelectedStars = 0;
};

RateManager& RateLayout(Node& screen);

namespace StoreRateHelper {
void OpenRatePage();  // the app store's page for comments on the app
}

}  // namespace economy
