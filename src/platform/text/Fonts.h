// The fonts of every text, from the assets: no other font of the machine is looked at.
#pragma once

#include "platform/Namespaces.h"

struct _PangoContext;

namespace platform::Fonts {

// Text is laid out at this one size and scaled when it is drawn: breaks then match at every size.
constexpr float kNominalSize = 32;
constexpr const char* kFamily = "Vazirmatn";

struct Metrics {
  float ascent, descent;  // at the nominal size
};

_PangoContext* Context(bool rightToLeft);
const Metrics& LineMetrics();

}  // namespace platform::Fonts
