// The app's own pictures as web pages, for announcements and offers that name one by its address.
#include "dev_server/services/Services.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace dev_server {
namespace {

constexpr std::string_view kPath = "/pictures/";

const Service service([](Server& server) {
  server.OnPage(std::string(kPath), [](const WebRequest& request) {
    std::string name = request.target.substr(kPath.size());
    // Folders and plain names below the pictures; nothing that leads out of them.
    bool isPlain =
        std::ranges::all_of(name, [](char c) { return std::isalnum(c) || c == '/' || c == '.'; }) &&
        !name.starts_with('/') && name.find("..") == std::string::npos && name.ends_with(".svg");
    auto picture = isPlain ? Files::Read(Folders::Assets() / "Pictures" / name) : std::nullopt;
    request.answer(picture ? 200 : 404, picture ? "image/svg+xml" : "text/plain", picture.value_or(""));
  });
});

}  // namespace
}  // namespace dev_server
