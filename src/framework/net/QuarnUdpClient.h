// A channel for messages that may be lost: beside a TCP link, or to any address.
#pragma once

#include <functional>

#include "framework/util/Bytes.h"
#include "platform/net/Sockets.h"

namespace framework {

class QuarnUdpClient {
 public:
  // The first four bytes of every datagram, both ways.
  static constexpr int32_t kProtocolMarker = 0x31445551;

  // To the address and port at the other end of the link's stream. Foreign and damaged datagrams are dropped.
  QuarnUdpClient(const Stream& link, std::function<void(ByteView body)> OnReceivedPacket);
  QuarnUdpClient(const std::string& serverAddress, int port,
                 std::function<void(ByteView body)> OnReceivedPacket);
  void Send(ByteView array);
  StreamAddress EndPoint() const { return udpClient.EndPoint(); }  // of the server

 private:
  UdpSocket udpClient;
};

}  // namespace framework
