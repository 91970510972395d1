// ./run in a folder of its own, with the real game server and an app that only waits to be closed.
#include <gmock/gmock.h>

#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"
#include "tests/platform/device/TempFolder.h"
#include "tests/support/Program.h"

namespace {

using namespace platform;
namespace fs = std::filesystem;

void Script(const fs::path& file, const std::string& lines) {
  fs::create_directories(file.parent_path());
  Files::Replace(file, "#!/bin/bash\n" + lines);
  fs::permissions(file, fs::perms::owner_all);
}

class RunTest : public testing::Test {
 protected:
  RunTest() {
    fs::copy(Folders::Assets().parent_path() / "run", folder.path / "run");
    fs::create_directory_symlink(Folders::Assets(), folder.path / "assets");
    Script(folder.path / "tools/build", "");
    fs::create_directory(folder.path / "build");
    fs::create_symlink(Program::File("dev_server"), folder.path / "build/dev_server");
    // It tells where it plays, and stays until somebody closes it.
    Script(folder.path / "build/dovi",
           R"(echo "$BASHPID $*" >&2; [[ " $* " == *" --headless "* ]] || exec sleep 20)");
  }
  ~RunTest() override { Shell("./run --stop"); }

  std::string Shell(const std::string& command) {
    return Program::Run(
               {"/bin/bash", "-c", "cd \"$0\" && export DISPLAY=:0 && (" + command + ")", folder.path})
        .output;
  }
  // Opens a window, or several at once, and closes them again.
  std::string Play(const std::string& options = "", const std::string& meanwhile = "true") {
    return Shell("rm -f app; ./run " + options + " 2>app & run=$!; until [ -s app ]; do sleep 0.02; done; " +
                 meanwhile + "; cat app; read -r id rest <app; kill $id; wait $run");
  }
  static std::string Address(const std::string& told) {
    size_t at = told.find("ws://");
    return at == told.npos ? "" : told.substr(at, told.find(' ', at) - at);
  }

  int Servers() { return std::stoi(Shell("grep -las \"dev_serve[r].*$0\" /proc/[0-9]*/cmdline | wc -l")); }

  TempFolder folder;
};

TEST_F(RunTest, TheGameServerOutlivesTheWindowAtItsAddress) {
  std::string told = Play(), address = Address(told);
  EXPECT_THAT(address, testing::StartsWith("ws://127.0.0.1:"));
  EXPECT_THAT(told, testing::HasSubstr("./run --stop"));
  EXPECT_EQ(Servers(), 1);

  // The next one finds it, also one that comes while it is being opened.
  EXPECT_EQ(Address(Play("--data other")), address);
  Shell("./run --stop");
  EXPECT_EQ(Servers(), 0);
  std::string both = Shell(
      "for i in 1 2; do (./run --data $i 2>app$i & echo $! >run$i); done;"
      "until [ -s app1 -a -s app2 ]; do sleep 0.02; done; cat app1; cat app2;"
      "for i in 1 2; do read -r id rest <app$i; kill $id; done");
  EXPECT_EQ(Address(both), address);
  EXPECT_EQ(Address(both.substr(both.rfind("ws://"))), address);
  EXPECT_EQ(Servers(), 1);

  // Whatever ended it: apps that are still open find the next one.
  Shell("kill -9 $(cut -d' ' -f1 .local/server/running)");
  EXPECT_EQ(Address(Play()), address);
  EXPECT_THAT(Shell("./run --stop; ./run --stop"), "The game server has ended.\nNo game server runs.\n");

  Listener stranger({.port = std::stoi(address.substr(address.rfind(':') + 1))}, {});
  EXPECT_THAT(Address(Play()), testing::AllOf(testing::Ne(address), testing::Ne("")));
}

TEST_F(RunTest, ANewBuildOrAnotherSpeedGetsANewServer) {
  auto server = [&] { return Shell("cat .local/server/running"); };
  Play();
  std::string first = server();
  Play();
  EXPECT_EQ(server(), first);
  Play("--speed 2");
  std::string second = server();
  EXPECT_NE(second, first);
  Shell("touch -d 2000-01-01 .local/server/running");  // any build is newer
  Play("--speed 2");
  EXPECT_NE(server(), second);
  EXPECT_EQ(Servers(), 1);
}

TEST_F(RunTest, NothingIsLeftOfRunsWithoutAWindow) {
  for (const char* options : {"--headless", "--headless --data player"}) {
    EXPECT_NE(Address(Shell(std::string("./run ") + options)), "") << options;
    EXPECT_EQ(Servers(), 0) << options;
  }
}

}  // namespace
