#include "platform/draw/Picture.h"

#include <cairo.h>
#include <gdk-pixbuf/gdk-pixbuf.h>
#include <librsvg/rsvg.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "platform/draw/PictureData.h"
#include "platform/objects/Census.h"
#include "platform/text/Fonts.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr int kLargestSide = 4096;                // of anything that is drawn
constexpr int64_t kLargestDownload = 24'000'000;  // pixels; larger files are not even unpacked
constexpr int kKeptSide = 2048;                   // larger downloads are shrunk to this
constexpr size_t kLargestFile = 32 << 20;

template <auto Free>
struct Freer {
  template <class T>
  void operator()(T* object) const {
    Free(object);
  }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Freer<Free>>;

Owned<cairo_surface_t, cairo_surface_destroy> SurfaceOver(Pixels& pixels) {
  return Owned<cairo_surface_t, cairo_surface_destroy>(cairo_image_surface_create_for_data(
      reinterpret_cast<unsigned char*>(pixels.data.data()), CAIRO_FORMAT_ARGB32, pixels.width, pixels.height,
      pixels.width * 4));
}

// Its middle lies on (0, 0) ... (width, height), the rim around it stays clear.
Owned<cairo_t, cairo_destroy> PenFor(cairo_surface_t* surface, int width, int height) {
  Owned<cairo_t, cairo_destroy> pen(cairo_create(surface));
  cairo_translate(pen.get(), kRim, kRim);
  cairo_rectangle(pen.get(), 0, 0, width, height);
  cairo_clip(pen.get());
  return pen;
}

// --- Vector pictures

struct SvgPicture final : PictureData {
  explicit SvgPicture(std::string path) : file(std::move(path)) {
    size = ReadSize();
    if (size.x > 0 && size.y > 0) return;
    auto svg = Open(file);
    double width = 0, height = 0;
    if (svg && rsvg_handle_get_intrinsic_size_in_pixels(svg.get(), &width, &height))
      size = {static_cast<float>(width), static_cast<float>(height)};
  }

  Pixels Draw(int width, int height) override { return DrawFile(file, size, width, height); }
  std::function<Pixels(int, int)> Drawer() const override {
    return [file = file, size = size](int width, int height) { return DrawFile(file, size, width, height); };
  }

  void ChooseSize(int& width, int& height) const override {
    width = std::clamp(width, 1, kLargestSide);
    height = std::clamp(height, 1, kLargestSide);
  }

  float AlphaAt(Vec2 at) override {
    if (shape.data.empty()) {
      float scale = 128 / std::max(size.x, size.y);
      shape = Draw(std::max(1, int(size.x * scale)), std::max(1, int(size.y * scale)));
    }
    int x = kRim + std::clamp(int(at.x * (shape.width - 2 * kRim)), 0, shape.width - 2 * kRim - 1);
    int y = kRim + std::clamp(int(at.y * (shape.height - 2 * kRim)), 0, shape.height - 2 * kRim - 1);
    return (shape.Row(y)[x] >> 24) / 255.0f;
  }

  bool IsSound() const { return size.x > 0 && size.y > 0 && size.x < 1e5f && size.y < 1e5f; }

 private:
  using Handle = Owned<RsvgHandle, g_object_unref>;
  static Handle Open(const std::string& file) {
    GError* error = nullptr;
    Handle opened(rsvg_handle_new_from_file(file.c_str(), &error));
    if (error) {
      Log::Warning("The picture " + fs::path(file).filename().string() +
                   " cannot be read: " + error->message);
      g_error_free(error);
    }
    return opened;
  }

  static Pixels DrawFile(const std::string& file, Vec2 size, int width, int height) {
    Pixels pixels(width + 2 * kRim, height + 2 * kRim);
    Fonts::Context(true);   // letters in pictures come from the same fonts
    auto svg = Open(file);  // not kept: the parsed form takes more room than the pixels
    if (!svg) return pixels;
    auto surface = SurfaceOver(pixels);
    auto pen = PenFor(surface.get(), width, height);
    cairo_scale(pen.get(), width / size.x, height / size.y);
    RsvgRectangle whole{0, 0, size.x, size.y};
    rsvg_handle_render_document(svg.get(), pen.get(), &whole, nullptr);
    cairo_surface_flush(surface.get());
    return pixels;
  }

