#include "framework/net/SessionServer.h"

#include <set>

#include "framework/net/AppPacket.h"
#include "framework/net/LinkPacket.h"
#include "framework/net/ReliableMessages.h"
#include "framework/util/Util.h"
#include "platform/MainThread.h"
#include "platform/net/NetThread.h"
#include "platform/text/Utf.h"

namespace framework {

using AppPacket::MType;

constexpr size_t kMostBefore = 16 << 10;  // bytes: a handshake and the wish for a session take a hundred

// One link, from the first byte to the last.
struct SessionServer::Link : std::enable_shared_from_this<Link> {
  Link(Core& core, std::unique_ptr<Stream> stream);

  void Listen();
  void Watch();
  void Received(const Packet& packet);
  void SessionMessage(ByteView message);
  void Send(uint8_t type, Bytes payload = {});
  void Acknowledge(int32_t number) {
    Send(kData, std::move(ByteWriter().Byte(kAcknowledgement).Int32(number).data));
  }
  void Leave();              // without a word
  void Close(uint8_t word);  // with a last one

  Core& core;  // outlives its links
  std::unique_ptr<Stream> stream;
  PacketParser parser;
  std::string serviceName;
  std::shared_ptr<Known> session;
  size_t heard = 0;  // bytes before it had one
  NetTimer watch;
  int silentFor = 0;  // looks
};

// What the server keeps of a session while links come and go.
struct SessionServer::Known {
  std::string id;
  std::weak_ptr<Link> link;
  ReliableMessages messages;
  int32_t packetNumber = 0;
  bool isInBackground = false;
  NetTimer forget;
  double room = 0, roomAt = -1e9;  // bytes that it may still bring, unpacked

  // What its next packet may hold.
  size_t Room(const Options& options) {
    double now = NetThread::Now(), most = 2.0 * options.longest;
    room = std::min(most, room + (now - std::exchange(roomAt, now)) * options.mostPerSecond);
    return std::min(static_cast<size_t>(std::max(room, 0.0)), options.longest + AppPacket::kEachMessage);
  }
};

// Everything that lives on the network thread.
struct SessionServer::Core : std::enable_shared_from_this<Core> {
  explicit Core(SessionServer& owner) : owner(owner) {}

  void Open(Options given) {
    options = std::move(given);
    Listener::Requested requested;
    if (options.webRequest)
      requested = [handler = options.webRequest](WebRequest request) {
        MainThread::Post([handler, request = std::move(request)] { handler(request); });
      };
    listener = std::make_unique<Listener>(
        Listener::Options{.port = options.port,
                          .certificate = options.certificate,
                          .key = options.key,
                          .longest = static_cast<size_t>(options.longest) + 1024,
                          .longestOfStrangers = 256 << 10,
                          .mostUnsent = 2 * options.mostUnheard},
        [weak = weak_from_this()](std::unique_ptr<Stream> stream) {
          auto self = weak.lock();
          if (!self) return;
          auto link = std::make_shared<Link>(*self, std::move(stream));
          self->links.insert(link);
          link->Listen();
        },
        requested);
    if (options.port == 0) options.port = listener->Port();
  }

  void SetFault(Fault next) {
    bool wasOpen = fault != Fault::Refuse;
    fault = next;
    if (fault == Fault::Refuse) {
      listener = nullptr;
      CutLinks();
    } else if (!wasOpen) {
      Open(std::move(options));
    }
    if (fault == Fault::Close)
      for (auto& [id, session] : std::map(sessions)) End(session);
  }

  void CutLinks() {
    for (auto& link : std::set(links)) link->Leave();
  }

  void Close() {
    listener = nullptr;
    CutLinks();
    sessions.clear();
  }

  std::shared_ptr<Known> NewSession(const std::string& serviceName) {
    auto session = std::make_shared<Known>();
    session->id = Util::NewGuid();
    sessions[session->id] = session;
    MainThread::Post([owner = owner, id = session->id, serviceName] {
      if (!owner) return;
      auto& told = owner->sessions[id] = std::make_unique<Session>();
      told->id = id;
      told->server = owner.Get();
      told->serviceName = serviceName;
      owner->OnSession(*told);
    });
    return session;
  }

  // Tells the main thread about a session that it still has.
  template <class Action>
  void Tell(const std::string& id, Action action) {
    MainThread::Post([owner = owner, id, action = std::move(action)] {
      if (!owner) return;
      auto found = owner->sessions.find(id);
      if (found != owner->sessions.end()) action(*found->second);
    });
  }

