#include "clans/ClanMenuView.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace clans {
namespace {

Node& Part(Node& parent, std::string_view title) {
  Node& part = Column(parent, {.gap = 14, .across = Align::Stretch, .name = "Part"});
  FillAcross(part);
  Node& head = Row(part, {.gap = 20, .name = "Head"});
  Grow(Sized(Body(head, title), 36, TextWeight::Bold).node);
  return part;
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

void VisibilityChoice(Node& parent, std::array<Ref<Toggle>, 3>& toggles) {
  Choices(Part(parent, "نوع اتحاد"), toggles, std::array{"عمومی", "خصوصی", "بسته"}, "Visibility");
}

// Four steps to pick from; the two signs go on by a hundred.
void MinimumChoice(Node& parent, std::array<Ref<Toggle>, 4>& toggles, Ref<Button>& less, Ref<Label>& value,
                   Ref<Button>& more) {
  Node& part = Part(parent, "حداقل کاپ برای ورود");
  Node& stepper = Row(*part.FindChild("Head"), {.gap = 12, .name = "Stepper"});
  auto step = [&](Sign::Kind kind, const char* name) -> Button& {
    Node& place = Box(stepper, name, {Theme::kTouch, Theme::kTouch});
    Node& disc = Box(place, "Disc", {72, 72});
    Lit(disc, Tones::kSlate, 36).shadow = 8;
    AddSign(disc, kind, 30);
    Springy(place, disc);
    return Tappable(place);
  };
  more = step(Sign::Kind::Plus, "MinimumNext");
  value = Sum(stepper, kTrophy, "", 42, "Minimum");
  value->node.Parent()->Add<LayoutItem>().width = 190;
  less = step(Sign::Kind::Minus, "MinimumPrevious");
  Choices(part, toggles, std::array{"آزاد", "۵۰۰", "۱٬۰۰۰", "۲٬۰۰۰"}, "Minimum");
}

TextField& Text(Node& parent, std::string_view hint, const char* name, size_t limit, float height) {
  TextField& field = Field(parent, hint, name);
  field.node.Get<LayoutItem>()->height = height;
  field.SetLimit(limit);
  field.SetMultiLine(height > 120);
  if (height > 120) field.submitsOnEnter = false;
  return field;
}

// The arms of the new clan, over what is to be done.
void Hero(Node& column, ClanMenuView& view) {
  Node& hero = Row(column, {.gap = 26, .padding = {40, 0, 44, 0}, .size = {0, 264}, .name = "FormBanner"});
  Lit(hero, {Rgb(0x2A8B7A), Rgb(0x10403F)}, 52, true);
  Splendour(hero, {0, 0.5f}, {156, 0});
  Node& texts = Grow(Column(hero, {.gap = 4, .across = Align::Stretch, .name = "Texts"}));
  Label& title = Gild(Sized(Body(texts, "اتحاد خودت را بساز"), 56, TextWeight::Black));
  title.style.maxLines = 1;
  title.minSize = 40;
  Sized(Body(texts, "تیمت را کنار هم جمع کن"), 36, TextWeight::Medium).style.color = {1, 1, 1, 0.85f};
  view.CreateEmblem = Icon(hero, {}, {232, 232}, "Emblem");
}

}  // namespace

void ClanCreateLayout(Node& page, ClanMenuView& view) {
  Node& panel = Column(page, {.gap = 18, .across = Align::Stretch, .name = "CreateClan"}).Stretch();
  panel.SetActive(false);
  view.CreatePanel = panel;
  ScrollView& form =
      ScrollList(panel, {.gap = 30, .padding = {0, 40, 0, 0}, .across = Align::Stretch, .name = "Form"});
  Node& column = *form.content;
  Hero(column, view);
  EmblemChoice(column, view.CreateEmblemToggles);
  Node& texts = Column(column, {.gap = 16, .across = Align::Stretch, .name = "Texts"});
  view.NameInput = Text(texts, "نام اتحاد", "NameInput", 32, 112);
  view.DescriptionInput = Text(texts, "توضیحات", "DescriptionInput", 300, 190);
  VisibilityChoice(column, view.CreateVisibilityToggles);
  MinimumChoice(column, view.CreateMinimumToggles, view.MinimumPrevious, view.CreateMinimumLabel,
                view.MinimumNext);
  // Always within reach, however long the form.
  view.SaveButton = PriceButton(panel, "", kCoin, "SaveButton", {.height = 132, .verb = "ایجاد اتحاد"});
  Space(panel, 8);
}

void ClanSettingsLayout(Node& overlays, ClanMenuView& view) {
  Node& panel = MakePopup(overlays, "ClanSettings", {.title = "تنظیمات اتحاد", .side = 36});
  view.FormPanel = panel;
  EmblemChoice(panel, view.SettingsEmblemToggles);
  Node& name = Row(Part(panel, "نام"), {.gap = 16, .name = "Name"});
  view.SettingsName = Text(name, "نام اتحاد", "SettingsName", 32, 108);
  Grow(view.SettingsName->node);
  view.ChangeNameButton = PriceButton(name, "تغییر نام", nullptr, "ChangeName",
                                      {.height = 108, .width = 250, .tone = Tones::kTeal});
  view.SettingsDescription = Text(Part(panel, "توضیحات"), "توضیحات", "SettingsDescription", 300, 190);
  VisibilityChoice(panel, view.SettingsVisibilityToggles);
  MinimumChoice(panel, view.SettingsMinimumToggles, view.SettingsMinimumPrevious, view.SettingsMinimumLabel,
                view.SettingsMinimumNext);
  view.SettingsSaveButton = ActionButton(panel, "ذخیره", "SettingsSave");
  Closable(panel);
}

}  // namespace clans
