// The stand-in game server: a program of its own, on loopback.
#include <fcntl.h>
#include <fmt/format.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <iostream>

#include "dev_server/Control.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/PhoneProofs.h"
#include "dev_server/services/Referee.h"
#include "framework/data/SampleContent.h"
#include "framework/util/Numbers.h"
#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/net/NetThread.h"
#include "platform/time/Clock.h"

namespace {

using namespace dev_server;

constexpr const char* kHelp =
    R"(The game server for one machine: accounts, clans, chat, and matches with bots.

  dev_server [--port N] [--data DIR] ...

  --port N         listens on 127.0.0.1 at this port; 0, the default, takes any free one.
                   Prints "listening on 127.0.0.1:PORT" when it is ready
  --data DIR       keeps the world in DIR/world.db, the last matches in DIR/matches/ and where it listens
                   in DIR/address; without it everything is forgotten at the end
  --speed N        its clock runs N times as fast
  --seed N         the same cards in every run
  --bot-wait S     seconds until bots take the empty seats of a table (4)
  --sms-wait S     seconds until the message that proves a phone number arrives by itself; else the control's
                   "sms" lets it arrive
  --start-delay S  seconds from a match's first frame to its start (2)
  --control N      takes commands at this port, one in the body of each POST:
                     curl -d 'status' http://127.0.0.1:N/
                   Prints "control on 127.0.0.1:PORT"
  --do COMMAND     the same at start; may be given often
  --with-parent    ends with the program that started it
  --linger S       ends by itself when nobody has been here for S seconds, and no match waits for its players.
                   SIGUSR1 asks it not to wait that long
  --verbose        logs every request
  --help           this text

Commands (WHO is an account's id, the short id that players see, or "all"):

)";

struct Options {
  Settings settings;
  int port = 0, control = -1;
  bool withParent = false;
  double linger = std::numeric_limits<double>::infinity(), smsWait = linger;
  std::vector<std::string> commands;
};

Options Read(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    std::string name = arguments[i];
    auto text = [&] {
      if (i + 1 < count) return std::string(arguments[++i]);
      std::cerr << name << " needs a value.\n";
      std::exit(2);
    };
    auto number = [&](double most = UINT32_MAX) {
      auto value = ParseDouble(text());
      if (value && *value >= 0 && *value <= most) return *value;
      std::cerr << fmt::format("{} needs a number up to {:.0f}.\n", name, most);
      std::exit(2);
    };
    if (name == "--port")
      options.port = static_cast<int>(number(65535));
    else if (name == "--data")
      options.settings.data = text();
    else if (name == "--speed")
      options.settings.speed = std::max(number(), 0.01);
    else if (name == "--seed")
      options.settings.seed = static_cast<uint32_t>(number());
    else if (name == "--bot-wait")
      options.settings.botWait = number();
    else if (name == "--sms-wait")
      options.smsWait = number();
    else if (name == "--start-delay")
      options.settings.startDelay = number();
    else if (name == "--control")
      options.control = static_cast<int>(number(65535));
    else if (name == "--do")
      options.commands.push_back(text());
    else if (name == "--with-parent")
      options.withParent = true;
    else if (name == "--linger")
      options.linger = number();
    else if (name == "--verbose")
      options.settings.verbose = true;
    else if (name == "--help" || name == "-h") {
      std::cout << kHelp << Control::Help();
      std::exit(0);
    } else {
      std::cerr << "Unknown option " << name << ". See --help.\n";
      std::exit(2);
    }
  }
  return options;
}

struct Wishes {
  bool end = false, endUnlessNeeded = false;
};

// Signals are waited for on a thread of their own, which then only posts: no other thread ever sees one.
void HearSignals(Wishes& wishes) {
  static sigset_t signals;
  sigemptyset(&signals);
  for (int signal : {SIGTERM, SIGINT, SIGUSR1}) sigaddset(&signals, signal);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  std::thread([&wishes] {
    for (int signal = 0; sigwait(&signals, &signal) == 0;)
      MainThread::Post(
          [&wishes, signal] { (signal == SIGUSR1 ? wishes.endUnlessNeeded : wishes.end) = true; });
  }).detach();
}

// As many clients as the system allows.
void AllowHandles() {
  rlimit handles{};
  getrlimit(RLIMIT_NOFILE, &handles);
  handles.rlim_cur = handles.rlim_max;
  setrlimit(RLIMIT_NOFILE, &handles);
}

void Say(const std::string& line) { std::cout << line << std::endl; }
int Fail(const std::string& why) { return std::cerr << why << '\n', 1; }

