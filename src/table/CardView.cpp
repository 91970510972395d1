#include "table/CardView.h"

#include "platform/motion/Tween.h"
#include "platform/ui/Theme.h"
#include "ui_kit/CardSpriteData.h"

namespace table {
namespace {

constexpr Vec2 kShadowLying{3, -7}, kShadowFlying{26, -60};

}  // namespace

void CardView::Init(card_core::Card shown, bool isFaceUp) {
  card = shown;
  SetFaceUp(isFaceUp);
  haloEffect->SetActive(false);
  turnIndicatorRequested = isPickedUp = false;
  RefreshTurnIndicator();
  SetPlayable(true);
}

Picture CardView::PictureOf(card_core::Card card) {
  Picture own = *FaceSpriteOverride ? (*FaceSpriteOverride)(card) : Picture();
  if (own) return own;
  return card ? CardSpriteData::I().Get(card) : CardSpriteData::I().Back();
}

void CardView::SetFaceUp(bool faceUp) {
  isFaceUp = faceUp;
  Picture picture = PictureOf(faceUp ? card : card_core::Card());
  cardImage->SetPicture(picture);
  disabledOverlay->Get<Image>()->SetPicture(picture);
}

void CardView::SetPlayable(bool playable) { disabledOverlay->SetActive(!playable); }

void CardView::SetPickedUp(bool value) {
  isPickedUp = value;
  haloEffect->SetActive(value);
  RefreshTurnIndicator();
}

void CardView::KeepFinger(Vec2 finger, float rise) {
  constexpr float kMiss = 30;
  Vec2 at = node.WorldToLocal(finger);
  Rect rect = node.LocalRect();  // beyond it lie its neighbours
  Vec2 corner{std::max(at.x - kMiss, rect.x), std::max(at.y - kMiss, rect.y)};
  foot->SetWorldPosition(node.LocalToWorld(corner) - Vec2{0, rise});
}

void CardView::SetTurnIndicatorActive(bool value) {
  turnIndicatorRequested = value;
  RefreshTurnIndicator();
}

void CardView::SetMark(std::optional<Color> color) {
  cardImage->SetOutline(color ? std::optional(Image::Outline{*color, {6, 6}}) : std::nullopt);
}

void CardView::Land(float seconds) {
  CancelTweens(*shadow);
  shadow->SetPosition(kShadowFlying);
  Tween(*shadow).Move(kShadowLying, seconds).Ease(Ease::InQuad);
}

void CardView::RefreshTurnIndicator() { turnIndicator->SetActive(turnIndicatorRequested && !isPickedUp); }

namespace {

constexpr float kCorner = 16;

Node& Around(Node& card, const char* name, Color color, float reach, float inset = 0) {
  Node& node = card.AddChild(name).Stretch(inset, inset, inset, inset);
  node.Add<Surface>([&](Surface& surface) {
    surface.look = {.color = color, .radius = kCorner, .softness = reach};
    surface.takesTouches = false;
  });
  return node;
}

}  // namespace

CardView& MakeCard(Node& parent) {
  Node& node = parent.AddChild("Card").SetSize(CardView::kSize);
  CardView& view = node.Add<CardView>();
  view.shadow = Around(node, "Shadow", {0, 0.02f, 0, 0.42f}, 20).SetPosition(kShadowLying);
  view.turnIndicator = Around(node, "TurnIndicator", {1, 0.88f, 0.5f, 0.75f}, 22);
  view.haloEffect = Around(node, "Halo", {1, 0.84f, 0.4f}, 34);
  view.foot = view.haloEffect->AddChild("Foot").SetPivot({0, 0}).SetSize({60, 80});
  view.foot->Add<TouchSurface>();
  view.cardImage = node.AddChild("Face").Stretch().Add<Image>();
  Node& overlay = node.AddChild("Disabled").Stretch();
  overlay.Add<Image>([](Image& image) {
    image.color = {0.1f, 0.085f, 0.035f, 0.36f};  // a shade in the card's own shape
    image.takesTouches = false;
  });
  view.disabledOverlay = overlay;
  return view;
}

}  // namespace table
