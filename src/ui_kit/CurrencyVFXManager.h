// Coins, notes, stars and cups that fly from where they were won into the counter that shows them.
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

  // Where they fly to. Counters say so themselves: see FliesTo.
  static inline Ref<Node> coinUITarget, cashUITarget, xpUITarget, trophyUITarget;

  Picture coinSprite, cashSprite, xpSprite, trophySprite;
  int maxVisualTokens = 15;
  float spreadRadius = 150, punchScaleMultiplier = 1.2f, punchDuration = 0.2f;
#ifdef NDEBUG
  bool enableTesting = false;
#else
  bool enableTesting = true;  // Space, C, X and T let some fly while nothing is being written
#endif

  // `start` in units of the canvas. The progress goes from 0 to 1 as they arrive; where no counter of this
  // kind is seen, it is 1 at once.
  void PlayCurrencyVFX(Vec2 start, int actualAmount, CurrencyType type, AnimStyle style,
                       Callback<> onAllTokensReached = {}, Callback<float> onProgress = {});

  void OnCreate() override;
  void OnFrame() override;

 private:
  void Launch(const Picture& sprite, Vec2 start, Vec2 offset, Node& target, float delay,
              std::function<void()> arrived);
  void Punch(Node& target) const;
  void Sound(const std::string& name);
  double departsAt = 0;  // when all that fly now have left for their counters
  double heardAt = -1;
  float loudness = 1;
  KnuthRandom random{1};
};
// Where tokens start that come out of something, also when it has just been shown.
Vec2 MiddleOf(Node& node);

using Token = CurrencyVFXManager::CurrencyType;

// Over everything else on the screen.
CurrencyVFXManager& CurrencyVFXLayout(Node& screen);

// For a counter's picture: whatever of this kind is won flies there while it is seen. Of several the one that
// was shown last counts.
Node& FliesTo(Node& counter, Token type);

// Lets them fly from the middle of a button, a card, a chest. Without a manager the progress is 1 at once.
void LetFly(Node& from, int amount, Token type,
            CurrencyVFXManager::AnimStyle style = CurrencyVFXManager::AnimStyle::Burst,
            Callback<> onAllTokensReached = {}, Callback<float> onProgress = {});

}  // namespace ui_kit
