// The way from a chosen table, or a friendly room, into a match.
#pragma once

#include <array>

#include "match/TableConfig.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "server_client/services/Lobby.h"
#include "ui_kit/UVRoulette.h"

namespace shell {

class MatchmakingManager : public Component {
 public:
  Ref<Node> matchmakingPanel;
  Ref<Label> timerText;  // whole seconds
  std::array<Ref<ui_kit::UVRoulette>, 4> playerAvatarRoulettes;
  std::array<Ref<Label>, 4> playerNameTexts;
  Picture defaultAvatarSprite;
  Ref<Button> cancelButton;
  server_client::QuarnServer::LobbyRef currentLobby;
  bool isMatching = false;
  float matchTimer = 0;
  bool timerStarted = false;
  match::GameModeConfig selectedMode;

  // What the panel says of the table that is being looked for.
  Ref<Label> tableText, rewardText;
  Ref<Image> tableImage;

  void StartMatchmaking(const match::GameModeConfig&) {}
  void CancelMatchmaking() {}
};

MatchmakingManager& MatchmakingLayout(Node& screen);

}  // namespace shell
