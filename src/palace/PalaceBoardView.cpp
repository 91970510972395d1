#include "palace/PalaceBoardView.h"

#include "platform/motion/Tween.h"

namespace palace {

void PalaceBoardView::OnStart() {
  Listen(controller->LayoutChanged, [this] { SyncItems(true); });
  Listen(controller->SelectionChanged, [this] { RefreshSelection(); });
  Listen(controller->EditModeChanged, [this] { RefreshGrid(); });
  Fit();
  SyncItems(false);
}

void PalaceBoardView::Place(Node& node, const RoomRect& room) {
  node.SetAnchor({0, 1}).SetPivot({0, 1}).SetPosition({room.x, -room.y}).SetSize(room.Size());
}

Vec2 PalaceBoardView::RootPosition(const RoomRect& picture) {
  return {picture.x + picture.width / 2, -picture.Top()};
}

void PalaceBoardView::Fit() {
  Vec2 size = stage->RectSize(), whole = controller->config->roomSize;
  if (size == lastStageSize) return;
  lastStageSize = size;
  node.SetScale(std::min(size.x / whole.x, size.y / whole.y));
}

Vec2 PalaceBoardView::ScreenToRoom(Vec2 canvasPoint) const {
  Vec2 local = node.WorldToLocal(canvasPoint);
  return {local.x + node.RectSize().x / 2, -local.y};
}

PalaceItemView* PalaceBoardView::GetView(std::string_view uid) const {
  auto found = views.find(uid);
  return found == views.end() ? nullptr : found->second.Get();
}

void PalaceBoardView::SyncItems(bool animate) {
  const PalaceConfig& config = *controller->config;
  for (const PalacePlacedItem& item : controller->Layout().items) {
    Vec2 place = RootPosition(config.SpriteRect(item));
    PalaceItemView* view = GetView(item.uid);
    if (!view) {
      view = &PalaceItemView::Create(*itemsLayer, *config.GetItem(item.defId), item.uid, config);
      views[item.uid] = *view;
      view->node.SetPosition(place).SetActive(true);
      view->ApplyFlipInstant(item.flip);
    } else if (item.uid != draggedUid) {
      view->MoveTo(place, animate ? config.moveTweenSeconds : 0, Ease::OutBack);
      view->AnimateFlip(item.flip);
    }
  }
  std::erase_if(views, [&](auto& view) {
    if (controller->Layout().Find(view.first)) return false;
    if (view.second) view.second->node.Destroy();
    return true;
  });
  ApplyDrawOrder();
  RefreshSelection();
}

void PalaceBoardView::ApplyDrawOrder() {
  int index = 0, rugs = 0;
  for (const PalacePlacedItem& item : controller->Layout().items) {
    PalaceItemView& view = *GetView(item.uid);
    if (rugs == index && view.Definition->isFloorItem) ++rugs;
    view.node.SetSiblingIndex(index++);
  }
  marks->SetSiblingIndex(rugs);
  if (PalaceItemView* dragged = GetView(draggedUid)) dragged->node.BringToFront();
}

std::string PalaceBoardView::Pick(Vec2 roomPoint) const {
  const PalaceConfig& config = *controller->config;
  auto& items = controller->Layout().items;
  for (auto item = items.rbegin(); item != items.rend(); ++item)
    if (const PalaceItemView* view = GetView(item->uid);
        view && view->HitTest(config.SpriteRect(*item), roomPoint, config.alphaPickThreshold))
      return item->uid;
  if (config.pickFootprintFallback)
    for (auto item = items.rbegin(); item != items.rend(); ++item)
      if (config.FootprintRect(*config.GetItem(item->defId), item->x, item->y).Contains(roomPoint))
        return item->uid;
  return {};
}

void PalaceBoardView::RefreshSelection() {
  const PalacePlacedItem* item = controller->Selected();
  bool shown = item && controller->IsEditMode() && draggedUid.empty();
  for (auto& [uid, view] : views) view->SetSelected(shown && uid == item->uid);
  selectRect->node.SetActive(shown);
  if (!shown) return;
  const PalaceConfig& config = *controller->config;
  Place(selectRect->node, config.FootprintRect(*config.GetItem(item->defId), item->x, item->y));
}

void PalaceBoardView::RefreshGrid() {
  CancelTweens(gridGroup->node);
  Tween(gridGroup->node).Fade(controller->IsEditMode() && gridVisible ? 1 : 0, 0.25f);
  RefreshSelection();
}

void PalaceBoardView::ToggleGrid() {
  gridVisible = !gridVisible;
  RefreshGrid();
}

// --- While a piece is dragged

void PalaceBoardView::BeginDragVisuals(std::string_view uid) {
  draggedUid = uid;
  ghostIsPlaced = false;
  ApplyDrawOrder();
  ghost->node.SetActive(true);
  ShowOccupied(*GetView(uid)->Definition);
  RefreshSelection();
}

void PalaceBoardView::UpdateGhost(int x, int y, bool ok) {
  RoomRect cells = controller->config->FootprintRect(*GetView(draggedUid)->Definition, x, y);
  CancelTweens(ghost->node);
  if (std::exchange(ghostIsPlaced, true))
    Tween(ghost->node).Move({cells.x, -cells.y}, 0.09f).Ease(Ease::OutQuad);
  else
    Place(ghost->node, cells);
  ghost->SetColor(ok ? kGhostOk : kGhostBad);
  ghostEdge->SetColor(ghost->color.WithAlpha(1));
}

void PalaceBoardView::ShowOccupied(const PalaceItemDefinition& dragged) {
  const PalaceConfig& config = *controller->config;
  size_t used = 0;
  for (const PalacePlacedItem& item : controller->Layout().items) {
    const PalaceItemDefinition& def = *config.GetItem(item.defId);
    if (item.uid == draggedUid || def.isFloorItem != dragged.isFloorItem) continue;
    if (used == occupiedPool.size()) {
      Image& mark = NewImage(occupiedLayer->AddChild("Occupied"), cellSprite, kOccupiedColor);
      mark.slice = 16;
      occupiedPool.push_back(mark);
    }
    Node& mark = occupiedPool[used++]->node;
    Place(mark, config.FootprintRect(def, item.x, item.y));
    mark.SetActive(true);
  }
  for (; used < occupiedPool.size(); ++used) occupiedPool[used]->node.SetActive(false);
}

void PalaceBoardView::EndDragVisuals() {
  draggedUid.clear();
  CancelTweens(ghost->node);
  ghost->node.SetActive(false);
  for (Ref<Image> mark : occupiedPool) mark->node.SetActive(false);
  RefreshSelection();
}

Picture PalaceBoardView::CreateGridTexture() {
  constexpr int kSide = 64, kLine = 2;
  constexpr uint32_t kAlpha = 130, kBrown = kAlpha << 24 | (90 * kAlpha / 255) << 16 |
                                            (40 * kAlpha / 255) << 8 | 10 * kAlpha / 255;
  std::vector<uint32_t> pixels(kSide * kSide, 0);  // rows from the top
  for (int y = 0; y < kSide; ++y)
    for (int x = 0; x < kSide; ++x)
      if (x < kLine || y >= kSide - kLine) pixels[static_cast<size_t>(y * kSide + x)] = kBrown;
  return Picture::FromPixels(kSide, kSide, std::move(pixels));
}

}  // namespace palace
