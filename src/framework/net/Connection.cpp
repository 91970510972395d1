#include "framework/net/Connection.h"

#include <fmt/format.h>

#include "framework/net/LinkPacket.h"
#include "platform/Log.h"
#include "platform/net/Http.h"
#include "platform/text/Utf.h"

namespace framework {
namespace {

struct WebSocketUrl {
  bool tls;
  std::string host;
};

// None for anything but a ws or wss URL.
std::optional<WebSocketUrl> ParseUrl(std::string_view text) {
  size_t colon = text.find("://");
  if (colon == std::string_view::npos) return std::nullopt;
  std::string scheme = LowerAscii(text.substr(0, colon));
  if (scheme != "ws" && scheme != "wss") return std::nullopt;
  text.remove_prefix(colon + 3);
  text = text.substr(0, text.find_first_of("/?#"));
  if (size_t at = text.rfind('@'); at != std::string_view::npos) text.remove_prefix(at + 1);
  size_t end = text.starts_with('[') ? text.find(']') + 1 : text.find(':');
  std::string host(text.substr(0, end));
  if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
  if (host.empty()) return std::nullopt;
  return WebSocketUrl{scheme == "wss", host};
}

DisconnectReason ReasonOf(NetError error) {
  switch (error) {
    case NetError::TimedOut: return DisconnectReason::LowNetwork;
    case NetError::Refused: return DisconnectReason::ServerDown;
    case NetError::HostDown:
    case NetError::HostUnreachable:
    case NetError::HostNotFound: return DisconnectReason::NotFoundHost;
    case NetError::Closed:
    case NetError::Other: return DisconnectReason::None;
  }
  return DisconnectReason::None;
}

}  // namespace

void Connection::Connect(const std::string& Hostname, int Port, std::optional<std::string> ServiceName,
                         std::string ListenerId) {
  if (std::exchange(used, true)) return;
  status = ConnectionStatus::Connecting;
  serviceName = std::move(ServiceName);
  listenerId = std::move(ListenerId);
  *dataStopwatch = NetThread::Now();

  StreamAddress address{.host = Hostname, .port = Port};
  if (auto url = ParseUrl(Hostname)) {
    isWebSocket = true;
    address.host = url->host;
    address.tls = url->tls;
    address.webSocketTarget =
        fmt::format("/quarn-websocket?ServiceName={}", Http::EscapeQuery(serviceName.value_or("")));
  }
  AwaitServer();

  auto weak = weak_from_this();
  stream = std::make_unique<Stream>(
      std::move(address),
      Stream::Events{
          .opened =
              [weak] {
                if (auto self = weak.lock()) self->Opened();
              },
          .received =
              [weak](ByteView bytes) {
                auto self = weak.lock();
                if (!self) return;
                *self->dataStopwatch = NetThread::Now();  // a long packet on a slow road is no silence
                if (!self->isWebSocket) ReceivedBytes += static_cast<int64_t>(bytes.size());
                try {
                  if (self->packetParser.NextParse(bytes)) return;
                } catch (const std::exception& error) {
                  Log::Exception(fmt::format("[Connection] A packet failed: {}", error.what()));
                }
                self->End(DisconnectReason::None);
              },
          // A WebSocket that closes, or never opens, tells no cause.
          .ended =
              [weak](NetError error) {
                if (auto self = weak.lock())
                  self->End(self->isWebSocket ? DisconnectReason::None : ReasonOf(error));
              },
      });
  Configure();
}

// The line has this long to open, and then the server for its first answer.
void Connection::AwaitServer() {
  double nextLook = (std::floor(DisconnectTime / KeepAliveTime) + 1) * KeepAliveTime;  // for silence
  timer.After(isWebSocket ? DisconnectTime : nextLook, [this] { End(DisconnectReason::LowNetwork); });
}

void Connection::Opened() {
  *dataStopwatch = NetThread::Now();
  AwaitServer();
  if (!isWebSocket)
    udpClient = std::make_unique<QuarnUdpClient>(*stream, [this](ByteView body) { ReceivedDatagram(body); });
  if (serviceName)
    SendPacket(kHandshake, std::move(ByteWriter().ShortText(*serviceName).ShortText(listenerId).data));
  if (!serviceName || serviceName->empty()) Connected();
}

void Connection::Connected() {
  status = ConnectionStatus::Connected;
  timer.After(KeepAliveTime, [this] { Beat(); });
  if (OnConnected) OnConnected();
}

void Connection::Beat() {
  if (!isWebSocket && LastDataReceived() > DisconnectTime) return End(DisconnectReason::LowNetwork);
  SendPacket(kKeepAlive);
  timer.After(KeepAliveTime, [this] { Beat(); });
}

void Connection::SendPacket(uint8_t type, Bytes payload) {
  Bytes bytes = Packet(type, std::move(payload)).ToBytes();
  SentBytes += static_cast<int64_t>(bytes.size());
  stream->Send(std::move(bytes));
}

void Connection::Send(ByteView bytes) {
  if (status == ConnectionStatus::Connected) SendPacket(kData, {bytes.begin(), bytes.end()});
}

void Connection::PacketParser_onReadyPacket(const Packet& packet) {
  if (status == ConnectionStatus::Disconnected) return;
  ByteReader reader(packet.payload);
  switch (packet.type) {
    case kData:
      if (OnReceivedPacket && !OnReceivedPacket(packet.payload)) End(DisconnectReason::None);
      break;
    case kClose: End(DisconnectReason::RemoteDisconnect); break;
    case kNoListener: End(DisconnectReason::NotFoundInstanceListener); break;
    case kUdpId: udpId = reader.Int64(); break;
    case kAccepted:
      if (status != ConnectionStatus::Connecting) break;
      listenerId = reader.ShortText();
      if (reader.Failed())
        End(DisconnectReason::None);
      else
        Connected();
      break;
    default: break;
  }
}

void Connection::ReceivedDatagram(ByteView body) {
  ByteReader reader(body);
  if (reader.Int64() != udpId) return;
  ByteView message = reader.Block();
  if (!reader.Failed() && OnReceivedUDPPacket) OnReceivedUDPPacket(message);
}

void Connection::UDPSend(ByteView bytes) {
  if (udpClient) udpClient->Send(ByteWriter().Int64(udpId).Block(bytes).data);
}

void Connection::Disconnect(bool mainThread) {
  if (status == ConnectionStatus::Disconnected) return;
  auto self = shared_from_this();  // the owner may let go when it hears
  SendPacket(kClose);
  status = ConnectionStatus::Disconnected;
  timer.Cancel();
  stream->Close();
  udpClient = nullptr;
  if (!mainThread && OnDisconnect) OnDisconnect(DisconnectReason::FromClient);
}

void Connection::End(DisconnectReason reason) {
  if (status == ConnectionStatus::Disconnected) return;
  auto self = shared_from_this();  // the owner usually lets go of a link that has ended
  status = ConnectionStatus::Disconnected;
  timer.Cancel();
  stream = nullptr;
  udpClient = nullptr;
  if (OnDisconnect) OnDisconnect(reason);
}

void Connection::SetConfig(int newBufferSize, bool NoDelay) {
  bufferSize = newBufferSize;
  noDelay = NoDelay;
  if (stream) Configure();
}

void Connection::Configure() {
  if (bufferSize && !isWebSocket) stream->SetBufferSize(*bufferSize);
  stream->SetNoDelay(noDelay);
}

}  // namespace framework
