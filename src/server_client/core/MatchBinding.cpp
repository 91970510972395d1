#include "server_client/core/MatchBinding.h"

#include <fmt/format.h>

#include "framework/util/Util.h"
#include "platform/Log.h"
#include "server_client/core/Client.h"

namespace server_client {
namespace {

// Calls and messages of other members happen once; a time report does no harm twice.
enum : uint8_t { kCall = 1, kMessage = 2 };

// After a login the server begins the match anew from its first frame, and a session that is still playing
// must not live through it a second time.
bool IsRepeat(QuarnServer::Match::Record& match, int32_t hash, ByteView frame) {
  if (frame.empty() || (frame[0] != kCall && frame[0] != kMessage)) return false;
  std::string_view text(reinterpret_cast<const char*>(frame.data()), frame.size());
  uint64_t mark = std::hash<std::string_view>()(text) ^ (uint64_t{static_cast<uint32_t>(hash)} << 32);
  if (auto expected = match.repeats.find(mark); expected != match.repeats.end()) {
    if (--expected->second == 0) match.repeats.erase(expected);
    return true;
  }
  ++match.received[mark];
  return false;
}

IGameSession* BoundSession() {
  return state->currentSession.IsBind && state->gameSessionLife.IsAlive() ? state->gameSession : nullptr;
}

void HandOver(IGameSession& session, int32_t hash, ByteView frame) {
  if (hash != session.IdHash) {
    // Once for each: a match that was given up goes on for a while.
    static Global<std::pair<int32_t, int32_t>> told;
    std::pair<int32_t, int32_t> both{hash, session.IdHash};
    if (std::exchange(*told, both) != both)
      Log::Error(fmt::format("Game session hash error : server :{} , client :{}", hash, session.IdHash));
    return;
  }
  try {
    session.OnRecievedRowPacket(frame);
  } catch (const std::exception& error) {
    Log::Error(fmt::format("A frame of the game session failed: {}", error.what()));
  }
}

}  // namespace

void Client::OnGameSessionPacket(ByteReader& reader) {
  int32_t hash = reader.Int32();
  ByteView frame = reader.Block();
  if (reader.Failed()) throw std::runtime_error("It ends early.");
  QuarnServer::Match::Record& match = state->currentSession;
  if (IsRepeat(match, hash, frame)) return;
  IGameSession* session = BoundSession();
  // A login may have brought another match while the table of the last one still stands.
  bool forNextMatch = session && hash != session->IdHash && hash == match.IdHash;
  if (!match.IsBind || forNextMatch)
    match.PacketBuffer.push_back({hash, Bytes(frame.begin(), frame.end())});
  else if (session)
    HandOver(*session, hash, frame);
}

namespace QuarnServer {

Match::Record& GetCurrentSessionMatch() { return state->currentSession; }

void SetCurrentMatch(std::string Id, MatchConfig Config) {
  Match::Record& match = state->currentSession;
  match.IdHash = Util::CalculateHash(Id);
  match.Id = std::move(Id);
  match.Config = std::move(Config);
  state->hasGameSession = true;
}

bool HasGameSession() { return state->hasGameSession; }
void SetHasGameSession(bool Flag) { state->hasGameSession = Flag; }

bool detail::BindSession(IGameSession& session, const Tracked& object) {
  if (BoundSession() == &session) return true;
  // Without a match, or while the table of the last one still has it, there is nothing to play.
  Match::Record& match = state->currentSession;
  if (!IsOnline() || match.Id == Match::Record().Id) return false;
  session.Id = match.Id;
  session.IdHash = match.IdHash = Util::CalculateHash(match.Id);
  session.MatchConfig = match.Config;
  state->gameSession = &session;
  state->gameSessionLife = object.Life();
  state->boundMatchIsGone = false;
  match.IsBind = true;
  for (const Match::Buffer& waiting : std::exchange(match.PacketBuffer, {})) {
    if (BoundSession() != &session) break;  // a frame may end the session
    HandOver(session, waiting.IdHash, waiting.bytes);
  }
  return true;
}

void UnBuindSession(const IGameSession& session) {
  Match::Record& match = state->currentSession;
  if (match.IsBind && state->gameSession != &session) return;
  if (!match.IsBind && state->hasGameSession) return;
  if (match.IsBind && match.IdHash != session.IdHash)
    match.IsBind = false;  // another match is waiting already
  else
    match = {};
  state->gameSession = nullptr;
  state->boundMatchIsGone = false;
}

bool IsBoundMatchGone() { return state->boundMatchIsGone; }

}  // namespace QuarnServer
}  // namespace server_client
