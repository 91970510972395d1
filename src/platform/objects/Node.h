// The objects of which screens are made: a tree of named rectangles with behaviour on them.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/Geometry.h"
#include "platform/objects/Component.h"

namespace platform {

// A new node sleeps, with everything built under it, until SetActive(true) on its top: so a screen's fields
// are all set before its first callback. Only the top's own flag starts off: a child of a node that was never
// awake starts with its flag on and wakes together with it.
//
// Destroying takes the node out of its parent at once; when Destroy returns, every Ref to it reads as none.
// Its memory goes at the end of the frame, so a running callback stays safe.
class Node final : public Tracked {
 public:
  std::string name;

  // --- The tree. Later children are drawn over earlier ones.
  Node& AddChild(std::string name);
  Node* Parent() const { return parent; }
  void SetParent(Node& newParent, bool keepPlaceOnScreen = false);
  size_t ChildCount() const { return children.size(); }
  Node* Child(size_t index) const { return index < children.size() ? children[index].get() : nullptr; }
  std::vector<Ref<Node>> Children() const;  // a copy: a loop may destroy what it visits
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped
  void BringToFront();
  bool IsInside(const Node& ancestor) const;  // a node is inside itself

  // --- Finding. Hidden ones included, depth first, the first match.
  Node* FindChild(std::string_view childName) const;  // direct children only
  Node* Find(std::string_view descendantName) const;
  // The same for what must be there; throws an exception with the name of a missing one. For nodes that the
  // same folder has built: between folders, parts are handed over.
  Node& NeedChild(std::string_view childName) const;
  Node& Need(std::string_view descendantName) const;

  // --- Life
  void SetActive(bool on);                    // returns after the callbacks that it caused
  bool IsActive() const { return active; }    // the own flag
  bool IsVisible() const { return visible; }  // the own flag and those of all above
  // Says so in the log, once, when this node was added to something awake and never woken. Whoever moves or
  // looks for it asks this, since nothing else would tell why it isn't seen.
  void TellIfLeftAsleep();
  void Destroy();
  void DestroyChildren();
  void KeepAcrossScenes();

  // --- Components
  // The lambda sets fields before the first callback: Add<Label>([](Label& l) { l.size = 40; }).
  template <class T, class Init>
  T& Add(Init&& init);
  template <class T>
  T& Add() {
    return Add<T>([](T&) {});
  }
  template <class T>
  T* Get() const;
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }
  template <class T>
  T* GetInParents() const;  // this node's first, then upwards
  template <class T>
  T* GetInChildren(bool hiddenToo = true) const;  // this node's first, then depth first
  template <class T>
  std::vector<Ref<T>> GetAllInChildren(bool hiddenToo = true) const;
  void Remove(Component& component);
  std::vector<Ref<Component>> Components() const;

  // --- The rectangle. Anchors are fractions of the parent's rectangle, (0, 0) its lower left corner.
  // `position` is the pivot's distance from the anchors' point, `size` what is added to the span between the
  // anchors: with both anchors on one point it is the size itself.
  Vec2 AnchorMin() const { return anchorMin; }
  Vec2 AnchorMax() const { return anchorMax; }
  Vec2 Pivot() const { return pivot; }
  Vec2 Position() const { return position; }
  Vec2 Size() const { return size; }
  Vec2 Scale() const { return scale; }
  float Turn() const { return turn; }    // about the view axis
  float TurnY() const { return turnY; }  // about the vertical axis: 90 shows the edge, beyond it the back
  Node& SetAnchors(Vec2 min, Vec2 max);
  Node& SetAnchor(Vec2 point) { return SetAnchors(point, point); }
  Node& SetPivot(Vec2 value);
  Node& SetPosition(Vec2 value);
  Node& SetSize(Vec2 value);
  Node& SetScale(Vec2 value);
  Node& SetScale(float value) { return SetScale(Vec2{value, value}); }
  Node& SetTurn(float degrees);
  Node& SetTurnY(float degrees);
  // Fills the parent but for these distances from its edges.
  Node& Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);

  Rect LocalRect() const;  // in own coordinates, whose origin is the pivot
  Vec2 RectSize() const;   // anchors' span and size together
  void SetRectSize(Vec2 value) { SetSize(value - AnchorSpan()); }
  const Affine& ToWorld() const;  // world = units of the root canvas, origin at its lower left corner
  Vec2 LocalToWorld(Vec2 point) const { return ToWorld().Apply(point); }
  Vec2 WorldToLocal(Vec2 point) const { return ToWorld().Inverse().Apply(point); }
  Vec2 WorldPosition() const { return LocalToWorld({0, 0}); }
  void SetWorldPosition(Vec2 point);
  // As it is seen, whatever stands above it; its turn about the vertical axis is left out.
  Pose WorldPose() const;
  void SetWorldPose(const Pose& pose);

  // --- For drawing and layout. Every setter calls these; widgets do when their picture or wish changes.
  void MarkChanged();  // something must be drawn anew
  void MarkLayout();   // the layout groups above must look again
  bool LayoutMarked() const { return layoutMarked; }
  void ClearLayoutMark() { layoutMarked = false; }

  ~Node() override;

 private:
  friend class Component;
  friend struct World;
  Node() = default;

  Vec2 AnchorSpan() const;
  void MarkPlace();  // this node's transform and those below are worked out anew
  template <class T>
  Node& Place(T& property, T value);
  template <class T>
  static constexpr uint8_t FrameCallbacksOf();
  void Attach(std::unique_ptr<Component> component, uint8_t frameCallbacks);

  Node* parent = nullptr;
  std::vector<std::unique_ptr<Node>> children;
  std::vector<std::unique_ptr<Component>> components;
  bool active = true;
  bool visible = false;
  bool wasAwake = false;
  bool destroyed = false;
  bool leftAsleep = false;  // added to something awake, and not heard of since

  Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
  Vec2 position, size{100, 100}, scale{1, 1};
  float turn = 0, turnY = 0;
  mutable Affine toWorld;
  mutable Vec2 rectSize;
  mutable bool placeKnown = false;
  bool layoutMarked = false;
};

