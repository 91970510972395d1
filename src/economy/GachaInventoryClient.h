// Direct calls to the entity of GachaService, without request ids, deadlines or repetition. This game doesn't
// use them; they serve others built on the same server.
#pragma once

#include "economy/GachaService.h"

namespace economy::GachaInventoryClient {

using GachaService::Failure;
using GachaService::Success;

void GetInventory(Success success, Failure error);
void GetUpgradeQuote(int32_t itemId, Success success, Failure error);
void UpgradeItem(int32_t itemId, int32_t expectedLevel, Success success, Failure error);

}  // namespace economy::GachaInventoryClient
