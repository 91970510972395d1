// Who has won a match. The server knows no card: a program of its own, beside this one, plays what the match
// has relayed once more.
#pragma once

#include <deque>

#include "dev_server/services/Match.h"
#include "framework/threads/Threads.h"
#include "platform/objects/Callback.h"

namespace dev_server {

class Referee : public Tracked {
 public:
  explicit Referee(Server&) {}

  // Has the match judged when its turn comes: one at a time, however many ask.
  void Look(Match& match);

  using Finish = std::optional<JsonObject>;  // as Match::Judge takes it
  static std::filesystem::path Program();
  static constexpr double kPatience = 25;  // seconds, after which it should have ended by itself
  static Finish Play(const MatchLog& match, const std::filesystem::path& program = Program(),
                     double patience = kPatience);

  std::function<Finish(const MatchLog& match)> inPlace;  // of the program: tests know the end beforehand

 private:
  void Next();

  std::deque<std::weak_ptr<Match>> waiting;  // the first one is being looked at
  SingleThreadPool worker;
};

}  // namespace dev_server
