#include <fmt/format.h>
#include <netinet/tcp.h>
#include <unistd.h>

#include <boost/asio/any_completion_handler.hpp>
#include <boost/asio/basic_stream_socket.hpp>
#include <boost/asio/basic_waitable_timer.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "platform/net/Door.h"
#include "platform/net/HostLookup.h"
#include "platform/net/NetLoop.h"
#include "platform/net/NetThread.h"

namespace platform {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
namespace ssl = asio::ssl;
using asio::ip::tcp;
using boost::system::error_code;

// Naming the executor spares every operation a virtual one.
using Executor = asio::io_context::executor_type;
using Socket = asio::basic_stream_socket<tcp, Executor>;
using SteadyTimer = asio::basic_waitable_timer<std::chrono::steady_clock,
                                               asio::wait_traits<std::chrono::steady_clock>, Executor>;

constexpr int kSilentTunnelSeconds =
    13;  // after so long without the other side's acknowledgement a link is dead
constexpr auto kAddressLimit = std::chrono::seconds(3);
constexpr auto kLastWords = std::chrono::seconds(1);
constexpr auto kHandshakeLimit = std::chrono::seconds(15);
constexpr auto kAnswerLimit = std::chrono::minutes(2);
constexpr size_t kLongestMessage = (size_t{64} << 20) + 1024;
constexpr size_t kEachPiece = 64;  // bytes that a waiting message takes beside its own

NetError ErrorOf(const error_code& error) {
  if (error == asio::error::timed_out) return NetError::TimedOut;
  if (error == asio::error::connection_refused) return NetError::Refused;
  if (error == asio::error::host_unreachable) return NetError::HostUnreachable;
  if (error == error_code(EHOSTDOWN, boost::system::system_category())) return NetError::HostDown;
  if (error == asio::error::eof || error == asio::error::connection_reset ||
      error == websocket::error::closed || error == ssl::error::stream_truncated)
    return NetError::Closed;
  return NetError::Other;
}

// --- TLS

std::string& Trusted() {
  static std::string& certificates = *new std::string;
  return certificates;
}

ssl::context& ClientTls() {
  static ssl::context& context = *[] {
    auto made = new ssl::context(ssl::context::tls_client);
    error_code ignored;
    if (Trusted().empty())
      made->set_default_verify_paths(ignored);
    else
      made->add_certificate_authority(asio::buffer(Trusted()), ignored);
    made->set_verify_mode(ssl::verify_peer);
    return made;
  }();
  return context;
}

// A socket with or without TLS behind one type, so that everything above is compiled once.
class Wire {
 public:
  using executor_type = Executor;
  explicit Wire(Socket socket) : socket(std::move(socket)) {}
  executor_type get_executor() { return socket.get_executor(); }

  template <class Buffers>
  void async_read_some(const Buffers& buffers, asio::any_completion_handler<void(error_code, size_t)> done) {
    if (tls)
      tls->async_read_some(FirstOf<asio::mutable_buffer>(buffers), std::move(done));
    else
      socket.async_read_some(FirstOf<asio::mutable_buffer>(buffers), std::move(done));
  }
  template <class Buffers>
  void async_write_some(const Buffers& buffers, asio::any_completion_handler<void(error_code, size_t)> done) {
    if (tls)
      tls->async_write_some(FirstOf<asio::const_buffer>(buffers), std::move(done));
    else
      socket.async_write_some(FirstOf<asio::const_buffer>(buffers), std::move(done));
  }

  Socket socket;
  std::optional<ssl::stream<Socket&>> tls;

 private:
  // What doesn't fit goes with the next call.
  template <class Buffer, class Buffers>
  static std::array<Buffer, 16> FirstOf(const Buffers& buffers) {
    std::array<Buffer, 16> first;
    size_t count = 0;
    for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at) {
      if (count == first.size()) break;
      first[count++] = *at;
    }
    return first;
  }
};

void beast_close_socket(Wire& wire) {
  error_code ignored;
  wire.socket.close(ignored);
}

template <class Handler>
void async_teardown(beast::role_type, Wire& wire, Handler&& handler) {
  error_code ignored;
  wire.socket.shutdown(Socket::shutdown_send, ignored);
  asio::post(wire.get_executor(), beast::bind_front_handler(std::forward<Handler>(handler), error_code()));
}

}  // namespace

struct Stream::Impl : Open, std::enable_shared_from_this<Impl> {
  enum class State { Opening, Standing, Closing, Ended };

  explicit Impl(Socket socket) : ws(std::move(socket)), limit(NetLoop::Io()) {
    ws.binary(true);
    ws.auto_fragment(false);
    ws.read_message_max(kLongestMessage);
    ws.write_buffer_bytes(16 << 10);
  }

