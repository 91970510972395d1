#include "server_client/services/AccountProfile.h"

#include <fmt/format.h>

#include "server_client/services/Answer.h"
#include "server_client/services/Friends.h"
#include "server_client/services/People.h"

namespace server_client::QuarnServer {

void AccountProfile::Get(std::string_view AccountId, Callback<const AccountProfile&> OnResult,
                         Callback<const std::string&> OnError) {
  Request("Profile.Get", {{"AccountId", AccountId}},
          Bind(waiting,
               [id = std::string(AccountId), OnResult, OnError](const ResponseClass& response) {
                 if (!OnResult) return;
                 if (!response.Success) return OnError(response.Error);
                 const Json* data = Find(response.result, "ProfileData");
                 if (!data || !data->is_object()) return OnError("Profile.Get returned no ProfileData.");
                 AccountProfile profile;
                 try {
                   profile = Pars(data->get_object());
                 } catch (const BadField& error) {
                   return OnError(fmt::format("Invalid Profile.Get response: {}", error.what()));
                 }
                 profile.Owner = BoolOf(Find(response.result, "Owner"));
                 People::Heard(id, Person(profile.Nickname, profile.Avatar));
                 if (Find(data->get_object(), "FriendState") && !Friends::IsFriend(id))
                   Friends::Heard(id, profile.FriendState);
                 if (profile.Owner) profile.FlexData = ProfileFlexData();
                 Hand(OnResult, profile);
               }),
          kShortPatience);
}

float AccountProfile::GetReource(std::string_view Name, float Alter) const {
  return static_cast<float>(NumberOf(Find(Resource, Name), Alter));
}

void AccountProfile::Report(std::string_view Reason, Callback<bool> OnSubmit) const {
  Request("Report.Account", {{"UniqueId", UniqueId}, {"Reason", Reason}}, AnyAnswer(OnSubmit));
}

AccountProfile AccountProfile::Pars(const JsonObject& jO) {
  AccountProfile profile;
  profile.Nickname = TextIn(jO, "Nickname");
  profile.Avatar = TextIn(jO, "Avatar");
  profile.UniqueId = TextIn(jO, "UniqueId");
  profile.IsOnline = NeedBool(jO, "IsOnline");
  profile.InGame = NeedBool(jO, "InGame");
  profile.FlexData = framework::FlexData::Parse(Find(jO, "FlexData"));
  profile.Resource = ObjectOrEmpty(jO, "Resource");
  profile.ClanInfo = ParseFilled<QuarnServer::ClanInfo>(jO, "ClanInfo");
  if (Find(jO, "FriendState"))
    profile.FriendState = static_cast<QuarnServer::FriendState>(NeedInt(jO, "FriendState"));
  return profile;
}

}  // namespace server_client::QuarnServer
