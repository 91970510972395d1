// A chest is opened: what comes out of it, card by card.
#include "economy/GachaRewardView.h"
#include "platform/ui/Headless.h"
#include "shell/ShellScenes.h"
#include "tools/gallery/Page.h"
#include "ui_kit/Goods.h"

using namespace platform;
using namespace ui_kit;
using namespace economy;

namespace {

struct Prize {
  const char *name, *rarity, *subject, *picture;
  RewardCard::Kind kind;
  int count;
};
constexpr Prize kPrizes[] = {
    {"طلا", "کارت منابع", "سکه‌های طلای شما", "Shop/Coins2", RewardCard::Kind::Resource, 850},
    {"کوسن ابریشمی", "معمولی", "آیتم قصر", "Palace/Cushion", RewardCard::Kind::Common, 12},
    {"فرش گرد", "کمیاب", "آیتم قصر", "Palace/RugRound", RewardCard::Kind::Rare, 4},
    {"سماور", "حماسی", "آیتم قصر", "Palace/SamovarStand", RewardCard::Kind::Epic, 2},
    {"طاووس", "افسانه‌ای", "آیتم قصر", "Palace/Peacock6", RewardCard::Kind::Legendary, 1}};

Picture PictureOf(const Prize& prize) { return Picture::Load(std::string("Pictures/") + prize.picture); }

void Opening(Node& screen) {
  shell::MakeKeptObjects();
  auto& view = GachaRewardLayout(screen);
  view.chestParent->Find("RibbonTXT")->Get<Label>()->SetText("صندوق طلایی");
  for (auto& prize : kPrizes)
    RewardCardLayout(*view.collected, prize.name).Fill(prize.kind, PictureOf(prize), prize.count);
}

// The moment `seconds` after a tap has thrown this card.
std::function<void()> Throw(int index, double seconds) {
  return [=] {
    auto& view = Its<GachaRewardView>();
    const Prize& prize = kPrizes[index];
    view.card->Fill(prize.kind, PictureOf(prize), prize.count);
    view.Glow(prize.kind);
    view.nameLabel->SetText(prize.name);
    view.rarityLabel->SetText(prize.rarity);
    view.subjectLabel->SetText(prize.subject);
    view.coins->SetActive(index == 0);
    view.coins->GetInChildren<Label>()->SetText(Amount(13250));
    view.animationController->chestAnimator->Play("ChestThrow");
    view.animationController->cardsAnimator->Play("CardThrow");
    Headless::Advance(seconds);
  };
}

void Closed(float seconds) {
  auto& view = Its<GachaRewardView>();
  view.card->node.SetActive(false);
  view.node.Find("Texts")->SetActive(false);
  view.hint->SetText("برای باز کردن بزنید");
  auto& chest = *view.animationController->chestAnimator;
  chest.Play("ChestOpening", seconds / chest.ClipLength("ChestOpening"));
  chest.Stop();
}

void Summary() {
  Throw(4, 0.8)();
  auto& view = Its<GachaRewardView>();
  view.collected->SetActive(true);
  view.summaryTitle->SetActive(true);
  view.card->node.SetActive(false);
  view.node.Find("Texts")->SetActive(false);
  view.animationController->chestAnimator->Play("ChestFinish");
  view.animationController->cardsAnimator->Play("CardFinish");
}

const AddPages kPages{
    {"ChestOpening0Closed", Opening, [] { Closed(0); }},
    {"ChestOpening1Bursting", Opening, [] { Closed(0.66f); }},
    {"ChestOpening2Throw", Opening, Throw(0, 0.14), 0.01},
    {"ChestOpening3Coins", Opening, Throw(0, 1)},
    {"ChestOpening4Epic", Opening, Throw(3, 1)},
    {"ChestOpening5Legendary", Opening, Throw(4, 1)},
    {"ChestOpening6Summary", Opening, Summary},
};

}  // namespace
