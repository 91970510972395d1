#include <SDL2/SDL.h>
#include <cairo.h>
#include <malloc.h>
#include <sys/mman.h>

#include <array>
#include <cstdlib>
#include <thread>

#include "platform/Log.h"
#include "platform/draw/FrameRate.h"
#include "platform/draw/Graphic.h"
#include "platform/draw/PictureData.h"
#include "platform/draw/SceneWalk.h"
#include "platform/draw/Screen.h"
#include "platform/draw/WindowEvents.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"

#if __has_feature(address_sanitizer)
// Fontconfig and the graphics driver keep some memory for as long as the process lives. Once the driver is
// unloaded, a font may lie where its code was.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libpango\nleak:_dri.so\nleak:<unknown module>\nleak:.ttf\n";
}
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
#endif

namespace platform::Display {
namespace {

constexpr Vec2 kReference{1080, 1920};
constexpr Color kBackground{0.055f, 0.085f, 0.14f, 1};
// The app stands upright: in a window of another shape it takes the middle, between the slimmest phone's
// shape and the broadest tablet's.
constexpr float kSlimmest = 9.0f / 21, kBroadest = 3.0f / 4;

struct State {
  bool open = false;
  Options options;
  SDL_Window* window = nullptr;
  SDL_Renderer* renderer = nullptr;
  void (*finish)() = nullptr;
  Vec2 pixels{540, 960};  // of the part that the app takes
  Vec2 corner;            // its upper left one within the window
  bool mustDraw = true;
  bool hidden = false;  // minimised: nobody would see it
  bool held = false;
  int framesDrawn = 0;
  std::chrono::steady_clock::time_point nextFrame;
  double frameSeconds = 1.0 / 60;
  SceneWalk walk;
};
State& Shared() {
  static State& state = *new State;
  return state;
}

void SetPixels(Vec2 pixels) {
  State& state = Shared();
  state.pixels = pixels;
  state.mustDraw = true;
  Scenes::SetCanvasSize(CanvasSize());
}

void CloseRenderer() {
  State& state = Shared();
  Atlas::Close();
  if (state.renderer) SDL_DestroyRenderer(state.renderer);
  if (state.window) SDL_DestroyWindow(state.window);
  if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_QuitSubSystem(SDL_INIT_VIDEO);
  state.renderer = nullptr;
  state.window = nullptr;
  state.corner = {};
}

// Frames take and give back megabytes, and fresh memory costs more than drawing: what is freed is kept, and
// what is still to come comes in large pages. Else a new texture would stop everything for 20 ms.
void KeepMemory() {
  // Setting one of the two freezes the other at its small first value.
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 31 << 20);
  constexpr size_t kBlock = 30 << 20, kPage = 4096;
  std::array<void*, 4> blocks{};
  for (void*& block : blocks)
    if ((block = std::aligned_alloc(kPage, kBlock))) madvise(block, kBlock, MADV_HUGEPAGE);
  for (void* block : blocks) std::free(block);
}

bool OpenRenderer() {
  State& state = Shared();
  if (state.renderer) return true;
  bool headless = state.options.headless;
  // Left to itself, SDL would open a window that nobody can see where there is no display.
  const char* wished = std::getenv("SDL_VIDEODRIVER");
  const char* driver = headless ? "offscreen" : wished && *wished ? wished : "x11,wayland";
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, driver, SDL_HINT_OVERRIDE);
  if (headless) SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that raises the window counts, too
  SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
  SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
  KeepMemory();
  auto fail = [](const char* what) {
    Log::Error(std::string(what) + ": " + SDL_GetError());
    CloseRenderer();
    return false;
  };
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return fail("There is no display");
  SDL_Rect desk;
  if (!headless && !wished && SDL_GetDisplayUsableBounds(0, &desk) == 0) {
    // As tall as the screen lets it be, title bar included.
    float scale = std::min(desk.w / state.pixels.x, desk.h * 0.9f / state.pixels.y);
    if (scale > 0) state.pixels = {std::round(state.pixels.x * scale), std::round(state.pixels.y * scale)};
  }
  Uint32 flags = SDL_WINDOW_OPENGL | (headless ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
  state.window = SDL_CreateWindow(state.options.title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  int(state.pixels.x), int(state.pixels.y), flags);
  if (!state.window) return fail("No window can be opened");
  state.renderer = SDL_CreateRenderer(state.window, -1, SDL_RENDERER_ACCELERATED);
  if (!state.renderer) return fail("Nothing can be drawn");
  state.finish = reinterpret_cast<void (*)()>(SDL_GL_GetProcAddress("glFinish"));
  Atlas::Open(state.renderer);
  return true;
}

void ReadWindowSize() {
  State& state = Shared();
  int width = 0, height = 0;
  if (SDL_GetRendererOutputSize(state.renderer, &width, &height) != 0 || width <= 0 || height <= 0) return;
  SDL_Rect part{0, 0, std::clamp(int(height * kBroadest), 1, width),
                std::clamp(int(width / kSlimmest), 1, height)};
  part.x = (width - part.w) / 2;
  part.y = (height - part.h) / 2;
  SDL_RenderSetViewport(state.renderer, &part);
  state.corner = Vec2(part.x, part.y);
  SetPixels(Vec2(part.w, part.h));
}

// Pixels for each unit of events.
Vec2 WindowScale() {
  int width = 0, height = 0;
  if (Shared().renderer) SDL_GetRendererOutputSize(Shared().renderer, &width, &height);
  Vec2 size = WindowSize();
  return width > 0 && height > 0 && size.x > 0 && size.y > 0 ? Vec2{width / size.x, height / size.y}
                                                             : Vec2{1, 1};
}

void Send() {
  State& state = Shared();
  auto part = [](float value) { return Uint8(value * 255 + 0.5f); };
  SDL_SetRenderDrawColor(state.renderer, part(kBackground.r), part(kBackground.g), part(kBackground.b), 255);
  SDL_RenderClear(state.renderer);
  state.walk.list.Submit(state.renderer);
}

// Everything but showing it.
DrawFigures Paint(bool isPatient = false) {
  State& state = Shared();
  auto start = std::chrono::steady_clock::now();
  Atlas::BeginFrame();
  SizedSprites::NextFrame();
  state.walk.Gather(state.pixels, PixelsPerUnit(), isPatient);
  double own = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  Send();
  ++state.framesDrawn;
  return {own, 0, state.walk.list.VertexCount(), state.walk.list.CallCount()};
}

void Finish() {
  SDL_RenderFlush(Shared().renderer);
  if (Shared().finish) Shared().finish();
}

void DrawFrame() {
  State& state = Shared();
  if (!state.open || state.options.headless || state.hidden || state.held || !state.renderer) return;
  bool changed = Frame::TakeChanged();
  if (!changed && !state.mustDraw && Clock::UnscaledTime() < state.walk.RestsAt())
    return Atlas::PrepareRoom();
  state.mustDraw = false;
  Paint();
  SDL_RenderPresent(state.renderer);
  state.mustDraw = SizedSprites::TakeUnsettled();
}

bool WritePng(Pixels& pixels, const std::string& path) {
  cairo_surface_t* surface =
      cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data.data()),
                                          CAIRO_FORMAT_RGB24, pixels.width, pixels.height, pixels.width * 4);
  cairo_status_t status = cairo_surface_write_to_png(surface, path.c_str());
  cairo_surface_destroy(surface);
  if (status != CAIRO_STATUS_SUCCESS)
    Log::Error("The picture " + path + " cannot be written: " + cairo_status_to_string(status));
  return status == CAIRO_STATUS_SUCCESS;
}

}  // namespace

