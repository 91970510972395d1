// What reaches the screen, read back pixel by pixel.
#include <gtest/gtest.h>
#include <zlib.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/MainThread.h"
#include "platform/draw/Graphic.h"
#include "platform/draw/Screen.h"
#include "platform/draw/WindowEvents.h"
#include "platform/objects/Frame.h"

namespace platform {
namespace {

const Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};
constexpr uint32_t kRedPixel = 0xFF0000, kGreenPixel = 0x00FF00, kBluePixel = 0x0000FF;

struct Surface : Graphic {
  ShapeLook look;
  Picture picture;
  PictureLook pictureLook;
  void Draw(Painter& painter) override {
    if (picture)
      painter.DrawPicture(picture, node.LocalRect(), pictureLook);
    else
      painter.DrawShape(node.LocalRect(), look);
  }
};

class DrawTest : public testing::Test {
 protected:
  // A window of 108 x 192 pixels: ten units are a pixel.
  DrawTest() {
    MainThread::Reset();
    Frame::Reset();
    Display::Open({.headless = true, .window = {108, 192}});
  }
  ~DrawTest() override {
    Frame::Reset();
    Display::Close();
  }

  // The rectangle counts in pixels from the lower left corner.
  static Node& Add(Node& parent, Rect place, const ShapeLook& look) {
    Node& node = parent.AddChild("Surface");
    node.SetAnchor({0, 0}).SetSize(place.Size() * 10).SetPosition(place.Center() * 10);
    node.Add<Surface>().look = look;
    node.SetActive(true);
    return node;
  }
  static Node& Add(Rect place, const ShapeLook& look) { return Add(Scenes::Root(), place, look); }

  // Without its alpha; from the lower left corner.
  static uint32_t PixelOf(const Pixels& pixels, int x, int y) {
    return pixels.width ? pixels.Row(pixels.height - 1 - y)[x] & 0xFFFFFF : 0xBAD;
  }
  static uint32_t PixelAt(int x, int y) { return PixelOf(Display::TakePicture(), x, y); }

