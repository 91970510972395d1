#include "platform/device/Device.h"

#include <SDL.h>
#include <fmt/format.h>
#include <gio/gio.h>
#include <ifaddrs.h>
#include <net/if.h>

#include "platform/MainThread.h"
#include "platform/device/CopiedInstead.h"
#include "platform/device/Launch.h"
#include "platform/device/TestStore.h"
#include "platform/device/TestVoice.h"
#include "platform/time/Clock.h"
#include "platform/time/Routine.h"

namespace platform {
namespace {

// The desktop's own where there is one; without a display the text stays in the program.
struct DesktopClipboard final : Clipboard {
  std::string own;

  void SetText(std::string_view text) override {
    own = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(own.c_str());
  }
  std::string Text() override {
    if (!SDL_WasInit(SDL_INIT_VIDEO) || !SDL_HasClipboardText()) return own;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
  }
};

bool ShowNotification(const std::string& title, const std::string& text) {
  // The body may hold markup, which no text of ours is.
  std::string body;
  for (char c : text) body += c == '&' ? "&amp;" : c == '<' ? "&lt;" : std::string(1, c);
  return Launch({"notify-send", "--", title, body});
}

// The opener itself can always be started, whether it finds a program or not.
bool OpenWith(const char* kind, const std::string& what) {
  GAppInfo* program = g_app_info_get_default_for_type(kind, false);
  if (!program) return false;
  g_object_unref(program);
  return Launch({"xdg-open", what});
}

// A desktop has no share sheet: the text goes to the clipboard, for files their folder opens.
struct DesktopShareSheet final : ShareSheet {
  bool Share(std::string_view, std::string_view text, const std::vector<File>& files) override {
    if (!text.empty()) {
      Device::I().clipboard->SetText(text);
      OnCopiedInstead()("متن کپی شد و آمادهٔ فرستادن است.");
    }
    return files.empty() ||
           OpenWith("inode/directory", std::filesystem::absolute(files.front().path).parent_path());
  }
};

struct DesktopLinks final : LinkOpener {
  bool Start(const std::string& address) override {
    std::string scheme = address.substr(0, address.find(':'));
    return OpenWith(("x-scheme-handler/" + scheme).c_str(), address);
  }
};

struct DesktopSms final : SmsComposer {
  bool Start(const std::string& number, const std::string& text) override {
    std::string address = "sms:" + number;
    if (!text.empty()) address += "?body=";
    for (unsigned char c : text)
      address +=
          std::isalnum(c) && c < 128 ? std::string(1, static_cast<char>(c)) : fmt::format("%{:02X}", c);
    return OpenWith("x-scheme-handler/sms", address);
  }
};

// Shows them while the program runs.
struct DesktopNotifications final : Notifications, Tracked {
  std::map<std::string, NotificationChannel> channels;
  std::map<int, Notification> scheduled;
  int lastId = 0;
  RoutineHandle watch;

  Routine ShowWhenDue() {
    while (!scheduled.empty()) {
      co_await RealSeconds(1);
      DateTime now = Clock::LocalNow();
      for (auto& [id, notification] : std::map(scheduled)) {
        if (notification.time > now) continue;
        ShowNotification(notification.title, notification.text);
        scheduled.erase(id);
      }
    }
  }

  void RegisterChannel(const NotificationChannel& channel) override { channels[channel.id] = channel; }
  int Schedule(const Notification& notification) override {
    if (!channels.contains(notification.channel)) return 0;
    scheduled[++lastId] = notification;
    if (!watch.IsRunning()) watch = FrameRoutines().Start(ShowWhenDue());
    return lastId;
  }
  void Cancel(int id) override { scheduled.erase(id); }
  void CancelAll() override { scheduled.clear(); }
  void ClearShown() override {}  // the desktop clears its own
};

// Nobody has to be asked on a desktop.
struct DesktopPermissions final : Permissions {
  bool IsGranted(Permission) override { return true; }
  void Ask(Permission, Callback<PermissionAnswer> answered) override {
    MainThread::Post([answered] { answered(PermissionAnswer::Granted); });
  }
};

// The loopback counts: a development machine's game server is the machine itself.
struct DesktopNetwork final : Network {
  Reachability Reachable() override {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return Reachability::LocalNetwork;  // unknown: let the connection find out
    bool any = false;
    for (ifaddrs* at = all; at; at = at->ifa_next)
      any |= at->ifa_addr && (at->ifa_flags & IFF_UP) && (at->ifa_flags & IFF_RUNNING) &&
             (at->ifa_addr->sa_family == AF_INET || at->ifa_addr->sa_family == AF_INET6);
    freeifaddrs(all);
    return any ? Reachability::LocalNetwork : Reachability::None;
  }
};

struct NoVibration final : Vibration {
  void Vibrate(int) override {}
};

Device Desktop() {
  return {
      .info = ReadDeviceInfo,
      .clipboard = std::make_unique<DesktopClipboard>(),
      .shareSheet = std::make_unique<DesktopShareSheet>(),
      .links = std::make_unique<DesktopLinks>(),
      .sms = std::make_unique<DesktopSms>(),
      .notifications = std::make_unique<DesktopNotifications>(),
      .permissions = std::make_unique<DesktopPermissions>(),
      .network = std::make_unique<DesktopNetwork>(),
      .vibration = std::make_unique<NoVibration>(),
      .billing = std::make_unique<TestStore>(),
      .voice = std::make_unique<TestVoice>(),
  };
}

}  // namespace

Device& Device::I() {
  static Device& device = *new Device(Desktop());
  return device;
}

void Device::Reset() { I() = Desktop(); }

}  // namespace platform
