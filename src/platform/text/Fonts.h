// The fonts of all texts. They come from the assets; the machine's own fonts aren't used. Further ones are
// .ttf files in the assets' folder "Fonts"; a text names them by their family.
#pragma once

#include "platform/Namespaces.h"

struct _PangoContext;

namespace platform::Fonts {

// Text is laid out at this size and scaled when it is drawn, so that lines break alike at every size.
constexpr float kNominalSize = 32;
constexpr const char* kFamily = "Vazirmatn";  // the usual one; its line height holds for all fonts

struct Metrics {
  float ascent, descent;  // at the nominal size
};

_PangoContext* Context(bool rightToLeft);
const Metrics& LineMetrics();

}  // namespace platform::Fonts
