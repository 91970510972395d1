#include "platform/draw/DrawList.h"

#include <SDL2/SDL.h>

namespace platform {

void ClipRegion::Cut(const Vec2 (&corners)[4]) {
  float area = 0;
  for (int i = 0; i < 4; ++i) {
    Vec2 a = corners[i], b = corners[(i + 1) % 4];
    area += a.x * b.y - b.x * a.y;
  }
  if (std::abs(area) < 1e-3f) {
    empty = true;
    return;
  }
  float sense = area > 0 ? 1 : -1;
  for (int i = 0; i < 4; ++i) {
    Vec2 a = corners[i], b = corners[(i + 1) % 4];
    Vec2 normal{(a.y - b.y) * sense, (b.x - a.x) * sense};
    float length = normal.Length();
    if (length < 1e-6f) continue;
    normal = normal * (1 / length);
    edges.push_back({normal.x, normal.y, normal.x * a.x + normal.y * a.y});
  }
}

void DrawList::Begin(Vec2 pixelSize) {
  screen = pixelSize;
  layer = 0;
  vertices.clear();
  indices.clear();
  batches.clear();
}

bool DrawList::IsHidden(std::span<const Vec2> corners, const ClipRegion& clip) const {
  if (clip.empty) return true;
  float left = 1e9f, right = -1e9f, top = 1e9f, bottom = -1e9f;
  for (Vec2 p : corners) {
    left = std::min(left, p.x);
    right = std::max(right, p.x);
    top = std::min(top, p.y);
    bottom = std::max(bottom, p.y);
  }
  // Also true for places that are no numbers.
  if (!(right > 0 && left < screen.x && bottom > 0 && top < screen.y)) return true;
  for (const ClipRegion::Edge& edge : clip.edges)
    if (std::all_of(corners.begin(), corners.end(), [&](Vec2 p) { return edge.Inside(p) <= 0; })) return true;
  return false;
}

namespace {

uint32_t LerpColor(uint32_t a, uint32_t b, float t) {
  if (a == b) return a;
  uint32_t mixed = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    float from = (a >> shift) & 255, to = (b >> shift) & 255;
    mixed |= uint32_t(from + (to - from) * t + 0.5f) << shift;
  }
  return mixed;
}

Vertex LerpVertex(const Vertex& a, const Vertex& b, float t) {
  return {Lerp(a.place, b.place, t), Lerp(a.texture, b.texture, t), LerpColor(a.color, b.color, t)};
}

}  // namespace

void DrawList::Add(SDL_Texture* texture, std::span<const Vertex> corners, const ClipRegion& clip) {
  if (clip.empty || corners.size() < 3) return;
  float left = 1e9f, right = -1e9f, top = 1e9f, bottom = -1e9f;
  for (const Vertex& corner : corners) {
    left = std::min(left, corner.place.x);
    right = std::max(right, corner.place.x);
    top = std::min(top, corner.place.y);
    bottom = std::max(bottom, corner.place.y);
  }
  if (!(right > 0 && left < screen.x && bottom > 0 && top < screen.y)) return;

  // Each edge that runs through it takes a piece off.
  thread_local std::vector<Vertex> shape, cut;
  bool isCut = false;
  for (const ClipRegion::Edge& edge : clip.edges) {
    std::span<const Vertex> now = isCut ? std::span<const Vertex>(shape) : corners;
    size_t inside = 0;
    for (const Vertex& corner : now) inside += edge.Inside(corner.place) >= 0;
    if (inside == 0) return;
    if (inside == now.size()) continue;
    cut.clear();
    for (size_t i = 0; i < now.size(); ++i) {
      const Vertex &a = now[i], &b = now[(i + 1) % now.size()];
      float da = edge.Inside(a.place), db = edge.Inside(b.place);
      if (da >= 0) cut.push_back(a);
      if ((da >= 0) != (db >= 0)) cut.push_back(LerpVertex(a, b, da / (da - db)));
    }
    std::swap(shape, cut);
    isCut = true;
    if (shape.size() < 3) return;
  }
  Push(texture, isCut ? std::span<const Vertex>(shape) : corners);
}

void DrawList::Push(SDL_Texture* texture, std::span<const Vertex> corners) {
  if (batches.empty() || batches.back().texture != texture || batches.back().layer != layer)
    batches.push_back({texture, layer, static_cast<int>(indices.size()), 0});
  int base = static_cast<int>(vertices.size());
  vertices.insert(vertices.end(), corners.begin(), corners.end());
  for (int i = 2; i < static_cast<int>(corners.size()); ++i) {
    indices.push_back(base);
    indices.push_back(base + i - 1);
    indices.push_back(base + i);
  }
  batches.back().count = static_cast<int>(indices.size()) - batches.back().first;
}

void DrawList::Submit(SDL_Renderer* renderer) {
  std::stable_sort(batches.begin(), batches.end(),
                   [](const Batch& a, const Batch& b) { return a.layer < b.layer; });
  for (const Batch& batch : batches) {
    constexpr int kStride = sizeof(Vertex);
    SDL_RenderGeometryRaw(renderer, batch.texture, &vertices[0].place.x, kStride,
                          reinterpret_cast<const SDL_Color*>(&vertices[0].color), kStride,
                          &vertices[0].texture.x, kStride, static_cast<int>(vertices.size()),
                          &indices[batch.first], batch.count, sizeof(int));
  }
}

}  // namespace platform
