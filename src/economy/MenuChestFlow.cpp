#include "economy/MenuChestFlow.h"

#include <fmt/format.h>

#include <cmath>

#include "economy/Countdown.h"
#include "economy/CurrencyManager.h"
#include "economy/GachaRewardView.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"

namespace economy {
namespace {

const JsonArray& ListIn(const GachaService::Snapshot& snapshot, std::string_view key) {
  static const JsonArray none;
  const Json* list = snapshot ? Find(*snapshot, key) : nullptr;
  return list && list->is_array() ? list->get_array() : none;
}

int64_t ReadyTicks(const Json& chest) { return IntOf(Find(chest, "ReadyUtcTicks")); }

// The cash price for ending the waiting time now; -1 while the catalogue isn't here.
int32_t SpeedupCost(const JsonObject& chest) {
  auto catalog = GachaService::CatalogSnapshot();
  int64_t minutes = catalog ? IntOf(Find(*catalog, "SpeedupMinutesPerCash")) : 0;
  if (minutes < 1) return -1;
  double left = static_cast<double>(ReadyTicks(chest) - GachaService::EstimatedServerUtcTicks());
  return static_cast<int32_t>(
      std::clamp(std::ceil(left / 600'000'000 / static_cast<double>(minutes)), 0.0, 1e9));
}

// The unlock timers that are running.
struct Timers {
  int running = 0;
  bool isNormalBusy = false;
  Timers() {
    auto state = GachaService::StateSnapshot();
    for (const Json& chest : ListIn(state, "Slots")) {
      if (ReadyTicks(chest) <= GachaService::EstimatedServerUtcTicks()) continue;
      ++running;
      isNormalBusy |= !BoolOf(Find(chest, "IsParallelUnlock"));
    }
  }
};

// The cash price of a second timer; 0 when it isn't for sale.
int32_t ParallelCost(const std::string& chestType) {
  auto catalog = GachaService::CatalogSnapshot();
  if (!catalog || !BoolOf(Find(*catalog, "ParallelUnlockEnabled"))) return 0;
  for (const Json& chest : ListIn(catalog, "Chests"))
    if (TextOf(Find(chest, "Name")) == chestType) return Int32Of(Find(chest, "ParallelStartCashCost"));
  return 0;
}

std::string MessageFor(const std::string& code) {
  if (code == "GachaTransportError" || code == "GachaTimeout" || code == "GachaOffline")
    return "ارتباط قطع شد؛ برای بررسی همان درخواست دوباره بزن.";
  if (code == "ParallelNotNeeded") return "تایمر عادی آزاد شد؛ شروع رایگان را بزن.";
  if (code == "StaleRevision") return "وضعیت به‌روز شد؛ دوباره امتحان کن.";
  if (code == "ParallelLimitReached") return "دو تایمر فعال داری؛ منتظر پایان یکی بمان.";
  if (code == "ParallelUnavailable") return "شروع همزمان برای این صندوق فعال نیست.";
  if (code == "AnotherChestUnlocking") return "یک صندوق دیگر در حال باز شدن است.";
  if (code == "PriceChanged") return "قیمت تغییر کرده؛ دوباره بررسی کن.";
  if (code == "InsufficientCash") return "اسکناس کافی نداری.";
  return "درخواست انجام نشد: " + code;
}

}  // namespace

bool IsChestTimerBusy() { return Timers().isNormalBusy; }

bool HasNoRoomForChests() {
  auto state = GachaService::StateSnapshot();
  auto& slots = ListIn(state, "Slots");
  return !slots.empty() && std::ranges::all_of(slots, [](const Json& chest) { return chest.is_object(); });
}

ChestTimes::ChestTimes(const JsonObject& chest) {
  int64_t ready = IntOf(Find(chest, "ReadyUtcTicks")), now = GachaService::EstimatedServerUtcTicks();
  isStarted = ready != 0;
  isReady = isStarted && now >= ready;
  constexpr int64_t kSecond = TimeSpan::kTicksPerSecond;
  left.ticks = std::max<int64_t>((ready - now + kSecond - 1) / kSecond, 0) * kSecond;
}

const char* MenuChestFlow::Title(std::string_view chestType) {
  if (chestType == "Wooden") return "صندوق چوبی";
  if (chestType == "Silver") return "صندوق نقره‌ای";
  if (chestType == "Golden") return "صندوق طلایی";
  if (chestType == "Magical") return "صندوق جادویی";
  return "صندوق";
}

void MenuChestFlow::OnCreate() {
  Instance = *this;
  action->SetTap(Bind(this, [this] { Act(); }));
  closeButton->SetTap(Bind(this, [this] { Close(); }));
  // A chest's lost answer may have been asked for elsewhere.
  Listen(GachaService::ChangeMade(), [this](const JsonObject& answer) { ShowRewards(answer); });
  ShowPrice(-1);
  panel->SetActive(false);
}

void MenuChestFlow::OnEnable() {
  states = Listen(GachaService::StateChanged(), [this] { StateChanged(); });
  catalogs = Listen(GachaService::CatalogChanged(), [this] { StateChanged(); });
}

void MenuChestFlow::OnDisable() {
  GachaService::StateChanged().Remove(states);
  GachaService::CatalogChanged().Remove(catalogs);
}

void MenuChestFlow::OnFrame() {
  rewardPrelude->SetActive(panel->IsActive());
  if (!panel->IsActive()) return;
  if (Clock::UnscaledTime() >= nextTick) Draw();
}

// Without a connection there is no state: the panel closes.
void MenuChestFlow::StateChanged() {
  if (!GachaService::IsReady() && !busy) {
    CloseConfirmation();
    panel->SetActive(false);
    if (rewards) rewards->Destroy();
  }
  Draw();
}

void MenuChestFlow::Show(const std::string& id, Picture icon) {
  if (busy || rewards) return;
  CloseConfirmation();
  chestId = id;
  errorMessage.clear();
  recovering = GachaService::HasPendingOperation();
  chestImage->SetPicture(std::move(icon));
  AutoPanelAnimator::OpenPopup(panel);
  Draw();
  auto draw = Bind(this, [this](const JsonObject&) { Draw(); });
  auto fail = Bind(this, [this, id](const std::string& code) {
    // What the player asks for has an answer of its own, and so has another chest.
    if (!busy && id == chestId) Failed(code);
  });
  GachaService::Refresh(draw, fail);
  if (!GachaService::CatalogSnapshot()) GachaService::LoadCatalog(draw, fail);
}

std::optional<JsonObject> MenuChestFlow::FindChest() const {
  auto state = GachaService::StateSnapshot();
  for (const Json& chest : ListIn(state, "Slots"))
    if (chest.is_object() && TextOf(Find(chest, "ChestId")) == chestId) return chest.get_object();
  return std::nullopt;
}

// --- What it shows

void MenuChestFlow::Draw() {
  if (!panel->IsActive()) return;
  nextTick = Clock::UnscaledTime() + 1;
  closeButton->SetInteractable(!busy);
  ShowPrice(-1);
  auto chest = FindChest();
  const Json* row = chest ? Find(*chest, "RewardRow") : nullptr;
  auto contents = [row](const char* key, const char* text) {
    auto number = row ? TryInt(Find(*row, key)) : std::nullopt;
    return number ? fmt::format(fmt::runtime(text), Amount(*number)) : "—";
  };
  coinContentsLabel->SetText(contents("maxCoin", "تا سقف {} سکه"));
  cardContentsLabel->SetText(contents("totalCards", "{} کارت"));
  bool canAct = !busy && !GachaService::IsBusy() && QuarnServer::IsOnline();
  isReady = chest && ChestTimes(*chest).isReady;
  if (chest) {
    chestType = TextOf(Find(*chest, "ChestType"));
    title->SetText(Title(chestType));
    details->SetText(errorMessage);
    DrawAction(*chest, canAct);
    return;
  }
  action->SetInteractable(recovering && !busy && !GachaService::IsBusy());
  title->SetText("صندوق");
  details->SetText(errorMessage.empty() ? "این صندوق دیگر در اسلات نیست." : errorMessage);
  actionLabel->SetText(recovering ? "بررسی درخواست قبلی" : "بستن");
  ShowTime("", "");
}

void MenuChestFlow::DrawAction(const JsonObject& chest, bool canAct) {
  ChestTimes times(chest);
  auto offer = [&](std::string_view text, bool isPossible = true, int32_t price = -1) {
    actionLabel->SetText(text);
    action->SetInteractable(canAct && isPossible);
    ShowPrice(price);
  };
  if (busy) {
    offer("در حال ارتباط…");
  } else if (recovering) {
    offer("بررسی درخواست قبلی");
  } else if (times.isReady) {
    offer("بازش کن!");
  } else if (times.isStarted) {
    int32_t price = SpeedupCost(chest);
    offer(price < 0 ? "در حال دریافت قیمت…" : "فوری باز کن", price >= 0, price);
  } else if (Timers timers; !timers.isNormalBusy) {
    offer("شروع باز شدن");
  } else if (int32_t price = ParallelCost(chestType); timers.running < 2 && price > 0) {
    offer("همزمان باز کن", true, price);
  } else {
    offer("منتظر پایان تایمر بمان", false);
  }

  if (times.isReady)
    ShowTime("", "آماده!");
  else if (times.isStarted)
    ShowTime("زمان باقی‌مانده", CountdownText(times.left));
  else
    ShowTime(
        "زمان باز شدن",
        CountdownText(TimeSpan::FromSeconds(60 * static_cast<double>(IntOf(Find(chest, "UnlockMinutes"))))));
}

// --- What it does

void MenuChestFlow::Act() {
  if (busy || confirming || GachaService::IsBusy()) return;
  // Ignores a double tap: the button may have changed into one that costs cash.
  constexpr double kSecondTap = 0.4;
  if (double now = Clock::UnscaledTime(); now < std::exchange(actedAt, now) + kSecondTap) return;
  if (GachaService::HasPendingOperation()) {
    recovering = true;
    return Run(GachaService::RetryPending);
  }
  auto chest = FindChest();
  if (!chest) return Close();
  ChestTimes times(*chest);
  auto run = [this](auto call) {
    Run([this, call](auto success, auto error) { call(chestId, success, error); });
  };
  if (times.isReady) return run(GachaService::OpenChest);
  Timers timers;
  if (!times.isStarted && !timers.isNormalBusy) return run(GachaService::StartChest);
  int32_t price = times.isStarted ? SpeedupCost(*chest) : timers.running < 2 ? ParallelCost(chestType) : 0;
  if (price < (times.isStarted ? 0 : 1)) return;
  if (CurrencyManager::HasEnoughCash(price))
    Confirm(price, !times.isStarted);
  else
    Failed("InsufficientCash");
}

void MenuChestFlow::Run(const Request& request) {
  busy = true;
  errorMessage.clear();
  Draw();
  request(Bind(this, [this](const JsonObject&) { Succeeded(); }),
          Bind(this, [this](const std::string& code) { Failed(code); }));
}

void MenuChestFlow::Confirm(int32_t cost, bool parallel) {
  confirming = true;
  auto& dialog = confirmationTemplate(*panel);
  paymentDialog = dialog.node;
  dialog.Configure(cost, parallel,
                   Bind(this,
                        [this, cost, parallel] {
                          CloseConfirmation();
                          Run([this, cost, parallel](auto success, auto error) {
                            parallel ? GachaService::StartParallelChest(chestId, cost, success, error)
                                     : GachaService::SpeedupChest(chestId, success, error, cost);
                          });
                        }),
                   Bind(this, [this] { CloseConfirmation(); }));
  dialog.node.SetActive(true);
}

void MenuChestFlow::CloseConfirmation() {
  confirming = false;
  if (paymentDialog) paymentDialog->Destroy();
}

void MenuChestFlow::Close() {
  if (confirming)
    CloseConfirmation();
  else if (!busy)
    AutoPanelAnimator::ClosePopup(panel);
}

void MenuChestFlow::Succeeded() {
  busy = confirming = recovering = false;
  Draw();
}

void MenuChestFlow::ShowRewards(const JsonObject& answer) {
  const Json* result = Find(answer, "Result");
  const JsonObject& receipt = result && result->is_object() ? result->get_object() : answer;
  const Json* reward = Find(receipt, "Reward");
  if (!reward || !reward->is_object()) return;
  panel->SetActive(false);
  auto& view = rewardTemplate(*panel->Parent());
  rewards = view.node;
  view.Configure(reward->get_object(), TextOf(Find(receipt, "ChestType"), chestType), itemIcons,
                 coinRewardIcon);
  view.node.SetActive(true);
  AutoPanelAnimator::BringPopupToFront(view.node);
}

void MenuChestFlow::Failed(const std::string& code) {
  busy = false;
  CloseConfirmation();
  recovering = GachaService::HasPendingOperation();
  errorMessage = MessageFor(code);
  Draw();
  auto& shortage = NotEnoughCurrencyManager::Instance;
  if (code != "InsufficientCash" || !shortage) return;
  auto chest = FindChest();
  int32_t needed = chest && ChestTimes(*chest).isStarted ? SpeedupCost(*chest) : ParallelCost(chestType);
  panel->SetActive(false);
  shortage->HandleCashShortage(std::max(needed, 1), {}, true);
}

void ChestPaymentConfirmationView::Configure(int32_t cost, bool parallel, Callback<> confirm,
                                             Callback<> cancel) {
  titleLabel->SetText(parallel ? "شروع همزمان؟" : "همین حالا باز شود؟");
  descriptionLabel->SetText(parallel ? "تایمر دوم برای همین صندوق فعال می‌شود"
                                     : "زمان انتظار این صندوق حذف می‌شود");
  priceLabel->SetText(std::to_string(cost));
  confirmButton->SetTap(Bind(this, [this, confirm] {
    if (GachaService::IsBusy() || GachaService::HasPendingOperation()) return;
    confirmButton->SetInteractable(false);
    confirm();
  }));
  cancelButton->SetTap(cancel);
}

}  // namespace economy
