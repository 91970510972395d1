#include "social/QuickChatManager.h"

#include <set>

#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace social {

std::optional<DateTime> QuickChatAccessPolicy::TryExpiry(std::string_view value) {
  return DateTime::Parse(value);
}

bool QuickChatAccessPolicy::IsActive(bool paid, bool golden, std::string_view expiry, DateTime nowUtc) {
  if (golden || !paid) return true;
  auto until = TryExpiry(expiry);
  return until && *until > nowUtc;
}

namespace QuickChatManager {
namespace {

Global<std::set<std::string>> pending;  // by account and pack

std::string KeyOf(std::string_view packId) { return QuarnServer::AccountId() + ":" + std::string(packId); }

std::string ExpiryOf(std::string_view packId) {
  return QuarnServer::ClientFlexData()["Inventory"]["ChatPacks"][packId].asString();
}

void TakeOver(const JsonObject& reply) {
  std::string packId = TextOf(Find(reply, "PackId")), expiry = TextOf(Find(reply, "ExpiryDate"));
  if (packId.empty() || expiry.empty()) return;
  FlexData packs = QuarnServer::ClientFlexData()["Inventory"]["ChatPacks"];
  if (packId != "AllPacks_Premium") {
    packs[packId].SetString(expiry);
    return;
  }
  for (const ChatPack& pack : QuickChatDatabase::packs()) packs[pack.packId].SetString(expiry);
}

constexpr ManagerTexts kTexts{
    .noEntityLog = "<color=red>[ENTITY ERROR]</color> Could not find entity 'QuickChat'.",
    .parseLog = "<color=red>[CRASH]</color> Parse error: ",
    .refused = "خطای نامشخص از سمت سرور."};

}  // namespace

bool IsUserPremium() { return QuarnServer::ProfileFlexData()["ZiviveRaru"]["IsPremium"].asIntDef(0) == 1; }

bool IsPackActive(const QuickChatPack& pack) {
  return QuickChatAccessPolicy::IsActive(pack.isPremium, IsUserPremium(), ExpiryOf(pack.packId),
                                         QuarnServer::ServerTime_utc());
}

bool IsPurchasePending(std::string_view packId) { return pending->contains(KeyOf(packId)); }

std::string GetRemainingTimeMinimal(std::string_view packId) {
  auto until = QuickChatAccessPolicy::TryExpiry(ExpiryOf(packId));
  if (!until) return "";
  auto minutes = static_cast<int64_t>((*until - QuarnServer::ServerTime_utc()).Seconds() / 60);
  if (minutes <= 0) return "0m";
  if (minutes >= 24 * 60) return std::to_string(minutes / (24 * 60)) + "d";
  return minutes >= 60 ? std::to_string(minutes / 60) + "h" : std::to_string(minutes) + "m";
}

void BuyChatPack(const std::string& packId, Callback<> onSuccess, Callback<const std::string&> onError) {
  std::string account = QuarnServer::AccountId(), key = KeyOf(packId);
  if (!pending->insert(key).second) return onError("درخواست خرید این بسته در حال بررسی است.");
  auto fail = [=](const std::string& error) {
    pending->erase(key);
    onError(error);
  };
  auto end = [=](const ManagerReply& reply) {
    if (QuarnServer::AccountId() != account)
      return fail("حساب کاربری تغییر کرده است؛ نتیجهٔ خرید را در حساب قبلی بررسی کنید.");
    if (!reply.succeeded) {
      Log::Error("<color=red>[SERVER ERROR]</color> " + reply.error);
      return fail(reply.error);
    }
    TakeOver(reply.json);
    // Store the new tree first, then tell.
    QuarnServer::CheckSyncClientFlexData(Bind(pending, [=] {
      if (QuarnServer::AccountId() != account)
        return fail("حساب کاربری تغییر کرده است؛ خرید را در حساب قبلی بررسی کنید.");
      pending->erase(key);
      if (economy::CurrencyManager::IsInitialized()) economy::CurrencyManager::Refresh();
      onSuccess();
    }));
  };
  // An answer that comes after the deadline opens the pack too.
  CallManager("QuickChat", "BuyChatPack", {Tree({{"PackId", packId}})}, kTexts, Bind(pending, end),
              kLongPatience, Bind(pending, [end](const ManagerReply& reply) {
                if (reply.succeeded) end(reply);
              }));
}

}  // namespace QuickChatManager
}  // namespace social
