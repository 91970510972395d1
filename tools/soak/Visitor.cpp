/*
 * Works out what a person could see and tap on the current screen, and taps it for them. The
 * front-most graphic at a point decides both whether a control can be reached and whether a popup
 * hides a node. Visitor::Next chooses among the controls whose names aren't in `tapped`; Tap adds
 * the name, fills in forms and touches the control. TryToLeave touches a popup's ways out without
 * noting them. Since names come from NameOf, controls that share one count as one. The tree is
 * searched anew on each call, because a tap may have changed it.
 */
#include "tools/soak/Visitor.h"

#include <algorithm>

#include "platform/input/Input.h"
#include "platform/objects/Frame.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextField.h"
#include "ui_kit/TabBar.h"

namespace soak {

using ui_kit::AutoPanelAnimator;

namespace {

// Names of nodes that only order others.
constexpr std::string_view kNameless[] = {"Row",  "Column", "Box",  "Grid",    "Content", "Page",
                                          "List", "Card",   "Node", "Buttons", "Scroll",  "Viewport"};
// What leads away is tapped last.
constexpr std::string_view kWaysOut[] = {"Close", "Dismiss", "Back",   "Cancel", "Later",  "Behind", "No",
                                         "Exit",  "Leave",   "GiveUp", "Quit",   "Logout", "Reject", "Arrow"};

// Compares beginnings: "CloseButton" is a way out, "ButtonClose" isn't.
bool IsWayOut(std::string_view name) {
  return std::ranges::any_of(kWaysOut, [&](auto way) { return name.starts_with(way); });
}

Vec2 Middle(const Node& node) {
  Rect rect = node.LocalRect();
  return node.LocalToWorld({rect.x + rect.width / 2, rect.y + rect.height / 2});
}

bool IsOnScreen(Vec2 place) {
  Vec2 screen = Display::CanvasSize();
  return Rect{0, 0, screen.x, screen.y}.Contains(place);
}

// Where a finger reaches it: in its middle, or else beside what lies over that.
std::optional<Vec2> PlaceWithinReach(const Node& node) {
  Rect rect = node.LocalRect();
  // Shares of the control's own rectangle, tried in this order. With y 0 and height 100 they lie
  // at 50, 90 and 10, so a control covered in its middle may still be reached near an end. The
  // share is returned, not the place, because Headless::Tap is given it together with the node.
  for (Vec2 at : {Vec2{0.5f, 0.5f}, Vec2{0.5f, 0.9f}, Vec2{0.5f, 0.1f}}) {
    Vec2 place = node.LocalToWorld({rect.x + rect.width * at.x, rect.y + rect.height * at.y});
    Graphic* front = IsOnScreen(place) ? Input::FrontGraphicAt(place) : nullptr;
    if (front && (front->node.IsInside(node) || node.IsInside(front->node))) return at;
  }
  return std::nullopt;
}

// Forms are filled in, so that they can be sent.
void WriteSomething() {
  for (auto& field : Scenes::Root().GetAllInChildren<TextField>(false)) {
    // What a field already holds stays, so a later tap sends the same text.
    if (!field->Text().empty() || !field->IsInteractable()) continue;
    std::string_view name = field->node.name;
    bool isPhone = name.find("Phone") != name.npos || name.find("Number") != name.npos;
    field->SetText(isPhone ? "09121234567" : name.find("Search") != name.npos ? "Mina" : "سلام دوستان");
  }
}

// Looks both ways: a control within a tab's button counts, and so does one around it. Without a
// tab bar nothing is a tab.
bool IsTab(const Node& node) {
  if (auto& bar = ui_kit::TabBar::Current)
    for (int tab = 0; tab < ui_kit::TabBar::kTabCount; ++tab)
      if (node.IsInside(bar->TabButton(tab)) || bar->TabButton(tab).IsInside(node)) return true;
  return false;
}

}  // namespace

// Puts up to two ancestors before the node's name, passing over nameless ones and the root.
// "Music" in "Row" in the popup "SettingsPanel" becomes "SettingsPanel/Music": "Row" is skipped,
// and the popup ends the walk.
std::string NameOf(const Node& node) {
  std::string name = node.name;
  int parts = 1;
  for (const Node* at = node.Parent(); at && at->Parent() && parts < 3; at = at->Parent()) {
    if (std::ranges::find(kNameless, at->name) != std::end(kNameless) || at->name.empty()) continue;
    name = at->name + "/" + name;
    if (++parts == 3 || at->Get<AutoPanelAnimator>()) break;
  }
  return name;
}

// Judged by the middle alone. A graphic in front hides the node only if it belongs to a popup that
// the node isn't in.
bool IsSeen(const Node& node) {
  Vec2 place = Middle(node);
  if (!node.IsVisible() || !IsOnScreen(place)) return false;
  Graphic* front = Input::FrontGraphicAt(place);
  auto* popup = front ? front->node.GetInParents<AutoPanelAnimator>() : nullptr;
  return !popup || node.IsInside(popup->node);
}

std::vector<Ref<Control>> VisibleControls() {
  std::vector<Ref<Control>> all = Scenes::Root().GetAllInChildren<Control>(false);
  auto kept = Scenes::Kept().GetAllInChildren<Control>(false);
  all.insert(all.end(), kept.begin(), kept.end());
  return all;
}

std::vector<Ref<AutoPanelAnimator>> OpenPopups() {
  auto all = Scenes::Root().GetAllInChildren<AutoPanelAnimator>(false);
  // Some lie over later ones.
  Vec2 screen = Display::CanvasSize();
  // Asks in the middle, then above and below it; the first popup found that is in the list wins.
  for (float height : {0.5f, 0.3f, 0.7f})
    if (Graphic* front = Input::FrontGraphicAt({screen.x / 2, screen.y * height}))
      if (auto* popup = front->node.GetInParents<AutoPanelAnimator>()) {
        auto place = std::ranges::find(all, popup, &Ref<AutoPanelAnimator>::Get);
        if (place == all.end()) continue;
        // Moves it to the end and keeps the order of the others: A, B, C with A in front becomes
        // B, C, A.
        std::rotate(place, place + 1, all.end());
        break;
      }
  return all;
}

std::set<std::string> TextsSeen() {
  std::set<std::string> texts;
  for (Node* root : {&Scenes::Root(), &Scenes::Kept()})
    for (auto& label : root->GetAllInChildren<Label>(false))
      if (!label->Text().empty() && IsSeen(label->node)) texts.insert(label->Text());
  return texts;
}

// A spinner counts as soon as it is seen, but a text only if it is in `before` too, since a short
// "..." is no fault.
std::vector<std::string> StillWaiting(const std::set<std::string>& before) {
  std::vector<std::string> found;
  for (auto& image : Scenes::Root().GetAllInChildren<Image>(false))
    if (image->node.name == "Spinner" && IsSeen(image->node))
      found.push_back("a spinner in " + NameOf(image->node));
  for (const std::string& text : TextsSeen())
    if (before.contains(text) && (text == "..." || text.starts_with("در حال ")))
      found.push_back('"' + text + '"');
  return found;
}

Control* Visitor::Next() {
  std::vector<Control*> inward, outward;
  for (auto& control : VisibleControls()) {
    if (!control->IsInteractable() || tapped.contains(NameOf(control->node)) || IsTab(control->node) ||
        control->node.IsInside(Scenes::Kept()))  // there only developers have something to tap
      continue;
    if (!PlaceWithinReach(control->node)) {
      auto* list = control->node.GetInParents<ScrollView>();
      if (!list || !IsSeen(list->node) || list->node.name == "Pages") continue;
      // Scrolls the control into view and then asks again whether a finger reaches it.
      list->Show(control->node, 200);
      if (!PlaceWithinReach(control->node)) continue;
    }
    (IsWayOut(control->node.name) ? outward : inward).push_back(control);
  }
  auto& choice = inward.empty() ? outward : inward;
  return choice.empty() ? nullptr : choice[random() % choice.size()];
}

bool Touch(Node& node) {
  auto place = PlaceWithinReach(node);
  return place && Headless::Tap(node, *place);
}

void Visitor::Tap(Control& control) {
  // Noted before the touch, which may destroy the control, and even if the touch fails: otherwise
  // Next could offer the same one forever.
  tapped.insert(NameOf(control.node));
  WriteSomething();
  Touch(control.node);
}

bool Visitor::TryToLeave(AutoPanelAnimator& popup) {
  // A tap may destroy the popup, so from here on this reference tells whether it still exists.
  Ref<Node> panel = popup.node;
  auto leads = [](const Ref<Button>& button) {
    return button && button->node.IsVisible() && button->IsInteractable() && Touch(button->node);
  };
  // A tap that landed is enough for true, whether or not the popup went away. Escape, the last
  // resort, has to make it vanish.
  if (leads(popup.closeButton) || !panel) return true;
  for (auto& button : panel->GetAllInChildren<Button>(false))
    if (button && IsWayOut(button->node.name) && leads(button)) return true;
  Headless::Press(Key::Escape);
  return !panel || !panel->IsVisible();
}

}  // namespace soak
