#include "shell/ShellLooks.h"

#include "ui_kit/Texts.h"

namespace shell {
namespace {

// On short screens the crest has less room between the bars and what stands below it.
class CrestSize : public Component {
 public:
  Ref<Node> crest;
  void OnEnable() override { OnResize(); }
  void OnResize() override { crest->SetScale(std::clamp((node.RectSize().y - 1060) / 680, 0.6f, 1.f)); }
};

}  // namespace

Node& Crest(Node& parent) {
  Node& place = parent.AddChild("Crest").Stretch();
  Node& crest = Box(place, "Whole", {800, 660});
  crest.SetPosition({0, 308});
  Halo(crest, Theme::kGold.WithAlpha(0.16f), 760).node.SetPosition({0, 80});
  Icon(crest, LastingPicture("Pictures/Emblem"), {500, 500}, "Emblem").node.SetPosition({0, 80});
  Label& name = Gild(Title(crest, Texts::kAppName, "AppName"));
  name.style.size = 104;
  name.node.SetPosition({0, -252}).SetSize({700, 150});
  place.Add<CrestSize>([&](CrestSize& size) { size.crest = crest; });
  return place;
}

}  // namespace shell
