// The way from a chosen table, or a friendly room, into a match.
#pragma once

#include <array>

#include "match/TableConfig.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "server_client/services/Match.h"
#include "ui_kit/UVRoulette.h"

namespace shell {

// One search at a time. Each has a number, so that late answers to an older one are ignored. The match scene
// reads the chosen table from match::CurrentTable.
class MatchmakingManager : public Component {
 public:
  using LobbyRef = server_client::QuarnServer::LobbyRef;
  static inline Ref<MatchmakingManager> Instance;

  Ref<Node> matchmakingPanel;
  Ref<Label> timerText;  // whole seconds
  std::array<Ref<ui_kit::UVRoulette>, 4> playerAvatarRoulettes;
  std::array<Ref<Label>, 4> playerNameTexts;
  Picture defaultAvatarSprite;
  Ref<Button> cancelButton;
  // The chosen table, as the search panel shows it.
  Ref<Label> tableText, rewardText;
  Ref<Image> tableImage, rewardImage;

  // For a table's play button. Opens the shortage dialog when the player can't pay the fee.
  void StartMatchmaking(const match::GameModeConfig& config);
  void StartActualMatch();
  // For a friendly room. The callback gets the lobby after each change, and none when the server has refused.
  void StartFriendlyMatchNetwork(const std::string& roomCode, int handsCount,
                                 Callback<const LobbyRef&> onLobbyUpdated);
  void CancelMatchmaking();
  void ExpectMatch();  // from now on it is looked for, as its answer may get lost
  bool IsMatching() const { return isMatching; }

  // The host of the friendly room has chosen how many hands win, or begins the match.
  Event<int> onHandsChosen;
  Event<> onMatchBegins;
  void SendLobbyMessage(std::string_view message);
  // Type 1 exchanges seats 1 and 2, type 2 seats 1 and 3.
  void ProcessLocalSwap(int swapType);

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  using MatchResult = server_client::QuarnServer::MatchResult;
  void PayWithCash(int32_t cash);
  void Ask(const char* matchName, const framework::FlexData& input);
  void OnAnswer(int number, const MatchResult& result);
  void GiveUp(const MatchResult& result);
  void OnActiveLobby(int number, const LobbyRef& lobby);
  void FollowLobby(const LobbyRef& lobby);
  void DropLobby();
  void OnLobbyMessage(const server_client::QuarnServer::Lobby::Member& sender, const std::string& message);
  void LobbyChanged();
  void ShowSlots();
  void ShowTable();
  void OpenSearch();
  Routine WaitForAnswer();
  // A match may run, and be paid for, although the server's answer was lost: the login leads back to it.
  void LookForLostMatch();
  Routine WaitForSession();
  void Fail();
  void ResetMatchmaking();

  match::GameModeConfig selectedMode;
  LobbyRef currentLobby;
  std::array<std::optional<std::string>, 4> faces;  // by account
  std::unique_ptr<Tracked> lobbyEars;               // owns the handlers of the lobby's events
  Callback<const LobbyRef&> onLobbyUpdatedCallback;
  int request = 0;  // the number of the current search
  bool isMatching = false;
  bool isFriendly = false;
  float matchTimer = 0;
  bool timerStarted = false;
  RoutineHandle waiting;
};

// Where a member of a lobby sits.
int SeatOf(const server_client::QuarnServer::Lobby& lobby, size_t member);

MatchmakingManager& MatchmakingLayout(Node& screen);

}  // namespace shell
