// Who brought whom into the game.
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr size_t kMostShown = 100;  // the last ones

JsonObject Describe(Server& server, const Invited& invited) {
  const Account* account = server.world.FindAccount(invited.accountId);
  return {{"Nickname", account ? account->nickname : ""},
          {"AccountId", invited.accountId},
          {"DateTime", invited.at.Iso()}};
}

}  // namespace

const Service service([](Server& server) {
  server.OnRequest("SetMyInviter", [&](Account& me, const JsonObject& input) -> JsonObject {
    const Account* known = server.world.FindByUniqueId(Text(input, "UniqueId"));
    Account* inviter = known ? server.world.accounts.Edit(known->id) : nullptr;
    if (!inviter || inviter == &me) return {{"Success", false}, {"Message", "NotFoundAccount"}};
    if (!me.inviter.accountId.empty()) return {{"Success", false}, {"Message", "AlreadySet"}};
    me.inviter = {inviter->id, server.Utc()};
    inviter->invited.push_back({me.id, server.Utc()});
    if (inviter->invited.size() > kMostShown) inviter->invited.erase(inviter->invited.begin());
    auto push = [&](const Account& to, const char* type, const Invited& about) {
      server.Tell(to.id, {{"type", "Invite"}, {"subType", type}, {"Data", Describe(server, about)}});
    };
    push(me, "OnSetInviter", me.inviter);
    push(*inviter, "OnInvitedUser", inviter->invited.back());
    return {{"Success", true}, {"Message", ""}};
  });

  server.OnRequest("Invite.GenerateInviteLink", [&](Account& me, const JsonObject&) -> JsonObject {
    return {{"data", JsonObject{{"link", "https://example.com/invite/" + me.uniqueId}}}};
  });

  server.OnContent([&](Account& me, JsonObject& content) {
    JsonArray invited;
    for (auto& one : me.invited) invited.push_back(Describe(server, one));
    content["InvitedMemebers"] = std::move(invited);
    if (!me.inviter.accountId.empty()) content["Inviter"] = Describe(server, me.inviter);
  });
});

}  // namespace dev_server