  // From the first tag alone: most pictures that are loaded are not drawn at once, some never.
  Vec2 ReadSize() const {
    std::string head(2048, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(head.data(), head.size());
    head.resize(stream.gcount());
    size_t begin = head.find("<svg"), end = head.find('>', begin);
    if (begin == head.npos || end == head.npos) return {};
    std::string_view tag = std::string_view(head).substr(begin, end - begin);
    auto value = [&](std::string_view name) -> std::string {
      for (char quote : {'"', '\''}) {
        std::string start = ' ' + std::string(name) + '=' + quote;
        size_t at = tag.find(start);
        if (at == tag.npos) continue;
        at += start.size();
        return std::string(tag.substr(at, tag.find(quote, at) - at));
      }
      return {};
    };
    auto pixels = [](const std::string& text) {
      char* rest = nullptr;
      float number = std::strtof(text.c_str(), &rest);
      return *rest == 0 || std::string_view(rest) == "px" ? number : 0;
    };
    Vec2 size{pixels(value("width")), pixels(value("height"))};
    if (size.x > 0 && size.y > 0) return size;
    float box[4]{};
    std::istringstream numbers(value("viewBox"));
    for (float& number : box) numbers >> number;
    return value("width").empty() && value("height").empty() ? Vec2{box[2], box[3]} : Vec2{};
  }

  std::string file;
  Pixels shape;
};

// --- Pictures made of pixels

struct BitmapPicture final : PictureData {
  explicit BitmapPicture(Pixels source) : source(std::move(source)) {
    size = Vec2(this->source.width, this->source.height);
  }

  Pixels Draw(int width, int height) override {
    Pixels pixels(width + 2 * kRim, height + 2 * kRim);
    if (width == source.width && height == source.height) {
      for (int y = 0; y < height; ++y) std::copy_n(source.Row(y), width, pixels.Row(y + kRim) + kRim);
      return pixels;
    }
    auto from = SurfaceOver(source), to = SurfaceOver(pixels);
    auto pen = PenFor(to.get(), width, height);
    cairo_scale(pen.get(), double(width) / source.width, double(height) / source.height);
    cairo_set_source_surface(pen.get(), from.get(), 0, 0);
    cairo_pattern_set_filter(cairo_get_source(pen.get()), CAIRO_FILTER_GOOD);
    cairo_pattern_set_extend(cairo_get_source(pen.get()), CAIRO_EXTEND_PAD);
    cairo_paint(pen.get());
    cairo_surface_flush(to.get());
    return pixels;
  }

  // As it is, unless it is shown so small that the card would skip pixels, or so large
  // that its edges would blur.
  void ChooseSize(int& width, int& height) const override {
    float across = float(width) / source.width, up = float(height) / source.height;
    if (std::min(across, up) >= 0.6f && std::max(across, up) <= 2) {
      width = source.width;
      height = source.height;
    }
    width = std::clamp(width, 1, kKeptSide);
    height = std::clamp(height, 1, kKeptSide);
  }

  float AlphaAt(Vec2 at) override {
    float x = std::clamp(at.x * source.width - 0.5f, 0.0f, source.width - 1.0f);
    float y = std::clamp(at.y * source.height - 0.5f, 0.0f, source.height - 1.0f);
    int left = int(x), top = int(y);
    int right = std::min(left + 1, source.width - 1), bottom = std::min(top + 1, source.height - 1);
    auto alpha = [&](int px, int py) { return (source.Row(py)[px] >> 24) / 255.0f; };
    return Lerp(Lerp(alpha(left, top), alpha(right, top), x - left),
                Lerp(alpha(left, bottom), alpha(right, bottom), x - left), y - top);
  }