  // The session is over, whoever wanted it so.
  void End(std::shared_ptr<Known> session) {
    if (sessions.erase(session->id) == 0) return;
    session->forget.Cancel();
    if (auto link = session->link.lock()) link->Close(kClose);
    MainThread::Post([owner = owner, id = session->id] {
      if (!owner) return;
      auto ended = owner->sessions.extract(id);
      if (ended) ended.mapped()->OnEnded();
    });
  }

  void Away(const std::shared_ptr<Known>& session) {
    Tell(session->id, [](Session& told) {
      told.isAway = true;
      told.OnAway(true);
    });
    session->forget.After(options.forgetAfter, [this, weak = std::weak_ptr(session)] {
      if (auto forgotten = weak.lock()) End(forgotten);
    });
  }

  void Send(const std::string& id, MType type, ByteView message, bool compress) {
    auto found = sessions.find(id);
    if (found == sessions.end()) return;
    Known& session = *found->second;
    const Bytes& kept =
        session.messages.Add(AppPacket::Make(type, ++session.packetNumber, message, compress), false);
    if (auto link = session.link.lock()) link->Send(kData, kept);
    added += kept.size();
    if (session.messages.OutputSize() > options.mostUnheard) End(found->second);
    if (added > options.mostUnheardByAll / 8) Relieve();
  }

  void Relieve() {
    added = 0;
    auto size = [](auto& session) { return session.second->messages.OutputSize(); };
    size_t all = 0;
    for (auto& session : sessions) all += size(session);
    while (all > options.mostUnheardByAll) {
      auto most = std::ranges::max_element(sessions, {}, size);
      all -= size(*most);
      End(most->second);
    }
  }

