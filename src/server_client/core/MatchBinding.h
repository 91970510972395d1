// The match that the player is in or about to enter, and the session object that plays it.
#pragma once

#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "server_client/core/MatchRecords.h"

namespace server_client {

// What the server client needs of a game session. The session is also a component or another tracked object,
// so that the client notices when it is gone.
class IGameSession {
 public:
  std::string Id;
  int32_t IdHash = 0;  // marks every frame of this match
  QuarnServer::MatchConfig MatchConfig;

  // One frame of the server, without its outer header.
  virtual void OnRecievedRowPacket(ByteView bytes) = 0;

 protected:
  ~IGameSession() = default;
};

namespace QuarnServer {

// Match-making adds Make, Cancel and History here.
namespace Match {

struct Buffer {
  int32_t IdHash = 0;
  Bytes bytes;
};

struct Record {
  bool IsBind = false;
  std::string Id = "NONE";
  int32_t IdHash = 0;
  MatchConfig Config;
  std::vector<Buffer> PacketBuffer;  // frames that came before the session bound itself

  // After a new login the server sends a match's calls and messages again from its start. These count what
  // has come already, and which of it is still to be expected once more.
  std::unordered_map<uint64_t, int> received, repeats;
};

}  // namespace Match

// The match of the last match request or login; "NONE" without one. Assign a new
// record to begin another search.
Match::Record& GetCurrentSessionMatch();
// A match is ready: its frames may follow. Frames that came before stay.
void SetCurrentMatch(std::string Id, MatchConfig Config);

// The server reported a match for this player. Whoever ends or gives up a match clears it.
bool HasGameSession();
void SetHasGameSession(bool Flag);

namespace detail {
bool BindSession(IGameSession& session, const Tracked& object);
}

// Gives the session its id, hash and configuration, then every frame that waited for it, once and in order;
// from then on frames go straight to it. Binding it again changes nothing. False, and nothing done, while the
// client is offline.
template <class Session>
requires(std::is_base_of_v<IGameSession, Session>&& std::is_base_of_v<Tracked, Session>) bool BindSession(
    Session& session) {
  return detail::BindSession(session, session);
}

// The session ends. One that was never bound leaves a match that the server has reported alone.
void UnBuindSession(const IGameSession& session);

// A session is bound, but the last login brought no match any more, or another one: its table is dead.
bool IsBoundMatchGone();

}  // namespace QuarnServer
}  // namespace server_client
