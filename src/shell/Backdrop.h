// What lies behind the screens of the shell.
#pragma once

#include "platform/ui/Theme.h"

namespace shell {

// Fills the parent with the night blue background and a quiet pattern of card suits.
Node& Backdrop(Node& parent, std::string name);

// A page whose feature is not part of the app yet: its sign, its name, and that it will come.
Node& ComingPage(Node& parent, const char* icon, std::string_view title);

// A popup with a sign above its title; what follows stands below. It opens through the popup animator.
Node& MessagePopup(Node& parent, std::string name, const char* icon, std::string_view title, Color color);

}  // namespace shell
