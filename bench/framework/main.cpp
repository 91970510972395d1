#include <malloc.h>

#include "bench/Rows.h"

int main() {
  // As the app has it: what is freed is kept, else the rows measure the system's fresh pages.
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 31 << 20);
  bench::Rows::PrintAll();
}