bool Open(const Options& options) {
  State& state = Shared();
  Close();
  state.options = options;
  state.pixels = {std::max(options.window.x, 1.0f), std::max(options.window.y, 1.0f)};
  // Without a display, drawing begins with the first picture that is asked for.
  if (!options.headless && !OpenRenderer()) return false;
  state.open = true;
  if (options.headless)
    SetPixels(state.pixels);
  else
    ReadWindowSize();
  Frame::Install(Frame::Phase::Draw, DrawFrame);
  return true;
}

void Close() {
  State& state = Shared();
  if (!state.open) return;
  state.open = false;
  CloseRenderer();
}

bool IsOpen() { return Shared().open; }
bool IsHeadless() { return Shared().options.headless; }

Vec2 PixelSize() { return Shared().pixels; }
Vec2 CanvasSize() { return Shared().pixels * (1 / PixelsPerUnit()); }
float PixelsPerUnit() {
  Vec2 pixels = Shared().pixels;
  return std::sqrt(pixels.x / kReference.x * (pixels.y / kReference.y));
}
Vec2 ScreenToCanvas(Vec2 pixel) { return pixel * (1 / PixelsPerUnit()); }
Rect SafeArea() { return {0, 0, CanvasSize().x, CanvasSize().y}; }
int FramesDrawn() { return Shared().framesDrawn; }

void SetFrameRate(int framesPerSecond) { Shared().frameSeconds = 1.0 / std::max(framesPerSecond, 1); }

