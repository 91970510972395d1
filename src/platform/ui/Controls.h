// What a player can tap: buttons, switches, choices, sliders.
#pragma once

#include <string>
#include <vector>

#include "platform/input/Keys.h"
#include "platform/input/Pointer.h"
#include "platform/objects/Node.h"
#include "platform/ui/Image.h"

namespace platform {

class Label;

// Anything that answers a tap and can be out of use. It darkens while it is pressed and pales while it is out
// of use; a group above that is not interactable only keeps it from answering.
class Control : public Component, public PressHandler, public TapHandler {
 public:
  bool showsState = true;     // off: looks the same whatever happens to it
  Ref<ShadedGraphic> target;  // darkens while pressed; without one, the node's own

  bool IsInteractable() const;  // its own switch and the groups above
  void SetInteractable(bool on);

  // Raised for each control that takes a tap, before it does its work.
  static Event<const Control&, const Pointer&>& OnAnyUsed();

  void OnDisable() override { Shade(false); }
  void OnPress(Pointer&) override { Shade(IsInteractable()); }
  void OnRelease(Pointer&) override { Shade(false); }
  void OnTap(Pointer& pointer) final;

 protected:
  virtual void OnUse() = 0;

 private:
  void Shade(bool pressed);
  bool interactable = true;
};

class Button : public Control {
 public:
  Event<> onTap;  // several may listen; Clear() takes all away
  // In place of all that listened before.
  void SetTap(Callback<> callback);

 protected:
  void OnUse() override { onTap(); }
};

class ToggleGroup;

// On or off. Tells of real changes only, whoever made them.
class Toggle : public Control {
 public:
  Ref<Node> onMark, offMark;  // shown while it is on, or off
  Ref<ToggleGroup> group;
  Event<bool> onChange;

  bool IsOn() const { return on; }
  void SetOn(bool value, bool tell = true);

  void OnCreate() override { Show(false); }

 protected:
  void OnUse() override;
  virtual void Show(bool animated);

 private:
  bool on = false;
};

// Of its toggles one is on at a time.
class ToggleGroup : public Component {
 public:
  bool allowOff = false;  // a second tap may leave none on
  Toggle* On() const;

 private:
  friend class Toggle;
  std::vector<Ref<Toggle>> toggles;
};

// A toggle whose knob slides to and fro.
class Switch : public Toggle {
 public:
  Ref<Node> knob;
  Ref<Surface> track;

 protected:
  void Show(bool animated) override;
};

// A value between two others, shown as a bar that fills from the right.
class ProgressBar : public Component {
 public:
  float minimum = 0, maximum = 1;
  bool leftToRight = false;
  Ref<Node> fill;    // grows along the bar
  Event<float> onChange;

  float Value() const { return value; }
  void SetValue(float newValue, bool tell = true);
  float Fraction() const;

  void OnCreate() override { Show(); }

 private:
  void Show();
  float value = 0;
};

}  // namespace platform
