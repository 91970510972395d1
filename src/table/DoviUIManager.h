// The hub of the match's screen: its parts, and what the objects behind them share.
#pragma once

#include <deque>
#include <memory>

#include "social/ChatBubbleUI.h"
#include "table/CardDealAnimator.h"
#include "table/TableParts.h"
#include "table/ThrowableAnimator.h"
#include "table/TurnTimerUI.h"
#include "ui_kit/Players.h"
#include "ui_kit/SmallEffects.h"

namespace table {

class TableLogic;

// One player's place.
class TableSeat : public Component {
 public:
  Ref<Node> plate;  // under the name
  NameLabels playerName;
  Ref<Label> playerLevelText, playerAgeText;
  Ref<Image> playerAvatarImage;
  Ref<Button> face;  // a tap on it leads to the player
  Ref<Node> sign;    // tells that it can be tapped
  Ref<Node> playerProfileGoldPattern;
  Ref<Node> turnLight, turnFrame;  // behind whoever is to act, and around the name
  Ref<Node> crown;                 // worn by the hakem
  Ref<UIFlipbook> playerCutEffect, playerCutSmokeEffect;
  Ref<social::ChatBubbleUI> chatBubble;

  static constexpr float kPlateHeight = 50, kAgeHeight = 24;

  void SetGolden(bool isPremium);
  void SetAge(std::string_view text);
  void SetHakem(bool isHakem, bool animated);
};

// A "player" is a seat of the session. A "seat" here is a place on the screen, counted from the player's own:
// 0 below, 1 right, 2 above, 3 left. Both are turned into each other only by ToSeatIndex and ToPlayerIndex.
class DoviUIManager : public Component {
 public:
  DoviUIManager();
  ~DoviUIManager() override;

  // --- Set by the layout. OnStart hands the structs of parts to their logic objects.
  Ref<DoviGameSession> session;
  Ref<CardDealAnimator> dealAnimator;
  std::array<Ref<TableSeat>, 4> seats;
  Ref<Node> felt, header;
  Ref<TurnTimerUI> turnTimerUI;
  Ref<Node> turnAboveSheet;  // see TellTurnAbove
  ScoreParts score;
  TrumpParts trump;
  BidPanel tarneebBids, shelemBids;
  KittyPanel kitty;
  ModeLine modeLine;
  ResultParts result;
  GiveUpParts giveUp;
  BrokenOffParts brokenOff;
  PersonParts person;
  FriendRequestParts friendRequest;
  Ref<Button> settingsButton, chatButton, stickerButton;  // what they open is built elsewhere
  Ref<Node> reconnectingPanel;
  Ref<Node> wayOut;         // within it, once that has lasted too long
  Ref<Button> leaveButton;  // there
  TableToast toastMessage, bidToast, warningToast;
  Ref<ThrowableAnimator> throwableAnimator;
  std::string mainMenuSceneName = "Menu";

  // --- Who sits where
  int ToSeatIndex(int playerIndex) const { return (playerIndex - Own() + 4) % 4; }
  int ToPlayerIndex(int seatIndex) const { return (seatIndex + Own()) % 4; }
  TableSeat& SeatOf(int playerIndex) const { return *seats[static_cast<size_t>(ToSeatIndex(playerIndex))]; }
  // Whether a bot plays for a player who left or is suspended. The table shows a robot's name and face there.
  bool IsReplaced(int playerIndex) const;
  // None for a place that nobody has taken.
  const SessionMember* Member(int playerIndex) const;
  std::string GetPlayerNickname(int playerIndex) const;
  std::string GetPlayerAccountId(int playerIndex) const;
  Picture GetPlayerAvatarSprite(int playerIndex) const;

  // --- What the table says
  void ShowActivePlayer(int playerIndex);  // whose turn it is; -1 for nobody
  // These share one place with the partner's words: each waits until what came before has been read. What can
  // wait longer waits until nothing is said.
  void ShowToastMessage(std::string_view message);
  void ShowBidToast(std::string_view title, std::string_view message);
  void ShowWarningToast(std::string_view message);
  void SayInTurn(size_t letters, std::function<void()> say);
  bool IsSayingSomething() const;
  void PlayCutEffectForPlayer(int playerIndex);
  // Puts the newest request for friendship to the player, for whoever wants it answered during the match.
  void HandleIncomingFriendRequest();
  void ShowIncomingFriendRequest(const std::string& senderAccountId, std::string_view senderName);
  // Runs `tell` once the last played card has landed; never while the match catches up.
  void AfterLanding(std::function<void()> tell);

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  int Own() const { return std::max(session->MyPlayerIndex(), 0); }
  Routine TellAfterLanding(std::function<void()> tell);
  void Show(const TableToast& toast, std::string title, std::string text, float seconds);
  std::array<Ref<Node>, 4> WhatIsSaid() const;
  void SayNext();
  void HandleThrowableReceived(int senderPlayerIndex, int targetPlayerIndex, const std::string& itemId);

  std::vector<std::unique_ptr<TableLogic>> logic;
  struct Sentence {
    size_t letters;
    double since;
    std::function<void()> say;
  };
  std::deque<Sentence> unsaid;
  double readAt = 0;  // by then what was said last has been read
  float reconnectHideCooldown = 0;
  float stalledSeconds = 0;
};

// The match's screen, built asleep under a node that fills the screen.
DoviUIManager& TableLayout(Node& parent, DoviGameSession& session);
// Adds a "your turn" sign to a sheet that hides the player's hand.
void TellTurnAbove(Node& sheet, DoviUIManager& ui);

}  // namespace table
