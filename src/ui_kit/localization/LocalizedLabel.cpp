#include "ui_kit/localization/LocalizedLabel.h"

#include <numeric>

#include "platform/ui/Theme.h"
#include "ui_kit/localization/Localization.h"
#include "ui_kit/localization/SourceTextIndex.h"

namespace ui_kit {

// --- Fonts

std::string LocalizedFont::SourceFont() const {
  return authoredFont.empty() ? node.Get<Label>()->style.font : authoredFont;
}

void LocalizedFont::ApplyPreview(std::string_view language) {
  authoredFont = SourceFont();
  auto* profile = Localization::Profile();
  if (!profile) return;
  Label& label = *node.Get<Label>();
  TextStyle style = label.style;
  style.font = profile->ResolveFont(authoredFont, language);
  label.SetStyle(style);
}

void LocalizedFont::OnCreate() {
  Listen(Localization::LanguageChanged(), [this] { ApplyPreview(Localization::Language()); });
}

void LocalizedFont::OnEnable() { ApplyPreview(Localization::Language()); }

// --- Texts

void LocalizedLabel::Capture() {
  if (std::exchange(isCaptured, true)) return;
  target = node.Get<Label>();
  hasSource = node.Get<ILocalizedTextSource>();
  originalFont = target->style.font;
  if (auto* font = node.Get<LocalizedFont>()) originalFont = font->authoredFont = font->SourceFont();
  originalSize = target->style.size;
  originalMin = target->minSize;
  originalAlign = target->style.align;
  originalDigits = target->style.persianDigits;
}

void LocalizedLabel::OnCreate() {
  Capture();
  Listen(SourceTextIndex::Ready(), [this] { Resolve(); });
  Listen(Localization::LanguageChanged(), [this] { Resolve(); });
  if (!HasExternalWrite()) ShowEntry();
}

void LocalizedLabel::OnEnable() {
  SourceTextIndex::Initialize();
  RefreshWrittenText();
}

void LocalizedLabel::SetKey(std::string_view newKey, std::vector<std::string> newArguments) {
  key = preferredKey = newKey;
  arguments = std::move(newArguments);
  written.clear();
  Remember();
  StringTables::WhenReady(Bind(this, [this] { ShowEntry(); }));
}

void LocalizedLabel::SetArguments(std::vector<std::string> newArguments) {
  arguments = std::move(newArguments);
  ShowEntry();
}

std::string LocalizedLabel::ReadSource() const {
  auto* source = node.Get<ILocalizedTextSource>();
  return source ? source->ReadSource(*node.Get<Label>()) : "";
}

void LocalizedLabel::Remember() {
  lastVisible = node.Get<Label>()->Text();
  lastSource = ReadSource();
}

// Whatever stands there that this component did not put there was written by a screen.
bool LocalizedLabel::HasExternalWrite() const {
  return target->Text() != lastVisible || (hasSource && ReadSource() != lastSource);
}

void LocalizedLabel::RefreshWrittenText() {
  Capture();
  if (!autoTranslateWrittenText || !HasExternalWrite()) return;
  std::string source = ReadSource();
  written = source == lastSource ? target->Text() : source;
  Remember();
  key.clear();
  Resolve();
}

bool LocalizedLabel::IsIgnored() const {
  for (const Node* at = &node; at; at = at->Parent())
    if (auto* mark = at->Get<LocalizationIgnore>())
      if (mark->IsEnabled() && (at == &node || mark->includeChildren)) return true;
  return false;
}

void LocalizedLabel::Resolve() {
  if (!written.empty()) {
    auto match = IsIgnored() ? std::nullopt : SourceTextIndex::TryResolve(written, preferredKey);
    if (!match) return ShowUntranslated();
    key = match->key;
    arguments = match->arguments;
  }
  ShowEntry();
}

void LocalizedLabel::ShowEntry() {
  if (!target) return;
  RefreshWrittenText();  // a screen may have written since
  if (key.empty()) return;
  auto* profile = Localization::Profile();
  std::string language = Localization::Language();
  auto* table = StringTables::Find(profile ? profile->table : "Game", language);
  auto* entry = table ? table->Find(key) : nullptr;
  if (entry) RenderPreview(StringTables::Format(entry->value, arguments), language);
}

// Names and the like stay as they are, but for what stands around them.
void LocalizedLabel::ShowUntranslated() {
  auto* language = Localization::Style();
  if (!turnsSides || !language) return;
  TextStyle style = target->style;
  style.align = AlignFor(language->rightToLeft);
  style.persianDigits = HasPersianDigits(language);
  target->SetStyle(style);
}

bool LocalizedLabel::HasPersianDigits(const LanguageStyle* language) const {
  return originalDigits && (!language || (language->rightToLeft && language->digits != DigitStyle::Latin));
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

void LocalizedLabel::RenderPreview(std::string text, std::string_view code) {
  Capture();
  auto* profile = Localization::Profile();
  auto* language = profile ? profile->Find(code) : nullptr;
  bool rightToLeft = language && language->rightToLeft;
  float factor = language ? language->fontScale : 1;
  TextStyle style = target->style;
  style.font = profile ? profile->ResolveFont(originalFont, code) : originalFont;
  style.size = originalSize * factor;
  target->minSize = originalMin * factor;
  style.align = AlignFor(rightToLeft);
  if (language && useLanguageDigits) text = Localization::FormatDigits(text, language->digits);
  style.persianDigits = HasPersianDigits(language);
  target->SetStyle(style);
  if (auto* renderer = node.Get<ILocalizedTextRenderer>())
    renderer->Render(*target, text, code, rightToLeft);
  else
    target->SetText(text);
  Remember();
}

// --- Rows

static Align Opposite(Align along) {
  return along == Align::Start ? Align::End : along == Align::End ? Align::Start : along;
}

void LocalizedLayout::OnCreate() {
  if (children.empty() && !node.Get<GridGroup>()) children = node.Children();
  for (auto& child : children) indices.push_back(child ? child->SiblingIndex() : -1);
  auto turns = [this](Node* part) {
    if (part) directional.emplace_back(*part, part->Scale());
  };
  turns(directionalIcon);
  if (auto* row = node.Get<LinearGroup>()) along = row->along;
  for (auto& child : children) {
    if (!child || child->Get<LayoutGroup>()) continue;  // groups have one of these themselves
    if (auto* sign = child->GetInChildren<Sign>())
      if (sign->kind == Sign::Kind::Back || sign->kind == Sign::Kind::Forward) turns(&sign->node);
    if (auto* onOff = child->GetInChildren<Switch>()) turns(&onOff->track->node);
    if (auto* bar = child->GetInChildren<ProgressBar>()) turns(bar->fill ? bar->fill->Parent() : nullptr);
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
  if (auto* grid = node.Get<GridGroup>()) grid->leftToRight = !same;
  if (auto* row = node.Get<LinearGroup>(); row && !row->vertical) row->along = same ? along : Opposite(along);
  node.MarkLayout();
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
