// Pixels on the graphics card. Small ones share pages, so that one call draws many of them.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "platform/Geometry.h"

struct SDL_Texture;
struct SDL_Renderer;

namespace platform {

// Rows from the top, premultiplied 0xAARRGGBB.
struct Pixels {
  int width = 0, height = 0;
  std::vector<uint32_t> data;

  Pixels() = default;
  Pixels(int width, int height) : width(width), height(height), data(size_t(width) * height) {}
  uint32_t* Row(int y) { return data.data() + size_t(y) * width; }
  const uint32_t* Row(int y) const { return data.data() + size_t(y) * width; }
};

// What is drawn keeps this many transparent pixels around it: they make turned edges smooth.
constexpr int kRim = 2;

// Pixels that lie in a texture until the sprite goes.
class Sprite {
 public:
  Sprite(int page, SDL_Texture* texture, Vec2 corner, int width, int height, Vec2 texel)
      : texture(texture), width(width), height(height), page(page), corner(corner), texel(texel) {}
  ~Sprite();
  Sprite(const Sprite&) = delete;

  SDL_Texture* const texture;
  const int width, height;
  // Texture coordinates of a place in the sprite's pixels, counted from its upper left corner.
  Vec2 At(Vec2 pixel) const { return {(corner.x + pixel.x) * texel.x, (corner.y + pixel.y) * texel.y}; }

 private:
  friend struct AtlasPages;
  const int page;
  const Vec2 corner, texel;
};

namespace Atlas {

void Open(SDL_Renderer* renderer);
void Close();
// The room of sprites that went is given away only here: what is about to be drawn may still show them.
void BeginFrame();
// For frames that draw nothing: a new page can take as long as a whole frame, so the next one is there before
// the last is full.
void PrepareRoom();
// Counts the displays opened: sprites of an earlier one show nothing any more.
int Generation();
// None without a display, or where the card refuses.
std::unique_ptr<Sprite> Add(const Pixels& pixels);
int PageCount();

}  // namespace Atlas

struct Draft;

// One picture, or one line of text, at each of the sizes at which it is shown at the moment.
class SizedSprites {
 public:
  SizedSprites();
  ~SizedSprites();
  SizedSprites(const SizedSprites&) = delete;

  struct Shown {
    const Sprite* sprite = nullptr;
    int width = 0, height = 0;  // of the size that it was made for
    bool exact = true;
  };
  // The sprite for a size; `part` tells the pieces of a large one apart. While a size changes from frame to
  // frame a near one is shown instead of making each anew; and also until the right one is made on another
  // thread, where `beside` offers a way to do that. What is faint, since it fades in, may be missing until
  // there was time to make it.
  template <class Make>
  Shown Get(int width, int height, int part, Make make,
            const std::function<std::function<Pixels()>()>& beside = {}, bool isFaint = false) {
    Entry& entry = Find(width, height, part);
    if (!entry.sprite) TakeDraft(entry);
    if (!entry.sprite) {
      const Entry* near = Nearest(width, height, part);
      if (near && (entry.isNew || (beside && BeginDraft(entry, beside))))
        return {near->sprite.get(), near->width, near->height, false};
      if (isFaint && beside && BeginDraft(entry, beside)) {
        MarkUnsettled();
        return {};
      }
      if (!TakeTime(isFaint)) return {};
      entry.sprite = Atlas::Add(make());
    }
    return {entry.sprite.get(), width, height, true};
  }

  // Whether a size is at hand.
  bool Has(int width, int height, int part) const;

  // For what will be seen soon: made beside the frames, on another thread, where `beside` offers a way.
  void Prepare(int width, int height, int part, const std::function<std::function<Pixels()>()>& beside,
               bool isUrgent = false);

  // Called once for each drawn frame: forgets sizes that have not been shown for long.
  static void NextFrame();
  // Whether a near size stood in for the right one since the last call: the next frame must be drawn too.
  static bool TakeUnsettled();
  static void MarkUnsettled();
  // While a picture is taken nothing is put off, however busy the machine is.
  static void SetPatient(bool on);

 private:
  struct Entry {
    int width = 0, height = 0, part = 0;
    uint32_t firstFrame = 0, lastFrame = 0;
    bool isNew = true;  // first wanted in this very frame
    std::unique_ptr<Sprite> sprite;
    std::shared_ptr<Draft> draft;
  };
  // Turns it into the sprite, if it is done.
  static void TakeDraft(Entry& entry);
  // False where it can't be, or where a picture is waited for.
  static bool BeginDraft(Entry& entry, const std::function<std::function<Pixels()>()>& beside);
  Entry& Find(int width, int height, int part);
  const Entry* Nearest(int width, int height, int part) const;
  // Hundreds of new pictures at once appear over several frames instead of stopping everything; faint ones
  // wait for the next frame much sooner.
  static bool TakeTime(bool isFaint);
  void Sweep(uint32_t olderThan);

  std::vector<Entry> entries;
  int generation = 0;
  size_t place = 0;  // among all that exist
};

}  // namespace platform