  Wire& TheWire() { return ws.next_layer(); }
  Socket& TheSocket() { return TheWire().socket; }

  // A handler that runs only while the stream has not ended; a failure ends it.
  template <class Next>
  auto Then(Next next) {
    return [self = shared_from_this(), next = std::move(next)](const error_code& error, auto&&... rest) {
      if (self->state == State::Ended) return;
      if (error)
        self->Fail(ErrorOf(error));
      else
        next(std::forward<decltype(rest)>(rest)...);
    };
  }

  void CutAfter(std::chrono::steady_clock::duration time) {
    limit.expires_after(time);
    limit.async_wait([self = shared_from_this()](const error_code& cancelled) {
      if (!cancelled) self->Cut();
    });
  }

  // The client's way in.
  void Connect(const std::vector<std::string>& addresses) {
    if (state != State::Opening) return;
    std::vector<tcp::endpoint> ends;
    for (auto& text : addresses) {
      error_code bad;
      auto parsed = asio::ip::make_address(text, bad);
      if (!bad) ends.emplace_back(parsed, static_cast<uint16_t>(address.port));
    }
    if (ends.empty()) return Fail(NetError::HostNotFound);
    TryFirstOf(std::move(ends));
  }

  // One address after the other. Where there is another, one that doesn't answer gets little time: many
  // devices have an IPv6 address that leads nowhere.
  void TryFirstOf(std::vector<tcp::endpoint> ends) {
    error_code ignored;
    TheSocket().close(ignored);
    addressesLeft = ends.size();
    if (ends.size() > 1) {
      limit.expires_after(kAddressLimit);
      limit.async_wait([self = shared_from_this(), left = addressesLeft](const error_code& cancelled) {
        error_code ignored;
        if (!cancelled && left == self->addressesLeft) self->TheSocket().close(ignored);
      });
    }
    TheSocket().async_connect(ends.front(), [self = shared_from_this(), ends](const error_code& error) {
      self->limit.cancel();
      self->addressesLeft = 0;
      if (self->state != State::Opening) return;
      if (!error && !self->IsItsOwnEnd()) return self->ShakeHandsForTls();
      if (ends.size() == 1) return self->Fail(error ? ErrorOf(error) : NetError::Refused);
      self->TryFirstOf({ends.begin() + 1, ends.end()});
    });
  }

  // Where nobody listens, the system may give a link that very port, and join it to itself: the server that
  // wants to start there couldn't.
  bool IsItsOwnEnd() {
    error_code ignored;
    return TheSocket().local_endpoint(ignored) == TheSocket().remote_endpoint(ignored);
  }

  void SizeBuffers() {
    error_code ignored;
    TheSocket().set_option(asio::socket_base::send_buffer_size(*socketBuffers), ignored);
    TheSocket().set_option(asio::socket_base::receive_buffer_size(*socketBuffers), ignored);
  }

  void Prepare() {
    error_code ignored;
    TheSocket().set_option(tcp::no_delay(noDelay), ignored);
    if (socketBuffers) SizeBuffers();
    int milliseconds = static_cast<int>(kSilentTunnelSeconds * 1000 / NetLoop::Speed());
    setsockopt(TheSocket().native_handle(), IPPROTO_TCP, TCP_USER_TIMEOUT, &milliseconds,
               sizeof milliseconds);
  }

  void ShakeHandsForTls() {
    Prepare();
    if (!address.tls) return ShakeHands();
    auto& tls = TheWire().tls.emplace(TheSocket(), ClientTls());
    error_code isName;
    asio::ip::make_address(address.host, isName);
    if (isName) SSL_set_tlsext_host_name(tls.native_handle(), address.host.c_str());
    tls.set_verify_callback(ssl::host_name_verification(address.host));
    tls.async_handshake(ssl::stream_base::client, Then([this] { ShakeHands(); }));
  }

  void ShakeHands() {
    if (address.webSocketTarget.empty()) return Opened();
    isWebSocket = true;
    bool v6 = address.host.find(':') != std::string::npos && address.host.front() != '[';
    std::string host = fmt::format("{}:{}", v6 ? "[" + address.host + "]" : address.host, address.port);
    ws.async_handshake(host, address.webSocketTarget, Then([this] { Opened(); }));
  }

  void Opened() {
    state = State::Standing;
    if (auto told = events; told && told->opened) told->opened();
    if (state == State::Ended) return;
    Read();
    if (state == State::Standing) Write();
  }

