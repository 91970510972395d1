#include "economy/CurrencyManager.h"

#include "economy/PlayerNumbers.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace economy::CurrencyManager {
namespace {

enum { kCoin, kCash };

struct State {
  PlayerNumbers balances{QuarnServer::ClientFlexData, "Resource", "Coin", "Cash"};
  bool isInitialized = false, isExchanging = false;
};
Global<State> state;

constexpr ManagerTexts kTexts{.noEntityLog = "[CurrencyManager] Entity Economy not found!",
                              .parseLog = "[CurrencyManager] Error parsing server response: ",
                              .noEntity = "Server connection error.",
                              .lost = "Server timeout or disconnect.",
                              .refused = "Unknown server error.",
                              .unreadable = "Data parse error."};

// At the first call the server creates the account's balances.
void AnnounceLogin() {
  QuarnServer::EntityManager::Call(
      "Manager>Economy", "LoginOrRegister", Bind(state, [](const RPCCallBack& result) {
        if (result.Success) return Refresh();
        Log::Error(
            result.Error == kNoEntity
                ? "[CurrencyManager] Entity 'Economy' in group 'Manager' not found! Cannot call LoginOrRegister."
                : "[CurrencyManager] LoginOrRegister RPC failed.");
      }));
}

Callback<const ManagerReply&> Answer(Callback<> onSuccess, Callback<const std::string&> onError) {
  return Bind(state, [onSuccess, onError](const ManagerReply& reply) {
    if (reply.succeeded)
      Refresh(onSuccess);
    else
      onError(reply.error);
  });
}

}  // namespace

int32_t Coin() { return state->balances.Read(kCoin); }
int32_t Cash() { return state->balances.Read(kCash); }
Event<int32_t>& OnCoinChanged() { return state->balances.onChange[kCoin]; }
Event<int32_t>& OnCashChanged() { return state->balances.onChange[kCash]; }

bool HasEnoughCoin(int32_t amount) { return Coin() >= amount; }
bool HasEnoughCash(int32_t amount) { return Cash() >= amount; }
bool IsInitialized() { return state->isInitialized; }

void Init() {
  state->balances.Follow();
  if (std::exchange(state->isInitialized, true)) return;
  QuarnServer::OnLoginToServer().Add(Bind(state, [] {
    state->balances.Follow();
    AnnounceLogin();
  }));
  AnnounceLogin();
}

void Refresh(Callback<> onComplete) {
  state->balances.Follow();
  QuarnServer::CheckSyncClientFlexData(Bind(state, [onComplete] {
    state->balances.Tell();
    onComplete();
  }));
}

void ExchangeCashForCoin(int32_t cashToSpend, Callback<> onSuccess, Callback<const std::string&> onError) {
  // A second tap before the answer would pay twice.
  if (std::exchange(state->isExchanging, true))
    return onError("اسکناس‌ها در حال تبدیل‌اند؛ کمی صبر کنید.");
  CallManager("Economy", "ExchangeCashForCoin", {Tree({{"CashToSpend", cashToSpend}})}, kTexts,
              Bind(state, [answer = Answer(onSuccess, onError)](const ManagerReply& reply) {
                state->isExchanging = false;
                answer(reply);
              }));
}

void BuyCoinPackage(int32_t packageId, Callback<> onSuccess, Callback<const std::string&> onError) {
  CallManager("Economy", "BuyCoinPackage", {Tree({{"PackageId", packageId}})}, kTexts,
              Answer(onSuccess, onError));
}

}  // namespace economy::CurrencyManager
