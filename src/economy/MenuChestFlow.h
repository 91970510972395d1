// The panel of one chest: it is started, hurried, started beside another one, or opened. What it asks of the
// server it can ask again after a lost answer; until there is one, or none in time, it stays open.
#pragma once

#include "economy/GachaService.h"
#include "platform/time/DateTime.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class GachaRewardView;

// How far a chest is, by the server's clock.
struct ChestTimes {
  explicit ChestTimes(const JsonObject& chest);
  bool isStarted = false, isReady = false;
  TimeSpan left;  // in whole seconds
};

// The timer that costs nothing runs for a chest.
bool IsChestTimerBusy();
// A won match brings no further one.
bool HasNoRoomForChests();

// Before cash is spent.
class ChestPaymentConfirmationView : public Component {
 public:
  Ref<Label> titleLabel, descriptionLabel, priceLabel;
  Ref<Button> confirmButton, cancelButton;

  // `parallel`: for a second timer, otherwise for the time that is left.
  void Configure(int32_t cost, bool parallel, Callback<> confirm, Callback<> cancel);
};

class MenuChestFlow : public Component {
 public:
  static inline Ref<MenuChestFlow> Instance;
  static const char* Title(std::string_view chestType);

  void Show(const std::string& chestId, Picture icon);
  void Act();
  void Close();
  // The answer to a chest's request, whoever has sent it again: what came out is shown.
  void Succeeded(const JsonObject& receipt);

  Ref<Node> panel;
  Ref<Label> title, actionLabel, timerLabel, coinContentsLabel, cardContentsLabel;
  Ref<Label> timerCaption, priceLabel, details;
  Ref<Image> chestImage, priceIcon;
  Ref<Button> closeButton, action;
  Ref<Node> rewardPrelude;  // while the panel is open
  bool isReady = false;     // the chest that is shown can be opened
  std::function<GachaRewardView&(Node& parent)> rewardTemplate;
  std::function<ChestPaymentConfirmationView&(Node& panel)> confirmationTemplate;
  std::vector<Picture> itemIcons;  // of the palace's pieces, number 1 first; the app brings them
  Picture coinRewardIcon;

  // How the bar shows them; the layout's.
  void ShowPrice(int32_t cash);                                      // below 0: none
  void ShowTime(std::string_view caption, const std::string& time);  // without a caption: large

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
  void Failed(const std::string& code);
  void ShowRewards(const JsonObject& reward, const std::string& type);

  std::string chestId, chestType, errorMessage;
  bool busy = false, confirming = false, recovering = false;
  double nextTick = 0, actedAt = -1;  // unscaled
  Ref<Node> paymentDialog, rewards;
  Subscription states, catalogs;
};

MenuChestFlow& ChestPanelLayout(Node& screen);
ChestPaymentConfirmationView& ChestConfirmationLayout(Node& panel);

}  // namespace economy
