#include "framework/net/StickyConnection.h"

#include "platform/Log.h"

namespace framework {
namespace {

constexpr double kSilenceLimit = 13;  // seconds, on every link and for every answer of the server
constexpr double kRetryDelay = 2;

bool MayPass(DisconnectReason reason) {
  return reason == DisconnectReason::ServerDown || reason == DisconnectReason::NotFoundHost ||
         reason == DisconnectReason::None || reason == DisconnectReason::LowNetwork;
}

}  // namespace

// --- Links

void StickyConnection::Connect(const std::string& Hostname, int Port, const std::string& ServiceName) {
  if (status != ConnectionStatus::Disconnected) return;
  status = ConnectionStatus::Connecting;
  hostname = Hostname;
  port = Port;
  serviceName = ServiceName;
  OpenLink();
}

void StickyConnection::OpenLink() {
  auto link = std::make_shared<Connection>();
  link->DisconnectTime = kSilenceLimit;
  link->dataStopwatch = dataStopwatch;
  if (bufferSize) link->SetConfig(*bufferSize, NoDelay);
  // Only the current link is listened to.
  auto session = [weak = weak_from_this(), from = link.get()] {
    auto self = weak.lock();
    return self && self->CurrentConnection.get() == from ? self : nullptr;
  };
  link->OnConnected = [session] {
    if (auto self = session()) self->LinkConnected();
  };
  link->OnDisconnect = [session](DisconnectReason reason) {
    if (auto self = session()) self->LinkLost(reason);
  };
  link->OnReceivedPacket = [session](ByteView message) {
    auto self = session();
    return !self || self->Received(message);
  };
  link->OnReceivedUDPPacket = [session](ByteView message) {
    if (auto self = session(); self && self->OnReceivedUDPPacket) self->OnReceivedUDPPacket(message);
  };
  CurrentConnection = link;
  link->Connect(hostname, port, serviceName, ListenerId);
}

void StickyConnection::LinkConnected() {
  if (resumeing) {
    // A link that was taken deserves more time, but only once: a server that takes every link and never goes
    // on must not keep the session waiting for ever.
    if (!std::exchange(resumeExtended, true)) resumeTimeout = NetThread::Now();
    Write(ByteWriter().Byte(kResumeSession).ShortText(id).data);
  } else {
    ListenerId = CurrentConnection->ListenerId();
    Write(ByteWriter().Byte(kOpenSession).data);
  }
  AwaitAnswer();
}

void StickyConnection::AwaitAnswer() {
  timer.After(kSilenceLimit, [this] { CurrentConnection->End(DisconnectReason::LowNetwork); });
}

void StickyConnection::LinkLost(DisconnectReason reason) {
  timer.Cancel();
  if (status == ConnectionStatus::Connecting)
    Disconnect(reason);  // there is no session yet that could be resumed
  else if (resumeing)
    AttemptFailed(reason);
  else
    Try_Resume_Connection(reason);
}

void StickyConnection::Try_Resume_Connection(DisconnectReason reason) {
  if ((backgroundMode && !hold) || !MayPass(reason)) return Disconnect(reason);
  if (!resumeing) {
    resumeing = true;
    resumeTimeout = NetThread::Now();
    resumeExtended = false;
  }
  OpenLink();
}

void StickyConnection::AttemptFailed(DisconnectReason reason) {
  CurrentConnection = nullptr;
  if (reason == DisconnectReason::RemoteDisconnect) return Disconnect(reason);
  if (NetThread::Now() - resumeTimeout > DisconnectTime) return Disconnect(DisconnectReason::LowNetwork);
  timer.After(kRetryDelay, [this, reason] { Try_Resume_Connection(reason); });
}

void StickyConnection::Resume() {
  if (status != ConnectionStatus::Connected) return;
  if (resumeing)
    Log::Error("ERROR IN RESUMEING");
  else
    Try_Resume_Connection(DisconnectReason::None);
}

void StickyConnection::Disconnect(DisconnectReason Resone) {
  if (status.exchange(ConnectionStatus::Disconnected) == ConnectionStatus::Disconnected) return;
  auto self = shared_from_this();  // the owner may let go when it hears
  resumeing = false;
  timer.Cancel();
  auto link = std::exchange(CurrentConnection, nullptr);
  if (link && Resone == DisconnectReason::FromClient) link->Disconnect();
  if (OnDisconnect) OnDisconnect(Resone);
}

void StickyConnection::SetConfig(int newBufferSize, bool newNoDelay) {
  bufferSize = newBufferSize;
  NoDelay = newNoDelay;
  if (CurrentConnection) CurrentConnection->SetConfig(newBufferSize, NoDelay);
}

bool StickyConnection::IsLowConnection() const {
  constexpr double kLowAfter = 6;  // seconds without a packet: one and a half signs of life
  return resumeing ||
         (status != ConnectionStatus::Disconnected && NetThread::Now() - *dataStopwatch > kLowAfter);
}

// --- Sending

void StickyConnection::Write(ByteView message) {
  if (CurrentConnection) CurrentConnection->Send(message);
}

void StickyConnection::Send(ByteView message, bool ctrPacket) {
  const Bytes& kept = messages.Add(message, ctrPacket);
  if (!resumeing) Write(kept);
}

void StickyConnection::BulkSend(std::span<const Bytes> Packets, bool ctrPacket) {
  const Bytes& kept = messages.AddGroup(Packets, ctrPacket);
  if (!resumeing) Write(kept);
}

void StickyConnection::SendNoGuaranty(ByteView message) {
  if (!resumeing) Write(ByteWriter().Byte(kUnreliable).Block(message).data);
}

void StickyConnection::UDPSend(ByteView message) {
  if (CurrentConnection) CurrentConnection->UDPSend(message);
}

void StickyConnection::Control(std::string_view name, bool flag) {
  SendCtr(ByteWriter().ShortText(name).Bool(flag).data);
}

void StickyConnection::SetBackgroundMode(bool flag) {
  backgroundMode = flag;
  Control("BackgroundMode", flag);
}

void StickyConnection::SetHold(bool flag) {
  hold = flag;
  Control("HoldMode", flag);
}

// --- Receiving

bool StickyConnection::Received(ByteView message) {
  ByteReader reader(message);
  switch (reader.Byte()) {
    case kOpenSession:
      if (status != ConnectionStatus::Connecting) return true;
      id = reader.ShortText();
      if (reader.Failed()) return false;
      timer.Cancel();
      status = ConnectionStatus::Connected;
      if (OnConnectedToServer) OnConnectedToServer();
      return true;
    case kResumed:
      if (resumeing) Resumed();
      return true;
    case kAcknowledgement: {
      int32_t number = reader.Int32();
      if (!reader.Failed()) messages.Acknowledged(number);
      return !reader.Failed();
    }
    case kReliable:
    case kReliableGroup: return ReceivedReliable(message[0], reader);
    case kUnreliable: {
      ByteView payload = reader.Block();
      return !reader.Failed() && (!OnReceivedPacket || OnReceivedPacket(payload));
    }
    default: return true;
  }
}

void StickyConnection::Resumed() {
  timer.Cancel();
  resumeing = false;
  Write(ByteWriter().Byte(kResumed).data);
  for (auto& kept : messages.OutputBuffer()) Write(kept.message);
}

bool StickyConnection::ReceivedReliable(uint8_t type, ByteReader& reader) {
  using Order = ReliableMessages::Incoming::Order;
  auto incoming = messages.Receive(type, reader);
  if (incoming.order == Order::Broken) {
    // The resume that follows makes the server send it again. If it is no better then,
    // the session can't be whole.
    if (std::exchange(brokenAfter, messages.LastReceived()) == messages.LastReceived())
      Disconnect(DisconnectReason::None);
    return false;
  }
  Write(ByteWriter().Byte(kAcknowledgement).Int32(incoming.number).data);
  if (incoming.order == Order::Repeated) {
    if (type == kReliableGroup) Log::Info("Dublicate");
    return true;
  }
  for (ByteView payload : incoming.payloads) {
    if (status == ConnectionStatus::Disconnected) break;  // by the payload before
    if (OnReceivedPacket && !OnReceivedPacket(payload)) return false;
  }
  return true;
}

}  // namespace framework
