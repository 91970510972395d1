#include "economy/GachaRewardView.h"

#include <fmt/format.h>

#include "economy/CurrencyManager.h"
#include "economy/GachaService.h"
#include "economy/MenuChestFlow.h"
#include "framework/util/Numbers.h"
#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Goods.h"

namespace economy {
namespace {

constexpr Vec2 kSummaryPlace{0, 130}, kTallSummaryPlace{0, -115};
constexpr float kTallSummary = 1420;

const char* ChestPicture(std::string_view chestType) {
  constexpr std::pair<std::string_view, const char*> kPictures[] = {
      {"Wooden", "WoodenChest"},   {"Silver", "SilverChest"},         {"Magical", "MagicalChest"},
      {"ShopGiant", "GiantChest"}, {"ShopLegendary", "AfsaneiChest"}, {"ShopRoyal", "ShahaneChest"}};
  for (auto& [type, picture] : kPictures)
    if (type == chestType) return picture;
  return "GoldeChest";
}

const char* RarityName(RewardCard::Kind kind) {
  constexpr const char* kNames[] = {"کارت منابع", "معمولی", "کمیاب", "حماسی", "افسانه‌ای"};
  return kNames[static_cast<size_t>(kind)];
}

// A title comes as a text, or as one in several languages, which may be a text again.
std::string PersianTitle(const Json* title, const std::string& fallback) {
  if (!title) return fallback;
  JsonObject languages;
  if (title->is_object()) {
    languages = title->get_object();
  } else {
    std::string text = TextOf(title);
    if (Trim(text).empty()) return fallback;
    if (!Trim(text).starts_with('{')) return text;
    languages = ParseJsonObject(text);
  }
  for (auto key : {"Fa", "fa", "En"})
    if (const Json* found = Find(languages, key)) return TextOf(found);
  return fallback;
}

}  // namespace

void GachaRewardView::Configure(const JsonObject& reward, const std::string& chestType,
                                std::vector<Picture> itemIcons, Picture rewardCoinIcon) {
  icons = std::move(itemIcons);
  coinIcon = std::move(rewardCoinIcon);
  catalog = GachaService::CatalogSnapshot();
  entries.clear();
  if (auto coin = Int32Of(Find(reward, "Coin")); coin > 0) entries.push_back({0, coin});
  if (const Json* cards = Find(reward, "Cards"); cards && cards->is_object())
    for (auto& card : cards->get_object()) {
      auto count = Int32Of(&card.value());
      if (auto id = ParseInt(card.key()); count > 0 && id && *id > 0) entries.push_back({*id, count});
    }

  for (auto& chest : chestParent->Children()) {
    if (!chest->name.ends_with("Chest")) continue;
    chest->SetActive(chest->name == ChestPicture(chestType));
    if (chest->IsActive()) Enter(*chest);
  }
  ribbon->SetText(MenuChestFlow::Title(chestType));
  BuildSummary();
  Listen(animationController->RewardRevealed, [this](int index) { Reveal(index); });
  Listen(animationController->SummaryStarted, [this] { ShowSummary(); });
  Listen(animationController->SequenceFinished, [this] {
    finished = true;
    ShowHint();
  });
  Listen(CurrencyManager::OnCoinChanged(),
         [this](int32_t balance) { coinBalance->SetText(Amount(balance)); });
  animationController->ConfigureRewards(static_cast<int>(entries.size()));
  button->SetTap(Bind(this, [this] { Tapped(); }));
  card->node.SetActive(false);
  texts->SetActive(false);
  ShowHint();
}

void GachaRewardView::BuildSummary() {
  auto& grid = *collected->Get<GridGroup>();
  auto count = static_cast<int>(entries.size());
  grid.columns = std::clamp(count, 1, 4);
  int rows = std::max((count + grid.columns - 1) / grid.columns, 1);
  // Many cards take the chest's place, too.
  Vec2 room = collected->RectSize();
  hidesChest = rows > 2;
  if (hidesChest) room.y = kTallSummary;
  float height = std::min(1.4f * std::min(room.x / static_cast<float>(grid.columns), 240.f),
                          room.y / static_cast<float>(rows));
  grid.cell = {height / 1.4f, height};
  float breadth = grid.cell.x * static_cast<float>(grid.columns);
  collected->SetSize({room.x, height * static_cast<float>(rows)});
  if (rows == 1) collected->SetScale(std::min(1.02f * room.x / breadth, 1.8f));
  if (hidesChest) grid.gap = (room.x - breadth) / static_cast<float>(grid.columns - 1);
  for (auto& entry : entries) {
    Node& cell = collected->AddChild("Cell");
    RewardCard& small = RewardCardLayout(cell, "Reward_" + std::to_string(entry.Id));
    small.node.Stretch();
    Fill(small, entry);
    RewardCard& large = RewardCardLayout(*pile, "Seen");
    large.node.SetSize(card->node.Size()).SetPosition(kWings);
    Fill(large, entry);
  }
  collected->SetPosition(kWings);
  summaryTitle->SetActive(false);
}

const JsonObject* GachaRewardView::CatalogItem(int id) const {
  const Json* items = catalog ? Find(*catalog, "Items") : nullptr;
  if (items && items->is_array())
    for (const Json& item : items->get_array())
      if (IntOf(Find(item, "ItemId")) == id) return item.if_object();
  return nullptr;
}

RewardCard::Kind GachaRewardView::KindOf(const Entry& entry) const {
  using enum RewardCard::Kind;
  if (entry.Id == 0) return Resource;
  const JsonObject* item = CatalogItem(entry.Id);
  std::string rarity = item ? TextOf(Find(*item, "Rarity")) : "";
  return rarity == "Legendary" ? Legendary : rarity == "Epic" ? Epic : rarity == "Rare" ? Rare : Common;
}

void GachaRewardView::Fill(RewardCard& target, const Entry& entry) const {
  auto index = static_cast<size_t>(entry.Id - 1);
  target.Fill(KindOf(entry),
              entry.Id == 0          ? coinIcon
              : index < icons.size() ? icons[index]
                                     : Picture(),
              entry.Count);
}

void GachaRewardView::Reveal(int index) {
  if (index < 0 || index >= static_cast<int>(entries.size())) return;
  const Entry& entry = entries[static_cast<size_t>(index)];
  if (index > 0) PutAside(static_cast<size_t>(index - 1));
  Fill(*card, entry);
  card->node.SetActive(true);
  texts->SetActive(true);
  coins->SetActive(entry.Id == 0);
  coinBalance->SetText(Amount(CurrencyManager::Coin()));
  auto kind = KindOf(entry);
  rarityLabel->SetText(RarityName(kind));
  Glow(kind);
  Celebrate(kind);
  if (entry.Id == 0) {
    nameLabel->SetText("طلا");
    subjectLabel->SetText("سکه‌های طلای شما");
  } else {
    const JsonObject* item = CatalogItem(entry.Id);
    nameLabel->SetText(PersianTitle(item ? Find(*item, "Title") : nullptr, fmt::format("آیتم {}", entry.Id)));
    subjectLabel->SetText("آیتم قصر");
  }
  ShowHint();
}

void GachaRewardView::ShowSummary() {
  card->node.SetActive(false);
  texts->SetActive(false);
  pile->SetActive(false);
  isSummary = true;
  collected->SetPosition(hidesChest ? kTallSummaryPlace : kSummaryPlace);
  if (hidesChest) Tween(*chestParent).Fade(0, 0.4f).Unscaled();
  summaryTitle->SetActive(!entries.empty());
  Glow(RewardCard::Kind::Resource);
  Celebrate(RewardCard::Kind::Rare);
  ShowHint();
}

void GachaRewardView::Tapped() {
  if (finished) {
    if (!entries.empty() && entries[0].Id == 0) LetFly(*collected->Child(0), entries[0].Count, Token::Coin);
    return Leave();
  }
  bool isClosed = animationController->CardsThrown() == 0;
  animationController->OnChestButtonPressed();
  if (!isClosed) return;
  BurstOpen();
  hint->SetText("");
}

void GachaRewardView::ShowHint() {
  auto count = static_cast<int>(entries.size());
  int thrown = animationController->CardsThrown();
  hint->SetText(finished         ? "برای بستن بزنید"
                : isSummary      ? ""
                : thrown == 0    ? "برای باز کردن بزنید"
                : thrown < count ? fmt::format("کارت {} از {}", thrown, count)
                                 : "همه را با هم ببینید");
}

}  // namespace economy
