/*
 * Packs pictures into shared SDL textures and, above that, keeps drawn pictures by size.
 * Atlas::Add finds a place or opens a page, while a dying Sprite only queues its place, which
 * BeginFrame gives back. SizedSprites keeps an entry per width, height and part, fills it from
 * finished drafts, lends the nearest size meanwhile, and sweeps out old entries from NextFrame.
 * Open has to come before Add, and the generation it raises marks sprites and entries of an
 * earlier renderer as stale.
 */
#include "platform/draw/Atlas.h"

#include <SDL2/SDL.h>

#include "platform/Log.h"
#include "platform/Memory.h"
#include "platform/draw/Drafts.h"
#include "platform/objects/Census.h"

namespace platform {

// A page is filled with shelves; a shelf holds sprites of about one height, and the gaps that others left.
struct AtlasPages {
  static constexpr int kWidth = 2048, kHeight = 1024;

  struct Span {
    int x, width;
  };
  struct Shelf {
    int y, height;
    std::vector<Span> free;  // from left to right
    // Touching gaps are merged by GiveBack, so an unused shelf has exactly one span of full width;
    // a full shelf has no span at all.
    bool IsEmpty() const { return free.size() == 1 && free[0].width == kWidth; }
  };
  struct Page {
    SDL_Texture* texture = nullptr;
    std::vector<Shelf> shelves;  // from the top, without gaps
    // Sprites whose places wait in `gone` still count here until Free reaches them.
    int sprites = 0;
    bool shared = false;
  };

  SDL_Renderer* renderer = nullptr;
  SDL_BlendMode blend{};
  int generation = 0;
  std::vector<Page> pages;  // a closed one has no texture and is used again
  struct Gone {
    int page, x, y, width;
  };
  std::vector<Gone> gone;

  // The object is never destroyed, so a Sprite that dies during program exit still finds it.
  static AtlasPages& I() {
    static auto& pages = *new AtlasPages;
    return pages;
  }

  int NewPage(int width, int height, bool shared) {
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, width, height);
    if (!texture) return -1;
    SDL_SetTextureBlendMode(texture, blend);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    // Sprites carry their page's index, so pages are never erased singly; a closed slot is filled
    // again instead.
    auto free = std::find_if(pages.begin(), pages.end(), [](Page& page) { return !page.texture; });
    if (free == pages.end()) free = pages.insert(pages.end(), Page{});
    *free = {texture, {}, 0, shared};
    // A shared page begins as one empty shelf over its full height, which PlaceIn cuts up. A page
    // for a single picture has no shelves.
    if (shared) free->shelves = {{0, height, {{0, kWidth}}}};
    return static_cast<int>(free - pages.begin());
  }

  // Takes the lowest shelf that is high enough and has a wide enough gap, and in it the leftmost
  // such gap. Empty result when the page has none.
  static std::optional<Vec2> PlaceIn(Page& page, int width, int height) {
    int rounded = (height + 7) / 8 * 8;
    Shelf* best = nullptr;
    for (Shelf& shelf : page.shelves) {
      if (shelf.height < height || (best && shelf.height >= best->height)) continue;
      // A height of 50 rounds up to 56, so a used shelf higher than 56 + 14 = 70 is wasteful. It
      // is passed over only while the page's last shelf is empty and could give a fitting one.
      bool wasteful = shelf.height > rounded + rounded / 4 && !shelf.IsEmpty();
      if (wasteful && page.shelves.back().IsEmpty() && page.shelves.back().height >= rounded) continue;
      for (Span& span : shelf.free)
        if (span.width >= width) {
          best = &shelf;
          break;
        }
    }
    if (!best) return {};
    if (best->IsEmpty() && best->height > rounded) {
      // Inserting may move the shelves in memory, so `best` is found again by index. For a height
      // of 50, an empty shelf at 0 of height 1024 becomes one of 56 and an empty rest at 56 of
      // height 968.
      size_t index = best - page.shelves.data();
      Shelf rest{best->y + rounded, best->height - rounded, {{0, kWidth}}};
      best->height = rounded;
      page.shelves.insert(page.shelves.begin() + index + 1, rest);
      best = &page.shelves[index];
    }
    auto span = std::find_if(best->free.begin(), best->free.end(), [&](Span& s) { return s.width >= width; });
    int x = span->x;
    span->x += width;
    span->width -= width;
    if (span->width == 0) best->free.erase(span);
    return Vec2(x, best->y);
  }