void WaitForNextFrame() {
  State& state = Shared();
  // Behind a closed curtain the app goes on, but needs no more than to hear the network.
  constexpr double kHiddenSeconds = 0.1;
  auto length = std::chrono::duration_cast<std::chrono::steady_clock::duration>(
      std::chrono::duration<double>(state.hidden ? kHiddenSeconds : state.frameSeconds));
  auto now = std::chrono::steady_clock::now();
  state.nextFrame += length;
  // After a long frame there is nothing to catch up with.
  if (state.nextFrame < now) state.nextFrame = now;
  std::this_thread::sleep_until(state.nextFrame);
}

// --- Pictures of the screen

Pixels TakePicture() {
  State& state = Shared();
  if (!state.open || !OpenRenderer()) return {};
  SizedSprites::TakeUnsettled();
  SizedSprites::SetPatient(true);
  for (int round = 0; round < 40; ++round) {
    Paint(true);
    if (!SizedSprites::TakeUnsettled()) break;
  }
  SizedSprites::SetPatient(false);
  Pixels pixels(int(state.pixels.x), int(state.pixels.y));
  if (SDL_RenderReadPixels(state.renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, pixels.data.data(),
                           pixels.width * 4)) {
    Log::Error(std::string("The screen cannot be read: ") + SDL_GetError());
    return {};
  }
  state.mustDraw = true;
  return pixels;
}

bool SavePicture(const std::string& path) {
  Pixels pixels = TakePicture();
  return pixels.width > 0 && WritePng(pixels, path);
}

DrawFigures DrawOnce() {
  if (!Shared().open || !OpenRenderer()) return {};
  auto start = std::chrono::steady_clock::now();
  DrawFigures figures = Paint();
  Finish();
  figures.cardSeconds =
      std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() - figures.ownSeconds;
  return figures;
}

double DrawAgain() {
  State& state = Shared();
  if (!state.renderer) return 0;
  auto start = std::chrono::steady_clock::now();
  Send();
  Finish();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void HoldDrawing(bool hold) { Shared().held = hold; }

// --- The window

void SetIcon(const Picture& picture) {
  constexpr int kSize = 128;
  if (!Shared().window || !picture) return;
  Pixels pixels = picture.Data()->Draw(kSize, kSize);
  for (uint32_t& pixel : pixels.data) {  // desktops want the colours undimmed
    uint32_t alpha = pixel >> 24;
    for (int shift : {0, 8, 16})
      if (uint32_t part = pixel >> shift & 255; alpha)
        pixel = (pixel & ~(255u << shift)) | std::min(part * 255 / alpha, 255u) << shift;
  }
  SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data.data(), pixels.width, pixels.height, 32,
                                                         pixels.width * 4, SDL_PIXELFORMAT_ARGB8888);
  if (icon) SDL_SetWindowIcon(Shared().window, icon);
  SDL_FreeSurface(icon);
}

Vec2 WindowSize() {
  int width = 0, height = 0;
  if (Shared().window) SDL_GetWindowSize(Shared().window, &width, &height);
  return Vec2(width, height);
}

Vec2 EventToScreen(Vec2 place) {
  Vec2 pixel = place * WindowScale() - Shared().corner;
  return {pixel.x, Shared().pixels.y - pixel.y};
}

Vec2 ScreenToEvent(Vec2 pixel) {
  Vec2 scale = WindowScale(), place = Vec2{pixel.x, Shared().pixels.y - pixel.y} + Shared().corner;
  return {place.x / scale.x, place.y / scale.y};
}

void PollEvents(const std::function<void(const SDL_Event&)>& handler) {
  State& state = Shared();
  if (!state.open || state.options.headless) return;
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    if (event.type == SDL_QUIT) Frame::RequestQuit();
    if (event.type == SDL_RENDER_TARGETS_RESET) state.mustDraw = true;
    if (event.type == SDL_RENDER_DEVICE_RESET) {
      Atlas::Open(state.renderer);
      state.mustDraw = true;
    }
    if (event.type == SDL_WINDOWEVENT) switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: ReadWindowSize(); break;
        case SDL_WINDOWEVENT_EXPOSED: state.mustDraw = true; break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: Frame::Focus(true); break;
        case SDL_WINDOWEVENT_FOCUS_LOST: Frame::Focus(false); break;
        case SDL_WINDOWEVENT_MINIMIZED:
          state.hidden = true;
          Frame::Pause(true);
          break;
        case SDL_WINDOWEVENT_RESTORED:
          if (std::exchange(state.hidden, false)) Frame::Pause(false);
          state.mustDraw = true;
          break;
        default: break;
      }
    handler(event);
  }
}

}  // namespace platform::Display
