// The panel of one chest. Its one button starts the chest's timer, ends it for cash, starts a second timer
// for cash, or opens the chest. The panel can't be closed while a request runs; after a lost answer the
// button sends the same request again.
#pragma once

#include "economy/GachaService.h"
#include "platform/time/DateTime.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class GachaRewardView;

// The state of a chest's timer, by the server's clock.
struct ChestTimes {
  explicit ChestTimes(const JsonObject& chest);
  bool isStarted = false, isReady = false;
  TimeSpan left;  // in whole seconds
};

// Whether the free timer runs: another chest can only be started for cash.
bool IsChestTimerBusy();
// All slots are full: a won match brings no chest.
bool HasNoRoomForChests();

// The question before cash is spent.
class ChestPaymentConfirmationView : public Component {
 public:
  Ref<Label> titleLabel, descriptionLabel, priceLabel;
  Ref<Button> confirmButton, cancelButton;

  // `parallel`: the cash buys a second timer; otherwise it ends the waiting time.
  void Configure(int32_t cost, bool parallel, Callback<> confirm, Callback<> cancel);
};

class MenuChestFlow : public Component {
 public:
  static inline Ref<MenuChestFlow> Instance;
  static const char* Title(std::string_view chestType);

  void Show(const std::string& chestId, Picture icon);
  void Act();
  void Close();

  Ref<Node> panel;
  Ref<Label> title, actionLabel, timerLabel, coinContentsLabel, cardContentsLabel;
  Ref<Label> timerCaption, priceLabel, details;
  Ref<Image> chestImage, priceIcon;
  Ref<Button> closeButton, action;
  Ref<Node> rewardPrelude;  // active while the panel is open
  bool isReady = false;     // the chest that is shown can be opened
  std::function<GachaRewardView&(Node& parent)> rewardTemplate;
  std::function<ChestPaymentConfirmationView&(Node& panel)> confirmationTemplate;
  std::vector<Picture> itemIcons;  // of the palace's items, id 1 first; set by app/Features.cpp
  Picture coinRewardIcon;

  // In MenuChestFlowLayout.cpp.
  void ShowPrice(int32_t cash);                                      // below 0: hides the price
  void ShowTime(std::string_view caption, const std::string& time);  // larger without a caption

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;

 private:
  void StateChanged();
  void Draw();
  void DrawAction(const JsonObject& chest, bool canAct);
  std::optional<JsonObject> FindChest() const;

  // --- Requests. Each ends in Succeeded or Failed.
  using Request = std::function<void(GachaService::Success, GachaService::Failure)>;
  void Run(const Request& request);
  void Confirm(int32_t cost, bool parallel);
  void CloseConfirmation();
  void Succeeded();
  void Failed(const std::string& code);
  void ShowRewards(const JsonObject& answer);  // if there are any in it

  std::string chestId, chestType, errorMessage;
  bool busy = false, confirming = false, recovering = false;
  double nextTick = 0, actedAt = -1;  // unscaled time in seconds
  Ref<Node> paymentDialog, rewards;
  Subscription states, catalogs;
};

MenuChestFlow& ChestPanelLayout(Node& screen);
ChestPaymentConfirmationView& ChestConfirmationLayout(Node& panel);

}  // namespace economy
