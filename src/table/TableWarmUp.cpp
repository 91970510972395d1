#include "table/TableWarmUp.h"

#include "platform/motion/Tween.h"
#include "platform/objects/Global.h"
#include "platform/ui/Image.h"
#include "profile/AvatarManager.h"
#include "table/CardSpriteData.h"
#include "table/CardView.h"
#include "table/TableBackgroundManager.h"
#include "table/ZodarTableUI.h"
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
  // A slow device needs several rounds. What hasn't been drawn for long is forgotten: then it begins anew.
  constexpr size_t kRounds = 3;
  constexpr int kRemembered = 500;
  if (next > 0 && next >= kRounds * wanted->size()) {
    if (Display::FramesDrawn() < begun + kRemembered) return;
    next = 0;
  }
  if (next == 0) {
    begun = Display::FramesDrawn();
    Choose();
  }
  auto& [picture, size, round] = (*wanted)[next++ % wanted->size()];
  // Too faint to be seen, and gone as soon as it has surely been drawn.
  Node& place = node.AddChild("Ready").SetSize(size);
  place.Add<Image>([&, &shown = picture, isRound = round](Image& image) {
    image.SetPicture(shown);
    image.round = isRound;
    image.color = {1, 1, 1, 0.0025f};
    image.takesTouches = false;
  });
  place.SetActive(true);
  Tween(place).Delay(0.25f).Then([&place] { place.Destroy(); });
}

void TableWarmUp::Choose() {
  wanted->clear();
  auto add = [&](Picture picture, Vec2 size) { wanted->push_back({std::move(picture), size}); };
  auto load = [](const char* name) { return Picture::Load(std::string("Pictures/Table/") + name); };
  auto icon = [&](const char* name, float size) {
    add(Picture::Load(std::string("Icons/") + name), {size, size});
  };
  std::string mode = lesson.empty() ? TableBackgroundManager::ChosenMode() : lesson;
  bool isZodar = mode == "Zodar" && !IsFriendlyMatch();
  Picture back = isZodar ? Picture::Load("CardsSprites/Zodar/Back") : CardSpriteData::I().Back();
  add(TableBackgroundManager::Of(mode), {1152, 2048});
  add(back, CardView::kSize * 0.31f);
  add(back, CardView::kSize * 0.7f);
  add(load("Crown"), {330, 330});
  for (const char* name : {"Settings", "Flag", "Chat", "Smile"}) icon(name, 96 * 0.54f);
  for (const char* name : {"Throw", "AddFriend"}) icon(name, 60 * 0.54f);
  icon("Crown", 76);
  add(AvatarPicture("LevelBadge"), {64, 64});
  // Whoever may come: faces are the dearest of all.
  for (const profile::AvatarEntry& face : profile::AllAvatars())
    wanted->push_back({AvatarPicture(face.key), {147.2f, 147.2f}, true});
  if (isZodar) {
    for (int type = 0; type < 5; ++type)
      add(ZodarTableUI::TypeSprite(static_cast<ZodarCardType>(type)), CardView::kSize);
    add(load("Drum"), {430, 430});
    return add(load("Revolver"), {320, 320});
  }
  for (int suit = 0; suit < kSuitCount; ++suit)
    add(CardSpriteData::Trump(static_cast<Suit>(suit)), {168, 168});
  for (int id = 0; id < kCardCount; ++id) add(CardSpriteData::I().Get(Card::FromId(id)), CardView::kSize);
}

TableWarmUp& AddTableWarmUp(Node& parent) {
  Node& node = parent.AddChild("TableWarmUp");
  node.SetSiblingIndex(0);
  return node.Add<TableWarmUp>();
}

}  // namespace table
