#include "platform/objects/World.h"

#include <fmt/format.h>

#include <typeinfo>

#include "platform/Log.h"

namespace platform {

World& World::I() {
  static World& world = *new World;
  return world;
}

namespace {

void LogFailure(const Component& component, const char* what, const char* why) {
  Log::Exception(
      fmt::format("{} of {} on \"{}\" failed: {}", what, typeid(component).name(), component.node.name, why));
}

template <class Call>
void Guard(const Component& component, const char* what, Call call) {
  try {
    call();
  } catch (const std::exception& error) {
    LogFailure(component, what, error.what());
  } catch (...) {
    LogFailure(component, what, "unknown failure");
  }
}

}  // namespace

std::unique_ptr<Node> World::MakeRoot(const char* name) {
  std::unique_ptr<Node> root(new Node);
  root->name = name;
  root->anchorMin = root->anchorMax = root->pivot = {0, 0};
  root->size = I().canvas;
  return root;
}

void World::SortByCreation(std::vector<Component*>& components) {
  std::stable_sort(components.begin(), components.end(),
                   [](auto* a, auto* b) { return a->order < b->order; });
}

void World::Create(Component& component) {
  if (component.created || component.destroyed) return;
  World& world = I();
  component.created = true;
  component.order = ++world.lastOrder;
  component.knownSize = component.node.RectSize();
  world.created.push_back(&component);
  if (component.frameCallbacks & detail::kOnFrame) world.frame.push_back(&component);
  if (component.frameCallbacks & detail::kOnLateFrame) world.lateFrame.push_back(&component);
  if (component.frameCallbacks & detail::kOnResize) world.resize.push_back(&component);
  Guard(component, "OnCreate", [&] { component.OnCreate(); });
}

void World::Enable(Component& component) {
  if (component.destroyed || !component.created || component.inForce || !component.enabled ||
      !component.node.visible)
    return;
  component.inForce = true;
  if (!component.started) I().starting.push_back(&component);
  Guard(component, "OnEnable", [&] { component.OnEnable(); });
}

void World::Disable(Component& component) {
  if (!component.inForce) return;
  component.inForce = false;
  Guard(component, "OnDisable", [&] { component.OnDisable(); });
}

void World::End(Component& component) {
  if (component.destroyed) return;
  Disable(component);
  component.destroyed = true;
  if (component.created) Guard(component, "OnDestroy", [&] { component.OnDestroy(); });
  I().gaps = true;
}

// Trees are walked in document order: a node's components, then its children.
void World::Wake(Node& top) {
  std::vector<Component*> woken;
  auto collect = [&](auto& self, Node& node) -> void {
    if (!node.active) return;
    node.visible = node.wasAwake = true;
    for (auto& component : node.components) woken.push_back(component.get());
    for (auto& child : node.children) self(self, *child);
  };
  collect(collect, top);
  // Whatever these callbacks destroy stays in memory until the end of the frame.
  for (Component* component : woken)
    if (component->node.visible) Create(*component);
  SortByCreation(woken);
  for (Component* component : woken) Enable(*component);
  I().changed = true;
}

void World::Sleep(Node& top) {
  std::vector<Component*> hidden;
  auto collect = [&](auto& self, Node& node) -> void {
    if (!node.visible) return;
    node.visible = false;
    for (auto& component : node.components) hidden.push_back(component.get());
    for (auto& child : node.children) self(self, *child);
  };
  collect(collect, top);
  SortByCreation(hidden);
  for (Component* component : hidden) {
    if (component->node.visible) continue;  // shown again by one of these callbacks
    FrameRoutines().StopAllOf(*component);
    Disable(*component);
  }
  I().changed = true;
}

void World::Destroy(std::unique_ptr<Node> owned) {
  Node& top = *owned;
  I().deadNodes.push_back(std::move(owned));
  top.parent = nullptr;
  std::vector<Node*> nodes;
  std::vector<Component*> components;
  auto collect = [&](auto& self, Node& node) -> void {
    node.destroyed = true;
    node.visible = false;
    nodes.push_back(&node);
    for (auto& component : node.components) components.push_back(component.get());
    for (auto& child : node.children) self(self, *child);
  };
  collect(collect, top);
  SortByCreation(components);
  for (Component* component : components) {
    FrameRoutines().StopAllOf(*component);
    Disable(*component);
  }
  for (Component* component : components) End(*component);
  for (Component* component : components) component->Expire();
  for (Node* node : nodes) node->Expire();
  I().changed = true;
}

void World::RunStarts() {
  // A start may wake others; they start in the same go.
  while (!starting.empty()) {
    auto now = std::exchange(starting, {});
    SortByCreation(now);
    for (Component* component : now) {
      if (component->destroyed || component->started || !component->inForce) continue;
      component->started = true;
      Guard(*component, "OnStart", [&] { component->OnStart(); });
    }
  }
}

void World::RunFrames(const std::vector<Component*>& list, void (Component::*callback)()) {
  size_t count = list.size();
  for (size_t i = 0; i < count; ++i) {
    Component* component = list[i];
    if (component->inForce && component->started)
      Guard(*component, "A frame", [&] { (component->*callback)(); });
  }
}

bool World::RunResizes() {
  bool any = false;
  size_t count = resize.size();
  for (size_t i = 0; i < count; ++i) {
    Component* component = resize[i];
    if (!component->inForce || !component->started) continue;
    Vec2 size = component->node.RectSize();
    if (size == component->knownSize) continue;
    component->knownSize = size;
    any = true;
    Guard(*component, "OnResize", [&] { component->OnResize(); });
  }
  return any;
}

void World::Free() {
  auto dead = [](Component* component) { return component->destroyed; };
  do {
    if (std::exchange(gaps, false))
      for (auto* list : {&created, &frame, &lateFrame, &resize, &starting}) std::erase_if(*list, dead);
    auto nodes = std::exchange(deadNodes, {});
    auto components = std::exchange(deadComponents, {});
    // Their destructors may destroy more.
  } while (!deadNodes.empty() || !deadComponents.empty());
}

}  // namespace platform
