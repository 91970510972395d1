#include "table/MatchResultUILogic.h"

#include "economy/MenuChestFlow.h"
#include "match/TableConfig.h"
#include "platform/Log.h"
#include "platform/objects/Frame.h"
#include "platform/text/TextBlock.h"
#include "server_client/core/QuarnServer.h"
#include "social/MatchVoiceController.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace table {

int32_t MatchResultUILogic::WithBooster(int32_t reward) {
  FlexData booster = QuarnServer::ClientFlexData()["Booster"];
  if (booster["ExpiryTime"].asDatetime() <= QuarnServer::ServerTime_utc()) return reward;
  float boosted = static_cast<float>(reward) * booster["Multiplier"].asFloatDef(1);
  // A damaged one counts as none.
  return std::abs(boosted) < 2147483648.f ? static_cast<int32_t>(boosted) : reward;
}

int32_t MatchResultUILogic::LostTrophies(int32_t trophies, int32_t penalty) {
  constexpr int32_t kBeginner = 500, kFull = 1000;
  if (trophies <= kBeginner) return 0;
  if (trophies < kFull)
    penalty =
        static_cast<int32_t>(static_cast<float>(trophies - kBeginner) / 500.f * static_cast<float>(penalty));
  return std::min(trophies, penalty);
}

void MatchResultUILogic::Initialize() {
  for (const ResultPanel* panel : {&parts.win, &parts.lose}) {
    panel->panel->SetActive(false);
    Listen(panel->backToMenuButton->onTap, [this] { OnBackToMenu(); });
  }
  Listen(session.OnMatchOver, [this](int winningTeam) { HandleMatchOver(winningTeam); });
}

void MatchResultUILogic::HandleMatchOver(int winningTeam) {
  bool isWon =
      session.IsZodarMode() ? session.ZodarWinnerIndex() == session.MyPlayerIndex() : winningTeam == MyTeam();
  const ResultPanel& panel = isWon ? parts.win : parts.lose;
  ShowPlayers(panel, winningTeam);
  ShowRewards(panel, isWon);
  AutoPanelAnimator::ArrivePopup(panel.panel);

  std::string room = session.ClientFlexData["MatchInfo"]["ChatRoomId"].asString();
  if (auto& voice = social::MatchVoiceController::Instance; voice && !room.empty())
    voice->SetupMatchVoice(room);  // the players may talk on
}

void MatchResultUILogic::ShowPlayers(const ResultPanel& panel, int winningTeam) {
  auto show = [&](int player, Image& avatar, Label& name) {
    avatar.SetPicture(ui.GetPlayerAvatarSprite(player));
    name.SetText(ui.GetPlayerNickname(player));
  };
  for (int i = 0; i < 2; ++i) {
    auto at = static_cast<size_t>(i);
    // In Zodar everybody plays alone: the winner, and the next two.
    int winner = session.IsZodarMode() ? session.ZodarWinnerIndex() : winningTeam + 2 * i;
    int loser =
        session.IsZodarMode() ? (session.ZodarWinnerIndex() + 1 + i) % kSeatCount : 1 - winningTeam + 2 * i;
    show(winner, *panel.winnerAvatars[at], *panel.winnerNames[at]);
    show(loser, *panel.loserAvatars[at], *panel.loserNames[at]);
  }
  panel.secondWinner->SetActive(!session.IsZodarMode());
  panel.loneWinnersCrown->SetActive(session.IsZodarMode());
  panel.winnerScoreText->node.Parent()->SetActive(!session.IsZodarMode());  // which has none
  int scores[] = {session.Team0MatchScore(), session.Team1MatchScore()};
  panel.winnerScoreText->SetText(Shown(scores[winningTeam == 0 ? 0 : 1]));
  panel.loserScoreText->SetText(Shown(scores[winningTeam == 0 ? 1 : 0]));
}

void MatchResultUILogic::ShowRewards(const ResultPanel& panel, bool isWon) {
  bool isFriendly = IsFriendlyMatch();
  shown = {.HasPendingRewards = true, .IsWin = isWon};
  panel.friendlyText->node.SetActive(isFriendly);
  panel.rewards->SetActive(!isFriendly);
  panel.noRoom->SetActive(isWon && !isFriendly && economy::HasNoRoomForChests());
  if (isFriendly) return;

  auto table = TableConfigManager::GetActiveMode();
  if (!table) {
    Log::Error("[Result] Active table reward config is unavailable after reconnect.");
    table = GameModeConfig{.rewardAmount = 0, .xpReward = 0, .winTrophy = 0, .loseTrophyPenalty = 0};
  }
  if (isWon) {
    bool isCash = table->rewardType == CurrencyType::Cash;
    int32_t amount = WithBooster(table->rewardAmount);
    panel.coinsText->SetText(Signed("+", amount));
    panel.currencyImage->SetPicture(Picture::Load(isCash ? kCash : "Pictures/Rewards/Coin"));
    shown.Coins = isCash ? 0 : amount;
    shown.XP = WithBooster(table->xpReward);
    shown.Trophies = table->winTrophy;
  } else {
    int32_t trophies = QuarnServer::ProfileFlexData()["Progress"]["Trophy"].asInt();
    shown.XP = table->xpReward;
    shown.Trophies = LostTrophies(trophies, table->loseTrophyPenalty);
  }
  panel.xpText->SetText(Signed("+", shown.XP));
  panel.trophyText->SetText(Signed(isWon ? "+" : "−", shown.Trophies));
}

void MatchResultUILogic::OnBackToMenu() {
  if (std::exchange(isReturningToMenu, true)) return;
  *RewardTransitionData = shown;
  Scenes::Load(ui.mainMenuSceneName);
}

}  // namespace table
