// The rewards of an opened chest: one card for each tap, then all of them together.
#pragma once

#include "economy/ChestAnimationController.h"
#include "platform/Json.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

// A card of the chest: large while it is revealed, small in the summary.
class RewardCard : public Component {
 public:
  enum class Kind { Resource, Common, Rare, Epic, Legendary };
  Ref<Image> frame, subject;
  Ref<Label> count;
  void Fill(Kind kind, Picture picture, int number);
};

class GachaRewardView : public Component {
 public:
  struct Entry {
    int Id, Count;  // 0: coins, n: the palace's piece n
  };

  // `reward` is {"Coin": 150, "Cards": {"7": 2}}.
  void Configure(const JsonObject& reward, const std::string& chestType, std::vector<Picture> itemIcons,
                 Picture rewardCoinIcon);

  // Out of sight. Cards wait there so that their pictures are drawn before they are needed.
  static constexpr Vec2 kWings{0, 1700};

  Ref<ChestAnimationController> animationController;
  Ref<Node> scene, stage, wings, pile, sparks, flash, chestParent, collected, texts, coins, summaryTitle;
  Ref<RewardCard> card;
  Ref<Label> nameLabel, rarityLabel, subjectLabel, coinBalance, ribbon, hint;
  Ref<Image> light;  // in the colour of the card, like the plate of its rarity
  Ref<Surface> rarityPlate;
  Ref<Button> button;

 private:
  void BuildSummary();
  void Fill(RewardCard& target, const Entry& entry) const;
  void Reveal(int index);
  void ShowSummary();
  void Tapped();
  void ShowHint();
  // Light, sparks and a tremor for the card that has come out, more for rarer ones. In GachaRewardLayout.cpp.
  void Glow(RewardCard::Kind kind);
  void Celebrate(RewardCard::Kind kind);
  void BurstOpen();
  void Enter(Node& chest);
  void PutAside(size_t index);
  void Leave();
  const JsonObject* CatalogItem(int id) const;
  RewardCard::Kind KindOf(const Entry& entry) const;

  std::vector<Entry> entries;
  std::vector<Picture> icons;
  Picture coinIcon;
  std::shared_ptr<const JsonObject> catalog;
  bool isSummary = false, finished = false, hidesChest = false;
};

GachaRewardView& GachaRewardLayout(Node& parent);
// Draws the large pictures of the first moment in advance, out of sight, while it is active: they take longer
// than one frame.
Node& GachaRewardPrelude(Node& screen);
RewardCard& RewardCardLayout(Node& parent, std::string name);  // its parts follow the size of its node

}  // namespace economy
