// The scene of a match.
#pragma once

#include "match/DoviGameSession.h"
#include "platform/objects/Node.h"

namespace table {

class DoviUIManager;

// What the app puts over the screen of every match.
using Overlay = std::function<void(Node& screen, DoviUIManager& table)>;
inline Global<std::vector<Overlay>> Overlays;

void GameScene(Node& root);  // "GameScene - Copy"

// Everything that the scene shows and sounds, around a session of the caller's.
DoviUIManager& MatchScreen(Node& root, DoviGameSession& session);

}  // namespace table
