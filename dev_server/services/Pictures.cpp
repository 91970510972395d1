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
  server.OnPage(std::string(kPath), [&server](const WebRequest& request) {
    // Only those that an entity names: drawing takes a while, in which everybody waits.
    std::string entities = WriteJson(server.settings.sample) + WriteJson(Save(server.world.entities));
    if (entities.find("{web}" + request.target + '"') == std::string::npos)
      return request.answer(404, "text/plain", "");
    static std::map<std::string, std::string> drawn;
    std::string& picture = drawn[request.target];
    if (picture.empty())
      picture = DrawPicture(Folders::Assets() / "Pictures" / request.target.substr(kPath.size()));
    request.answer(picture.empty() ? 404 : 200, "image/png", picture);
  });
});

}  // namespace
}  // namespace dev_server
