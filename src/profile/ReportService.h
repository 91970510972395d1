// Complaints about players, what they wrote, and clans. `done` hears whether the server has taken it; never
// when the link is lost before the answer.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/Callback.h"

namespace profile::ReportService {

void ReportAccount(const std::string& accountId, std::string_view reason, Callback<bool> done);
void ReportUniqueId(std::string_view uniqueId, std::string_view reason, Callback<bool> done);
// Reports the sender, and quotes the message.
void ReportChatMessage(const std::string& senderAccountId, std::string_view messageBody,
                       std::string_view reason, Callback<bool> done);
void ReportClan(std::string_view clanId, std::string_view reason, Callback<bool> done);

std::string Clip(std::string_view text);  // what the server takes: 200 UTF-16 units

}  // namespace profile::ReportService
