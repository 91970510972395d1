// The server's "ClanAccess": whether the player may use clans at all, what founding one costs, and the gifts
// that members share after buying the golden pass. Its last answers stand here, for one account at a time.
#pragma once

#include "clans/ClanRecords.h"
#include "platform/time/Task.h"
#include "server_client/core/Entity.h"

namespace clans::ClanAccessClient {

bool Allowed();
const std::string& Message();  // why not, for the player
int32_t CreateCostCoin();

// Of the last wish to found a clan: the server's code, and the balances that it named.
const std::string& LastCreateCode();
std::optional<int32_t> LastCreateCoinBalance();
std::optional<int32_t> LastCreateCashBalance();
void ForgetLastCreate();

void Reset();  // for whoever is logged in now
Task<> Refresh(Cancellation stop = {});
void TakeStatus(const JsonObject& answer);  // what Refresh was answered
Task<ClanResult<bool>> Create(ClanCommand command, Cancellation stop);

// The coins that came. A gift is claimed once at a time.
Task<ClanResult<int32_t>> ClaimGoldenPassGift(std::string giftId, Cancellation stop = {});
bool IsGiftClaimed(std::string_view giftId);
bool IsGiftExpired(std::string_view giftId);
bool IsGiftClaiming(std::string_view giftId);

std::string ErrorText(std::string_view code);
// Any procedure of the entity. It never ends as cancelled: whoever stops it gets a failure.
Task<ClanResult<JsonObject>> Call(std::string method, Cancellation stop, Arguments arguments = {});

}  // namespace clans::ClanAccessClient
