#include "dev_server/Control.h"
#include "dev_server/DataTrees.h"
#include "dev_server/services/Clans.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Services.h"
#include "platform/net/NetThread.h"
#include "platform/objects/Frame.h"
#include "platform/ui/Headless.h"
#include "tools/soak/Encounters.h"

namespace soak {

using namespace dev_server;

namespace {

JsonObject About(const Neighbour& who) { return {{"AccountId", who.id}}; }
JsonObject Target(const Neighbour& who) { return {{"TargetAccountId", who.id}}; }
JsonObject Access(const Neighbour& who, int access) {
  return {{"TargetAccountId", who.id}, {"Access", access}};
}
JsonObject Settings(const char* name, int type, int emblem) {
  return {{"Name", name},
          {"ClanType", type},
          {"AvatarFlexData", JsonObject{{"DoviEmblemIndex", emblem}}},
          {"ProfileFlexData", JsonObject{{"Description", "هر شب ساعت ده"}}}};
}
void Name(Neighbour& who, const char* name) { who.Ask("Profile.ChangeNickname", {{"NewNickname", name}}); }
void Face(Neighbour& who, const char* portrait) {
  who.Ask("Profile.ChangeAvatar",
          {{"NewAvatar", WriteJson(JsonObject{{"Appearance", JsonObject{{"Selected", portrait}}}})}});
}
void Write(Neighbour& who, const std::string& room, const char* text) {
  who.Ask("ChatRoom.Join", {{"RoomId", room}});
  who.Ask("ChatRoom.SendMessage", {{"RoomId", room}, {"Type", "normal"}, {"Body", text}});
}
std::string Between(const Neighbour& a, const Neighbour& b) {
  auto [first, second] = std::minmax(a.id, b.id);
  return "pv_" + first + "_" + second;
}
void SayToClan(Neighbour& who, const char* text) {
  who.Say({{"type", "Clan"},
           {"Data",
            JsonObject{{"Type", "NewMessage"}, {"Data", JsonObject{{"Type", "text"}, {"Message", text}}}}}});
}
void Tell(Stage& stage, const std::string& order) { Control(stage.server).Run(order); }

int SeatOf(const Neighbour& who) {
  Account& account = *who.server.world.accounts.Edit(who.id);
  Match& match = *who.server.Get<Matches>().Of(account);
  return static_cast<int>(match.MemberOf(account) - match.members.data());
}

// The clock goes on while the page lies open.
void Until(Stage& stage, const char* moment) {
  double wait = (DateTime::Parse(moment).value() - stage.server.Utc()).Seconds();
  stage.Live(wait + 1);
}

}  // namespace

const std::vector<Event>& Events() {
  static const std::vector<Event> events = {
      {"nothing", [](Stage&) {}},

      // --- Friends
      {"a friend goes", [](Stage& s) { s.roya.Leave(); }},
      {"a friend has another name", [](Stage& s) { Name(s.roya, "رؤیای شب"); }},
      {"a friend has another face", [](Stage& s) { Face(s.kaveh, "Avatar11"); }},
      {"a friend sits down at a table",
       [](Stage& s) {
         s.kaveh.Ask("Match.Make", {{"MatchName", "main"}, {"flexData", {{"ModeName", "Table_4"}}}});
       }},
      {"a friend ends the friendship", [](Stage& s) { s.kaveh.Ask("Friends.RemoveFriend", About(s.me)); }},
      {"somebody wants to be a friend",
       [](Stage& s) { s.sepehr.Ask("Friends.SendFriendRequest", About(s.me)); }},
      {"a request is withdrawn", [](Stage& s) { s.shadi.Ask("Friends.CancellFriendRequest", About(s.me)); }},
      {"a request is accepted", [](Stage& s) { s.arman.Ask("Friends.AcceptFriendRequest", About(s.me)); }},
      {"a request is refused", [](Stage& s) { s.arman.Ask("Friends.RejectFriendRequest", About(s.me)); }},
      {"who was asked asks back", [](Stage& s) { s.arman.Ask("Friends.SendFriendRequest", About(s.me)); }},
      {"a friend writes", [](Stage& s) { Write(s.roya, Between(s.roya, s.me), "کجایی؟"); }},
      {"somebody writes to all", [](Stage& s) { Write(s.sepehr, "global_chat", "سلام به همه"); }},
      {"a friend sends coins",
       [](Stage& s) {
         s.kaveh.Call("Manager>Donation>SendCoin",
                      JsonObject{{"TargetAccountId", s.me.id}, {"PackageId", 2}});
       }},
      {"a friend sends a letter",
       [](Stage& s) {
         s.kaveh.Ask("Inbox.Send", {{"accountId", s.me.id}, {"subject", "امشب"}, {"body", "بازی کنیم؟"}});
       }},
      {"a friend invites to a match",
       [](Stage& s) {
         s.roya.Ask("Friends.CreateGameRequest",
                    {{"MatchName", "match_zodar"}, {"Targets", JsonArray{Json(s.me.id)}}});
       }},

      // --- The clan
      {"the player is thrown out of the clan",
       [](Stage& s) { s.roya.Ask("Clan.RemoveMember", Target(s.me)); }, User},
      {"the player is shut out of the clan",
       [](Stage& s) { s.roya.Ask("Clan.AddToBlocklist", Target(s.me)); }, User},
      {"the player becomes an admin",
       [](Stage& s) { s.roya.Ask("Clan.ChangeMemberAccess", Access(s.me, Admin)); }, User},
      {"the player becomes the owner",
       [](Stage& s) { s.roya.Ask("Clan.ChangeMemberAccess", Access(s.me, Owner)); }, User},
      {"the player is no admin any more",
       [](Stage& s) { s.roya.Ask("Clan.ChangeMemberAccess", Access(s.me, User)); }, Admin},
      {"the clan lets the player in",
       [](Stage& s) { s.roya.Ask("Clan.ChangeMemberAccess", Access(s.me, User)); }, Pending},
      {"the clan refuses the player", [](Stage& s) { s.roya.Ask("Clan.RemoveMember", Target(s.me)); },
       Pending},
      {"a member leaves the clan", [](Stage& s) { s.kaveh.Ask("Clan.Leave"); }},
      {"the owner leaves the clan", [](Stage& s) { s.roya.Ask("Clan.Leave"); }, User},
      {"a member is thrown out", [](Stage& s) { s.roya.Ask("Clan.RemoveMember", Target(s.kaveh)); }},
      {"a member is shut out", [](Stage& s) { s.roya.Ask("Clan.AddToBlocklist", Target(s.kaveh)); }},
      {"somebody is forgiven", [](Stage& s) { s.roya.Ask("Clan.RemoveFromBlocklist", Target(s.arman)); }},
      {"a member is promoted",
       [](Stage& s) { s.roya.Ask("Clan.ChangeMemberAccess", Access(s.kaveh, Admin)); }, User},
      {"somebody asks to join the clan",
       [](Stage& s) {
         s.sepehr.Ask("Clan.Join", {{"ClanId", "clan-company"}});
       },
       Owner},
      {"who wanted to join withdraws", [](Stage& s) { s.taraneh.Ask("Clan.Leave"); }, Owner},
      {"another lets a newcomer in",
       [](Stage& s) { s.roya.Ask("Clan.ChangeMemberAccess", Access(s.taraneh, User)); }, Owner},
      {"the clan has another name and emblem",
       [](Stage& s) { s.roya.Ask("Clan.ChangeSetting", Settings("یوزهای دماوند", 0, 3)); }},
      {"somebody writes to the clan", [](Stage& s) { SayToClan(s.kaveh, "من آمدم"); }},
      {"a clan's message is removed",
       [](Stage& s) {
         s.roya.Ask("Clan.RemoveMessage", {{"Id", s.Clan()->messages.front().id}});
       }},
      {"a member buys the pass for all",
       [](Stage& s) { s.server.Get<Clans>().ShareGift(s.kaveh.Account()); }},
      {"a member looks for players",
       [](Stage& s) {
         s.kaveh.Ask("Clan.CreateMatchRequest",
                     {{"MatchName", "main"}, {"MatchInputFlexData", {{"ModeName", "Table_4"}}}});
       }},

      // --- Rooms
      {"a friend opens a voice room", [](Stage& s) { s.OpenVoice(s.roya); }},
      {"who opened the voice room leaves it",
       [](Stage& s) {
         s.kaveh.Call("GameSetup>LiveKit>LeaveVoiceRoom", Json(s.voiceRoom));
         s.Live(21);  // so long it waits for others
       }},
      {"somebody comes into the voice room",
       [](Stage& s) { s.sepehr.Call("GameSetup>LiveKit>JoinVoiceRoom", Json(s.voiceRoom)); }},
      {"a friend closes the private table",
       [](Stage& s) { s.roya.Call("Manager>FriendlyMatch>DestroyRoom", Json(s.tableCode)); }},
      {"a friend goes from the private table", [](Stage& s) { s.roya.Leave(); }},

      // --- At the table
      {"somebody talks at the table",
       [](Stage& s) {
         s.kaveh.CallTable("Net_SendQuickChat", {SeatOf(s.kaveh), 1});
       },
       kAnyAccess, nullptr, 0, false, true},
      {"somebody throws a tomato",
       [](Stage& s) {
         s.sepehr.Call("Manager>ThrowableManager>ThrowItemRequest", JsonObject{{"ItemId", "tomato"}});
         s.sepehr.CallTable("Net_ThrowItem", {SeatOf(s.sepehr), SeatOf(s.me), "tomato"});
       },
       kAnyAccess, nullptr, 0, false, true},
      {"somebody gives the match up",
       [](Stage& s) {
         Match& match = *s.server.Get<Matches>().Of(s.kaveh.Account());
         match.GiveUp(*match.MemberOf(s.kaveh.Account()));
       },
       kAnyAccess, nullptr, 0, false, true},
      {"everybody leaves the table", [](Stage& s) { s.roya.Leave(), s.kaveh.Leave(), s.sepehr.Leave(); },
       kAnyAccess, nullptr, 0, false, true},

      // --- The player's own account, from elsewhere
      {"coins and notes arrive",
       [](Stage& s) {
         s.server.Get<DataTrees>().Earn(s.Me(), {7'000, 70});
       }},
      {"coins are taken back",
       [](Stage& s) {
         s.server.Get<DataTrees>().Pay(s.Me(), {28'000, 800});
       }},
      {"the player rises by levels",
       [](Stage& s) { s.server.Get<DataTrees>().AddProgress(s.Me(), 9'000, 777); }},
      {"won hands are counted", [](Stage& s) { CountWonHands(s.server, s.Me(), 7); }},
      {"a booster begins", [](Stage& s) { GrantBooster(s.server, s.Me(), "booster_gold"); }},
      {"the pass was bought elsewhere", [](Stage& s) { GrantGoldenPass(s.server, s.Me()); }},
      {"the link breaks for a moment",
       [](Stage& s) {
         Tell(s, "cut " + s.me.id);
         s.Return();
       }},
      {"another device opens the account", [](Stage& s) { s.me.Come(); }, kAnyAccess, nullptr, 0, true},
      {"the player takes the account back from another device",
       [](Stage& s) {
         s.me.Come();
         s.Live(3);
         Headless::Tap("TakeBack");
         s.Return();
       }},
      {"the account is limited",
       [](Stage& s) {
         Tell(s, "ban " + s.me.id + " 3D");
         Tell(s, "end " + s.me.id);
       },
       kAnyAccess, nullptr, 0, true},
      {"the server is being updated",
       [](Stage& s) {
         Tell(s, "maintenance 600");
         Tell(s, "end " + s.me.id);
       },
       kAnyAccess, nullptr, 0, true},

      // --- Time. The boards' days and the seasons end at 19:30, presents and quotas at midnight.
      {"a day ends", [](Stage& s) { Until(s, "2027-05-12T19:30:00Z"); }, kAnyAccess, "2027-05-12T19:29:20Z"},
      {"midnight", [](Stage& s) { Until(s, "2027-05-13T00:00:00Z"); }, kAnyAccess, "2027-05-12T23:59:20Z"},
      {"a week ends", [](Stage& s) { Until(s, "2027-05-14T19:30:00Z"); }, kAnyAccess, "2027-05-14T19:29:20Z"},
      {"a season ends", [](Stage& s) { Until(s, "2027-05-21T19:30:00Z"); }, kAnyAccess,
       "2027-05-21T19:29:20Z"},
      {"a month ends", [](Stage& s) { Until(s, "2027-06-01T00:00:00Z"); }, kAnyAccess,
       "2027-05-31T23:59:20Z"},
      {"the phone sleeps for a night", [](Stage& s) { s.Sleep(9 * 3600); }},
      {"the phone sleeps for five weeks", [](Stage& s) { s.Sleep(35 * 86400); }},
      {"the device's clock is a day ahead", [](Stage& s) { s.deviceError = 0; }, kAnyAccess, nullptr, 86400},
      {"the device's clock is a day behind", [](Stage& s) { s.deviceError = 0; }, kAnyAccess, nullptr,
       -86400},
  };
  return events;
}

const std::vector<Encounter>& Encounters() {
  static const std::vector<Encounter> all = [] {
    std::vector<Encounter> encounters;
    for (auto& page : Pages())
      for (auto& event : Events())
        if ((page.access == kAnyAccess || event.access == kAnyAccess || page.access == event.access) &&
            (page.before || !event.isAtTable))
          encounters.push_back({page, event});
    return encounters;
  }();
  return all;
}

}  // namespace soak
