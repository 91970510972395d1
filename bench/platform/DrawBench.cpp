// What drawing costs: a still screen, a busy one against the same triangles drawn without us, and memory.
#include <SDL2/SDL.h>
#include <fmt/core.h>

#include <cstdlib>
#include <ctime>

#include "bench/Rows.h"
#include "platform/draw/Graphic.h"
#include "platform/draw/Screen.h"
#include "platform/draw/WindowEvents.h"
#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace platform {

using namespace bench;
namespace {

using SteadyClock = std::chrono::steady_clock;
constexpr double kStep = 1.0 / 60;

double MillisecondsSince(SteadyClock::time_point start) {
  return std::chrono::duration<double, std::milli>(SteadyClock::now() - start).count();
}

// A window that nobody sees: everything runs as it does in a real one.
void OpenWindow() {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  Display::Open({.window = {1080, 1920}});
}

Node& Place(Node& parent, int number, Vec2 size) {
  Node& node = parent.AddChild("Node");
  node.SetAnchor({0, 0}).SetSize(size).SetPosition(
      {100.0f + number * 197 % 880, 60.0f + number * 331 % 1800});
  return node;
}

Picture CardPicture() {
  // White with a coloured middle; what a card shows makes no difference to the time.
  constexpr int kWidth = 180, kHeight = 260;
  std::vector<uint32_t> pixels(kWidth * kHeight, 0xFFF4F4F8);
  for (int y = 40; y < kHeight - 40; ++y)
    std::fill_n(pixels.begin() + y * kWidth + 30, kWidth - 60, 0xFFB03040);
  return Picture::FromPixels(kWidth, kHeight, std::move(pixels));
}

void FillBusyScreen(Node& root) {
  Picture card = CardPicture();
  std::vector<Node*> nodes;
  for (int i = 0; i < 52; ++i) {
    Node& node = Place(root, i, {180, 260});
    node.SetTurn(static_cast<float>(i * 7));
    Image& image = node.Add<Image>();
    image.SetPicture(card);
    image.SetColor({1, 1, 1, 0.5f});
    nodes.push_back(&node);
  }
  for (int i = 0; i < 200; ++i) {
    Node& node = Place(root, i, {260, 60});
    node.Add<Label>().SetText(fmt::format("بازیکن شماره {}", i));
    nodes.push_back(&node);
  }
  for (Node* node : nodes) node->SetActive(true);
  for (int i = 0; i < 2000; ++i) {
    Node& node = *nodes[i % nodes.size()];
    float far = static_cast<float>(i % 90);
    switch (i / nodes.size() % 4) {
      case 0: Tween(node).Move(node.Position() + Vec2{far, 40}, 20); break;
      case 1: Tween(node).MoveX(node.Position().x + far, 20); break;
      case 2: Tween(node).Fade(0.4f, 20); break;
      default: Tween(node).Turn(node.Turn() + far, 20); break;
    }
  }
}

void MeasureBusyScreen() {
  OpenWindow();
  FillBusyScreen(Scenes::Root());
  for (int i = 0; i < 30; ++i) {
    Frame::Run(kStep);
    Display::DrawOnce();
  }
  std::vector<double> own, whole, bare;
  for (int i = 0; i < 150; ++i) {
    auto start = SteadyClock::now();
    Display::HoldDrawing(true);
    Frame::Run(kStep);
    Display::HoldDrawing(false);
    double frame = MillisecondsSince(start);
    Display::DrawFigures figures = Display::DrawOnce();
    own.push_back(frame + figures.ownSeconds * 1000);
    whole.push_back(own.back() + figures.cardSeconds * 1000);
    bare.push_back(Display::DrawAgain() * 1000);
  }
  Rows::Print("busy screen: our share of a frame", fmt::format("{:.2f} ms", Middle(own)), "< 3 ms",
              Middle(own) < 3);
  double ratio = Middle(whole) / Middle(bare);
  Rows::Print("busy screen: the whole against the same triangles by SDL alone",
              fmt::format("{:.2f} ({:.1f} to {:.1f} ms)", ratio, Middle(whole), Middle(bare)), "<= 1.15",
              ratio <= 1.15);
  Frame::Reset();
  Display::Close();
}

void MeasureStillScreen() {
  OpenWindow();
  FillBusyScreen(Scenes::Root());
  for (auto& node : Scenes::Root().Children()) CancelTweens(*node);
  for (int i = 0; i < 10; ++i) Frame::Run(kStep);
  Input::Touches();  // whoever reads the input has the window's events fetched in every frame
  int drawn = Display::FramesDrawn();
  constexpr int kFrames = 2000;
  std::clock_t start = std::clock();
  for (int i = 0; i < kFrames; ++i) Frame::Run(kStep);
  double each = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / kFrames;
  bool isStill = Display::FramesDrawn() == drawn;
  Rows::Print("still screen: processor time of a frame", fmt::format("{:.4f} ms", each), "< 0.5 ms",
              isStill && each < 0.5);
  Frame::Reset();
  Display::Close();
}

void MeasureMinimised() {
  OpenWindow();
  SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_MINIMIZED}};
  SDL_PushEvent(&event);
  Display::PollEvents([](const SDL_Event&) {});
  auto start = SteadyClock::now();
  int rounds = 0;
  for (; MillisecondsSince(start) < 1000; ++rounds) {
    Frame::Run();
    Display::WaitForNextFrame();
  }
  Rows::Print("rounds a second of a minimised window", fmt::format("{}", rounds), "<= 11", rounds <= 11);
  Frame::Reset();
  Display::Close();
}

void MeasureMemory() {
  OpenWindow();
  Node& root = Scenes::Root();
  Place(root, 0, {100, 60}).SetActive(true);
  root.Child(0)->Add<Label>().SetText("سلام");
  for (int i = 0; i < 5; ++i) Display::DrawOnce();
  double before = ResidentMegabytes();
  for (int i = 0; i < 300; ++i) {
    Node& node = Place(root, i, {300, 60});
    node.Add<Label>().SetText(fmt::format("بازیکن {} به میز پیوست", i));
    node.SetActive(true);
  }
  for (int i = 0; i < 120; ++i) {
    Node& node = Place(root, i, {128, 128});
    std::vector<uint32_t> pixels(128 * 128, 0xFF000000u + i * 2000);
    node.Add<Image>().SetPicture(Picture::FromPixels(128, 128, std::move(pixels)));
    node.SetActive(true);
  }
  for (int i = 0; i < 5; ++i) Display::DrawOnce();
  double added = ResidentMegabytes() - before;
  Rows::Print("300 labels and 120 pictures of 128 x 128: memory", fmt::format("{:.0f} MB", added), "< 50 MB",
              added < 50);
  Frame::Reset();
  Display::Close();
}

// Memory first: what the others leave behind would hide it.
const Rows rows([] {
  MeasureMemory();
  MeasureMinimised();
  MeasureStillScreen();
  MeasureBusyScreen();
});

}  // namespace
}  // namespace platform
