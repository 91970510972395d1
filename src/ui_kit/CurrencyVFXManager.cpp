#include "ui_kit/CurrencyVFXManager.h"

#include <cmath>
#include <numbers>

#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"
#include "ui_kit/Goods.h"
#include "ui_kit/UIAudioManager.h"

namespace ui_kit {
namespace {

// Where a token goes first, before it flies to its counter.
Vec2 Spread(CurrencyVFXManager::AnimStyle style, int index, int tokens, float radius) {
  auto i = static_cast<float>(index), count = static_cast<float>(tokens);
  if (style == CurrencyVFXManager::AnimStyle::Burst)
    return Affine::Turn(360 * i / count).Apply({index % 2 ? 0.65f * radius : radius, 0});
  float across = tokens > 1 ? i / (count - 1) : 0.5f;
  return {radius * (2 * across - 1), radius * (index % 2 ? 0.8f : 1.2f)};
}

Ref<Node>& TargetOf(Token type) {
  switch (type) {
    case Token::Cash: return CurrencyVFXManager::cashUITarget;
    case Token::XP: return CurrencyVFXManager::xpUITarget;
    case Token::Trophy: return CurrencyVFXManager::trophyUITarget;
    default: return CurrencyVFXManager::coinUITarget;
  }
}

class Counter : public Component {
 public:
  Token type = Token::Coin;

  void OnEnable() override { before = std::exchange(TargetOf(type), node); }
  void OnDisable() override {
    if (TargetOf(type).Get() == &node) TargetOf(type) = before;
  }

 private:
  Ref<Node> before;
};

}  // namespace

Vec2 MiddleOf(Node& node) {
  LayoutNow(node);
  return node.LocalToWorld(node.LocalRect().Center());
}

void CurrencyVFXManager::OnCreate() { TakePlace(Instance, *this); }

void CurrencyVFXManager::OnFrame() {
  if (!enableTesting || Input::Selected()) return;
  Vec2 middle = MiddleOf(node);
  if (Input::WasPressed(Key::Space)) PlayCurrencyVFX(middle, 1500, Token::Coin, AnimStyle::Burst);
  if (Input::WasPressed(Key::C)) PlayCurrencyVFX(middle, 20, Token::Cash, AnimStyle::Fountain);
  if (Input::WasPressed(Key::X)) PlayCurrencyVFX(middle, 50, Token::XP, AnimStyle::Fountain);
  if (Input::WasPressed(Key::T)) PlayCurrencyVFX(middle, 30, Token::Trophy, AnimStyle::Burst);
}

void CurrencyVFXManager::PlayCurrencyVFX(Vec2 start, int actualAmount, CurrencyType type, AnimStyle style,
                                         Callback<> onAllTokensReached, Callback<float> onProgress) {
  struct Look {
    const Picture& sprite;
    const std::string &burst, &collect;
  };
  const Look looks[] = {{coinSprite, coinBurstSound, coinCollectSound},
                        {cashSprite, cashBurstSound, cashCollectSound},
                        {xpSprite, xpBurstSound, xpCollectSound},
                        {trophySprite, trophyBurstSound, trophyCollectSound}};
  const Look& look = looks[static_cast<size_t>(type)];
  Ref<Node> target = TargetOf(type);
  int tokens = std::min(actualAmount, maxVisualTokens);
  if (!target || !target->IsVisible() || !look.sprite || tokens <= 0) {
    onProgress(1);
    onAllTokensReached();
    return;
  }
  Sound(look.burst);
  // All burst out together; then one kind after another flies home.
  constexpr float kRests = 0.35f, kBetween = 0.02f;
  float wait = std::max(static_cast<float>(departsAt - Clock::Time()), 0.f);
  departsAt = Clock::Time() + wait + kBetween * static_cast<float>(tokens);
  auto arrived = [=, this, sound = look.collect, count = std::make_shared<int>(0)] {
    Sound(sound);
    if (target) Punch(*target);
    onProgress(static_cast<float>(++*count) / static_cast<float>(tokens));
    if (*count == tokens) onAllTokensReached();
  };
  for (int i = 0; i < tokens; ++i)
    Launch(look.sprite, start, Spread(style, i, tokens, spreadRadius), *target,
           wait + kRests + kBetween * static_cast<float>(i), arrived);
}

// A shower of them would roar: few are heard, each softer than the one before.
void CurrencyVFXManager::Sound(const std::string& name) {
  constexpr double kBetween = 0.07, kNewShower = 0.6;
  double silence = Clock::Time() - heardAt;
  if (silence < kBetween) return;
  loudness = silence > kNewShower ? 1 : loudness * 0.88f;
  heardAt = Clock::Time();
  if (auto& audio = UIAudioManager::Instance) audio->PlaySound(name, loudness);
}

void CurrencyVFXManager::Launch(const Picture& sprite, Vec2 start, Vec2 offset, Node& target, float delay,
                                std::function<void()> arrived) {
  Node& token = Box(node, "Token", {92, 92});
  Node& picture = Icon(token, sprite, {92, 92}).node;
  token.SetWorldPosition(start);
  token.SetScale(0);
  token.SetActive(true);
  // Each bobs around its place as it likes: so they are a handful, not rows.
  auto between = [this](float from, float to) {
    return Lerp(from, to, static_cast<float>(random.Fraction()));
  };
  Vec2 bow{between(-0.45f, 0.45f) * spreadRadius, between(-0.35f, 0.6f) * spreadRadius};
  float lean = between(-50, 50);
  Tween(picture).Number(0, 1, delay + 0.45f, [&picture, bow, lean](float way) {
    float part = std::sin(way * std::numbers::pi_v<float>);
    picture.SetPosition(bow * part).SetTurn(lean * part);
  });
  Tween(token).Scale(Lerp(0.85f, 1.15f, static_cast<float>(random.Fraction())), 0.3f).Ease(Ease::OutBack);
  Tween(token).MoveWorld(start + offset, 0.3f).Ease(Ease::OutQuad);
  Tween(token).Scale(0.4f, 0.45f).Delay(delay).Ease(Ease::InSine);
  Tween(token)
      .MoveWorld(MiddleOf(target), 0.45f)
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
    tokens.coinSprite = Picture::Load("Pictures/Rewards/Coin");
    tokens.cashSprite = Picture::Load("Pictures/Rewards/Cash");
    tokens.xpSprite = Picture::Load("Pictures/Rewards/XP");
    tokens.trophySprite = Picture::Load(kTrophy);
  });
}

Node& FliesTo(Node& counter, Token type) {
  counter.Add<Counter>([&](Counter& place) { place.type = type; });
  return counter;
}

void LetFly(Node& from, int amount, Token type, CurrencyVFXManager::AnimStyle style,
            Callback<> onAllTokensReached, Callback<float> onProgress) {
  if (auto& manager = CurrencyVFXManager::Instance)
    return manager->PlayCurrencyVFX(MiddleOf(from), amount, type, style, std::move(onAllTokensReached),
                                    std::move(onProgress));
  onProgress(1);
  onAllTokensReached();
}

}  // namespace ui_kit
