// How long something still takes, as a clock shows it.
#pragma once

#include <string>

#include "platform/time/DateTime.h"

namespace economy {

std::string CountdownText(TimeSpan left);  // "30:05:09": any number of hours

}  // namespace economy
