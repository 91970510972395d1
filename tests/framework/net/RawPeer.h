// A peer written from the bytes of the wire: it knows nothing of the code under test.
#pragma once

#include <arpa/inet.h>
#include <fmt/format.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>
#include <string>
#include <vector>

namespace framework {

using Octets = std::vector<uint8_t>;

// "32 00 ff" and back.
inline Octets FromHex(std::string_view text) {
  Octets bytes;
  std::string digits;
  for (char letter : text)
    if (std::isxdigit(static_cast<unsigned char>(letter))) digits += letter;
  for (size_t i = 0; i + 1 < digits.size(); i += 2)
    bytes.push_back(static_cast<uint8_t>(std::stoi(digits.substr(i, 2), nullptr, 16)));
  return bytes;
}
inline std::string ToHex(const Octets& bytes) {
  std::string text;
  for (uint8_t byte : bytes) text += fmt::format("{}{:02x}", text.empty() ? "" : " ", byte);
  return text;
}

// One accepted TCP link. Reading gives up after a few seconds.
class RawLink {
 public:
  explicit RawLink(int handle) : handle(handle) {}
  RawLink(RawLink&& other) noexcept : handle(std::exchange(other.handle, -1)) {}
  RawLink& operator=(RawLink&& other) noexcept {
    std::swap(handle, other.handle);
    return *this;
  }
  ~RawLink() { Close(); }

  void Close() {
    if (handle >= 0) ::close(handle);
    handle = -1;
  }
  void Write(std::string_view hex) {
    Octets bytes = FromHex(hex);
    [[maybe_unused]] auto written = ::send(handle, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  }
  // Up to `count` bytes as hex; fewer when the client hangs up or stays silent.
  std::string Read(size_t count, int milliseconds = 5000) {
    Octets bytes(count);
    size_t got = 0;
    pollfd waiting{handle, POLLIN, 0};
    while (got<count&& ::poll(&waiting, 1, milliseconds)> 0) {
      auto more = ::recv(handle, bytes.data() + got, count - got, 0);
      if (more <= 0) break;
      got += static_cast<size_t>(more);
    }
    bytes.resize(got);
    return ToHex(bytes);
  }
  // The next link packet that isn't a sign of life: its type and payload as hex, "" at the end of the link.
  std::string ReadPacket(int milliseconds = 5000) {
    while (true) {
      Octets header = FromHex(Read(11, milliseconds));
      if (header.size() < 11) return "";
      size_t length = header[7] | header[8] << 8 | header[9] << 16 | static_cast<size_t>(header[10]) << 24;
      std::string payload = length ? Read(length, milliseconds) : "";
      if (header[0] != 8) return fmt::format("{:02x}{}{}", header[0], payload.empty() ? "" : ": ", payload);
    }
  }

 private:
  int handle;
};

// Listens on loopback.
class RawServer {
 public:
  explicit RawServer(bool v6 = false) : handle(::socket(v6 ? AF_INET6 : AF_INET, SOCK_STREAM, 0)) {
    int on = 1;
    ::setsockopt(handle, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in6 six{.sin6_family = AF_INET6, .sin6_addr = in6addr_loopback};
    sockaddr_in four{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    bool bound = v6 ? ::bind(handle, reinterpret_cast<sockaddr*>(&six), sizeof six) == 0
                    : ::bind(handle, reinterpret_cast<sockaddr*>(&four), sizeof four) == 0;
    if (!bound || ::listen(handle, 16) != 0) return;
    socklen_t size = sizeof six;
    ::getsockname(handle, reinterpret_cast<sockaddr*>(&six), &size);
    port = ntohs(six.sin6_port);
  }
  ~RawServer() { Close(); }
  void Close() {
    if (handle >= 0) ::close(handle);
    handle = -1;
  }

  bool HasCaller(int milliseconds = 5000) {
    pollfd waiting{handle, POLLIN, 0};
    return ::poll(&waiting, 1, milliseconds) > 0;
  }
  RawLink Accept() { return RawLink(HasCaller() ? ::accept(handle, nullptr, nullptr) : -1); }

  int Handle() const { return handle; }

  int port = 0;

 private:
  int handle;
};

}  // namespace framework
