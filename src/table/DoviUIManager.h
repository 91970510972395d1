// The hub of the match's screen: its parts, and what the objects behind them share.
#pragma once

#include <memory>

#include "social/ChatBubbleUI.h"
#include "table/CardDealAnimator.h"
#include "table/ThrowableAnimator.h"
#include "table/TrickDots.h"
#include "table/TrumpAnimatorController.h"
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
  Ref<Button> playerProfileButton, addFriendButton, throwButton;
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

// A panel that comes and goes by itself.
struct TableToast {
  Ref<Node> panel;
  Ref<Label> title, text;  // not every one has a title
  void Show(std::string_view newTitle, std::string_view newText, float seconds) const;
  void Hide(float delay = 0) const;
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
  Ref<Button> backToMenuButton;
};

// A "player" is a seat of the session. A "seat" here is a place on the screen, counted from the player's own:
// 0 below, 1 right, 2 above, 3 left. Both are turned into each other only by ToSeatIndex and ToPlayerIndex.
class DoviUIManager : public Component {
 public:
  DoviUIManager();
  ~DoviUIManager() override;

  // --- The parts, set by the layout
  Ref<DoviGameSession> session;
  Ref<CardDealAnimator> dealAnimator;
  std::array<Ref<TableSeat>, 4> seats;
  Ref<Label> myTeamHandScoreText, opponentTeamHandScoreText;
  Ref<TrickDots> myTeamTrickDots, opponentTeamTrickDots;
  Ref<Node> yourTurn, yourTurnLight;
  Ref<TurnTimerUI> turnTimerUI;

  Ref<Node> trumpSelectionPanel;
  Ref<Button> btnClubs, btnDiamonds, btnHearts, btnSpades, btnReDeal;
  Ref<Label> reDealCostText;
  Ref<Image> reDealCurrencyIcon;
  Ref<Image> trumpTimerFillImage;
  Ref<Label> trumpTimerText;
  Ref<Node> waitingForHakemPanel;
  Ref<Label> waitingHakemNameText;
  Ref<Node> centerCrownObject;  // flies to the hakem
  Ref<TrumpAnimatorController> trumpAnimatorController;
  float delayBeforeTrumpAnimation = 0.3f;

  struct BidPanel {
    Ref<Node> panel;
    std::vector<Ref<Button>> bidButtons;
    Ref<Button> btnBidPass;
    Ref<Image> timerFillImage;
    Ref<Label> timerText;
  } tarneebBids, shelemBids;

  Ref<Node> shelemKittyPanel, shelemKittyWaitingPanel;
  std::vector<Ref<Button>> shelemKittyCardButtons;
  Ref<Button> btnShelemKittyConfirm;
  Ref<Image> shelemKittyTimerFillImage;
  Ref<Label> shelemKittyTimerText, shelemKittyWaitingText;
  Ref<Node> modePanel;  // one line for what only some modes count
  Ref<Label> modeText;

  ResultPanel win, lose;
  Ref<Button> settingsButton, chatButton, stickerButton;  // what they open is built elsewhere
  Ref<Button> btnGiveUp, btnGiveUpInSettings, btnConfirmGiveUp, btnCancelGiveUp;
  Ref<Node> giveUpConfirmPanel, reconnectingPanel;
  Ref<Label> giveUpText;  // what it would mean
  Ref<Node> friendRequestConfirmPanel;
  Ref<Button> btnConfirmFriendRequest, btnCancelFriendRequest;
  TableToast toastMessage, bidToast, warningToast;
  Ref<ThrowableAnimator> throwableAnimator;
  std::string mainMenuSceneName = "Menu";

  // --- Who sits where
  int ToSeatIndex(int playerIndex) const { return (playerIndex - Own() + 4) % 4; }
  int ToPlayerIndex(int seatIndex) const { return (seatIndex + Own()) % 4; }
  TableSeat& SeatOf(int playerIndex) const { return *seats[static_cast<size_t>(ToSeatIndex(playerIndex))]; }
  // None for a place that nobody has taken.
  const SessionMember* Member(int playerIndex) const;
  std::string GetPlayerNickname(int playerIndex) const;
  std::string GetPlayerAccountId(int playerIndex) const;
  Picture GetPlayerAvatarSprite(int playerIndex) const;

  // --- What the table says
  void ShowActivePlayer(int playerIndex);  // for whom everybody waits; -1 for nobody
  void ShowToastMessage(std::string_view message);
  void ShowBidToast(std::string_view title, std::string_view message);
  void ShowWarningToast(std::string_view message);
  void PlayCutEffectForPlayer(int playerIndex);

  // --- Strangers at the table
  void SetupFriendButtons();
  void OnClick_AddFriendInGame(int seatIndex);
  void ExecuteSendFriendRequest(int seatIndex, const std::string& accountId);
  void FetchAndSetPlayersAge();
  static std::string GetFormattedAgeText(int totalDays);

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  int Own() const { return std::max(session->MyPlayerIndex(), 0); }
  Routine SetupSeats();
  void ShowPlayers();
  void EndFriendRequest(Ref<Button> button, bool succeeded);
  void HandleThrowableReceived(int senderPlayerIndex, int targetPlayerIndex, const std::string& itemId);

  std::vector<std::unique_ptr<TableLogic>> logic;
  float reconnectHideCooldown = 0;
  float stalledSeconds = 0;
};

// The match's screen, built asleep under a node that fills the screen.
DoviUIManager& TableLayout(Node& parent, DoviGameSession& session);

}  // namespace table
