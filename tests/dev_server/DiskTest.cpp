// What disks do to a world: they fill up, lose pages, and keep only what was really brought to them.
#include <fmt/format.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/resource.h>

#include "dev_server/DataTrees.h"
#include "platform/device/Files.h"
#include "tests/dev_server/TestPlayer.h"
#include "tests/support/ServerProgram.h"

namespace dev_server {
namespace {

// Another program that has the world's file open.
struct Base {
  explicit Base(const std::filesystem::path& file) {
    sqlite3_open(file.c_str(), &base);
    sqlite3_busy_timeout(base, 5000);  // milliseconds: the server may just be tidying up
  }
  ~Base() { sqlite3_close(base); }
  // The first column of what comes.
  std::vector<std::string> Run(const std::string& text) {
    std::vector<std::string> found;
    auto take = [](void* found, int, char** values, char**) {
      static_cast<std::vector<std::string>*>(found)->push_back(values[0] ? values[0] : "");
      return 0;
    };
    char* error = nullptr;
    EXPECT_EQ(sqlite3_exec(base, text.c_str(), take, &found, &error), SQLITE_OK)
        << text << (error ? error : "");
    sqlite3_free(error);
    return found;
  }
  sqlite3* base = nullptr;
};

class DiskTest : public testing::Test {
 protected:
  DiskTest() {
    Log::SetConsole(false);
    signal(SIGXFSZ, SIG_IGN);
  }
  ~DiskTest() override {
    Log::RemoveListener(listener);
    Log::SetConsole(true);
  }

