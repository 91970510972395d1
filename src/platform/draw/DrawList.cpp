#include "platform/draw/DrawList.h"

#include <SDL2/SDL.h>

namespace platform {

void ClipRegion::Cut(std::span<const Corner> corners) {
  float area = 0;
  for (size_t i = 0; i < corners.size(); ++i) {
    Vec2 a = corners[i].place, b = corners[(i + 1) % corners.size()].place;
    area += a.x * b.y - b.x * a.y;
  }
  if (std::abs(area) < 1e-3f) {
    empty = true;
    return;
  }
  float sense = area > 0 ? 1 : -1;
  for (size_t i = 0; i < corners.size(); ++i) {
    Vec2 a = corners[i].place, b = corners[(i + 1) % corners.size()].place;
    Vec2 normal{(a.y - b.y) * sense, (b.x - a.x) * sense};
    float length = normal.Length();
    if (length < 1e-6f) continue;
    normal = normal * (1 / length);
    edges.push_back({normal.x, normal.y, normal.x * a.x + normal.y * a.y, corners[i].soft});
  }
}

void DrawList::Begin(Vec2 pixelSize) {
  screen = pixelSize;
  layer = 0;
  vertices.clear();
  indices.clear();
  batches.clear();
}

void DrawList::Cover() {
  std::erase_if(batches, [this](const Batch& batch) { return batch.layer <= layer; });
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

// A cut adds one corner at the most.
constexpr size_t kMostCorners = 96;

// What of a shape lies further inside an edge than `from`, or with a sense of -1 nearer to it.
std::span<Vertex> Beyond(std::span<const Vertex> shape, const ClipRegion::Edge& edge, float from, float sense,
                         std::array<Vertex, kMostCorners>& into) {
  size_t count = 0;
  auto add = [&](const Vertex& corner) {
    if (count < kMostCorners) into[count++] = corner;
  };
  for (size_t i = 0; i < shape.size(); ++i) {
    const Vertex &a = shape[i], &b = shape[(i + 1) % shape.size()];
    float da = (edge.Inside(a.place) - from) * sense, db = (edge.Inside(b.place) - from) * sense;
    if (da >= 0) add(a);
    if ((da >= 0) != (db >= 0)) add(LerpVertex(a, b, da / (da - db)));
  }
  return {into.data(), count};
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

  AddCut(texture, corners, clip.edges);
}

// The first edge that runs through it takes a piece off, the others cut what is left; before a soft one lies
// a piece of its own, which fades.
void DrawList::AddCut(SDL_Texture* texture, std::span<const Vertex> shape,
                      std::span<const ClipRegion::Edge> edges) {
  for (; !edges.empty(); edges = edges.subspan(1)) {
    const ClipRegion::Edge& edge = edges.front();
    float least = 1e9f, most = -1e9f;
    for (const Vertex& corner : shape) {
      float inside = edge.Inside(corner.place);
      least = std::min(least, inside);
      most = std::max(most, inside);
    }
    if (most <= 0) return;
    if (least >= edge.soft) continue;
    std::array<Vertex, kMostCorners> upTo, band, rest;
    if (edge.soft > 0) {
      auto faded = Beyond(Beyond(shape, edge, 0, 1, upTo), edge, edge.soft, -1, band);
      for (Vertex& corner : faded)
        corner.color =
            LerpColor(0, corner.color, std::clamp(edge.Inside(corner.place) / edge.soft, 0.f, 1.f));
      if (faded.size() >= 3) AddCut(texture, faded, edges.subspan(1));
    }
    shape = Beyond(shape, edge, edge.soft, 1, rest);
    if (shape.size() >= 3) AddCut(texture, shape, edges.subspan(1));
    return;
  }
  Push(texture, shape);
}

void DrawList::Push(SDL_Texture* texture, std::span<const Vertex> corners) {
  if (batches.empty() || batches.back().texture != texture || batches.back().layer != layer)
    batches.push_back(
        {texture, layer, static_cast<int>(indices.size()), 0, static_cast<int>(vertices.size()), 0});
  Batch& batch = batches.back();
  int base = batch.vertexCount;
  vertices.insert(vertices.end(), corners.begin(), corners.end());
  for (int i = 2; i < static_cast<int>(corners.size()); ++i) {
    indices.push_back(base);
    indices.push_back(base + i - 1);
    indices.push_back(base + i);
  }
  batch.count = static_cast<int>(indices.size()) - batch.first;
  batch.vertexCount = static_cast<int>(vertices.size()) - batch.firstVertex;
}

void DrawList::Submit(SDL_Renderer* renderer) {
  std::sort(batches.begin(), batches.end(), [](const Batch& a, const Batch& b) {
    return a.layer != b.layer ? a.layer < b.layer : a.first < b.first;
  });
  for (const Batch& batch : batches) {
    constexpr int kStride = sizeof(Vertex);
    const Vertex& first = vertices[batch.firstVertex];
    SDL_RenderGeometryRaw(renderer, batch.texture, &first.place.x, kStride,
                          reinterpret_cast<const SDL_Color*>(&first.color), kStride, &first.texture.x,
                          kStride, batch.vertexCount, &indices[batch.first], batch.count, sizeof(int));
  }
}

}  // namespace platform
