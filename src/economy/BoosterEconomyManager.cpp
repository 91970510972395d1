#include "economy/BoosterEconomyManager.h"

#include <fmt/format.h>

#include <cmath>

#include "economy/CurrencyManager.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace economy::BoosterEconomyManager {
namespace {

Global<char> waiting;

constexpr ManagerTexts kTexts{.noEntityLog = "[BoosterEconomy] Entity not found.",
                              .parseLog = "[BoosterEconomy] Error parsing JSON: ",
                              .refused = "خطای سرور."};

struct Cooldown {
  std::string_view productId, history;
  double hours;
};
constexpr Cooldown kCooldowns[] = {{"booster_bronze", "Last_Bronze", 24},
                                   {"booster_silver", "Last_Silver", 48},
                                   {"booster_gold", "Last_Gold", 72}};

const Cooldown* CooldownOf(std::string_view productId) {
  auto found = std::ranges::find(kCooldowns, productId, &Cooldown::productId);
  return found == std::end(kCooldowns) ? nullptr : found;
}

FlexData LastBought(const Cooldown& cooldown) {
  return QuarnServer::ClientFlexData()["BoosterHistory"][cooldown.history];
}

// Leaves out entries with anything but sound numbers.
Config Read(const Json* config) {
  auto isSound = [](const Json& number) {
    double value = NumberOf(&number, -1);
    return value >= 0 && value <= 1e6;
  };
  Config read;
  if (!config) return read;
  JsonObject entries = config->is_object() ? config->get_object() : ParseJsonObject(TextOf(config));
  for (auto& entry : entries) {
    if (!entry.value().is_array() || !std::ranges::all_of(entry.value().get_array(), isSound)) continue;
    auto& numbers = read[std::string(entry.key())];
    for (const Json& number : entry.value().get_array())
      numbers.push_back(static_cast<float>(NumberOf(&number)));
  }
  return read;
}

}  // namespace

void FetchBoosterConfig(Callback<const Config&> onConfigLoaded) {
  CallManager("Booster", "GetBoosterConfig", {Tree({})}, kTexts,
              Bind(waiting, [onConfigLoaded](const ManagerReply& reply) {
                onConfigLoaded(reply.succeeded ? Read(Find(reply.json, "Config")) : Config());
              }));
}

void BuyBoosterWithCash(const std::string& boosterId, Callback<> onSuccess,
                        Callback<const std::string&> onError) {
  CallManager("Booster", "BuyBoosterWithCash", {Tree({{"BoosterId", boosterId}})}, kTexts,
              Bind(waiting, [onSuccess, onError](const ManagerReply& reply) {
                if (!reply.succeeded) return onError(reply.error);
                QuarnServer::CheckSyncClientFlexData(Bind(waiting, [onSuccess] {
                  if (CurrencyManager::IsInitialized()) CurrencyManager::Refresh();
                  onSuccess();
                }));
              }));
}

std::string Running::Factor() const {
  return PlainNumber(static_cast<double>(std::round(multiplier * 10)) / 10) + "x";
}

Running Present() {
  FlexData booster = QuarnServer::ClientFlexData()["Booster"];
  Running running{.multiplier = booster["Multiplier"].asFloatDef(1),
                  .left = booster["ExpiryTime"].asDatetimeDef({}) - QuarnServer::ServerTime_utc()};
  running.isActive = running.left.ticks > 0 && running.multiplier > 1;
  return running;
}

int HoursUntilAgain(std::string_view productId) {
  const Cooldown* cooldown = CooldownOf(productId);
  if (!cooldown) return 0;
  double since = (QuarnServer::ServerTime_utc() - LastBought(*cooldown).asDatetimeDef({})).Seconds();
  // A date in the future was written by a device whose clock was ahead: it starts no waiting time.
  if (since < -3600) return 0;
  return static_cast<int>(std::ceil(std::clamp(cooldown->hours - since / 3600, 0.0, cooldown->hours)));
}

void NoteBought(std::string_view productId) {
  if (const Cooldown* cooldown = CooldownOf(productId))
    LastBought(*cooldown).SetDatetime(QuarnServer::ServerTime_utc());
}

}  // namespace economy::BoosterEconomyManager
