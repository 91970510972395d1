// The chest slots on the home page, with their countdowns.
#pragma once

#include "platform/Json.h"
#include "platform/motion/Animator.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class MenuChestSlots : public Component {
 public:
  struct SlotView {
    Ref<Image> chest;
    Ref<Label> time;
    Ref<Node> timerBackground, lockedPanel;
    Ref<Node> waits, canStart;    // on the locked panel, by whether the free timer is busy
    Ref<Node> empty, readyLight;  // shown without a chest, and behind a ready one
    Ref<Button> button;
    TextStyle defaultFont;
    bool showingReady = false;
    std::string chestId;  // as last drawn
  };
  std::vector<SlotView> slots;
  Picture wooden, silver, golden, magical;
  TextStyle readyFont;
  Clip readyIdle;  // shakes a ready chest

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnFocus(bool focused) override;
  void OnFrame() override;

 private:
  void Refresh();
  void DrawSlots();
  void DrawCountdowns();
  void ShowReady(SlotView& slot, bool ready) const;
  const JsonObject* ChestAt(size_t index) const;  // none in an empty slot
  Picture PictureOf(const std::string& chestType) const;
  void Tapped(size_t index);

  std::shared_ptr<const JsonObject> state;  // as last drawn
  Subscription changes;
  double nextTick = 0, nextRefresh = 0;  // unscaled
  bool refreshing = false;
};

MenuChestSlots& ChestSlotsLayout(Node& place);
// The shaking of a ready chest, at this time of its rhythm.
void Tremble(Node& chest, float seconds);

}  // namespace economy
