#include <fmt/format.h>
#include <netinet/in.h>

#include <boost/asio/basic_datagram_socket.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>

#include "platform/Log.h"
#include "platform/net/NetLoop.h"
#include "platform/net/Sockets.h"

namespace platform {

namespace asio = boost::asio;
using asio::ip::udp;
using boost::system::error_code;

struct UdpSocket::Impl : Open, std::enable_shared_from_this<Impl> {
  asio::basic_datagram_socket<udp, asio::io_context::executor_type> socket{NetLoop::Io()};
  std::vector<uint8_t> buffer = std::vector<uint8_t>(64 << 10);
  std::shared_ptr<Received> received;

  void End() override {
    error_code ignored;
    socket.close(ignored);
    received = nullptr;
  }

  void Read() {
    socket.async_receive(asio::buffer(buffer),
                         [self = shared_from_this()](const error_code& error, size_t count) {
                           auto told = self->received;
                           // "Refused" only says that an earlier datagram found nobody at home.
                           if (!told || (error && error != asio::error::connection_refused)) return;
                           if (!error) self->Tell(*told, {self->buffer.data(), count});
                           if (self->received) self->Read();
                         });
  }

  // One that fails costs only its datagram: the next are still read.
  static void Tell(const Received& told, std::span<const uint8_t> datagram) {
    try {
      told(datagram);
    } catch (const std::exception& error) {
      Log::Exception(fmt::format("[UdpSocket] A datagram failed: {}", error.what()));
    }
  }

  void Connect(const udp::endpoint& end, Received told) {
    error_code bad;
    if (NetLoop::IsStopping()) return;
    socket.open(end.protocol(), bad);
    if (!bad) socket.set_option(asio::socket_base::reuse_address(true), bad);
    if (!bad) socket.connect(end, bad);
    if (bad) return;
    int mayFragment = IP_PMTUDISC_DONT;
    setsockopt(socket.native_handle(), IPPROTO_IP, IP_MTU_DISCOVER, &mayFragment, sizeof mayFragment);
    received = std::make_shared<Received>(std::move(told));
    Read();
  }
};

UdpSocket::UdpSocket(const Stream& beside, Received received) : impl(std::make_shared<Impl>()) {
  udp::endpoint end;
  auto length = static_cast<socklen_t>(end.capacity());
  if (getpeername(beside.Handle(), end.data(), &length) != 0) return;
  end.resize(length);
  impl->Connect(end, std::move(received));
}

UdpSocket::UdpSocket(const std::string& address, int port, Received received)
    : impl(std::make_shared<Impl>()) {
  error_code bad;
  auto host = asio::ip::make_address(address, bad);
  if (!bad) impl->Connect({host, static_cast<uint16_t>(port)}, std::move(received));
}

UdpSocket::~UdpSocket() { impl->End(); }

StreamAddress UdpSocket::EndPoint() const {
  error_code bad;
  udp::endpoint end = impl->socket.remote_endpoint(bad);
  if (bad) return {};
  return {.host = end.address().to_string(), .port = end.port()};
}

void UdpSocket::Send(std::span<const uint8_t> datagram) {
  error_code lost;
  if (impl->socket.is_open()) impl->socket.send(asio::buffer(datagram.data(), datagram.size()), 0, lost);
}

}  // namespace platform
