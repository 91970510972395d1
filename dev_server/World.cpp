#include "dev_server/World.h"

#include <random>

#include "platform/text/Utf.h"

namespace dev_server {
namespace {

// One of those who are always there.
void AddResident(World& world, const JsonObject& person, DateTime now) {
  Account& account = world.accounts[Text(person, "AccountId")];
  int64_t xp = Int(person, "XP");
  account.id = Text(person, "AccountId");
  account.uniqueId = Text(person, "UniqueId");
  account.nickname = Text(person, "Nickname");
  account.avatar = World::AvatarOf(person);
  account.created = now - TimeSpan::FromSeconds(86400.0 * static_cast<double>(20 + xp / 20));
  account.resident = true;
  account.residentOnline = BoolOf(Find(person, "IsOnline"));
  account.profile = JsonObject{{"Progress", JsonObject{{"XP", xp}, {"Trophy", Int(person, "Trophy")}}},
                               {"Stats", JsonObject{{"TotalGames", xp / 50}, {"TotalWins", xp / 90}}},
                               {"ZiviveRaru", JsonObject{{"IsPremium", Int(person, "IsPremium")}}},
                               {"Badges", Part(person, "Badges")},
                               {"SocialMedia", Part(person, "SocialMedia")}};
  for (auto name : {"Trophy", "WeeklyWins"}) account.resources[name].value = NumberOf(Find(person, name));
}

// A line of talk that somebody wrote some minutes ago.
ChatMessage Said(World& world, const Json& line, DateTime now) {
  return {world.NewId("chat"), "normal", TextOf(Find(line, "body")), TextOf(Find(line, "from")),
          now - TimeSpan::FromSeconds(60 * NumberOf(Find(line, "minutesAgo")))};
}

// The first member owns it, the second is its admin.
Clan ReadClan(World& world, const JsonObject& record, DateTime now) {
  Clan clan;
  clan.id = Text(record, "ClanId");
  clan.uniqueId = Text(record, "UniqueId");
  clan.name = Text(record, "Name");
  clan.type = static_cast<int>(Int(record, "ClanType"));
  clan.minScore = NumberOf(Find(record, "MinTrophy"));
  clan.created = DateTime::Parse(Text(record, "Created")).value_or(now);
  clan.avatar = JsonObject{{"DoviEmblemIndex", Int(record, "Emblem")}};
  clan.profile = JsonObject{{"Description", Text(record, "Description")}};
  clan.client = JsonObject{{"GoldenPassGifts", JsonObject{{"Items", ""}}}};
  for (const Json& id : List(record, "Members"))
    if (Account* member = world.accounts.Edit(TextOf(&id))) {
      clan.members.push_back({member->id, std::min(static_cast<int>(clan.members.size()), +User)});
      member->clanId = clan.id;
    }
  for (const Json& line : List(record, "Messages")) {
    ChatMessage said = Said(world, line, now);
    const Account* from = world.FindAccount(said.from);
    clan.messages.push_back({"clan-message-" + said.id,
                             "Chat",
                             said.from,
                             from ? from->nickname : "",
                             "text",
                             said.body,
                             {},
                             {},
                             said.sent});
  }
  return clan;
}

}  // namespace

std::string World::NewId(const std::string& kind) { return kind + "-" + std::to_string(++lastId); }

std::string World::NewCode(size_t length) {
  static constexpr std::string_view kLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";  // none that look alike
  std::random_device random;
  std::string code;
  while (code.size() < length) code += kLetters[random() % kLetters.size()];
  return code;
}

const Account* World::FindByUniqueId(std::string_view uniqueId) const {
  for (auto& [id, account] : accounts)
    if (EqualIgnoringAsciiCase(account.uniqueId, uniqueId)) return &account;
  return nullptr;
}

Account* World::FindByToken(std::string_view token) {
  if (token.empty()) return nullptr;
  for (auto& [id, account] : accounts)
    if (account.token == token) return &Edit(account);
  return nullptr;
}

std::string World::AvatarOf(const JsonObject& person) {
  int64_t xp = Int(person, "XP");
  return WriteJson(JsonObject{
      {"Appearance", JsonObject{{"Selected", Text(person, "Portrait")}}},
      {"Stats",
       JsonObject{
           {"Trophy", Int(person, "Trophy")}, {"XP", xp}, {"TotalGames", xp / 50}, {"TotalWins", xp / 90}}},
      {"ZiviveRaru", JsonObject{{"IsPremium", Int(person, "IsPremium")}}}});
}

void World::Settle(const JsonObject& sample, DateTime now) {
  for (const Json& person : List(sample, "Players"))
    if (person.is_object()) AddResident(*this, person.get_object(), now);
  for (const Json& record : List(sample, "Clans"))
    if (record.is_object()) {
      Clan clan = ReadClan(*this, record.get_object(), now);
      clans[clan.id] = std::move(clan);
    }
  for (auto& room : Part(sample, "ChatRooms"))
    if (room.value().is_array())
      for (const Json& line : room.value().get_array())
        chatRooms[std::string(room.key())].push_back(Said(*this, line, now));
}

Account& World::NewAccount(const JsonObject& sample, DateTime now) {
  const JsonObject& content = Part(sample, "Content");
  std::string number = std::to_string(++lastAccount);
  Account& account = accounts["acc-" + number];
  account.id = "acc-" + number;
  do account.uniqueId = NewCode(6);
  while (FindByUniqueId(account.uniqueId) != &account);
  account.token = Util::NewGuid() + Util::NewGuid();
  std::erase(account.token, '-');
  account.created = now;
  account.nickname = "مهمان " + PersianDigits(number);
  account.avatar = TextOf(Find(content, "Avatar"), "{}");
  account.client = Part(content, "FlexData.Client");
  account.profile = Part(content, "FlexData.Profile");
  for (const Json& detail : List(content, "Resources.Detail")) {
    Resource& resource = account.resources[TextOf(Find(detail, "Name"))];
    resource.value = NumberOf(Find(detail, "Value"));
    resource.timeLife = static_cast<int>(IntOf(Find(detail, "TimeLife")));
    resource.resetTo = NumberOf(Find(detail, "ResetTo"));
  }

  for (const Json& id : List(sample, "Friends"))
    if (const Account* other = FindAccount(TextOf(&id))) account.friends.push_back(other->id);
  // What friends wrote before the player was there: in the room of the two, with a ping in the player's
  // channel.
  for (const Json& line : List(sample, "Greetings")) {
    ChatMessage greeting = Said(*this, line, now), ping = greeting;
    ping.id = NewId("chat"), ping.type = "ping", ping.body = "new_pv_msg";
    auto [first, second] = std::minmax(greeting.from, account.id);
    chatRooms["pv_" + first + "_" + second].push_back(greeting);
    chatRooms["notif_" + account.id].push_back(ping);
  }
  for (const Json& id : List(sample, "FriendRequests"))
    if (FindAccount(TextOf(&id))) account.friendRequests.push_back(TextOf(&id));
  for (const Json& letter : List(sample, "Inbox"))
    if (letter.is_object())
      account.inbox.push_back({NewId("letter"), TextOf(Find(letter, "fromId")),
                               TextOf(Find(letter, "subject")), TextOf(Find(letter, "body")),
                               Part(letter.get_object(), "flexData"), now, false});
  return account;
}

}  // namespace dev_server
