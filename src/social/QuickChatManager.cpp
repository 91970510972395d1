#include "social/QuickChatManager.h"

#include <map>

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

struct Purchase {
  Callback<> onSuccess;
  Callback<const std::string&> onError;
};
struct State {
  std::map<std::string, Purchase> pending;  // by account and pack
  bool followsLink = false;
};
Global<State> state;

std::string KeyOf(std::string_view packId) { return QuarnServer::AccountId() + ":" + std::string(packId); }

std::string ExpiryOf(std::string_view packId) {
  return QuarnServer::ClientFlexData()["Inventory"]["ChatPacks"][packId].asString();
}

// Whoever ends a purchase takes it away first, so that it ends once. An empty error is a success.
void Finish(const std::string& key, const std::string& error) {
  auto found = state->pending.find(key);
  if (found == state->pending.end()) return;
  Purchase purchase = std::move(found->second);
  state->pending.erase(found);
  if (!error.empty()) return purchase.onError(error);
  if (economy::CurrencyManager::IsInitialized()) economy::CurrencyManager::Refresh();
  purchase.onSuccess();
}

// A lost link takes every answer with it.
void FollowLink() {
  if (std::exchange(state->followsLink, true)) return;
  QuarnServer::OnDisconnect().Add(Bind(state, [](DisconnectReason) {
    while (!state->pending.empty()) Finish(state->pending.begin()->first, "قطعی ارتباط با سرور.");
  }));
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

bool IsPurchasePending(std::string_view packId) { return state->pending.contains(KeyOf(packId)); }

std::string GetRemainingTimeMinimal(std::string_view packId) {
  auto until = QuickChatAccessPolicy::TryExpiry(ExpiryOf(packId));
  if (!until) return "";
  auto minutes = static_cast<int64_t>((*until - QuarnServer::ServerTime_utc()).Seconds() / 60);
  if (minutes <= 0) return "0m";
  if (minutes >= 24 * 60) return std::to_string(minutes / (24 * 60)) + "d";
  return minutes >= 60 ? std::to_string(minutes / 60) + "h" : std::to_string(minutes) + "m";
}

void BuyChatPack(const std::string& packId, Callback<> onSuccess, Callback<const std::string&> onError) {
  FollowLink();
  std::string account = QuarnServer::AccountId(), key = KeyOf(packId);
  if (state->pending.contains(key)) return onError("درخواست خرید این بسته در حال بررسی است.");
  state->pending[key] = {std::move(onSuccess), std::move(onError)};
  CallManager("QuickChat", "BuyChatPack", {Tree({{"PackId", packId}})}, kTexts,
              Bind(state, [account, key](const ManagerReply& reply) {
                if (QuarnServer::AccountId() != account)
                  return Finish(key, "حساب کاربری تغییر کرده است؛ نتیجهٔ خرید را در حساب قبلی بررسی کنید.");
                if (!reply.succeeded) {
                  Log::Error("<color=red>[SERVER ERROR]</color> " + reply.error);
                  return Finish(key, reply.error);
                }
                TakeOver(reply.json);
                // All have read the new tree before anybody hears of it.
                QuarnServer::CheckSyncClientFlexData(Bind(state, [key] { Finish(key, ""); }));
              }));
}

}  // namespace QuickChatManager
}  // namespace social
