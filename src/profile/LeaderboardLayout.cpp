#include "platform/ui/Image.h"
#include "platform/ui/WayBack.h"
#include "profile/LeaderboardUI.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace profile {
namespace {

// The one in front has no button over it.
void Tabs(Node& bar, LeaderboardUI& board) {
  Node& row = Grow(TabRow(bar));
  for (auto [title, button] :
       {std::pair{"ماهانه", &board.monthlyTabBtn}, std::pair{"هفتگی", &board.weeklyTabBtn},
        std::pair{"روزانه", &board.dailyTabBtn}, std::pair{"اتحادها", &board.clanTabBtn}})
    *button = Tappable(*AddTab(row, title).cover);
}

// Where one of the three stands, and how large.
struct Step {
  float x, height, size;
  Rim rim;
};

Ref<LeaderboardTopRankUI> TopRank(Node& podium, const Step& step, const char* name) {
  Node& place = Column(podium, {.gap = 0, .along = Align::End, .name = name});
  place.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({step.x, step.height}).SetSize({300, 362});
  return place.Add<LeaderboardTopRankUI>([&](LeaderboardTopRankUI& top) {
    top.avatarImage = Portrait(place, "", step.size, step.rim);
    top.avatarFrame = *top.avatarImage->node.Parent();
    top.levelText = LevelShield(*top.avatarFrame, "", 66);
    top.emblem = Icon(place, {}, {step.size, step.size}, "Emblem");
    Space(place, 24);  // the shield reaches down here
    NameLabels name = PlayerName(place, 36, TextAlign::Center);
    top.nicknameText = name.plain;
    top.nicknameText_Outline = name.outline;
    top.nicknameText_Gold = name.gold;
    top.scoreText = Sum(place, kTrophy, "", 32, "CupBar");
    Tappable(Springy(place));
    top.profileButton = place.Add<ProfileButton>();
  });
}

// The winners of the period before, on their steps before the board's banner.
void Podium(Node& column, LeaderboardUI& board) {
  constexpr float kWidth = 1008, kSteps = 900;
  Node& room = FillAcross(Box(column, "Podium", {0, 640}));
  Node& place = Fitted(room, {kWidth + 72, 640}).SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, 0});
  board.monthlyBannerSprite = Picture::Load("Pictures/Leaderboard/BannerMonthly");
  board.weeklyBannerSprite = Picture::Load("Pictures/Leaderboard/BannerWeekly");
  board.dailyBannerSprite = Picture::Load("Pictures/Leaderboard/BannerDaily");
  board.tabBannerImage = Icon(place, board.monthlyBannerSprite, {kWidth, kWidth / 4}, "Banner");
  Pin(board.tabBannerImage->node, {0.5f, 1});
  board.podiumTitleText = Sized(Heading(place, "", "EftekharAfarinanTXT"), 52, TextWeight::Black);
  board.podiumTitleText->style.align = TextAlign::Right;
  Pin(board.podiumTitleText->node, {1, 1}, {80, 30}).SetSize({290, 192});
  board.infoButton = RoundButton(place, "Icons/Info", "InfoBTN", 76);
  Pin(board.infoButton->node, {0, 1}, {46, 10});

  Halo(place, {1, 0.82f, 0.4f, 0.28f}, 1000).node.SetPosition({0, -60});
  Node& steps =
      Icon(place, Picture::Load("Pictures/Leaderboard/Podium"), {kSteps, kSteps * 0.361f}, "Steps").node;
  steps.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, -100});
  board.rank2Holder = TopRank(place, {-kSteps * 0.337f, 120, 168, Rim::Ring}, "Rank2");
  board.rank3Holder = TopRank(place, {kSteps * 0.337f, 88, 168, Rim::Ring}, "Rank3");
  board.rank1Holder = TopRank(place, {0, 208, 230, Rim::Leaf}, "Rank1");
}

}  // namespace