  static Settings Here(const std::filesystem::path& data) {
    return {.data = data, .sample = SampleContent::Read(), .startDelay = 0};
  }
  static void LetFilesGrowTo(rlim_t bytes) {
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = std::min(bytes, limit.rlim_max);
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  std::string Pay(TestPlayer& player) {
    player.account().work.left = 1e9;
    player.Forget();
    return player.Call("Economy", "ExchangeCashForCoin", R"({"CashToSpend":1})");
  }
  int64_t Saved(const std::filesystem::path& folder, const std::string& id) {
    World world;
    Store(folder).Read(world);
    return world.accounts.contains(id) ? DataTrees::Coin(*world.FindAccount(id)) : -1;
  }
  ptrdiff_t Said(std::string_view words) {
    return std::ranges::count_if(said, [&](auto& line) { return line.find(words) != line.npos; });
  }

  TempFolder folder;
  std::vector<std::string> said;
  int listener = Log::AddListener([this](LogType, std::string_view line) { said.emplace_back(line); });
};

// 300 MB go through the log, as in a month of busy evenings. Without it the file has what was paid.
TEST_F(DiskTest, ABusyMonthReachesTheFile) {
  Server server(Here(folder.path));
  TestPlayer sara(server);
  sara.GoOnline();
  server.Get<DataTrees>().Earn(sara.account(), {0, 1'000'000});
  for (int i = 0; i < 30; ++i) sara.account().matches.push_back({{"Members", std::string(1000, 'm')}});
  auto log = folder.path / "world.db-wal", copy = folder.path / "copy";
  uintmax_t longest = 0;
  double slowest = 0;
  for (int i = 0; i < 8000; ++i) {
    auto begin = std::chrono::steady_clock::now();
    Pay(sara);
    slowest =
        std::max(slowest, std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    if (i % 50 == 0) longest = std::max(longest, std::filesystem::file_size(log));
  }
  RecordProperty("LongestLog", std::to_string(longest));
  RecordProperty("SlowestPayment", std::to_string(slowest));
  EXPECT_LT(longest, 60u << 20);
  EXPECT_LT(std::filesystem::file_size(folder.path / "world.db"), 10u << 20);
  EXPECT_LT(slowest, 1);

  std::filesystem::create_directory(copy);
  int64_t there = 0;
  for (int tries = 0; tries < 100 && there != DataTrees::Coin(sara.account()); ++tries) {
    usleep(50'000);
    server.Advance(0.05);
    std::filesystem::copy_file(folder.path / "world.db", copy / "world.db",
                               std::filesystem::copy_options::overwrite_existing);
    there = Saved(copy, sara.id);
  }
  EXPECT_EQ(there, DataTrees::Coin(sara.account()));
}

TEST_F(DiskTest, AFullDiskRefusesAndForgetsNothing) {
  Server server(Here(folder.path));
  TestPlayer sara(server);
  sara.GoOnline();
  server.Get<DataTrees>().Earn(sara.account(), {0, 1'000'000});
  for (int i = 0; i < 30; ++i) sara.account().matches.push_back({{"Members", std::string(1000, 'm')}});
  Base reader(folder.path / "world.db");
  reader.Run("begin; select count(*) from rows");  // as long as it reads the log can't begin anew

  LetFilesGrowTo(9 << 20);
  int paid = 0;
  std::string refusal;
  while (paid < 10'000 && (refusal = Pay(sara)).find("Success") != refusal.npos) ++paid;
  std::string again = Pay(sara);
  JsonObject request = sara.Ask("Redeem.Use", R"({"Code":"WELCOME"})");
  sara.Return();  // who is thrown out of a match finds the way back
  int64_t saved = Saved(folder.path, sara.id);
  LetFilesGrowTo(RLIM_INFINITY);
  EXPECT_GT(paid, 10);
  EXPECT_EQ(refusal, "failed: NoRoom");
  EXPECT_EQ(again, refusal);
  EXPECT_THAT(request, HoldsJson(R"({"Error":"NoRoom"})"));
  EXPECT_EQ(saved, 5000 + 600 * paid);
  EXPECT_EQ(Said("There is no room for the world"), 1);
  EXPECT_EQ(Said("File too large"), 1);

  server.Advance(1);
  EXPECT_THAT(Pay(sara), testing::HasSubstr("Success"));
  EXPECT_EQ(Said("There is room"), 1);
}

// Nobody is told of what isn't kept.
TEST_F(DiskTest, WhatCannotBeWrittenIsNotConfirmed) {
  Server server(Here(folder.path));
  TestPlayer sara(server);
  sara.GoOnline();
  Base other(folder.path / "world.db");
  struct {
    const char* what;
    std::function<void()> begin, end;
  } troubles[] = {
      {"not even the room that was kept", [] { LetFilesGrowTo(1); }, [] { LetFilesGrowTo(RLIM_INFINITY); }},
      {"a file that another program holds", [&] { other.Run("begin immediate"); },
       [&] { other.Run("commit"); }}};
  for (auto& trouble : troubles) {
    SCOPED_TRACE(trouble.what);
    said.clear();
    int64_t before = Saved(folder.path, sara.id);
    trouble.begin();
    std::string first = Pay(sara);
    std::string second = Pay(sara);
    trouble.end();
    EXPECT_EQ(first, "no answer");
    EXPECT_EQ(second, "failed: NoRoom");
    EXPECT_EQ(Saved(folder.path, sara.id), before);
    EXPECT_EQ(Said("cannot be written"), 1);
    sara.Forget();
    server.Advance(1);
    EXPECT_EQ(sara.frames.size(), 1u);  // the first one's answer
    EXPECT_EQ(Saved(folder.path, sara.id), before + 600);
    EXPECT_THAT(Pay(sara), testing::HasSubstr("Success"));
  }
}

// Each row of a world in turn, in each way in which it can be spoilt.
TEST_F(DiskTest, ADamagedRowIsLeftOutAndAllElseLives) {
  std::string sara, ali, clan;
  {
    Server server(Here(folder.path));
    TestPlayer one(server), other(server);
    sara = one.GoOnline().id, ali = other.GoOnline().token;
    server.Get<DataTrees>().Earn(one.account(), {50'000, 0});
    server.Get<DataTrees>().AddProgress(one.account(), 9000, 900);
    one.Ask("Clan.CreateClan", R"({"Name":"Palang","ClanType":0})");
    clan = one.account().clanId;
    other.Ask("Clan.Join", R"({"ClanId":")" + clan + "\"}");
    other.Ask("Friends.SendFriendRequest", R"({"AccountId":")" + sara + "\"}");
    one.Ask("Friends.AcceptFriendRequest", R"({"AccountId":")" + other.id + "\"}");
    one.Call("FriendlyMatch", "GenerateRoomCode");
    one.Ask("Report.Account", R"({"AccountId":"x"})");
  }
  auto file = folder.path / "world.db";
  auto names = Base(file).Run("select kind || ' ' || id from rows order by kind, id");
  ASSERT_GT(names.size(), 20u);
  const char* const damages[] = {"substr(data, 1, length(data) / 2)", "'[[]'", "'\"x\"'", "x'00ff'"};
  for (size_t i = 0; i < names.size(); ++i) {
    SCOPED_TRACE(names[i]);
    TempFolder here;
    std::filesystem::copy_file(file, here.path / "world.db");
    std::string which = " where kind || ' ' || id = '" + names[i] + "'", bytes;
    {
      Base base(here.path / "world.db");
      base.Run(fmt::format("update rows set data = {}{}", damages[i % 4], which));
      bytes = base.Run("select hex(data) from rows" + which).at(0);
    }
    bool isCounter = names[i].ends_with(' ');
    if (isCounter && i % 4 == 0) continue;  // half a number is a number
    said.clear();
    Server server(Here(here.path));
    EXPECT_EQ(Said(names[i] + " cannot be read"), 1);
    TestPlayer newcomer(server);
    newcomer.GoOnline();
    EXPECT_TRUE(newcomer.id != sara && Text(newcomer.content, "Nickname").starts_with("مهمان"));
    if (server.world.FindByToken(ali)) {
      TestPlayer friendly(server);
      friendly.token = ali;
      friendly.Return();
      for (auto ask : {"Friends.GetInBoxFriendRequests {}", "Inbox.GetList {}", "Clan.Search {}",
                       "Match.History {}", R"(Leaderboard.Get {"LeaderboardName":"Global"})"}) {
        std::string text = ask;
        size_t space = text.find(' ');
        JsonObject answer = friendly.Ask(text.substr(0, space), text.substr(space + 1));
        EXPECT_FALSE(answer.empty() || Text(answer, "Error") == "ServerError") << ask;
      }
      friendly.Ask("Clan.ClanDetails", R"({"ClanId":")" + clan + "\"}");
      friendly.Ask("Clan.Leave", "{}");
    }
    EXPECT_EQ(Said("failed:"), 0);
    EXPECT_GE(server.world.accounts.size(), 2u);
    EXPECT_EQ(Base(here.path / "world.db").Run("select hex(data) from unreadable"), std::vector{bytes});
    said.clear();
    server.Save();
    World world;
    Store(here.path).Read(world);  // which was said once
    EXPECT_EQ(Said("cannot be read"), 0);
  }
}

// Garbage in the file, or a lost end, takes what stood there, and the rest goes on in a new one.
TEST_F(DiskTest, ADamagedPageTakesOnlyWhatStoodThere) {
  size_t all = 0;
  {
    Server server(Here(folder.path));
    for (int i = 0; i < 40; ++i) TestPlayer(server).GoOnline();
    all = server.world.accounts.size();
  }
  std::string sound = *Files::Read(folder.path / "world.db");
  std::vector<std::string> files{sound.substr(0, sound.size() - 4096)};
  for (size_t page = 2; page < sound.size() / 4096; page += 7) {  // the one before leads to all others
    files.push_back(sound);
    for (size_t i = 0; i < 4096; ++i) files.back()[page * 4096 + i] = static_cast<char>(i * 31 % 251);
  }
  for (const std::string& damaged : files) {
    SCOPED_TRACE(&damaged - files.data());
    TempFolder here;
    Files::Replace(here.path / "world.db", damaged);
    for (int start = 0; start < 2; ++start) {
      Server server(Here(here.path));
      EXPECT_GT(server.world.accounts.size(), all / 2);
      EXPECT_TRUE(server.Save());
      TestPlayer(server).GoOnline();
    }
    if (std::filesystem::exists(here.path / "world.db.broken"))
      EXPECT_EQ(Files::Read(here.path / "world.db.broken")->size(), damaged.size());
  }
}

TEST_F(DiskTest, ASecondServerForOneWorldEnds) {
  ServerProgram first;
  auto second = Program::Run({Program::File("dev_server"), "--data", first.Data()});
  EXPECT_EQ(second.code, 1);
  EXPECT_EQ(second.output,
            fmt::format("Another game server keeps its world in {}.\n", first.Data().string()));
  EXPECT_EQ(first.Stop(), 0);
}

}  // namespace
}  // namespace dev_server
