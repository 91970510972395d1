#include "palace/PalaceBoardView.h"

#include "platform/motion/Flipbook.h"
#include "platform/time/Clock.h"
#include "ui_kit/Looks.h"

namespace palace {

Image& NewImage(Node& node, Picture picture, Color color) {
  return node.Add<Image>([&](Image& image) {
    image.SetPicture(std::move(picture));
    image.keepAspect = false;
    image.takesTouches = false;
    image.color = color;
  });
}

// --- A piece of furniture

PalaceItemView& PalaceItemView::Create(Node& parent, const PalaceItemDefinition& def, const std::string& uid,
                                       const PalaceConfig& config) {
  Node& root = parent.AddChild("Item_" + uid).SetAnchor({0, 1}).SetPivot({0.5f, 0}).SetSize(def.spriteSize);
  return root.Add<PalaceItemView>([&](PalaceItemView& view) {
    view.Uid = uid;
    view.Definition = &def;
    view.config = &config;
    view.juice = root.AddChild("Juice").SetPivot({0.5f, 0}).Stretch();
    view.shaker = view.juice->AddChild("Shaker").SetPivot({0.5f, 0}).Stretch();
    view.flipNode = view.shaker->AddChild("Flip").Stretch();
    auto layer = [&](const char* name, Color color) -> Image& {
      return NewImage(view.flipNode->AddChild(name).Stretch(), def.sprite, color);
    };
    view.shadow = layer("Shadow", ShadowRest);
    view.shadowRect = view.shadow->node.SetPosition(ShadowRestOffset);
    view.highlight = layer("Highlight", {1, 0.82f, 0.35f, 0.7f});
    view.highlight->node.SetScale(Vec2{1.06f, 1.05f}).SetActive(false);
    view.highlight->SetOutline(Image::Outline{Rgb(0xFFD36A), {2.5f, 2.5f}});
    view.visual = layer("Visual", {});
    view.animated = def.animationType == PalaceAnimationType::Flipbook;
    if (!view.animated) return;
    auto& book = view.visual->node.Add<Flipbook>([&](Flipbook& flipbook) {
      flipbook.frames = def.flipbookFrames;
      flipbook.framesPerSecond = def.flipbookFps;
      flipbook.loop = true;
      flipbook.playsWhenShown = false;
    });
    // Copies of one piece must not move in step.
    book.Play(static_cast<float>(std::hash<std::string>()(uid) % 100) / 100);
  });
}

void PalaceItemView::SetSelected(bool on) {
  selected = on;
  highlightPulse = 0;
  highlight->node.SetActive(on);
}

void PalaceItemView::ApplyFlipInstant(bool flip) {
  flipped = flip;
  flipNode->SetScale(Vec2{flip ? -1.f : 1.f, 1});
}

void PalaceItemView::Lift() {
  juice->SetScale(config->liftScale).SetPosition({0, config->liftHeight});
  shadowRect->SetPosition(ShadowLiftOffset);
  shadow->SetColor(ShadowLift);
}

void PalaceItemView::OnLateFrame() {
  if (selected) {
    highlightPulse += 4 * Clock::UnscaledDeltaTime();
    highlight->SetColor(highlight->color.WithAlpha(0.45f + 0.3f * std::sin(highlightPulse)));
  }
  if (!animated) return;
  shadow->SetPicture(visual->Shown());
  highlight->SetPicture(visual->Shown());
}

// --- The board

void PalaceBoardView::Place(Node& node, const RoomRect& room) {
  node.SetAnchor({0, 1}).SetPivot({0, 1}).SetPosition({room.x, -room.y}).SetSize(room.Size());
}

Vec2 PalaceBoardView::RootPosition(const RoomRect& picture) {
  return {picture.x + picture.width / 2, -(picture.y + picture.height)};
}

void PalaceBoardView::Fit() {
  Vec2 size = stage->RectSize(), whole = controller->config->roomSize;
  if (size == lastStageSize) return;
  lastStageSize = size;
  node.SetScale(std::min(size.x / whole.x, size.y / whole.y));
}

PalaceItemView* PalaceBoardView::GetView(std::string_view uid) const {
  auto found = views.find(uid);
  return found == views.end() ? nullptr : &*found->second;
}

void PalaceBoardView::SyncItems() {
  const PalaceConfig& config = *controller->config;
  for (const PalacePlacedItem& item : controller->Layout.items) {
    PalaceItemView* view = GetView(item.uid);
    if (!view) {
      view = &PalaceItemView::Create(*itemsLayer, *config.GetItem(item.defId), item.uid, config);
      views[item.uid] = *view;
      view->node.SetActive(true);
    }
    view->node.SetPosition(RootPosition(config.SpriteRect(item)));
    view->ApplyFlipInstant(item.flip);
  }
  ApplyDrawOrder();
  RefreshSelection();
}

void PalaceBoardView::ApplyDrawOrder() {
  int index = 0, rugs = 0;
  for (const PalacePlacedItem& item : controller->Layout.items) {
    PalaceItemView& view = *GetView(item.uid);
    if (rugs == index && view.Definition->isFloorItem) ++rugs;
    view.node.SetSiblingIndex(index++);
  }
  marks->SetSiblingIndex(rugs);
  if (PalaceItemView* dragged = GetView(draggedUid)) dragged->node.BringToFront();
}

void PalaceBoardView::RefreshSelection() {
  const PalacePlacedItem* item = controller->Selected();
  bool shown = item && controller->IsEditMode && draggedUid.empty();
  for (auto& [uid, view] : views) view->SetSelected(shown && uid == item->uid);
  selectRect->node.SetActive(shown);
  if (!shown) return;
  const PalaceConfig& config = *controller->config;
  Place(selectRect->node, config.FootprintRect(*config.GetItem(item->defId), item->x, item->y));
}

void PalaceBoardView::RefreshGrid() {
  gridGroup->SetAlpha(controller->IsEditMode && GridVisible ? 1 : 0);
  RefreshSelection();
}

void PalaceBoardView::BeginDragVisuals(std::string_view uid) {
  draggedUid = uid;
  const PalacePlacedItem& item = *controller->Layout.Find(uid);
  ApplyDrawOrder();
  ghost->node.SetActive(true);
  ShowOccupied(*controller->config->GetItem(item.defId));
  RefreshSelection();
}

void PalaceBoardView::UpdateGhost(std::string_view uid, int x, int y, bool ok) {
  const PalaceConfig& config = *controller->config;
  Place(ghost->node, config.FootprintRect(*config.GetItem(controller->Layout.Find(uid)->defId), x, y));
  ghost->SetColor(ok ? GhostOk : GhostBad);
  ghostEdge->SetColor(ghost->color.WithAlpha(1));
}

void PalaceBoardView::ShowOccupied(const PalaceItemDefinition& dragged) {
  const PalaceConfig& config = *controller->config;
  size_t used = 0;
  for (const PalacePlacedItem& item : controller->Layout.items) {
    const PalaceItemDefinition& def = *config.GetItem(item.defId);
    if (item.uid == draggedUid || def.isFloorItem != dragged.isFloorItem) continue;
    if (used == occupiedPool.size()) {
      Image& mark = NewImage(occupiedLayer->AddChild("Occupied"), cellSprite, OccupiedColor);
      mark.slice = 16;
      occupiedPool.push_back(mark);
    }
    Node& mark = occupiedPool[used++]->node;
    Place(mark, config.FootprintRect(def, item.x, item.y));
    mark.SetActive(true);
  }
  for (; used < occupiedPool.size(); ++used) occupiedPool[used]->node.SetActive(false);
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
