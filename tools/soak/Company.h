// A page lies open while something happens elsewhere: all pages with all events.
#pragma once

#include <string>

#include "platform/Json.h"
#include "tools/soak/Options.h"

namespace soak {

size_t CompanySize();                    // so many encounters there are
std::string CompanyName(unsigned seed);  // "clan chat, a member leaves the clan"
platform::JsonObject RunCompany(const Options& options);

}  // namespace soak
