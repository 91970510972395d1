// Between the window and the input.
#pragma once

#include "platform/Geometry.h"

namespace platform::Input {

void ReadWindow();  // queues what came since the last frame
// The system's keyboard and input methods: whether they are wanted, and where their words will stand.
void ExpectText(bool on);
void ShowWhereTextGoes(const Rect& canvasPlace);

}  // namespace platform::Input
