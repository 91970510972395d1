#include "tools/soak/Shopper.h"

#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <iostream>
#include <random>

#include "app/Start.h"
#include "economy/CurrencyManager.h"
#include "economy/DonationPanelUI.h"
#include "economy/ShopManager.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"
#include "platform/time/Clock.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Headless.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextField.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "tools/soak/LeakWatch.h"

namespace soak {
namespace {

using namespace platform;
namespace QuarnServer = server_client::QuarnServer;

// Whatever spends, brings or changes something, and the tab on which it is found. Features add theirs here.
struct Errand {
  const char *tab, *button;
};
constexpr char kDonate[] = "DonationPanel";  // reached through another player's profile
constexpr Errand kErrands[] = {{"ShopTab", "gem1/Buy"},
                               {"ShopTab", "gem2/Buy"},
                               {"ShopTab", "gem6/Buy"},
                               {"ShopTab", "bundle1/Buy"},
                               {"ShopTab", "bundle3/Buy"},
                               {"ShopTab", "RoyalBundle/Buy"},
                               {"ShopTab", "booster_bronze/Buy"},
                               {"ShopTab", "booster_gold/Buy"},
                               {"ShopTab", "Package1/Buy"},
                               {"ShopTab", "Package2/Buy"},
                               {"ShopTab", "Package3/Buy"},
                               {"ShopTab", "PromoCode/Submit"},
                               {"ShopTab", "ClearStuckPurchases"},
                               {"CosmeticsTab", "Skin_01/ChooseButton"},
                               {"CosmeticsTab", "Skin_02/ChooseButton"},
                               {"CosmeticsTab", "Skin_02/BuyButton"},
                               {"CosmeticsTab", "Skin_03/BuyButton"},
                               {"HomeTab", "OpenDailyReward"},
                               {"HomeTab", "OpenZiviveRaru"},
                               {"HomeTab", "OpenBooster"},
                               {"HomeTab", "OpenGiftInbox"},
                               {"HomeTab", "ChestSlot1/Chest"},
                               {"HomeTab", "ChestSlot2/Chest"},
                               {"HomeTab", "ChestSlot3/Chest"},
                               {"HomeTab", kDonate}};
// What popups offer: as a rule it is taken before they are put away.
constexpr const char* kOffers[] = {"PayWithCash/Confirm",
                                   "SpecialOfferPanel/Buy",
                                   "ChestReward/Button",
                                   "ChestPaymentConfirmation/Confirm",
                                   "ChestPanel/Action",
                                   "DailyRewardPanel/ClaimButton",
                                   "BuyPassPopup/ConfirmPass",
                                   "Level1/Premium",
                                   "Level1/Free",
                                   "Level2/Free",
                                   "BoosterStatusPanel/Buy",
                                   "GiftInboxPanel/Collect",
                                   "DonationPanel/Donate"};
constexpr const char* kCodes[] = {"WELCOME", "YALDA", "NOTHING"};

constexpr double kStuckSeconds = 1800;  // of the app's clock

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

class Shopper : public Tracked {
 public:
  explicit Shopper(const Options& options) : options(options), random(options.seed) {}

  int Run() {
    Log::SetConsole(false);
    Folders::SetData(options.data);
    NetThread::SetSpeed(options.speed);
    TrustOnly(Files::Read(options.data.parent_path() / "certificate.pem").value_or(""));
    app::UseServer(fmt::format("ws://127.0.0.1:{}", options.port));
    Preferences::SetInt("TermsAccepted", 1);
    Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
    app::RegisterScenes();
    shell::MakeKeptObjects();
    economy::ShopManager::OnPurchaseCompleted().Add(
        Bind(this, [this](const economy::ShopManager::PurchaseResult&) { ++bought; }));
    Scenes::Load("LoginScene");
    for (double last = Now(), due = 0; !isDone;) {
      TakeOrders(std::max(0.001, (Headless::kFrame - due) / options.speed));
      double now = Now();
      // A busy machine makes the day longer, not the frames.
      due = std::min(due + (now - std::exchange(last, now)) * options.speed, 1.0);
      for (; due >= Headless::kFrame && !isDone; due -= Headless::kFrame) OneFrame();
    }
    Frame::Quit();
    NetThread::Stop();
    return 0;
  }

 private:
  static void Say(const std::string& text) { std::cout << text << std::endl; }
  int Draw(size_t limit) { return static_cast<int>(random() % limit); }

  void TakeOrders(double seconds) {
    pollfd place{STDIN_FILENO, POLLIN, 0};
    if (poll(&place, 1, static_cast<int>(std::ceil(seconds * 1000))) <= 0) return;
    char buffer[64];
    ssize_t count = read(STDIN_FILENO, buffer, sizeof buffer);
    if (count <= 0) isDone = true;
    if (count > 0 && !settlesSince) settlesSince = Clock::Time();  // there is only one order
  }

