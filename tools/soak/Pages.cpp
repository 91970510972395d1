/*
 * Lists the app's pages as data: for each a name and the steps that lead to it and, where it
 * matters, the access it needs and something to do beforehand. A longer path repeats the shorter
 * one it builds on: "friends" has SocialTab and FriendsTab, and "requests" adds RequestsTabButton
 * to them.
 */
#include "tools/soak/Encounters.h"

namespace soak {

using enum dev_server::Access;

// The steps of "clan", "clan as its admin" and "clan that was asked" are the same and only the
// access tells them apart, so these rows are no repetitions. Both rows at the table rely on
// Stage::SitDown, and "table" itself has no steps at all.
const std::vector<Page>& Pages() {
  // Built at the first call and kept until the program ends, so references to its pages stay
  // valid.
  static const std::vector<Page> pages = {
      // --- At home
      {"home", {}},
      {"daily reward", {"OpenDailyReward"}},
      {"golden path", {"OpenZiviveRaru"}},
      {"golden pass", {"OpenZiviveRaru", "BuyPass"}},
      {"boards", {"OpenLeaderboard"}},
      {"booster", {"OpenBooster"}},
      {"gifts", {"OpenGiftInbox"}},
      {"free competition", {"OpenFreeCompetition"}},
      {"chest", {"ChestSlot1"}},
      {"tables", {"Play"}},
      {"gathering", {"Dorhami"}},
      {"private table", {"PrivateTable"}},
      {"friendly room", {"PrivateTable", "CreateRoom"}},
      {"letters", {"Inbox"}},
      {"a letter", {"Inbox", "Messages/Message"}},
      {"settings", {"Settings"}},
      {"own profile", {"Player"}},
      {"own portrait", {"Player", "Avatar"}},
      {"shop", {"ShopTab"}},
      {"cosmetics", {"CosmeticsTab"}},
      // --- People
      {"talk of all", {"SocialTab", "GlobalTab"}},
      {"friends", {"SocialTab", "FriendsTab"}},
      {"requests", {"SocialTab", "FriendsTab", "RequestsTabButton"}},
      {"search", {"SocialTab", "FriendsTab", "SearchTabButton"}},
      {"private talk", {"SocialTab", "FriendsTab", "@roya>Chat"}},
      {"a friend's profile", {"?kaveh"}},
      {"profile of who asks", {"?shadi"}},
      {"profile of who was asked", {"?arman"}},
      {"voice rooms", {"SocialTab", "OpenVoice"}},
      {"voice room", {"SocialTab", "OpenVoice", "Join"}},
      {"a friend's private table", {"#table"}},
      // --- The clan
      {"clan chat", {"ClanTab", "ChatTab"}, User},
      {"clan", {"ClanTab", "ChatTab", "ClanBanner"}, User},
      {"clan as its admin", {"ClanTab", "ChatTab", "ClanBanner"}, Admin},
      {"clan member", {"ClanTab", "ChatTab", "ClanBanner", "@kaveh"}, Admin},
      {"clan requests", {"ClanTab", "ChatTab", "ClanBanner", "Requests"}, Owner},
      {"clan blacklist", {"ClanTab", "ChatTab", "ClanBanner", "Blacklist"}, Admin},
      {"clan that was asked", {"ClanTab", "ChatTab", "ClanBanner"}, Pending},
      {"clan settings", {"ClanTab", "ChatTab", "ClanBanner", "ClanSettingsTab"}, Owner},
      {"other clans", {"ClanTab", "ExploreTab"}},
      {"another clan", {"ClanTab", "ExploreTab", "حاکمان"}},
      {"founding a clan", {"ClanTab", "CreateTab"}, Exit},
      // --- A match with friends
      {"table", {}, kAnyAccess, &Stage::SitDown},
      {"a friend's profile at the table", {"?roya"}, kAnyAccess, &Stage::SitDown},
  };
  return pages;
}

}  // namespace soak
