// Plain calls to the same entity as GachaService, without its care for lost answers.
#pragma once

#include "economy/GachaService.h"

namespace economy::GachaInventoryClient {

using GachaService::Failure;
using GachaService::Success;

void GetInventory(Success success, Failure error);
void GetUpgradeQuote(int32_t itemId, Success success, Failure error);
void UpgradeItem(int32_t itemId, int32_t expectedLevel, Success success, Failure error);

}  // namespace economy::GachaInventoryClient
