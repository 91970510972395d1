// The clan of this player: its members, its chat, and the tree of data that all members share.
//
//   Listen(QuarnServer::Clan::OnAddMessage(), [this](const QuarnServer::Clan::MessageRef& message) { ... });
//   QuarnServer::Clan::SendClanMessage("text", "سلام", data);
//
// Everything here is as the server last told it; a message sent joins the list when it comes back.
#pragma once

#include "server_client/services/ClanMessages.h"

namespace server_client::QuarnServer {

enum class ClanType : int32_t { Public, Private, Closed };

namespace Clan {

// Where the player is in no clan, the rest holds what the last one left.
bool Exist();
const std::string& Name();
const std::string& ClanId();
const std::string& UniqueId();  // the tag
QuarnServer::ClanType ClanType();
DateTime BanTime();
DateTime CreateDateTime();
double MinClanResourceValue();
double TotalResourceValue();
FlexData AvatarFlexData();   // the emblem: "DoviEmblemIndex"
FlexData ProfileFlexData();  // "Description"
// The common tree. Changes are sent at the end of the frame, all as one.
FlexData ClientFlexData();

const std::vector<MemberRef>& Members();
std::vector<MessageRef>& Messages();  // oldest first
MemberRef OwnerMemeber();             // this device's player; none without a clan

Event<>& OnSetClan();  // a clan is here, with new lists and trees
Event<>& OnUnsetClan();
Event<>& OnChangeClanInfo();
Event<>& OnChangeBanTime();
Event<const MemberRef&>& OnAddUser();
Event<const MemberRef&>& OnUpdateUser();
Event<const MemberRef&>& OnRemovedUser();  // none for one that wasn't listed
Event<const MessageRef&>& OnAddMessage();
Event<const MessageRef&>& OnEditMessage();
Event<const std::string&, const std::string&>& OnIsTyping();  // account id, nickname

void SendClanMessage(std::string_view Message);
void SendClanMessage(std::string_view Type, std::string_view Message, const FlexData& data = {});
void SendIsTyping();

// Messages that were fetched one by one. They hear of changes like listed ones.
std::vector<MessageRef>& CachedMessages();

}  // namespace Clan
}  // namespace server_client::QuarnServer
