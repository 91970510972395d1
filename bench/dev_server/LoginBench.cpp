// How long a new player waits for the menu on a slow link, and what comes over it until all of the menu is
// there.
#include "bench/dev_server/SlowLink.h"
#include "tests/support/Puppet.h"

namespace {

using namespace bench;

struct Login {
  double seconds = 1000;
  int64_t bytes = 0;
};

Login Measure(double delay, double bytesPerSecond) {
  ServerProgram server;
  SlowLink link(server.port, delay, bytesPerSecond);
  platform::TempFolder data;
  Puppet player(link.Port(), data.path);
  if (player.Do("scene Menu").empty()) return {};
  double seconds = Now() - link.Opened();
  player.Do("live 5");  // the menu fetches what its pages show
  return {seconds, link.Received()};
}

const Rows rows([] {
  Login fast = Measure(0, 1e9), slow = Measure(0.3, 20'000);
  Rows::Print("a newcomer's login and menu, over the link",
              fmt::format("{:.1f} KB", 1e-3 * static_cast<double>(slow.bytes)), "25 KB",
              slow.bytes <= 25'000);
  Rows::Print("a newcomer's way to the menu, at 300 ms and 20 KB/s",
              fmt::format("{:.1f} s (without a delay {:.1f} s)", slow.seconds, fast.seconds), "3 s",
              slow.seconds <= 3);
});

}  // namespace