  const Ref<SessionServer> owner;
  Options options;
  Fault fault = Fault::None;
  std::unique_ptr<Listener> listener;
  std::set<std::shared_ptr<Link>> links;
  std::map<std::string, std::shared_ptr<Known>> sessions;
  size_t added = 0;  // bytes to what sessions haven't heard, since the last look at all of them
};

// --- Links

SessionServer::Link::Link(Core& core, std::unique_ptr<Stream> stream)
    : core(core),
      stream(std::move(stream)),
      parser([this](const Packet& packet) { Received(packet); }, core.options.longest) {}

void SessionServer::Link::Listen() {
  auto weak = weak_from_this();
  stream->Accept({
                     .received =
                         [weak](ByteView bytes) {
                           auto self = weak.lock();
                           if (!self) return;
                           self->silentFor = 0;
                           bool isTooMuch = !self->session && (self->heard += bytes.size()) > kMostBefore;
                           if (isTooMuch || !self->parser.NextParse(bytes)) self->Leave();
                         },
                     .ended =
                         [weak](NetError) {
                           if (auto self = weak.lock()) self->Leave();
                         },
                 },
                 false);
  Watch();
}

// Clients give a sign of life every 4 seconds. Whoever is in a tunnel or has an empty battery can't say so; a
// phone that sleeps in the background may be back in a minute. Looks are counted: this program's own pauses
// are nobody's silence.
void SessionServer::Link::Watch() {
  constexpr double kEvery = 4;
  constexpr int kMost = 3, kMostInBackground = 15;
  if (silentFor++ >= (session && session->isInBackground ? kMostInBackground : kMost)) return Leave();
  watch.After(kEvery, [this] { Watch(); });
}

void SessionServer::Link::Send(uint8_t type, Bytes payload) {
  if (stream && core.fault != Fault::Silence) stream->Send(Packet(type, std::move(payload)).ToBytes());
}

void SessionServer::Link::Leave() {
  auto self = shared_from_this();
  if (core.links.erase(self) == 0) return;
  stream = nullptr;
  auto left = std::exchange(session, nullptr);
  if (left && left->link.lock() == self) {
    left->link.reset();
    core.Away(left);
  }
}

void SessionServer::Link::Close(uint8_t word) {
  auto self = shared_from_this();
  Send(word);
  session = nullptr;
  if (stream) stream->Close();
  Leave();
}

void SessionServer::Link::Received(const Packet& packet) {
  if (!stream) return;  // an earlier packet of the same bytes ended the link
  ByteReader reader(packet.payload);
  switch (packet.type) {
    case kHandshake: {
      serviceName = reader.ShortText();
      std::string listener = reader.ShortText();
      if (reader.Failed()) return Leave();
      if (core.fault == Fault::NoListener) return Close(kNoListener);
      if (core.fault == Fault::Close) return Close(kClose);
      Send(kAccepted, std::move(ByteWriter().ShortText(listener == "NONE" ? "L1" : listener).data));
      break;
    }
    case kKeepAlive: Send(kKeepAlive); break;
    case kData: SessionMessage(packet.payload); break;
    case kClose: {
      auto over = session;
      Leave();
      if (over) core.End(over);
      break;
    }
    default: break;
  }
}

void SessionServer::Link::SessionMessage(ByteView message) {
  ByteReader reader(message);
  uint8_t type = reader.Byte();
  if (type == kOpenSession && !session) {
    session = core.NewSession(serviceName);
    session->link = weak_from_this();
    stream->Know();
    return Send(kData, std::move(ByteWriter().Byte(kOpenSession).ShortText(session->id).data));
  }
  if (type == kResumeSession && !session) {
    auto found = core.sessions.find(reader.ShortText());
    if (found == core.sessions.end()) return Close(kClose);
    auto resumed = found->second;
    if (auto old = resumed->link.lock()) {
      old->session = nullptr;
      old->Leave();
    }
    session = resumed;
    session->link = weak_from_this();
    stream->Know();
    session->forget.Cancel();
    core.Tell(session->id, [](Session& told) {
      if (std::exchange(told.isAway, false)) told.OnAway(false);
    });
    // First how far the client was heard, so that it repeats no more than it must.
    if (int32_t last = session->messages.LastReceived(); last != -1) Acknowledge(last);
    Send(kData, {kResumed});
    for (auto& kept : session->messages.OutputBuffer()) Send(kData, kept.message);
    return;
  }
  if (!session) return;
  if (type == kAcknowledgement) return session->messages.Acknowledged(reader.Int32());
  if (type != kReliable && type != kReliableGroup) return;

  auto incoming = session->messages.Receive(type, reader);
  using Order = ReliableMessages::Incoming::Order;
  if (incoming.order == Order::Broken) return Leave();
  Acknowledge(incoming.number);
  if (incoming.order == Order::Repeated) return;
  // One room for all of it: what is small on the way may be a thousand times as long.
  size_t room = session->Room(core.options), before = room;
  for (ByteView payload : incoming.payloads) {
    if (incoming.ctrPacket) {
      ByteReader control(payload);
      std::string name = control.ShortText();
      bool flag = control.Bool();
      if (name == "BackgroundMode") session->isInBackground = flag;
      core.Tell(session->id, [name, flag](Session& told) {
        if (name == "BackgroundMode") told.backgroundMode = flag;
        if (name == "HoldMode") told.holdMode = flag;
      });
      continue;
    }
    auto hand = [this](MType kind, Bytes received) {
      if (kind == MType::Bytes)
        core.Tell(session->id, [bytes = std::move(received)](Session& told) { told.OnBytes(bytes); });
      else
        core.Tell(session->id, [text = ValidUtf8(AsText(received))](Session& told) { told.OnText(text); });
    };
    bool sound = AppPacket::Unpack(payload, hand, room);
    session->room -= static_cast<double>(before - room);
    before = room;
    if (!sound) return Leave();
  }
}

// --- The main thread's side

SessionServer::SessionServer(Options options) {
  NetThread::Start();
  core = std::make_shared<Core>(*this);
  NetThread::Run([&] {
    core->Open(std::move(options));
    port = core->listener->Port();
  });
}

SessionServer::~SessionServer() {
  NetThread::Post([core = std::move(core)] { core->Close(); });
}

void SessionServer::SetFault(Fault fault) {
  NetThread::Run([&] { core->SetFault(fault); });
}

void SessionServer::Session::Send(std::string text, bool compress) {
  NetThread::Post([core = server->core, id = id, text = std::move(text), compress] {
    core->Send(id, MType::String, AsBytes(text), compress);
  });
}

void SessionServer::Session::Send(Bytes bytes, bool compress) {
  NetThread::Post([core = server->core, id = id, bytes = std::move(bytes), compress] {
    core->Send(id, MType::Bytes, bytes, compress);
  });
}

void SessionServer::Session::End() {
  NetThread::Post([core = server->core, id = id] {
    if (auto found = core->sessions.find(id); found != core->sessions.end()) core->End(found->second);
  });
}

void SessionServer::Session::CutLink() {
  NetThread::Post([core = server->core, id = id] {
    auto found = core->sessions.find(id);
    if (found == core->sessions.end()) return;
    if (auto link = found->second->link.lock()) link->Leave();
  });
}

}  // namespace framework
