// Complaints. `OnSuccess` means that the server has taken one, not what becomes of it.
#pragma once

#include <string_view>

#include "platform/objects/Callback.h"

namespace server_client::QuarnServer::Report {

void AccountReport(std::string_view AccountId, std::string_view Reason, Callback<bool> OnSuccess = {});
void ClanReport(std::string_view ClanId, std::string_view Reason, Callback<bool> OnSuccess = {});
void GameSessionReport(std::string_view SessionId, std::string_view Reason, Callback<bool> OnSuccess = {});

}  // namespace server_client::QuarnServer::Report
