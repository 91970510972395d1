// How the coach of a tutorial looks.
#include "platform/ui/WayBack.h"
#include "shell/tutorials/ModeTutorialDirector.h"
#include "ui_kit/Goods.h"

namespace shell {

using namespace ui_kit;

TutorialCoach CoachLayout(Node& canvas) {
  TutorialCoach coach;
  Node& blocker = canvas.AddChild("Blocker").Stretch();
  blocker.Add<Veil>([](Veil& veil) { veil.color = {0, 0, 0, 0.35f}; });
  blocker.SetActive(false);
  coach.blocker = blocker;

  Node& box = canvas.AddChild("CoachBox");
  Lit(box, {Rgb(0x3A2A1C, 0.97f), Rgb(0x1F140C, 0.97f)}, 44, true).shadow = 50;
  box.Get<Surface>()->takesTouches = false;
  RoundSign(box, "Icons/Bulb", Tones::kGold, 84).SetAnchor({1, 1}).SetPosition({-14, 24});
  coach.box = box;
  Node& trophy = Box(box, "Trophy", {300, 300}).SetAnchor({0.5f, 1}).SetPosition({0, 136});
  Rays(trophy, kPaleGold.WithAlpha(0.3f), 800);
  Icon(trophy, Picture::Load(kTrophy), trophy.Size());
  trophy.SetActive(false);
  coach.trophy = trophy;

  coach.text = Body(box, "", "CoachText");
  coach.text->style = Theme::Text(44, TextWeight::Medium, {1, 1, 1});
  coach.text->style.align = TextAlign::Center;
  coach.text->style.lineSpacing = 0.9f;  // three lines keep clear of the button
  coach.text->minSize = 26;

  auto button = [&](std::string_view text, const char* name, const Tone& tone) -> Button& {
    Button& made = ActionButton(box, text, name, tone);
    made.node.SetAnchor({0.5f, 0}).SetPivot({0.5f, 0}).SetPosition({0, 20}).SetSize({340, 90});
    TextOf(made).style.size = 40;  // the button is lower than others
    made.node.SetActive(false);
    return made;
  };
  coach.continueButton = LeadsBack(button("ادامه", "ContinueButton", Tones::kGold));
  coach.retryButton = button("دوباره", "RetryButton", Tones::kSlate);
  coach.retryButton->node.SetPosition({-190, 20});
  box.SetActive(false);
  return coach;
}

}  // namespace shell
