// What the screens of the shell are made of, beyond the common widgets.
#pragma once

#include "platform/ui/Theme.h"

namespace shell {

// Fills the parent with the night blue background, light from above and a quiet pattern of card suits.
Node& Backdrop(Node& parent, std::string name);

// A soft round light behind what matters.
Node& Glow(Node& parent, Color color, Vec2 size);

// The game's emblem over its name. It stands at the same place of the login and of the menu, so that the one
// turns into the other.
Node& Crest(Node& parent);

// A sign on a round disc.
Node& RoundSign(Node& parent, const char* icon, Color color, float size, Color signColor = {1, 1, 1});
Button& RoundButton(Node& parent, const char* icon, std::string name);

// A row of a settings panel; its switch goes to the end.
Node& SettingRow(Node& panel, const char* icon, std::string_view title);

// A page whose feature is not part of the app yet: its sign, its name unless it stands elsewhere, what it
// will hold.
Node& ComingPage(Node& parent, const char* icon, std::string_view title, std::string_view note);

// A popup crowned with a sign; what follows stands below. It opens through the popup animator.
Node& MessagePopup(Node& parent, std::string name, const char* icon, std::string_view title, Color color);
Node& EmblemPopup(Node& parent, std::string name, std::string_view title, float height);

// Across the whole popup, and it gives way under the finger.
Button& Wide(Button& button);

}  // namespace shell
