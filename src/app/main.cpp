// The game.
#include <fmt/format.h>

#include <csignal>

#include "app/Start.h"
#include "platform/Log.h"
#include "platform/Memory.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/draw/Graphic.h"
#include "platform/draw/WindowEvents.h"
#include "platform/net/Sockets.h"
#include "platform/objects/Frame.h"
#include "platform/sound/Audio.h"
#include "platform/time/Clock.h"
#include "platform/ui/Label.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "ui_kit/Texts.h"

namespace {

using namespace platform;

std::atomic<bool> stopped = false;

void OneFrame(const app::Options& options) {
  if (options.speed == 1) {
    Frame::Run();
  } else {
    for (int i = 0; i < options.speed; ++i) Frame::Run(1.0 / 60);
  }
  Display::WaitForNextFrame();
}

// The key to a new account is kept in the player's folder: without it nobody would find the way back.
bool HasRoomForNewcomer() {
  auto trial = Folders::Data() / "trial";
  bool fits = Files::Replace(trial, std::string(1 << 16, ' '));
  std::error_code none;
  std::filesystem::remove(trial, none);
  return fits;
}

std::string VisibleTexts() {
  std::string texts;
  for (auto& label : Scenes::Root().GetAllInChildren<Label>(false))
    if (!label->Text().empty()) texts += (texts.empty() ? "" : " | ") + label->Text();
  return texts;
}

// Runs until the scene stands and has come to rest, then tells what was reached.
int RunHeadless(const app::Options& options) {
  constexpr double kSettling = 1;
  double begin = Clock::Now(), reachedAt = 0;
  while (!stopped && !Frame::QuitRequested()) {
    OneFrame(options);
    double now = Clock::Now();
    if (!reachedAt && !options.until.empty() && Scenes::Active() == options.until) reachedAt = now;
    if (reachedAt && now >= reachedAt + kSettling) {
      if (!options.shot.empty() && !Display::SavePicture(options.shot)) {
        fmt::print("{} stands, but its picture could not be saved.\n", options.until);
        return 1;
      }
      fmt::print("{} reached in {:.2f} s.\n", options.until, reachedAt - begin);
      return 0;
    }
    if (!options.until.empty() && !reachedAt && now - begin > options.timeout) {
      fmt::print("{} did not come within {:.0f} s. The app is at {}, which shows: {}\n", options.until,
                 options.timeout, Scenes::Active(), VisibleTexts());
      return 1;
    }
  }
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  auto options = app::Options::Read(count, arguments);
  if (!options) return 2;
  Memory::Prepare();
  if (!options->data.empty()) Folders::SetData(options->data);
  const bool isAlreadyOpen = !Files::Occupy(Folders::Data());
  if (isAlreadyOpen) {
    fmt::print(stderr, "This player's game is already open. Another player's: --data DIR\n");
    if (options->headless) return 1;
  } else if (!server_client::QuarnServer::HasLoginToken() && !HasRoomForNewcomer()) {
    fmt::print(stderr, "Nothing can be written to {}. Is the disk full?\n", Folders::Data().string());
    return 1;
  }
  if (!options->server.empty() && !app::UseServer(options->server)) {
    fmt::print(stderr, "{} is no server's address.\n", options->server);
    return 2;
  }
  if (auto certificate = Files::Read(options->trust)) TrustOnly(*certificate);
  if (options->headless) {
    // The one line at the end is all that is said; the rest is in the log files.
    Log::SetConsole(false);
    Preferences::SetInt("TermsAccepted", 1);
  } else {
    Audio::Open();
  }
  if (!Display::Open({.headless = options->headless, .title = ui_kit::Texts::kAppName})) {
    if (!options->headless)
      fmt::print(stderr, "Without a display: ./run --headless --until Menu --shot menu.png\n");
    return 1;
  }
  if (!options->headless) {
    Display::SetIcon(Picture::Load("Pictures/Emblem"));
    Log::SetConsole(false);
    fmt::print("What happens is logged in {}\n", (Folders::Data() / "Diagnostics").string());
    std::fflush(stdout);
  }
  for (int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, [](int) { stopped = true; });

  if (isAlreadyOpen) {
    Scenes::Register("AlreadyOpen", shell::AlreadyOpenScene);
    Scenes::Load("AlreadyOpen");
  } else {
    app::RegisterScenes();
    shell::MakeKeptObjects();
    Scenes::Load("LoginScene");
  }

  int code = 0;
  if (options->headless)
    code = RunHeadless(*options);
  else
    while (!stopped && !Frame::QuitRequested()) OneFrame(*options);
  Frame::Quit();
  Display::Close();
  return code;
}
