// What the log counts as a scene begins, beside nodes and components. A number that grows from one visit of a
// scene to the next gives a leak away.
#pragma once

#include <functional>
#include <string>

#include "platform/Namespaces.h"

namespace platform::Census {

// While the program loads.
void Count(std::string what, std::function<size_t()> count);

}  // namespace platform::Census
