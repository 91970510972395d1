// Coins, notes, stars and cups that fly from where they were won into the counters above.
#pragma once

#include "platform/Random.h"
#include "platform/objects/Node.h"
#include "platform/ui/Image.h"

namespace economy {

class CurrencyVFXManager : public Component {
 public:
  static inline Ref<CurrencyVFXManager> Instance;
  enum class CurrencyType { Coin, Cash, XP, Trophy };
  enum class AnimStyle { Burst, Fountain };

  Ref<Node> coinUITarget, cashUITarget, xpUITarget, trophyUITarget;
  Picture coinSprite, cashSprite, xpSprite, trophySprite;
  int maxVisualTokens = 15;
  float spreadRadius = 150, punchScaleMultiplier = 1.2f, punchDuration = 0.2f;

  // `start` in units of the canvas. Progress goes from 0 to 1 as they arrive.
  void PlayCurrencyVFX(Vec2 start, int actualAmount, CurrencyType type, AnimStyle style,
                       Callback<> onAllTokensReached = {}, Callback<float> onProgress = {});

  void OnCreate() override { Instance = *this; }

 private:
  void Launch(const Picture& sprite, Vec2 start, Vec2 offset, Node& target, float delay,
              std::function<void()> arrived);
  void Punch(Node& target) const;
  KnuthRandom random{1};
};

// Where tokens start that come out of something.
inline Vec2 MiddleOf(const Node& node) { return node.LocalToWorld(node.LocalRect().Center()); }

// Over everything else; the counters are those of the menu's header.
CurrencyVFXManager& CurrencyVFXLayout(Node& screen);

}  // namespace economy
