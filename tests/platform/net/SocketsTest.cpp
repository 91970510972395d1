#include "tests/platform/net/NetFixture.h"

namespace platform {
namespace {

using Bytes = std::vector<uint8_t>;

struct Kind {
  const char* name;
  bool tls;
  const char* target;
};

// A server that sends everything back, and remembers what it heard.
struct Echo {
  std::unique_ptr<Listener> listener;
  std::vector<std::unique_ptr<Stream>> streams;
  std::vector<size_t> pieces;
  size_t heard = 0;
  std::string target;
  int ended = 0;

  Echo() {
    Listener::Options options{
        0, TestCertificate().certificate, TestCertificate().key, 64 << 20, 64 << 20, 256 << 20};
    listener = std::make_unique<Listener>(options, [this](std::unique_ptr<Stream> stream) {
      target = stream->Target();
      auto& held = *streams.emplace_back(std::move(stream));
      held.Accept({.received =
                       [this, &held](std::span<const uint8_t> bytes) {
                         pieces.push_back(bytes.size());
                         heard += bytes.size();
                         held.Send({bytes.begin(), bytes.end()});
                       },
                   .ended = [this](NetError) { ++ended; }});
    });
  }
};

class StreamTest : public NetTest, public testing::WithParamInterface<Kind> {};

TEST_P(StreamTest, CarriesBytesBothWaysAndItsLastWords) {
  auto echo = std::make_shared<Echo*>(nullptr);
  std::unique_ptr<Stream> client;
  std::atomic<size_t> received = 0;
  std::atomic<bool> opened = false;
  const std::vector<size_t> sizes = {1, 300, 70000, 3000000};
  size_t total = 0;
  Bytes sent, got;
  for (size_t size : sizes) {
    total += size;
    for (size_t i = 0; i < size; ++i) sent.push_back(static_cast<uint8_t>(i * 31 + size));
  }
  NetThread::Run([&] {
    *echo = new Echo;
    client = std::make_unique<Stream>(
        StreamAddress{"127.0.0.1", (*echo)->listener->Port(), GetParam().tls, GetParam().target},
        Stream::Events{.opened = [&] { opened = true; },
                       .received =
                           [&](std::span<const uint8_t> bytes) {
                             got.insert(got.end(), bytes.begin(), bytes.end());
                             received += bytes.size();
                           }});
    size_t at = 0;
    for (size_t size : sizes) {
      client->Send({sent.begin() + static_cast<long>(at), sent.begin() + static_cast<long>(at + size)});
      at += size;
    }
  });
  ASSERT_TRUE(WaitFor([&] { return received == total; }));
  NetThread::Run([&] {
    EXPECT_TRUE(opened);
    EXPECT_EQ(got, sent);
    EXPECT_EQ((*echo)->target, GetParam().target);
    if (*GetParam().target) EXPECT_EQ((*echo)->pieces, sizes) << "one message stays one message";
    client->Send(Bytes(1000000));
    client->Close();
    client = nullptr;
  });
  EXPECT_TRUE(WaitFor([&] {
    bool done = false;
    NetThread::Run([&] { done = (*echo)->heard == total + 1000000 && (*echo)->ended == 1; });
    return done;
  }));
  NetThread::Run([&] { delete *echo; });
}

INSTANTIATE_TEST_SUITE_P(, StreamTest,
                         testing::Values(Kind{"Plain", false, ""}, Kind{"WebSocket", false, "/chat?name=x"},
                                         Kind{"EncryptedWebSocket", true, "/chat?name=x"}),
                         [](auto& info) { return info.param.name; });

class SocketsTest : public NetTest {
 protected:
  // None when it opens, or when nothing is heard of it for ten seconds.
  std::optional<NetError> ErrorOf(StreamAddress address) {
    std::unique_ptr<Stream> stream;
    std::optional<NetError> error;
    std::atomic<bool> done = false;
    auto opened = [&] { done = true; };
    auto ended = [&](NetError reason) {
      error = reason;
      done = true;
    };
    NetThread::Run([&] {
      stream = std::make_unique<Stream>(address, Stream::Events{.opened = opened, .ended = ended});
    });
    WaitFor([&] { return done.load(); });
    NetThread::Run([&] { stream = nullptr; });  // from here on the error stays as it is
    return error;
  }
};

TEST_F(SocketsTest, FailuresHaveNames) {
  std::unique_ptr<Echo> echo;
  int port = 0;
  NetThread::Run([&] {
    echo = std::make_unique<Echo>();
    port = echo->listener->Port();
  });
  EXPECT_EQ(ErrorOf({"nobody.invalid", port}), NetError::HostNotFound);
  EXPECT_EQ(ErrorOf({"localhost", port, true, "/"}), NetError::Other)
      << "the certificate is for 127.0.0.1 only";
  NetThread::Run([&] { echo = nullptr; });
  EXPECT_EQ(ErrorOf({"127.0.0.1", port}), NetError::Refused);
}

TEST_F(SocketsTest, StoppingEndsEverythingQuietlyAndMayBeFollowedByAStart) {
  std::unique_ptr<Echo> echo;
  std::unique_ptr<Stream> stream;
  NetTimer timer;
  std::atomic<int> told = 0;
  std::atomic<bool> opened = false;
  NetThread::Run([&] {
    echo = std::make_unique<Echo>();
    stream = std::make_unique<Stream>(
        StreamAddress{"127.0.0.1", echo->listener->Port()},
        Stream::Events{.opened = [&] { opened = true; }, .ended = [&](NetError) { ++told; }});
    timer.After(0.01, [&] { timer.After(3600, [&] { ++told; }); });
  });
  ASSERT_TRUE(WaitFor([&] { return opened.load(); }));
  NetThread::Stop();
  EXPECT_FALSE(NetThread::Run([&] { ++told; }));
  EXPECT_EQ(told, 0);
  stream = nullptr;
  echo = nullptr;

  NetThread::Start();
  NetThread::SetSpeed(1000);
  NetThread::Run([&] { timer.After(20, [&] { ++told; }); });
  EXPECT_TRUE(WaitFor([&] { return told == 1; }, 5)) << "timers follow the speed";
}

}  // namespace
}  // namespace platform