  // A sprite's y is that of its shelf, and a shelf in use neither moves nor merges, so the search
  // finds it. With gaps {0, 100} and {300, 1748}, giving back 200 at x 100 first joins the right
  // one to {100, 1948}, then the left one to {0, 2048}.
  static void GiveBack(Page& page, int x, int y, int width) {
    auto shelf = std::find_if(page.shelves.begin(), page.shelves.end(), [y](Shelf& s) { return s.y == y; });
    auto& free = shelf->free;
    auto next = std::find_if(free.begin(), free.end(), [x](Span& span) { return span.x > x; });
    next = free.insert(next, {x, width});
    if (next + 1 != free.end() && (next + 1)->x == x + width) {
      next->width += (next + 1)->width;
      free.erase(next + 1);
    }
    if (next != free.begin() && (next - 1)->x + (next - 1)->width == x) {
      (next - 1)->width += next->width;
      free.erase(next);
    }
    if (!shelf->IsEmpty()) return;
    // Empty neighbours are joined so that two empty shelves never lie side by side and their
    // height can serve a taller sprite. The lower one goes first, as erasing it leaves `shelf`
    // valid.
    if (shelf + 1 != page.shelves.end() && (shelf + 1)->IsEmpty()) {
      shelf->height += (shelf + 1)->height;
      page.shelves.erase(shelf + 1);
    }
    if (shelf != page.shelves.begin() && (shelf - 1)->IsEmpty()) {
      (shelf - 1)->height += shelf->height;
      page.shelves.erase(shelf);
    }
  }

  std::unique_ptr<Sprite> Add(const Pixels& pixels) {
    if (!renderer || pixels.width <= 0 || pixels.height <= 0) return nullptr;
    int number = -1;
    Vec2 corner;
    Vec2 size(pixels.width, pixels.height);
    // Pictures up to 2048 by 512 share pages; a larger one gets a texture of exactly its own size.
    if (pixels.width <= kWidth && pixels.height <= kHeight / 2) {
      size = {kWidth, kHeight};
      for (size_t i = 0; i < pages.size() && number < 0; ++i)
        if (pages[i].texture && pages[i].shared)
          if (auto found = PlaceIn(pages[i], pixels.width, pixels.height)) {
            number = static_cast<int>(i);
            corner = *found;
          }
      if (number < 0) {
        number = NewPage(kWidth, kHeight, true);
        // This cannot come back empty: a new page is one free shelf, larger than any picture that
        // gets here.
        if (number >= 0) corner = *PlaceIn(pages[number], pixels.width, pixels.height);
      }
    } else {
      number = NewPage(pixels.width, pixels.height, false);
    }
    if (number < 0) {
      Log::Error(std::string("No room for a picture on the graphics card: ") + SDL_GetError());
      return nullptr;
    }
    Page& page = pages[number];
    ++page.sprites;
    SDL_Rect place{int(corner.x), int(corner.y), pixels.width, pixels.height};
    // The pitch is four bytes a pixel, so the rows have to lie in `data` without padding.
    SDL_UpdateTexture(page.texture, &place, pixels.data.data(), pixels.width * 4);
    // The low 16 bits hold the page and the bits above the generation: page 2 of generation 3 is
    // 0x30002. The last argument is one over the texture's size.
    auto sprite = std::make_unique<Sprite>(number | generation << 16, page.texture, corner, pixels.width,
                                           pixels.height, Vec2{1 / size.x, 1 / size.y});
    return sprite;
  }

  void Remove(const Sprite& sprite) {
    // After Close or a new Open, the page number would point to nothing or to a different page, so
    // such sprites are ignored.
    if (sprite.page >> 16 != generation || !renderer) return;
    gone.push_back({sprite.page & 0xffff, int(sprite.corner.x), int(sprite.corner.y), sprite.width});
  }

  // One empty page waits for the next screen: pages that come and go with each match
  // leave gaps in the memory.
  bool IsOnlySpare(const Page& page) const {
    return std::ranges::none_of(pages, [&](auto& other) {
      return &other != &page && other.shared && other.texture && !other.sprites;
    });
  }

  // Opens a page ahead of need when shared pages exist but none ends in an empty shelf at least
  // 256 high. Closed slots are not shared, so `back` is not asked of a page without shelves.
  void PrepareRoom() {
    constexpr int kScarce = kHeight / 4;
    bool isShort =
        std::ranges::any_of(pages, &Page::shared) && std::ranges::none_of(pages, [](auto& page) {
          return page.shared && page.shelves.back().IsEmpty() && page.shelves.back().height >= kScarce;
        });
    if (!isShort || NewPage(kWidth, kHeight, true) < 0) return;
    Memory::Prepare(size_t{16} << 20);  // what the page took of it, and what the next screen will
  }

