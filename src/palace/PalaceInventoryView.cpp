#include "palace/PalaceInventoryView.h"

#include "economy/CurrencyManager.h"
#include "economy/GachaService.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/text/Utf.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Sparks.h"

namespace palace {
namespace {

using economy::CurrencyManager::ExchangeCashForCoin;
namespace GachaService = economy::GachaService;

constexpr char kUpgrade[] = "ارتقا", kCheckRequest[] = "بررسی درخواست", kHighest[] = "بالاترین سطح";

int Int(const JsonObject& object, std::string_view key, int fallback = 0) {
  return static_cast<int>(std::clamp<int64_t>(IntOf(Find(object, key), fallback), 0, 2'000'000'000));
}

// None when the player doesn't own the item.
std::optional<JsonObject> Owned(int id) {
  GachaService::Snapshot state = GachaService::StateSnapshot();
  const Json* items = state ? Find(*state, "Items") : nullptr;
  const Json* item = items && items->is_object() ? Find(items->get_object(), std::to_string(id)) : nullptr;
  if (!item || !item->is_object() || !BoolOf(Find(*item, "Owned"))) return {};
  return item->get_object();
}

std::optional<JsonObject> CatalogEntry(int id) {
  GachaService::Snapshot catalog = GachaService::CatalogSnapshot();
  const Json* items = catalog ? Find(*catalog, "Items") : nullptr;
  if (items && items->is_array())
    for (const Json& item : items->get_array())
      if (item.is_object() && IntOf(Find(item, "ItemId")) == id) return item.get_object();
  return {};
}

Picture PictureAt(const PalaceInventoryView::ItemView& item, int level) {
  if (item.levels.empty()) return {};
  auto entry = CatalogEntry(item.itemId);
  int steps = level - (entry ? Int(*entry, "StartLevel", 1) : 1);
  return item.levels[static_cast<size_t>(std::clamp(steps, 0, static_cast<int>(item.levels.size()) - 1))];
}

std::string TitleOf(const JsonObject& entry) {
  const Json* title = Find(entry, "Title");
  std::optional<Json> parsed;
  if (title && title->is_string()) {
    std::string text = TextOf(title);
    size_t begin = text.find_first_not_of(" \t\r\n");
    if (begin != std::string::npos && text[begin] != '{') return text;
    parsed = ParseJson(text);
    title = parsed ? &*parsed : nullptr;
  }
  for (const char* language : {"Fa", "fa"})
    if (const Json* text = title && title->is_object() ? Find(*title, language) : nullptr;
        text && text->is_string())
      return TextOf(text);
  return "آیتم";
}

const char* NameOf(std::string_view rarity) {
  return rarity == "Legendary" ? "افسانه‌ای"
         : rarity == "Epic"    ? "حماسی"
         : rarity == "Rare"    ? "کمیاب"
                               : "معمولی";
}

// The answer to an earlier request was lost. It is sent again before anything else is asked for.
bool MustRetry() { return GachaService::HasPendingOperation() && !GachaService::IsBusy(); }

}  // namespace

void PalaceInventoryView::OnCreate() {
  for (ItemView& item : items) item.button->SetTap(Bind(this, [this, id = item.itemId] { Show(id); }));
  openButton->SetTap(Bind(this, [this] { Open(); }));
  closeButton->SetTap(Bind(this, [this] { AutoPanelAnimator::ClosePopup(page); }));
  panel.upgrade->SetTap(Bind(this, [this] { Upgrade(); }));
  panel.close->SetTap(Bind(this, [this] {
    AutoPanelAnimator::ClosePopup(panel.node);
    ++asked;
  }));
  // It is read every 20 s. While nothing is new the price stands, and can be paid.
  Listen(GachaService::StateChanged(), [this] {
    if (!quote || GachaService::Revision() != revision) Changed();
  });
  Listen(GachaService::CatalogChanged(), [this] { Changed(); });
}

void PalaceInventoryView::Open() {
  AutoPanelAnimator::OpenPopup(page);
  Changed();
  if (!QuarnServer::IsOnline()) return;
  GachaService::Refresh();
  if (!GachaService::CatalogSnapshot()) GachaService::LoadCatalog();
}

void PalaceInventoryView::Changed() {
  if (!page->IsActive()) return;
  revision = GachaService::Revision();
  for (ItemView& item : items) {
    auto owned = Owned(item.itemId);
    item.owned->SetActive(owned.has_value());
    item.missing->SetActive(!owned);
    if (!owned) continue;
    int level = Int(*owned, "Level");
    item.image->SetPicture(PictureAt(item, level));
    item.levelLabel->SetText("Lvl." + std::to_string(level));
  }
  if (panel.node->IsActive() && !busy) RefreshQuote();
}

void PalaceInventoryView::Show(int itemId) {
  if (busy || !Owned(itemId)) return;
  selected = itemId;
  OpenPanel();
}

void PalaceInventoryView::OpenPanel() {
  AutoPanelAnimator::OpenPopup(panel.node);
  panel.node->BringToFront();
  RefreshQuote();
}

// --- What the next level costs

void PalaceInventoryView::ShowLevel(const Level& place, int level) {
  auto item = std::find_if(items.begin(), items.end(), [&](auto& each) { return each.itemId == selected; });
  place.image->SetPicture(PictureAt(*item, level));
  place.text->SetText("سطح " + PersianDigits(std::to_string(level)));
  for (size_t i = 0; i < place.stars.size(); ++i) place.stars[i]->SetActive(static_cast<int>(i) < level);
}

void PalaceInventoryView::RefreshQuote() {
  if (!panel.node->IsActive()) return;
  auto owned = Owned(selected);
  if (!owned) return AutoPanelAnimator::ClosePopup(panel.node);
  auto entry = CatalogEntry(selected);
  int level = Int(*owned, "Level"), cards = Int(*owned, "Cards");
  std::string rarity = entry ? TextOf(Find(*entry, "Rarity"), "Common") : "Common";
  panel.title->SetText(entry ? TitleOf(*entry) : "آیتم");
  panel.rarity->SetText(NameOf(rarity));
  for (auto& [name, ground] : panel.grounds)
    ground->SetActive(name == (rarity == "Legendary" ? "Epic" : rarity));
  ShowLevel(panel.current, level);
  ShowLevel(panel.next, level + 1);

  quote.reset();
  panel.upgrade->SetInteractable(false);
  panel.price->SetText("—");
  panel.currency->SetActive(true);
  panel.upgradeLabel->SetText("در حال دریافت…");
  panel.status->SetText("");
  int64_t question = ++asked;
  if (entry && level >= Int(*entry, "MaxLevel", level + 1)) return ShowMaxLevel(cards);
  auto isLatest = [this, question] { return question == asked && panel.node->IsActive(); };
  GachaService::GetUpgradeQuote(selected,
                                Bind(this,
                                     [this, isLatest, cards](const JsonObject& answer) {
                                       if (isLatest()) ShowQuote(answer, cards);
                                     }),
                                Bind(this, [this, isLatest, cards](const std::string& code) {
                                  if (!isLatest()) return;
                                  code == "MaxLevel" ? ShowMaxLevel(cards) : Fail(code);
                                }));
}

void PalaceInventoryView::ShowQuote(const JsonObject& answer, int cards) {
  quote = Quote{Int(answer, "CardsCost"), Int(answer, "CoinCost"), Int(answer, "FromLevel")};
  panel.cards->SetText(std::to_string(cards) + "/" + std::to_string(quote->cards));
  panel.slider->maximum = static_cast<float>(std::max(quote->cards, 1));
  panel.slider->SetValue(static_cast<float>(std::min(cards, quote->cards)));
  ShowPrice();
  bool enough = cards >= quote->cards;
  panel.upgrade->SetInteractable(!busy && !GachaService::IsBusy() && (enough || MustRetry()));
  if (!enough) panel.status->SetText("کارت بیشتری نیاز داری");
}

// Asking again for a lost answer costs nothing more.
void PalaceInventoryView::ShowPrice() {
  panel.price->SetText(MustRetry() ? "" : quote ? Amount(quote->coins) : "—");
  panel.currency->SetActive(!MustRetry());
  panel.upgradeLabel->SetText(MustRetry() ? kCheckRequest : kUpgrade);
}

void PalaceInventoryView::ShowMaxLevel(int cards) {
  panel.upgrade->SetInteractable(false);
  panel.upgradeLabel->SetText(kHighest);
  panel.next.text->SetText(kHighest);
  panel.next.image->SetPicture(panel.current.image->Shown());
  for (size_t i = 0; i < panel.next.stars.size(); ++i)
    panel.next.stars[i]->SetActive(panel.current.stars[i]->IsActive());
  panel.price->SetText("");
  panel.currency->SetActive(false);
  panel.cards->SetText(std::to_string(cards));
  panel.slider->maximum = 1;
  panel.slider->SetValue(1);
}

// --- The upgrade

void PalaceInventoryView::SetBusy(bool on) {
  busy = on;
  panel.close->SetInteractable(!on);
  if (on) panel.upgrade->SetInteractable(false);
}

void PalaceInventoryView::Upgrade() {
  if (busy || GachaService::IsBusy()) return;
  auto error = Bind(this, [this](const std::string& code) { Fail(code); });
  auto succeed = [this] {
    SetBusy(false);
    Changed();
  };
  if (MustRetry()) {
    SetBusy(true);
    return GachaService::RetryPending(Bind(this, [succeed](const JsonObject&) { succeed(); }), error);
  }
  if (!quote) return;
  if (!economy::CurrencyManager::HasEnoughCoin(quote->coins)) return HandleShortage(quote->coins, true);
  SetBusy(true);
  GachaService::UpgradeItem(selected, quote->fromLevel,
                            Bind(this,
                                 [this, succeed](const JsonObject&) {
                                   succeed();
                                   Celebrate(*panel.current.image->node.Parent());
                                 }),
                            error);
}

// After the exchange the player must tap "upgrade" again: the price may have changed.
void PalaceInventoryView::HandleShortage(int coins, bool hidesPanel) {
  auto* dialog = economy::NotEnoughCurrencyManager::Instance.Get();
  if (!dialog) return;
  if (hidesPanel) AutoPanelAnimator::ClosePopup(panel.node);
  auto goOn = [this, hidesPanel] {
    if (!hidesPanel) return RefreshQuote();
    SetBusy(false);
    if (page->IsActive()) OpenPanel();
  };
  auto pay = [this, hidesPanel, goOn](int32_t cash) {
    if (busy) return;
    if (hidesPanel) SetBusy(true);
    ExchangeCashForCoin(cash, Bind(this, goOn), Bind(this, [this, goOn](const std::string& message) {
                          goOn();
                          Fail(message);
                        }));
  };
  dialog->HandleCoinShortage(coins, Bind(this, pay), Bind(this, [this] {
                               AutoPanelAnimator::ClosePopup(panel.node);
                               AutoPanelAnimator::ClosePopup(page);
                             }));
}

void PalaceInventoryView::Fail(const std::string& code) {
  SetBusy(false);
  panel.status->SetText(code == "InsufficientCards"  ? "کارت کافی نداری"
                        : code == "InsufficientCoin" ? "سکهٔ کافی نداری"
                                                     : "ارتقا انجام نشد؛ دوباره تلاش کن");
  ShowPrice();
  panel.upgrade->SetInteractable(MustRetry() || quote);
  if (code == "StaleRevision" || code == "StaleLevel")
    GachaService::Refresh(Bind(this, [this](const JsonObject&) { RefreshQuote(); }));
  if (code == "InsufficientCoin" && quote) HandleShortage(quote->coins, false);
}

}  // namespace palace
