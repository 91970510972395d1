#include "economy/PromoManager.h"

#include "economy/CurrencyManager.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"

namespace economy::PromoManager {
namespace {

Global<char> waiting;

constexpr ManagerTexts kTexts{
    .noEntityLog = "[PromoManager] Entity 'Promo' in group 'Manager' not found!",
    .parseLog = "[PromoManager] Parse error: ",
    .refused = "خطای نامشخص سرور.",
};

}  // namespace

void Redeem(const std::string& code, Callback<int, int> onSuccess, Callback<const std::string&> onError) {
  CallManager("Promo", "RedeemPromoCode", {Tree({{"Code", code}})}, kTexts,
              Bind(waiting, [onSuccess, onError](const ManagerReply& reply) {
                if (!reply.succeeded) return onError(reply.error);
                auto coins = Int32Of(Find(reply.json, "CoinsAdded"));
                auto cash = Int32Of(Find(reply.json, "CashAdded"));
                CurrencyManager::Refresh(Bind(waiting, [=] { onSuccess(coins, cash); }));
              }));
}

}  // namespace economy::PromoManager
