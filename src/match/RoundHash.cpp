// A client whose state has drifted would play on without noticing. So the clients of some matches report
// after every round what they hold: those that agree send the same hash.
#include <fmt/format.h>

#include "match/DoviGameSession.h"
#include "platform/device/Device.h"
#include "platform/text/Utf.h"

namespace match {
namespace {

constexpr uint32_t kOffsetBasis = 2166136261u;
constexpr uint32_t kPrime = 16777619u;

}  // namespace

// FNV-1a over the value's four bytes, the lowest first.
uint32_t DoviGameSession::HashValue(uint32_t hash, int32_t value) {
  auto bits = static_cast<uint32_t>(value);
  for (int i = 0; i < 4; ++i, bits >>= 8) hash = (hash ^ (bits & 0xFF)) * kPrime;
  return hash;
}

bool DoviGameSession::IsDesyncSampled(std::string_view sessionId) const {
  uint32_t hash = kOffsetBasis;
  for (size_t at = 0; at < sessionId.size();) {
    char32_t point = NextCodePoint(sessionId, at);  // as UTF-16 units
    if (point > 0xFFFF) hash = HashValue(hash, static_cast<int32_t>(0xD7C0 + (point >> 10)));
    hash = HashValue(hash, static_cast<int32_t>(point > 0xFFFF ? 0xDC00 + (point & 0x3FF) : point));
  }
  return static_cast<int>(hash % 100) < std::clamp(desyncSamplePercent, 0, 100);
}

uint32_t DoviGameSession::ComputeRoundStateHash() const {
  uint32_t hash = kOffsetBasis;
  auto add = [&](int32_t value) { hash = HashValue(hash, value); };
  for (int32_t value :
       {currentHandInRound, redealCountInCurrentHand, roundSeed, hakemIndex, ToIndex(trumpSuit),
        round.trickNumber, round.tricks[0], round.tricks[1], team0MatchScore, team1MatchScore})
    add(value);
  if (currentAuction) add(winningBid);
  if (zodarGame) add(zodarGame->GetStateHash());
  int32_t ofRules = gameRules->GetRoundStateHash();
  if (ofRules != 0) add(ofRules);
  if (ofRules != 0 || gameRules->KittySize() > 0)
    for (int32_t value : {round.points[0], round.points[1], round.discardedPoints}) add(value);
  for (Card card : round.playedCards) add(card.Id());
  for (const Player& player : players)
    for (Card card : player.Hand) add(card.Id());
  return hash;
}

void DoviGameSession::ReportRoundHashForDesyncCheck() {
  std::string match = ClientFlexData["MatchInfo"]["ChatRoomId"].asString();
  if (match.empty() || !IsDesyncSampled(match)) return;
  FlexData report;
  report.Set("SessionId", match);
  report.Set("Round", currentHandInRound);
  report.Set("Hash", fmt::format("{:08x}", ComputeRoundStateHash()));
  report.Set("Version", Device::I().info().appVersion);
  Link->Call("Economy", "ReportRoundHash", {report}, {});
}

}  // namespace match
