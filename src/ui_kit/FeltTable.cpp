#include "ui_kit/FeltTable.h"

namespace ui_kit {
namespace {

// The table takes what room its place has, beside what its seats need around it.
class FitsPlace : public Component {
 public:
  Ref<Node> table, middle;
  Vec2 largest;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    constexpr Vec2 kAround{272, 290}, kSmallest{560, 600};
    Vec2 room = node.RectSize() - kAround;
    Vec2 size{std::clamp(room.x, kSmallest.x, largest.x), std::clamp(room.y, kSmallest.y, largest.y)};
    table->SetSize(size).SetScale(std::clamp(std::min(room.x / size.x, room.y / size.y), 0.4f, 1.f));
    // What lies between the upper and the lower name.
    middle->SetScale(std::min(1.f, (size.y - 410) / WishedSize(*middle).y));
  }
};

}  // namespace

FeltTable AddFeltTable(Node& place, Vec2 largest) {
  Node& table = Box(place, "FeltTable", largest);
  constexpr float kRadius = 330;
  auto layer = [&](float inset, const Tone& tone, float border, Color edge, float shadow) {
    table.AddChild("Layer").Stretch(inset, inset, inset, inset).Add<Surface>([&](Surface& surface) {
      surface.look = {.color = tone.upper,
                      .lower = tone.lower,
                      .radius = kRadius - inset,
                      .border = border,
                      .borderColor = edge};
      surface.shadow = shadow;
      surface.takesTouches = false;
    });
  };
  layer(0, {Rgb(0x9A6230), Rgb(0x4A2A10)}, 4, Rgb(0xC98A45), 70);
  layer(13, {Rgb(0x7A4A20), Rgb(0x5E3615)}, 2, {1, 0.8f, 0.5f, 0.16f}, 0);
  layer(34, {Rgb(0x2E7B42), Rgb(0x1B5230)}, 5, kGoldEdge, 0);
  layer(62, {{0, 0, 0, 0}, {0, 0, 0, 0}}, 3, {1, 1, 1, 0.13f}, 0);
  Halo(table, {0.65f, 1, 0.7f, 0.26f}, largest.x * 1.1f);

  FeltTable result{.felt = table};
  struct Place {
    Vec2 edge, inwards;
  };
  constexpr Place kPlaces[] = {
      {{0.5f, 0}, {0, 30}}, {{1, 0.5f}, {-10, 0}}, {{0.5f, 1}, {0, -30}}, {{0, 0.5f}, {10, 0}}};
  for (size_t i = 0; i < 4; ++i)
    result.seats[i] =
        Box(table, "Seat" + std::to_string(i), {}).SetAnchor(kPlaces[i].edge).SetPosition(kPlaces[i].inwards);
  result.middle = Floating(Column(table, {.gap = 18, .name = "Middle"})).SetPosition({0, -34});
  place.Add<FitsPlace>([&](FitsPlace& fits) {
    fits.table = table;
    fits.middle = result.middle;
    fits.largest = largest;
  });
  table.SetPosition({0, 28});  // names hang lower than faces rise
  return result;
}

Label& NamePlate(Node& seat, float below, Vec2 size) {
  Node& plate = Column(seat, {.gap = 0, .along = Align::Center, .name = "Plate"});
  plate.SetPosition({0, -below}).SetSize(size);
  Lit(plate, {Rgb(0x2E4263), Rgb(0x151F35)}, std::min(32.f, size.y / 2)).shadow = 14;
  Label& name = Sized(Large(plate, "", "Name"), 35);
  name.style.maxLines = 1;
  return name;
}

}  // namespace ui_kit
