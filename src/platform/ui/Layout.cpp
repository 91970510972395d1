#include "platform/ui/Layout.h"

#include "platform/draw/Graphic.h"
#include "platform/objects/Frame.h"
#include "platform/ui/Label.h"

namespace platform {

// --- When groups are placed

struct LayoutPass {
  // Every group that has been visible; hidden and destroyed ones are taken out as they are met.
  static std::vector<Ref<LayoutGroup>>& Groups() {
    static auto& groups = *new std::vector<Ref<LayoutGroup>>;
    return groups;
  }

  static bool Needed(const LayoutGroup& group) {
    return group.node.LayoutMarked() || group.placedSize != group.node.RectSize();
  }

  static void Place(LayoutGroup& group) {
    group.Place();
    group.placedSize = group.node.RectSize();
  }

  // What is hidden has no room of its own yet: whatever it holds would shrink into that for good.
  static void PlaceShown(Node& node) {
    if (auto* group = node.Get<LayoutGroup>()) Place(*group);
    for (size_t i = 0; i < node.ChildCount(); ++i)
      if (node.Child(i)->IsActive()) PlaceShown(*node.Child(i));
  }

  static void ClearMarks(Node& node) {
    if (!node.LayoutMarked()) return;
    node.ClearLayoutMark();
    for (size_t i = 0; i < node.ChildCount(); ++i) ClearMarks(*node.Child(i));
  }

  static void Run() {
    auto& groups = Groups();
    std::erase_if(groups, [](auto& group) { return !group || !group->IsActiveAndEnabled(); });
    // Placing from the top down settles everything in one go; a second look catches
    // sizes that content changed.
    for (int round = 0; round < 4; ++round) {
      std::vector<std::pair<int, LayoutGroup*>> waiting;
      for (auto& group : groups)
        if (Needed(*group)) waiting.emplace_back(Depth(group->node), group.Get());
      if (!waiting.empty()) {
        std::stable_sort(waiting.begin(), waiting.end(), [](auto& a, auto& b) { return a.first < b.first; });
        for (auto& [depth, group] : waiting) Place(*group);
      }
      ClearMarks(Scenes::Root());
      ClearMarks(Scenes::Kept());
      if (waiting.empty()) return;
    }
  }

