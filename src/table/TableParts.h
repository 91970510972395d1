// What each concern of the table shows and listens to. The layout makes them; each logic holds its own.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "table/TrickDots.h"
#include "table/TrumpAnimatorController.h"

namespace table {

class ThrowablePanelUI;

// A short message that hides by itself.
struct TableToast {
  Ref<Node> panel;
  Ref<Label> title, text;  // not every one has a title
  void Show(std::string_view newTitle, std::string_view newText, float seconds) const;
  bool IsShowing(std::string_view ownTitle, std::string_view ownText) const;
  void Hide(float delay = 0) const;
};

// The score, the tricks, and the "your turn" banner.
struct ScoreParts {
  struct Team {
    Ref<Label> name, score, end;  // how many points end the match
    Ref<TrickDots> tricks;
  } own, opponents;
  Ref<Node> yourTurn;
  Ref<Label> scoreText, phaseText, trickInfoText;  // for developers, where a layout has them
};
inline constexpr char kYourTurn[] = "نوبت شماست";

// A panel for a choice, with a countdown.
struct ChoicePanel {
  Ref<Node> panel, clock;
  Ref<Image> countdown;
  Ref<Label> seconds;
};
// Says for whose choice the others wait.
struct WaitingPanel {
  Ref<Node> panel;
  Ref<Label> text;
};

struct TrumpParts : ChoicePanel {
  std::array<Ref<Button>, 4> suits;  // by their numbers
  Ref<Button> reDeal;
  Ref<Label> reDealCost;
  Ref<Image> reDealCurrency;
  WaitingPanel waiting;
  Ref<Node> crown;  // flies from the middle to the hakem
  Ref<TrumpAnimatorController> medallion;
};

struct BidPanel : ChoicePanel {
  Ref<Label> highest;  // the bid to beat, and whose it is
  std::vector<Ref<Button>> bids;
  Ref<Button> pass;
};

struct KittyPanel : ChoicePanel {
  std::vector<Ref<Button>> cards;  // from left to right
  Ref<Button> confirm;
  WaitingPanel waiting;
};

// One line for what only some modes count.
struct ModeLine {
  Ref<Node> panel;
  Ref<Label> text;
  void Show(bool isShown, const std::string& words) const;
};

// Two panels, one of which tells how the match ended. The winners stand in `winner...`.
struct ResultPanel {
  Ref<Node> panel;
  std::array<Ref<Image>, 2> winnerAvatars, loserAvatars;
  std::array<Ref<Label>, 2> winnerNames, loserNames;
  Ref<Label> winnerScoreText, loserScoreText;
  Ref<Node> secondWinner, loneWinnersCrown;  // in Zodar everybody plays alone
  Ref<Node> rewards;
  Ref<Label> coinsText, xpText, trophyText;  // no coins for a defeat
  Ref<Image> currencyImage;                  // of the coins
  Ref<Label> friendlyText;                   // in place of the rewards
  Ref<Node> noRoom;                          // for the chest that a victory brings
  Ref<Button> backToMenuButton;
};
struct ResultParts {
  ResultPanel win, lose;
};

struct GiveUpParts {
  std::vector<Ref<Button>> openers;
  Ref<Node> question;
  Ref<Label> text;  // what it would mean
  Ref<Button> confirm, cancel;
};

// The match can't go on: the server has ended it.
struct BrokenOffParts {
  Ref<Node> panel;
  Ref<Button> leave;
};

// What can be done about somebody at the table.
struct PersonParts {
  Ref<ThrowablePanelUI> panel;  // holds the first two
  Ref<Button> profile, befriend;
  Ref<Node> question;  // whether to ask for friendship
  Ref<Label> questionText;
  Ref<Button> confirm, cancel;
};

// Somebody asks the player for friendship.
struct FriendRequestParts {
  Ref<Node> panel;
  Ref<Label> text;
  Ref<Button> accept, decline;
};

}  // namespace table
