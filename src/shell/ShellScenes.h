// The scenes of the shell, and what lives as long as the app.
#pragma once

#include "platform/objects/Node.h"

namespace shell {

void LoginScene(Node& root);  // "LoginScene"
void MenuScene(Node& root);   // "Menu"
// In place of all others where this player's app runs already: two would take the account from each other.
void AlreadyOpenScene(Node& root);  // "AlreadyOpen"

// Sounds, diagnostics and the session-loss log, made once before the first scene.
void MakeKeptObjects();

}  // namespace shell
