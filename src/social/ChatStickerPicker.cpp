#include "social/ChatStickerPicker.h"

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/ZiviveRaruUI.h"
#include "platform/time/Clock.h"
#include "profile/ChatPhoneAccess.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatComposerView.h"
#include "social/ChatStickerCatalog.h"
#include "social/QuickChatManager.h"
#include "social/RecentItems.h"
#include "social/StickerDatabase.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/InMenu.h"
#include "ui_kit/Popups.h"

namespace social {
namespace {

// "5d" as "5 روز".
std::string InWords(std::string remaining) {
  if (remaining.empty()) return remaining;
  char unit = remaining.back();
  remaining.pop_back();
  return remaining + (unit == 'd' ? " روز" : unit == 'h' ? " ساعت" : " دقیقه");
}

constexpr const char* kClosed = "برای ارسال استیکر، این بسته را فعال کنید.";

bool IsCashShortage(const std::string& error) {
  return (error.find("اسکناس") != error.npos && error.find("کافی") != error.npos) ||
         error == "InsufficientCash" || error == "Insufficient cash.";
}

}  // namespace

void ChatStickerPicker::OnCreate() {
  cellSignatures.resize(SectionList->Sections.size());
  Listen(RecentTab.Tap->onTap, [this] { SectionList->JumpTo(0); });
  for (size_t i = 0; i < PackTabs.size(); ++i)
    Listen(PackTabs[i].Tap->onTap, [this, i] { SectionList->JumpTo(static_cast<int>(i) + 1); });
  auto& packs = StickerDatabase::staticPacks();
  for (size_t i = 0; i < packs.size(); ++i) {
    ChatKeyboardSection& section = *SectionList->Sections[i + 1];
    Listen(section.BuyButton->onTap, [this, &pack = packs[i]] { BuyPack(pack); });
    Listen(section.PremiumButton->onTap, [this] { OpenPremium(); });
  }
  Listen(SectionList->SelectionChanged, [this](int index) { SelectedSection(index); });
}

void ChatStickerPicker::SelectedSection(int index) {
  RecentTab.Selected->SetActive(index == 0);
  for (size_t i = 0; i < PackTabs.size(); ++i)
    PackTabs[i].Selected->SetActive(static_cast<int>(i) + 1 == index);
}

// What goes on stays in sight until it is over.
void ChatStickerPicker::ShowStatus(std::string_view text) {
  constexpr float kGlance = 3, kLong = 60;
  if (text.empty())
    Status->node.Parent()->SetActive(false);
  else
    ShowToast(*Status, text, buying.empty() ? kGlance : kLong);
}

// --- What is there

void ChatStickerPicker::OnEnable() {
  recent = RecentItems::Ids(RecentItems::kStickers);
  Refresh();
}

void ChatStickerPicker::Refresh() {
  nextRefresh = Clock::UnscaledTime() + 1;
  std::vector<int> shown = recent;
  std::erase_if(shown, [](int id) { return !ChatStickerCatalog::CanSend(id); });  // they may come back
  bool changed = UpdateCells(0, shown, true);
  auto& packs = StickerDatabase::staticPacks();
  for (size_t i = 0; i < packs.size(); ++i) changed |= UpdatePack(i + 1, packs[i]);
  if (changed) SectionList->Rebuild();
}

bool ChatStickerPicker::UpdatePack(size_t index, const StickerPack& pack) {
  ChatKeyboardSection& section = *SectionList->Sections[index];
  bool active = QuickChatManager::IsPackActive(pack);
  bool changed = section.PurchasePanel->IsActive() == active;
  if (changed && !cellSignatures[index].empty()) HoldTouches(node);  // stickers move under the finger
  section.PurchasePanel->SetActive(!active);
  section.Subtitle->SetText(!active           ? kClosed
                            : !pack.isPremium ? ""
                            : QuickChatManager::IsUserPremium()
                                ? "فعال با اشتراک طلایی"
                                : "اعتبار باقی‌مانده: " +
                                      InWords(QuickChatManager::GetRemainingTimeMinimal(pack.packId)));
  bool idle = buying.empty();
  section.BuyButton->SetInteractable(idle && !QuickChatManager::IsPurchasePending(pack.packId) &&
                                     QuarnServer::IsConnected());
  section.PremiumButton->SetInteractable(idle);
  std::vector<int> ids;
  for (const StickerItem& sticker : pack.stickers) ids.push_back(sticker.id);
  return UpdateCells(index, ids, active) || changed;
}

bool ChatStickerPicker::UpdateCells(size_t section, const std::vector<int>& ids, bool active) {
  std::string signature = std::string(active ? "+" : "-") + (sending ? "+" : "-");
  for (int id : ids) signature += ',' + std::to_string(id);
  if (std::exchange(cellSignatures[section], signature) == signature) return false;
  ChatKeyboardSection& shown = *SectionList->Sections[section];
  if (shown.Empty) shown.Empty->node.SetActive(ids.empty());
  Node& grid = *shown.Grid;
  grid.SetActive(!ids.empty());
  for (size_t i = 0; i < std::max(ids.size(), grid.ChildCount()); ++i) {
    auto& cell = i < grid.ChildCount() ? *grid.Child(i)->Get<ChatStickerCell>() : ItemTemplate(grid);
    cell.node.SetActive(i < ids.size());
    if (i >= ids.size()) continue;
    cell.Picture->SetPicture(StickerDatabase::PictureOf(ids[i]));
    cell.Locked->SetActive(!active);
    cell.Tap->SetInteractable(!sending);
    cell.Tap->SetTap(Bind(this, [this, id = ids[i]] { Send(id); }));
  }
  return true;
}

void ChatStickerPicker::OnFrame() {
  constexpr double kPatience = 12;
  double now = Clock::UnscaledTime();
  if (sending && now >= sendingSince + kPatience) {
    sending = false;
    ShowStatus("وضعیت ارسال نامشخص است؛ پیش از تکرار، چت را بررسی کنید.");
    Refresh();
  }
  if (now >= nextRefresh) Refresh();
}

// --- Sending

void ChatStickerPicker::Send(int id) {
  constexpr double kPause = 1;  // between two messages
  if (sending || !owner || Clock::UnscaledTime() < owner->sentAt + kPause) return;
  if (!ChatStickerCatalog::CanSend(id)) {
    const StickerPack* pack = StickerDatabase::PackOf(id);
    auto& packs = StickerDatabase::staticPacks();
    for (size_t i = 0; i < packs.size(); ++i)
      if (&packs[i] == pack) SectionList->JumpTo(static_cast<int>(i) + 1);
    bool wasOpen = pack && !QuickChatManager::GetRemainingTimeMinimal(pack->packId).empty();
    return ShowStatus(wasOpen ? "اعتبار بسته تمام شده؛ برای ارسال، آن را دوباره فعال کنید." : kClosed);
  }
  if (!profile::ChatPhoneAccess::RequestSendPermission()) return;
  sending = true;
  sendingSince = owner->sentAt = Clock::UnscaledTime();
  int number = ++sendSequence;
  Refresh();
  owner->SendSticker(ChatStickerMessage::Create(id),
                     Bind(this, [this, number, id](bool ok) { Sent(number, id, ok); }));
}

void ChatStickerPicker::Sent(int number, int id, bool ok) {
  if (ok) RecentItems::Add(RecentItems::kStickers, std::to_string(id), kMostRecent);
  if (number == sendSequence) {
    sending = false;
    ShowStatus(ok ? "" : "استیکر ارسال نشد؛ اتصال و اعتبار بسته را بررسی کنید.");
  }
  Refresh();
}

// --- Buying

void ChatStickerPicker::BuyPack(const StickerPack& pack) {
  if (!buying.empty() || !QuarnServer::IsConnected() || QuickChatManager::IsPurchasePending(pack.packId))
    return;
  if (QuickChatManager::IsPackActive(pack)) return Refresh();
  auto& shortage = economy::NotEnoughCurrencyManager::Instance;
  if (pack.costCoins <= 0 && !economy::CurrencyManager::HasEnoughCash(pack.costCash) && shortage)
    return shortage->HandleCashShortage(pack.costCash, {});
  buying = pack.packId;
  ShowStatus("در حال فعال‌سازی بسته…");
  Refresh();
  QuickChatManager::BuyChatPack(pack.packId,
                                Bind(this,
                                     [this] {
                                       buying.clear();
                                       ShowStatus("بسته فعال شد.");
                                       Refresh();
                                     }),
                                Bind(this, [this](const std::string& error) { PurchaseFailed(error); }));
}

void ChatStickerPicker::PurchaseFailed(const std::string& error) {
  buying.clear();
  auto& shortage = economy::NotEnoughCurrencyManager::Instance;
  if (IsCashShortage(error) && shortage) {
    ShowStatus("");
    shortage->CloseRegisteredPanels();
    shortage->ShowGoToStorePanel({});
  } else {
    ShowStatus(error);
  }
  Refresh();
}

void ChatStickerPicker::OpenPremium() {
  if (!IsMenuInReach() && !economy::ZiviveRaruUI::Instance)
    return ShowStatus("پنجرهٔ خرید اشتراک در دسترس نیست.");
  InMenu([] {
    if (auto& pass = economy::ZiviveRaruUI::Instance) pass->OpenZiviveRaruMenu();
  });
}

}  // namespace social
