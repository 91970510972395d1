// Rewards, chests and presents, filled as a player who has been here for a while sees them.
#include "economy/BoosterStatusUI.h"
#include "economy/DailyRewardUI.h"
#include "economy/DonationPanelUI.h"
#include "economy/GachaService.h"
#include "economy/GiftInboxPanelUI.h"
#include "economy/HomeShortcuts.h"
#include "economy/MenuChestFlow.h"
#include "economy/MenuChestSlots.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/ZiviveRaruUI.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"

using namespace platform;
using namespace ui_kit;
using namespace economy;
using namespace server_client;

namespace {

// A ready chest, one on each timer, one that waits, and how long they still take.
void FillChests() {
  constexpr int64_t kMinute = 60 * TimeSpan::kTicksPerSecond, kNow = 639030000000000000;
  struct Sample {
    const char* type;
    int64_t ready, coins, cards;  // the first in minutes from now; 0: not started
  };
  constexpr Sample kSamples[] = {
      {"Golden", -1, 600, 14}, {"Magical", 161, 1500, 26}, {"Silver", 0, 300, 8}, {"Wooden", 0, 150, 4}};
  JsonArray slots;
  for (auto& sample : kSamples)
    slots.push_back({{"ChestId", sample.type},
                     {"ChestType", sample.type},
                     {"StartedUtcTicks", sample.ready ? 1 : 0},
                     {"ReadyUtcTicks", sample.ready ? kNow + sample.ready * kMinute : 0},
                     {"UnlockMinutes", 60},
                     {"RewardRow", {{"maxCoin", sample.coins}, {"totalCards", sample.cards}}}});
  slots[3] = nullptr;
  GachaService::ApplyState({{"Revision", 1}, {"ServerUtcTicks", kNow}, {"Slots", slots}});
  GachaService::ApplyCatalog({{"SpeedupMinutesPerCash", 20},
                              {"ParallelUnlockEnabled", true},
                              {"Chests", {{{"Name", "Silver"}, {"ParallelStartCashCost", 2}}}}});
}

void Menu(Node& screen) {
  shell::MenuParts parts;
  parts.homeShelf = [](Node& place) { ChestSlotsLayout(place); };
  static Ref<Node> mark;
  parts.homeRight = [](Node& column) { mark = HomeShortcutsRight(column); };
  parts.homeLeft = HomeShortcutsLeft;
  parts.overlays = {[](Node& scene) { DailyRewardLayout(scene); },
                    [](Node& scene) { BoosterStatusLayout(scene, shell::MenuParts::I().playButton.Get()); },
                    [](Node& scene) { ZiviveRaruLayout(scene, mark); },
                    [](Node& scene) { ChestPanelLayout(scene); },
                    [](Node& scene) { GiftInboxLayout(scene); },
                    [](Node& scene) { DonationLayout(scene); },
                    [](Node& scene) { NotEnoughCurrencyLayout(scene); },
                    [](Node& scene) { CurrencyVFXLayout(scene); }};
  ShowMenu(screen, std::move(parts));
  FillChests();
}

void Open(const Ref<Node>& popup) { AutoPanelAnimator::OpenPopup(popup); }

// --- Rewards

void DailyReward(int today, bool isTaken = false) {
  FlexData calendar = QuarnServer::ClientFlexData()["DailyReward"];
  calendar.Set("CurrentDay", today);
  calendar.Set("LastClaimDate", isTaken ? QuarnServer::ServerTime_utc().Iso().substr(0, 10) : "");
  DailyRewardManager::ClaimReward();  // looks whether there is one
  Its<DailyRewardUI>().Open();
}

// --- Chests

void ChestPanel(const char* type) {
  Its<MenuChestFlow>().Show(type, Picture::Load(std::string("Pictures/Chests/") + type));
}

// --- The golden path

void GoldenPath(bool premium, int hands = 15) {
  FlexData season = QuarnServer::ClientFlexData()["ZiviveRaru"];
  season.Set("HandsWon", hands);
  season.Set("ClaimedFree", hands > 10 ? ",1,2,3,4,5," : ",");
  season.Set("ClaimedPremium", premium ? ",1,2,3,4," : ",");
  QuarnServer::ProfileFlexData()["ZiviveRaru"].Set("IsPremium", premium ? 1 : 0);
  Headless::Tap("OpenZiviveRaru");
}

// --- Boosters

void Boosters(bool active) {
  if (active) {
    auto in = [](int hours) {
      return QuarnServer::ServerTime_utc() + TimeSpan::FromSeconds(hours * 3600 + 2468);
    };
    FlexData client = QuarnServer::ClientFlexData();
    client["Booster"].Set("ExpiryTime", in(30));
    client["Booster"].Set("Multiplier", "2");
    client["BoosterHistory"].Set("Last_Gold", in(-42));
  }
  auto& view = Its<BoosterStatusUI>();
  view.OpenPopup();
  constexpr float kOffers[][3] = {{4, 1.2f, 24}, {8, 1.5f, 48}, {12, 2, 72}};
  for (size_t i = 0; i < 3; ++i) {
    auto& slot = *view.slots[i];
    std::tie(slot.dynamicCashPrice, slot.dynamicMultiplier, slot.dynamicDuration) =
        std::tie(kOffers[i][0], kOffers[i][1], kOffers[i][2]);
    slot.isServerDataLoaded = true;
    slot.RefreshUI();
  }
}

// --- Presents

void Inbox(size_t count) {
  struct Gift {
    const char *name, *avatar;
    int amount;
  };
  constexpr Gift kGifts[] = {{"مینا", "Avatar02", 1200},
                             {"آرش کمانگیر", "Avatar04", 500},
                             {"Saman_92", "Avatar14", 300},
                             {"نگار", "Avatar15", 1000}};
  FlexData inbox = QuarnServer::ClientFlexData()["Donation"]["Inbox"];
  for (size_t i = 0; i < count; ++i) {
    const Gift& gift = kGifts[i % std::size(kGifts)];
    FlexData entry = inbox["gift-" + std::to_string(i)];
    entry.Set("SenderName", gift.name);
    entry.Set("SenderAvatar", gift.avatar);
    entry.Set("Amount", gift.amount);
  }
  Headless::Tap("OpenGiftInbox");
}

DonationPanelUI& Donation() {
  auto& view = Its<DonationPanelUI>();
  view.OpenPanel("acc-1", "گلنار");
  view.ShowInfo({5000, 1500, {100, 500, 1000}});
  view.SelectPackage(2);
  return view;
}

void DonationResult(bool good) {
  auto& view = Donation();
  view.mainPanel->SetActive(false);
  view.successfulObject->SetActive(good);
  view.notSuccessfulObject->SetActive(!good);
  view.successQuotaText->SetText(Amount(1000));
  view.notSuccessfulText->SetText(
      "مقدار انتخاب‌شده بیشتر از سهمیه دریافت امروز این کاربر است.\nاو امروز فقط می‌تواند ۵۰ سکه دیگر دریافت کند.");
  Open(view.successPanel);
}

const AddPages kPages{
    {"DailyReward", Menu, [] { DailyReward(4); }},
    {"DailyRewardFirstDay", Menu, [] { DailyReward(1); }},
    {"DailyRewardTaken", Menu,
     [] {
       DailyReward(4);
       Headless::Advance(0.8);
       auto& view = Its<DailyRewardUI>();
       view.claimButton->SetInteractable(false);
       view.claimButtonText->SetText("در حال دریافت");
       LetFly(view.daySlots[3]->node, 1000, Token::Coin, CurrencyVFXManager::AnimStyle::Fountain);
     },
     0.7},
    {"DailyRewardRefused", Menu,
     [] {
       DailyReward(4);
       DailyRewardManager::OnClaimFailed()();
     }},
    {"DailyRewardLastDay", Menu, [] { DailyReward(7); }},
    {"DailyRewardWaiting", Menu, [] { DailyReward(5, true); }},
    {"HomeChests", Menu},
    {"HomeBoosted", Menu,
     [] {
       Boosters(true);
       Its<BoosterStatusUI>().ClosePopup();
     },
     4},
    {"ChestPanelRunning", Menu, [] { ChestPanel("Magical"); }},
    {"ChestPanelReady", Menu, [] { ChestPanel("Golden"); }},
    {"ChestPanelBeside", Menu, [] { ChestPanel("Silver"); }},
    {"ChestPanelConfirm", Menu,
     [] {
       ChestPanel("Magical");
       Headless::Advance(0.5);
       Its<MenuChestFlow>().Act();
     }},
    {"GoldenPath", Menu, [] { GoldenPath(false); }},
    {"GoldenPathOwned", Menu, [] { GoldenPath(true); }},
    {"GoldenPathBegin", Menu, [] { GoldenPath(false, 3); }},
    {"GoldenPathEnd", Menu, [] { GoldenPath(true, 75); }},
    {"GoldenPathBuyPass", Menu,
     [] {
       GoldenPath(false);
       Headless::Advance(0.5);
       Its<ZiviveRaruUI>().OpenBuyPassPopup();
     }},
    {"BoosterActive", Menu, [] { Boosters(true); }},
    {"BoosterNone", Menu, [] { Boosters(false); }},
    {"BoosterWaiting", Menu, [] { Headless::Tap("OpenBooster"); }},
    {"ShortageOfCoins", Menu,
     [] {
       Its<NotEnoughCurrencyManager>().coinShortageText->SetText("1200 سکه کم داری!");
       Its<NotEnoughCurrencyManager>().cashCostText->SetText("2");
       Open(Its<NotEnoughCurrencyManager>().payWithCashPanel);
     }},
    {"ShortageOfBoth", Menu, [] { Its<NotEnoughCurrencyManager>().HandleCoinShortage(900, {}, {}, 5, 0); }},
    {"ShortageOfCash", Menu, [] { Its<NotEnoughCurrencyManager>().HandleCashShortage(9, {}, true); }},
    {"GiftInboxEmpty", Menu, [] { Inbox(0); }},
    {"GiftInbox", Menu, [] { Inbox(4); }},
    {"GiftInboxMany", Menu, [] { Inbox(12); }},
    {"Donation", Menu, [] { Donation(); }},
    {"DonationSent", Menu, [] { DonationResult(true); }},
    {"DonationRefused", Menu, [] { DonationResult(false); }},
};

}  // namespace
