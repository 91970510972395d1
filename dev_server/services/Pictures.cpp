// The app's own pictures as web pages, for announcements and offers that name one by its address. Clients
// show what comes from the web only as finished pixels, so a vector picture is drawn here.
#include <librsvg/rsvg.h>

#include <filesystem>

#include "dev_server/services/Services.h"
#include "platform/device/Folders.h"

namespace dev_server {
namespace {

constexpr std::string_view kPath = "/pictures/";
constexpr double kWidth = 840;

// A PNG; empty where there is no such picture.
std::string DrawPicture(const std::filesystem::path& file) {
  RsvgHandle* svg = rsvg_handle_new_from_file(file.c_str(), nullptr);
  if (!svg) return "";
  double width = 0, height = 0;
  rsvg_handle_get_intrinsic_size_in_pixels(svg, &width, &height);
  std::string png;
  if (width > 0 && height > 0) {
    RsvgRectangle whole{0, 0, kWidth, kWidth * height / width};
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(whole.width),
                                                          static_cast<int>(whole.height));
    cairo_t* pen = cairo_create(surface);
    rsvg_handle_render_document(svg, pen, &whole, nullptr);
    auto append = [](void* to, const unsigned char* data, unsigned size) {
      static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(data), size);
      return CAIRO_STATUS_SUCCESS;
    };
    cairo_surface_write_to_png_stream(surface, append, &png);
    cairo_destroy(pen);
    cairo_surface_destroy(surface);
  }
  g_object_unref(svg);
  return png;
}

const Service service([](Server& server) {
  server.OnPage(std::string(kPath), [](const WebRequest& request) {
    std::string name = request.target.substr(kPath.size());
    // Folders and plain names below the pictures, each in one form; nothing that leads out of them.
    bool isPlain =
        std::ranges::all_of(name, [](char c) { return std::isalnum(c) || c == '/' || c == '.'; }) &&
        ("/" + name).find("//") == std::string::npos && std::ranges::count(name, '.') == 1 &&
        name.ends_with(".svg");
    static std::map<std::string, std::string> drawn;
    std::string& picture = drawn[isPlain ? name : ""];
    if (isPlain && picture.empty()) picture = DrawPicture(Folders::Assets() / "Pictures" / name);
    if (!picture.empty()) return request.answer(200, "image/png", picture);
    drawn.erase(name);
    request.answer(404, "text/plain", "");
  });
});

}  // namespace
}  // namespace dev_server
