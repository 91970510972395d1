// The scenes of the shell, and what lives as long as the app.
#pragma once

#include "platform/objects/Node.h"

namespace shell {

void LoginScene(Node& root);  // "LoginScene"
void MenuScene(Node& root);   // "Menu"
// Shown alone when the app already runs with this data folder: two would log each other out.
void AlreadyOpenScene(Node& root);  // "AlreadyOpen"

// Sounds, diagnostics and the session-loss log, made once before the first scene.
void MakeKeptObjects();

}  // namespace shell
