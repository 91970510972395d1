// The menu's pages as somebody looks at them: one that is still draws nothing, and one that glows costs
// little.
#include <array>
#include <cstdlib>
#include <new>

#include "bench/Rows.h"
#include "bench/app/Frames.h"
#include "bench/app/Newcomer.h"
#include "framework/data/SampleContent.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "shell/menu/FooterMenu.h"
#include "tests/platform/device/TempFolder.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace {
thread_local int64_t allocations = 0;
}

void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace shell {
namespace {

constexpr int kPages = FooterMenu::kTabCount, kSeconds = 3;

struct Look {  // in a second
  double drawn = 0, worked = 0;
  double allocations = 0;  // in a frame that is drawn
};
struct Looks {
  std::array<Look, kPages> pages;
  double gleams = 1000;  // their work's share of that of drawing the shop in each frame
};

Look LookAt(bool isDrawnAnew = false) {
  Look look;
  int before = Display::FramesDrawn();
  std::vector<double> taken;
  for (int i = 0; i < 60 * kSeconds; ++i) {
    if (isDrawnAnew) Scenes::Root().MarkChanged();
    int drawnBefore = Display::FramesDrawn();
    int64_t allocated = allocations;
    look.worked += bench::FrameWork() / kSeconds;
    if (Display::FramesDrawn() > drawnBefore) taken.push_back(double(allocations - allocated));
  }
  look.drawn = double(Display::FramesDrawn() - before) / kSeconds;
  if (!taken.empty()) look.allocations = bench::Middle(std::move(taken));
  return look;
}

Looks Measure(int port) {
  Looks looks;
  TempFolder folder;
  if (!bench::OpenNewcomersApp(folder.path, port)) return looks;
  MakeKeptObjects();
  Scenes::Load("LoginScene");
  for (double end = bench::Now() + 20; Scenes::Active() != "Menu" && bench::Now() < end;
       Display::WaitForNextFrame())
    Frame::Run();
  if (Scenes::Active() != "Menu") return looks;
  for (int i = 0; i < 600; ++i) {  // whatever comes by itself is put away
    bench::FrameWork();
    for (auto& popup : Scenes::Root().GetAllInChildren<ui_kit::AutoPanelAnimator>(false))
      if (i % 60 == 59) ui_kit::AutoPanelAnimator::ClosePopup(&popup->node);
  }
  for (int page = kPages - 1; page >= 0; --page) {  // the shop comes last
    FooterMenu::Instance->OpenTab(page);
    for (int i = 0; i < 900; ++i) bench::FrameWork();  // questions without an answer are given up
    looks.pages[page] = LookAt();
  }
  // By turns, for the machine may be faster at one time than at another.
  std::vector<double> shares;
  for (int i = 0; i < 9; ++i) {
    double worked = LookAt().worked;
    shares.push_back(worked / LookAt(true).worked);
  }
  looks.gleams = bench::Middle(std::move(shares));
  Frame::Quit();
  return looks;
}

const bench::Rows rows([] {
  std::string content = WriteJson(SampleContent::ContentReply(SampleContent::Read()));
  bench::ContentServer server(content.insert(1, R"("ServerTime_utc":"2026-12-31T12:00:00Z",)"));
  Looks looks;
  if (!server.Run(looks, Measure)) return;
  auto drawn = [&](int page) { return looks.pages[page].drawn; };
  double still = std::max({drawn(FooterMenu::kCosmetics), drawn(FooterMenu::kHome),
                           drawn(FooterMenu::kSocial), drawn(FooterMenu::kClan)});
  bench::Rows::Print("frames drawn in a second on a newcomer's pages beside the shop",
                     fmt::format("{:.0f}", still), "0", still == 0);
  const Look& shop = looks.pages[FooterMenu::kShop];
  bench::Rows::Print("work of the shop's gleams against drawing the shop in each frame",
                     fmt::format("{:.2f} ({:.0f} ms a second)", looks.gleams, shop.worked * 1000), "< 0.4",
                     looks.gleams < 0.4);
  bench::Rows::Print("pieces of memory that a frame of them takes", fmt::format("{:.0f}", shop.allocations),
                     "0", shop.allocations == 0);
});

}  // namespace
}  // namespace shell
