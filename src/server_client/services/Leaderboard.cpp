#include "server_client/services/Leaderboard.h"

#include "server_client/services/Answer.h"

namespace server_client::QuarnServer::Leaderboard {

LeaderboardConfig LeaderboardConfig::Parse(const JsonObject& jObject) {
  LeaderboardConfig config;
  config.LeaderboardName = TextIn(jObject, "LeaderboardName");
  config.ResourceName = TextIn(jObject, "ResourceName");
  auto timeLife = MemberNamed<Resource::TimeLife>(TextIn(jObject, "TimeLife"), Resource::TimeLifeNames);
  if (!timeLife) throw BadField("TimeLife");
  config.TimeLife = *timeLife;
  config.Tops = NeedInt(jObject, "Tops");
  config.Nears = NeedInt(jObject, "Nears");
  config.KeyEntitys = ParseList<KeyEntityData>(NeedArray(jObject, "KeyEntitys"));
  return config;
}

Result::Row Result::Row::Parse(const JsonObject& jObject) {
  Row row;
  row.Rank = NeedInt(jObject, "Rank");
  row.Info = ParseFilled<AccountInfo>(jObject, "Info");
  row.ClanInfo = ParseFilled<QuarnServer::ClanInfo>(jObject, "ClanInfo");
  row.Score = static_cast<float>(NeedNumber(jObject, "Score"));
  row.Delta = NeedInt(jObject, "Delta");
  return row;
}

std::vector<Result::Row> Result::TopAndNear() const {
  std::vector<Row> rows = Tops;
  for (const Row& near : Nears) {
    auto isSame = [&](const Row& row) { return row.Info.IsSameAs(near.Info); };
    if (std::none_of(rows.begin(), rows.end(), isSame)) rows.push_back(near);
  }
  std::stable_sort(rows.begin(), rows.end(), [](const Row& a, const Row& b) { return a.Rank < b.Rank; });
  return rows;
}

EntityRef Result::GetEntity(std::string_view Key) const {
  return EntityOfKey(Key, Config.KeyEntitys, DataEntities);
}

Result Result::Parse(const JsonObject& jObject) {
  Result result;
  result.Status = NeedBool(jObject, "Status");
  result.Config = LeaderboardConfig::Parse(NeedObject(jObject, "Config"));
  result.ResetAfter = NeedSpan(jObject, "ResetAfter");
  result.Tops = ParseReadable<Row>(NeedArray(jObject, "Tops"));
  result.Nears = ParseReadable<Row>(NeedArray(jObject, "Nears"));
  result.PrevTops = ParseReadable<Row>(NeedArray(jObject, "PrevTops"));
  result.DataEntities = ParseList<Entity>(NeedArray(jObject, "DataEntities"));
  return result;
}

void Get(std::string_view LeaderboardName, Callback<const Result&> OnResult) {
  Request("Leaderboard.Get", {{"LeaderboardName", LeaderboardName}}, DataAnswer(std::move(OnResult)));
}

}  // namespace server_client::QuarnServer::Leaderboard
