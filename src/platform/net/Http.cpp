#include "platform/net/Http.h"

#include <curl/curl.h>
#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/net/HostLookup.h"
#include "platform/net/Sockets.h"
#include "platform/objects/Frame.h"
#include "platform/text/Utf.h"

namespace platform {
namespace {

constexpr int kMostRedirects = 10;

using Seconds = std::chrono::duration<double>;
double Now() { return Seconds(std::chrono::steady_clock::now().time_since_epoch()).count(); }

// One request on the web thread, through all its redirects.
struct Transfer {
  uint64_t id = 0;
  HttpRequest request;
  std::optional<std::string> body;  // of a POST
  HttpResponse response;
  double deadline = 0;  // 0: none
  int redirects = 0;
  bool tooLong = false;

  CURL* easy = nullptr;  // once its host is known
  curl_slist* headers = nullptr;
  curl_slist* addresses = nullptr;
};

struct Address {
  std::string scheme, host, port;
  bool operator==(const Address&) const = default;
};

// None for anything but http and https.
std::optional<Address> Parse(const std::string& url) {
  std::unique_ptr<CURLU, void (*)(CURLU*)> parsed(curl_url(), curl_url_cleanup);
  if (!parsed || curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return std::nullopt;
  auto part = [&](CURLUPart which) {
    char* text = nullptr;
    curl_url_get(parsed.get(), which, &text, CURLU_DEFAULT_PORT);
    std::string copy = text ? text : "";
    curl_free(text);
    return copy;
  };
  Address address{LowerAscii(part(CURLUPART_SCHEME)), part(CURLUPART_HOST), part(CURLUPART_PORT)};
  if ((address.scheme != "http" && address.scheme != "https") || address.host.empty()) return std::nullopt;
  return address;
}

// The thread that owns libcurl. Everything below `lock` is its own.
class WebThread {
 public:
  void Start() {
    if (thread.joinable()) return;
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    if (!ready) return;
    {
      std::lock_guard guard(lock);
      multi = curl_multi_init();
    }
    stopping = false;
    thread = std::thread([this] { Work(); });
    Frame::AtQuit(Http::Stop);
  }

  void Stop() {
    if (!thread.joinable()) return;
    Post([this] { stopping = true; });
    thread.join();
    std::lock_guard guard(lock);
    posted.clear();
    curl_multi_cleanup(multi);
    multi = nullptr;
  }

  // Any thread. Nothing happens while the thread doesn't run.
  void Post(std::function<void()> work) {
    std::lock_guard guard(lock);
    if (!multi) return;
    posted.push_back(std::move(work));
    curl_multi_wakeup(multi);
  }

  void Begin(Transfer transfer) {
    uint64_t id = transfer.id;
    auto& held = transfers[id] = std::make_unique<Transfer>(std::move(transfer));
    if (held->request.timeLimit > 0) held->deadline = Now() + held->request.timeLimit;
    LookUp(*held);
  }

  void Drop(uint64_t id) {
    auto found = transfers.find(id);
    if (found == transfers.end()) return;
    Release(*found->second);
    transfers.erase(found);
  }

 private:
  void Work() {
    pthread_setname_np(pthread_self(), "QUARN-WEB");
    while (!stopping) {
      std::vector<std::function<void()>> due;
      {
        std::lock_guard guard(lock);
        due.swap(posted);
      }
      for (auto& work : due) work();
      int running = 0;
      curl_multi_perform(multi, &running);
      int left = 0;
      while (CURLMsg* message = curl_multi_info_read(multi, &left))
        if (message->msg == CURLMSG_DONE) Finished(message->easy_handle, message->data.result);
      if (!stopping) curl_multi_poll(multi, nullptr, 0, NextDeadline(), nullptr);
    }
    for (auto& [id, transfer] : transfers) Release(*transfer);
    transfers.clear();
  }

  // Milliseconds until the next request runs out of time; libcurl knows only of those it has begun.
  int NextDeadline() {
    double now = Now(), next = now + 3600;
    std::vector<uint64_t> late;
    for (auto& [id, transfer] : transfers) {
      if (transfer->easy || transfer->deadline == 0) continue;
      if (transfer->deadline <= now) late.push_back(id);
      next = std::min(next, transfer->deadline);
    }
    for (uint64_t id : late) Fail(*transfers[id], curl_easy_strerror(CURLE_OPERATION_TIMEDOUT));
    return static_cast<int>(std::max(0.0, next - now) * 1000) + 1;
  }

  void LookUp(Transfer& transfer) {
    auto address = Parse(transfer.request.url);
    if (!address) return Fail(transfer, "Only http and https addresses can be asked.");
    LookUpHost(address->host, [this, id = transfer.id](std::vector<std::string> found) {
      Post([this, id, found = std::move(found)] {
        if (auto at = transfers.find(id); at != transfers.end()) Ask(*at->second, found);
      });
    });
  }

  void Ask(Transfer& transfer, const std::vector<std::string>& found) {
    if (found.empty()) return Fail(transfer, curl_easy_strerror(CURLE_COULDNT_RESOLVE_HOST));
    auto& request = transfer.request;
    auto address = Parse(request.url);
    double left = transfer.deadline == 0 ? 0 : std::max(0.001, transfer.deadline - Now());

    CURL* easy = transfer.easy = curl_easy_init();
    std::string addresses = address->host + ":" + address->port + ":";
    for (auto& one : found) addresses += (&one == &found.front() ? "" : ",") + one;
    transfer.addresses = curl_slist_append(nullptr, addresses.c_str());
    transfer.headers = curl_slist_append(nullptr, "Expect:");
    for (auto& [name, value] : request.headers)
      if ((name + value).find_first_of("\r\n") == std::string::npos)
        transfer.headers = curl_slist_append(transfer.headers, (name + ": " + value).c_str());

    curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_PROXY, "");
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_RESOLVE, transfer.addresses);
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.headers);
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(left * 1000));
    curl_easy_setopt(easy, CURLOPT_PRIVATE, &transfer);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &WebThread::Received);
    if (transfer.body) {
      curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer.body->size()));
      curl_easy_setopt(easy, CURLOPT_POSTFIELDS, transfer.body->data());
    }
    if (!TrustedOnly().empty()) {
      curl_blob trusted{const_cast<char*>(TrustedOnly().data()), TrustedOnly().size(), CURL_BLOB_COPY};
      curl_easy_setopt(easy, CURLOPT_CAINFO_BLOB, &trusted);
    }
    curl_multi_add_handle(multi, easy);
  }

  static size_t Received(char* data, size_t size, size_t count, void* user) {
    auto& transfer = *static_cast<Transfer*>(user);
    size_t length = size * count;
    transfer.tooLong = transfer.response.body.size() + length > transfer.request.sizeLimit;
    if (transfer.tooLong) return 0;
    transfer.response.body.append(data, length);
    return length;
  }

  void Finished(CURL* easy, CURLcode result) {
    Transfer* transfer = nullptr;
    curl_easy_getinfo(easy, CURLINFO_PRIVATE, &transfer);
    if (transfer->tooLong) return Fail(*transfer, "The answer is too long.");
    if (result != CURLE_OK) return Fail(*transfer, curl_easy_strerror(result));
    long status = 0;
    char* next = nullptr;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(easy, CURLINFO_REDIRECT_URL, &next);
    if (next) return Follow(*transfer, status, next);
    transfer->response.status = static_cast<int>(status);
    Answer(*transfer);
  }

  // Done here rather than by libcurl, so that the next host is looked up like the first.
  void Follow(Transfer& transfer, long status, std::string next) {
    if (++transfer.redirects > kMostRedirects)
      return Fail(transfer, curl_easy_strerror(CURLE_TOO_MANY_REDIRECTS));
    if (status != 307 && status != 308) transfer.body.reset();
    if (Parse(next) != Parse(transfer.request.url))
      // What was meant for one host is none of another's business.
      std::erase_if(transfer.request.headers, [](auto& header) {
        return !EqualIgnoringAsciiCase(header.first, "Accept") &&
               !EqualIgnoringAsciiCase(header.first, "Content-Type");
      });
    transfer.request.url = std::move(next);
    transfer.response = {};
    Release(transfer);
    LookUp(transfer);
  }

  void Fail(Transfer& transfer, std::string error) {
    transfer.response = {.error = std::move(error)};
    Answer(transfer);
  }

  void Answer(Transfer& transfer);

  void Release(Transfer& transfer) {
    if (transfer.easy) {
      curl_multi_remove_handle(multi, transfer.easy);
      curl_easy_cleanup(transfer.easy);
    }
    curl_slist_free_all(std::exchange(transfer.headers, nullptr));
    curl_slist_free_all(std::exchange(transfer.addresses, nullptr));
    transfer.easy = nullptr;
  }

  std::thread thread;
  std::mutex lock;  // guards `posted`, and `multi` while it comes and goes
  std::vector<std::function<void()>> posted;
  CURLM* multi = nullptr;
  bool stopping = false;
  std::map<uint64_t, std::unique_ptr<Transfer>> transfers;
};

