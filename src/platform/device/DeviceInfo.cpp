#include "platform/device/DeviceInfo.h"

#include <fmt/format.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <random>
#include <thread>

#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/text/Utf.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr const char* kAppVersion = "1.7";
constexpr const char* kPackageId = "com.quarnpuzzle.dovi";

std::string Line(const fs::path& file) {
  std::string text = Files::Read(file).value_or("");
  return std::string(Trim(std::string_view(text).substr(0, text.find('\n'))));
}

// The first "key : value" or "key=value" line of such a file.
std::string Entry(std::string_view text, std::string_view key) {
  for (size_t start = 0; start < text.size();) {
    size_t end = std::min(text.find('\n', start), text.size());
    std::string_view line = text.substr(start, end - start);
    start = end + 1;
    size_t sign = line.find_first_of(":=");
    if (sign == std::string_view::npos || Trim(line.substr(0, sign)) != key) continue;
    std::string_view value = Trim(line.substr(sign + 1));
    if (value.size() > 1 && value.front() == '"' && value.back() == '"')
      value = value.substr(1, value.size() - 2);
    return std::string(value);
  }
  return {};
}

// Two programs that start at once on one folder agree: the first to finish its file wins.
std::string UniqueId() {
  fs::path file = Folders::Data() / "device-id";
  for (int attempt = 0; attempt < 2; ++attempt) {
    std::string id = Line(file);
    if (id.size() == 32 && id.find_first_not_of("0123456789abcdef") == std::string::npos) return id;
    std::random_device random;
    std::string made;
    for (int i = 0; i < 4; ++i) made += fmt::format("{:08x}", random());
    fs::path draft = file.string() + "." + made;
    std::error_code error;
    if (!id.empty()) fs::remove(file, error);
    if (!Files::Replace(draft, made + "\n")) return made;
    fs::create_hard_link(draft, file, error);
    if (!fs::exists(file)) fs::rename(draft, file, error);  // where there are no links
    fs::remove(draft, error);
  }
  return Line(file);
}

std::string Language() {
  std::string locale;
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* value = std::getenv(variable); locale.empty() && value) locale = value;
  static constexpr std::pair<std::string_view, const char*> kNames[] = {
      {"fa", "Persian"}, {"en", "English"}, {"ar", "Arabic"},  {"tr", "Turkish"}, {"de", "German"},
      {"fr", "French"},  {"es", "Spanish"}, {"ru", "Russian"}, {"C", "English"},
  };
  std::string_view code = std::string_view(locale).substr(0, locale.find_first_of("_.@"));
  for (auto& [known, name] : kNames)
    if (code == known) return name;
  return "Unknown";
}

void ReadBattery(DeviceInfo& info) {
  std::error_code error;
  for (auto& supply : fs::directory_iterator("/sys/class/power_supply", error)) {
    if (Line(supply.path() / "type") != "Battery") continue;
    std::string level = Line(supply.path() / "capacity");
    if (level.empty()) continue;
    info.batteryLevel = static_cast<float>(std::atoi(level.c_str())) / 100;
    std::string state = Line(supply.path() / "status");
    std::erase(state, ' ');
    for (const char* known : {"Charging", "Discharging", "NotCharging", "Full"})
      if (state == known) info.batteryState = state;
    return;
  }
}

void ReadProcessor(DeviceInfo& info, const std::string& machine) {
  std::string text = Files::Read("/proc/cpuinfo").value_or("");
  info.processorCount = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
  info.processorManufacturer = Entry(text, "vendor_id");
  info.processorModel = Entry(text, "model name");
  info.processorType = info.processorModel.empty() ? machine : info.processorModel;
  int kilohertz = std::atoi(Line("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq").c_str());
  info.processorMegahertz = kilohertz > 0 ? kilohertz / 1000 : std::atoi(Entry(text, "cpu MHz").c_str());
}

std::string GraphicsVendor() {
  static constexpr std::pair<std::string_view, const char*> kVendors[] = {
      {"0x10de", "NVIDIA"}, {"0x1002", "AMD"}, {"0x8086", "Intel"}};
  std::error_code error;
  for (auto& card : fs::directory_iterator("/sys/class/drm", error))
    for (auto& [id, name] : kVendors)
      if (Line(card.path() / "device/vendor") == id) return name;
  return "Unknown";
}

}  // namespace

DeviceInfo ReadDeviceInfo() {
  // What never changes is read once; the id belongs to the data folder.
  static const DeviceInfo& lasting = *new DeviceInfo([] {
    DeviceInfo info;
    utsname system{};
    uname(&system);
    info.name = system.nodename;
    info.model = Line("/sys/class/dmi/id/product_name");
    if (info.model.empty()) info.model = system.machine;
    info.platform = "Linux";
    std::string release = Entry(Files::Read("/etc/os-release").value_or(""), "PRETTY_NAME");
    info.system =
        fmt::format("{} ({} {})", release.empty() ? "Linux" : release, system.sysname, system.release);
    info.kind = "Desktop";
    info.language = Language();
    info.memoryMegabytes = static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGESIZE) / 1024);
    ReadProcessor(info, system.machine);
    info.graphicsVendor = GraphicsVendor();
    info.graphicsShaderLevel = 30;
    std::error_code error;
    info.hasAudio = fs::exists("/dev/snd", error);
    info.appVersion = kAppVersion;
    info.packageId = kPackageId;
    return info;
  }());
  DeviceInfo info = lasting;
  info.uniqueId = UniqueId();
  ReadBattery(info);
  return info;
}

}  // namespace platform
