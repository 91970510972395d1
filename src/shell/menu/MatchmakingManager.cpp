#include "shell/menu/MatchmakingManager.h"

#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/GameModes.h"
#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "server_client/core/MatchBinding.h"
#include "server_client/core/QuarnServer.h"
#include "sessions/SessionFrames.h"
#include "shell/menu/GameTables.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"
#include "ui_kit/UIAudioManager.h"

namespace shell {
namespace {

using card_core::DoviMatchConfig;
using framework::FlexData;
using match::CurrencyType;
namespace CurrencyManager = economy::CurrencyManager;
using match::GameModeConfig;
using server_client::QuarnServer::Lobby;
namespace QuarnServer = server_client::QuarnServer;

constexpr double kSessionPatience = 20;  // seconds from the answer until the match is there
constexpr double kAnswerPatience = 20;   // seconds between looks for a match whose answer was lost
constexpr char kFriendlyMatch[] = "FriendlyMatch";
constexpr char kSearching[] = "در حال جستجو...";

int WinsNeeded(const GameModeConfig& mode) {
  auto own = DoviMatchConfig::TryGetWinsNeededForMode(mode.modeName);
  return own ? card_core::GameModes::ResolveWinsNeeded(mode.modeName, mode.handsPerRound, *own)
             : mode.handsPerRound;
}

const char* MatchName(const GameModeConfig& table) {
  const card_core::GameMode* mode = card_core::GameModes::Find(table.modeName);
  return mode ? mode->MatchName : "main";
}

}  // namespace

int SeatOf(const Lobby& lobby, size_t member) {
  auto index = static_cast<int>(member);
  const FlexData& input = lobby.Members[member].InputFlexData;
  return input.Exist("Seat") ? input["Seat"].asIntDef(index) : index;
}

void MatchmakingManager::OnCreate() { Instance = this; }

void MatchmakingManager::OnStart() {
  matchmakingPanel->SetActive(false);
  Listen(cancelButton->onTap, [this] { CancelMatchmaking(); });
  match::TableConfigManager::FetchTablesConfig([](bool loaded) {
    if (!loaded) Log::Warning("[Matchmaking] Failed to load table configs.");
  });
}

void MatchmakingManager::OnDestroy() {
  if (isMatching && UIAudioManager::Instance) UIAudioManager::Instance->StopLoopingSound("MatchmakingLoop");
}

// --- A table

void MatchmakingManager::StartMatchmaking(const GameModeConfig& config) {
  if (!QuarnServer::IsConnected() || isMatching) return;
  selectedMode = config;
  if (config.entryType != CurrencyType::Coin && config.entryType != CurrencyType::Cash) return;
  // The server takes the fee. Without the dialog it refuses by itself.
  auto* shortage = economy::NotEnoughCurrencyManager::Instance.Get();
  bool inCoins = config.entryType == CurrencyType::Coin;
  bool enough = inCoins ? CurrencyManager::HasEnoughCoin(config.entryCost)
                        : CurrencyManager::HasEnoughCash(config.entryCost);
  if (enough || !shortage) return StartActualMatch();
  if (inCoins)
    shortage->HandleCoinShortage(config.entryCost, Bind(this, [this](int32_t cash) { PayWithCash(cash); }),
                                 {});
  else
    shortage->HandleCashShortage(config.entryCost, {});
}

// The player sees at once that the way to the table has begun, and can still leave it. Whoever has left while
// the coins were on their way keeps them, and no match begins.
void MatchmakingManager::PayWithCash(int32_t cash) {
  if (!QuarnServer::IsConnected() || isMatching) return;
  OpenSearch();
  int number = ++request;
  auto goOn = [this, number] {
    if (number != request) return;
    isMatching = false;
    CurrencyManager::HasEnoughCoin(selectedMode.entryCost) ? StartActualMatch() : ResetMatchmaking();
  };
  CurrencyManager::ExchangeCashForCoin(
      cash, Bind(this, goOn), Bind(this, [this, goOn](const std::string& error) {
        Log::Error("[Matchmaking] " + error);
        CurrencyManager::Refresh(Bind(this, goOn));  // it may be done all the same
      }));
}

void MatchmakingManager::OpenSearch() {
  isMatching = true;
  isFriendly = match::CurrentTable->IsFriendlyMatch = false;
  ShowTable();
  AutoPanelAnimator::OpenPopup(matchmakingPanel);
  if (UIAudioManager::Instance) UIAudioManager::Instance->PlayLoopingSound("MatchmakingLoop");
  ShowSlots();
  matchTimer = 0;
  timerStarted = true;
}

void MatchmakingManager::StartActualMatch() {
  if (!QuarnServer::IsConnected() || isMatching) return;
  OpenSearch();
  match::CurrentTable->CurrentMode = selectedMode;
  match::TableConfigManager::SaveActiveMode(selectedMode);
  int wins = WinsNeeded(selectedMode);
  DoviMatchConfig::I().ApplyRules(selectedMode.modeName, wins, true);

  FlexData input;
  input.Set("ModeName", selectedMode.modeName);
  input.Set("WinsNeeded", wins);
  selectedMode.DeclareSettings(input);
  Ask(MatchName(selectedMode), input);
}

void MatchmakingManager::ShowTable() {
  bool cash = selectedMode.rewardType == CurrencyType::Cash;
  tableText->SetText(selectedMode.titleFa);
  tableImage->SetPicture(Picture::Load(PictureOfMode(selectedMode.modeName)));
  rewardImage->SetPicture(Picture::Load(cash ? kCash : kCoin));
  rewardText->SetText(Amount(selectedMode.rewardAmount));
}

// --- A friendly room

void MatchmakingManager::StartFriendlyMatchNetwork(const std::string& roomCode, int handsCount,
                                                   Callback<const LobbyRef&> onLobbyUpdated) {
  if (!QuarnServer::IsConnected() || isMatching) return;
  isMatching = true;
  isFriendly = match::CurrentTable->IsFriendlyMatch = true;
  onLobbyUpdatedCallback = std::move(onLobbyUpdated);
  DoviMatchConfig::I().ApplyRules("Friendly", handsCount, true);

  FlexData input;
  input.Set("ModeName", "Friendly");
  input.Set("RoomCode", roomCode);
  input.Set("HandsCount", handsCount);
  input.Set("WinsNeeded", handsCount);
  Ask(kFriendlyMatch, input);
}

// --- The search

void MatchmakingManager::Ask(const char* matchName, const FlexData& input) {
  int number = ++request;
  QuarnServer::SetHasGameSession(false);  // whoever asks for a match has left the last one
  QuarnServer::Match::Make(
      matchName, input,
      Bind(this,
           [this, number, friendly = isFriendly](const MatchResult& result) {
             if (friendly && number != request && result.Status == QuarnServer::Status::Success)
               return GiveUp(result);
             OnAnswer(number, result);
           }),
      Bind(this, [this, number](const LobbyRef& lobby) { OnActiveLobby(number, lobby); }));
  if (!isFriendly) ExpectMatch();  // friends wait until their host begins
}

void MatchmakingManager::ExpectMatch() {
  waiting.Stop();
  waiting = Run(WaitForAnswer());
}

Routine MatchmakingManager::WaitForAnswer() {
  while (true) {
    co_await Seconds(kAnswerPatience);
    LookForLostMatch();
  }
}

void MatchmakingManager::LookForLostMatch() {
  auto look = [this, number = request](const QuarnServer::Match::GameHistoryResult& history) {
    bool isRunning = std::ranges::any_of(history.Items, &QuarnServer::Match::MatchItem::Live);
    if (isRunning && number == request && !QuarnServer::HasGameSession()) Scenes::Load("LoginScene");
  };
  QuarnServer::Match::History(isFriendly ? kFriendlyMatch : MatchName(selectedMode), Bind(this, look), 1, 1);
}

// The room was left in the moment in which its match began.
void MatchmakingManager::GiveUp(const MatchResult& result) {
  QuarnServer::Send(sessions::SessionFrames::Giveup(framework::Util::CalculateHash(result.Id)), false, true);
  QuarnServer::GetCurrentSessionMatch() = {};
  QuarnServer::SetHasGameSession(false);
}

void MatchmakingManager::OnAnswer(int number, const MatchResult& result) {
  bool found = result.Status == QuarnServer::Status::Success;
  // A match that was made before the server heard of the cancellation is paid for: it is played.
  if (number != request && (isMatching || !found)) return;
  CurrencyManager::Refresh();
  if (found) {
    timerStarted = false;
    waiting.Stop();
    waiting = Run(WaitForSession());
  } else if (isFriendly) {
    Log::Error("[Matchmaking] Friendly Match Failed! Status: Faild");
    Fail();
  } else {
    ResetMatchmaking();
    match::TableConfigManager::FetchTablesConfig();  // it may be closed, or cost more by now
  }
}

void MatchmakingManager::Fail() {
  CancelMatchmaking();
  if (isFriendly) onLobbyUpdatedCallback(nullptr);
}

Routine MatchmakingManager::WaitForSession() {
  double latest = Clock::Time() + kSessionPatience;
  while (!QuarnServer::HasGameSession()) {
    if (Clock::Time() >= latest) {
      Log::Error("[Matchmaking] Session creation timed out!");
      Fail();
      co_return;
    }
    co_await NextFrame();
  }
  DropLobby();
  isMatching = false;
  if (UIAudioManager::Instance) UIAudioManager::Instance->StopLoopingSound("MatchmakingLoop");
  Scenes::Load("GameScene - Copy");
}

void MatchmakingManager::OnFrame() {
  if (!timerStarted) return;
  matchTimer += Clock::DeltaTime();
  timerText->SetText(std::to_string(static_cast<int>(matchTimer)));
}

void MatchmakingManager::CancelMatchmaking() {
  // Without a lobby the server is told once it reports one.
  if (currentLobby)
    QuarnServer::Match::Cancel(Bind(this, [this, wasFriendly = isFriendly](const auto& result) {
      CurrencyManager::Refresh();
      if (!result.Success && !wasFriendly && !isMatching) LookForLostMatch();
    }));
  ResetMatchmaking();
}

void MatchmakingManager::ResetMatchmaking() {
  ++request;
  waiting.Stop();
  if (UIAudioManager::Instance) UIAudioManager::Instance->StopLoopingSound("MatchmakingLoop");
  isMatching = timerStarted = false;
  match::CurrentTable->IsFriendlyMatch = false;
  matchTimer = 0;
  for (auto& roulette : playerAvatarRoulettes) roulette->ResetSlot(defaultAvatarSprite);
  AutoPanelAnimator::ClosePopup(matchmakingPanel);
  DropLobby();
  CurrencyManager::Refresh();
}

// --- The lobby

void MatchmakingManager::OnActiveLobby(int number, const LobbyRef& lobby) {
  if (number == request) return FollowLobby(lobby);
  QuarnServer::Match::Cancel([](const QuarnServer::CancelledMatchResult&) { CurrencyManager::Refresh(); });
}

void MatchmakingManager::FollowLobby(const LobbyRef& lobby) {
  currentLobby = lobby;
  lobbyEars = std::make_unique<Tracked>();
  auto changed = [this](auto&...) { LobbyChanged(); };
  lobby->OnEnterMember.Add(Bind(*lobbyEars, changed));
  lobby->OnExitMember.Add(Bind(*lobbyEars, changed));
  lobby->OnSwitch.Add(Bind(*lobbyEars, changed));
  lobby->OnReceivedMessage.Add(Bind(*lobbyEars, [this](const Lobby::Member& sender, const std::string& text) {
    OnLobbyMessage(sender, text);
  }));
  LobbyChanged();
}

void MatchmakingManager::DropLobby() {
  currentLobby = nullptr;
  lobbyEars = nullptr;
}

void MatchmakingManager::LobbyChanged() {
  ShowSlots();
  if (isFriendly) onLobbyUpdatedCallback(currentLobby);
}

void MatchmakingManager::ShowSlots() {
  size_t count = currentLobby ? currentLobby->Members.size() : 0;
  for (size_t i = 0; i < playerNameTexts.size(); ++i) {
    UVRoulette& roulette = *playerAvatarRoulettes[i];
    if (i < count) {
      const QuarnServer::AccountInfo& player = currentLobby->Members[i].AccountInfo;
      playerNameTexts[i]->SetText(player.Nickname.empty() ? "???" : player.Nickname);
      // A face that rolls in already is left to it when somebody else comes.
      if (faces[i] == player.AccountId) continue;
      faces[i] = player.AccountId;
      roulette.StartSpinning();
      roulette.StopAtAvatar(AvatarOf(player.Avatar));
    } else {
      faces[i].reset();
      playerNameTexts[i]->SetText(isMatching ? kSearching : "");
      isMatching ? roulette.StartSpinning() : roulette.ResetSlot(defaultAvatarSprite);
    }
  }
}

void MatchmakingManager::SendLobbyMessage(std::string_view message) {
  if (currentLobby) currentLobby->SendMessage(message);
}

// Only the host's word counts.
void MatchmakingManager::OnLobbyMessage(const Lobby::Member& sender, const std::string& message) {
  if (!currentLobby || !sender.AccountInfo.IsSameAs(currentLobby->Members.front().AccountInfo)) return;
  for (int hands : DoviMatchConfig::FriendlyHands)
    if (message == fmt::format("SYNC_HANDS_{}", hands)) {
      DoviMatchConfig::I().ApplyRules("Friendly", hands, true);
      onHandsChosen(hands);
    }
  if (message == "SWAP_PLAYERS_1") ProcessLocalSwap(1);
  if (message == "SWAP_PLAYERS_2") ProcessLocalSwap(2);
  if (message == "REFRESH_SEATS") LobbyChanged();
  if (message == "PLAY_WITH_BOT") onMatchBegins();
}

void MatchmakingManager::ProcessLocalSwap(int swapType) {
  if (!currentLobby) return;
  int other = swapType == 1 ? 2 : 3;
  std::vector<std::pair<size_t, int>> moves;
  for (size_t i = 0; i < currentLobby->Members.size(); ++i) {
    int seat = SeatOf(*currentLobby, i);
    if (seat == 1 || seat == other) moves.emplace_back(i, seat == 1 ? other : 1);
  }
  for (auto [member, seat] : moves) currentLobby->Members[member].InputFlexData.Set("Seat", seat);
  LobbyChanged();
}

}  // namespace shell
