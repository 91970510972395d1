// One concern of the match's screen: hears the match, changes the screen's parts, and asks the match for what
// the player wants. None of them keeps any state of the game.
#pragma once

#include "match/DoviGameSession.h"
#include "table/DoviUIManager.h"

namespace table {

class TableLogic : public Tracked {
 public:
  TableLogic(DoviUIManager& ui, DoviGameSession& session) : ui(ui), session(session) {}

  // Begins to listen, which ends with the object. The order in which they are initialised is that in which
  // they hear each event.
  virtual void Initialize() = 0;

 protected:
  template <class... Args, class F>
  void Listen(Event<Args...>& event, F handler,
              std::source_location where = std::source_location::current()) {
    event.Add(Bind(this, std::move(handler)), where);
  }
  // Keeps `clock` at the remaining time of a turn timer of this type, also while its panel is hidden.
  void ListenToTimer(TimerType type, const ChoicePanel& clock);
  int MyTeam() const { return TeamOfSeat(session.MyPlayerIndex()); }

  DoviUIManager& ui;
  DoviGameSession& session;
};

// A TableLogic with parts of the screen of its own.
template <class Parts>
class LogicWith : public TableLogic {
 public:
  LogicWith(DoviUIManager& ui, DoviGameSession& session, const Parts& parts)
      : TableLogic(ui, session), parts(parts) {}

 protected:
  const Parts& parts;
};

// A player's name within a sentence: cut to 16 characters, and with a text direction of its own.
std::string InWords(std::string_view name);
std::string Shown(int number);  // in Persian digits
std::string Signed(const char* sign, int32_t number);

}  // namespace table
