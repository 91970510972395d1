#include "bench/Rows.h"
#include "platform/MainThread.h"

int main() {
  platform::MainThread::Reset();
  bench::Rows::PrintAll();
}
