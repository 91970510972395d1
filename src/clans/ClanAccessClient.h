// Client of the server's entity "ClanAccess": whether clans are open to the player, the price of creating
// one, creating it, and claiming golden-pass gifts. Keeps the last answers for the account that is logged in.
#pragma once

#include "clans/ClanRecords.h"
#include "platform/time/Task.h"
#include "server_client/core/Entity.h"

namespace clans::ClanAccessClient {

bool Allowed();
const std::string& Message();  // why not, for the player
int32_t CreateCostCoin();
int32_t GoldenPassClanGiftCoin();  // what a gift pays if the server names no sum

// From the answer to the last Create: the server's code, and the balances that it named.
const std::string& LastCreateCode();
std::optional<int32_t> LastCreateCoinBalance();
std::optional<int32_t> LastCreateCashBalance();
void ForgetLastCreate();

void Reset();  // forgets the answers, when another account has logged in
Task<> Refresh(Cancellation stop = {});
void TakeStatus(const JsonObject& answer);  // the server's answer to Refresh
Task<ClanResult<bool>> Create(ClanCommand command, Cancellation stop);

// Gives the coins received. Fails at once while the same gift is being claimed already.
Task<ClanResult<int32_t>> ClaimGoldenPassGift(std::string giftId, Cancellation stop = {});
bool IsGiftClaimed(std::string_view giftId);
bool IsGiftExpired(std::string_view giftId);
bool IsGiftClaiming(std::string_view giftId);

std::string ErrorText(std::string_view code);
// Calls any procedure of the entity. When `stop` is cancelled, the result is a failure.
Task<ClanResult<JsonObject>> Call(std::string method, Cancellation stop, Arguments arguments = {});

}  // namespace clans::ClanAccessClient
