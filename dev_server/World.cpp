#include "dev_server/World.h"

#include <random>

#include "platform/device/Files.h"
#include "platform/text/Utf.h"

namespace dev_server {
namespace {

// Someone from the sample, as the messages' summaries describe people.
Account& AddResident(World& world, const JsonObject& summary, DateTime now) {
  Account& account = world.accounts[Text(summary, "AccountId")];
  account.id = Text(summary, "AccountId");
  account.uniqueId = Text(summary, "UniqueId");
  account.nickname = Text(summary, "Nickname");
  account.avatar = Text(summary, "Avatar");
  account.created = now - TimeSpan::FromSeconds(120 * 86400);
  account.resident = true;
  account.residentOnline = BoolOf(Find(summary, "IsOnline"));
  int64_t trophy = Int(Part(summary, "Resources"), "Trophy");
  int64_t xp = Int(Part(Part(summary, "Avatar"), "Stats"), "XP");
  account.profile = JsonObject{{"Progress", JsonObject{{"XP", xp}, {"Trophy", trophy}}},
                               {"Stats", JsonObject{{"TotalGames", xp / 25}, {"TotalWins", xp / 45}}},
                               {"ZiviveRaru", JsonObject{{"IsPremium", xp > 7000 ? 1 : 0}}}};
  for (auto& [name, value] : Part(summary, "Resources"))
    account.resources[std::string(name)].value = NumberOf(&value);
  return account;
}

Clan ReadClan(const JsonObject& record, DateTime now) {
  Clan clan;
  clan.id = Text(record, "ClanId");
  clan.uniqueId = Text(record, "UniqueId");
  clan.name = Text(record, "Name");
  clan.type = static_cast<int>(Int(record, "ClanType"));
  clan.minScore = NumberOf(Find(record, "MinClanResourceValue"));
  clan.created = DateTime::Parse(Text(record, "CreateDateTime")).value_or(now);
  clan.avatar = Part(record, "AvatarFlexData");
  clan.profile = Part(record, "ProfileFlexData");
  clan.client = Part(record, "ClientFlexData");
  for (const Json& user : List(record, "Users"))
    clan.members.push_back(
        {TextOf(Find(user, "AccountId")), static_cast<int>(IntOf(Find(user, "Access"), User))});
  double age = 60.0 * static_cast<double>(List(record, "Messages").size()) * 20;
  for (const Json& message : List(record, "Messages")) {
    ClanMessage& line = clan.messages.emplace_back();
    line.id = TextOf(Find(message, "Id"));
    line.fromUser = TextOf(Find(message, "FromUser"));
    line.nickname = TextOf(Find(message, "Nickname"));
    line.type = TextOf(Find(message, "Type"));
    line.message = TextOf(Find(message, "Message"));
    line.sent = now - TimeSpan::FromSeconds(age -= 1000);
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

Account* World::FindAccount(std::string_view id) {
  auto found = accounts.find(std::string(id));
  return found == accounts.end() ? nullptr : &found->second;
}

Account* World::FindByUniqueId(std::string_view uniqueId) {
  for (auto& [id, account] : accounts)
    if (EqualIgnoringAsciiCase(account.uniqueId, uniqueId)) return &account;
  return nullptr;
}

Account* World::FindByToken(std::string_view token) {
  if (token.empty()) return nullptr;
  for (auto& [id, account] : accounts)
    if (account.token == token) return &account;
  return nullptr;
}

Clan* World::FindClan(std::string_view id) {
  auto found = clans.find(std::string(id));
  return found == clans.end() ? nullptr : &found->second;
}

void World::Settle(const JsonObject& sample, DateTime now) {
  for (const Json& friendRecord : List(Part(sample, "Content"), "FriendMembers"))
    if (const Json* info = Find(friendRecord, "Info"); info && info->is_object())
      AddResident(*this, info->get_object(), now);
  for (const Json& summary : List(sample, "Players"))
    if (summary.is_object()) AddResident(*this, summary.get_object(), now);

  for (const Json& record : List(sample, "Clans")) {
    if (!record.is_object()) continue;
    Clan clan = ReadClan(record.get_object(), now);
    for (auto& member : clan.members)
      if (Account* account = FindAccount(member.accountId)) account->clanId = clan.id;
    clans[clan.id] = std::move(clan);
  }

  for (auto& room : Part(sample, "ChatRooms")) {
    if (!room.value().is_array()) continue;
    for (const Json& line : room.value().get_array())
      chatRooms[std::string(room.key())].push_back(
          {NewId("chat"), "normal", TextOf(Find(line, "body")), TextOf(Find(line, "from")),
           now - TimeSpan::FromSeconds(60 * NumberOf(Find(line, "minutesAgo")))});
  }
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

  for (const Json& friendRecord : List(content, "FriendMembers"))
    if (Account* other = FindAccount(Text(Part(friendRecord.as_object(), "Info"), "AccountId"))) {
      account.friends.push_back(other->id);
      other->friends.push_back(account.id);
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

bool World::Read(const std::filesystem::path& file) {
  std::error_code error;
  if (!std::filesystem::exists(file, error)) return true;
  auto text = Files::Read(file);
  auto json = text ? ParseJson(*text) : std::nullopt;
  if (!json || !json->is_object()) return false;
  Load(*json, *this);
  return true;
}

bool World::Write(const std::filesystem::path& file) const {
  return Files::Replace(file, WriteJson(Save(*this)));
}

}  // namespace dev_server
