// What tests with real sockets share: waiting, and a certificate for 127.0.0.1 that nobody else trusts.
#pragma once

#include <gtest/gtest.h>

#include "platform/MainThread.h"
#include "platform/net/Certificate.h"
#include "platform/net/Http.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"

namespace platform {

inline const Certificate& TestCertificate() {
  static const Certificate made = Certificate::ForLoopback();
  return made;
}

// Runs the main thread's queue until the condition holds.
inline bool WaitFor(const std::function<bool()>& condition, double seconds = 30) {
  auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (true) {
    MainThread::RunPending();
    if (condition()) return true;
    if (std::chrono::steady_clock::now() > end) return false;
    MainThread::WaitForPending(0.002);
  }
}

class NetTest : public testing::Test {
 protected:
  NetTest() {
    TrustOnly(TestCertificate().certificate);
    MainThread::Reset();
    NetThread::SetSpeed(1);
    NetThread::Start();
  }
  ~NetTest() override {
    Http::Stop();
    NetThread::Stop();
    MainThread::Reset();
  }
};

}  // namespace platform
