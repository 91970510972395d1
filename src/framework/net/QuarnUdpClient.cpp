#include "framework/net/QuarnUdpClient.h"

namespace framework {
namespace {

constexpr uint8_t kKind = 1;

UdpSocket::Received Unpack(std::function<void(ByteView)> OnReceivedPacket) {
  return [OnReceivedPacket = std::move(OnReceivedPacket)](ByteView datagram) {
    ByteReader reader(datagram);
    bool ours = reader.Int32() == QuarnUdpClient::kProtocolMarker && reader.Byte() == kKind;
    ByteView body = reader.Block();
    if (ours && !reader.Failed() && OnReceivedPacket) OnReceivedPacket(body);
  };
}

}  // namespace

QuarnUdpClient::QuarnUdpClient(const Stream& link, std::function<void(ByteView)> OnReceivedPacket)
    : udpClient(link, Unpack(std::move(OnReceivedPacket))) {}

QuarnUdpClient::QuarnUdpClient(const std::string& serverAddress, int port,
                               std::function<void(ByteView)> OnReceivedPacket)
    : udpClient(serverAddress, port, Unpack(std::move(OnReceivedPacket))) {}

void QuarnUdpClient::Send(ByteView array) {
  ByteWriter writer;
  writer.Int32(kProtocolMarker).Byte(kKind).Block(array);
  udpClient.Send(writer.data);
}

}  // namespace framework