  Pixels source;
};

Pixels FromPixbuf(GdkPixbuf* pixbuf) {
  Pixels pixels(gdk_pixbuf_get_width(pixbuf), gdk_pixbuf_get_height(pixbuf));
  int channels = gdk_pixbuf_get_n_channels(pixbuf);
  const guchar* rows = gdk_pixbuf_read_pixels(pixbuf);
  for (int y = 0; y < pixels.height; ++y) {
    const guchar* from = rows + size_t(y) * gdk_pixbuf_get_rowstride(pixbuf);
    for (int x = 0; x < pixels.width; ++x, from += channels) {
      uint32_t alpha = channels == 4 ? from[3] : 255;
      auto part = [&](int channel) { return (from[channel] * alpha + 127) / 255; };
      pixels.Row(y)[x] = alpha << 24 | part(0) << 16 | part(1) << 8 | part(2);
    }
  }
  return pixels;
}

std::shared_ptr<PictureData> Decode(std::span<const std::byte> bytes) {
  struct Format {
    const char* type;
    std::string_view begin, end;  // the end too, for half a picture is none
  };
  static constexpr Format kFormats[] = {{"png", "\x89PNG\r\n\x1a\n", "IEND"},
                                        {"jpeg", "\xff\xd8\xff", "\xff\xd9"}};
  std::string_view file(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  const char* type = nullptr;
  for (const Format& format : kFormats)
    if (file.starts_with(format.begin) && file.rfind(format.end) != file.npos) type = format.type;
  if (!type || bytes.size() > kLargestFile) return nullptr;
  Owned<GdkPixbufLoader, g_object_unref> loader(gdk_pixbuf_loader_new_with_type(type, nullptr));
  if (!loader) return nullptr;
  // Runs as soon as the size is known, before room for the pixels is taken. A size of 0 ends the reading.
  g_signal_connect(
      loader.get(), "size-prepared", G_CALLBACK(+[](GdkPixbufLoader* self, int width, int height, gpointer) {
        int largest = std::max(width, height);
        if (int64_t(width) * height > kLargestDownload)
          gdk_pixbuf_loader_set_size(self, 0, 0);
        else if (largest > kKeptSide)
          gdk_pixbuf_loader_set_size(self, std::max(1, int(int64_t(width) * kKeptSide / largest)),
                                     std::max(1, int(int64_t(height) * kKeptSide / largest)));
      }),
      nullptr);
  bool read = gdk_pixbuf_loader_write(loader.get(), reinterpret_cast<const guchar*>(bytes.data()),
                                      bytes.size(), nullptr);
  read = gdk_pixbuf_loader_close(loader.get(), nullptr) && read;
  GdkPixbuf* pixbuf = read ? gdk_pixbuf_loader_get_pixbuf(loader.get()) : nullptr;
  if (!pixbuf) return nullptr;
  Owned<GdkPixbuf, g_object_unref> upright(gdk_pixbuf_apply_embedded_orientation(pixbuf));
  return std::make_shared<BitmapPicture>(FromPixbuf(upright.get()));
}

std::shared_ptr<PictureData> ReadAsset(std::string_view path) {
  fs::path relative(path);
  if (path.empty() || path.find('\0') != path.npos || relative.is_absolute()) return nullptr;
  for (auto& part : relative)
    if (part == "..") return nullptr;
  std::string base = (Folders::Assets() / relative).string();
  std::error_code error;
  if (fs::exists(base + ".svg", error)) {
    auto picture = std::make_shared<SvgPicture>(base + ".svg");
    return picture->IsSound() ? picture : nullptr;
  }
  for (const char* ending : {".png", ".jpg"})
    if (fs::exists(base + ending, error)) {
      gchar* data = nullptr;
      gsize size = 0;
      if (!g_file_get_contents((base + ending).c_str(), &data, &size, nullptr)) return nullptr;
      auto picture = Decode(std::as_bytes(std::span(data, size)));
      g_free(data);
      return picture;
    }
  return nullptr;
}

std::map<std::string, std::weak_ptr<PictureData>, std::less<>>& Loaded() {
  static auto& loaded = *new std::map<std::string, std::weak_ptr<PictureData>, std::less<>>;
  return loaded;
}

[[maybe_unused]] const bool kCounted =
    (Census::Count("pictures",
                   [] {
                     return static_cast<size_t>(
                         std::ranges::count_if(Loaded(), [](auto& one) { return !one.second.expired(); }));
                   }),
     true);

}  // namespace

Picture Picture::Load(std::string_view path) {
  auto& loaded = Loaded();
  auto known = loaded.find(path);
  Picture picture;
  if (known != loaded.end()) picture.data = known->second.lock();
  if (!picture.data) {
    picture.data = ReadAsset(path);
    if (picture.data) loaded.insert_or_assign(std::string(path), picture.data);
  }
  return picture;
}

Picture Picture::FromBytes(std::span<const std::byte> bytes) {
  Picture picture;
  picture.data = Decode(bytes);
  return picture;
}

Picture Picture::FromPixels(int width, int height, std::vector<uint32_t> pixels) {
  Picture picture;
  if (width <= 0 || height <= 0 || width > kLargestSide || height > kLargestSide) return picture;
  if (pixels.size() != size_t(width) * height) return picture;
  Pixels source;
  source.width = width;
  source.height = height;
  source.data = std::move(pixels);
  picture.data = std::make_shared<BitmapPicture>(std::move(source));
  return picture;
}

Picture Picture::Part(Rect f) const {
  Picture picture = *this;
  picture.part = {part.x + f.x * part.width, part.y + f.y * part.height, f.width * part.width,
                  f.height * part.height};
  return picture;
}

Vec2 Picture::Size() const { return data ? data->size * part.Size() : Vec2{}; }

float Picture::AlphaAt(Vec2 fractions) const {
  if (!data) return 1;
  return data->AlphaAt({part.x + fractions.x * part.width, 1 - (part.y + fractions.y * part.height)});
}

}  // namespace platform
