#include "framework/net/GameConnection.h"

#include "framework/net/AppPacket.h"
#include "framework/net/StickyConnection.h"
#include "platform/MainThread.h"
#include "platform/text/Utf.h"

namespace framework {

using AppPacket::MType;

// What both threads see of one connection.
struct GameConnection::Front {
  Ref<GameConnection> owner;  // main thread
  bool over = false;          // main thread: its end has been told
  std::atomic<ConnectionStatus> status = ConnectionStatus::Disconnected;
  std::atomic<bool> flushNeeded = false;  // spares the network thread the empty flushes

  template <class Action>
  static void Tell(const std::shared_ptr<Front>& front, Action action) {
    MainThread::Post([front, action = std::move(action)] {
      if (front->owner && front->owner->front == front && !front->over) action(*front->owner);
    });
  }

  // Whoever finds the connection standing tells of its end: the network or the caller.
  static bool End(const std::shared_ptr<Front>& front, DisconnectReason reason) {
    if (front->status.exchange(ConnectionStatus::Disconnected) == ConnectionStatus::Disconnected)
      return false;
    Tell(front, [raw = front.get(), reason](GameConnection& owner) {
      raw->over = true;
      owner.OnDisconnect(reason);
    });
    return true;
  }
};

// One connection on the network thread, where it also ends.
struct GameConnection::Core {
  explicit Core(const std::shared_ptr<Front>& front) {
    constexpr double kResumeWindow = 30;
    stickyConnection->DisconnectTime = kResumeWindow;
    stickyConnection->OnConnectedToServer = [front] {
      auto connecting = ConnectionStatus::Connecting;
      if (front->status.compare_exchange_strong(connecting, ConnectionStatus::Connected))
        Front::Tell(front, [](GameConnection& owner) { owner.OnConnectedToServer(); });
    };
    stickyConnection->OnDisconnect = [front](DisconnectReason reason) { Front::End(front, reason); };
    stickyConnection->OnReceivedPacket = [front](ByteView message) {
      return AppPacket::Unpack(message, [&front](MType type, Bytes received) {
        if (type == MType::Bytes)
          Front::Tell(front,
                      [bytes = std::move(received)](GameConnection& owner) { owner.OnRecievedBytes(bytes); });
        else
          Front::Tell(front, [text = ValidUtf8(AsText(received))](GameConnection& owner) {
            owner.OnRecievedString(text);
          });
      });
    };
  }

  void Send(MType type, ByteView message, bool compress, bool AddToFlush) {
    Bytes packet = AppPacket::Make(type, ++packetNumber, message, compress);
    if (AddToFlush)
      flushBuffer.Add(packet);
    else
      stickyConnection->Send(packet);
  }

  void Flush() {
    if (!flushBuffer.IsEmpty()) stickyConnection->Send(flushBuffer.Take(++packetNumber));
  }

  void Disconnect() {
    flushBuffer.Clear();
    stickyConnection->Disconnect();
  }

  const std::shared_ptr<StickyConnection> stickyConnection = std::make_shared<StickyConnection>();
  int32_t packetNumber = 0;
  AppPacket::Group flushBuffer;
};

GameConnection::GameConnection() { Begin(); }

GameConnection::~GameConnection() { Leave(); }

void GameConnection::Begin() {
  NetThread::Start();
  front = std::make_shared<Front>();
  front->owner = this;
  core = std::make_shared<Core>(front);
}

// The last reference goes with the work, so that everything ends on the network thread.
void GameConnection::Leave() {
  NetThread::Post([core = std::move(core)] { core->Disconnect(); });
}

void GameConnection::Connect(const std::string& hostname, int port, const std::string& serviceName) {
  if (Status() != ConnectionStatus::Disconnected) return;
  if (std::exchange(used, true)) {
    Leave();
    Begin();
  }
  NetThread::Start();
  front->status = ConnectionStatus::Connecting;
  NetThread::Post([core = core, hostname, port, serviceName] {
    core->stickyConnection->Connect(hostname, port, serviceName);
  });
}

void GameConnection::Disconnect(bool mainThread) {
  if (!Front::End(front, DisconnectReason::FromClient)) return;
  auto work = [core = core] { core->Disconnect(); };
  if (mainThread)
    NetThread::Run(work);
  else
    NetThread::Post(work);
}

void GameConnection::Send(std::string msg, bool compress, bool AddToFlush) {
  NetThread::Post([core = core, msg = std::move(msg), compress, AddToFlush] {
    core->Send(MType::String, AsBytes(msg), compress, AddToFlush);
  });
  if (AddToFlush) front->flushNeeded = true;
}

void GameConnection::Send(Bytes bytes, bool compress, bool AddToFlush) {
  NetThread::Post([core = core, bytes = std::move(bytes), compress, AddToFlush] {
    core->Send(MType::Bytes, bytes, compress, AddToFlush);
  });
  if (AddToFlush) front->flushNeeded = true;
}

void GameConnection::Flush() {
  if (front->flushNeeded.exchange(false)) NetThread::Post([core = core] { core->Flush(); });
}

void GameConnection::Resume() {
  NetThread::Post([core = core] { core->stickyConnection->Resume(); });
}

void GameConnection::SetBackgroundMode(bool flag) {
  NetThread::Post([core = core, flag] { core->stickyConnection->SetBackgroundMode(flag); });
}

void GameConnection::SetHold(bool flag) {
  NetThread::Post([core = core, flag] { core->stickyConnection->SetHold(flag); });
}

GameConnection::ConnectionStatus GameConnection::Status() const { return front->status; }
bool GameConnection::IsLowConnection() const { return core->stickyConnection->IsLowConnection(); }

}  // namespace framework