LeaderboardRowUI& LeaderboardRowLayout(Node& list, bool clan) {
  Node& row = Row(list, {.gap = 18, .padding = {28, 12, 20, 12}, .size = {0, 124}, .name = "Row"});
  return row.Add<LeaderboardRowUI>([&](LeaderboardRowUI& view) {
    view.backgroundImage = row.Add<Surface>([&](Surface& surface) {
      surface.look = {.color = {1, 1, 1}, .radius = 34};
      surface.color = view.normalColor;
    });
    Node& pattern = Layer(row, "GoldenPattern");
    pattern.Add<Surface>([](Surface& surface) {
      surface.look = {
          .color = {0, 0, 0, 0}, .radius = 34, .border = 2, .borderColor = kGoldEdge.WithAlpha(0.4f)};
      surface.takesTouches = false;
    });
    view.GoldenPattern = pattern;

    Node& rank = Box(row, "Rank", {84, 100});
    view.rankText = Sized(Large(rank, "", "RankText"), 42, TextWeight::Black);
    view.rankText->node.Stretch();
    view.medal = Icon(rank, {}, {84, 84}, "Medal");
    if (clan)
      view.emblem = Icon(row, {}, {104, 104}, "Emblem");
    else
      view.avatarImage = Portrait(row, "", 100);
    Node& names = Grow(Column(row, {.gap = 0, .across = Align::Stretch, .name = "Names"}));
    NameLabels name = PlayerName(names, 38);
    view.nicknameText = name.plain;
    view.nicknameText_outline = name.outline;
    view.nicknameText_Gold = name.gold;
    if (!clan) view.levelText = Level(Row(names, {.gap = 8, .name = "Facts"}));
    view.deltaText = Sized(Note(row, "", "Delta"), 32, TextWeight::Bold);
    view.deltaText->node.Add<LayoutItem>().width = 80;
    view.scoreText = Sum(row, kTrophy, "", 40, "Score");
    view.scoreText->node.Parent()->Add<LayoutItem>().width = 200;
    Grow(view.scoreText->node);  // shrinks rather than standing out
    view.scoreText->minSize = 24;
    view.scoreText->style.align = TextAlign::Right;
    view.scoreText->style.wrap = false;
    for (Ref<Label> label : {view.rankText, view.deltaText}) label->style.persianDigits = true;
    Tappable(Springy(row));
    view.profileButton = row.Add<ProfileButton>();
  });
}

namespace {

// The present board, and how long it still runs.
void List(Node& column, LeaderboardUI& board) {
  Node& list = Grow(Column(column, {.gap = 10, .across = Align::Stretch, .name = "Board"}));
  FillAcross(list);
  Lit(list, {Rgb(0x1F2E49), Rgb(0x111A2B)}, 56).shadow = 50;
  list.Get<LinearGroup>()->padding = {24, 60, 24, 22};
  Node& time = Row(list, {.gap = 16, .along = Align::Center, .name = "Time"});
  Note(time, "تا پایان رقابت");
  board.timerText = Chip(time, "Icons/Clock", "", 34, "Timer");
  board.timerText->style.persianDigits = false;  // "11d 09:41:07"
  RecycledList& rows = LongList(list, 12, "Rows");
  rows.margin = 8;
  rows.ahead = 4;  // their portraits are drawn before anybody sees them
  board.rows = rows;
  board.row = [](Node& parent) -> LeaderboardRowUI& { return LeaderboardRowLayout(parent, false); };
  board.clanRow = [](Node& parent) -> LeaderboardRowUI& { return LeaderboardRowLayout(parent, true); };
  board.waiting = Spinner(rows.node).node;
  Node& empty = Layer(rows.node, "NoRows");
  board.emptyMessage = empty;
  board.nobody = EmptyPage(empty, kTrophy, "هنوز کسی در این جدول نیست").node;
  LostPage lost = AddLostPage(empty, "جدول نرسید");
  board.lostState = lost.node;
  board.retryButton = lost.retry;
}

void Info(Node& panel, LeaderboardUI& board) {
  Node& info = MakePopup(panel, "Info", {.title = "دربارهٔ این جدول", .crown = "Icons/Info"});
  board.infoText = PopupText(info, "", "InfoText");
  board.closeInfoButtons = {LeadsBack(ActionButton(info, "باشه", "CloseInfo")), Tappable(info)};
  // A tap beside it closes it too.
  Node& everywhere = Pin(Box(info, "TapToClose", {10'000, 10'000}), {0.5f, 0.5f});
  everywhere.Add<TouchSurface>();
  everywhere.SetSiblingIndex(0);
  board.infoPopup = info;
}

}  // namespace

LeaderboardUI& LeaderboardLayout(Node& screen) {
  Node& column = MakeFullPanel(screen, "LeaderboardPanel", {.gap = 20, .padding = {0, 0, 0, 8}});
  column.Stretch(0, -60, 0, 0);  // the list goes on below the screen
  return screen.Add<LeaderboardUI>([&](LeaderboardUI& board) {
    board.panel = *column.Parent();
    Node& bar = FillAcross(Row(column, {.gap = 20, .padding = Insets::Sides(36, 0), .name = "Bar"}));
    board.closeButton = LeadsBack(SignButton(bar, Sign::Kind::Back, "Close"));
    Tabs(bar, board);
    Podium(column, board);
    List(column, board);
    Info(*board.panel, board);
  });
}

}  // namespace profile
