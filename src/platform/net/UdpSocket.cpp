#include <netinet/in.h>

#include <boost/asio/basic_datagram_socket.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>

#include "platform/net/NetLoop.h"
#include "platform/net/Sockets.h"

namespace platform {

namespace asio = boost::asio;
using asio::ip::udp;
using boost::system::error_code;

struct UdpSocket::Impl : Open, std::enable_shared_from_this<Impl> {
  asio::basic_datagram_socket<udp, asio::io_context::executor_type> socket{NetLoop::Io()};
  std::vector<uint8_t> buffer = std::vector<uint8_t>(64 << 10);
  std::shared_ptr<std::function<void(std::span<const uint8_t>)>> received;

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
                           if (!error) (*told)({self->buffer.data(), count});
                           if (self->received) self->Read();
                         });
  }
};

UdpSocket::UdpSocket(const Stream& beside, std::function<void(std::span<const uint8_t>)> received)
    : impl(std::make_shared<Impl>()) {
  error_code bad;
  if (NetLoop::IsStopping()) return;
  udp::endpoint end;
  auto length = static_cast<socklen_t>(end.capacity());
  if (getpeername(beside.Handle(), end.data(), &length) != 0) return;
  end.resize(length);
  impl->socket.open(end.protocol(), bad);
  if (!bad) impl->socket.set_option(asio::socket_base::reuse_address(true), bad);
  if (!bad) impl->socket.connect(end, bad);
  if (bad) return;
  int mayFragment = IP_PMTUDISC_DONT;
  setsockopt(impl->socket.native_handle(), IPPROTO_IP, IP_MTU_DISCOVER, &mayFragment, sizeof mayFragment);
  impl->received = std::make_shared<std::function<void(std::span<const uint8_t>)>>(std::move(received));
  impl->Read();
}

UdpSocket::~UdpSocket() { impl->End(); }

void UdpSocket::Send(std::span<const uint8_t> datagram) {
  error_code lost;
  if (impl->socket.is_open()) impl->socket.send(asio::buffer(datagram.data(), datagram.size()), 0, lost);
}

}  // namespace platform
