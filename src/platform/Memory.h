// Fresh pages are slow: the first screens and the first login would stand still for them.
#pragma once

#include <cstddef>

#include "platform/Namespaces.h"

namespace platform::Memory {

// The first thing that main does. What is freed is kept for the next need, and so much of it is made ready in
// the background.
void Prepare(size_t bytes = size_t{24} << 20);

}  // namespace platform::Memory