// Seconds in which the machine was awake; Clock::Now also counts those in which it slept.
double SecondsAwake() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// A log that only grows, such as that of ./run, begins anew before it fills the disk.
void BoundLog() {
  constexpr off_t kLongest = 16 << 20;
  struct stat log {};
  bool grows = fstat(STDOUT_FILENO, &log) == 0 && S_ISREG(log.st_mode) && log.st_size > kLongest;
  if (grows && (fcntl(STDOUT_FILENO, F_GETFL) & O_APPEND) && ftruncate(STDOUT_FILENO, 0) == 0)
    Log::Info("[Server] The log was full and begins anew.");
}

// Whoever comes back finds booked what had come to its end when the last server stopped. Nobody waits long.
void SettleOpenMatches(Server& server) {
  constexpr double kPatience = 5;
  server.Advance(0);
  for (double end = SecondsAwake() + kPatience; server.Get<Matches>().Running() && SecondsAwake() < end;) {
    MainThread::WaitForPending(0.1);
    MainThread::RunPending();
  }
}

int Serve(Options options) {
  static Wishes wishes;
  HearSignals(wishes);
  AllowHandles();
  signal(SIGXFSZ, SIG_IGN);  // a file that may not grow is a full disk, and no reason to end
  options.settings.sample = SampleContent::Read();
  if (!options.settings.data.empty()) {
    std::error_code error;
    std::filesystem::create_directories(options.settings.data, error);
    // Two servers with one world would each undo what the other writes.
    if (!Files::Occupy(options.settings.data))
      return Fail("Another game server keeps its world in " + options.settings.data.string() + ".");
  }

  Server server(std::move(options.settings));
  if (!server.Save()) return 1;  // better now than after an evening of play
  server.Get<PhoneProofs>().messageTakes = options.smsWait;
  if (!std::filesystem::exists(Referee::Program()))
    return Fail("No match can be decided without " + Referee::Program().string() + ".");
  SettleOpenMatches(server);
  Gate gate(server, options.port);
  Control control(server, &gate);
  if (!gate.Port()) return Fail(fmt::format("Port {} cannot be had.", options.port));
  for (auto& command : options.commands) {
    JsonObject result = control.Run(command);
    if (result.contains("Error")) std::cerr << command << ": " << Text(result, "Error") << '\n';
  }

  // The control has a port of its own, which stays open when the server refuses everybody.
  std::unique_ptr<SessionServer> orders;
  if (options.control >= 0) {
    SessionServer::Options its;
    its.port = options.control;
    its.webRequest = [&control](WebRequest request) {
      // Browsers name the page that sends something. No page has any business here.
      bool isPage = std::ranges::any_of(
          request.headers, [](auto& header) { return EqualIgnoringAsciiCase(header.first, "Origin"); });
      if (isPage) return request.answer(403, "text/plain", "");
      request.answer(200, "application/json", WriteJson(control.Run(request.body)) + "\n");
    };
    orders = std::make_unique<SessionServer>(std::move(its));
    if (!orders->Port()) return Fail(fmt::format("Port {} cannot be had.", options.control));
    Say(fmt::format("control on 127.0.0.1:{}", orders->Port()));
  }
  std::string address = fmt::format("127.0.0.1:{}", gate.Port());
  if (auto& data = server.settings.data; !data.empty() && !Files::Replace(data / "address", address))
    return Fail("The address cannot be written to " + data.string() + ".");
  Say("listening on " + address);

  double last = SecondsAwake(), needed = Clock::Now(), asleep = needed - last;
  while (!wishes.end && !control.wantsToQuit) {
    MainThread::WaitForPending(std::min(server.UntilNext() / server.settings.speed, 1.0));
    Server::Round round(server);  // for all that has come in meanwhile
    double time = SecondsAwake();
    server.Advance((time - std::exchange(last, time)) * server.settings.speed);
    // While the machine slept nobody played, but the days went on.
    if (double slept = Clock::Now() - SecondsAwake() - asleep; slept > 1) {
      asleep += slept;
      server.Get<Periods>().Forward(slept);
    }
    BoundLog();
    MainThread::RunPending();
    bool isNeeded = !server.Connections().empty() || server.Get<Matches>().Running();
    if (isNeeded) needed = Clock::Now();
    bool isPatient = !std::exchange(wishes.endUnlessNeeded, false) && Clock::Now() - needed < options.linger;
    if (!isNeeded && !isPatient) break;
  }
  server.Get<Matches>().BreakOff();
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  Options options = Read(count, arguments);
  if (options.withParent) {
    pid_t parent = getppid();
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() != parent) return 0;  // it is gone already
  }
  int result = Serve(std::move(options));
  NetThread::Stop();
  return result;
}
