// Who brought whom into the game.
#pragma once

#include <optional>
#include <vector>

#include "platform/Json.h"
#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace server_client::QuarnServer {

struct MemberInvited {
  std::string Nickname;
  std::string AccountId;
  platform::DateTime DateTime;

  static MemberInvited Parse(const JsonObject& jObject);
};

namespace Invite {

struct SetInviteResult {
  bool Success = false;
  std::string Message;
};
struct GenerateInviteResponse {
  std::string link;
};

const std::vector<MemberInvited>& InvitedMembers();  // by this player
const std::optional<MemberInvited>& MyInviter();
Event<const MemberInvited&>& OnNewInvited();

void SetMyInviter(std::string_view InviterUniqueId, Callback<const SetInviteResult&> reuslt = {});
void GenerateInviteLink(Callback<const GenerateInviteResponse&> OnResult);

}  // namespace Invite
}  // namespace server_client::QuarnServer
