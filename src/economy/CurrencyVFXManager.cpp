#include "economy/CurrencyVFXManager.h"

#include "platform/draw/Graphic.h"
#include "platform/motion/Tween.h"
#include "ui_kit/Goods.h"
#include "ui_kit/UIAudioManager.h"

namespace economy {
namespace {

void Sound(std::string_view name) {
  if (auto& audio = UIAudioManager::Instance) audio->PlaySound(name);
}

// Where a token goes first, before it flies to its counter.
Vec2 Spread(CurrencyVFXManager::AnimStyle style, int index, int tokens, float radius) {
  auto i = static_cast<float>(index), count = static_cast<float>(tokens);
  if (style == CurrencyVFXManager::AnimStyle::Burst)
    return Affine::Turn(360 * i / count).Apply({index % 2 ? 0.65f * radius : radius, 0});
  float across = tokens > 1 ? i / (count - 1) : 0.5f;
  return {radius * (2 * across - 1), radius * (index % 2 ? 0.8f : 1.2f)};
}

}  // namespace

void CurrencyVFXManager::PlayCurrencyVFX(Vec2 start, int actualAmount, CurrencyType type, AnimStyle style,
                                         Callback<> onAllTokensReached, Callback<float> onProgress) {
  struct Look {
    Ref<Node> target;
    const Picture& sprite;
    const char* name;
  };
  const Look looks[] = {{coinUITarget, coinSprite, "Coin"},
                        {cashUITarget, cashSprite, "Cash"},
                        {xpUITarget, xpSprite, "XP"},
                        {trophyUITarget, trophySprite, "Trophy"}};
  const Look& look = looks[static_cast<size_t>(type)];
  int tokens = std::min(actualAmount, maxVisualTokens);
  if (!look.target || !look.sprite || tokens <= 0) {
    onProgress(1);
    onAllTokensReached();
    return;
  }
  std::string name = look.name;
  Sound(name + "Burst");
  auto arrived = [=, this, count = std::make_shared<int>(0), target = look.target] {
    Sound(name + "Collect");
    if (target) Punch(*target);
    onProgress(static_cast<float>(++*count) / static_cast<float>(tokens));
    if (*count == tokens) onAllTokensReached();
  };
  for (int i = 0; i < tokens; ++i)
    Launch(look.sprite, start, Spread(style, i, tokens, spreadRadius), *look.target,
           0.35f + 0.02f * static_cast<float>(i), arrived);
}

void CurrencyVFXManager::Launch(const Picture& sprite, Vec2 start, Vec2 offset, Node& target, float delay,
                                std::function<void()> arrived) {
  Node& token = Icon(node, sprite, {92, 92}, "Token").node;
  token.SetWorldPosition(start);
  token.SetScale(0);
  token.SetActive(true);
  Tween(token).Scale(Lerp(0.85f, 1.15f, static_cast<float>(random.Fraction())), 0.3f).Ease(Ease::OutBack);
  Tween(token).MoveWorld(start + offset, 0.3f).Ease(Ease::OutQuad);
  Tween(token).Scale(0.4f, 0.45f).Delay(delay).Ease(Ease::InSine);
  Tween(token)
      .MoveWorld(target.LocalToWorld(target.LocalRect().Center()), 0.45f)
      .Delay(delay)
      .Ease(Ease::InBack)
      .Then([arrived = std::move(arrived), token = Ref<Node>(token)] {
        token->Destroy();
        arrived();
      });
}

void CurrencyVFXManager::Punch(Node& target) const {
  if (IsTweening(target)) return;
  target.SetScale(1);
  Tween(target).Scale(punchScaleMultiplier, punchDuration / 2).Ease(Ease::OutQuad).ThereAndBack(1);
}

CurrencyVFXManager& CurrencyVFXLayout(Node& screen) {
  Node& sky = screen.AddChild("FlyingTokens").Stretch();
  sky.Add<Canvas>([](Canvas& canvas) { canvas.order = 50; });
  return sky.Add<CurrencyVFXManager>([&](CurrencyVFXManager& tokens) {
    Node& header = *screen.Find("Header");
    tokens.coinUITarget = header.Find("Coins")->Find("Icon");
    tokens.cashUITarget = header.Find("Cash")->Find("Icon");
    tokens.coinSprite = Picture::Load("Pictures/Rewards/Coin");
    tokens.cashSprite = Picture::Load("Pictures/Rewards/Cash");
    tokens.xpSprite = Picture::Load("Pictures/Rewards/XP");
    tokens.trophySprite = Picture::Load(kTrophy);
  });
}

}  // namespace economy
