// The six lessons. Every scripted card follows suit, and whoever wins a trick leads the next, so that the
// only allowed moves always lead to the end.
#include "shell/tutorials/TutorialScript.h"

namespace shell {

CardList CardsOf(std::string_view text) {
  CardList cards;
  for (size_t at = 0; at < text.size();) {
    size_t end = std::min(text.find(' ', at), text.size());
    std::string_view word = text.substr(at, end - at);
    at = end + 1;
    if (word.size() < 2) continue;
    constexpr std::string_view kSuits = "CDHS", kCourt = "JQKA";
    size_t suit = kSuits.find(word.back()), court = kCourt.find(word[0]);
    int rank = court != kCourt.npos ? static_cast<int>(court) + 11 : word[0] == '1' ? 10 : word[0] - '0';
    cards.push_back(Card(static_cast<Suit>(suit == kSuits.npos ? 0 : suit), static_cast<Rank>(rank)));
  }
  return cards;
}

namespace TutorialScripts {
namespace {

constexpr char kPlayOn[] =
    "\nحالا بقیه‌ی راند را خودت بازی کن! کارت‌هایی که نمی‌توانی بازی کنی کم‌رنگ هستند.";
enum { kClubs, kDiamonds, kHearts, kSpades };

TutorialScript Named(const char* mode, std::array<const char*, 4> hands) {
  TutorialScript script;
  script.modeName = mode;
  for (size_t seat = 0; seat < 4; ++seat) script.hands[seat] = CardsOf(hands[seat]);
  return script;
}

TutorialScript Tarneeb() {
  TutorialScript s = Named(
      "Tarneeb", {"AS KS QS JS 10S KH QH 3C 2C AD KD QD JD", "3S 4S AH 3H 5H QC JC 10C 9C 6D 5D 4D 3D",
                  "9S 8S 7S 6S 2H JH 10H AC KC 10D 9D 8D 7D", "5S 2S 4H 6H 7H 8H 9H 4C 5C 6C 7C 8C 2D"});
  s.intro = {
      "به آموزش ترنیب خوش آمدی! تو پایین میز هستی و یارت روبه‌رویت نشسته است.",
      "در ترنیب اول همه‌ی ۱۳ کارت پخش می‌شود و بعد حاکم با مزایده انتخاب می‌شود.",
      "هر کس عددی بین ۷ تا ۱۳ می‌گوید؛ یعنی قول می‌دهد تیمش حداقل همین تعداد دست را ببرد. "
      "کسی که پاس بدهد تا آخر مزایده بیرون می‌ماند."};
  s.bids = {{1, 7}, {2, 0}, {3, 8}, {0, 9}, {1, 0}, {3, 0}};
  s.bidHint = "حریف ۸ گفت. تو ۹ بگو تا حاکم شوی!";
  s.afterBidding =
      "تو با ۹ برنده‌ی مزایده شدی. حالا تیمت باید حداقل ۹ دست از ۱۳ دست را ببرد.";
  s.trump = kSpades;
  s.trumpHint =
      "برنده‌ی مزایده حکم را انتخاب می‌کند. پیک را حکم کن؛ بیشتر پیک‌ها دست توست.";
  s.tricks = {
      {.cards = CardsOf("AS 3S 7S 5S"),
       .before =
           "بازی کارت‌ها مثل حکم است: باید از خال زمین پیروی کنی. حاکم اول بازی می‌کند.",
       .hint = "آس پیک را بازی کن؛ آس حکم را هیچ کارتی نمی‌برد."},
      {.cards = CardsOf("KH AH 2H 4H"),
       .hint = "شاه دل را بازی کن.",
       .after = "حریف با آس دل برد. اشکالی ندارد؛ هنوز وقت داری."},
      {.cards = CardsOf("3C QC AC 4C"),
       .hint = "حریف گشنیز آمده و باید از خال زمین پیروی کنی. ۳ گشنیز را بینداز؛ یارت با آس برد."}};
  s.freePlayText =
      std::string(
          "اگر تیمت به ۹ دست برسد، به تعداد دست‌هایش امتیاز می‌گیرد؛ وگرنه ۹ امتیاز منفی می‌شود.") +
      kPlayOn;
  s.winText = "آفرین! ترنیب را یاد گرفتی.\nمزایده بده، حکم را انتخاب کن و به قولت برس!";
  return s;
}

TutorialScript Shelem() {
  TutorialScript s =
      Named("Shelem", {"AS KS QS JS 10S AH KH AD KD AC KC 2H", "5S 4S JH 9H 8H 5H 8D 7D 6D 9C 8C 7C",
                       "9S 8S 7S 6S 10H QH QD JD 9D 10C QC JC", "3S 2S 7H 6H 4H 5D 3D 2D 6C 4C 3C 2C"});
  s.kitty = CardsOf("10D 5C 3H 4D");
  s.intro = {
      "به آموزش شلم خوش آمدی! در شلم هدف جمع کردن امتیاز است، نه فقط بردن دست.",
      "امتیازها: هر آس و هر ۱۰، ده امتیاز؛ هر ۵، پنج امتیاز؛ و هر دستی که ببری پنج امتیاز. "
      "جمع امتیاز یک راند ۱۶۵ است.",
      "به هر بازیکن ۱۲ کارت می‌رسد و ۴ کارت وسط می‌ماند. بعد مزایده از ۱۰۰ تا ۱۶۵ با گام ۵ شروع می‌شود."};
  s.bids = {{1, 100}, {2, 0}, {3, 105}, {0, 120}, {1, 0}, {3, 0}};
  s.bidHint =
      "حریف ۱۰۵ گفت. تو ۱۲۰ بگو؛ یعنی قول می‌دهی تیمت حداقل ۱۲۰ امتیاز جمع کند.";
  s.afterBidding =
      "تو برنده‌ی مزایده شدی! ۴ کارت وسط میز به دستت اضافه می‌شود.";
  s.discards = CardsOf("10D 5C 2H 3H");
  s.discardHint =
      "۴ کارت را کنار بگذار: ۱۰ خشت، ۵ گشنیز، ۲ دل و ۳ دل. امتیاز کارت‌های کنار گذاشته مال تیم توست، "
      "پس ۱۰ و ۵ را این‌جا امن کن.";
  s.afterDiscard =
      "کارت‌های کنار گذاشته ۱۵ امتیاز دارند و به اندازه‌ی یک دست هم ۵ امتیاز حساب می‌شوند: ۲۰ امتیاز برای "
      "تیم تو.";
  s.trump = kSpades;
  s.trumpHint = "پیک را حکم کن.";
  s.tricks = {{.cards = CardsOf("AS 5S 9S 2S"),
               .hint = "آس پیک را بازی کن.",
               .after = "این دست ۵ امتیاز دست، ۱۰ امتیاز آس و ۵ امتیاز پنج داشت: ۲۰ امتیاز!"},
              {.cards = CardsOf("AH JH 10H 4H"),
               .hint = "آس دل را بازی کن.",
               .after = "یارت ۱۰ دل را زیر آس تو انداخت تا امتیازش مال تیم شود: ۲۵ امتیاز!"}};
  s.freePlayText =
      std::string(
          "اگر تیمت به ۱۲۰ برسد همه‌ی امتیازش را می‌گیرد؛ وگرنه ۱۲۰ امتیاز منفی می‌شود.") +
      kPlayOn;
  s.winText = "آفرین! شلم را یاد گرفتی.\nامتیاز جمع کن، کارت وسط را بردار و درست کنار بگذار!";
  return s;
}

TutorialScript Coup() {
  TutorialScript s =
      Named("Coup", {"AH KH QH JH AS KS QS JC QC AD 9D 8D 7D", "3H 7H 4D 5D 6D 10D 7C 9C 3C 7S 6S 5S 4S",
                     "6H 2H 10H 9H 8H AC KC 2C 10C JS 10S 9S 8S", "4H 5H KD QD JD 3D 2D 8C 6C 5C 4C 3S 2S"});
  s.intro = {
      "به آموزش کودتا خوش آمدی! کودتا همان حکم است، با این فرق که حکم وسط بازی می‌تواند عوض شود.",
      "تو حاکم هستی و اول ۵ کارت می‌گیری تا حکم را انتخاب کنی."};
  s.trump = kHearts;
  s.trumpHint = "دل را حکم کن.";
  s.tricks = {
      {.cards = CardsOf("AH 3H 6H 4H"), .hint = "آس دل را بازی کن."},
      {.cards = CardsOf("9D 4D 2H KD"),
       .before = "حالا قانون اول کودتا را ببین.",
       .hint = "۹ خشت را بازی کن.",
       .after =
           "یارت خشت نداشت و با حکم (دل) برید. قانون بریدن: خالی که زمین آمده بود، یعنی خشت، حکم جدید شد!"},
      {.cards = CardsOf("JC 7C 2C 8C"),
       .hint =
           "سرباز گشنیز را بازی کن. اگر دست با سرباز برده شود، خال سرباز حکم می‌شود!",
       .after =
           "دست را با سرباز بردی، پس گشنیز حکم جدید شد! اگر بریدن و سرباز در یک دست باشند، سرباز مهم‌تر است."}};
  s.freePlayText = std::string(
                       "همیشه حکم فعلی را نگاه کن و قبل از بریدن فکر کن؛ شاید حکم را به نفع حریف عوض کنی! "
                       "اولین تیمی که ۷ دست ببرد برنده است.") +
                   kPlayOn;
  s.winText = "آفرین! کودتا را یاد گرفتی.\nبا بریدن یا سرباز، حکم را به نفع تیمت عوض کن!";
  return s;
}

TutorialScript Upside() {
  TutorialScript s =
      Named("Upside", {"KH AH 8H QD 5D 3D 10C 2C 6C 2S 4S 6S 8S", "3H 5H QH 2D KD JD 10D 5C AC QC 9S 10S JS",
                       "9H 7H 4H 8D AD 6D KC 4C 9C 7C 3S 5S 7S", "2H 6H 10H JH 4D 9D 7D 3C JC 8C QS KS AS"});
  s.intro = {
      "به دنیای وارونه خوش آمدی! این مود سه قانون ویژه دارد: حاکم کور، انقلاب و شعله.",
      "حاکم کور: حاکم باید بدون دیدن کارت‌هایش حکم را انتخاب کند. تو حاکم هستی!"};
  s.trump = kSpades;
  s.trumpHint =
      "کارت‌هایت پشت‌ورو است! بدون دیدن آن‌ها پیک را حکم کن.";
  s.afterTrump =
      "انقلاب: ترتیب کارت‌ها برعکس است! ۲ قوی‌ترین و آس ضعیف‌ترین کارت است، حتی در حکم.";
  s.flameCards = CardsOf("AH AD");
  s.flameText =
      "شعله: وقتی تیمی ۳ دست عقب بیفتد، یک بار در هر راند به هر بازیکنش یک کارت شعله‌ور می‌رسد که "
      "قوی‌ترین کارت خالش می‌شود! آس دل تو و آس خشت یارت شعله‌ور شدند.";
  s.tricks = {
      {.cards = CardsOf("KH 3H 9H 2H"),
       .hint = "شاه دل را بازی کن و ببین چه می‌شود.",
       .after = "در دنیای وارونه شاه ضعیف است؛ حریف با ۲ دل برد!"},
      {.cards = CardsOf("QD 2D 8D 4D"),
       .hint = "بی‌بی خشت را بینداز.",
       .after = "باز هم کارت کوچک‌تر برد."},
      {.cards = CardsOf("10C 5C KC 3C"), .hint = "۱۰ گشنیز را بینداز.", .after = "حریف ۳ دست جلو افتاد."},
      {.cards = CardsOf("AH 5H 7H 6H"),
       .hint = "آس دل شعله‌ور را بازی کن؛ حالا قوی‌ترین دل است!"}};
  s.freePlayText =
      std::string(
          "حالا جبران کن! یادت باشد کارت کوچک‌تر قوی‌تر است و پیک‌های کوچک دست تیم توست. "
          "اولین تیمی که ۷ دست ببرد برنده است.") +
      kPlayOn;
  s.winText =
      "آفرین! دنیای وارونه را یاد گرفتی.\nکارت کوچک قوی است و شعله وقتی عقب هستی نجاتت می‌دهد!";
  return s;
}

TutorialScript Treasure() {
  TutorialScript s = Named(
      "Treasure", {"AD JD 9D QH 2C 10C 6C AS KS QS JS 10S 9S", "KD 2D 4D 3H 4H 6H 5C 4C 8C 5S 4S 3S 2S",
                   "3D 10D 8D 6D 5H AH 9H 3C JC KC 8S 7S 6S", "5D 7D QD KH JH 10H 8H 7H 2H AC 7C 9C QC"});
  s.stars = CardsOf("KD 10C");
  s.bomb = CardsOf("QH")[0];
  s.goldenTrick = 4;
  s.intro = {
      "به گنج و بمب خوش آمدی! این‌جا راند با امتیاز تمام می‌شود: اولین تیمی که ۷ امتیاز جمع کند راند را "
      "می‌برد.",
      "اول هر راند اعلام می‌شود:\n• هر دست ۱ امتیاز\n• هر کارت ستاره \u2066+۱\u2069\n"
      "• کارت بمب \u2066−۲\u2069\n• دست طلایی \u2066+۲\u2069",
      "در این راند ستاره‌ها شاه خشت و ۱۰ گشنیز هستند، بمب بی‌بی دل است و دست چهارم طلایی است."};
  s.trump = kDiamonds;
  s.trumpHint = "تو حاکم هستی. خشت را حکم کن.";
  s.tricks = {
      {.cards = CardsOf("AD KD 3D 5D"),
       .hint = "آس خشت را بازی کن.",
       .after = "حریف ستاره را زیر آس تو انداخت! ۱ امتیاز دست + ۱ امتیاز ستاره = ۲ امتیاز."},
      {.cards = CardsOf("2C 5C 3C AC"), .hint = "۲ گشنیز را بینداز."},
      {.cards = CardsOf("QH 3H 5H KH"),
       .hint =
           "تنها دلت بمب است. بمب را در دستی بینداز که حریف می‌برد!",
       .after = "بمب در دست حریف افتاد: \u2066۱ − ۲ = −۱\u2069. امتیاز این دست برای حریف منفی شد!"},
      {.cards = CardsOf("10C 4C JC 7C"),
       .hint =
           "این دست طلایی است. ۱۰ گشنیز (ستاره) را بینداز؛ یارت با سرباز می‌برد.",
       .after = "دست طلایی با ستاره: ۱ + ۱ + ۲ = ۴ امتیاز برای تیم تو!"},
      {.cards = CardsOf("JD 2D 10D 7D"), .hint = "سرباز خشت را بازی کن تا به ۷ امتیاز برسی."}};
  s.freePlayText = std::string("اولین تیمی که به ۷ امتیاز برسد برنده است.") + kPlayOn;
  s.winText =
      "آفرین! گنج و بمب را یاد گرفتی.\nستاره‌ها را جمع کن و بمب را به حریف بده!";
  return s;
}

TutorialScript Thunder() {
  TutorialScript s = Named("Thunder", {"AH 9H KH QH KS QS JS 10C AD KD", "6H 8H AS 10S 9C 7C 5D 6D 7D 9D",
                                       "10H JH 5S 6S AC KC QC QD JD 10D", "7H 5H 8S 9S 7S 6C 8C 5C JC 8D"});
  s.intro = {
      "به رعد و برق خوش آمدی! یک حکم سریع که راند با امتیاز تمام می‌شود.",
      "سرعت: در بازی واقعی برای هر کارت فقط ۶ ثانیه وقت داری! هر دست ۱ امتیاز دارد و اگر یک ۱۰ در آن "
      "باشد ۱ امتیاز اضافه.",
      "ده‌کارتی: کارت‌های ۲، ۳ و ۴ حذف شده‌اند. هر بازیکن ۱۰ کارت دارد و اولین تیمی که ۶ امتیاز بگیرد "
      "راند را می‌برد.",
      "در این آموزش وقتت تمام نمی‌شود؛ با خیال راحت یاد بگیر."};
  s.trump = kHearts;
  s.trumpHint = "تو حاکم هستی. دل را حکم کن.";
  s.tricks = {{.cards = CardsOf("AH 6H 10H 7H"),
               .hint = "آس دل را بازی کن.",
               .after = "یارت ۱۰ دل را زیر آس تو انداخت: ۱ + ۱ = ۲ امتیاز!"},
              {.cards = CardsOf("KS AS 5S 8S"), .hint = "شاه پیک را بازی کن."},
              {.cards = CardsOf("10C 9C AC 6C"),
               .hint = "یارت با آس گشنیز برد. ۱۰ گشنیز را زیرش بینداز تا امتیاز بیشتری بگیرید!"},
              {.cards = CardsOf("AD 5D QD 8D"), .hint = "آس خشت را بازی کن."},
              {.cards = CardsOf("9H 8H JH 5H"), .hint = "۹ دل را بازی کن تا به ۶ امتیاز برسید."}};
  s.freePlayText = std::string("اولین تیمی که ۶ امتیاز بگیرد برنده است.") + kPlayOn;
  s.winText = "آفرین! رعد و برق را یاد گرفتی.\nسریع بازی کن و ۱۰ها را در دست تیمت بینداز!";
  return s;
}

}  // namespace

const TutorialScript* Get(std::string_view modeName) {
  static const TutorialScript kScripts[] = {Tarneeb(), Shelem(), Coup(), Upside(), Treasure(), Thunder()};
  auto found = std::find_if(std::begin(kScripts), std::end(kScripts),
                            [&](auto& script) { return script.modeName == modeName; });
  return found == std::end(kScripts) ? nullptr : found;
}

}  // namespace TutorialScripts

}  // namespace shell
