#include "server_client/services/Invite.h"

#include "server_client/services/Answer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer {

MemberInvited MemberInvited::Parse(const JsonObject& jObject) {
  return {TextIn(jObject, "Nickname"), TextIn(jObject, "AccountId"), NeedDate(jObject, "DateTime")};
}

namespace Invite {
namespace {

struct State {
  std::vector<MemberInvited> invitedMembers;
  std::optional<MemberInvited> myInviter;
  Event<const MemberInvited&> onNewInvited;
};
Global<State> state;

}  // namespace

const std::vector<MemberInvited>& InvitedMembers() { return state->invitedMembers; }
const std::optional<MemberInvited>& MyInviter() { return state->myInviter; }
Event<const MemberInvited&>& OnNewInvited() { return state->onNewInvited; }

void SetMyInviter(std::string_view InviterUniqueId, Callback<const SetInviteResult&> reuslt) {
  Request(
      "SetMyInviter", {{"UniqueId", InviterUniqueId}}, Bind(waiting, [reuslt](const ResponseClass& response) {
        if (!reuslt) return;
        reuslt(
            {response.Success && NeedBool(response.result, "Success"), TextIn(response.result, "Message")});
      }));
}

void GenerateInviteLink(Callback<const GenerateInviteResponse&> OnResult) {
  Request("Invite.GenerateInviteLink", {}, Bind(waiting, [OnResult](const ResponseClass& response) {
            if (OnResult) OnResult({TextIn(ObjectOrEmpty(response.result, "data"), "link")});
          }));
}

}  // namespace Invite
}  // namespace QuarnServer

void AddInvites(Registry& registry) {
  using namespace QuarnServer;
  using QuarnServer::Invite::state;
  registry.OnOtherAccount([] { state->myInviter.reset(); });
  OnOptionalContent(registry, ContentStep::Invites, [](const JsonObject& content) {
    state->invitedMembers.clear();
    if (Find(content, "InvitedMemebers"))
      state->invitedMembers = ParseReadable<MemberInvited>(NeedArray(content, "InvitedMemebers"));
    if (Find(content, "Inviter")) state->myInviter = MemberInvited::Parse(NeedObject(content, "Inviter"));
  });
  registry.OnPush("Invite", [](const JsonObject& message) {
    std::string type = TextIn(message, "subType");
    if (type == "OnInvitedUser") {
      MemberInvited member = MemberInvited::Parse(NeedObject(message, "Data"));
      state->invitedMembers.push_back(member);
      state->onNewInvited(member);
    } else if (type == "OnSetInviter") {
      state->myInviter = MemberInvited::Parse(NeedObject(message, "Data"));
    }
  });
}

}  // namespace server_client
