#include "ui_kit/localization/LocalizedLabel.h"

#include <numeric>

#include "platform/ui/Theme.h"
#include "ui_kit/localization/Localization.h"
#include "ui_kit/localization/SourceTextIndex.h"

namespace ui_kit {

void LocalizedLabel::OnCreate() {
  target = node.Get<Label>();
  originalSize = target->style.size;
  originalMin = target->minSize;
  originalAlign = target->style.align;
  originalDigits = target->style.persianDigits;
  Listen(SourceTextIndex::Ready(), [this] { Resolve(); });
  Listen(Localization::LanguageChanged(), [this] { Resolve(); });
}

void LocalizedLabel::OnEnable() {
  SourceTextIndex::Initialize();
  FollowWriter();
}

void LocalizedLabel::SetKey(std::string_view newKey, std::vector<std::string> newArguments) {
  key = preferredKey = newKey;
  arguments = std::move(newArguments);
  written.clear();
  ShowEntry();
}

void LocalizedLabel::SetArguments(std::vector<std::string> newArguments) {
  arguments = std::move(newArguments);
  ShowEntry();
}

// Whatever stands there that this component did not put there was written by a screen.
void LocalizedLabel::FollowWriter() {
  if (!autoTranslateWrittenText || target->Text() == lastVisible) return;
  written = lastVisible = target->Text();
  key.clear();
  Resolve();
}

void LocalizedLabel::Resolve() {
  if (!written.empty()) {
    auto match = SourceTextIndex::TryResolve(written, preferredKey);
    if (!match) return ShowUntranslated();
    key = match->key;
    arguments = match->arguments;
  }
  ShowEntry();
}

void LocalizedLabel::ShowEntry() {
  auto* profile = Localization::Profile();
  if (key.empty() || !profile || !target) return;
  auto* table = StringTables::Find(profile->table, Localization::Language());
  auto* entry = table ? table->Find(key) : nullptr;
  if (entry) Render(StringTables::Format(entry->value, arguments));
}

// Names and the like stay as they are, but for what stands around them.
void LocalizedLabel::ShowUntranslated() {
  auto* language = Localization::Style();
  if (!turnsSides || !language) return;
  TextStyle style = target->style;
  style.align = AlignFor(language->rightToLeft);
  style.persianDigits = originalDigits && language->rightToLeft;
  target->SetStyle(style);
}

TextAlign LocalizedLabel::AlignFor(bool rightToLeft) const {
  switch (alignment) {
    case LabelAlignment::Preserve: break;
    case LabelAlignment::FollowLanguage: return rightToLeft ? TextAlign::Right : TextAlign::Left;
    case LabelAlignment::Center: return TextAlign::Center;
    case LabelAlignment::Left: return TextAlign::Left;
    case LabelAlignment::Right: return TextAlign::Right;
  }
  bool turns = turnsSides && !rightToLeft && originalAlign == TextAlign::Right;
  return turns ? TextAlign::Left : originalAlign;
}

void LocalizedLabel::Render(std::string text) {
  auto* language = Localization::Style();
  bool rightToLeft = language && language->rightToLeft;
  float factor = language ? language->fontScale : 1;
  TextStyle style = target->style;
  style.size = originalSize * factor;
  target->minSize = originalMin * factor;
  style.align = AlignFor(rightToLeft);
  if (language && useLanguageDigits) text = Localization::FormatDigits(text, language->digits);
  style.persianDigits = originalDigits && rightToLeft;
  target->SetStyle(style);
  target->SetText(text);
  lastVisible = std::move(text);
}

// --- Rows

void LocalizedLayout::OnCreate() {
  if (children.empty() && !node.Get<GridGroup>()) children = node.Children();
  for (auto& child : children) indices.push_back(child ? child->SiblingIndex() : -1);
  auto turns = [this](Node* part) {
    if (part) directional.emplace_back(*part, part->Scale());
  };
  turns(directionalIcon);
  for (auto& child : children) {
    if (!child || child->Get<LayoutGroup>()) continue;  // groups have one of these themselves
    if (auto* sign = child->GetInChildren<Sign>())
      if (sign->kind == Sign::Kind::Back || sign->kind == Sign::Kind::Forward) turns(&sign->node);
    if (auto* onOff = child->GetInChildren<Switch>()) turns(&onOff->track->node);
    if (auto* bar = child->GetInChildren<ProgressBar>()) turns(&bar->node);
  }
  Listen(Localization::LanguageChanged(), [this] { Apply(); });
}

void LocalizedLayout::Apply() {
  auto* language = Localization::Style();
  bool same = !language || language->rightToLeft == originalIsRightToLeft;
  // The recorded places are filled anew, from the lowest on.
  std::vector<size_t> order(indices.size());
  std::iota(order.begin(), order.end(), size_t{0});
  std::ranges::sort(order, {}, [this](size_t i) { return indices[i]; });
  auto at = [&](size_t i) { return children[same ? i : children.size() - 1 - i]; };
  for (size_t i = 0; i < children.size(); ++i)
    if (auto child = at(i); child && indices[i] >= 0) child->BringToFront();
  for (size_t i : order)
    if (auto child = at(i); child && indices[i] >= 0) child->SetSiblingIndex(indices[i]);
  for (auto& [part, scale] : directional)
    if (part) part->SetScale({same ? scale.x : -scale.x, scale.y});
  if (auto* grid = node.Get<GridGroup>()) {
    grid->leftToRight = !same;
    node.MarkLayout();
  }
}

// --- Everywhere

void LocalizeScreens() {
  Theme::onText = nullptr;
  StringTables::WhenReady([] {
    if (StringTables::LocaleCount() < 2) return;
    Theme::onText = [](Label& label) {
      label.node.Add<LocalizedLabel>(
          [](LocalizedLabel& localized) { localized.useLanguageDigits = localized.turnsSides = true; });
    };
    Theme::onRow = [](Node& row) { row.Add<LocalizedLayout>(); };
  });
}

}  // namespace ui_kit
