#include "table/TableWarmUp.h"

#include "platform/objects/Global.h"
#include "profile/AvatarManager.h"
#include "table/CardView.h"
#include "table/TableBackgroundManager.h"
#include "table/ZodarTableUI.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/Players.h"

namespace table {
namespace {

// Pictures are drawn anew for each size; these are the sizes of the table.
struct Wanted {
  Picture picture;
  Vec2 size;
  bool round = false;
};
// They must outlive the scene in which they were made ready.
Global<std::vector<Wanted>> wanted;

}  // namespace

void TableWarmUp::OnFrame() {
  if (frames == 0) Choose();
  if (frames > 3 * wanted->size()) return;
  ++frames;
  node.MarkChanged();  // each drawn frame takes a finished one to the graphics card
}

void TableWarmUp::Draw(Painter& painter) {
  if (frames == 0) return;
  // What stands beside the screen isn't seen, but made ready on another thread.
  float beside = 1.25f * Display::CanvasSize().x;
  for (auto& [picture, room, round] : *wanted) {
    Vec2 size = picture.Size();
    size = size * std::min(room.x / size.x, room.y / size.y);
    painter.DrawPicture(picture, {beside - size.x / 2, -size.y / 2, size.x, size.y}, {.round = round});
  }
}

void TableWarmUp::Choose() {
  wanted->clear();
  auto add = [&](Picture picture, Vec2 size) { wanted->push_back({std::move(picture), size}); };
  auto load = [](const char* name) { return Picture::Load(std::string("Pictures/Table/") + name); };
  auto icon = [&](const char* name, float size) {
    add(Picture::Load(std::string("Icons/") + name), {size, size});
  };
  std::string mode = lesson.empty() ? TableBackgroundManager::ChosenMode() : lesson;
  bool isZodar = mode == "Zodar";
  Picture back = isZodar ? Picture::Load("CardsSprites/Zodar/Back") : CardSpriteData::I().Back();
  add(TableBackgroundManager::Of(mode), {1152, 2048});
  add(back, CardView::kSize * 0.31f);
  add(back, CardView::kSize * 0.7f);
  add(load("Crown"), {330, 330});
  for (const char* name : {"Settings", "Flag", "Chat", "Smile"}) icon(name, 96 * 0.54f);
  icon("Throw", 50 * 0.54f);
  icon("Crown", 76);
  add(AvatarPicture("LevelBadge"), {64, 64});
  // Nobody yet, then whoever may come: faces are the dearest of all.
  auto face = [](const std::string& key) { wanted->push_back({AvatarPicture(key), {147.2f, 147.2f}, true}); };
  face("");
  for (const profile::AvatarEntry& avatar : profile::AllAvatars()) face(avatar.key);
  if (isZodar) {
    for (int type = 0; type < 5; ++type)
      add(ZodarTableUI::TypeSprite(static_cast<ZodarCardType>(type)), CardView::kSize);
    add(load("Drum"), {300, 300});
    add(load("Chamber"), {66, 66});
    return add(load("Revolver"), {320, 320});
  }
  for (int suit = 0; suit < kSuitCount; ++suit)
    add(CardSpriteData::Trump(static_cast<Suit>(suit)), {168, 168});
  for (int id = 0; id < kCardCount; ++id) add(CardSpriteData::I().Get(Card::FromId(id)), CardView::kSize);
}

TableWarmUp& AddTableWarmUp(Node& parent) {
  auto& warmUp = parent.AddChild("TableWarmUp").Add<TableWarmUp>();
  warmUp.takesTouches = false;
  return warmUp;
}

}  // namespace table