// Never destroyed: a slow look-up may still come back while the program ends.
WebThread& Web() {
  static WebThread& web = *new WebThread;
  return web;
}

// Who waits for an answer; main thread only.
std::map<uint64_t, Http::Done>& Waiting() {
  static auto& waiting = *new std::map<uint64_t, Http::Done>;
  return waiting;
}

void WebThread::Answer(Transfer& transfer) {
  MainThread::Post([id = transfer.id, response = std::move(transfer.response)] {
    auto found = Waiting().extract(id);
    if (found) found.mapped()(response);
  });
  Drop(transfer.id);
}

}  // namespace

struct HttpStarter {
  static HttpCall Start(HttpRequest request, std::optional<std::string> body, Http::Done done) {
    static uint64_t lastId = 0;
    HttpCall call;
    call.id = ++lastId;
    Waiting()[call.id] = std::move(done);
    Web().Start();
    Transfer transfer{.id = call.id, .request = std::move(request), .body = std::move(body)};
    Web().Post([transfer = std::move(transfer)] { Web().Begin(transfer); });
    return call;
  }
};

void HttpCall::Abort() {
  if (Waiting().erase(id) != 0) Web().Post([id = id] { Web().Drop(id); });
}

bool HttpCall::IsRunning() const { return Waiting().contains(id); }

HttpCall Http::Get(HttpRequest request, Done done) {
  return HttpStarter::Start(std::move(request), std::nullopt, std::move(done));
}

HttpCall Http::Post(HttpRequest request, std::string body, Done done) {
  return HttpStarter::Start(std::move(request), std::move(body), std::move(done));
}

std::string Http::EscapeQuery(std::string_view value) {
  std::string escaped;
  for (char letter : value) {
    bool plain = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
                 (letter >= '0' && letter <= '9') ||
                 std::string_view("-._~").find(letter) != std::string_view::npos;
    if (plain)
      escaped += letter;
    else
      escaped += fmt::format("%{:02X}", static_cast<unsigned char>(letter));
  }
  return escaped;
}

void Http::Stop() {
  Web().Stop();
  Waiting().clear();
}

}  // namespace platform
