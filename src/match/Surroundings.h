// What a match reaches outside itself: the table that shows it, its sounds, the services that it sets in
// motion, and the lessons of a tutorial. Each of them may be absent; the match goes on without.
#pragma once

#include <array>
#include <cassert>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "card_core/model/Card.h"
#include "platform/objects/Global.h"

namespace match {

using namespace card_core;

class DoviGameSession;

// An object behind an interface: none once the object is gone.
template <class Interface>
class Behind {
 public:
  Behind() = default;
  Behind(std::nullptr_t) {}
  template <class Object>
  requires std::is_base_of_v<Interface, Object> && std::is_base_of_v<Tracked, Object> Behind(Object* object)
      : object(object) {
    if (object) life = static_cast<const Tracked*>(object)->Life();
  }
  Interface* Get() const { return life.IsAlive() ? object : nullptr; }
  explicit operator bool() const { return Get(); }
  Interface* operator->() const {
    assert(Get());
    return object;
  }

 private:
  Interface* object = nullptr;
  Lifeline life;
};

// The cards on the table.
class ICardTable {
 public:
  // Shows a card that a seat plays. `cutLevel` counts the cuts of this trick, 0 for a plain play.
  virtual void PlayRemoteCard(int seat, Card card, bool flipToFaceUp, int cutLevel, bool isCatchingUp) = 0;

 protected:
  ~ICardTable() = default;
};

class IMatchAudio {
 public:
  virtual void PlayCardPlay() = 0;
  virtual void PlayCardCut(int cutLevel) = 0;
  virtual void PlayTrumpSelected() = 0;
  virtual void PlayRoundStart() = 0;
  virtual void PlayRoundEnd() = 0;
  virtual void PlayWin() = 0;
  virtual void PlayLose() = 0;

 protected:
  ~IMatchAudio() = default;
};

// Services that outlive the table. Filled in at the app's start.
struct MatchServices {
  // Each asks the server and calls back with the answer.
  Callback<Callback<>> RefreshCurrencies;
  Callback<Callback<>> RefreshProgress;
  Callback<Callback<bool>> RefreshGacha;  // whether it succeeded

  Callback<const std::string&> PrepareMatchChat;     // the room's id
  Callback<const std::string&> ApplyVoiceExtension;  // by whom; empty: by this player
};
inline Global<MatchServices> Services;

// Seconds that a player may be away from a match. After that the seat is lost.
inline constexpr float kSeatIsKept = 60;
// Why the player was taken from the table without asking for it. The menu shows it once and clears it.
inline Global<std::string> Farewell;
inline constexpr const char* kWasAway = "بیش از یک دقیقه نبودید و جایتان از دست رفت.";

// --- Tutorials

// The cards of a scripted round.
struct TutorialDeal {
  std::string modeName;
  int startIndex = 0;  // the first hakem
  std::array<CardList, 4> hands;
  CardList kitty;
  CardList stars;  // Treasure
  Card bomb;
  int goldenTrick = 0;
  CardList flameCards;  // Upside
};

// Conducts the lesson. It is asked before the player's move is sent, and for the bots' moves. The defaults
// allow everything.
class ITutorialDirector {
 public:
  virtual bool AllowsBid(int /*bid*/) { return true; }
  virtual bool AllowsTrump(int /*suitIndex*/) { return true; }
  virtual bool AllowsDiscard(const CardList& /*cards*/) { return true; }
  virtual bool AllowsPlayerCard(Card) { return true; }
  virtual CardList FilterPlayerCards(const CardList& playable) { return playable; }
  virtual Card ScriptedCard(int /*seat*/) { return {}; }  // none where the bot chooses itself
  virtual std::optional<int> ScriptedBid(int /*seat*/) { return {}; }
  virtual void OnRoundEnded(bool /*won*/) {}

 protected:
  ~ITutorialDirector() = default;
};

// The playable tutorials. Filled in at the app's start.
struct TutorialLaunch {
  std::string PendingMode;  // set before the table's scene is loaded; empty for a real match
  // Puts the mode's director on the session's node and gives the deal; false for a mode without a lesson.
  std::function<bool(DoviGameSession& session, std::string_view modeName, TutorialDeal& deal,
                     Behind<ITutorialDirector>& director)>
      Begin;
  std::function<void()> ExitToMenu;
};
inline Global<TutorialLaunch> Tutorials;

}  // namespace match
