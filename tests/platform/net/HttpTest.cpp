#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "tests/platform/net/NetFixture.h"

namespace platform {
namespace {

constexpr size_t kLong = 30 << 20;

class HttpTest : public NetTest {
 protected:
  HttpTest() {
    NetThread::Run([this] {
      listener = std::make_unique<Listener>(
          Listener::Options{0, TestCertificate().certificate, TestCertificate().key, 1 << 20, 16 << 20,
                            64 << 20},
          [](auto) {}, [this](WebRequest request) { Answer(std::move(request)); });
      port = listener->Port();
    });
  }
  ~HttpTest() override {
    Http::Stop();
    NetThread::Run([this] { listener = nullptr; });
  }

  void Answer(WebRequest request) {
    std::string header;
    for (auto& [name, value] : request.headers)
      if (name == "X-Key" || name == "Accept") header += value;
    if (request.target == "/away") return request.answer(302, Url("/echo?moved", "http", "localhost"), "");
    if (request.target == "/kept") return request.answer(307, "/echo?kept", "");
    if (request.target == "/long") return request.answer(200, "text/plain", std::string(kLong, 'x'));
    if (request.target == "/round") return request.answer(302, "/round", "");
    if (request.target == "/file") return request.answer(302, "file:///etc/hostname", "");
    if (request.target == "/missing") return request.answer(404, "text/plain", "no");
    if (request.target == "/silent") return;
    request.answer(200, "text/plain",
                   request.method + " " + request.target + " " + header + " " + request.body);
  }

  std::string Url(const std::string& path, const std::string& scheme = "http",
                  const std::string& host = "127.0.0.1") {
    return scheme + "://" + host + ":" + std::to_string(port) + path;
  }

  HttpResponse Ask(HttpRequest request, std::optional<std::string> body = {}) {
    auto done = Bind(owner, [this](const HttpResponse& response) { answers.push_back(response); });
    HttpCall call = body ? Http::Post(std::move(request), *body, done) : Http::Get(std::move(request), done);
    EXPECT_TRUE(WaitFor([&] { return !answers.empty(); }));
    EXPECT_FALSE(call.IsRunning());
    return answers.empty() ? HttpResponse{} : std::exchange(answers, {}).front();
  }

  std::unique_ptr<Listener> listener;
  int port = 0;
  Tracked owner;
  std::vector<HttpResponse> answers;
};

TEST_F(HttpTest, AnswersComeWithStatusAndBody) {
  HttpRequest request{.url = Url("/echo?a=" + Http::EscapeQuery("سلام +&")), .headers = {{"X-Key", "k"}}};
  EXPECT_EQ(Ask(request).body, "GET /echo?a=%D8%B3%D9%84%D8%A7%D9%85%20%2B%26 */*k ");
  EXPECT_EQ(Ask({.url = Url("/hook", "https")}, "{}").body, "POST /hook */* {}");
  auto missing = Ask({.url = Url("/missing")});
  EXPECT_FALSE(missing.IsSuccess());
  EXPECT_EQ(missing.status, 404);
  EXPECT_EQ(missing.error, "");
}

TEST_F(HttpTest, RedirectsStayOnTheWebAndKeepSecretsFromOtherHosts) {
  HttpRequest request{.url = Url("/away"), .headers = {{"X-Key", "secret"}}};
  EXPECT_EQ(Ask(request).body, "GET /echo?moved */* ");
  request.url = Url("/kept");
  EXPECT_EQ(Ask(request, "body").body, "POST /echo?kept */*secret body");
  for (std::string url :
       {Url("/file"), Url("/round"), std::string("file:///etc/hostname"), std::string("nonsense")}) {
    auto response = Ask({.url = url});
    EXPECT_EQ(response.status, 0) << url;
    EXPECT_NE(response.error, "") << url;
    EXPECT_EQ(response.body, "") << url;
  }
}

TEST_F(HttpTest, LimitsHoldAndAbortedRequestsStaySilent) {
  EXPECT_NE(Ask({.url = Url("/silent"), .timeLimit = 0.1}).error, "");
  EXPECT_NE(Ask({.url = Url("/echo"), .sizeLimit = 5}).error, "");
  EXPECT_NE(Ask({.url = Url("/echo", "https", "localhost")}).error, "")
      << "the certificate is for 127.0.0.1 only";

  auto done = Bind(owner, [this](const HttpResponse& response) { answers.push_back(response); });
  HttpCall aborted = Http::Get({.url = Url("/echo")}, done);
  aborted.Abort();
  EXPECT_FALSE(aborted.IsRunning());
  {
    Tracked gone;
    Http::Get({.url = Url("/echo")},
              Bind(gone, [this](const HttpResponse& response) { answers.push_back(response); }));
  }
  EXPECT_EQ(Ask({.url = Url("/last")}).body, "GET /last */* ");
  EXPECT_FALSE(WaitFor([&] { return !answers.empty(); }, 0.1));
}

// Whoever reads slowly hears all of a long answer.
TEST_F(HttpTest, ASlowReaderGetsAllOfIt) {
  int link = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in there{};
  there.sin_family = AF_INET;
  there.sin_port = htons(static_cast<uint16_t>(port));
  there.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  ASSERT_EQ(connect(link, reinterpret_cast<sockaddr*>(&there), sizeof there), 0);
  constexpr std::string_view kRequest = "GET /long HTTP/1.1\r\nHost: x\r\n\r\n";
  ASSERT_EQ(write(link, kRequest.data(), kRequest.size()), static_cast<ssize_t>(kRequest.size()));
  EXPECT_FALSE(WaitFor([] { return false; }, 1.5));
  size_t heard = 0;
  std::vector<char> part(1 << 20);
  for (ssize_t size; (size = read(link, part.data(), part.size())) > 0;) heard += static_cast<size_t>(size);
  close(link);
  EXPECT_GT(heard, kLong);
}

}  // namespace
}  // namespace platform
