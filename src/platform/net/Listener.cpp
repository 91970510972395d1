#include <fmt/format.h>
#include <sys/resource.h>

#include <boost/asio/basic_socket_acceptor.hpp>
#include <boost/asio/basic_waitable_timer.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/context.hpp>

#include "platform/Log.h"
#include "platform/net/Door.h"
#include "platform/net/NetLoop.h"

namespace platform {

namespace asio = boost::asio;
namespace ssl = asio::ssl;
using asio::ip::tcp;
using boost::system::error_code;
using Executor = asio::io_context::executor_type;

namespace {

size_t MostStrangers() {
  rlimit handles{};
  getrlimit(RLIMIT_NOFILE, &handles);
  return std::clamp<size_t>(handles.rlim_cur / 4, 16, 1000);
}

}  // namespace

struct Listener::Impl : Open, std::enable_shared_from_this<Impl> {
  asio::basic_socket_acceptor<tcp, Executor> acceptor{NetLoop::Io()};
  asio::basic_waitable_timer<std::chrono::steady_clock, asio::wait_traits<std::chrono::steady_clock>,
                             Executor>
      pause{NetLoop::Io()};
  std::shared_ptr<Door> door = std::make_shared<Door>();
  int port = 0;

  void End() override {
    error_code ignored;
    acceptor.close(ignored);
    pause.cancel();
    door = nullptr;
  }

  void AcceptNext() {
    acceptor.async_accept(
        [self = shared_from_this()](error_code error, asio::basic_stream_socket<tcp, Executor> socket) {
          if (!self->door) return;
          auto& strangers = self->door->strangers;
          if (!strangers.empty() && (error || strangers.size() >= MostStrangers())) strangers.front()->End();
          int taken = error ? -1 : socket.release(error);
          if (!error) Welcome(taken, self->door);
          if (self->acceptor.is_open()) error ? self->Pause() : self->AcceptNext();
        });
  }

  // No handle is left. The next try would fail as fast as this one.
  void Pause() {
    pause.expires_after(std::chrono::milliseconds(50));
    pause.async_wait([self = shared_from_this()](const error_code&) {
      if (self->acceptor.is_open()) self->AcceptNext();
    });
  }
};

Listener::Listener(Options options, Accepted accepted, Requested requested) : impl(std::make_shared<Impl>()) {
  if (NetLoop::IsStopping()) return;
  auto& door = *impl->door;
  door.accepted = std::move(accepted);
  door.requested = std::move(requested);
  door.longest = options.longest;
  door.longestOfStrangers = options.longestOfStrangers;
  door.mostUnsent = options.mostUnsent;
  error_code bad;
  if (!options.certificate.empty()) {
    door.tls = std::make_shared<ssl::context>(ssl::context::tls_server);
    door.tls->use_certificate_chain(asio::buffer(options.certificate), bad);
    if (!bad) door.tls->use_private_key(asio::buffer(options.key), ssl::context::pem, bad);
  }
  tcp::endpoint here(asio::ip::address_v4::loopback(), static_cast<uint16_t>(options.port));
  if (!bad) impl->acceptor.open(here.protocol(), bad);
  if (!bad) impl->acceptor.set_option(tcp::acceptor::reuse_address(true), bad);
  if (!bad) impl->acceptor.bind(here, bad);
  if (!bad) impl->acceptor.listen(asio::socket_base::max_listen_connections, bad);
  if (bad) {
    Log::Error(fmt::format("[Network] Cannot listen on port {}: {}", options.port, bad.message()));
    return;
  }
  impl->port = impl->acceptor.local_endpoint(bad).port();
  impl->AcceptNext();
}

Listener::~Listener() { impl->End(); }
int Listener::Port() const { return impl->port; }

}  // namespace platform
