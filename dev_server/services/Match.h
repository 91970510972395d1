// One match as the server sees it: four seats, a clock, and the frames that keep its clients in step.
//
// The server knows no card. It stamps what members send with the match's own time and gives it to all of
// them, the sender included, in one order. Stamps never go back, and none is earlier than a time that
// somebody has already been told: so no client has played past a frame that it is still to get.
#pragma once

#include "dev_server/services/Tables.h"
#include "framework/store/MatchLog.h"

namespace dev_server {

using Scores = std::map<int, double>;  // by team

struct MatchMember {
  int playerId = 0, teamId = 0;
  Account* account = nullptr;  // none for a bot
  std::string nickname, avatar = "{}";
  JsonObject input;              // what the member declared
  bool isAnnounced = false;      // the client was told of the match and waits for its frames
  bool listening = false;        // gets them
  int breaks = 0;                // of its wire
  bool left = false;             // the others were told so
  bool gaveUp = false;           // won't be back at this table
  bool forfeits = false;         // that was before the end: whoever goes later has given nothing up
  std::optional<Scores> finish;  // what the member's client reported last
  std::optional<bool> won;       // once that is settled: what it brings has been booked
  bool claimed = false;
  size_t said = 0;  // bytes of calls, which whoever comes back gets once more
  // "Net_ThrowItem tomato": each may be made once. True: the session in which it was paid has ended since.
  std::multimap<std::string, bool> paidCalls;

  bool IsPlaying() const { return account && !left && !gaveUp; }
};

class Match : public std::enable_shared_from_this<Match> {
 public:
  Match(Server& server, std::string id, Table table, std::vector<MatchMember> members);
  // One that was open when the server ended, for the referee alone: nobody plays it any more. None where its
  // table is gone.
  static std::shared_ptr<Match> From(Server& server, const MatchLog& log);

  const std::string id;
  const int32_t idHash;
  const Table table;
  std::vector<MatchMember> members;  // in the order of the seats
  // As the referee has found them; none while the match runs, and when it ends without a result.
  Scores scores;
  std::optional<int> winningTeam;       // 0 for a draw
  const Account* talkPaidBy = nullptr;  // after the match

  JsonObject GameSession() const;  // {"Id","Config"}
  JsonArray Members() const;
  JsonObject HistoryItem() const;  // what "Match.History" tells of it
  JsonObject FinishResult();       // of one that has a result
  MatchMember* MemberOf(const Account& account);
  bool IsOver() const { return over; }
  double OverFor() const { return server.Now() - ended; }  // seconds since its end
  double BeganAt() const { return began; }                 // on the server's clock

  void Begin();
  // A client that logged in again needs everything from the start, and to the end if that has come meanwhile:
  // there is no other way to the match's state.
  void Rejoin(MatchMember& member);
  void Leave(MatchMember& member);  // the others' bots play on for it
  void Return(MatchMember& member);
  void GiveUp(MatchMember& member);
  void Stop();      // without a result
  void BreakOff();  // with the server: nothing is booked
  void AskReferee();
  // Runs `work` when the match's rewards have been booked; at once if they have been already.
  void WhenSettled(std::function<void()> work);

  // What has happened so far, for the referee, and what it has to say: the "Finish" that an honest app would
  // send by now, empty before the end; none where the match can't be played again.
  MatchLog SoFar() const;
  void Judge(const std::optional<JsonObject>& finish);

  void Receive(MatchMember& from, ByteReader& inner);
  void ReportHash(const MatchMember& from, int round, const std::string& hash);

 private:
  float Stamp();
  void Tick();
  void Send(const MatchMember& to, ByteView inner);
  void SendAll(const ByteWriter& inner, bool keep = true);
  void Tell(JsonObject message);
  void Relay(MatchMember& from, ByteReader& call);

  void Finish(MatchMember& member, const JsonObject& message);
  void Compare(const MatchMember& member);
  void TellClans();
  void Settle();
  void Abandon();
  void StopIfDeserted();
  void Close();

  Server& server;
  std::vector<Bytes> record;  // every call and message so far
  MatchLogWriter log;
  std::map<int, std::map<int, std::string>> hashes;  // of each round, by player
  double clock = 0, synced = 0;
  float latest = 0;
  int questions = 0;  // of which the referee hasn't answered yet
  bool begun = false, settled = false, over = false;
  std::vector<std::function<void()>> whenSettled;
  int leaves = 0;  // by the last player at the table
  double began = 0, ended = 0;
  DateTime started;
};

}  // namespace dev_server