  // Left half red, right half blue; the lower half darker.
  static Picture FourFields() {
    std::vector<uint32_t> pixels(40 * 40);
    for (int y = 0; y < 40; ++y)
      for (int x = 0; x < 40; ++x)
        pixels[y * 40 + x] = x < 20 ? (y < 20 ? 0xFFFF0000 : 0xFF800000) : (y < 20 ? 0xFF0000FF : 0xFF000080);
    return Picture::FromPixels(40, 40, pixels);
  }
};

TEST_F(DrawTest, OrderFollowsTheTreeAndTheCanvases) {
  Node& parent = Add({10, 10, 40, 40}, {.color = kRed});
  Add(parent, {10, 10, 20, 20}, {.color = kGreen});
  Node& popup = Add({60, 10, 20, 20}, {.color = kBlue});
  popup.Add<Canvas>().order = 5;
  Add({60, 10, 40, 40}, {.color = kRed});
  Pixels pixels = Display::TakePicture();
  EXPECT_EQ(PixelOf(pixels, 12, 12), kRedPixel);
  EXPECT_EQ(PixelOf(pixels, 25, 25), kGreenPixel);  // over its parent
  EXPECT_EQ(PixelOf(pixels, 65, 15), kBluePixel);   // over a later neighbour
  EXPECT_EQ(PixelOf(pixels, 10, 10), kRedPixel);    // edges are sharp where they fall on whole pixels
  EXPECT_NE(PixelOf(pixels, 9, 9), kRedPixel);
}

TEST_F(DrawTest, WhatASolidScreenCoversIsNotSent) {
  auto popup = [](Rect place) { Add(place, {.color = kBlue}).Add<Canvas>().order = 5; };
  Add({10, 10, 20, 20}, {.color = kGreen});
  popup({60, 10, 20, 20});
  Add({40, 40, 20, 20}, {.color = kGreen});
  Node& cover = Add({0, 0, 108, 192}, {.color = kRed});
  popup({60, 60, 20, 20});
  Pixels pixels = Display::TakePicture();
  EXPECT_EQ(PixelOf(pixels, 20, 20), kRedPixel);
  EXPECT_EQ(PixelOf(pixels, 50, 50), kRedPixel);
  EXPECT_EQ(PixelOf(pixels, 70, 20), kBluePixel);
  EXPECT_EQ(PixelOf(pixels, 70, 70), kBluePixel);
  size_t calls = Display::DrawOnce().calls;
  cover.Add<FadeGroup>().SetAlpha(0.5f);
  EXPECT_GT(Display::DrawOnce().calls, calls);
  EXPECT_NEAR(PixelAt(20, 20) >> 8 & 255, 128, 1);
}

TEST_F(DrawTest, FadeGroupsMultiplyUnlessTheyStandAlone) {
  Add({0, 0, 108, 192}, {.color = {0, 0, 0, 1}});
  Node& outer = Add({0, 0, 10, 10}, {.color = kRed});
  outer.Add<FadeGroup>().SetAlpha(0.5f);
  Node& inner = Add(outer, {20, 0, 10, 10}, {.color = kRed});
  inner.Add<FadeGroup>().SetAlpha(0.5f);
  Node& alone = Add(outer, {40, 0, 10, 10}, {.color = kRed});
  alone.Add<FadeGroup>().ignoresParentGroups = true;
  Pixels pixels = Display::TakePicture();
  EXPECT_NEAR(PixelOf(pixels, 5, 5) >> 16, 128, 1);
  EXPECT_NEAR(PixelOf(pixels, 25, 5) >> 16, 64, 1);
  EXPECT_EQ(PixelOf(pixels, 45, 5), kRedPixel);
}

TEST_F(DrawTest, MasksCutAlsoWhereTheyAreTurned) {
  Node& mask = Add({20, 20, 40, 40}, {.color = kRed});
  mask.Add<Mask>();
  Add(mask, {0, 0, 80, 80}, {.color = kGreen});
  Pixels upright = Display::TakePicture();
  EXPECT_EQ(PixelOf(upright, 58, 58), kGreenPixel);
  EXPECT_NE(PixelOf(upright, 62, 40), kGreenPixel);
  mask.SetTurn(45);
  Pixels turned = Display::TakePicture();
  EXPECT_NE(PixelOf(turned, 58, 58), kGreenPixel);  // the corner has turned away
  EXPECT_EQ(PixelOf(turned, 65, 40), kGreenPixel);
}

TEST_F(DrawTest, MasksMayBeRoundAndLetThingsFade) {
  Node& window = Add({20, 20, 60, 60}, {.color = {0, 0, 0, 0}});
  auto& mask = window.Add<Mask>([](Mask& round) { round.radius = 300; });
  Add(window, {-30, -30, 60, 60}, {.color = kRed});
  window.Child(0)->SetAnchor({0.5f, 0.5f}).SetPosition({0, 0});
  EXPECT_EQ(PixelAt(50, 50), kRedPixel);
  EXPECT_EQ(PixelAt(50, 22), kRedPixel);
  EXPECT_NE(PixelAt(25, 25) >> 16, 0xFFu) << "beyond the circle";
  mask.radius = 0;
  mask.SetFades(200, 0);
  Pixels pixels = Display::TakePicture();
  EXPECT_EQ(PixelOf(pixels, 50, 21), kRedPixel);
  EXPECT_NEAR(PixelOf(pixels, 50, 69) >> 16, 0x86, 12) << "half way";
  EXPECT_LT(PixelOf(pixels, 50, 79) >> 16, 0x20u);
}

TEST_F(DrawTest, PicturesShowPartsRepetitionsAndTheirBack) {
  struct Case {
    const char* what;
    PictureLook look;
    float turnY;
    uint32_t left, right;  // at a quarter and three quarters of the width, in the upper half
  };
  const Case cases[] = {
      {"whole", {}, 0, kRedPixel, kBluePixel},
      {"its right half", {.part = {0.5f, 0, 0.5f, 1}}, 0, kBluePixel, kBluePixel},
      {"mirrored", {.part = {1, 0, -1, 1}}, 0, kBluePixel, kRedPixel},
      {"rolled on by a half", {.part = {0.5f, 0, 1, 1}}, 0, kBluePixel, kRedPixel},
      {"from behind", {}, 180, kBluePixel, kRedPixel},
      {"the lower half", {.part = {0, 0, 1, 0.5f}}, 0, 0x800000, 0x000080},
      {"tinted", {.tint = kRed}, 0, kRedPixel, 0},
      {"its silhouette", {.tint = kRed, .silhouette = true}, 0, kRedPixel, kRedPixel},
      {"half filled from the left",
       {.fill = PictureLook::Fill::Horizontal, .fillAmount = 0.5f},
       0,
       kRedPixel,
       0x101010},
      {"a quarter of a round",
       {.fill = PictureLook::Fill::Radial, .fillAmount = 0.25f},
       0,
       0x101010,
       kBluePixel},
  };
  Add({0, 0, 108, 192}, {.color = {16 / 255.0f, 16 / 255.0f, 16 / 255.0f, 1}});
  Node& node = Add({20, 20, 40, 40}, {});
  auto& surface = *node.Get<Surface>();
  surface.picture = FourFields();
  for (const Case& one : cases) {
    surface.pictureLook = one.look;
    node.SetTurnY(one.turnY);
    Pixels pixels = Display::TakePicture();
    EXPECT_EQ(PixelOf(pixels, 30, 55), one.left) << one.what;
    EXPECT_EQ(PixelOf(pixels, 50, 55), one.right) << one.what;
  }
  node.SetTurnY(90);
  EXPECT_EQ(PixelAt(40, 40), 0x101010) << "from its edge nothing is seen";
}

TEST_F(DrawTest, RoundedShapesHaveBordersGradientsAndShadows) {
  Add({0, 0, 108, 192}, {.color = {1, 1, 1, 1}});
  Add({20, 20, 60, 60}, {.color = kRed, .lower = kBlue, .radius = 200, .border = 50, .borderColor = kGreen});
  Add({20, 120, 40, 40}, {.color = {0, 0, 0, 1}, .softness = 100});
  Pixels pixels = Display::TakePicture();
  EXPECT_EQ(PixelOf(pixels, 21, 21), 0xFFFFFF);  // outside the round corner
  EXPECT_EQ(PixelOf(pixels, 22, 50), kGreenPixel);
  EXPECT_GT(PixelOf(pixels, 50, 70) >> 16, 200);
  EXPECT_GT(PixelOf(pixels, 50, 30) & 255, 200);
  uint32_t middle = PixelOf(pixels, 40, 140) & 255, edge = PixelOf(pixels, 60, 140) & 255,
           far = PixelOf(pixels, 68, 140) & 255;
  EXPECT_LT(middle, 30);
  EXPECT_GT(edge, middle + 40);
  EXPECT_GT(far, edge + 40);
}

TEST_F(DrawTest, DownloadsAreReadWithinBounds) {
  Add({0, 0, 108, 192}, {.color = kGreen});
  std::string file =
      (std::filesystem::temp_directory_path() / ("dovi-draw-" + std::to_string(getpid()) + ".png")).string();
  ASSERT_TRUE(Display::SavePicture(file));
  std::ifstream stream(file, std::ios::binary);
  std::string bytes((std::istreambuf_iterator<char>(stream)), {});
  std::filesystem::remove(file);
  Picture read = Picture::FromBytes(std::as_bytes(std::span(bytes)));
  EXPECT_EQ(read.Size(), (Vec2{108, 192}));

  // The same file, but it says that it holds 100,000 x 100,000 pixels.
  std::string bomb = bytes;
  for (int at : {16, 20}) bomb.replace(at, 4, std::string("\x00\x01\x86\xA0", 4));
  uint32_t sum = crc32(0, reinterpret_cast<const Bytef*>(bomb.data() + 12), 17);
  for (int i = 0; i < 4; ++i) bomb[29 + i] = static_cast<char>(sum >> (24 - 8 * i));
  std::string broken = bytes.substr(0, bytes.size() / 2), gif = "GIF89a" + bytes, nothing;
  for (const std::string* bad : {&bomb, &broken, &gif, &nothing})
    EXPECT_FALSE(Picture::FromBytes(std::as_bytes(std::span(*bad))));
}

TEST_F(DrawTest, AssetsAreFoundByPathWithinTheirFolder) {
  Picture emoji = Picture::Load("node_modules/@twemoji/svg/1f0cf");
  EXPECT_EQ(emoji.Size(), (Vec2{36, 36}));
  EXPECT_EQ(emoji, Picture::Load("node_modules/@twemoji/svg/1f0cf"));
  EXPECT_EQ(emoji.AlphaAt({0, 0}), 0);  // its corner is clear
  EXPECT_EQ(emoji.AlphaAt({0.5f, 0.5f}), 1);
  for (const char* path : {"", "Cards/none", "../assets/node_modules/@twemoji/svg/1f0cf", "/etc/passwd"})
    EXPECT_FALSE(Picture::Load(path)) << path;
}

// Thousands come and go: none may be given room that another still has, and all room must come back.
TEST_F(DrawTest, SpritesNeverShareTheirRoom) {
  Display::TakePicture();
  struct Held {
    std::unique_ptr<Sprite> sprite;
    int x, y;
  };
  std::vector<Held> held;
  uint32_t seed = 7;
  auto random = [&seed](uint32_t below) { return (seed = seed * 1664525 + 1013904223) / 65536 % below; };
  size_t most = 0;
  for (int step = 0; step < 6000; ++step) {
    if (step % 50 == 0) Atlas::BeginFrame();
    bool grows = step / 1000 % 2 == 0;
    if (held.empty() || random(10) < (grows ? 7u : 3u)) {
      Pixels pixels(1 + static_cast<int>(random(random(20) ? 200 : 2040)), 1 + static_cast<int>(random(90)));
      auto sprite = Atlas::Add(pixels);
      ASSERT_TRUE(sprite);
      Vec2 corner = sprite->At({0, 0}), size = sprite->At({1, 1}) - corner;
      int x = static_cast<int>(std::lround(corner.x / size.x)),
          y = static_cast<int>(std::lround(corner.y / size.y));
      for (const Held& other : held)
        ASSERT_TRUE(other.sprite->texture != sprite->texture || x >= other.x + other.sprite->width ||
                    other.x >= x + sprite->width || y >= other.y + other.sprite->height ||
                    other.y >= y + sprite->height)
            << "step " << step;
      held.push_back({std::move(sprite), x, y});
    } else {
      std::swap(held[random(static_cast<uint32_t>(held.size()))], held.back());
      held.pop_back();
    }
    most = std::max(most, held.size());
  }
  EXPECT_GT(most, 200u);
  EXPECT_GT(Atlas::PageCount(), 1);
  held.clear();
  Atlas::BeginFrame();
  EXPECT_EQ(Atlas::PageCount(), 1);  // one waits for the next screen
}

TEST_F(DrawTest, PicturesThatAreNoLongerShownAreFreed) {
  Node& node = Add({20, 20, 40, 640}, {});  // too high to share a page
  node.Get<Surface>()->picture = FourFields();
  Display::TakePicture();
  EXPECT_EQ(Atlas::PageCount(), 1);
  node.SetActive(false);  // it may come back soon
  Display::DrawOnce();
  EXPECT_EQ(Atlas::PageCount(), 1);
  for (int i = 0; i < 700; ++i) Display::DrawOnce();
  EXPECT_EQ(Atlas::PageCount(), 0);
  node.SetActive(true);
  EXPECT_EQ(PixelAt(30, 55), 0x800000u);  // its lower half
  node.Destroy();
  Frame::Run(0.02);
  Display::DrawOnce();
  EXPECT_EQ(Atlas::PageCount(), 0);
}

TEST_F(DrawTest, AWindowIsDrawnOnlyWhenSomethingChanged) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);  // a window like any other, but nobody sees it
  ASSERT_TRUE(Display::Open({.window = {108, 192}}));
  Node& node = Add({20, 20, 60, 60}, {.color = kRed});
  Node& hidden = Scenes::Root().AddChild("Hidden");
  for (int i = 0; i < 5; ++i) Frame::Run(0.02);
  int before = Display::FramesDrawn();
  for (int i = 0; i < 5; ++i) {
    hidden.SetSize({static_cast<float>(i), 1});
    Frame::Run(0.02);
  }
  EXPECT_EQ(Display::FramesDrawn(), before);
  node.SetPosition(node.Position() + Vec2{5, 0});
  for (int i = 0; i < 5; ++i) Frame::Run(0.02);
  // Once on its way, once at rest.
  EXPECT_EQ(Display::FramesDrawn(), before + 2);
}