  static int Depth(const Node& node) {
    int depth = 0;
    for (const Node* at = node.Parent(); at; at = at->Parent()) ++depth;
    return depth;
  }
};

namespace {
[[maybe_unused]] const bool kInstalled = (Frame::Install(Frame::Phase::Layout, LayoutPass::Run), true);
}

void LayoutNow(Node& node) {
  // The node's own size comes from the groups above, the outermost first.
  std::vector<LayoutGroup*> above;
  for (Node* at = node.Parent(); at; at = at->Parent())
    if (auto* group = at->Get<LayoutGroup>()) above.push_back(group);
  for (size_t i = above.size(); i-- > 0;)
    if (LayoutPass::Needed(*above[i])) LayoutPass::Place(*above[i]);
  LayoutPass::PlaceShown(node);
  // A group above still has to look at this node again, so its own mark stays.
  for (size_t i = 0; i < node.ChildCount(); ++i) LayoutPass::ClearMarks(*node.Child(i));
}

// --- What a child wants

Vec2 WishedSize(const Node& node, float width) {
  auto* item = node.Get<LayoutItem>();
  float room = width;
  if (item && item->maxWidth > 0) room = room > 0 ? std::min(room, item->maxWidth) : item->maxWidth;
  if (item && item->width >= 0) room = item->width;
  Vec2 size{item ? item->width : -1, item ? item->height : -1};
  if (size.x < 0 || size.y < 0) {
    auto* measured = node.Get<Measured>();
    Vec2 natural = measured ? measured->WishedSize(room) : node.RectSize();
    if (size.x < 0) size.x = room > 0 ? std::min(natural.x, room) : natural.x;
    if (size.y < 0) size.y = natural.y;
  }
  if (item) size.y = std::max(size.y, item->minHeight);
  return size;
}

namespace {

float GrowOf(const Node& node) {
  auto* item = node.Get<LayoutItem>();
  return item ? item->grow : 0;
}

Align AcrossOf(const Node& node, Align usual) {
  auto* item = node.Get<LayoutItem>();
  return item && item->across ? *item->across : usual;
}

// Where something of this length begins in a room, counted from the room's first edge.
float Begin(Align align, float room, float length) {
  if (align == Align::End) return room - length;
  if (align == Align::Center) return (room - length) / 2;
  return 0;
}

}  // namespace

// --- Groups

void LayoutGroup::OnEnable() {
  auto& groups = LayoutPass::Groups();
  if (std::ranges::none_of(groups, [this](auto& g) { return g.Get() == this; })) groups.push_back(*this);
  placedSize.reset();
}

std::vector<Node*> LayoutGroup::Items() const {
  std::vector<Node*> items;
  for (size_t i = 0; i < node.ChildCount(); ++i) {
    Node* child = node.Child(i);
    if (!child->IsActive()) continue;
    auto* item = child->Get<LayoutItem>();
    if (!item || !item->ignored) items.push_back(child);
  }
  return items;
}

void LayoutGroup::PutChild(Node& child, const Rect& place) const {
  // Held at the upper left corner; the pivot stays what it is, so that turning and scaling look as meant.
  Rect frame = node.LocalRect();
  child.SetAnchor({0, 1});
  child.SetSize(place.Size());
  Vec2 pivot = child.Pivot();
  child.SetPosition(
      {place.x + pivot.x * place.width - frame.x, place.y + pivot.y * place.height - frame.Top()});
}

Vec2 LayoutGroup::FitOwnSize() {
  Vec2 size = node.RectSize();
  if (fitWidth) size.x = WishedSize(0).x;
  if (fitHeight) size.y = WishedSize(size.x).y;
  if (fitWidth || fitHeight) node.SetRectSize(size);
  return size - padding.Sum();
}

// Sizes of all items in a room, of which a height or width of 0 is open. They always give way to each other
// where it is too small, and take what is left only where it is to be filled.
std::vector<Vec2> LinearGroup::Measure(const std::vector<Node*>& items, Vec2 room, bool fills) const {
  std::vector<Vec2> sizes;
  float used = gap * static_cast<float>(items.empty() ? 0 : items.size() - 1);
  float growing = 0;
  for (Node* item : items) {
    sizes.push_back(platform::WishedSize(*item, vertical ? room.x : 0));
    if (vertical && fills && AcrossOf(*item, across) == Align::Stretch)
      sizes.back() = {room.x, platform::WishedSize(*item, room.x).y};
    used += vertical ? sizes.back().y : sizes.back().x;
    growing += GrowOf(*item);
  }
  float length = vertical ? room.y : room.x;
  float left = length - used;
  auto lengthOf = [&](size_t i) -> float& { return vertical ? sizes[i].y : sizes[i].x; };
  if (length > 0 && growing > 0 && (fills || left < 0)) {
    for (size_t i = 0; i < items.size(); ++i)
      lengthOf(i) = std::max(0.f, lengthOf(i) + left * GrowOf(*items[i]) / growing);
  } else if (length > 0 && fills && along == Align::Stretch) {
    auto count = static_cast<float>(items.size());
    for (size_t i = 0; i < items.size(); ++i)
      lengthOf(i) = std::max(0.f, (length - gap * (count - 1)) / count);
  }
  if (!vertical)
    for (size_t i = 0; i < items.size(); ++i) {
      sizes[i].y = platform::WishedSize(*items[i], sizes[i].x).y;
      if (fills && AcrossOf(*items[i], across) == Align::Stretch) sizes[i].y = room.y;
    }
  return sizes;
}

Vec2 LinearGroup::WishedSize(float width) {
  auto items = Items();
  float room = width > 0 ? std::max(1.f, width - padding.Sum().x) : 0;
  Vec2 content;
  float length = gap * static_cast<float>(items.empty() ? 0 : items.size() - 1);
  for (Vec2 size : Measure(items, {room, 0}, false)) {
    length += vertical ? size.y : size.x;
    content = {std::max(content.x, size.x), std::max(content.y, size.y)};
  }
  (vertical ? content.y : content.x) = length;
  return content + padding.Sum();
}

void LinearGroup::Place() {
  Vec2 room = FitOwnSize();
  auto items = Items();
  auto sizes = Measure(items, room, true);
  float length = gap * static_cast<float>(items.empty() ? 0 : items.size() - 1);
  for (Vec2 size : sizes) length += vertical ? size.y : size.x;
  float spare = (vertical ? room.y : room.x) - length;
  float at = std::max(0.f, Begin(along, vertical ? room.y : room.x, length));
  std::vector<float> gaps(items.size(), gap);  // behind each
  if (along == Align::Spread && spare > 0) {
    std::vector<size_t> wide;
    for (size_t i = 0; i + 1 < items.size(); ++i)
      if (!items[i]->Get<Label>() || !items[i + 1]->Get<Label>()) wide.push_back(i);
    for (size_t i : wide) gaps[i] += spare / static_cast<float>(wide.size());
  }
  Rect frame = node.LocalRect();
  float left = frame.x + padding.left, top = frame.Top() - padding.top;
  for (size_t i = 0; i < items.size(); ++i) {
    Vec2 size = sizes[i];
    Align side = AcrossOf(*items[i], across);
    Vec2 corner;
    if (vertical) {
      corner = {left + room.x - Begin(side, room.x, size.x) - size.x, top - at - size.y};
      at += size.y + gaps[i];
    } else {
      float x = leftToRight ? at : room.x - at - size.x;
      corner = {left + x, top - Begin(side, room.y, size.y) - size.y};
      at += size.x + gaps[i];
    }
    PutChild(*items[i], {corner.x, corner.y, size.x, size.y});
  }
}

int GridGroup::Columns(float width) const {
  if (columns > 0) return columns;
  return std::max(1, static_cast<int>((width + gap + 0.5f) / (std::max(cell.x, 1.f) + gap)));
}

Vec2 GridGroup::CellSize(float width) const {
  Vec2 size = cell;
  if (size.x <= 0) {
    auto count = static_cast<float>(Columns(width));
    size.x = (width - gap * (count - 1)) / count;
  }
  if (size.y <= 0) size.y = size.x;
  return size;
}

Vec2 GridGroup::WishedSize(float width) {
  auto count = static_cast<int>(Items().size());
  float room = width > 0 ? width - padding.Sum().x : 0;
  int across = room > 0 || columns > 0 ? Columns(room) : std::max(1, count);
  int rows = (count + across - 1) / across;
  Vec2 size = CellSize(room);
  float between = rowGap < 0 ? gap : rowGap;
  return Vec2{static_cast<float>(across) * (size.x + gap) - gap,
              rows ? static_cast<float>(rows) * (size.y + between) - between : 0} +
         padding.Sum();
}

void GridGroup::Place() {
  Vec2 room = FitOwnSize();
  int across = Columns(room.x);
  Vec2 size = CellSize(room.x);
  float between = rowGap < 0 ? gap : rowGap;
  float begin = Begin(along, room.x, static_cast<float>(across) * (size.x + gap) - gap);
  Rect frame = node.LocalRect();
  int index = 0;
  auto items = Items();
  int count = static_cast<int>(items.size()), full = count - count % across;
  float missing = lastRowCentred ? static_cast<float>(across - count % across) * (size.x + gap) / 2 : 0;
  for (Node* item : items) {
    float x = begin + static_cast<float>(index % across) * (size.x + gap) + (index >= full ? missing : 0);
    if (!leftToRight) x = room.x - x - size.x;
    float y = static_cast<float>(index / across) * (size.y + between);
    PutChild(*item, {frame.x + padding.left + x, frame.Top() - padding.top - y - size.y, size.x, size.y});
    ++index;
  }
}

void SafeArea::OnFrame() {
  if (!Display::IsOpen()) return;
  Rect safe = Display::SafeArea();
  Vec2 canvas = Display::CanvasSize();
  node.Stretch(safe.x, safe.y, canvas.x - safe.Right(), canvas.y - safe.Top());
}

}  // namespace platform
