#include "platform/draw/SceneWalk.h"

#include "platform/Log.h"
#include "platform/draw/Atlas.h"
#include "platform/draw/Graphic.h"
#include "platform/objects/World.h"

namespace platform {
namespace {

constexpr float kViewingDistance = 3200;  // units: from here turned things are looked at

bool SamePlace(const Affine& a, const Affine& b) {
  return a.a == b.a && a.b == b.b && a.c == b.c && a.d == b.d && a.tx == b.tx && a.ty == b.ty;
}

}  // namespace

void SceneWalk::Gather(Vec2 pixels, float pixelsPerUnit) {
  list.Begin(pixels);
  screen = {pixelsPerUnit, 0, 0, -pixelsPerUnit, 0, pixels.y};
  std::swap(last, now);
  now.clear();
  warps.clear();
  static const ClipRegion everything;
  for (const Node* root : {&Scenes::Root(), &Scenes::Kept()}) Visit(*root, {1, &everything, 0});
  painter.view = {};
}

bool SceneWalk::IsStill(const Node& node, const Affine& place) {
  // A node that cannot be found in its old place of the list counts as resting: lists change rarely.
  size_t index = now.size();
  now.push_back({&node, place});
  if (index >= last.size() || last[index].node != &node || SamePlace(last[index].place, place)) return true;
  SizedSprites::MarkUnsettled();
  return false;
}

void SceneWalk::Visit(const Node& node, Sight sight) {
  if (!node.IsVisible()) return;
  const Affine& toWorld = node.ToWorld();
  Affine place = screen * toWorld;

  size_t outerWarps = warps.size();
  if (node.TurnY() != 0) {
    float radians = node.TurnY() * 0.017453292519943295f;
    float cosine = std::cos(radians);
    if (std::abs(cosine) < 0.004f) return;  // seen from its edge
    // Depth grows with the distance from the axis along the node's own width.
    Affine back = place.Inverse();
    float depth = node.Scale().x * std::sin(radians) / kViewingDistance;
    warps.push_back({{place.tx, place.ty}, back.a * depth, back.c * depth, back.tx * depth});
  }
  // Groups and canvases hold for the node's own graphics too, in whatever order they were added; a mask does
  // not.
  graphics.clear();
  bool isMasked = false;
  for (auto& component : World::ComponentsOf(node)) {
    if (!component->IsActiveAndEnabled()) continue;
    if (auto* graphic = dynamic_cast<Graphic*>(component.get()))
      graphics.push_back(graphic);
    else if (auto* group = dynamic_cast<FadeGroup*>(component.get()))
      sight.alpha = (group->ignoresParentGroups ? 1 : sight.alpha) * std::clamp(group->Alpha(), 0.0f, 1.0f);
    else if (auto* canvas = dynamic_cast<Canvas*>(component.get()))
      sight.layer = canvas->order;
    else if (dynamic_cast<Mask*>(component.get()))
      isMasked = true;
  }

  if (!graphics.empty() || isMasked) {
    painter.view.toPixel = place;
    painter.view.alpha = sight.alpha;
    painter.view.clip = sight.clip;
    painter.view.warps.assign(warps.rbegin(), warps.rend());
    list.SetLayer(sight.layer);
  }
  if (!graphics.empty()) {
    painter.view.still = IsStill(node, toWorld);
    if (sight.alpha > 0)
      for (Graphic* graphic : graphics) {
        try {
          graphic->Draw(painter);
        } catch (const std::exception& error) {
          Log::Exception("\"" + node.name + "\" cannot be drawn: " + error.what());
        }
      }
  }
  ClipRegion own;
  if (isMasked) {
    Rect frame = node.LocalRect();
    Vec2 corners[] = {painter.ToScreen({frame.x, frame.y}), painter.ToScreen({frame.Right(), frame.y}),
                      painter.ToScreen({frame.Right(), frame.Top()}),
                      painter.ToScreen({frame.x, frame.Top()})};
    own = *sight.clip;
    own.Cut(corners);
    sight.clip = &own;
  }
  for (size_t i = 0; i < node.ChildCount(); ++i) Visit(*node.Child(i), sight);
  warps.resize(outerWarps);
}

// --- Canvas

void Canvas::OnFrame() {
  Node* parent = node.Parent();
  if (!parent || referenceSize.x <= 0 || referenceSize.y <= 0 || !Display::IsOpen()) return;
  Vec2 pixels = Display::PixelSize();
  float own = std::sqrt(pixels.x / referenceSize.x * (pixels.y / referenceSize.y));
  const Affine& outer = parent->ToWorld();
  float scale = own / Display::PixelsPerUnit() / std::max(std::hypot(outer.a, outer.b), 1e-4f);
  Vec2 middle = Display::CanvasSize() * 0.5f;
  if (std::abs(node.Scale().x - scale) > 1e-4f) node.SetScale(scale);
  Vec2 size = pixels * (1 / own);
  if ((node.RectSize() - size).Length() > 0.01f) node.SetRectSize(size);
  Vec2 pivot = node.LocalToWorld({(0.5f - node.Pivot().x) * size.x, (0.5f - node.Pivot().y) * size.y});
  if ((pivot - middle).Length() > 0.01f) node.SetWorldPosition(node.WorldPosition() + middle - pivot);
}

}  // namespace platform
