#include "profile/FreeCompetitionPanel.h"
#include "profile/LeaderboardUI.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"
#include "ui_kit/TabBar.h"

namespace profile {
namespace {

constexpr float kHeight = 1370;

// What the first of the month win.
void Prize(Node& row, const char* medal, const char* ranks, const char* cash) {
  Node& card = Column(row, {.gap = 6, .padding = {10, 18, 10, 18}, .name = "Prize"});
  Lit(card, Tones::kDeep, 36).shadow = 0;
  Icon(card, Picture::Load(medal), {116, 116});
  Sized(Note(card, ranks), 30).style.persianDigits = true;
  Sum(card, kCash, cash, 40).style.persianDigits = true;
}

}  // namespace

FreeCompetitionPanel& FreeCompetitionLayout(Node& screen) {
  return screen.Add<FreeCompetitionPanel>([&](FreeCompetitionPanel& competition) {
    Node& dim = screen.AddChild("FreeCompetitionDim").Stretch();
    dim.Add<Surface>([](Surface& veil) { veil.look = {.color = Theme::kVeil}; });
    competition.closeButtons.push_back(Tappable(dim));
    competition.dimBackground = dim;

    Node& sheet = Column(screen, {.gap = 28, .padding = {48, 56, 48, 30}, .name = "FreeCompetition"});
    AtBottom(sheet, 0, kHeight);
    Sheet(sheet, Tones::kNight);
    competition.sheet = sheet;
    Node& stage = Box(sheet, "Stage", {900, 330});
    Halo(stage, Rgb(0xFFD36A, 0.45f), 760);
    Icon(stage, Picture::Load("Pictures/Leaderboard/Cup"), {330, 330});
    Gild(Title(sheet, "رقابت رایگان"));
    PopupText(
        sheet,
        "شرکت در این رقابت رایگان است: سر هر میز آنلاینی که ببرید، کاپ‌هایش به حساب این ماه می‌رود. "
        "ده نفر اول ماه اسکناس می‌برند.");
    Node& prizes = Grid(sheet, {.columns = 4, .cell = {0, 276}, .gap = 18, .name = "Prizes"});
    FillAcross(prizes);
    Prize(prizes, "Pictures/Leaderboard/First", "نفر اول", "900");
    Prize(prizes, "Pictures/Leaderboard/Second", "نفر دوم", "500");
    Prize(prizes, "Pictures/Leaderboard/Third", "نفر سوم", "300");
    Prize(prizes, "Pictures/Rewards/Trophy", "۴ تا ۱۰", "100");
    Button& play = PriceButton(sheet, "بازی می‌کنم", nullptr, "PlayCompetition", {.height = 132});
    Button& board = ActionButton(sheet, "جدول این ماه", "CompetitionBoard", Tones::kSlate);
    for (Button* button : {&play, &board}) competition.closeButtons.push_back(*button);
    play.onTap.Add([] {
      if (TabBar::Current) TabBar::Current->OpenTables();
    });
    board.onTap.Add([] {
      if (LeaderboardUI::Instance) LeaderboardUI::Instance->OpenPanel();
    });
    competition.closeButtons.push_back(CloseButton(sheet));
    sheet.SetActive(false);
    dim.SetActive(false);
  });
}

}  // namespace profile
