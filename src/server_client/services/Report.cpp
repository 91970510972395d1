#include "server_client/services/Report.h"

#include "server_client/services/Answer.h"

namespace server_client::QuarnServer::Report {

void AccountReport(std::string_view AccountId, std::string_view Reason, Callback<bool> OnSuccess) {
  Request("Report.AccountReport", {{"AccountId", AccountId}, {"Reason", Reason}},
          AnyAnswer(std::move(OnSuccess)));
}
void ClanReport(std::string_view ClanId, std::string_view Reason, Callback<bool> OnSuccess) {
  Request("Report.ClanReport", {{"ClanId", ClanId}, {"Reason", Reason}}, AnyAnswer(std::move(OnSuccess)));
}
void GameSessionReport(std::string_view SessionId, std::string_view Reason, Callback<bool> OnSuccess) {
  Request("Report.GameSessionReport", {{"SessionId", SessionId}, {"Reason", Reason}},
          AnyAnswer(std::move(OnSuccess)));
}

}  // namespace server_client::QuarnServer::Report
