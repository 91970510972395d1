#include "clans/ClanParts.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace clans {
namespace {

// `head` is the row with the title, for further widgets.
struct FormPart {
  Node &column, &head;
};
FormPart Part(Node& parent, std::string_view title) {
  Node& part = Column(parent, {.gap = 14, .across = Align::Stretch, .name = "Part"});
  FillAcross(part);
  Node& head = Row(part, {.gap = 20, .name = "Head"});
  Grow(Sized(Body(head, title), 36, TextWeight::Bold).node);
  return {part, head};
}

// Six coats of arms; the chosen one stands in the light.
void EmblemChoice(Node& parent, std::array<Ref<Toggle>, 6>& toggles) {
  Node& shelf =
      Grid(parent, {.columns = 6, .cell = {0, 0}, .gap = 8, .padding = Insets::All(14), .name = "EmblemRow"});
  Lit(shelf, Tones::kDeep, 40).shadow = 0;
  auto& group = shelf.Add<ToggleGroup>();
  for (size_t i = 0; i < toggles.size(); ++i) {
    Node& cell = Box(shelf, "Emblem" + std::to_string(i), {});
    cell.Add<TouchSurface>();
    Node& light = cell.AddChild("Chosen").Stretch();
    Lit(light, {Rgb(0x8A6A24), Rgb(0x43320F)}, 30, true).shadow = 10;
    Icon(cell, EmblemPicture(static_cast<int>(i)), {}).node.Stretch(13, 13, 13, 13);
    toggles[i] = cell.Add<Toggle>([&](Toggle& toggle) {
      toggle.onMark = light;
      toggle.group = group;
    });
    Springy(cell);
  }
}

template <size_t kCount>
void Choices(Node& parent, std::array<Ref<Toggle>, kCount>& toggles, std::array<const char*, kCount> texts,
             const char* name) {
  Node& row = Row(
      parent,
      {.gap = 0, .padding = Insets::Sides(5, 0), .along = Align::Stretch, .size = {0, 106}, .name = name});
  Lit(row, Tones::kDeep, 38).shadow = 0;
  auto& group = row.Add<ToggleGroup>();
  for (size_t i = 0; i < kCount; ++i) toggles[i] = Choice(row, texts[i], group, name + std::to_string(i));
}

void VisibilityChoice(Node& parent, ClanFormParts& form) {
  Choices(Part(parent, "نوع اتحاد").column, form.VisibilityToggles, std::array{"عمومی", "خصوصی", "بسته"},
          "Visibility");
}

// Four values to choose from; the plus and minus buttons change the value by 100.
void MinimumChoice(Node& parent, ClanFormParts& form) {
  auto [part, head] = Part(parent, "حداقل کاپ برای ورود");
  Node& stepper = Row(head, {.gap = 12, .name = "Stepper"});
  auto step = [&](Sign::Kind kind, const char* name) -> Button& {
    Node& place = Box(stepper, name, {Theme::kTouch, Theme::kTouch});
    Node& disc = Box(place, "Disc", {72, 72});
    Lit(disc, Tones::kSlate, 36).shadow = 8;
    AddSign(disc, kind, 30);
    Springy(place, disc);
    return Tappable(place);
  };
  form.MinimumNext = step(Sign::Kind::Plus, "MinimumNext");
  form.MinimumLabel = Sum(stepper, kTrophy, "", 42, "Minimum");
  form.MinimumLabel->node.Parent()->Add<LayoutItem>().width = 190;
  form.MinimumPrevious = step(Sign::Kind::Minus, "MinimumPrevious");
  Choices(part, form.MinimumToggles, std::array{"آزاد", "۵۰۰", "۱٬۰۰۰", "۲٬۰۰۰"}, "Minimum");
}

TextField& Text(Node& parent, std::string_view hint, const char* name, size_t limit, float height) {
  TextField& field = Field(parent, hint, name);
  field.node.Get<LayoutItem>()->height = height;
  field.SetLimit(limit);
  field.SetMultiLine(height > 120);
  if (height > 120) field.submitsOnEnter = false;
  return field;
}

// The banner on top of the page, with the chosen emblem.
void Hero(Node& column, ClanFormParts& form) {
  Node& hero = Row(column, {.gap = 26, .padding = {40, 0, 44, 0}, .size = {0, 264}, .name = "FormBanner"});
  Lit(hero, {Rgb(0x2A8B7A), Rgb(0x10403F)}, 52, true);
  Splendour(hero, {0, 0.5f}, {156, 0});
  Node& texts = Grow(Column(hero, {.gap = 4, .across = Align::Stretch, .name = "Texts"}));
  Label& title = Gild(Sized(Body(texts, "اتحاد خودت را بساز"), 56, TextWeight::Black));
  title.style.maxLines = 1;
  title.minSize = 40;
  Sized(Body(texts, "تیمت را کنار هم جمع کن"), 36, TextWeight::Medium).style.color = {1, 1, 1, 0.85f};
  form.Emblem = Icon(hero, {}, {232, 232}, "Emblem");
}

}  // namespace

ClanFormParts ClanCreateLayout(Node& pages) {
  ClanFormParts form;
  Node& panel = Column(pages, {.gap = 18, .across = Align::Stretch, .name = "CreateClan"}).Stretch();
  panel.SetActive(false);
  form.Panel = panel;
  ScrollView& list =
      ScrollList(panel, {.gap = 30, .padding = {0, 40, 0, 0}, .across = Align::Stretch, .name = "Form"});
  Node& column = *list.content;
  Hero(column, form);
  EmblemChoice(column, form.EmblemToggles);
  Node& texts = Column(column, {.gap = 16, .across = Align::Stretch, .name = "Texts"});
  form.NameInput = Text(texts, "نام اتحاد", "NameInput", 32, 112);
  form.DescriptionInput = Text(texts, "توضیحات", "DescriptionInput", 300, 190);
  VisibilityChoice(column, form);
  MinimumChoice(column, form);
  // Below the scrolling form, so that it is always visible.
  form.SaveButton = PriceButton(panel, "", kCoin, "SaveButton", {.height = 132, .verb = "ایجاد اتحاد"});
  Space(panel, 8);
  return form;
}

ClanFormParts ClanSettingsLayout(Node& overlays) {
  ClanFormParts form;
  Node& panel = MakePopup(overlays, "ClanSettings", {.title = "تنظیمات اتحاد", .side = 36});
  form.Panel = panel;
  EmblemChoice(panel, form.EmblemToggles);
  Node& name = Row(Part(panel, "نام").column, {.gap = 16, .name = "Name"});
  form.NameInput = Text(name, "نام اتحاد", "SettingsName", 32, 108);
  Grow(form.NameInput->node);
  form.ChangeNameButton = PriceButton(name, "تغییر نام", nullptr, "ChangeName",
                                      {.height = 108, .width = 250, .tone = Tones::kTeal});
  form.DescriptionInput = Text(Part(panel, "توضیحات").column, "توضیحات", "SettingsDescription", 300, 190);
  VisibilityChoice(panel, form);
  MinimumChoice(panel, form);
  form.SaveButton = ActionButton(panel, "ذخیره", "SettingsSave");
  Closable(panel);
  return form;
}

}  // namespace clans
