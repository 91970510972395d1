#include "server_client/services/People.h"

#include <unordered_map>

#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "server_client/core/News.h"

namespace server_client::QuarnServer {
namespace {

Global<std::unordered_map<std::string, Person>> people;

framework::FlexData Read(std::string_view looks) {
  looks = Trim(looks);
  if (looks.starts_with('{') || looks == "null") return framework::FlexData::Parse(looks);
  framework::FlexData portrait;
  if (!looks.empty()) portrait["Appearance"]["Selected"].SetString(looks);
  return portrait;
}

// Reading what isn't there would write it into the looks, which may go to the server again.
framework::FlexData Look(const framework::FlexData& looks, std::string_view group, std::string_view key) {
  return looks.Exist(group) && looks[group].Exist(key) ? looks[group][key] : framework::FlexData();
}

// What the news don't know stays.
Person Join(const Person& before, const Person& news) {
  Person now = before;
  if (!news.Nickname.empty()) now.Nickname = news.Nickname;
  if (!news.Portrait.empty()) now.Portrait = news.Portrait;
  if (news.XP) {
    now.XP = news.XP;
    now.IsPremium = news.IsPremium;
  }
  if (news.IsOnline) now.IsOnline = news.IsOnline;
  return now;
}

}  // namespace

Person::Person(std::string nickname, const framework::FlexData& looks) : Nickname(std::move(nickname)) {
  Portrait = Look(looks, "Appearance", "Selected").asString();
  if (!looks.Exist("Stats")) return;
  XP = Look(looks, "Stats", "XP").asInt();
  IsPremium = Look(looks, "ZiviveRaru", "IsPremium").asInt() == 1;
}

Person::Person(std::string nickname, const std::string& looks) : Person(std::move(nickname), Read(looks)) {}
Person::Person(const AccountInfo& info) : Person(info.Nickname, info.Avatar) { IsOnline = info.IsOnline; }

void People::Heard(std::string_view accountId, const Person& news) {
  if (accountId.empty()) return;
  Person& known = (*people)[std::string(accountId)];
  Person now = Join(known, news);
  if (now == known) return;
  known = std::move(now);
  Tell(News::People);
}

Person People::Now(std::string_view accountId, const Person& record) {
  auto known = people->find(std::string(accountId));
  return known == people->end() ? record : Join(record, known->second);
}

}  // namespace server_client::QuarnServer
