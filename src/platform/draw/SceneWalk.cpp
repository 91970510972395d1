#include "platform/draw/SceneWalk.h"

#include <typeindex>
#include <unordered_map>

#include "platform/Log.h"
#include "platform/draw/Atlas.h"
#include "platform/draw/Graphic.h"
#include "platform/objects/World.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

constexpr double kRest = 0.06;            // seconds: longer than the calmest motion stands still
constexpr float kViewingDistance = 3200;  // units: from here turned things are looked at

bool SamePlace(const Affine& a, const Affine& b) {
  return a.a == b.a && a.b == b.b && a.c == b.c && a.d == b.d && a.tx == b.tx && a.ty == b.ty;
}
bool SameSize(const Affine& a, const Affine& b) {
  return (a.Lengths() - b.Lengths()).Length() < 1e-5f * b.Lengths().Length();
}

// What the walk looks for on each node. Each type is asked once: casts would take half of the walk's time.
enum class Kind : uint8_t { Other, Graphic, FadeGroup, Canvas, Mask };
Kind KindOf(const Component& component) {
  static std::unordered_map<std::type_index, Kind> known;
  auto [found, isNew] = known.try_emplace(typeid(component), Kind::Other);
  if (!isNew) return found->second;
  if (dynamic_cast<const Graphic*>(&component)) found->second = Kind::Graphic;
  if (dynamic_cast<const FadeGroup*>(&component)) found->second = Kind::FadeGroup;
  if (dynamic_cast<const Canvas*>(&component)) found->second = Kind::Canvas;
  if (dynamic_cast<const Mask*>(&component)) found->second = Kind::Mask;
  return found->second;
}

}  // namespace

void SceneWalk::Gather(Vec2 pixels, float pixelsPerUnit, bool isPatient) {
  this->isPatient = isPatient;
  restsAt = kNever;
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
  const Seen* before =
      now.size() < last.size() && last[now.size()].node == &node ? &last[now.size()] : nullptr;
  bool hasMoved = before && !SamePlace(before->place, place);
  double time = Clock::UnscaledTime(), restsAt = hasMoved ? time + kRest : before ? before->restsAt : 0;
  now.push_back({&node, place, restsAt});
  painter.view.still = isPatient ? !hasMoved : restsAt <= time;
  painter.view.grows = hasMoved && !SameSize(before->place, place);
  if (isPatient && hasMoved) SizedSprites::MarkUnsettled();
  if (!painter.view.still) this->restsAt = std::min(this->restsAt, restsAt);
}

void SceneWalk::Cut(ClipRegion& region, const Node& node, const Mask& mask) {
  Rect frame = node.LocalRect();
  const Affine& place = painter.view.toPixel;
  float pixels = std::hypot(place.c, place.d);  // of a unit
  float radius = std::min({mask.radius, frame.width / 2, frame.height / 2});
  // Round corners are short edges, a pixel soft. The upper side begins at the right,
  // the lower one at the left.
  int steps = radius > 0 ? std::clamp(static_cast<int>(std::sqrt(radius * pixels)), 3, 16) : 0;
  const float sides[] = {0, mask.FadeTop() * pixels, 0, mask.FadeBottom() * pixels};
  const Vec2 middles[] = {{frame.Right() - radius, frame.y + radius},
                          {frame.Right() - radius, frame.Top() - radius},
                          {frame.x + radius, frame.Top() - radius},
                          {frame.x + radius, frame.y + radius}};
  corners.clear();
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
  // Groups and canvases hold for the node's own graphics too, in whatever order they
  // were added; a mask does not.
  graphics.clear();
  const Mask* mask = nullptr;
  for (auto& component : World::ComponentsOf(node)) {
    if (!component->IsActiveAndEnabled()) continue;
    switch (KindOf(*component)) {
      case Kind::Other: break;
      case Kind::Graphic: graphics.push_back(static_cast<Graphic*>(component.get())); break;
      case Kind::FadeGroup: {
        auto& group = static_cast<const FadeGroup&>(*component);
        sight.alpha = (group.ignoresParentGroups ? 1 : sight.alpha) * std::clamp(group.Alpha(), 0.0f, 1.0f);
        break;
      }
      case Kind::Canvas: sight.layer = static_cast<const Canvas&>(*component).order; break;
      case Kind::Mask: mask = static_cast<const Mask*>(component.get()); break;
    }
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
  if (mask) {
    if (masks == regions.size()) regions.emplace_back();
    ClipRegion& own = regions[masks++];
    own = *sight.clip;
    Cut(own, node, *mask);
    sight.clip = &own;
  }
  for (size_t i = 0; i < node.ChildCount(); ++i) Visit(*node.Child(i), sight);
  if (mask) --masks;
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
