#include "palace/PalaceControls.h"

#include <random>

#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"

namespace palace {
namespace {

float Between(float from, float to) {
  static std::minstd_rand generator;
  return std::uniform_real_distribution(from, to)(generator);
}

}  // namespace

void PalaceFeedback::Drop(const RoomRect& footprint) {
  for (int i = 0; i < puffCount; ++i) {
    float along = puffCount < 2 ? 0.5f : static_cast<float>(i) / static_cast<float>(puffCount - 1);
    float rise = Between(0, 8), spread = Between(14, 34);
    Spawn({footprint.x + footprint.width * along, rise - footprint.Top()},
          {(along - 0.5f) * 2 * spread, Between(6, 26)});
  }
}

void PalaceFeedback::Spawn(Vec2 position, Vec2 drift) {
  Image& puff = GetPuff();
  Node& dust = puff.node;
  float size = Between(14, 30), seconds = Between(0.32f, 0.55f);
  CancelTweens(dust);
  dust.SetSize({size, size}).SetPosition(position).SetScale(0.6f).SetActive(true);
  puff.SetColor(puffColor);
  Tween(dust).Scale(1.5f, seconds).Ease(Ease::OutQuad);
  Tween(dust).Tint(puffColor.WithAlpha(0), seconds).Ease(Ease::OutQuad);
  Tween(dust).Move(position + drift, seconds).Ease(Ease::OutQuad).Then([&dust] { dust.SetActive(false); });
}

Image& PalaceFeedback::GetPuff() {
  for (Ref<Image> puff : pool)
    if (!puff->node.IsActive()) return *puff;
  Node& puff = fxLayer->AddChild("Puff").SetAnchor({0, 1});
  pool.push_back(NewImage(puff, puffSprite));
  return *pool.back();
}

void PalaceToolsPopup::Refresh() {
  const PalacePlacedItem* item = controller->Selected();
  bool shown = item && controller->IsEditMode && !controller->InputLocked;
  panel->SetActive(shown);
  if (!shown) return;
  const PalaceConfig& config = *controller->config;
  const PalaceItemDefinition& def = *config.GetItem(item->defId);
  int index = controller->Layout.IndexOf(item->uid), last = static_cast<int>(controller->Layout.items.size());
  label->SetText(def.displayName + " · لایه " + PersianDigits(std::to_string(index + 1)) + " از " +
                 PersianDigits(std::to_string(last)));
  for (Ref<Button> higher : {front, up}) higher->SetInteractable(index < last - 1);
  for (Ref<Button> lower : {back, down}) lower->SetInteractable(index > 0);
  Position(config.SpriteRect(*item), config.FootprintRect(def, item->x, item->y));
}

// Above the piece, or below it where the stage ends.
void PalaceToolsPopup::Position(const RoomRect& picture, const RoomRect& footprint) {
  Node& stage = *board->stage;
  auto toStage = [&](float x, float y) {
    return stage.WorldToLocal(board->node.LocalToWorld({x - board->node.RectSize().x / 2, -y}));
  };
  LayoutNow(*panel);
  Vec2 size = panel->RectSize();
  Rect room = stage.LocalRect();
  float middle = picture.x + picture.width / 2;
  float y = toStage(middle, std::min(picture.y, footprint.y)).y + gap;
  if (y + size.y > room.Top()) {
    y = toStage(middle, std::max(picture.Top(), footprint.Top())).y - gap - size.y;
    if (y < room.y) y = room.Top() - size.y;
  }
  float x = std::clamp(toStage(middle, 0).x, room.x + size.x / 2 + 8, room.Right() - size.x / 2 - 8);
  panel->SetAnchor(stage.Pivot()).SetPivot({0.5f, 0}).SetPosition({x, y});
}

void PalaceMiniPreview::Show(const PalaceConfig& config, const PalaceLayout* layout) {
  room->SetPicture(config.roomSprite);
  room->node.SetActive(layout);
  size_t used = 0;
  float scale = content->RectSize().x / config.roomSize.x;
  if (layout)
    for (const PalacePlacedItem& item : layout->items) {
      if (used == pool.size()) pool.push_back(NewImage(content->AddChild("Mini").SetAnchor({0, 1}), {}));
      Image& mini = *pool[used++];
      mini.SetPicture(config.GetItem(item.defId)->sprite);
      RoomRect picture = config.SpriteRect(item);
      mini.node.SetPosition(Vec2{picture.Center().x, -picture.Center().y} * scale);
      mini.node.SetSize(picture.Size() * scale).SetScale(Vec2{item.flip ? -1.f : 1.f, 1}).SetActive(true);
    }
  for (; used < pool.size(); ++used) pool[used]->node.SetActive(false);
}

}  // namespace palace
