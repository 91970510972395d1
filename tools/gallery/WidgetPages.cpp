// Every widget, text style and kind of picture.
#include "platform/text/Utf.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Theme.h"
#include "tools/gallery/Page.h"
#include "ui_kit/RecyclerView.h"

using namespace platform;

namespace {

Node& Sheet(Node& parent, std::string_view heading) {
  Node& sheet = Screen(parent, "Sheet");
  sheet.Add<LinearGroup>([](LinearGroup& column) {
    column.vertical = true;
    column.gap = 32;
    column.padding = Insets::Sides(48, 56);
    column.along = Align::Start;
    column.across = Align::Stretch;
  });
  Title(sheet, heading);
  return sheet;
}

// A heading at the right, and what belongs to it below.
Node& Part(Node& parent, std::string_view heading, float gap = 24) {
  Node& part = Panel(parent, {.gap = gap, .padding = Insets::Sides(40, 32), .across = Align::Stretch});
  Label& label = Note(part, heading);
  label.style.align = TextAlign::Start;
  return part;
}

void Controls(Node& screen) {
  Node& sheet = Sheet(screen, "ابزارها");
  Node& buttons = Part(sheet, "دکمه‌ها");
  Node& first = Row(buttons, {.along = Align::Spread});
  MainButton(first, "شروع بازی").node.SetSize({372, 124});
  QuietButton(first, "خرید ۵۰۰ سکه").node.SetSize({372, 124});
  Node& second = Row(buttons, {.along = Align::Spread});
  QuietButton(second, "انصراف").node.SetSize({240, 112});
  DangerButton(second, "حذف").node.SetSize({240, 112});
  Button& off = QuietButton(second, "غیرفعال");
  off.node.SetSize({240, 112});
  off.SetInteractable(false);
  Node& round = Grid(buttons, {.columns = 5, .cell = {96, 96}, .gap = 60});
  for (int kind = 0; kind < 10; ++kind) SignButton(round, static_cast<Sign::Kind>(kind));

  Node& choices = Part(sheet, "انتخاب‌ها");
  Node& tabs = Row(choices, {.gap = 0, .along = Align::Stretch});
  Plate(tabs, Theme::kBackground, 48);
  ToggleGroup& group = tabs.Add<ToggleGroup>();
  Choice(tabs, "روزانه", group).SetOn(true);
  Choice(tabs, "هفتگی", group);
  Choice(tabs, "ماهانه", group);
  Node& music = Row(choices);
  Grow(Body(music, "موسیقی").node);
  OnOff(music).SetOn(true);
  Node& sounds = Row(choices);
  Grow(Body(sounds, "صداها").node);
  OnOff(sounds);
}

void Writing(Node& screen) {
  Node& sheet = Sheet(screen, "نوشتن و نوارها");
  Node& fields = Part(sheet, "یک سطر");
  Field(fields, "نام کاربری");
  Field(fields, "", "Long")
      .SetText(
          "متنی که از جای خود بلندتر است و تا جایی که نوشته می‌شود پیش می‌رود");
  Field(fields, "", "Latin").SetText("player_one@example.com");
  Field(fields, "", "Off").SetText("غیرفعال");
  Node& letters = Part(sheet, "چند سطر");
  TextField& letter = Field(letters, "پیام", "Message");
  letter.node.SetSize({620, 300});
  letter.SetMultiLine(true);
  letter.submitsOnEnter = false;

  Node& bars = Part(sheet, "نوارها", 12);
  Progress(bars).SetValue(0.35f);
  Progress(bars, Theme::kGold).SetValue(0.8f);
}

void Texts(Node& screen) {
  Node& sheet = Sheet(screen, "نوشته‌ها");
  Node& sizes = Part(sheet, "اندازه‌ها", 8);
  Heading(sizes, "عنوان هر بخش");
  Large(sizes, "نوشتهٔ بزرگ برای نکته‌های مهم");
  Body(
      sizes,
      "متن معمولی که راحت خوانده می‌شود و در سطر بعد ادامه پیدا می‌کند، بی آن‌که حرفی جدا بیفتد.");
  Note(sizes, "یادداشت کوچک و کم‌رنگ");
  Heading(sizes, "طلایی و درخشان")
      .SetGradient(Label::Gradient{Theme::kGold, Theme::kGold, {1, 0.95f, 0.75f}, {1, 0.95f, 0.75f}});

  Node& mixed = Part(sheet, "فارسی، لاتین و رقم", 8);
  Body(mixed, "بازیکن " + IsolateName("Sara_92") + " با ۱۲٬۵۰۰ سکه به میز VIP پیوست.");
  Body(mixed, "ورود با شمارهٔ " + IsolateLeftToRight("+98 912 345 6789") + " انجام شد.");
  Body(mixed, "زمان باقی‌مانده: " + IsolateLeftToRight("۰۲:۴۵:۰۹") + " (" +
                  IsolateLeftToRight("-15%") + ")");
  Body(
      mixed,
      "آفرین 👏🏽 خانواده 👨‍👩‍👧‍👦 و ایران 🇮🇷 در یک سطر ❤️");
  Body(mixed, "English text starts on the left, 123 too.");

  Node& marked = Part(sheet, "نشانه‌گذاری", 8);
  Label& rich = Body(
      marked,
      "<b>پررنگ</b>، <i>کج</i>، <u>زیرخط‌دار</u>، <color=#D9AD40>طلایی</color> و <size=54>بزرگ</size>");
  rich.style.markup = true;
  Body(marked, "همان بدون اجازه: <b>پررنگ</b>");

  Node& room = Part(sheet, "جای کم", 8);
  auto boxed = [&](std::string_view text, auto change) {
    Label& label = Body(room, text);
    label.node.Get<LayoutItem>()->height = 64;
    change(label);
  };
  boxed(
      "این نوشته آن‌قدر بلند است که در یک سطر جا نمی‌شود و با سه‌نقطه تمام می‌شود",
      [](Label& label) {
        label.style.maxLines = 1;
        label.node.name = "Name";
      });
  boxed(
      "این نوشته آن‌قدر کوچک می‌شود که همه‌اش در همین یک سطر جا بگیرد و خوانده شود",
      [](Label& label) {
        label.minSize = 20;
        label.style.maxLines = 1;
      });
}

// A small picture made in code: a soft ball.
Picture Ball(uint32_t red, uint32_t green, uint32_t blue) {
  constexpr int kSize = 128;
  std::vector<uint32_t> pixels(kSize * kSize);
  for (int y = 0; y < kSize; ++y)
    for (int x = 0; x < kSize; ++x) {
      float dx = static_cast<float>(x) - 63.5f, dy = static_cast<float>(y) - 63.5f;
      float cover = std::clamp(62 - std::hypot(dx, dy), 0.f, 1.f);
      float light = std::clamp(1.15f - std::hypot(dx + 20, dy + 24) / 110, 0.f, 1.f) * cover;
      auto part = [&](uint32_t value) { return static_cast<uint32_t>(static_cast<float>(value) * light); };
      pixels[static_cast<size_t>(y * kSize + x)] =
          static_cast<uint32_t>(cover * 255) << 24 | part(red) << 16 | part(green) << 8 | part(blue);
    }
  return Picture::FromPixels(kSize, kSize, std::move(pixels));
}

void Pictures(Node& screen) {
  Node& sheet = Sheet(screen, "تصویرها");
  Picture gold = Ball(240, 190, 70), teal = Ball(60, 190, 205);

  Node& plain = Row(Part(sheet, "ساده، رنگی، با لبه، کشیده، تکه‌ای"),
                    {.along = Align::Spread});
  Icon(plain, gold, {128, 128});
  Icon(plain, gold, {128, 128}).color = {0.6f, 0.9f, 1, 1};
  Icon(plain, gold, {128, 128}).SetOutline(Image::Outline{{0.1f, 0.3f, 0.9f}, {6, 6}});
  Icon(plain, gold, {200, 120}).keepAspect = false;
  auto& part = Box(plain, "Part", {128, 128}).Add<RawImage>();
  part.SetPicture(teal);
  part.SetPart({0, 0, 2, 2});

  Node& filled = Row(Part(sheet, "پرشدن و برش نه‌تکه"), {.along = Align::Spread});
  for (float amount : {0.25f, 0.6f, 0.9f}) {
    Image& image = Icon(filled, teal, {128, 128});
    image.fill = Image::Fill::Radial;
    image.SetFillAmount(amount);
  }
  Image& across = Icon(filled, teal, {128, 128});
  across.fill = Image::Fill::Horizontal;
  across.SetFillAmount(0.5f);
  Icon(filled, gold, {200, 120}).slice = 56;

  Node& surfaces = Row(Part(sheet, "سطح‌ها"), {.along = Align::Spread});
  auto surface = [&](ShapeLook look, float shadow) {
    auto& shape = Box(surfaces, "Surface", {172, 150}).Add<Surface>();
    shape.look = look;
    shape.shadow = shadow;
  };
  surface({.color = Theme::kAccent, .radius = 40}, 0);
  surface({.color = Theme::kGold, .lower = {0.55f, 0.4f, 0.1f}, .radius = 40}, 30);
  surface({.color = Theme::kSurfaceHigh, .radius = 75, .border = 6, .borderColor = Theme::kAccentBright}, 0);
  surface({.color = Theme::kAccentBright, .radius = 40, .softness = 30}, 0);

  Node& turned = Row(Part(sheet, "چرخش، محو و پوشش"), {.along = Align::Spread});
  auto tile = [&]() -> Node& {
    Node& node = Box(turned, "Tile", {150, 200});
    Plate(node, {0.93f, 0.94f, 0.96f}, 20);
    Icon(node, gold, {100, 100});
    return node;
  };
  tile().SetTurn(-14);
  tile().SetTurnY(50);
  tile().Add<FadeGroup>().SetAlpha(0.4f);
  Node& masked = tile();
  masked.Add<Mask>();
  masked.FindChild("Icon")->SetPosition({60, 80}).SetScale(1.4f);
}

void PopupPage(Node& screen) {
  Node& behind = Sheet(screen, "منو");
  MainButton(Part(behind, "پشت پنجره"), "بازی");
  Node& panel = Popup(screen, "Reward", {900, 1240});
  Title(panel, "پاداش روزانه");
  Note(panel, "هر روز سر بزن و پاداش بزرگ‌تری بگیر");
  Node& days = Grid(panel, {.columns = 4, .cell = {180, 220}, .gap = 16});
  for (int day = 1; day <= 7; ++day) {
    Node& slot = Column(days, {.gap = 8, .along = Align::Center, .size = {180, 220}});
    Plate(slot, day == 3 ? Theme::kAccent : Theme::kSurfaceHigh, 28);
    Icon(slot, Ball(240, 190, 70), {84, 84});
    Large(slot, PersianDigits(std::to_string(day * 100)));
    if (day == 3) Badge(slot, "!");
  }
  MainButton(panel, "دریافت", "ClaimButton");
  CloseButton(panel);
  panel.SetActive(true);
}

void ListPage(Node& screen) {
  Node& sheet = Sheet(screen, "گفت‌وگو");
  ScrollView& list = ScrollList(sheet, {.gap = 20, .padding = Insets::Sides(0, 8), .across = Align::Start});
  const std::pair<const char*, bool> kMessages[] = {
      {"سلام! امشب بازی می‌کنی؟", false},
      {"آره، ساعت ۹ سر میز VIP", true},
      {"عالیه 👍 علی و مریم هم می‌آیند. قبلش یک دست دونفره بزنیم تا دستمان گرم شود؟",
       false},
      {"باشه", true},
      {"👏🏽👏🏽", true},
      {"پس تا ساعت ۹.\nدیر نکنی!", false},
  };
  for (auto [text, own] : kMessages) {
    Node& bubble =
        Column(*list.content, {.padding = Insets::Sides(36, 22), .across = Align::Stretch, .name = "Bubble"});
    Plate(bubble, own ? Theme::kAccent : Theme::kSurfaceHigh, 36);
    auto& item = bubble.GetOrAdd<LayoutItem>();
    item.maxWidth = 740;
    item.across = own ? Align::Start : Align::End;
    Body(bubble, text);
  }
  Node& composer = Row(sheet);
  Grow(Field(composer, "پیام", "Message").node);
  SignButton(composer, Sign::Kind::Up, "SendButton");
}

class Numbers : public ui_kit::RecyclerView<ui_kit::ViewHolder> {
  int GetItemCount() override { return 500; }
  Node& OnCreateViewHolder(Node& parent) override {
    Node& tile = Box(parent, "Tile", {180, 180});
    Plate(tile, Theme::kSurfaceHigh);
    Large(tile, "", "Number").node.Stretch();
    return tile;
  }
  void OnBindViewHolder(ui_kit::ViewHolder& holder, int i) override {
    holder.itemView->NeedChild("Number").Get<Label>()->SetText(PersianDigits(std::to_string(i + 1)));
  }
};

void LongLists(Node& screen) {
  Node& sheet = Sheet(screen, "فهرست‌های بلند");
  using Orientation = Numbers::Orientation;
  for (auto [heading, orientation, isReverse, size] :
       {std::tuple{"از راست به چپ", Orientation::HORIZONTAL, true, Vec2{900, 180}},
        {"از چپ به راست", Orientation::HORIZONTAL, false, Vec2{900, 180}},
        {"از پایین به بالا", Orientation::VERTICAL, true, Vec2{180, 600}}})
    Box(Part(sheet, heading), "Numbers", size).Add<Numbers>([&](Numbers& list) {
      list.orientation = orientation;
      list.IsReverse = isReverse;
      list.Spacing = {16, 16};
    });
}

const AddPages kPages{
    {"Controls", Controls},
    {"Writing", Writing,
     [] {
       Headless::Find("Off")->Get<TextField>()->SetInteractable(false);
       Headless::Tap("Long");
       Headless::Press(Key::End);
       Headless::Tap("Message");
       Headless::Type("سلام به همه 👋\nامشب ساعت ۹ VIP باز است");
       for (int i = 0; i < 6; ++i) Headless::Press(Key::Right, true);
     },
     0.1},
    {"Texts", Texts},
    {"Pictures", Pictures},
    {"Popup", PopupPage},
    {"List", ListPage},
    {"LongLists", LongLists, [] { Its<Numbers>().SmothScrollTo(10); }},
};

}  // namespace
