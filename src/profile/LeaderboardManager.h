// Fetches the leaderboards of players and clans, and keeps the last answers.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/Json.h"
#include "platform/objects/Event.h"

namespace profile {

struct LeaderboardRow {
  int Rank = 0, Delta = 0, Score = 0;  // Delta: places gained since before
  std::string AccountId, UniqueId, Nickname;
  std::string AvatarFlexData;  // portrait, XP and premium as JSON, or only the portrait's key
};

struct ClanLeaderboardRow {
  int Rank = 0, Delta = 0, Score = 0;
  std::string ClanId, UniqueId, Name;
  int EmblemIndex = 0;
};

// Rows keep the server's order. When a list is fetched twice, only the answer to the later request is used.
namespace LeaderboardManager {

const std::vector<LeaderboardRow>& Rows();
const std::vector<LeaderboardRow>& PreviousTop3Rows();  // of the last finished period
const std::vector<ClanLeaderboardRow>& ClanRows();
const std::vector<ClanLeaderboardRow>& PreviousClanTop3Rows();
const std::optional<ClanLeaderboardRow>& MyClanRow();

// The last fetch failed: the list is empty for that reason.
bool AreRowsLost();
bool AreClansLost();

// Raised after every answer and every failure.
Event<>& OnLeaderboardUpdated();
Event<>& OnPreviousTop3Updated();
Event<>& OnClanLeaderboardUpdated();
Event<>& OnPreviousClanTop3Updated();

void FetchLeaderboard(const std::string& boardType);  // "daily", "weekly", "monthly"
void FetchPreviousTop3(const std::string& period);    // the same
void FetchClanLeaderboard();
void FetchPreviousClanTop3();

// Any board, also a past one in full ("previous_weekly"), with at most `maxRows` rows; -1 takes all. Only
// `done` gets the answer, for clans with the player's own; none after a failure.
void SendLeaderboardRequest(const std::string& requestType, Callback<const std::vector<LeaderboardRow>*> done,
                            int maxRows = -1);
void SendClanRequest(
    const std::string& requestType,
    Callback<const std::vector<ClanLeaderboardRow>*, const std::optional<ClanLeaderboardRow>&> done,
    int maxRows = -1);

// Takes the server's answer: {"rows": [...], "MyClan": {...}}.
void TakeBoard(std::string_view boardType, const JsonObject& reply);
std::optional<ClanLeaderboardRow> ParseClanRow(const JsonObject& row);  // one of a clan board's rows

}  // namespace LeaderboardManager
}  // namespace profile
