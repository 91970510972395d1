#include "economy/GachaRewardView.h"
#include "economy/MenuChestSlots.h"
#include "platform/motion/Tween.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Softness.h"
#include "ui_kit/Sparks.h"
#include "ui_kit/UIAudioManager.h"

namespace economy {
namespace {

constexpr Vec2 kDesigned{1080, 1860};
constexpr Vec2 kCardPlace{0, 150}, kCardSize{500, 700};
// Places of the chest: closed, open, and below the summary of all cards.
constexpr Vec2 kClosedPlace{0, -30}, kChestPlace{0, -506}, kLastPlace{0, -550};
constexpr float kLight = 1700, kRays = 2100;  // behind it all
constexpr float kChestSize = 560, kClosedScale = 1.4f, kOpenScale = 0.8f, kLastScale = 0.74f;

struct KindLook {
  const char* frame;
  Color light;
};
constexpr KindLook kKinds[] = {{"RarityRare", Rgb(0xE0A02E)},
                               {"RarityCommon", Rgb(0x6F8BB8)},
                               {"RarityRare", Rgb(0x2A9DB0)},
                               {"RarityEpic", Rgb(0x8A5BE0)},
                               {"RarityLegendary", Rgb(0xE8842E)}};
const KindLook& Look(RewardCard::Kind kind) { return kKinds[static_cast<size_t>(kind)]; }

// --- Motion. Each clip sets all that it moves, so that every moment can be shown.

void ShowOpen(Node& chests, bool open) {
  for (auto& chest : chests.Children())
    if (Node* lid = chest->FindChild("Open")) {
      lid->SetActive(open);
      chest->NeedChild("Closed").SetActive(!open);
    }
}

constexpr float kLidOpens = 0.62f, kCardTurns = 0.52f;  // seconds into their clips

void ChestOpens(Node& chests, float t) {
  ShowOpen(chests, t >= kLidOpens);
  float way = Keyed({{0.8f, 0}, {1.1f, 1, Ease::InOutCubic}}, t), size = Lerp(kClosedScale, kOpenScale, way);
  chests.SetPosition(Lerp(kClosedPlace, kChestPlace, way));
  chests.SetTurn(Keyed({{0, 0}, {0.08f, 4}, {0.18f, -5}, {0.28f, 6}, {0.38f, -6}, {0.48f, 0}}, t));
  chests.SetScale({size * Keyed({{0.48f, 1}, {0.6f, 1.12f}, {0.7f, 0.92f}, {0.9f, 1, Ease::OutBack}}, t),
                   size * Keyed({{0.48f, 1}, {0.6f, 0.8f}, {0.7f, 1.16f}, {0.9f, 1, Ease::OutBack}}, t)});
}

void ChestThrows(Node& chests, float t) {
  ShowOpen(chests, true);
  chests.SetPosition(kChestPlace);
  chests.SetScale({kOpenScale * Keyed({{0, 1}, {0.1f, 1.1f}, {0.2f, 0.94f}, {0.4f, 1, Ease::OutBack}}, t),
                   kOpenScale * Keyed({{0, 1}, {0.1f, 0.86f}, {0.2f, 1.1f}, {0.4f, 1, Ease::OutBack}}, t)});
}

// The chest moves down to make room for the summary.
void ChestStepsBack(Node& chests, float t) {
  float way = Keyed({{0, 0}, {0.4f, 1, Ease::OutBack}}, t);
  chests.SetPosition(Lerp(kChestPlace, kLastPlace, way));
  chests.SetScale(Lerp(kOpenScale, kLastScale, way));
}

// The card rises from the chest face down, and then turns over.
void CardRises(Node& cards, float t) {
  Node& card = cards.NeedChild("ChestCard_IMG");
  card.SetPosition(
      Lerp(kChestPlace + Vec2{0, 90}, kCardPlace, Keyed({{0, 0}, {0.42f, 1, Ease::OutBack}}, t)));
  float size = Keyed({{0, 0.12f}, {0.34f, 1, Ease::OutQuad}, {0.54f, 1.1f}, {0.72f, 1}}, t);
  card.SetScale(size);
  float turn = Keyed({{0, 215}, {0.36f, 180, Ease::OutQuad}, {0.66f, 0, Ease::InOutCubic}}, t);
  card.SetTurnY(turn);
  card.NeedChild("Back").SetActive(turn > 90);
  card.SetTurn(Keyed({{0, -24}, {0.42f, 0, Ease::OutBack}}, t));
  cards.NeedChild("Texts").GetOrAdd<FadeGroup>().SetAlpha(Keyed({{0.56f, 0}, {0.76f, 1}}, t));
}

// The place of a card that has been seen, on the pile beside the chest.
Pose OnPile(size_t index) {
  auto number = static_cast<float>(index);
  return {{394 - 5 * number, -520 + 11 * number},
          Keyed({{0, -8}, {1, 6}, {2, -3}}, std::fmod(number, 3.f)),
          {0.32f, 0.32f}};
}

// The cards move from the pile and from the middle to their places in the summary.
void CardsGather(Node& cards, float t) {
  Node& grid = cards.NeedChild("CardsCollectedParent");
  size_t count = grid.ChildCount();
  for (size_t i = 0; i < count; ++i) {
    Node &cell = *grid.Child(i), &card = *cell.Child(0);
    Pose from = i + 1 < count ? OnPile(i) : Pose{kCardPlace};
    float delay = 0.4f * static_cast<float>(i) / static_cast<float>(count);
    float way = Keyed({{delay, 0}, {delay + 0.45f, 1, Ease::InOutCubic}}, t);
    card.SetPosition(cell.WorldToLocal(cards.LocalToWorld(from.position)) * (1 - way));
    card.SetTurn(from.turn * (1 - way));
    card.SetScale(Lerp(from.scale.x * kCardSize.x / (cell.RectSize().x * grid.Scale().x), 1.f, way));
  }
}

// --- Places

Node& Chest(Node& chests, const char* name, const std::string& picture) {
  Node& chest = Box(chests, name, {kChestSize, kChestSize});
  Idles(Icon(chest, Picture::Load("Pictures/Chests/" + picture), {kChestSize, kChestSize}, "Closed").node,
        Tremble);
  Icon(chest, Picture::Load("Pictures/Chests/" + picture + "Open"), {kChestSize, kChestSize}, "Open")
      .node.SetActive(false);
  return chest;
}

Label& Line(Node& parent, const char* name, float y, float size, TextWeight weight) {
  Label& label = Sized(Large(parent, "", name), size, weight);
  label.node.SetPosition({0, y}).SetSize({980, size * 1.7f});
  return label;
}

// Anchors the node between these fractions of its parent.
Node& Within(Node& node, Vec2 low, Vec2 high) { return node.SetAnchors(low, high).SetSize({0, 0}); }

void Sparkle(Node& parent, Vec2 place, float size, float delay) {
  Node& sparkle = Icon(parent, Picture::Load("Pictures/Rewards/Sparkle"), {size, size}, "Sparkle").node;
  Idles(sparkle.SetPosition(place), [delay](Node& node, float seconds) {
    node.SetScale(0.55f + 0.45f * std::sin((seconds + delay) * 4.2f));
  });
}

}  // namespace

Node& GachaRewardPrelude(Node& screen) {
  Node& place = screen.AddChild("ChestRewardPrelude").Stretch();
  Node& whole = Fitted(place, kDesigned);
  auto show = [&](const char* picture, float size, bool isLight) {
    Image& image = Icon(whole, Picture::Load(picture), {size, size});
    image.light = isLight;
    image.node.SetPosition({0, 2400});
  };
  show("Pictures/Light", kLight, true);
  show("Pictures/Rewards/Rays", kRays, true);
  for (auto* chest : {"Wooden", "Silver", "Golden", "Magical"})
    show((std::string("Pictures/Chests/") + chest).c_str(), kChestSize * kClosedScale, false);
  place.SetActive(false);
  return place;
}

RewardCard& RewardCardLayout(Node& parent, std::string name) {
  Node& card = parent.AddChild(std::move(name));
  return card.Add<RewardCard>([&](RewardCard& parts) {
    parts.frame = Icon(card, {}, {}, "Frame");
    Within(parts.frame->node, {0.025f, 0.02f}, {0.975f, 0.98f});
    parts.subject = Icon(card, {}, {}, "CardSubjectIMG");
    Within(parts.subject->node, {0.13f, 0.27f}, {0.87f, 0.82f});
    Node& plate = Within(card.AddChild("Count"), {0.2f, 0.125f}, {0.8f, 0.25f});
    plate.Add<Surface>(
        [](Surface& surface) { surface.look = {.color = Rgb(0x0B1220, 0.74f), .radius = 200}; });
    parts.count = Sized(Large(plate, ""), 60, TextWeight::Black);
    parts.count->minSize = 20;
    parts.count->style.color = {1, 1, 1};
    parts.count->style.wrap = false;
    Within(parts.count->node, {0.06f, 0.04f}, {0.94f, 0.96f});
  });
}

void RewardCard::Fill(Kind kind, Picture picture, int number) {
  frame->SetPicture(Picture::Load(std::string("Pictures/Rewards/") + Look(kind).frame));
  subject->SetPicture(std::move(picture));
  count->SetText("×" + Amount(number));
}

namespace {

// A burst of light from there, which fills the screen and fades.
void Flash(Node& flash, Vec2 from, float alpha, float delay) {
  Tween(flash).Delay(delay).Unscaled().Then([&flash, from, alpha] {
    flash.SetPosition(from).SetScale(0.8f);
    flash.Get<FadeGroup>()->SetAlpha(alpha);
    Tween(flash).Scale(1.5f, 0.6f).Ease(Ease::OutCubic).Unscaled();
    Tween(flash).Fade(0, 0.6f).Unscaled();
  });
}

void Sound(Node& stage, const char* name, float delay) {
  Tween(stage).Delay(delay).Unscaled().Then([name] {
    if (UIAudioManager::Instance) UIAudioManager::Instance->PlaySound(name);
  });
}

}  // namespace

// The chest leaps forward from its place in the chest panel.
void GachaRewardView::Enter(Node& chest) {
  constexpr Vec2 kPanelPlace{0, 372};
  chest.SetPosition((kPanelPlace - kClosedPlace) * (1 / kClosedScale))
      .SetScale(500 / kChestSize / kClosedScale);
  Tween(chest).Move({0, 0}, 0.45f).Ease(Ease::OutBack).Unscaled();
  Tween(chest).Scale(1, 0.45f).Ease(Ease::OutBack).Unscaled();
  Flash(*flash, kPanelPlace, 0.5f, 0);
  Picture open = chest.NeedChild("Open").Get<Image>()->Shown();
  for (float scale : {kClosedScale, kOpenScale, kLastScale})
    Icon(*wings, open, Vec2{kChestSize, kChestSize} * scale, "Waiting");
  Icon(*wings, CardSpriteData::I().Back(), kCardSize, "Waiting");
}

void GachaRewardView::PutAside(size_t index) {
  Node& card = pile->Child(index)->SetPosition(kCardPlace);
  Pose place = OnPile(index);
  Tween(card).Move(place.position, 0.4f).Ease(Ease::OutCubic).Unscaled();
  Tween(card).Scale(place.scale, 0.4f).Ease(Ease::OutCubic).Unscaled();
  Tween(card).Turn(place.turn, 0.4f).Unscaled();
}

// The last picture fades out over the menu; until then it keeps hasty taps from the menu's buttons.
void GachaRewardView::Leave() {
  Node& last = *scene;
  last.SetParent(*node.Parent());
  last.Add<FadeGroup>();
  Tween(last).Fade(0, 0.25f).Unscaled().Then([&last] { last.Destroy(); });
  node.Destroy();
}

void GachaRewardView::BurstOpen() {
  constexpr Vec2 kMouth{0, 30};
  Flash(*flash, kMouth, 1, kLidOpens);
  ThrowSparks(*sparks, Picture::Load(kCoin), kMouth, 24, 1300, 84, kLidOpens, true);
  ThrowSparks(*sparks, Picture::Load("Pictures/Rewards/Sparkle"), kMouth, 14, 1000, 90, kLidOpens, true);
}

void GachaRewardView::Celebrate(RewardCard::Kind kind) {
  struct Party {
    int sparks;
    float flash, tremor;
    const char* sound;
  };
  constexpr Party kParties[] = {{10, 0, 0, "CoinBurst"},
                                {6, 0, 0, nullptr},
                                {12, 0.15f, 0, nullptr},
                                {22, 0.4f, 10, "XPBurst"},
                                {34, 0.75f, 18, "TrophyBurst"}};
  const Party& party = kParties[static_cast<size_t>(kind)];
  ThrowSparks(*sparks, Picture::Load("Pictures/Rewards/Sparkle"), kCardPlace, party.sparks, 1500, 92,
              kCardTurns);
  if (party.flash > 0) Flash(*flash, kCardPlace, party.flash, kCardTurns);
  if (party.tremor > 0) Tween(*stage).Shake(party.tremor, 0.4f).Delay(kCardTurns).Unscaled();
  if (party.sound) Sound(*stage, party.sound, kCardTurns);
}

void GachaRewardView::Glow(RewardCard::Kind kind) {
  Tween(light->node).Tint(Look(kind).light.WithAlpha(0.85f), 0.4f).Unscaled();
  ShapeLook look = rarityPlate->look;
  look.color = Look(kind).light;
  rarityPlate->SetLook(look);
  rarityLabel->SetTextColor(kind == RewardCard::Kind::Epic ? Color{1, 1, 1} : Rgb(0x14100A));
}

GachaRewardView& GachaRewardLayout(Node& parent) {
  Node& root = parent.AddChild("ChestReward").Stretch();
  Node& scene = root.AddChild("Scene").Stretch();
  scene.Add<Surface>([](Surface& sky) { sky.look = {.color = Rgb(0x3A2A78), .lower = Rgb(0x0D0B22)}; });
  auto& view = root.Add<GachaRewardView>();
  auto& controller = root.Add<ChestAnimationController>();
  view.animationController = controller;

  Node& whole = Fitted(scene, kDesigned);
  view.scene = scene;
  view.stage = whole;
  view.wings = whole.AddChild("Wings").SetPosition(GachaRewardView::kWings);
  view.light = Halo(whole, Rgb(0xE0A02E, 0.85f), kLight);
  view.light->node.SetPosition(kCardPlace);
  Rays(whole, Rgb(0xE9DBFF, 0.2f), kRays).node.SetPosition(kCardPlace);
  Node& chests = Box(whole, "GoldChestParent", {kChestSize, kChestSize});
  chests.Add<FadeGroup>();
  constexpr std::pair<const char*, const char*> kChests[] = {
      {"WoodenChest", "Wooden"},   {"SilverChest", "Silver"}, {"GoldeChest", "Golden"},
      {"MagicalChest", "Magical"}, {"GiantChest", "Giant"},   {"AfsaneiChest", "Legendary"},
      {"ShahaneChest", "Royal"}};
  for (auto& [name, picture] : kChests) Chest(chests, name, picture);
  Label& title = Ribbon(chests, "", kRibbonGold, 470);
  title.node.name = "RibbonTXT";
  view.ribbon = title;
  Sized(title, 38, TextWeight::Black).style.color = kInk;
  title.node.Parent()->SetAnchor({0.5f, 0}).SetPosition({0, 24}).SetSize({470, 96});
  Arrives(*title.node.Parent(), 0.25f);
  view.chestParent = chests;
  view.sparks = whole.AddChild("Sparks");  // behind the cards, whose pictures stay free

  view.pile = whole.AddChild("Pile");

  Node& cards = whole.AddChild("CardsParent").Stretch();
  view.card = RewardCardLayout(cards, "ChestCard_IMG");
  view.card->node.SetSize(kCardSize).SetPosition(kCardPlace);
  Within(Icon(view.card->node, CardSpriteData::I().Back(), {}, "Back").node, {0, 0}, {1, 1});
  Node& texts = cards.AddChild("Texts").Stretch();
  view.texts = texts;
  view.nameLabel = Gild(Line(texts, "ItemName", 690, 92, TextWeight::Black));
  Node& plate = Row(texts, {.padding = Insets::Sides(34, 4), .name = "Rarity"});
  Floating(plate).SetPosition({0, 580});
  view.rarityPlate = Lit(plate, Tones::kGold, 36);
  view.rarityPlate->look.lower = {0, 0, 0, 0};
  view.rarityLabel = Sized(Large(plate, "", "ItemRarety"), 36);
  view.rarityLabel->style.color = {1, 1, 1};
  view.subjectLabel = Line(texts, "ItemSubject", -238, 38, TextWeight::Medium);
  Node& balance = Row(texts, {.padding = Insets::Sides(34, 10), .name = "CoinBarIMG"});
  Floating(balance).SetPosition({0, 822});
  Lit(balance, Tones::kDeep, 42);
  view.coinBalance = Sum(balance, kCoin, "", 44);
  view.coins = balance;

  Node& collected =
      Grid(cards, {.columns = 4, .cell = {237, 331.8f}, .gap = 0, .name = "CardsCollectedParent"});
  collected.Get<GridGroup>()->lastRowCentred = true;
  collected.Get<GridGroup>()->rowGap = 0;
  collected.SetSize({948, 762});
  view.collected = collected;
  view.summaryTitle = Gild(Line(cards, "SummaryTitle", 670, 80, TextWeight::Black)).node;
  view.summaryTitle->Get<Label>()->SetText("همهٔ این‌ها مال شماست!");
  Arrives(*view.summaryTitle, 0.5f);
  view.hint = Line(whole, "Hint", -872, 40, TextWeight::Medium);
  view.hint->style.color = Rgb(0xBFD0E8);
  view.hint->style.persianDigits = true;

  constexpr Vec2 kSparkles[] = {{-450, 590}, {440, 790}, {-440, -330}, {450, -420}, {-470, 240}, {470, 290}};
  for (int i = 0; i < 6; ++i)
    Sparkle(whole, kSparkles[i], 70 + static_cast<float>(i % 3) * 24, static_cast<float>(i) * 0.23f);

  view.flash = Halo(whole, Rgb(0xFFF0CC), kLight).node;
  view.flash->Add<FadeGroup>().SetAlpha(0);
  Node& touch = root.AddChild("Button").Stretch();
  touch.Add<TouchSurface>();
  view.button = LeadsBack(Tappable(touch));

  controller.chestAnimator = chests.Add<Animator>([](Animator& animator) {
    animator.unscaled = true;
    animator.Add({"ChestOpening", 1.1f, ChestOpens});
    animator.Add({"ChestThrow", 0.4f, ChestThrows});
    animator.Add({"ChestFinish", 0.4f, ChestStepsBack});
  });
  controller.cardsAnimator = cards.Add<Animator>([](Animator& animator) {
    animator.unscaled = true;
    animator.Add({"CardThrow", 0.8f, CardRises});
    animator.Add({"CardFinish", 0.9f, CardsGather});
  });
  controller.chestOpeningAnimation = "ChestOpening";
  controller.chestThrowAnimation = "ChestThrow";
  controller.chestFinishAnimation = "ChestFinish";
  controller.cardThrowAnimation = "CardThrow";
  controller.cardFinishAnimation = "CardFinish";
  controller.chestOpeningSFX = AudioClip::Load("Sounds/ChestOpening");
  controller.chestThrowSFX = AudioClip::Load("Sounds/ChestThrow");
  controller.sparklesSFX = AudioClip::Load("Sounds/Sparkles");
  return view;
}

}  // namespace economy
