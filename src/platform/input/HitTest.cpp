// What lies under a finger: the drawing order, read backwards.
#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/objects/Frame.h"

namespace platform::Input {
namespace {

class Search {
 public:
  explicit Search(Vec2 point) : point(point) {}

  void Look(const Node& node, bool takesTouches, int layer) {
    if (!node.IsVisible()) return;
    const Affine& place = node.ToWorld();
    if (place.a * place.d == place.b * place.c) return;  // seen from its edge, or scaled to nothing
    if (auto* group = node.Get<FadeGroup>(); group && group->IsEnabled())
      takesTouches = group->takesTouches && (takesTouches || group->ignoresParentGroups);
    if (auto* canvas = node.Get<Canvas>(); canvas && canvas->IsEnabled()) layer = canvas->order;
    Vec2 local = node.WorldToLocal(point);
    bool inside = node.LocalRect().Contains(local);
    if (takesTouches)
      for (auto& component : node.Components())
        if (auto* graphic = dynamic_cast<Graphic*>(component.Get());
            graphic && graphic->takesTouches && graphic->IsActiveAndEnabled()) {
          auto* shape = dynamic_cast<TouchShape*>(graphic);
          if (shape ? shape->IsTouchedAt(local) : inside) layers[layer].push_back(graphic);
        }
    if (!inside)
      if (auto* mask = node.Get<Mask>(); mask && mask->IsEnabled()) return;
    for (size_t i = 0; i < node.ChildCount(); ++i) Look(*node.Child(i), takesTouches, layer);
  }

  std::vector<Ref<Graphic>> FrontToBack() {
    std::vector<Ref<Graphic>> found;
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
      found.insert(found.end(), layer->second.rbegin(), layer->second.rend());
    return found;
  }

 private:
  Vec2 point;
  std::map<int, std::vector<Graphic*>> layers;  // by their canvas's order, each in the order of drawing
};

}  // namespace

std::vector<Ref<Graphic>> GraphicsAt(Vec2 position) {
  Search search(position);
  search.Look(Scenes::Root(), true, 0);
  search.Look(Scenes::Kept(), true, 0);
  return search.FrontToBack();
}

Graphic* FrontGraphicAt(Vec2 position) {
  auto all = GraphicsAt(position);
  return all.empty() ? nullptr : all.front().Get();
}

bool IsInteractable(const Node& node) {
  for (const Node* at = &node; at; at = at->Parent())
    if (auto* group = at->Get<FadeGroup>(); group && group->IsEnabled()) {
      if (!group->interactable) return false;
      if (group->ignoresParentGroups) return true;
    }
  return true;
}

bool Contains(const Node& node, Vec2 position) {
  const Affine& place = node.ToWorld();
  return place.a * place.d != place.b * place.c && node.LocalRect().Contains(node.WorldToLocal(position));
}

}  // namespace platform::Input
