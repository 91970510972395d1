#include "platform/ui/TextCheck.h"

#include "platform/objects/Frame.h"
#include "platform/ui/ScrollView.h"

namespace platform::Headless {
namespace {

// Of its letters, in the object's own coordinates.
Rect PlaceOfText(Label& label) {
  Rect place = label.node.LocalRect();
  float width = std::min(label.WishedSize(place.width).x, place.width);
  bool isCentred = label.style.align == TextAlign::Center;
  return isCentred ? Rect{place.x + (place.width - width) / 2, place.y, width, place.height} : place;
}

bool StandsOut(Label& label) {
  constexpr float kHair = 1;
  Rect place = PlaceOfText(label), screen = Scenes::Root().LocalRect();
  auto x = [&](float at) { return Scenes::Root().WorldToLocal(label.node.LocalToWorld({at, 0})).x; };
  auto [left, right] = std::minmax(x(place.x), x(place.Right()));
  bool isSeen = left < screen.Right() && right > screen.x;
  return isSeen && (left < screen.x - kHair || right > screen.Right() + kHair);
}

}  // namespace

std::vector<std::string> TextsThatDontFit(const std::function<bool(const Label&)>& mayBeCut) {
  std::vector<std::string> found;
  for (auto& label : Scenes::Root().GetAllInChildren<Label>(false)) {
    if (label->Text().empty() || label->node.GetInParents<ScrollView>()) continue;
    bool isCut = label->IsCut() && !(mayBeCut && mayBeCut(*label));
    if (isCut || StandsOut(*label)) found.push_back(label->node.name + ": " + label->Text());
  }
  return found;
}

}  // namespace platform::Headless