  void OneFrame() {
    Frame::Run(Headless::kFrame);
    bool isInMenu = Scenes::Active() == "Menu" && QuarnServer::IsOnline();
    if (isInMenu && !std::exchange(wasInMenu, true)) Say("menu");
    if (Clock::Time() < actsAt) return;
    actsAt = Clock::Time() + 0.2 + Draw(10) * 0.1;
    if (!isInMenu) {
      if (!Headless::Tap("Retry")) Headless::Tap("RetryBusy");
    } else if (settlesSince) {
      Settle();
    } else if (!TakeOffers()) {
      PutAway();
      Go(kErrands[Draw(std::size(kErrands))]);
    }
    if (settlesSince && Clock::Time() - *settlesSince > kStuckSeconds) {
      Say("stuck " + Why());
      isDone = true;
    }
  }

  bool Touch(std::string_view name) {
    Node* button = Headless::Find(name);
    if (!button || !Headless::Tap(*button)) return false;
    Say(fmt::format("tap {}", name));
    return true;
  }
  // Whatever lies over the rest has a button with which it goes.
  void PutAway() {
    std::vector<Ref<Node>> ways;
    auto look = [&](auto& self, const Node& at) -> void {
      for (auto& child : at.Children()) {
        if (!child->IsVisible()) continue;
        bool isWayOut = child->name.starts_with("Close") || child->name.starts_with("Dismiss");
        if (isWayOut && child->Get<Button>()) ways.push_back(child);
        self(self, *child);
      }
    };
    look(look, Scenes::Root());
    for (auto& way : ways)
      if (way) Headless::Tap(*way);
    if (Headless::IsVisible("ChestReward")) Headless::Tap("ChestReward/Button");
  }
  bool TakeOffers() {
    for (auto offer : kOffers)
      if (Headless::Find(offer) && Draw(3) > 0) return Touch(offer);
    return false;
  }
  void Go(const Errand& errand) {
    Headless::Tap(errand.tab);
    Headless::Advance(0.5);  // the pages slide
    if (auto& donation = economy::DonationPanelUI::Instance; errand.button == kDonate) {
      if (donation) donation->OpenPanel(Neighbour());
      return;
    }
    Node* button = Headless::Find(errand.button);
    if (!button) return;
    if (auto* list = button->GetInParents<ScrollView>()) list->Show(*button, 200);
    if (std::string_view(errand.button).starts_with("PromoCode"))
      Headless::Find("PromoCode/Code")->Get<TextField>()->SetText(kCodes[Draw(std::size(kCodes))]);
    Touch(errand.button);
  }

  // --- The end: open purchases are recovered, and then everything must still work.
  void Settle() {
    PutAway();
    if (Headless::IsVisible("ShopLoading") || HasOpenPayments() || Clock::Time() - *settlesSince < 15) return;
    if (proofsAt < 0) proofsAt = bought;
    if (bought > proofsAt) {
      if (!restsSince) restsSince = Clock::Time();
      if (Clock::Time() - *restsSince < 5) return;
      // Once more through the login, again and again: nothing may stay of it.
      if (logins++ < LeakWatch::kVisits) {
        restsSince.reset();
        return Scenes::Load("LoginScene");
      }
      Say(fmt::format("settled {} {} {}", QuarnServer::AccountId(), economy::CurrencyManager::Coin(),
                      economy::CurrencyManager::Cash()));
      isDone = true;
      return;
    }
    Go(kErrands[0]);
  }

  // The two players come one after the other: acc-1001 and acc-1002.
  static std::string Neighbour() {
    std::string id = QuarnServer::AccountId();
    if (!id.empty()) id.back() = static_cast<char>(id.back() ^ 3);
    return id;
  }

  // Paid and not yet ticked off at the store.
  static bool HasOpenPayments() {
    auto books = ParseJson(Files::Read(Folders::Data() / "test-store.json").value_or("[]"));
    return books && std::ranges::any_of(books->as_array(), [](const Json& payment) {
             return !BoolOf(Find(payment, "consumed"));
           });
  }

  static std::string Why() {
    std::string tree = Headless::VisibleTree();
    std::replace(tree.begin(), tree.end(), '\n', '|');
    return fmt::format("{} online {} {}", Scenes::Active(), QuarnServer::IsOnline(), tree.substr(0, 3000));
  }

  Options options;
  std::mt19937 random;
  double actsAt = 0;
  int bought = 0, proofsAt = -1;
  size_t logins = 0;
  LeakWatch leaks{[](const std::string& what) { Say("leak " + what); }};
  bool wasInMenu = false, isDone = false;
  std::optional<double> settlesSince, restsSince;
};

}  // namespace

int RunShopper(const Options& options) { return Shopper(options).Run(); }

}  // namespace soak
