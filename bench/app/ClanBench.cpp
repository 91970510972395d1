// The clan tab of a large clan: opening it, its page and its chat, and scrolling through them.
#include "bench/Rows.h"
#include "bench/app/Frames.h"
#include "clans/ClanAccessClient.h"
#include "clans/ClanMenuController.h"
#include "framework/data/SampleContent.h"
#include "platform/Memory.h"
#include "platform/device/Folders.h"
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "shell/menu/MenuParts.h"
#include "tests/platform/device/TempFolder.h"

namespace clans {
namespace {

std::string Face(int player) {
  return fmt::format(R"({{"Appearance":{{"Selected":"Avatar{:02}"}}}})", player % 24 + 1);
}

ClanSnapshot LargeClan(int members) {
  ClanSnapshot clan{
      .Clan = ClanSummary{.Id = "c1", .Name = "شیران پارس", .Tag = "SHIR7", .MemberCount = members}};
  for (int i = 0; i < members; ++i)
    clan.Members.push_back({.Id = i ? fmt::format("a{}", i) : "me",
                            .Name = fmt::format("بازیکن {}", i),
                            .Avatar = Face(i),
                            .Online = i % 4 == 0,
                            .Trophy = 9000.0 - i});
  for (int i = 0; i < 300; ++i)
    clan.Messages.push_back({.Id = fmt::format("m{}", i),
                             .SenderId = fmt::format("a{}", i % 50),
                             .SenderName = fmt::format("بازیکن {}", i % 50),
                             .Avatar = Face(i),
                             .Body = i % 5 ? fmt::format("پیام {} و چند کلمهٔ دیگر 😂", i)
                                           : fmt::format("[STICKER]:{}", 101 + i / 5 % 8),
                             .Type = i % 7 ? "normal" : "golden",
                             .SentAt = Clock::UtcNow() - TimeSpan::FromSeconds(60 * (300 - i))});
  return clan;
}

class Gateway : public IClanGateway {
 public:
  ClanSnapshot own;
  std::string AccountId() const override { return "me"; }
  bool Online() const override { return true; }
  ClanSnapshot Capture() override { return own; }
  Task<ClanResult<std::vector<ClanSummary>>> Search(std::string, int, Cancellation) override {
    co_return ClanResult<std::vector<ClanSummary>>();
  }
  Task<ClanResult<ClanSnapshot>> Details(std::string, Cancellation) override {
    co_return ClanResult<ClanSnapshot>::Ok(own);
  }
  Task<ClanResult<bool>> Execute(ClanCommand, Cancellation) override { co_return ClanResult<bool>(); }
  std::string Send(const std::string&, const std::string&) override { return ""; }
  void SendTyping() override {}
};

// Passes a list's rows on, and counts how often one is filled.
struct CountedRows : Tracked, RowSource {
  CountedRows(ClanRows& rows, double& filled) : rows(rows), filled(filled) { rows.list->SetSource(*this); }
  int RowCount() override { return rows.RowCount(); }
  uint64_t RowId(int index) override { return rows.RowId(index); }
  int RowKind(int index) override { return rows.RowKind(index); }
  Node& MakeRow(Node& parent, int kind) override { return rows.MakeRow(parent, kind); }
  void FillRow(Node& row, int index) override {
    ++filled;
    rows.FillRow(row, index);
  }
  ClanRows& rows;
  double& filled;
};

struct Costs {  // in seconds, but for the rows
  double tab, chatScroll, page, pageScroll, jumps, filledAgain, drawn;
};

Costs Measure(int) {
  Costs costs{};
  TempFolder folder;
  Memory::Prepare();
  Folders::SetData(folder.path);
  Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  if (!Display::Open({})) return costs;
  shell::MakeKeptObjects();
  server_client::QuarnServer::ApplyContent(SampleContent::ContentReply(SampleContent::Read()));
  shell::MenuParts::I() = {};
  shell::MenuParts::I().pages[shell::FooterMenu::kClan] = [](Node& page) { page.name = "Clans"; };
  shell::MenuParts::I().overlays = {
      [](Node& menu) { ClanMenuLayout(*menu.Find("Clans"), menu).SetEnabled(false); }};
  Scenes::Register("Menu", shell::MenuScene);
  Scenes::Load("Menu");
  bench::LongestFrame(90);

  auto& view = *Scenes::Find<ClanMenuView>();
  auto newGateway = std::make_unique<Gateway>();
  Gateway& gateway = *newGateway;
  gateway.own = LargeClan(50);
  ClanAccessClient::TakeStatus({{"Status", "Success"}, {"Allowed", true}});
  ClanService service(std::move(newGateway), std::make_unique<PreferenceClanReadStore>());
  view.SetService(service);
  bench::LongestFrame(60);
  shell::FooterMenu::Instance->OpenTab(shell::FooterMenu::kClan);
  view.SetAllianceAccess(true, "");
  view.SetForeground(true);
  costs.tab = bench::LongestFrame(40);
  auto& messages = *view.chat.Messages->node.Get<ScrollView>();
  messages.SetVertical(1);
  bench::LongestFrame(20);
  costs.chatScroll = bench::MeasureScroll(messages, 200);

  bench::LongestFrame(60);
  int drawn = Display::FramesDrawn();
  bench::LongestFrame(60);
  costs.drawn = Display::FramesDrawn() - drawn;

  double begin = bench::Worked();
  view.ShowPage(ClanMenuView::kMembers);
  double first = bench::Worked() - begin + bench::FrameWork();
  costs.page = std::max(first, bench::LongestFrame(40));
  auto& members = *view.details.Members->node.Get<ScrollView>();
  costs.pageScroll = bench::MeasureScroll(members);

  CountedRows messageRows(*view.chat.Messages, costs.filledAgain),
      memberRows(*view.details.Members, costs.filledAgain);
  bench::LongestFrame(2);
  costs.filledAgain = 0;
  service.Synchronize();
  bench::LongestFrame(2);
  double filledAgain = costs.filledAgain;  // more will come
  gateway.own = LargeClan(1000);
  service.Synchronize();
  bench::LongestFrame(10);
  costs.jumps = bench::MeasureScroll(members, 20);
  costs.filledAgain = filledAgain;
  Frame::Quit();
  return costs;
}

const bench::Rows rows([] {
  bench::ContentServer server("{}");
  std::vector<Costs> all(3);
  for (Costs& costs : all)
    if (!server.Run(costs, Measure)) return;
  auto print = [&](const char* name, double Costs::*part, double aim) {
    std::vector<double> seconds;
    for (const Costs& costs : all) seconds.push_back(costs.*part);
    double middle = bench::Middle(std::move(seconds));
    bench::Rows::Print(name, fmt::format("{:.1f} ms", middle * 1000), fmt::format("< {:.0f} ms", aim * 1000),
                       middle < aim);
  };
  print("the longest frame while the clan tab opens", &Costs::tab, 1 / 60.0);
  print("while 300 messages of a clan scroll", &Costs::chatScroll, 0.008);
  print("while a clan's page opens", &Costs::page, 1 / 60.0);
  print("while its 50 members scroll", &Costs::pageScroll, 0.008);
  print("while a thousand are jumped through", &Costs::jumps, 1 / 60.0);
  bench::Rows::Print("frames drawn in a second while its chat is looked at",
                     fmt::format("{:.0f}", all[0].drawn), "<= 21", all[0].drawn <= 21);
  double again = all[0].filledAgain;
  bench::Rows::Print("rows filled by a second render of the same clan", fmt::format("{:.0f}", again), "0",
                     again == 0);
});

}  // namespace
}  // namespace clans
