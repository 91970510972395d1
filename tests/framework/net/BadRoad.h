// A stretch of network between a client and a server, as seen from a lift: it passes bytes on in pieces of
// any length, late, and from time to time it falls silent or breaks in the middle of a byte's journey.
// Everything it does is drawn from a seed.
#pragma once

#include <netinet/tcp.h>

#include <atomic>
#include <list>
#include <random>
#include <thread>

#include "tests/framework/net/RawPeer.h"

namespace framework {

class BadRoad {
 public:
  // `silence`: the longest one, in real seconds.
  BadRoad(int serverPort, uint32_t seed, double silence)
      : serverPort(serverPort), silence(silence), random(seed), thread([this] { Work(); }) {}
  ~BadRoad() {
    stop = true;
    thread.join();
  }

  int Port() const { return server.port; }
  // Until then the road is good.
  void BeginTrouble() { trouble = true; }
  int Breaks() const { return breaks; }

 private:
  using Time = std::chrono::steady_clock;
  struct Pair {
    int ends[2];
    int64_t left = -1;  // bytes until the next trouble; below 0: not drawn yet
    bool mayFallSilent = false;
    Time::time_point silentUntil{};
    bool broken = false;
  };

  int64_t Below(int64_t limit) { return static_cast<int64_t>(random() % static_cast<uint64_t>(limit)); }

  void Work() {
    while (!stop) {
      std::vector<pollfd> waiting{{server.Handle(), POLLIN, 0}};
      for (auto& pair : pairs)
        for (int end : pair.ends)
          waiting.push_back({pair.silentUntil == Time::time_point{} ? end : -1, POLLIN, 0});
      ::poll(waiting.data(), waiting.size(), 2);
      size_t at = 1;
      for (auto& pair : pairs)
        for (int side : {0, 1})
          if (waiting[at++].revents && !pair.broken) Pass(pair, side);
      for (auto& pair : pairs)
        if (pair.silentUntil != Time::time_point{} && Time::now() > pair.silentUntil) Break(pair);
      pairs.remove_if([](auto& pair) { return pair.broken; });
      if (waiting[0].revents) Join(::accept(server.Handle(), nullptr, nullptr));
    }
    for (auto& pair : pairs) Break(pair);
  }

  void Join(int client) {
    int other = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in there{.sin_family = AF_INET,
                      .sin_port = htons(static_cast<uint16_t>(serverPort)),
                      .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int on = 1;
    for (int end : {client, other}) ::setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    if (::connect(other, reinterpret_cast<sockaddr*>(&there), sizeof there) == 0) {
      pairs.push_back({{client, other}});
    } else {
      ::close(client);
      ::close(other);
    }
  }

  void Pass(Pair& pair, int side) {
    uint8_t piece[16384];
    auto count = ::recv(pair.ends[side], piece, static_cast<size_t>(1 + Below(sizeof piece)), 0);
    if (count <= 0) return Break(pair);
    if (trouble) {
      if (pair.left < 0) {
        pair.mayFallSilent = Below(4) != 0;
        pair.left = Below(pair.mayFallSilent ? 150000 : 700);  // or it breaks within the handshakes
      }
      count = std::min<int64_t>(count, pair.left);
      pair.left -= count;
      if (Below(50) == 0) std::this_thread::sleep_for(std::chrono::microseconds(Below(3000)));
    }
    if (count > 0) ::send(pair.ends[1 - side], piece, static_cast<size_t>(count), MSG_NOSIGNAL);
    if (!trouble || pair.left > 0) return;
    if (pair.mayFallSilent && Below(15) == 0)
      pair.silentUntil =
          Time::now() + std::chrono::microseconds(static_cast<int64_t>(silence * Below(1000000)));
    else
      Break(pair);
  }

  void Break(Pair& pair) {
    if (std::exchange(pair.broken, true)) return;
    ++breaks;
    linger abrupt{1, 0};
    if (Below(2)) ::setsockopt(pair.ends[Below(2)], SOL_SOCKET, SO_LINGER, &abrupt, sizeof abrupt);
    for (int end : pair.ends) ::close(end);
  }

  RawServer server;
  const int serverPort;
  const double silence;
  std::mt19937_64 random;
  std::list<Pair> pairs;
  std::atomic<bool> stop = false, trouble = false;
  std::atomic<int> breaks = 0;
  std::thread thread;
};

}  // namespace framework
