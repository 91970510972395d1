#include "profile/ReportService.h"

#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/AccountProfile.h"

namespace profile::ReportService {
namespace {

constexpr size_t kLongest = 200;

Global<char> waiting;  // owns what waits for an answer

void Send(const char* method, JsonObject input, Callback<bool> done) {
  if (!QuarnServer::IsOnline()) return done(false);
  QuarnServer::Request(
      method, std::move(input), Bind(waiting, [method, done](const QuarnServer::ResponseClass& response) {
        const Json* success = Find(response.result, "Success");
        bool refused = !response.Success || (success && success->is_bool() && !success->get_bool());
        if (refused)
          Log::Warning(std::string("[Report] ") + method + " failed: " + WriteJson(response.result));
        done(!refused);
      }));
}

}  // namespace

void ReportAccount(const std::string& accountId, std::string_view reason, Callback<bool> done) {
  if (accountId.empty() || !QuarnServer::IsOnline()) return done(false);
  QuarnServer::AccountProfile::Get(
      accountId,
      Bind(waiting,
           [reason = std::string(reason), done](const QuarnServer::AccountProfile& profile) {
             ReportUniqueId(profile.UniqueId, reason, done);
           }),
      Bind(waiting, [done](const std::string& error) {
        Log::Warning("[Report] Profile lookup failed: " + error);
        done(false);
      }));
}

void ReportUniqueId(std::string_view uniqueId, std::string_view reason, Callback<bool> done) {
  if (uniqueId.empty()) return done(false);
  Send("Report.Account", {{"UniqueId", uniqueId}, {"Reason", Clip(reason)}}, std::move(done));
}

void ReportChatMessage(const std::string& senderAccountId, std::string_view messageBody,
                       std::string_view reason, Callback<bool> done) {
  std::string text = "[چت] " + std::string(reason);
  if (!IsBlank(messageBody)) text += " | پیام: " + std::string(Trim(messageBody));
  ReportAccount(senderAccountId, Clip(text), std::move(done));
}

void ReportClan(std::string_view clanId, std::string_view reason, Callback<bool> done) {
  if (clanId.empty()) return done(false);
  Send("Report.Clan", {{"ClanId", clanId}, {"Reason", Clip(reason)}}, std::move(done));
}

std::string Clip(std::string_view text) { return std::string(Utf16Prefix(Trim(text), kLongest)); }

}  // namespace profile::ReportService
