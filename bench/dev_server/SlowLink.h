// A phone's link to the game server, on a bad evening: every byte takes its time, and only so many come
// through in a second.
#pragma once

#include <netinet/tcp.h>

#include <atomic>
#include <deque>
#include <list>
#include <thread>

#include "bench/Rows.h"
#include "tests/framework/net/RawPeer.h"

namespace bench {

class SlowLink {
 public:
  // `delay`: there and back, in seconds.
  SlowLink(int serverPort, double delay, double bytesPerSecond)
      : serverPort(serverPort), delay(delay / 2), rate(bytesPerSecond), thread([this] { Work(); }) {}
  ~SlowLink() {
    stop = true;
    thread.join();
  }

  int Port() const { return server.port; }
  double Opened() const { return opened; }       // when a client first came, on the clock of Now
  int64_t Received() const { return received; }  // by clients, in bytes

 private:
  struct Way {
    int from, to;
    bool isDown;
    double free = 0;                                            // when the next byte can go
    std::deque<std::pair<double, framework::Octets>> underWay;  // with the time of their arrival
  };

  void Work() {
    while (!stop) {
      std::vector<pollfd> waiting{{server.Handle(), POLLIN, 0}};
      for (Way& way : ways) waiting.push_back({way.from, POLLIN, 0});
      ::poll(waiting.data(), waiting.size(), 1);
      size_t at = 1;
      for (Way& way : ways) {
        if (waiting[at++].revents) Take(way);
        for (; !way.underWay.empty() && way.underWay.front().first <= Now(); way.underWay.pop_front()) {
          auto& bytes = way.underWay.front().second;
          if (way.isDown) received += static_cast<int64_t>(bytes.size());
          if (::send(way.to, bytes.data(), bytes.size(), MSG_NOSIGNAL) < 0) way.from = -1;
        }
      }
      if (waiting[0].revents) Join(::accept(server.Handle(), nullptr, nullptr));
    }
    for (Way& way : ways) ::close(way.to);
  }

  void Join(int client) {
    if (opened == 0) opened = Now();
    int there = ::socket(AF_INET, SOCK_STREAM, 0), on = 1;
    sockaddr_in address{.sin_family = AF_INET,
                        .sin_port = htons(static_cast<uint16_t>(serverPort)),
                        .sin_addr = {htonl(INADDR_LOOPBACK)}};
    for (int end : {client, there}) ::setsockopt(end, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    if (::connect(there, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) return;
    double open = Now() + 2 * delay;  // the handshake went there and back
    ways.push_back({client, there, false, open, {}});
    ways.push_back({there, client, true, open, {}});
  }

  void Take(Way& way) {
    framework::Octets bytes(1400);
    auto count = ::recv(way.from, bytes.data(), bytes.size(), 0);
    if (count <= 0) {
      way.from = -1;
      return;
    }
    bytes.resize(static_cast<size_t>(count));
    way.free = std::max(way.free, Now()) + static_cast<double>(count) / rate;
    way.underWay.emplace_back(way.free + delay, std::move(bytes));
  }

  framework::RawServer server;
  int serverPort;
  double delay, rate;
  std::atomic<bool> stop = false;
  std::atomic<double> opened = 0;
  std::atomic<int64_t> received = 0;
  std::list<Way> ways;
  std::thread thread;
};

}  // namespace bench
