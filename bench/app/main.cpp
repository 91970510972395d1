// From the program's start to the menu, step by step. Each run is a process of its own: nothing is warm.
#include "bench/Rows.h"
#include "bench/app/Frames.h"
#include "bench/app/Newcomer.h"
#include "economy/GachaRewardView.h"
#include "economy/ShopUIManager.h"
#include "framework/data/SampleContent.h"
#include "palace/PalaceConfig.h"
#include "platform/objects/Frame.h"
#include "profile/LeaderboardUI.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/MainMenuButtons.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "shell/tutorials/ModeTutorialPanel.h"
#include "tests/platform/device/TempFolder.h"
#include "ui_kit/Looks.h"

namespace shell {
namespace {

using bench::FrameWork;
using bench::MeasureScroll;
using bench::Now;
using bench::Worked;

// The same content that the game's own server gives a new player.
std::string MakeContent() {
  std::string content = WriteJson(SampleContent::ContentReply(SampleContent::Read()));
  return content.insert(1, R"("ServerTime_utc":"2026-12-31T12:00:00Z",)");
}

enum Step { kWindow, kKept, kLogin, kOnline, kMenu, kStepCount };
constexpr std::array<const char*, kStepCount> kNames = {"an empty window", "sounds and log files",
                                                        "login scene on the screen", "online, on loopback",
                                                        "menu on the screen, after a moment of a full bar"};
struct Times {  // in seconds; 1000 for what never came
  std::array<double, kStepCount> steps;
  double opening = 1000, longestArrivalFrame = 1000, subPanelFrame = 1000, slideFrame = 1000,
         longestSlideFrame = 1000, longestScrollFrame = 1000, longestChestFrame = 1000,
         openingBoardFrame = 1000, longestBoardFrame = 1000, lessonFrame = 1000, stillFrames = 60;
};

// The frame of the tap that opens the tables; in it they begin to move.
double MeasureSubPanel() {
  auto& home = *FooterMenu::Instance->mainMenuButtons;
  double begin = Worked();
  home.OnPlayClicked();
  float before = home.gameTablesPanel->Position().x;
  Frame::Run(1 / 60.0);
  double work = home.gameTablesPanel->Position().x < before ? Worked() - begin : 1000;
  home.OnBackClicked();
  for (int i = 0; i < 60; ++i) FrameWork();
  return work;
}

double MeasureShop() {
  FooterMenu::Instance->OpenTab(FooterMenu::kShop);
  for (int i = 0; i < 60; ++i) FrameWork();
  return MeasureScroll(*Scenes::Root().Find("ShopList")->Get<ScrollView>());
}

// A board of a hundred players, each with a face, that opens for the first time and is looked through.
void MeasureBoard(Times& times) {
  JsonArray rows;
  for (int rank = 1; rank <= 100; ++rank)
    rows.push_back({{"Rank", rank},
                    {"Score", 10'000 - rank},
                    {"PlayerInfo",
                     {{"Nickname", fmt::format("بازیکن {}", rank)},
                      {"AvatarFlexData",
                       {{"Appearance", {{"Selected", fmt::format("Avatar{:02}", rank % 24 + 1)}}}}}}}});
  auto& board = *profile::LeaderboardUI::Instance;
  double begin = Worked();
  board.OpenPanel();
  profile::LeaderboardManager::TakeBoard("monthly", {{"rows", rows}});
  FrameWork();
  times.openingBoardFrame = Worked() - begin;
  for (int i = 0; i < 60; ++i) {
    Display::WaitForNextFrame();  // other threads draw meanwhile
    times.openingBoardFrame = std::max(times.openingBoardFrame, FrameWork());
  }
  times.longestBoardFrame = MeasureScroll(*board.rows->node.Get<ScrollView>());
  board.ClosePanel();
  for (int i = 0; i < 60; ++i) FrameWork();
}

// A frame's work while the menu's pages slide from one to the next.
void MeasureSlides(Times& times) {
  std::vector<double> frames;
  for (int tab : {0, 1, 2, 3, 4, 2}) {
    FooterMenu::Instance->OpenTab(tab);
    for (int i = 0; i < 24; ++i) frames.push_back(FrameWork());
  }
  times.longestSlideFrame = *std::max_element(frames.begin(), frames.end());
  times.slideFrame = bench::Middle(std::move(frames));
}

// A frame's work from the first sight of a chest to all of its five cards, and back.
void MeasureChest(Times& times) {
  Node& prelude = economy::GachaRewardPrelude(Scenes::Root());
  Rays(prelude, {1, 1, 1},
       100);  // something moves, as on the chest's panel: a still screen isn't drawn again
  prelude.SetActive(true);
  for (int i = 0; i < 90; ++i, Display::WaitForNextFrame()) Frame::Run(1 / 60.0);
  prelude.SetActive(false);
  std::vector<Picture> icons;
  for (auto& piece : palace::PalaceConfig::Shipped().catalog) icons.push_back(piece.sprite);
  auto& view = economy::GachaRewardLayout(Scenes::Root());
  view.Configure(ParseJsonObject(R"({"Coin":850,"Cards":{"8":12,"15":4,"3":2,"30":1}})"), "Golden", icons,
                 Picture::Load("Pictures/Shop/Coins2"));
  view.node.SetActive(true);
  times.longestChestFrame = 0;
  for (int step = 0; step <= 7; ++step) {
    if (step > 0) view.button->onTap();
    for (int i = 0; i < 120; ++i) times.longestChestFrame = std::max(times.longestChestFrame, FrameWork());
  }
}

// The lesson's table, after its slides have been looked at for a moment.
double MeasureLesson() {
  ModeTutorialPanel::Instance->Open(ModeTutorialData::Of("Shelem"));
  bench::LongestFrame(180);
  ModeTutorialLaunch::Start("Shelem");
  return bench::LongestFrame(3);  // the scene is built at the end of the first
}

Times Measure(int port) {
  Times times;
  times.steps.fill(1000);
  TempFolder folder;
  double last = Now();
  auto done = [&](Step step) {
    double now = Now();
    times.steps[step] = now - std::exchange(last, now);
  };
  // Frames at their time until one has been drawn after the condition came true.
  double workedBefore = 0;
  auto until = [&](const std::function<bool()>& condition) {
    for (double end = Now() + 20; !condition() && Now() < end; Display::WaitForNextFrame()) {
      workedBefore = Worked();
      Frame::Run();
    }
    int drawn = Display::FramesDrawn();
    for (double end = Now() + 1; Display::FramesDrawn() == drawn && Now() < end;) Frame::Run();
    return condition();
  };

  if (!bench::OpenNewcomersApp(folder.path, port)) return times;
  Scenes::Register("Empty", [](Node&) {});
  Scenes::Load("Empty");
  if (until([] { return Scenes::Active() == "Empty"; })) done(kWindow);
  MakeKeptObjects();
  done(kKept);
  Scenes::Load("LoginScene");
  if (until([] { return Scenes::Active() == "LoginScene"; })) done(kLogin);
  if (until([] { return QuarnServer::IsOnline(); })) done(kOnline);
  if (until([] { return Scenes::Active() == "Menu"; })) {
    done(kMenu);
    times.opening = Worked() - workedBefore;
    times.longestArrivalFrame = 0;
    for (int i = 0; i < 120; ++i)
      times.longestArrivalFrame = std::max(times.longestArrivalFrame, FrameWork());
    int drawn = Display::FramesDrawn();
    for (int i = 0; i < 60; ++i) FrameWork();
    times.stillFrames = Display::FramesDrawn() - drawn;
    times.subPanelFrame = MeasureSubPanel();
    times.longestScrollFrame = MeasureShop();
    MeasureBoard(times);
    MeasureSlides(times);
  }
  MeasureChest(times);
  if (ModeTutorialPanel::Instance) times.lessonFrame = MeasureLesson();
  Frame::Quit();
  return times;
}

void Run() {
  bench::ContentServer server(MakeContent());
  std::array<std::vector<double>, kStepCount> steps;
  std::vector<double> whole, openings, arrivals, stills, subPanels, slides, longest, scrolls, chests, boards,
      boardOpenings, lessons;
  for (int i = 0; i < 3; ++i) {
    Times times;
    if (!server.Run(times, Measure)) return;
    openings.push_back(times.opening);
    arrivals.push_back(times.longestArrivalFrame);
    stills.push_back(times.stillFrames);
    subPanels.push_back(times.subPanelFrame);
    slides.push_back(times.slideFrame);
    longest.push_back(times.longestSlideFrame);
    scrolls.push_back(times.longestScrollFrame);
    chests.push_back(times.longestChestFrame);
    boards.push_back(times.longestBoardFrame);
    boardOpenings.push_back(times.openingBoardFrame);
    lessons.push_back(times.lessonFrame);
    whole.push_back(0);
    for (size_t step = 0; step < kStepCount; ++step) {
      steps[step].push_back(times.steps[step]);
      if (step != kWindow) whole.back() += times.steps[step];
    }
  }
  auto print = [](const char* name, std::vector<double> seconds, double aim) {
    double middle = bench::Middle(std::move(seconds));
    bench::Rows::Print(name, fmt::format("{:.{}f} ms", middle * 1000, middle < 0.05 ? 1 : 0),
                       aim > 0 ? fmt::format("< {:.0f} ms", aim * 1000) : "-", middle < aim);
  };
  print("from start to the menu, beyond an empty window", whole, 1);
  for (size_t step = 0; step < kStepCount; ++step) print(kNames[step], steps[step], 0);
  print("the work of opening the menu with all its pages", openings, 0.1);
  print("the longest frame's work while its parts arrive", arrivals, 1 / 60.0);
  double still = bench::Middle(stills);
  bench::Rows::Print("frames drawn in a second while nothing moves", fmt::format("{:.0f}", still), "0",
                     still == 0);
  print("the frame in which a sub-panel begins to move", subPanels, 1 / 60.0);
  print("work of a frame while the menu's pages slide", slides, 1 / 60.0);
  print("the longest of them", longest, 0);
  print("the longest frame's work while the shop scrolls", scrolls, 0.008);
  print("the longest while a chest is opened", chests, 1 / 60.0);
  print("the longest while a board opens for the first time", boardOpenings, 1 / 60.0);
  print("the longest while a board of a hundred players scrolls", boards, 0.008);
  print("the first frame of a lesson's table", lessons, 0.03);
}

}  // namespace
}  // namespace shell

int main() {
  shell::Run();
  bench::Rows::PrintAll();
}