TEST_F(DrawTest, InABroadWindowTheAppStandsUprightInTheMiddle) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  ASSERT_TRUE(Display::Open({.window = {400, 200}}));
  EXPECT_EQ(Display::PixelSize(), Vec2(150, 200));
  EXPECT_EQ(Display::EventToScreen({125, 200}), Vec2(0, 0));
  EXPECT_EQ(Display::ScreenToEvent({150, 200}), Vec2(275, 0));
  Add({0, 0, 20, 20}, {.color = kRed});
  EXPECT_EQ(PixelAt(2, 2), kRedPixel);
  EXPECT_NE(PixelAt(148, 2), kRedPixel);
}

TEST_F(DrawTest, TheCanvasKeepsItsUnitsInEveryWindow) {
  struct Case {
    Vec2 window, canvas;
  };
  for (const Case& one :
       {Case{{1080, 1920}, {1080, 1920}}, Case{{540, 960}, {1080, 1920}}, Case{{1080, 2430}, {960, 2160}}}) {
    Display::Open({.headless = true, .window = one.window});
    EXPECT_NEAR(Scenes::Root().RectSize().x, one.canvas.x, 0.01f);
    EXPECT_NEAR(Scenes::Root().RectSize().y, one.canvas.y, 0.01f);
  }
  Node& node = Scenes::Root().AddChild("Wide");
  node.Add<Canvas>().referenceSize = {2160, 3840};
  node.SetActive(true);
  Frame::Run(0.02);
  EXPECT_NEAR(node.RectSize().x, 1920, 0.01f);
  Vec2 corner = node.LocalToWorld({node.LocalRect().Right(), node.LocalRect().Top()});
  EXPECT_NEAR(corner.x, 960, 0.1f);
  EXPECT_NEAR(corner.y, 2160, 0.1f);
}

}  // namespace
}  // namespace platform
