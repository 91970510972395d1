// The keyboard that covers the lower part of a phone's screen. A desktop has none: there it only counts as
// shown while a text field is being written in, with the height that was asked for, so that layouts can be
// tried out.
#pragma once

#include "platform/objects/Event.h"

namespace platform::OnScreenKeyboard {

bool IsVisible();
float Height();                   // in canvas units, 0 while hidden
float LastHeight();               // as high as it is, or was, when shown; 0 where there is none
Event<bool, float>& OnChanged();  // visible, height

// Text fields call these.
void Show();
void Hide();

// 0 where letters come from a real keyboard.
void SimulateHeight(float units);

}  // namespace platform::OnScreenKeyboard
