#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <regex>
#include <thread>

#include "platform/device/Folders.h"
#include "tests/support/TestHost.h"
#include "ui_kit/diagnostics/FileLogger.h"
#include "ui_kit/diagnostics/RuntimeDiagnostics.h"

namespace ui_kit {
namespace {

using namespace platform::Headless;
namespace fs = std::filesystem;

std::vector<std::string> Lines(const fs::path& file) {
  std::vector<std::string> lines;
  std::ifstream in(file);
  for (std::string line; std::getline(in, line);) lines.push_back(line);
  return lines;
}

class DiagnosticsTest : public TestHost {
 protected:
  DiagnosticsTest() { Log::SetConsole(false); }
  ~DiagnosticsTest() override { Log::SetConsole(true); }
  static RuntimeDiagnostics& Start() {
    Node& node = Scenes::Kept().AddChild("Diagnostics").Stretch();
    auto& diagnostics = node.Add<RuntimeDiagnostics>();
    node.SetActive(true);
    return diagnostics;
  }
  static fs::path File(const char* name) { return Folders::Data() / "Diagnostics" / name; }
  static std::set<std::string> Files() {
    std::set<std::string> names;
    for (auto& entry : fs::directory_iterator(File("")))
      if (entry.path().extension() == ".txt") names.insert(entry.path().filename());
    return names;
  }
};

TEST_F(DiagnosticsTest, LosesNoEntryWhenFilesTurnOverUnderFourThreads) {
  Start();
  constexpr int kEntries = 2500;
  const std::string padding(1200, '.');  // 12 MB altogether
  std::vector<std::thread> writers;
  for (int writer = 0; writer < 4; ++writer)
    writers.emplace_back([&, writer] {
      for (int i = 0; i < kEntries; ++i)
        RuntimeDiagnostics::Capture(std::to_string(writer) + " " + std::to_string(i) + padding, "its stack",
                                    LogType::Warning);
    });
  for (auto& writer : writers) writer.join();

  EXPECT_EQ(Files(), (std::set<std::string>{"kivra-current.txt", "kivra-current-part1.txt"}));
  EXPECT_NEAR(static_cast<double>(fs::file_size(File("kivra-current-part1.txt"))), 8 << 20, 2000);
  std::array<int, 4> next{};
  for (const char* name : {"kivra-current-part1.txt", "kivra-current.txt"}) {
    auto lines = Lines(File(name));
    for (size_t i = 0; i < lines.size(); ++i) {
      size_t entry = lines[i].find("][Warning] ");
      if (entry == std::string::npos) continue;
      int writer = lines[i][entry + 11] - '0';
      EXPECT_EQ(std::atoi(&lines[i][entry + 13]), next[static_cast<size_t>(writer)]++);
      ASSERT_LT(i + 1, lines.size());
      EXPECT_EQ(lines[i + 1], "its stack");
    }
  }
  EXPECT_THAT(next, testing::Each(kEntries));
}

TEST_F(DiagnosticsTest, KeepsTheRunBeforeUpToItsLastLine) {
  // A run that is killed.
  if (pid_t child = fork(); child == 0) {
    Start();
    Log::Info("the last words");
    _exit(0);
  } else {
    waitpid(child, nullptr, 0);
  }
  Start();
  Log::Error("now");
  auto before = Lines(File("kivra-previous.txt"));
  ASSERT_FALSE(before.empty());
  EXPECT_TRUE(std::regex_match(
      before.back(), std::regex(R"(\[\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{7}Z\]\[Log\] the last words)")))
      << before.back();
  auto lines = Lines(File("kivra-current.txt"));
  ASSERT_GT(lines.size(), 2u);
  EXPECT_NE(lines[0].find("][Log] BOOT "), std::string::npos);
  EXPECT_NE(lines[1].find("][Error] now"), std::string::npos);
}

TEST_F(DiagnosticsTest, ShowsWhyItCannotWriteAndLivesOn) {
  std::ofstream(Folders::Data() / "Diagnostics") << "in the way";
  auto& diagnostics = Start();
  Log::Info("goes nowhere");
  EXPECT_TRUE(diagnostics.Status().starts_with("Diagnostics setup: "));
  ASSERT_TRUE(Tap("LogsButton"));
  EXPECT_TRUE(HasText("Diagnostics setup: "));
}

TEST_F(DiagnosticsTest, SharesFilesAndHidesItsButton) {
  Start();
  ASSERT_TRUE(Tap("LogsButton"));
  EXPECT_TRUE(HasText("Crash diagnostics (saved automatically)"));
  EXPECT_TRUE(HasText("kivra-current.txt"));
  ASSERT_TRUE(Tap("ShareFiles"));
  ASSERT_EQ(HandedOver().size(), 1u);
  EXPECT_EQ(HandedOver()[0].find("share Zarvane crash diagnostics"), 0u);
  EXPECT_NE(HandedOver()[0].find("kivra-current.txt"), std::string::npos);
  ASSERT_TRUE(Tap("HideLogs"));
  EXPECT_FALSE(IsVisible("LogsButton"));
  EXPECT_FALSE(IsVisible("LogsPanel"));
}

TEST_F(DiagnosticsTest, PurchaseLogBeginsWithItsHeaderAndNeverThrows) {
  FileLogger::ClearLog();
  FileLogger::Log("x");
  auto lines = Lines(FileLogger::GetLogPath());
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0], "=== Shop Debug Log ===");
  EXPECT_TRUE(std::regex_match(lines[1], std::regex(R"(\[\d\d:\d\d:\d\d\] x)")));

  fs::remove(FileLogger::GetLogPath());
  fs::create_directory(FileLogger::GetLogPath());
  std::string said;
  int listener = Log::AddListener([&](LogType, std::string_view line) { said = line; });
  FileLogger::Log("y");
  Log::RemoveListener(listener);
  EXPECT_TRUE(said.starts_with("FileLogger failed: ")) << said;
}

}  // namespace
}  // namespace ui_kit
