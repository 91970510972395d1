// Finding a match. The record of the current one, and how a session binds to it, stand in
// core/MatchBinding.h.
#pragma once

#include <optional>

#include "server_client/core/MatchBinding.h"
#include "server_client/services/AccountInfo.h"
#include "server_client/services/Lobby.h"

namespace server_client::QuarnServer {

enum class Status : int32_t { Faild, Success };

// The answer to a request for a match.
struct MatchResult {
  std::string Id;
  MatchConfig Config;
  QuarnServer::Status Status = Status::Faild;
  std::string Error;
  std::vector<SessionMember> Members;

  // Reading a success makes that match the current one: its frames may follow at once.
  static MatchResult Parse(const JsonObject& jObject);
};

struct CancelledMatchResult {
  bool Success = false;
  std::string Error;

  static CancelledMatchResult Parse(const JsonObject& jObject);
};

namespace Match {

// A match that is over, or still running.
struct MatchItem {
  struct Member {
    AccountInfo Info;
    FlexData InputFlexData;   // what the member declared on entry
    FlexData ClientFlexData;  // the member's data in that match
    MemberType Type{};

    static Member Parse(const JsonObject& jObject);
  };

  std::string Id;
  std::string MatchName;
  FlexData ClientFlexData;
  std::vector<Member> Members;
  bool Live = false;
  platform::DateTime DateTime;

  static MatchItem Parse(const JsonObject& jObject);
};

struct GameHistoryResult {
  bool Success = false;
  std::vector<MatchItem> Items;
  int32_t Total = 0;  // in the whole history

  static GameHistoryResult Parse(const JsonObject& jObject);
};

// Begins a search: a new match record, and no lobby until the server names one. `OnActiveLobby` is called
// once, for that lobby; `onResult` when the match exists or is refused, which may take as long as players
// like. An answer may still come after a Cancel, when the match was made meanwhile.
void Make(std::string_view MatchName, const std::optional<FlexData>& InputFlexData,
          Callback<const MatchResult&> onResult = {}, Callback<const LobbyRef&> OnActiveLobby = {});
void Cancel(Callback<const CancelledMatchResult&> onResult = {});
void History(std::string_view MatchName, Callback<const GameHistoryResult&> onResult, int page = 1,
             int perPage = 20);

}  // namespace Match
}  // namespace server_client::QuarnServer
