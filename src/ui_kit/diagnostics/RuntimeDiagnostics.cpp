#include "ui_kit/diagnostics/RuntimeDiagnostics.h"

#include <fmt/format.h>

#include <cstdio>
#include <exception>

#include "platform/device/CrashRecorder.h"
#include "platform/device/Device.h"
#include "platform/device/Folders.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"

namespace ui_kit {
namespace {

namespace fs = std::filesystem;

constexpr long kFileLimit = 8 * 1024 * 1024;
constexpr char kCurrent[] = "kivra-current.txt";
constexpr char kCurrentPart[] = "kivra-current-part1.txt";
constexpr char kPrevious[] = "kivra-previous.txt";
constexpr char kPreviousPart[] = "kivra-previous-part1.txt";

struct Writing {
  std::mutex lock;
  fs::path directory;
  std::FILE* writer = nullptr;
};
// Never destroyed: late threads log while the program ends.
Writing& Shared() {
  static Writing& writing = *new Writing;
  return writing;
}

// A file that could not be moved out of the way is gone on with.
void Open(Writing& writing, const char* mode) {
  fs::path file = writing.directory / kCurrent;
  writing.writer = std::fopen(file.c_str(), mode);
  if (!writing.writer) throw std::runtime_error("cannot write to " + file.string());
}

const char* NameOf(LogType type) {
  switch (type) {
    case LogType::Log: return "Log";
    case LogType::Warning: return "Warning";
    case LogType::Error: return "Error";
    case LogType::Assert: return "Assert";
    default: return "Exception";
  }
}

// The moment of writing, not of the frame.
DateTime Now() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TimeSpan::kTicksPerSecond>>;
  auto now = std::chrono::system_clock::now().time_since_epoch();
  return DateTime::Of(1970, 1, 1) + TimeSpan{std::chrono::duration_cast<Ticks>(now).count()};
}

const char* YesNo(bool value) { return value ? "True" : "False"; }

std::terminate_handler otherHandler = nullptr;

void OnTerminate() {
  std::string text = "unknown exception";
  if (auto error = std::current_exception()) {
    try {
      std::rethrow_exception(error);
    } catch (const std::exception& known) {
      text = known.what();
    } catch (...) {
    }
  }
  RuntimeDiagnostics::Capture("UNHANDLED terminating=True", text + "\n" + Log::StackTrace(),
                              LogType::Exception);
  if (otherHandler) otherHandler();
  std::abort();
}

}  // namespace

fs::path RuntimeDiagnostics::Directory() {
  std::lock_guard guard(Shared().lock);
  return Shared().directory;
}

void RuntimeDiagnostics::Rotate(const std::string& current, const std::string& previous) {
  const fs::path& folder = Shared().directory;
  std::error_code missing;
  fs::rename(folder / current, folder / previous, missing);
}

void RuntimeDiagnostics::Capture(std::string_view message, std::string_view stack, LogType type) {
  Writing& writing = Shared();
  std::lock_guard guard(writing.lock);
  if (!writing.writer) return;
  try {
    if (std::ftell(writing.writer) > kFileLimit) {
      std::fclose(std::exchange(writing.writer, nullptr));
      Rotate(kCurrent, kCurrentPart);
      Open(writing, "a");
    }
    std::string entry = fmt::format("[{}][{}] {}\n", Now().Iso(), NameOf(type), message);
    if (!stack.empty()) entry.append(stack).append(stack.ends_with('\n') ? "" : "\n");
    std::fwrite(entry.data(), 1, entry.size(), writing.writer);
    std::fflush(writing.writer);
  } catch (...) {
    // The entry is lost; to log that would come back here.
  }
}

void RuntimeDiagnostics::OnCreate() {
  Writing& writing = Shared();
  try {
    {
      std::lock_guard guard(writing.lock);
      writing.directory = Folders::Data() / "Diagnostics";
      fs::create_directories(writing.directory);
      Rotate(kCurrent, kPrevious);
      Rotate(kCurrentPart, kPreviousPart);
      if (writing.writer) std::fclose(std::exchange(writing.writer, nullptr));
      Open(writing, "w");
    }
    listener = Log::AddListener([](LogType type, std::string_view text) {
      bool grave = type != LogType::Log && type != LogType::Warning;
      Capture(text, grave ? Log::StackTrace(3) : std::string(), type);
    });
    static const bool kInstalled = (otherHandler = std::set_terminate(OnTerminate), true);
    (void)kInstalled;
    Listen(Scenes::OnLoaded(), [](const std::string& scene) { Mark("SCENE LOADED " + scene); });
    Listen(Scenes::OnUnloaded(), [](const std::string& scene) {
      if (!scene.empty()) Mark("SCENE UNLOADED " + scene);  // before the first there is none
    });
    DeviceInfo device = Device::I().info();
    Mark(fmt::format("BOOT {} version={} kivra={} device={} os={} files={}", device.packageId,
                     device.appVersion, 1, device.model, device.system, writing.directory.string()));
    CrashRecorder::Install(writing.directory);
  } catch (const std::exception& error) {
    status = fmt::format("Diagnostics setup: {}", error.what());
    Mark(status);
  }
  BuildButton();
}

void RuntimeDiagnostics::OnPause(bool paused) { Mark(fmt::format("PAUSE {}", YesNo(paused))); }
void RuntimeDiagnostics::OnFocus(bool focused) { Mark(fmt::format("FOCUS {}", YesNo(focused))); }
void RuntimeDiagnostics::OnQuit() { Mark("APPLICATION QUIT (normal callback)"); }

void RuntimeDiagnostics::OnDestroy() {
  Log::RemoveListener(listener);
  Writing& writing = Shared();
  std::lock_guard guard(writing.lock);
  if (writing.writer) std::fclose(std::exchange(writing.writer, nullptr));
}

void RuntimeDiagnostics::Share() {
  Mark("Sharing diagnostic files");
  try {
    std::vector<ShareSheet::File> files;
    for (auto& entry : fs::directory_iterator(Directory()))
      if (entry.path().extension() == ".txt") files.push_back({entry.path(), "text/plain"});
    if (!Device::I().shareSheet->Share("Zarvane crash diagnostics", "", files))
      status = "Share failed: there is nothing to share with";
  } catch (const std::exception& error) {
    status = fmt::format("Share failed: {}", error.what());
  }
}

}  // namespace ui_kit
