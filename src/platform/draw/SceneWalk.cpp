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
bool SameSize(const Affine& a, const Affine& b) {
  return (a.Lengths() - b.Lengths()).Length() < 1e-5f * b.Lengths().Length();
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

void SceneWalk::CompareWithLast(const Node& node, const Affine& place) {
  // A node that cannot be found in its old place of the list counts as resting: lists change rarely.
  size_t index = now.size();
  now.push_back({&node, place});
  painter.view.still =
      index >= last.size() || last[index].node != &node || SamePlace(last[index].place, place);
  painter.view.grows = !painter.view.still && !SameSize(last[index].place, place);
  if (!painter.view.still) SizedSprites::MarkUnsettled();
}

void SceneWalk::Cut(ClipRegion& region, const Node& node, const Mask& mask) const {
  Rect frame = node.LocalRect();
  const Affine& place = painter.view.toPixel;
  float pixels = std::hypot(place.c, place.d);  // of a unit
  float radius = std::min({mask.radius, frame.width / 2, frame.height / 2});
  // Round corners are short edges, a pixel soft. The upper side begins at the right, the lower one at the
  // left.
  int steps = radius > 0 ? std::clamp(static_cast<int>(std::sqrt(radius * pixels)), 3, 16) : 0;
  const float sides[] = {0, mask.FadeTop() * pixels, 0, mask.FadeBottom() * pixels};
  const Vec2 middles[] = {{frame.Right() - radius, frame.y + radius},
                          {frame.Right() - radius, frame.Top() - radius},
                          {frame.x + radius, frame.Top() - radius},
                          {frame.x + radius, frame.y + radius}};
  std::vector<ClipRegion::Corner> corners;
  for (int corner = 0; corner < 4; ++corner)
    for (int step = 0; step <= steps; ++step) {
      float angle = 90 * (static_cast<float>(corner - 1) +
                          (steps ? static_cast<float>(step) / static_cast<float>(steps) : 0));
      Vec2 at = middles[corner] + Affine::Turn(angle).Apply({radius, 0});
      corners.push_back({painter.ToScreen(at), step < steps ? 1 : sides[corner]});
    }
  region.Cut(corners);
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
  const Mask* mask = nullptr;
  for (auto& component : World::ComponentsOf(node)) {
    if (!component->IsActiveAndEnabled()) continue;
    if (auto* graphic = dynamic_cast<Graphic*>(component.get()))
      graphics.push_back(graphic);
    else if (auto* group = dynamic_cast<FadeGroup*>(component.get()))
      sight.alpha = (group->ignoresParentGroups ? 1 : sight.alpha) * std::clamp(group->Alpha(), 0.0f, 1.0f);
    else if (auto* canvas = dynamic_cast<Canvas*>(component.get()))
      sight.layer = canvas->order;
    else if (auto* found = dynamic_cast<Mask*>(component.get()))
      mask = found;
  }

  if (!graphics.empty() || mask) {
    painter.view.toPixel = place;
    painter.view.alpha = sight.alpha;
    painter.view.clip = sight.clip;
    painter.view.warps.assign(warps.rbegin(), warps.rend());
    list.SetLayer(sight.layer);
  }
  if (!graphics.empty()) {
    CompareWithLast(node, toWorld);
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
  if (mask) {
    own = *sight.clip;
    Cut(own, node, *mask);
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
