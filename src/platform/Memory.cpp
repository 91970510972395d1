#include "platform/Memory.h"

#include <malloc.h>

#include <cstdlib>
#include <thread>

namespace platform {

void Memory::Prepare(size_t bytes) {
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 31 << 20);  // above what is prepared: that must come from the heap itself
  auto* block = static_cast<volatile char*>(std::malloc(bytes));
  if (!block) return;
  std::thread([block, bytes] {
    constexpr size_t kPage = 4096;
    for (size_t at = 0; at < bytes; at += kPage) block[at] = 0;
    std::free(const_cast<char*>(block));
  }).detach();
}

}  // namespace platform
