// Web requests of the app: sent from a thread of their own, answered on the main thread.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/objects/Callback.h"

namespace platform {

struct HttpRequest {
  std::string url;  // http and https only, after redirects too
  std::vector<std::pair<std::string, std::string>> headers;
  double timeLimit = 0;         // seconds for the whole request; 0 for none
  size_t sizeLimit = 64 << 20;  // of the answer's body
};

struct HttpResponse {
  int status = 0;  // 0 when no answer came
  std::string body;
  std::string error;  // what went wrong on the way; empty when an answer came, whatever its status
  bool IsSuccess() const { return error.empty() && status >= 200 && status < 300; }
};

// A request on its way. Letting go of the handle changes nothing.
class HttpCall {
 public:
  // Its callback is not called any more.
  void Abort();
  bool IsRunning() const;

 private:
  friend struct HttpStarter;
  uint64_t id = 0;
};

// Main thread only.
namespace Http {

using Done = Callback<const HttpResponse&>;
HttpCall Get(HttpRequest request, Done done);
HttpCall Post(HttpRequest request, std::string body, Done done);

// For a value inside a query: everything but letters, digits and "-._~" becomes %XX.
std::string EscapeQuery(std::string_view value);

// Ends all requests without their callbacks. Must come before main returns; the app's quitting does it.
void Stop();

}  // namespace Http
}  // namespace platform
