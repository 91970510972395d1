// Coins, cash, XP and trophies that fly from where they were won into their counter.
#pragma once

#include "platform/Random.h"
#include "platform/objects/Node.h"
#include "platform/ui/Image.h"

namespace ui_kit {

class CurrencyVFXManager : public Component {
 public:
  static inline Ref<CurrencyVFXManager> Instance;  // the scene's first; later ones remove themselves
  enum class CurrencyType { Coin, Cash, XP, Trophy };
  enum class AnimStyle { Burst, Fountain };

  // Where they fly to; counters register themselves with FliesTo.
  static inline Ref<Node> coinUITarget, cashUITarget, xpUITarget, trophyUITarget;

  Picture coinSprite, cashSprite, xpSprite, trophySprite;
  // Sounds of UIAudioManager, when they burst out and when one arrives.
  std::string coinBurstSound = "CoinBurst", coinCollectSound = "CoinCollect";
  std::string cashBurstSound = "CashBurst", cashCollectSound = "CashCollect";
  std::string xpBurstSound = "XPBurst", xpCollectSound = "XPCollect";
  std::string trophyBurstSound = "TrophyBurst", trophyCollectSound = "TrophyCollect";
  int maxVisualTokens = 15;
  float spreadRadius = 150, punchScaleMultiplier = 1.2f, punchDuration = 0.2f;
#ifdef NDEBUG
  bool enableTesting = false;
#else
  bool enableTesting = true;  // the keys Space, C, X and T play one, unless a text field has the focus
#endif

  // `start` is in units of the canvas. The progress goes from 0 to 1 as they arrive; without a visible
  // counter of this kind it is 1 at once.
  void PlayCurrencyVFX(Vec2 start, int actualAmount, CurrencyType type, AnimStyle style,
                       Callback<> onAllTokensReached = {}, Callback<float> onProgress = {});

  void OnCreate() override;
  void OnFrame() override;

 private:
  void Launch(const Picture& sprite, Vec2 start, Vec2 offset, Node& target, float delay,
              std::function<void()> arrived);
  void Punch(Node& target) const;
  void Sound(const std::string& name);
  double departsAt = 0;  // when the last of those that fly now leaves for its counter
  double heardAt = -1;
  float loudness = 1;
  KnuthRandom random{1};
};
// The middle of a node, also of one that was shown in this frame: where tokens start.
Vec2 MiddleOf(Node& node);

using Token = CurrencyVFXManager::CurrencyType;

// Over everything else on the screen.
CurrencyVFXManager& CurrencyVFXLayout(Node& screen);

// Makes a counter's picture the target for this currency while it is visible. Of several, the one that was
// shown last is used.
Node& FliesTo(Node& counter, Token type);

// Plays one from the middle of a node. Without a manager the progress is 1 at once.
void LetFly(Node& from, int amount, Token type,
            CurrencyVFXManager::AnimStyle style = CurrencyVFXManager::AnimStyle::Burst,
            Callback<> onAllTokensReached = {}, Callback<float> onProgress = {});

}  // namespace ui_kit
