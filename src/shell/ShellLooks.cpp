#include "shell/ShellLooks.h"

#include "ui_kit/Softness.h"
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

Node& ComingPage(Node& parent, const char* icon, std::string_view title, std::string_view note) {
  Node& column = Column(parent, {.gap = 26, .along = Align::Center, .name = "Coming"});
  column.SetSize({860, 760});
  Node& sign = Arrives(Box(column, "SignPlace", {300, 300}));
  Halo(sign, Theme::kAccentBright.WithAlpha(0.3f), 560);
  Surface& disc = *RoundSign(sign, icon, Tones::kTeal, 240).Get<Surface>();
  disc.look.border = 4;
  disc.look.borderColor = kGoldEdge;
  disc.shadow = 40;
  if (!title.empty()) Title(column, title);
  Label& line = Large(column, note);
  line.style.color = Theme::kTextSoft;
  line.style.weight = TextWeight::Regular;
  Space(column, 10);
  Node& pill = Row(column, {.padding = Insets::Sides(44, 14), .name = "Soon"});
  Plate(pill, Theme::kGold.WithAlpha(0.16f), 44).look.borderColor = Theme::kGold.WithAlpha(0.6f);
  Body(pill, Texts::kComingSoon).style.color = Theme::kGold;
  return column;
}

}  // namespace shell
