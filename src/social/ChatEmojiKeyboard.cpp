#include "social/ChatEmojiKeyboard.h"

#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "platform/ui/Theme.h"
#include "social/ChatComposerView.h"
#include "social/ChatEmojiCatalog.h"
#include "social/EmojiGrid.h"
#include "social/RecentItems.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/TabBar.h"

namespace social {
namespace {

constexpr size_t kMostRecent = 36;
constexpr char kSeparator = '|';

// The keyboard's parent: the scene's top node, beside the popups, so that a popup covers and then frees it.
Node& ScreenOf(Node& chat) {
  Node* at = &chat;
  while (at->Parent() != &Scenes::Root()) at = at->Parent();
  return *at;
}

}  // namespace

// --- For the chats

void ChatEmojiKeyboard::Toggle(ChatComposerView& composer) {
  if (AutoPanelAnimator::AreInputsSuspended()) return;
  if (IsOpenFor(composer)) return composer.Input->Focus();  // which puts this one away
  if (!Instance) Instance = ChatKeyboardLayout(ScreenOf(composer.node));
  Instance->Open(composer);
}

void ChatEmojiKeyboard::CloseActive() {
  if (Instance) Instance->Close();
}

bool ChatEmojiKeyboard::IsOpenFor(const ChatComposerView& composer) {
  return Instance && Instance->emojiMode && Instance->owner == &composer;
}

float ChatEmojiKeyboard::HeightFor(const ChatComposerView& composer) {
  return Instance && Instance->owner == &composer ? Instance->risen : 0;
}

bool ChatEmojiKeyboard::IsAnyUp() { return Instance && Instance->risen > 0; }

// --- Coming and going

void ChatEmojiKeyboard::OnCreate() {
  Listen(CloseButton->onTap, [this] { Close(); });
  Listen(BackspaceButton->onTap, [this] { Backspace(); });
  Listen(EmojiTab.Tap->onTap, [this] { SelectTab(false); });
  Listen(StickerTab.Tap->onTap, [this] { SelectTab(true); });
  for (size_t i = 0; i < Categories.size(); ++i)
    Listen(Categories[i].Tap->onTap, [this, i] { EmojiSections->JumpTo(static_cast<int>(i)); });
  Listen(EmojiSections->SelectionChanged, [this](int category) { CategorySelected(category); });

  auto& sections = ChatEmojiCatalog::kSections;
  for (size_t i = 0; i < sections.size(); ++i) {
    Grid(i).SetEmoji(std::vector<std::string>(sections[i].emojis.begin(), sections[i].emojis.end()));
    Listen(Grid(i).onChosen, [this](const std::string& emoji) { Insert(emoji); });
  }
}

// Only when the keyboard opens: under the finger, the next tap would write another one.
void ChatEmojiKeyboard::ShowRecent() {
  std::vector<std::string> recent;
  for (const std::string& emoji : RecentItems::Read(RecentItems::kEmoji, kSeparator))
    if (ChatEmojiCatalog::IsSupported(emoji) && recent.size() < kMostRecent) recent.push_back(emoji);
  if (recent.empty()) return;
  Grid(0).SetEmoji(recent);
  EmojiSections->Rebuild();
}

EmojiGrid& ChatEmojiKeyboard::Grid(size_t section) const {
  return *EmojiSections->Sections[section]->Grid->Get<EmojiGrid>();
}

float ChatEmojiKeyboard::Height() const {
  float screen = Display::CanvasSize().y, phone = OnScreenKeyboard::LastHeight();
  return phone >= 0.2f * screen ? phone : std::min(DesktopPreviewHeight, 0.65f * screen);
}

void ChatEmojiKeyboard::Open(ChatComposerView& composer) {
  owner = composer;
  emojiMode = true;
  tabAtOpen = TabBar::Current ? TabBar::Current->CurrentTab() : -1;
  risen = std::max(risen, OnScreenKeyboard::Height());  // takes the place of the phone's without a gap
  StickerPicker->owner = composer;
  composer.Input->Unfocus();
  ShowRecent();
  node.SetActive(true);
  node.BringToFront();
  Place(std::max(risen, 1.f));
}

void ChatEmojiKeyboard::Close() {
  if (!std::exchange(emojiMode, false)) return;
  if (OnScreenKeyboard::Height() > 0) Place(0);  // that one stands there already
}

void ChatEmojiKeyboard::Place(float height) {
  risen = height;
  node.SetSize({0, Height()}).SetPosition({0, height - Height()});
  if (height <= 0) node.SetActive(false);
}

void ChatEmojiKeyboard::OnFrame() {
  constexpr float kHaste = 20, kThere = 0.5f;
  if (emojiMode) {
    bool left = TabBar::Current && tabAtOpen >= 0 && TabBar::Current->CurrentTab() != tabAtOpen;
    if (!owner || !owner->node.IsVisible() || left || Input::TakeBack()) Close();
  }
  float target = emojiMode ? Height() : 0;
  float next = target + (risen - target) * std::exp(-kHaste * Clock::UnscaledDeltaTime());
  if (next != risen || node.Size().y != Height()) Place(std::abs(next - target) < kThere ? target : next);
}

// --- The pages

void ChatEmojiKeyboard::SelectTab(bool sticker) {
  EmojiPage->SetActive(!sticker);
  CategoryBar->SetActive(!sticker);
  BackspaceButton->node.SetActive(!sticker);
  StickerPage->SetActive(sticker);
  StickerPacksBar->SetActive(sticker);
  for (auto [tab, on] : {std::pair{EmojiTab, !sticker}, std::pair{StickerTab, sticker}}) {
    tab.Title->SetTextColor(on ? SelectedColor : Theme::kTextSoft);
    tab.Selected->SetActive(on);
  }
}

void ChatEmojiKeyboard::CategorySelected(int category) {
  for (size_t i = 0; i < Categories.size(); ++i)
    Categories[i].Selected->SetActive(static_cast<int>(i) == category);
}

// --- Writing

void ChatEmojiKeyboard::Insert(const std::string& emoji) {
  if (!owner) return;
  std::string before = owner->Input->Text();
  owner->Input->Insert(emoji);
  if (owner->Input->Text() == before) return;  // no room is left
  RecentItems::Add(RecentItems::kEmoji, emoji, kMostRecent, kSeparator);
}

void ChatEmojiKeyboard::Backspace() {
  if (owner) owner->Input->EraseBefore();
}

}  // namespace social
