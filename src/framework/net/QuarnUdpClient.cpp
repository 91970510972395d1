#include "framework/net/QuarnUdpClient.h"

namespace framework {

constexpr uint8_t kKind = 1;

QuarnUdpClient::QuarnUdpClient(const Stream& link, std::function<void(ByteView)> OnReceivedPacket)
    : udpClient(link, [OnReceivedPacket = std::move(OnReceivedPacket)](ByteView datagram) {
        ByteReader reader(datagram);
        bool ours = reader.Int32() == kProtocolMarker && reader.Byte() == kKind;
        ByteView body = reader.Block();
        if (ours && !reader.Failed()) OnReceivedPacket(body);
      }) {}

void QuarnUdpClient::Send(ByteView array) {
  ByteWriter writer;
  writer.Int32(kProtocolMarker).Byte(kKind).Block(array);
  udpClient.Send(writer.data);
}

}  // namespace framework
