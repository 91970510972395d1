// The scene of a match.
#pragma once

#include "match/DoviGameSession.h"

namespace table {

class DoviUIManager;

void GameScene(Node& root);  // "GameScene - Copy"

// Everything that the scene shows and sounds, around a session of the caller's.
DoviUIManager& MatchScreen(Node& root, DoviGameSession& session);

}  // namespace table
