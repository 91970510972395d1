#include "framework/store/QuarnPrefs.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

using namespace framework;
namespace fs = std::filesystem;

namespace {

struct QuarnPrefsTest : testing::Test {
  fs::path folder = fs::path(testing::TempDir()) / ("quarn_prefs_" + std::to_string(getpid()));
  fs::path former = Folders::Data();
  void SetUp() override {
    fs::remove_all(folder);
    Folders::SetData(folder);
  }
  void TearDown() override {
    Folders::SetData(former);
    fs::remove_all(folder);
    Log::SetConsole(true);
  }
  // Everything in memory is forgotten.
  void Restart() {
    Folders::SetData(folder / "elsewhere");
    QuarnPrefs::Init();
    Folders::SetData(folder);
    QuarnPrefs::Init();
  }
  static Bytes Of(std::string_view text) { return {AsBytes(text).begin(), AsBytes(text).end()}; }
};

TEST_F(QuarnPrefsTest, TextsLieInTheirFilesAndComeBack) {
  QuarnPrefs::SetString("abc", "سلام 1");
  fs::path file = folder / "qprefs/t/900150983cd24fb0d6963f7d28e17f72";
  EXPECT_EQ(Files::Read(file), "2LPZhNin2YUgMQ==");
  for (std::string text : {"", "a", "ab", "abc"}) {
    QuarnPrefs::SetString("key", text);
    Restart();
    EXPECT_EQ(QuarnPrefs::GetString("key", "other"), text);
  }
  EXPECT_EQ(QuarnPrefs::GetString("abc"), "سلام 1");

  fs::remove(file);
  QuarnPrefs::SetString("abc", "سلام 1");  // already holds it: no write
  EXPECT_FALSE(fs::exists(file));
  // Keys are told apart by their ASCII letters only.
  QuarnPrefs::SetString("س", "one");
  EXPECT_EQ(QuarnPrefs::GetString("ش"), "one");
}

TEST_F(QuarnPrefsTest, BytesAreASideOfTheirOwn) {
  Bytes bytes(100'000);
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<uint8_t>(i * i >> 3);
  EXPECT_FALSE(QuarnPrefs::HasKey("save"));
  EXPECT_FALSE(QuarnPrefs::GetBytes("save"));
  QuarnPrefs::SetBytes("save", bytes);
  Restart();
  EXPECT_EQ(QuarnPrefs::GetBytes("save"), bytes);
  EXPECT_TRUE(QuarnPrefs::HasKey("save"));
  EXPECT_EQ(QuarnPrefs::GetString("save", "none"), "none");
  QuarnPrefs::SetBytes("save", {});
  EXPECT_EQ(QuarnPrefs::GetBytes("save"), Bytes());
  QuarnPrefs::Clear();
  EXPECT_FALSE(QuarnPrefs::HasKey("save"));
}

TEST_F(QuarnPrefsTest, ADamagedEntryIsMissingAndTheOthersStay) {
  Log::SetConsole(false);
  QuarnPrefs::SetString("abc", "text");
  QuarnPrefs::SetString("good", "text");
  QuarnPrefs::SetBytes("abc", Of("bytes"));
  for (const char* side : {"t", "b"})
    Files::Replace(folder / "qprefs" / side / "900150983cd24fb0d6963f7d28e17f72", "*damaged");
  Restart();
  EXPECT_EQ(QuarnPrefs::GetString("abc", "none"), "none");
  EXPECT_EQ(QuarnPrefs::GetString("good"), "text");
  EXPECT_FALSE(QuarnPrefs::GetBytes("abc"));
}

TEST_F(QuarnPrefsTest, TypedTexts) {
  QuarnPrefs::SetInt("int", -5);
  QuarnPrefs::SetBool("bool", true);
  QuarnPrefs::SetFloat("float", 0.1f);
  QuarnPrefs::SetDouble("double", 1e21);
  EXPECT_EQ(QuarnPrefs::GetInt("int"), -5);
  EXPECT_EQ(QuarnPrefs::GetString("bool"), "True");
  EXPECT_TRUE(QuarnPrefs::GetBool("bool"));
  EXPECT_EQ(QuarnPrefs::GetString("float"), "0.1");
  EXPECT_EQ(QuarnPrefs::GetFloat("float"), 0.1f);
  EXPECT_EQ(QuarnPrefs::GetDouble("double"), 1e21);
  EXPECT_EQ(QuarnPrefs::GetInt("bool", 3), 3);
}

// Killed in the middle of its writes, a process leaves the old save or the new one, never a mixture.
TEST_F(QuarnPrefsTest, AKilledProcessLeavesWholeEntries) {
  auto save = [](char letter) { return Bytes(300'000, static_cast<uint8_t>(letter)); };
  QuarnPrefs::SetBytes("save", save('a'));
  for (int round = 0; round < 15; ++round) {
    pid_t child = fork();
    if (child == 0) {
      for (char letter = 'a';; letter = letter == 'z' ? 'a' : static_cast<char>(letter + 1)) {
        QuarnPrefs::SetBytes("save", save(letter));
        QuarnPrefs::SetString("text", std::string(50'000, letter));
      }
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(10 + round));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    Restart();
    for (const char* side : {"b", "t"})  // and no litter
      ASSERT_LE(std::distance(fs::directory_iterator(folder / "qprefs" / side), {}), 1);
    auto bytes = QuarnPrefs::GetBytes("save");
    ASSERT_TRUE(bytes);
    ASSERT_EQ(*bytes, save(static_cast<char>(bytes->at(0))));
    std::string text = QuarnPrefs::GetString("text");
    if (!text.empty()) {
      ASSERT_EQ(text, std::string(50'000, text[0]));
    }
  }
}

}  // namespace
