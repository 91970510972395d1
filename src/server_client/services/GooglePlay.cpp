#include "server_client/services/GooglePlay.h"

#include "platform/Log.h"
#include "server_client/services/Answer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::GooglePlay {
namespace {

struct State {
  bool isConnect = false;
  std::string email, userId;
};
Global<State> state;

}  // namespace

bool IsConnect() { return state->isConnect; }
const std::string& CurrentEmail() { return state->email; }
const std::string& CurrentUserId() { return state->userId; }

void SignIn(std::string_view Email, std::string_view UserId, Callback<const Result&> onResponse) {
  Request("GooglePlay.SignIn", {{"Email", Email}, {"UserId", UserId}},
          Bind(state, [link = State{true, std::string(Email), std::string(UserId)},
                       onResponse](const ResponseClass& response) {
            Result result{response.Success && NeedBool(response.result, "Success")};
            if (result.Success)
              *state = link;
            else if (response.Success)  // a lost answer is no refusal
              state->isConnect = false;
            onResponse(result);
          }));
}

void SignOut(Callback<const Result&> onResponse) {
  Request("GooglePlay.SignOut", {{"Language", LanguageName(language())}},
          Bind(state, [onResponse](const ResponseClass& response) {
            Result result{response.Success && NeedBool(response.result, "Success")};
            if (result.Success) *state = {};
            onResponse(result);
          }));
}

void FindAccount(std::string_view Email, std::string_view UserId, Callback<const AccountInfo&> onResponse) {
  Request("GooglePlay.FindAccount", {{"Email", Email}, {"UserId", UserId}}, Answer(std::move(onResponse)));
}

AccountInfo AccountInfo::Parse(const JsonObject& jObject) {
  AccountInfo account;
  account.Exist = NeedBool(jObject, "Exist");
  if (!account.Exist) return account;
  const JsonObject& profile = NeedObject(jObject, "ProfileData");
  account.LoginToken = TextIn(jObject, "LoginToken");
  account.Profile = AccountProfile::Pars(profile);
  account.Profile.Owner = BoolOf(Find(profile, "Owner"));
  return account;
}

void AccountInfo::Login() const {
  if (!Exist) return Log::Error("Account not exist !");
  SetLoginToken(LoginToken);
  Disconnect(false);
}

}  // namespace QuarnServer::GooglePlay

void AddGooglePlay(Registry& registry) {
  using QuarnServer::GooglePlay::state;
  registry.OnContent(ContentStep::GooglePlay, [](const JsonObject& content) {
    const JsonObject& link = NeedObject(content, "GooglePlay");
    *state = {};
    if (NeedBool(link, "Exist")) *state = {true, TextIn(link, "Email"), TextIn(link, "UserId")};
  });
}

}  // namespace server_client
