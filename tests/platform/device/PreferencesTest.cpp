#include "platform/device/Preferences.h"

#include <gtest/gtest.h>

#include <fstream>

#include "TempFolder.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

class PreferencesTest : public testing::Test {
 protected:
  PreferencesTest() { Folders::SetData(folder.path); }
  // What the next run of the program would find.
  void Restart() {
    Preferences::Save();
    Folders::SetData(other.path);
    Preferences::Has("");
    Folders::SetData(folder.path);
  }
  fs::path File() const { return folder.path / "preferences.json"; }

  TempFolder folder, other;
};

TEST_F(PreferencesTest, KeepsTextsAndNumbersOverARestart) {
  Preferences::SetText("name", "سلام \"x\"\n");
  Preferences::SetText("broken", "a\xff z");
  Preferences::SetInt("wins", -7);
  Preferences::SetInt("gone", 1);
  Preferences::Delete("gone");
  Restart();
  EXPECT_EQ(Preferences::GetText("name"), "سلام \"x\"\n");
  EXPECT_EQ(Preferences::GetText("broken"), "a\xEF\xBF\xBD z");
  EXPECT_EQ(Preferences::GetInt("wins"), -7);
  EXPECT_FALSE(Preferences::Has("gone"));
  EXPECT_EQ(Preferences::GetInt("gone", 5), 5);
  EXPECT_EQ(Preferences::GetText("wins", "no text"), "no text");
}

TEST_F(PreferencesTest, AChangeReachesTheDiskWithinASecondForItsOwnerOnly) {
  Preferences::SetText("token", "abc");
  for (int i = 0; i < 3000 && !fs::exists(File()); ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  EXPECT_EQ(Files::Read(File()), "{\n  \"token\": \"abc\"\n}\n");
  EXPECT_EQ(fs::status(File()).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(PreferencesTest, BehindADamagedFileStandsTheOneBeforeIt) {
  Preferences::SetInt("rooms", 1);
  Preferences::Save();
  Preferences::SetInt("rooms", 2);
  Restart();
  EXPECT_EQ(Preferences::GetInt("rooms"), 2);
  Folders::SetData(other.path);
  Preferences::Has("");
  fs::resize_file(File(), 7);
  Log::SetConsole(false);
  // Still there at the start after that, though nothing was written.
  for (int start = 0; start < 2; ++start) {
    Folders::SetData(folder.path);
    EXPECT_EQ(Preferences::GetInt("rooms"), 1);
    Folders::SetData(other.path);
    Preferences::Has("");
  }
  fs::create_directory(File());  // opens, but can't be read
  Folders::SetData(folder.path);
  EXPECT_EQ(Preferences::GetInt("rooms"), 1);
  Log::SetConsole(true);
}

TEST_F(PreferencesTest, ADamagedFileIsSetAsideAndWorkGoesOn) {
  std::ofstream(other.path / "preferences.json") << "{\"token\": \"ab";
  Log::SetConsole(false);
  Folders::SetData(other.path);
  EXPECT_FALSE(Preferences::Has("token"));
  Log::SetConsole(true);
  Preferences::SetInt("a", 1);
  Preferences::Save();
  EXPECT_EQ(Files::Read(other.path / "preferences.json"), "{\n  \"a\": 1\n}\n");
  EXPECT_TRUE(fs::exists(other.path / "preferences.json.damaged"));
}

TEST_F(PreferencesTest, AnUnwritableFolderLosesNothingThatWasThere) {
  Preferences::SetInt("a", 1);
  Preferences::Save();
  fs::rename(folder.path, folder.path.string() + ".away");
  Log::SetConsole(false);
  Preferences::SetInt("a", 2);
  Preferences::Save();
  Log::SetConsole(true);
  fs::rename(folder.path.string() + ".away", folder.path);
  EXPECT_EQ(Files::Read(File()), "{\n  \"a\": 1\n}\n");
  Preferences::Save();  // the change was kept in memory
  EXPECT_EQ(Files::Read(File()), "{\n  \"a\": 2\n}\n");
}

}  // namespace
}  // namespace platform
