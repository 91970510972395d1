// Sends reports about players, messages and clans. `done` gets whether the server has accepted it.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/Callback.h"

namespace profile::ReportService {

void ReportAccount(const std::string& accountId, std::string_view reason, Callback<bool> done);
void ReportUniqueId(std::string_view uniqueId, std::string_view reason, Callback<bool> done);
// Reports the sender, with the message in the reason.
void ReportChatMessage(const std::string& senderAccountId, std::string_view messageBody,
                       std::string_view reason, Callback<bool> done);
void ReportClan(std::string_view clanId, std::string_view reason, Callback<bool> done);

std::string Clip(std::string_view text);  // cuts to the server's limit of 200 UTF-16 units

}  // namespace profile::ReportService
