// The triangles of one frame, gathered before they go to the graphics card in as few calls as possible.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/Geometry.h"

struct SDL_Texture;
struct SDL_Renderer;

namespace platform {

struct Vertex {
  Vec2 place;  // pixels from the upper left corner of the window
  Vec2 texture;
  uint32_t color;  // premultiplied; bytes r, g, b, a in memory
};

// A convex outline within which things are seen, as the half-planes that bound it: x * nx + y * ny >= d.
struct ClipRegion {
  struct Edge {
    float nx, ny, d;
    float soft = 0;  // things fade over this many pixels before it
    float Inside(Vec2 p) const { return p.x * nx + p.y * ny - d; }
  };
  std::vector<Edge> edges;
  bool empty = false;
  // Cuts down to a convex shape, its corners in either sense of rotation; `soft` is that of the edge that
  // begins there.
  struct Corner {
    Vec2 place;
    float soft = 0;
  };
  void Cut(std::span<const Corner> corners);
};

class DrawList {
 public:
  void Begin(Vec2 pixelSize);
  Vec2 Screen() const { return screen; }  // its size in pixels
  // Layers are drawn from the lowest to the highest, those of one number in the order in which they came.
  void SetLayer(int number) { layer = number; }

  // Convex, at least three corners. Cut at the clip, dropped where nothing of it is on the screen.
  void Add(SDL_Texture* texture, std::span<const Vertex> corners, const ClipRegion& clip);
  // Something solid is about to cover the whole screen: forgets what lies below it.
  void Cover();
  // Whether nothing within these corners can be seen.
  bool IsHidden(std::span<const Vec2> corners, const ClipRegion& clip) const;

  void Submit(SDL_Renderer* renderer);

  size_t VertexCount() const { return vertices.size(); }
  size_t CallCount() const { return batches.size(); }

 private:
  struct Batch {
    SDL_Texture* texture;
    int layer;
    int first, count;              // of the indices, which count from the batch's first vertex
    int firstVertex, vertexCount;  // the graphics layer looks at all that it is given, so each gets its own
  };
  void AddCut(SDL_Texture* texture, std::span<const Vertex> shape, std::span<const ClipRegion::Edge> edges);
  void Push(SDL_Texture* texture, std::span<const Vertex> corners);

  Vec2 screen;
  int layer = 0;
  std::vector<Vertex> vertices;
  std::vector<int> indices;
  std::vector<Batch> batches;
};

}  // namespace platform
