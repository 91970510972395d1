// The boards of players and clans, one at a time as the screen asks for them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/Json.h"
#include "platform/objects/Event.h"

namespace profile {

struct LeaderboardRow {
  int Rank = 0, Delta = 0, Score = 0;  // so many places higher than before
  std::string AccountId, UniqueId, Nickname;
  std::string AvatarFlexData;  // what the player shows of itself, as JSON; or only the key of a portrait
};

struct ClanLeaderboardRow {
  int Rank = 0, Delta = 0, Score = 0;
  std::string ClanId, UniqueId, Name;
  int EmblemIndex = 0;
};

// Rows stand as the server sorts them. Of two questions about one list only the answer to the later one
// counts.
namespace LeaderboardManager {

const std::vector<LeaderboardRow>& Rows();
const std::vector<LeaderboardRow>& PreviousTop3Rows();  // of the period that has ended
const std::vector<ClanLeaderboardRow>& ClanRows();
const std::vector<ClanLeaderboardRow>& PreviousClanTop3Rows();
const std::optional<ClanLeaderboardRow>& MyClanRow();

// No board came the last time: that the list is empty means nothing.
bool AreRowsLost();
bool AreClansLost();

// After every answer, good or bad.
Event<>& OnLeaderboardUpdated();
Event<>& OnPreviousTop3Updated();
Event<>& OnClanLeaderboardUpdated();
Event<>& OnPreviousClanTop3Updated();

void FetchLeaderboard(const std::string& boardType);  // "daily", "weekly", "monthly"
void FetchPreviousTop3(const std::string& period);    // the same
void FetchClanLeaderboard();
void FetchPreviousClanTop3();

// What the server says about a board: {"rows": [...], "MyClan": {...}}.
void TakeBoard(std::string_view boardType, const JsonObject& reply);

}  // namespace LeaderboardManager
}  // namespace profile
