// Memory that the system hands out for the first time is slow: without this the first screens would stutter.
#pragma once

#include <cstddef>

#include "platform/Namespaces.h"

namespace platform::Memory {

// Called first in main. From then on freed memory stays with the program, and a thread touches so many bytes
// of it in advance.
void Prepare(size_t bytes = size_t{24} << 20);

}  // namespace platform::Memory