  void Read() {
    if (isWebSocket) {
      ws.async_read(message, Then([this](size_t) {
                      auto all = message.data();
                      Received({static_cast<const uint8_t*>(all.data()), all.size()});
                      message.consume(message.size());
                      if (message.capacity() > 1 << 20) message = {};
                      if (state != State::Ended) Read();
                    }));
    } else {
      piece.resize(readSize);
      TheWire().async_read_some(asio::buffer(piece), Then([this](size_t count) {
                                  Received({piece.data(), count});
                                  if (state != State::Ended) Read();
                                }));
    }
  }

  void Received(std::span<const uint8_t> bytes) {
    if (auto told = events; told && told->received) told->received(bytes);
  }

  void Send(std::vector<uint8_t> bytes) {
    if (state == State::Ended || state == State::Closing) return;
    unsent += bytes.size() + kEachPiece;
    if (unsent > mostUnsent) {
      queue.clear();
      return asio::post(NetLoop::Io(), [self = shared_from_this()] { self->Fail(NetError::TimedOut); });
    }
    queue.push_back(std::move(bytes));
    if (state == State::Standing) Write();
  }

  // One write at a time: a message, or all that has gathered for a plain stream.
  void Write() {
    if (writing || state == State::Ended) return;
    if (queue.empty()) {
      if (state == State::Closing) SayGoodbye();
      return;
    }
    writing = true;
    if (isWebSocket) {
      sending.push_back(std::move(queue.front()));
      queue.pop_front();
      ws.async_write(asio::buffer(sending.front()), Then([this](size_t) { Written(); }));
    } else {
      sending.swap(queue);
      std::vector<asio::const_buffer> buffers;
      for (auto& bytes : sending) buffers.push_back(asio::buffer(bytes));
      asio::async_write(TheWire(), buffers, Then([this](size_t) { Written(); }));
    }
  }

  void Written() {
    writing = false;
    for (auto& bytes : sending) unsent -= bytes.size() + kEachPiece;
    sending.clear();
    Write();
  }

  void CloseGently() {
    events = nullptr;
    if (state != State::Standing) {
      if (state == State::Opening) End();
      return;
    }
    state = State::Closing;
    Know();
    CutAfter(kLastWords);
    Write();
  }

  // Whoever reads slowly gets all of it, but makes room for others as before.
  void CloseAfterAnswer() {
    state = State::Closing;
    CutAfter(kAnswerLimit);
    Write();
  }

  // The other side is read until it hangs up too: closing on unread bytes would take back what was just sent.
  void SayGoodbye() {
    error_code ignored;
    if (isWebSocket)
      ws.async_close(websocket::close_code::normal, Then([this] { Cut(); }));
    else
      TheSocket().shutdown(Socket::shutdown_send, ignored);
    if (stranger) CutAfter(kLastWords);
  }

  void Fail(NetError error) {
    auto told = events;
    Cut();
    if (told && told->ended) told->ended(error);
  }

  void Cut() {
    if (state == State::Ended) return;
    state = State::Ended;
    error_code ignored;
    TheSocket().close(ignored);
    limit.cancel();
    queue.clear();
    events = nullptr;
    Know();
    auto last = std::exchange(self, nullptr);
  }

  // A stream that is saying its last words has a time limit of its own.
  void End() override {
    if (state != State::Closing || stranger) Cut();
  }

  // --- The server's way in: the first byte tells what the client speaks.

  void Welcome(const std::shared_ptr<Door>& from) {
    door = from;
    stranger = from->strangers.insert(from->strangers.end(), this);
    ws.read_message_max(from->longestOfStrangers);
    mostUnsent = from->mostUnsent;
    Prepare();
    CutAfter(kHandshakeLimit);
    TheSocket().async_wait(Socket::wait_read, Then([this] {
                             auto owner = door.lock();
                             char first = 0;
                             error_code bad;
                             TheSocket().receive(asio::buffer(&first, 1), Socket::message_peek, bad);
                             if (bad || !owner) return Cut();
                             if (first == 0x16 && owner->tls) {
                               auto& tls = TheWire().tls.emplace(TheSocket(), *owner->tls);
                               tls.async_handshake(ssl::stream_base::server, Then([this] { ReadRequest(); }));
                             } else if (first >= 'A' && first <= 'Z') {
                               ReadRequest();
                             } else {
                               HandOver();
                             }
                           }));
  }

  void ReadRequest() {
    auto parser = std::make_shared<http::request_parser<http::string_body>>();
    auto owner = door.lock();
    if (!owner) return Cut();
    parser->body_limit(owner->longestOfStrangers);
    message.reserve(16 << 10);  // else it would be read in pieces of 512 bytes
    http::async_read(
        TheWire(), message, *parser, Then([this, parser](size_t) {
          auto& request = parser->get();
          target = std::string(request.target());
          if (websocket::is_upgrade(request)) {
            isWebSocket = true;
            ws.async_accept(request, Then([this, parser] { HandOver(); }));
            return;
          }
          auto owner = door.lock();
          if (!owner || !owner->requested) return Cut();
          WebRequest told{std::string(request.method_string()), target, {}, std::move(request.body()), {}};
          for (auto& field : request) told.headers.emplace_back(field.name_string(), field.value());
          told.answer = [weak = weak_from_this()](int status, std::string type, std::string body) {
            NetThread::Post([weak, status, type, body] {
              if (auto self = weak.lock()) self->Answer(status, type, body);
            });
          };
          self = shared_from_this();  // until the answer has gone
          CutAfter(kAnswerLimit);
          owner->requested(std::move(told));
        }));
  }

