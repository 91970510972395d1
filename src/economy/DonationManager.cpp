#include "economy/DonationManager.h"

#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"

namespace economy::DonationManager {
namespace {

Global<char> waiting;

constexpr ManagerTexts kTexts{.noEntityLog = "[DonationManager] Entity Donation not found!",
                              .parseLog = "[DonationManager] Parse error: ",
                              .lost = "ارتباط با سرور قطع شد.",
                              .refused = "خطای نامشخص سرور.",
                              .unreadable = "خطا در خواندن اطلاعات سرور."};
constexpr ManagerTexts kClaimTexts{.noEntityLog = kTexts.noEntityLog,
                                   .parseLog = kTexts.parseLog,
                                   .noEntity = kTexts.noEntity,
                                   .lost = "ارتباط قطع شد.",
                                   .refused = "",
                                   .unreadable = "خطای سرور."};

int32_t Int(const JsonObject& reply, const char* key) { return Int32Of(Find(reply, key)); }

}  // namespace

void GetDonationInfo(Callback<const Info&> onSuccess, Callback<const std::string&> onError) {
  CallManager(
      "Donation", "GetDonationInfo", {}, kTexts,
      Bind(waiting,
           [onSuccess, onError](const ManagerReply& reply) {
             if (!reply.succeeded)
               return onError(reply.json.empty() ? reply.error : "خطا در دریافت اطلاعات سرور");
             for (auto key : {"CurrentCoin", "RemainingQuota", "Pkg1_Amount", "Pkg2_Amount", "Pkg3_Amount"})
               if (!TryInt(Find(reply.json, key))) {
                 Log::Error(std::string(kTexts.parseLog) + key + " is missing");
                 return onError(kTexts.unreadable);
               }
             onSuccess({Int(reply.json, "CurrentCoin"),
                        Int(reply.json, "RemainingQuota"),
                        {Int(reply.json, "Pkg1_Amount"), Int(reply.json, "Pkg2_Amount"),
                         Int(reply.json, "Pkg3_Amount")}});
           }),
      kShortPatience);
}

void SendCoin(const std::string& targetAccountId, int32_t packageId, Callback<int32_t, int32_t> onSuccess,
              Callback<const std::string&, const std::string&, int32_t> onError) {
  CallManager(
      "Donation", "SendCoin", {Tree({{"TargetAccountId", targetAccountId}, {"PackageId", packageId}})},
      kTexts, Bind(waiting, [onSuccess, onError](const ManagerReply& reply) {
        if (!reply.succeeded)
          return onError(TextOf(Find(reply.json, "ErrorCode")), reply.error,
                         Int(reply.json, "RemainingRecipientQuota"));
        CurrencyManager::Refresh(
            Bind(waiting, [onSuccess, balance = Int(reply.json, "NewBalance"),
                           quota = Int(reply.json, "RemainingDailyQuota")] { onSuccess(balance, quota); }));
      }));
}

void ClaimGift(const std::string& giftId, Callback<int32_t> onSuccess, Callback<const std::string&> onError) {
  CallManager("Donation", "ClaimGift", {Tree({{"GiftId", giftId}})}, kClaimTexts,
              Bind(waiting, [onSuccess, onError](const ManagerReply& reply) {
                if (!reply.succeeded) return onError(reply.error);
                if (!TryInt(Find(reply.json, "Amount"))) return onError(kClaimTexts.unreadable);
                CurrencyManager::Refresh(
                    Bind(waiting, [onSuccess, coins = Int(reply.json, "Amount")] { onSuccess(coins); }));
              }));
}

}  // namespace economy::DonationManager
