// The player's chests and palace items, which the server owns: timers, prices, what comes out of a chest.
//
// Changes are sent one at a time, each with an id of its own, and remembered until the server has answered.
// After a lost answer RetryPending sends the same request again; the server carries it out only once.
//
// Each request calls back once: with the answer, or with an error code after at most 15 seconds. A change and
// the reading of the new state after it take that long together.
#pragma once

#include <memory>
#include <string>

#include "platform/Json.h"
#include "platform/objects/Event.h"

namespace economy::GachaService {

using Success = Callback<const JsonObject&>;         // the whole answer
using Failure = Callback<const std::string&>;        // "GachaOffline", "InsufficientCash", ...
using Snapshot = std::shared_ptr<const JsonObject>;  // none while there is nothing

void Initialize();  // once, before the first login

// --- The state and the catalogue as last read from the server. Each login reads them again.
bool IsReady();
Snapshot StateSnapshot();    // "Slots", "Items", ...
Snapshot CatalogSnapshot();  // prices, names and rarities
int64_t Revision();          // -1 without a state
int64_t EstimatedServerUtcTicks();
Event<>& StateChanged();
Event<>& CatalogChanged();
Event<const std::string&>& RequestFailed();  // the error code of requests that the service sends by itself

// Take over an answer of the server. Public for the gallery, which shows screens without a server.
void ApplyState(const JsonObject& state);
void ApplyCatalog(const JsonObject& catalog);
// Calls `success` with the answer, or `error` with the code of a refusal.
void ReadAnswer(const std::string& text, const Success& success, const Failure& error);

void Refresh(Success success = {}, Failure error = {});
void LoadCatalog(Success success = {}, Failure error = {});
void GetUpgradeQuote(int32_t itemId, Success success, Failure error);

// --- Changes. `success` is called when the new state has been read.
bool HasPendingOperation();  // a change without an answer: RetryPending must end it before another begins
bool IsBusy();
void RetryPending(Success success, Failure error);
Event<const JsonObject&>& ChangeMade();  // with the whole answer, whoever has asked for it

void StartChest(const std::string& chestId, Success success, Failure error);
void OpenChest(const std::string& chestId, Success success, Failure error);
// `maxCashCost` is the price that the player has confirmed; below 0 any price will do.
void SpeedupChest(const std::string& chestId, Success success, Failure error, int32_t maxCashCost = -1);
void StartParallelChest(const std::string& chestId, int32_t maxCashCost, Success success, Failure error);
void UpgradeItem(int32_t itemId, int32_t expectedLevel, Success success, Failure error);
void BuyChest(const std::string& offer, Success success, Failure error);
void ClaimRoad(int32_t trophies, Success success, Failure error);
void ClaimMonthly(Success success, Failure error);
void SelectAppearance(int32_t itemId, int32_t level, Success success, Failure error);

}  // namespace economy::GachaService
