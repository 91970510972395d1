// Where players wait for a match: strangers at a table, friends in a room, or those who answer an invitation.
#pragma once

#include "dev_server/services/Matches.h"

namespace dev_server {

struct Lobby {
  struct Member {
    Account* account = nullptr;
    JsonObject input;  // see Table::Declared
    int seat = 0;
    Answer answer;  // given when the match exists
  };

  std::string id, uniqueId;
  std::string door;  // those who come through the same door meet: a table, a room's code, an invitation
  Table table;
  std::vector<Member> members;                // the first is the host, unless he is away
  std::function<void(Match& match)> onStart;  // after the answers, before the first frame
  std::function<void()> onEmpty;              // everybody left before it came to a match
};

class Lobbies {
 public:
  explicit Lobbies(Server& server);

  // Enters the lobby behind the door, or opens one. The caller has checked that the player may come in. A
  // full lobby starts; `wait`: bots take the empty seats after so many seconds, never if negative.
  void Enter(Account& account, const Table& table, const std::string& door, Answer answer, double wait = -1);
  void Leave(Account& account);
  void Dismiss(Account& account);  // leaves, and the player's app closes its waiting room
  void Show(const Lobby& lobby);   // to all in it, anew
  void Start(Lobby& lobby);

  // The friendly room with this code. After too many wrong codes a player finds none for a while.
  const FriendlyRoom* FindRoom(Account& who, const std::string& code);

  Lobby* Of(const Account& account);
  Lobby* Behind(std::string_view door);
  static JsonObject Describe(Server& server, const Lobby& lobby);

 private:
  void Make(Account& me, const JsonObject& input, Answer answer);
  bool IsCreator(const Account& account, const std::string& door) const;
  void Obey(Lobby& lobby, const std::string& message);
  void TellOthers(const Lobby& lobby, const Account& about, JsonObject event);
  std::vector<MatchMember> Seat(Lobby& lobby);

  Server& server;
  std::vector<std::shared_ptr<Lobby>> lobbies;
  Allowance newcomersWrongCodes = Limits::kNewcomersWrongCodes;
};

}  // namespace dev_server
