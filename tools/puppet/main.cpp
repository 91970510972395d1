// The app without a screen, doing what it is told: see kHelp.
#include <fmt/format.h>

#include <fstream>
#include <iostream>
#include <random>
#include <thread>

#include "app/Start.h"
#include "framework/util/Numbers.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Device.h"
#include "platform/device/Files.h"
#include "platform/device/Preferences.h"
#include "platform/device/TestStore.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/net/Sockets.h"
#include "platform/time/Clock.h"
#include "platform/ui/Headless.h"
#include "shell/ShellScenes.h"

using namespace platform;
using namespace platform::Headless;

namespace {

constexpr const char* kHelp =
    R"(The app without a screen, doing what it is told on its standard input, a line each, in real time. Several of
them on one game server try what one player alone can't:

  puppet ws://127.0.0.1:PORT DATA_FOLDER [CERTIFICATE.pem] [WIDTHxHEIGHT]

  tap NAME            an object, or the text that it shows; "Panel/Close" is a Close within a Panel
  touch X Y           a place of the screen, in units from its lower left corner
  drag NAME X Y       by so many units
  type TEXT           into the field that has the focus
  back                Escape, or a phone's way back
  keyboard HEIGHT     a phone's keyboard as high comes with every field
  see NAME [SECONDS]  waits until it is visible (30)
  miss NAME           waits until it is not
  scene NAME          waits for that scene
  unpaid              the player cancels the store's next payment
  live SECONDS        lets time pass
  away SECONDS        the app is in the background: no frame runs, the first one afterwards is as long
  text NAME           says what it shows
  tree                says everything that is visible
  shot FILE.png       draws it

Each line is answered with "ok ..." or "no". The end of the input ends the app.
)";

std::optional<std::string> Do(const std::string& order, const std::string& what) {
  auto said = [](bool done) { return done ? std::optional<std::string>("") : std::nullopt; };
  if (order == "tap") return said(WaitFor([&] { return IsVisible(what); }) && Tap(what));
  std::istringstream words(what);
  std::string name;
  Vec2 by;
  if (order == "touch" && words >> by.x >> by.y) return Drag(by, by, 0), "";
  if (order == "drag") return said(words >> name >> by.x >> by.y && Drag(name, by));
  if (order == "type") return Type(what), "";
  if (order == "back") return Press(Key::Escape), "";
  if (order == "keyboard")
    return OnScreenKeyboard::SimulateHeight(static_cast<float>(framework::ParseDouble(what).value_or(0))), "";
  if (order == "see") {
    size_t space = what.rfind(' ');
    auto limit = space == std::string::npos ? std::nullopt : framework::ParseDouble(what.substr(space + 1));
    return said(WaitFor([&] { return IsVisible(limit ? what.substr(0, space) : what); }, limit.value_or(30)));
  }
  if (order == "miss") return said(WaitFor([&] { return !IsVisible(what); }));
  if (order == "scene") return said(WaitFor([&] { return Scenes::Active() == what; }));
  if (order == "unpaid") {
    static_cast<TestStore&>(*Device::I().billing).purchaseAnswers.push_back(TestStore::Answer::Canceled);
    return "";
  }
  if (order == "live") return WaitFor([] { return false; }, framework::ParseDouble(what).value_or(1)), "";
  if (order == "away") {
    double seconds = framework::ParseDouble(what).value_or(1);
    Frame::Focus(false);
    Frame::Pause(true);
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    Frame::Pause(false);
    Frame::Focus(true);
    return Frame::Run(seconds), "";
  }
  if (order == "text") return IsVisible(what) ? std::optional(TextOf(what)) : std::nullopt;
  if (order == "tree") return "\n" + VisibleTree();
  if (order == "shot") {
    auto begin = std::chrono::steady_clock::now();
    bool isSaved = SavePicture(what);
    Frame::Run(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    return said(isSaved);
  }
  return std::nullopt;
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 3) return std::cout << kHelp, 2;
  Log::SetConsole(false);
  Vec2 size{1080, 1920};
  if (std::sscanf(arguments[count - 1], "%fx%f", &size.x, &size.y) == 2) --count;
  Headless::Reset(
      {.pixels = size, .utc = Clock::UtcNow(), .seed = std::random_device()(), .data = arguments[2]});
  Preferences::SetInt("TermsAccepted", 1);
  Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
  if (!app::UseServer(arguments[1])) return std::cerr << arguments[1] << " is no server's address.\n", 2;
  if (auto certificate = Files::Read(count > 3 ? arguments[3] : "")) TrustOnly(*certificate);
  app::RegisterScenes();
  shell::MakeKeptObjects();
  Scenes::Load("LoginScene");

  // Orders are read beside the app, which goes on living between them.
  std::string line;
  bool read = false, ended = false;
  std::thread reader;
  auto next = [&] {
    read = false;
    if (reader.joinable()) reader.join();
    reader = std::thread([&] {
      std::string text;
      bool any = static_cast<bool>(std::getline(std::cin, text));
      MainThread::Post([&, any, text] { line = text, ended = !any, read = true; });
    });
    while (!read) WaitFor([&] { return read; }, 3600);
    return !ended;
  };
  while (next()) {
    size_t space = std::min(line.find(' '), line.size());
    auto answer = Do(line.substr(0, space), line.substr(std::min(space + 1, line.size())));
    std::cout << (answer ? "ok " + *answer : "no") << std::endl;
  }
  reader.join();
  Frame::Quit();
}