  void Answer(int status, const std::string& type, const std::string& body) {
    if (state != State::Opening) return;
    state = State::Standing;
    std::string place =
        status >= 300 && status < 400 ? "Location: " + type + "\r\n" : "Content-Type: " + type + "\r\n";
    std::string text = fmt::format(
        "HTTP/1.1 {} {}\r\n{}Content-Length: {}\r\nConnection: close\r\n\r\n{}", status,
        std::string(http::obsolete_reason(static_cast<http::status>(status))), place, body.size(), body);
    Send({text.begin(), text.end()});
    Read();
    CloseAfterAnswer();
  }

  void HandOver() {
    auto owner = door.lock();
    if (!owner) return Cut();
    state = State::Standing;
    owner->accepted(std::make_unique<Stream>(shared_from_this()));
  }

  // It needs no deadline any more, and its place among the strangers is free.
  void Know() {
    if (!stranger) return;
    if (auto owner = door.lock()) {
      owner->strangers.erase(*stranger);
      ws.read_message_max(owner->longest);
    }
    stranger.reset();
    if (state == State::Standing) limit.cancel();
  }

  websocket::stream<Wire, false> ws;  // a plain stream uses only the wire inside it
  SteadyTimer limit;
  StreamAddress address;
  size_t addressesLeft = 0;
  std::string target;
  State state = State::Opening;
  bool isWebSocket = false;
  bool noDelay = true;
  size_t readSize = 10240;
  std::optional<int> socketBuffers;  // bytes
  std::shared_ptr<Events> events;
  std::deque<std::vector<uint8_t>> queue, sending;
  size_t unsent = 0, mostUnsent = SIZE_MAX;  // bytes
  bool writing = false;
  beast::flat_buffer message;
  std::vector<uint8_t> piece;
  std::weak_ptr<Door> door;
  std::optional<std::list<Open*>::iterator> stranger;  // its place in the door's list
  std::shared_ptr<Impl> self;
};

Stream::Stream(StreamAddress address, Events events) : impl(std::make_shared<Impl>(Socket(NetLoop::Io()))) {
  impl->address = std::move(address);
  impl->events = std::make_shared<Events>(std::move(events));
  if (NetLoop::IsStopping()) return;
  LookUpHost(impl->address.host, [weak = impl->weak_from_this()](std::vector<std::string> addresses) {
    NetThread::Post([weak, addresses = std::move(addresses)] {
      if (auto self = weak.lock()) self->Connect(addresses);
    });
  });
}

Stream::Stream(std::shared_ptr<Impl> impl) : impl(std::move(impl)) {}

Stream::~Stream() {
  impl->events = nullptr;
  impl->End();
}

void Stream::Send(std::vector<uint8_t> bytes) { impl->Send(std::move(bytes)); }
void Stream::Close() { impl->CloseGently(); }
int Stream::Handle() const { return impl->TheSocket().native_handle(); }
const std::string& Stream::Target() const { return impl->target; }

void Stream::SetBufferSize(int bytes) {
  impl->readSize = static_cast<size_t>(std::max(1, bytes));
  impl->socketBuffers = bytes;
  if (impl->TheSocket().is_open()) impl->SizeBuffers();
}

void Stream::SetNoDelay(bool on) {
  impl->noDelay = on;
  error_code ignored;
  if (impl->TheSocket().is_open()) impl->TheSocket().set_option(tcp::no_delay(on), ignored);
}

void Stream::Know() { impl->Know(); }

void Stream::Accept(Events events, bool isKnown) {
  impl->events = std::make_shared<Events>(std::move(events));
  if (isKnown) impl->Know();
  impl->Read();
}

void Welcome(int socket, const std::shared_ptr<Door>& door) {
  error_code bad;
  Socket taken(NetLoop::Io());
  taken.assign(tcp::v4(), socket, bad);
  if (bad)
    close(socket);
  else
    std::make_shared<Stream::Impl>(std::move(taken))->Welcome(door);
}

void TrustOnly(std::string certificates) { Trusted() = std::move(certificates); }
const std::string& TrustedOnly() { return Trusted(); }

}  // namespace platform