  void Free() {
    for (const Gone& sprite : std::exchange(gone, {})) {
      Page& page = pages[sprite.page];
      if (page.shared) GiveBack(page, sprite.x, sprite.y, sprite.width);
      // If two shared pages become empty in one round, the first stays because the other still has
      // sprites, and the second is destroyed because the first now is the spare.
      if (--page.sprites > 0 || (page.shared && IsOnlySpare(page))) continue;
      SDL_DestroyTexture(page.texture);
      // Only the slot's contents are reset, which keeps the indices of the other pages.
      page = {};
    }
  }
};

Sprite::~Sprite() { AtlasPages::I().Remove(*this); }

namespace Atlas {

void Open(SDL_Renderer* renderer) {
  AtlasPages& atlas = AtlasPages::I();
  atlas.renderer = renderer;
  // Fifteen bits, so that shifted by 16 the generation still fits a positive int.
  atlas.generation = (atlas.generation + 1) & 0x7fff;
  atlas.pages.clear();
  atlas.gone.clear();
  // The source is added as it is, and only the target is dimmed by the source's alpha. Colours
  // must therefore come already multiplied by alpha: half-clear white is about 128 in all four
  // channels.
  atlas.blend = SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                           SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                           SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

void Close() {
  Drafts::Stop();
  AtlasPages& atlas = AtlasPages::I();
  for (auto& page : atlas.pages)
    if (page.texture) SDL_DestroyTexture(page.texture);
  atlas.pages.clear();
  atlas.gone.clear();
  // Without a renderer, Add returns nothing and Remove ignores the sprites that die later.
  atlas.renderer = nullptr;
}

void BeginFrame() { AtlasPages::I().Free(); }
void PrepareRoom() { AtlasPages::I().PrepareRoom(); }

int Generation() { return AtlasPages::I().generation; }
std::unique_ptr<Sprite> Add(const Pixels& pixels) { return AtlasPages::I().Add(pixels); }
int PageCount() {
  auto& pages = AtlasPages::I().pages;
  return static_cast<int>(std::ranges::count_if(pages, [](auto& page) { return page.texture != nullptr; }));
}
// Exists for its initialiser, which registers the counter before main uses anything here; the
// comma makes the value true.
[[maybe_unused]] const bool kCounted = (Census::Count("textures", PageCount), true);

}  // namespace Atlas

// --- Sizes

namespace {
struct Sizes {
  std::vector<SizedSprites*> all;
  uint32_t frame = 1;
  // Set when something was shown in a passing form or put off; TakeUnsettled reads and clears it.
  bool unsettled = false;
  // While set, BeginDraft starts nothing and TakeTime always agrees.
  bool patient = false;
  int made = 0;            // in this frame
  bool tookDraft = false;  // in this frame, for something out of sight
  std::chrono::steady_clock::time_point began;
};
Sizes& AllSizes() {
  static auto& sizes = *new Sizes;
  return sizes;
}
constexpr uint32_t kForgetAfter = 600, kReplacedAfter = 60;  // drawn frames
}  // namespace

SizedSprites::SizedSprites() : place(AllSizes().all.size()) { AllSizes().all.push_back(this); }

SizedSprites::~SizedSprites() {
  auto& all = AllSizes().all;
  // The last one moves into the gap and learns its new index, so removal needs no search. If this
  // is the last one itself, it is merely written over itself.
  all[place] = all.back();
  all[place]->place = place;
  all.pop_back();
}

SizedSprites::Entry& SizedSprites::Find(int width, int height, int part) {
  uint32_t frame = AllSizes().frame;
  // The sprites of an earlier generation refer to textures of a renderer that is no longer in use.
  if (generation != Atlas::Generation()) {
    entries.clear();
    generation = Atlas::Generation();
  }
  for (Entry& entry : entries)
    if (entry.width == width && entry.height == height && entry.part == part) {
      // Stays true for further lookups in the frame that made the entry and turns false from the
      // next frame on.
      entry.isNew = entry.firstFrame == frame;
      entry.lastFrame = frame;
      return entry;
    }
  return entries.emplace_back(Entry{width, height, part, frame, frame});
}

void SizedSprites::TakeDraft(Entry& entry) {
  if (!entry.draft || !entry.draft->isDone) return;
  entry.sprite = Atlas::Add(entry.draft->pixels);
  // The draft is dropped even if the atlas had no room; the entry then has neither, and a later
  // call can draw it again.
  entry.draft = nullptr;
}

bool SizedSprites::BeginDraft(Entry& entry, const std::function<std::function<Pixels()>()>& beside) {
  if (AllSizes().patient) return false;
  if (entry.draft) return true;
  // Two steps: `beside` is called here and returns the function that draws, which goes to Drafts.
  // An empty function means there is no draft, and the result is false.
  auto draw = beside();
  if (draw) entry.draft = Drafts::Begin(std::move(draw), true);
  return entry.draft != nullptr;
}

bool SizedSprites::Has(int width, int height, int part) const {
  return generation == Atlas::Generation() && std::ranges::any_of(entries, [&](const Entry& entry) {
           return entry.sprite && entry.width == width && entry.height == height && entry.part == part;
         });
}

// Moves an entry one step per call: the frame that first asks only records it, a later one begins
// the draft, and a later one still takes the finished picture. A size asked for in just one frame
// is thus never drawn.
void SizedSprites::Prepare(int width, int height, int part,
                           const std::function<std::function<Pixels()>()>& beside, bool isUrgent) {
  Entry& entry = Find(width, height, part);
  if (entry.sprite) return;
  Sizes& sizes = AllSizes();
  if (entry.isNew) {  // perhaps of a size on its way to another
    sizes.unsettled = true;
  } else if (!entry.draft) {
    if (auto draw = beside()) entry.draft = Drafts::Begin(std::move(draw), isUrgent);
  } else if (entry.draft->isDone && !std::exchange(sizes.tookDraft, true)) {
    TakeDraft(entry);  // one a frame, for it has to be carried to the graphics card
  }
}

const SizedSprites::Entry* SizedSprites::Nearest(int width, int height, int part) const {
  const Entry* best = nullptr;
  float least = 0;
  for (const Entry& entry : entries) {
    if (!entry.sprite || entry.part != part) continue;
    float across = static_cast<float>(width) / entry.width, up = static_cast<float>(height) / entry.height;
    // Stretched by more than this it would look blurred, shrunk by more it would flicker.
    if (std::max(across, up) > 1.5f || std::min(across, up) < 0.25f) continue;
    // Logarithms make enlarging and shrinking count alike: 1.25 and 0.8 are both about 0.22 away.
    // For 200 by 100, a picture of 160 by 80 scores about 0.45.
    float distance = std::abs(std::log(across)) + std::abs(std::log(up));
    if (best && distance >= least) continue;
    best = &entry;
    least = distance;
  }
  if (best) AllSizes().unsettled = true;
  return best;
}

bool SizedSprites::TakeTime(bool isFaint) {
  Sizes& sizes = AllSizes();
  auto now = std::chrono::steady_clock::now();
  // The first call of a frame starts the clock and always passes. Time is checked only before a
  // picture is made, so the last one may run past the limit.
  if (sizes.made++ == 0) sizes.began = now;
  if (sizes.patient || now - sizes.began < std::chrono::milliseconds(isFaint ? 4 : 150)) return true;
  sizes.unsettled = true;
  return false;
}

void SizedSprites::Sweep(uint32_t olderThan) {
  // A size that another has replaced goes sooner: growing popups leave many behind.
  uint32_t newest = 0;
  for (const Entry& entry : entries) newest = std::max(newest, entry.lastFrame);
  std::erase_if(entries, [&](const Entry& entry) {
    // With `newest` at 1000, an entry last used at 939 goes and one at 940 stays. An entry without
    // a picture goes, with its draft, once it was asked for neither in this frame nor in the one
    // before.
    return entry.lastFrame < olderThan || entry.lastFrame + kReplacedAfter < newest ||
           (!entry.sprite && entry.lastFrame + 1 < AllSizes().frame);
  });
}

void SizedSprites::NextFrame() {
  Sizes& sizes = AllSizes();
  ++sizes.frame;
  sizes.made = 0;
  sizes.tookDraft = false;
  if (sizes.frame % 64 != 0) return;
  // The numbers are unsigned: without the test, the early frames would wrap round to a huge limit
  // and sweep everything.
  uint32_t oldest = sizes.frame > kForgetAfter ? sizes.frame - kForgetAfter : 0;
  for (SizedSprites* one : sizes.all) one->Sweep(oldest);
}

bool SizedSprites::TakeUnsettled() { return std::exchange(AllSizes().unsettled, false); }
void SizedSprites::SetPatient(bool on) { AllSizes().patient = on; }
void SizedSprites::MarkUnsettled() { AllSizes().unsettled = true; }

}  // namespace platform