// --- Templates

namespace detail {
// The node whose Add is making a component; Component's constructor reads it.
extern Node* nodeBeingFilled;

enum : uint8_t { kOnFrame = 1, kOnLateFrame = 2, kOnResize = 4 };

// Whether T brings its own version of a callback. One that is private cannot be looked
// at and counts as its own.
template <class T>
constexpr bool HasOwnFrame = !requires {
  requires std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>;
};
template <class T>
constexpr bool HasOwnLateFrame = !requires {
  requires std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>;
};
template <class T>
constexpr bool HasOwnResize = !requires {
  requires std::is_same_v<decltype(&T::OnResize), void (Component::*)()>;
};
}  // namespace detail

template <class T>
constexpr uint8_t Node::FrameCallbacksOf() {
  return static_cast<uint8_t>((detail::HasOwnFrame<T> ? detail::kOnFrame : 0) |
                              (detail::HasOwnLateFrame<T> ? detail::kOnLateFrame : 0) |
                              (detail::HasOwnResize<T> ? detail::kOnResize : 0));
}

template <class T, class Init>
T& Node::Add(Init&& init) {
  static_assert(std::is_base_of_v<Component, T>);
  Node* outer = std::exchange(detail::nodeBeingFilled, this);
  auto component = std::make_unique<T>();
  detail::nodeBeingFilled = outer;
  T& result = *component;
  init(result);
  Attach(std::move(component), FrameCallbacksOf<T>());
  return result;
}

template <class T>
T* Node::Get() const {
  for (auto& component : components)
    if (!component->destroyed)
      if (auto* found = dynamic_cast<T*>(component.get())) return found;
  return nullptr;
}

template <class T>
T* Node::GetInParents() const {
  for (const Node* at = this; at; at = at->parent)
    if (T* found = at->template Get<T>()) return found;
  return nullptr;
}

template <class T>
T* Node::GetInChildren(bool hiddenToo) const {
  if (!hiddenToo && !visible) return nullptr;
  if (T* found = Get<T>()) return found;
  for (auto& child : children)
    if (T* found = child->template GetInChildren<T>(hiddenToo)) return found;
  return nullptr;
}

template <class T>
std::vector<Ref<T>> Node::GetAllInChildren(bool hiddenToo) const {
  std::vector<Ref<T>> all;
  auto collect = [&](auto& self, const Node& at) -> void {
    if (!hiddenToo && !at.visible) return;
    for (auto& component : at.components)
      if (!component->destroyed)
        if (auto* found = dynamic_cast<T*>(component.get())) all.push_back(*found);
    for (auto& child : at.children) self(self, *child);
  };
  collect(collect, *this);
  return all;
}

// For what there may be only one of: the first takes the place, a later one goes at once, with its node.
//   if (!TakePlace(Instance, *this)) return;
template <class T>
bool TakePlace(Ref<T>& place, T& one) {
  if (place && place != &one) {
    one.node.Destroy();
    return false;
  }
  place = one;
  return true;
}

// Where rows, cards or bubbles come from a template, their owner holds one of these: nothing is cloned.
// The row is made asleep; fill it, then wake it with node.SetActive(true).
template <class Row>
using Template = std::function<Row&(Node& parent)>;

}  // namespace platform
