#include "tools/soak/Shopper.h"

#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <iostream>
#include <random>

#include "app/Start.h"
#include "economy/CurrencyManager.h"
#include "economy/ShopManager.h"
#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/net/NetThread.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextField.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"

namespace soak {
namespace {

using namespace platform;
namespace QuarnServer = server_client::QuarnServer;

// Whatever spends, brings or changes something, and the ways between and out. What isn't in front can't be
// touched, so the order of taps makes sense by itself. Features add their buttons here.
constexpr const char* kButtons[] = {
    "ShopTab", "CosmeticsTab", "HomeTab",
    // The shop
    "gem1/Buy", "gem2/Buy", "gem3/Buy", "bundle1/Buy", "bundle3/Buy", "RoyalBundle/Buy", "booster_bronze/Buy",
    "booster_silver/Buy", "booster_gold/Buy", "Package1/Buy", "Package2/Buy", "Package3/Buy",
    "PromoCode/Submit", "ClearStuckPurchases", "Skin_01/ChooseButton", "Skin_02/ChooseButton",
    "Skin_02/BuyButton", "Skin_03/BuyButton", "PayWithCash/Confirm"};
// What lies over the rest and has to be put away.
constexpr const char* kCloses[] = {"CloseError",  "DismissRate",           "CloseThanks",
                                   "CloseButton", "GoToStore/CloseButton", "PayWithCash/CloseButton"};
constexpr const char* kCodes[] = {"WELCOME", "YALDA", "NOTHING"};

constexpr double kStuckSeconds = 900;  // of the app's clock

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
    app::UseServer(fmt::format("ws://127.0.0.1:{}", options.port));
    Preferences::SetInt("TermsAccepted", 1);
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
      Touch("Retry");
    } else if (settlesSince) {
      Settle();
    } else if (Draw(4) == 0) {
      PutAway();
    } else {
      Scroll();
      const char* button = kButtons[Draw(std::size(kButtons))];
      if (std::string_view(button).starts_with("PromoCode")) Write();
      Touch(button);
    }
    if (settlesSince && Clock::Time() - *settlesSince > kStuckSeconds) {
      Say("stuck " + Why());
      isDone = true;
    }
  }

  bool Touch(std::string_view name) {
    Node* button = Headless::Find(name);
    if (!button) return false;
    Say(fmt::format("tap {}", name));
    return Headless::Tap(*button);
  }
  void PutAway() {
    for (auto name : kCloses) Touch(name);
  }
  void Scroll() {
    if (Node* list = Headless::Find("ShopList"))
      list->Get<ScrollView>()->SetVertical(static_cast<float>(Draw(11)) / 10);
  }
  void Write() {
    if (Node* field = Headless::Find("PromoCode/Code"))
      field->Get<TextField>()->SetText(kCodes[Draw(std::size(kCodes))]);
  }

  // --- The end: open purchases are recovered, and then everything must still work.
  void Settle() {
    PutAway();
    bool isBusy = Headless::IsVisible("ShopLoading");
    if (isBusy || Clock::Time() - *settlesSince < 60) return;
    if (proofsAt < 0) {
      Touch("ShopTab");
      if (Node* list = Headless::Find("ShopList")) list->Get<ScrollView>()->SetVertical(0.6f);
      proofsAt = bought;
      return;
    }
    if (bought > proofsAt) {
      if (!restsSince) restsSince = Clock::Time();
      if (Clock::Time() - *restsSince < 10) return;
      Say(fmt::format("settled {} {} {}", QuarnServer::AccountId(), economy::CurrencyManager::Coin(),
                      economy::CurrencyManager::Cash()));
      isDone = true;
      return;
    }
    Touch("gem1/Buy");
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
  bool wasInMenu = false, isDone = false;
  std::optional<double> settlesSince, restsSince;
};

}  // namespace

int RunShopper(const Options& options) { return Shopper(options).Run(); }

}  // namespace soak
