// The player's chests and palace items, which the server owns: timers, prices, what comes out of a chest.
//
// Each change is asked for under an id of its own, one at a time, and remembered until the server has
// answered it: whatever breaks on the way, the very same request can be sent again, and takes effect once.
//
// Every request ends with one callback: its answer, or an error code within 15 seconds.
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

// --- What is known. Each login brings a new state.
bool IsReady();
Snapshot StateSnapshot();    // "Slots", "Items", ...
Snapshot CatalogSnapshot();  // prices, names and rarities
int64_t Revision();          // -1 without a state
int64_t EstimatedServerUtcTicks();
Event<>& StateChanged();
Event<>& CatalogChanged();
Event<const std::string&>& RequestFailed();  // of what the service asks for by itself

// What the server says. For programs that show screens without one.
void ApplyState(const JsonObject& state);
void ApplyCatalog(const JsonObject& catalog);
// One of both is called: with the answer, or with the code of a refusal.
void ReadAnswer(const std::string& text, const Success& success, const Failure& error);

void Refresh(Success success = {}, Failure error = {});
void LoadCatalog(Success success = {}, Failure error = {});
void GetUpgradeQuote(int32_t itemId, Success success, Failure error);

// --- Changes. They succeed once the new state is here.
bool HasPendingOperation();          // one is remembered: it must be asked again before any other
const std::string& PendingAction();  // "OpenChest"; empty for none
bool IsBusy();
void RetryPending(Success success, Failure error);

void StartChest(const std::string& chestId, Success success, Failure error);
void OpenChest(const std::string& chestId, Success success, Failure error);
// The most that the player has agreed to pay; below 0 any price.
void SpeedupChest(const std::string& chestId, Success success, Failure error, int32_t maxCashCost = -1);
void StartParallelChest(const std::string& chestId, int32_t maxCashCost, Success success, Failure error);
void UpgradeItem(int32_t itemId, int32_t expectedLevel, Success success, Failure error);
void BuyChest(const std::string& offer, Success success, Failure error);
void ClaimRoad(int32_t trophies, Success success, Failure error);
void ClaimMonthly(Success success, Failure error);
void SelectAppearance(int32_t itemId, int32_t level, Success success, Failure error);

}  // namespace economy::GachaService
