#include "platform/objects/Node.h"

#include <fmt/format.h>

#include <stdexcept>

#include "platform/Log.h"
#include "platform/objects/World.h"

namespace platform {

Node* detail::nodeBeingFilled = nullptr;

Node::~Node() = default;

// --- The tree

Node& Node::AddChild(std::string childName) {
  std::unique_ptr<Node> child(new Node);
  child->name = std::move(childName);
  child->parent = this;
  child->active = !wasAwake;
  child->leftAsleep = wasAwake;
  if (destroyed) {  // it goes with its parent
    child->destroyed = true;
    child->Expire();
  }
  children.push_back(std::move(child));
  MarkLayout();
  return *children.back();
}

std::vector<Ref<Node>> Node::Children() const {
  std::vector<Ref<Node>> copy;
  copy.reserve(children.size());
  for (auto& child : children) copy.push_back(*child);
  return copy;
}

int Node::SiblingIndex() const {
  if (!parent) return 0;
  auto& all = parent->children;
  return static_cast<int>(std::find_if(all.begin(), all.end(), [this](auto& c) { return c.get() == this; }) -
                          all.begin());
}

void Node::SetSiblingIndex(int index) {
  if (!parent) return;
  auto& all = parent->children;
  int from = SiblingIndex();
  int to = std::clamp(index, 0, static_cast<int>(all.size()) - 1);
  if (from == to) return;
  if (from < to)
    std::rotate(all.begin() + from, all.begin() + from + 1, all.begin() + to + 1);
  else
    std::rotate(all.begin() + to, all.begin() + from, all.begin() + from + 1);
  parent->MarkLayout();
}

void Node::BringToFront() {
  if (parent) SetSiblingIndex(static_cast<int>(parent->children.size()) - 1);
}

bool Node::IsInside(const Node& ancestor) const {
  for (const Node* at = this; at; at = at->parent)
    if (at == &ancestor) return true;
  return false;
}

void Node::SetParent(Node& newParent, bool keepPlaceOnScreen) {
  if (!parent || parent == &newParent || destroyed || newParent.destroyed || newParent.IsInside(*this))
    return;
  Pose before = WorldPose();
  auto& from = parent->children;
  auto own = std::find_if(from.begin(), from.end(), [this](auto& c) { return c.get() == this; });
  std::unique_ptr<Node> self = std::move(*own);
  from.erase(own);
  parent->MarkLayout();
  parent = &newParent;
  newParent.children.push_back(std::move(self));
  MarkPlace();
  if (keepPlaceOnScreen) SetWorldPose(before);
  MarkLayout();
  newParent.MarkLayout();  // a mark left from the old place would have ended the way up
  bool shouldShow = active && newParent.visible;
  if (shouldShow && !visible) World::Wake(*this);
  if (!shouldShow && visible) World::Sleep(*this);
}

// --- Finding

Node* Node::FindChild(std::string_view childName) const {
  for (auto& child : children)
    if (child->name == childName) return child.get();
  return nullptr;
}

Node* Node::Find(std::string_view descendantName) const {
  for (auto& child : children) {
    if (child->name == descendantName) return child.get();
    if (Node* found = child->Find(descendantName)) return found;
  }
  return nullptr;
}

namespace {
Node& Found(Node* node, const Node& in, std::string_view name) {
  if (!node) throw std::logic_error(fmt::format("\"{}\" has no \"{}\".", in.name, name));
  return *node;
}
}  // namespace

Node& Node::NeedChild(std::string_view childName) const {
  return Found(FindChild(childName), *this, childName);
}
Node& Node::Need(std::string_view descendantName) const {
  return Found(Find(descendantName), *this, descendantName);
}

// --- Life

void Node::SetActive(bool on) {
  leftAsleep = false;
  if (active == on || destroyed) return;
  active = on;
  if (parent) parent->MarkLayout();
  bool shouldShow = on && (!parent || parent->visible);
  if (shouldShow && !visible) World::Wake(*this);
  if (!shouldShow && visible) World::Sleep(*this);
}

void Node::TellIfLeftAsleep() {
  for (Node* at = this; at->parent; at = at->parent)
    if (std::exchange(at->leftAsleep, false))
      Log::Warning("\"" + at->name + "\" was added to \"" + at->parent->name +
                   "\", which is awake, and sleeps until SetActive(true).");
}

void Node::Destroy() {
  if (destroyed || !parent) return;
  auto& all = parent->children;
  auto own = std::find_if(all.begin(), all.end(), [this](auto& c) { return c.get() == this; });
  std::unique_ptr<Node> self = std::move(*own);
  all.erase(own);
  parent->MarkLayout();
  World::Destroy(std::move(self));
}

void Node::DestroyChildren() {
  for (auto& child : Children())
    if (child) child->Destroy();
}

void Node::KeepAcrossScenes() { SetParent(Scenes::Kept()); }

// --- Components

void Node::Attach(std::unique_ptr<Component> owned, uint8_t frameCallbacks) {
  Component& component = *owned;
  component.frameCallbacks = frameCallbacks;
  components.push_back(std::move(owned));
  if (visible) {
    World::Create(component);
    World::Enable(component);
  }
  MarkLayout();
}

void Node::Remove(Component& component) {
  auto own =
      std::find_if(components.begin(), components.end(), [&](auto& c) { return c.get() == &component; });
  if (own == components.end()) return;
  World::I().deadComponents.push_back(std::move(*own));
  components.erase(own);
  FrameRoutines().StopAllOf(component);
  World::End(component);
  component.Expire();
  MarkLayout();
}

std::vector<Ref<Component>> Node::Components() const {
  std::vector<Ref<Component>> all;
  for (auto& component : components)
    if (!component->destroyed) all.push_back(*component);
  return all;
}

// --- The rectangle

Node& Node::SetAnchors(Vec2 min, Vec2 max) {
  if (min == anchorMin && max == anchorMax) return *this;
  anchorMin = min;
  anchorMax = max;
  MarkPlace();
  return *this;
}

template <class T>
Node& Node::Place(T& property, T value) {
  if (value == property) return *this;
  property = value;
  MarkPlace();
  return *this;
}

Node& Node::SetPivot(Vec2 value) { return Place(pivot, value); }
Node& Node::SetPosition(Vec2 value) { return Place(position, value); }
Node& Node::SetScale(Vec2 value) { return Place(scale, value); }
Node& Node::SetTurn(float degrees) { return Place(turn, degrees); }
Node& Node::SetTurnY(float degrees) { return Place(turnY, degrees); }

Node& Node::SetSize(Vec2 value) {
  if (value == size) return *this;
  size = value;
  MarkPlace();
  MarkLayout();
  return *this;
}

Node& Node::Stretch(float left, float bottom, float right, float top) {
  SetAnchors({0, 0}, {1, 1});
  SetSize({-left - right, -bottom - top});
  SetPosition({Lerp(left, -right, pivot.x), Lerp(bottom, -top, pivot.y)});
  return *this;
}

Vec2 Node::AnchorSpan() const { return parent ? parent->RectSize() * (anchorMax - anchorMin) : Vec2{}; }

Rect Node::LocalRect() const {
  Vec2 full = RectSize();
  return {-pivot.x * full.x, -pivot.y * full.y, full.x, full.y};
}

Vec2 Node::RectSize() const {
  ToWorld();
  return rectSize;
}

const Affine& Node::ToWorld() const {
  if (placeKnown) return toWorld;
  placeKnown = true;
  if (!parent) {
    rectSize = size;
    toWorld = {1, 0, 0, 1, position.x, position.y};
    return toWorld;
  }
  const Affine& outer = parent->ToWorld();
  rectSize = AnchorSpan() + size;
  Rect frame = parent->LocalRect();
  Vec2 anchor{frame.x + frame.width * Lerp(anchorMin.x, anchorMax.x, pivot.x),
              frame.y + frame.height * Lerp(anchorMin.y, anchorMax.y, pivot.y)};
  Affine local = turn == 0 ? Affine{} : Affine::Turn(turn);
  float width = turnY == 0 ? scale.x : scale.x * std::cos(turnY * 0.017453292519943295f);
  local.a *= width;
  local.b *= width;
  local.c *= scale.y;
  local.d *= scale.y;
  local.tx = anchor.x + position.x;
  local.ty = anchor.y + position.y;
  toWorld = outer * local;
  return toWorld;
}

void Node::SetWorldPosition(Vec2 point) {
  Vec2 here = parent ? parent->WorldToLocal(WorldPosition()) : WorldPosition();
  Vec2 there = parent ? parent->WorldToLocal(point) : point;
  SetPosition(position + there - here);
}

Pose Node::WorldPose() const {
  Affine outer = (parent ? parent->ToWorld() : Affine{}) * Affine::Turn(turn);
  return {WorldPosition(), outer.Angle(), outer.Lengths() * scale};
}

void Node::SetWorldPose(const Pose& pose) {
  Affine outer = parent ? parent->ToWorld() : Affine{};
  // Seen in a mirror it turns the other way.
  float own = (pose.turn - outer.Angle()) * (outer.Lengths().y < 0 ? -1.f : 1.f);
  SetTurn(std::remainder(own, 360.f));
  Vec2 lengths = (outer * Affine::Turn(turn)).Lengths();
  // Within something that is flat at the moment no size can be told from another.
  SetScale({lengths.x != 0 ? pose.scale.x / lengths.x : scale.x,
            lengths.y != 0 ? pose.scale.y / lengths.y : scale.y});
  SetWorldPosition(pose.position);
}

void Node::MarkPlace() {
  MarkChanged();
  // Where a node's place is unknown, so are those of all below it.
  auto forget = [](auto& self, Node& node) -> void {
    if (!node.placeKnown) return;
    node.placeKnown = false;
    for (auto& child : node.children) self(self, *child);
  };
  forget(forget, *this);
}

void Node::MarkChanged() {
  if (visible) World::I().changed = true;
}

void Node::MarkLayout() {
  MarkChanged();
  for (Node* at = this; at && !at->layoutMarked; at = at->parent) at->layoutMarked = true;
}

}  // namespace platform
