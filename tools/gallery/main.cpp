// Shows every screen without a server. With --shots they are drawn, to be looked at; with --leave the way
// back is taken until nothing lies open that has a way to close it; with --check texts are named that nobody
// can read. A page that shows the same as another fails in any case.
#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <regex>

#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextCheck.h"
#include "platform/ui/Theme.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"

using namespace platform;

std::vector<Page>& AllPages() {
  static std::vector<Page> pages;
  return pages;
}

namespace {

// What does not fit where it stands.
void Complain(const Page& page, const Node& node) {
  if (!node.IsVisible()) return;
  if (node.Get<LinearGroup>())
    for (auto& child : node.Children()) {
      auto* item = child->Get<LayoutItem>();
      if (!child->IsVisible() || (item && item->ignored)) continue;
      Rect room = node.LocalRect(), own = child->LocalRect();
      Vec2 low = child->Position() + Vec2{own.x + room.x, own.y + room.Top()}, high = low + own.Size();
      float over = std::max({room.x - low.x, room.y - low.y, high.x - room.Right(), high.y - room.Top()});
      if (over > 2)
        std::printf("%s: %s/%s/%s stands out by %.0f\n", page.name.c_str(), node.Parent()->name.c_str(),
                    node.name.c_str(), child->name.c_str(), over);
    }
  if (auto* label = node.Get<Label>(); label && label->style.maxLines == 0 && label->IsCut())
    std::printf("%s: cut: %s\n", page.name.c_str(), label->Text().c_str());
  for (auto& child : node.Children()) Complain(page, *child);
}

// What closes something that lies open, the front-most last.
std::vector<Ref<Button>> WaysOut() {
  std::vector<Ref<Button>> ways;
  for (auto& button : Scenes::Root().GetAllInChildren<Button>(false)) {
    const Node& node = button->node;
    const Graphic* front = Input::FrontGraphicAt(node.ToWorld().Apply(node.LocalRect().Center()));
    if (!front || !front->node.IsInside(node) || !button->IsInteractable() || !button->onTap.HasSubscribers())
      continue;
    auto* sign = node.GetInChildren<Sign>(false);
    bool closes = sign && (sign->kind == Sign::Kind::Close || sign->kind == Sign::Kind::Back) &&
                  node.GetInParents<ui_kit::AutoPanelAnimator>() && node.name != "PreviousSlide" &&
                  node.name != "Request";
    for (const Node* at = &node; at && !closes; at = at->Parent())
      if (auto* popup = at->Get<ui_kit::AutoPanelAnimator>()) closes = popup->closeButton == button;
    if (closes) ways.push_back(button);
  }
  return ways;
}

// The way back closes one thing after the other, from the front.
bool Leave(const Page& page) {
  for (auto ways = WaysOut(); !ways.empty(); ways = WaysOut()) {
    auto popups = Scenes::Root().GetAllInChildren<ui_kit::AutoPanelAnimator>(false);
    Headless::Press(Key::Escape);
    Headless::Advance(0.6);
    auto gone = std::ranges::count_if(popups, [](auto& popup) { return !popup || !popup->node.IsVisible(); });
    auto left = WaysOut();
    bool isClosed = std::ranges::find(left, ways.back()) == left.end();
    if (isClosed && gone <= 1) continue;
    std::printf("%s: the way back closed %d popups%s\n", page.name.c_str(), int(gone),
                isClosed ? "" : (", but not by " + ways.back()->node.name).c_str());
    return false;
  }
  return true;
}

// At 9:20, 9:16 and 3:4.
bool Check(const Page& page) {
  bool isReadable = true;
  for (Vec2 canvas : {Vec2{966, 2147}, Vec2{1080, 1920}, Vec2{1247, 1663}}) {
    Scenes::SetCanvasSize(canvas);
    Headless::Advance(0.1);
    auto mayBeCut = [](const Label& label) {
      return label.node.name == "Name" || label.node.name == "Nickname" ||
             std::ranges::find(kLongNames, label.Text()) != kLongNames.end();
    };
    for (auto& text : Headless::TextsThatDontFit(mayBeCut)) {
      std::printf("%s, %.0f wide: %s\n", page.name.c_str(), canvas.x, text.c_str());
      isReadable = false;
    }
  }
  return isReadable;
}

// What is to be seen and where, but for times that run and things that float a little.
void Describe(const Node& node, std::string& seen) {
  auto* fading = node.Get<FadeGroup>();
  if (!node.IsVisible() || (fading && fading->Alpha() == 0)) return;
  static const std::regex times("[0-9]+(:[0-9]+)+");
  seen += node.name;
  if (auto* label = node.Get<Label>()) seen += ' ' + std::regex_replace(label->Text(), times, "TIME");
  constexpr float kFar = 40;
  Vec2 place = node.WorldPosition() * (1 / kFar);
  auto isVisible = [](auto& child) { return child->IsVisible(); };
  if (std::ranges::count_if(node.Children(), isVisible) > 2)
    seen += fmt::format(" {:.0f} {:.0f}", place.x, place.y);
  seen += '\n';
  for (auto& child : node.Children()) Describe(*child, seen);
}

// False when another page shows the same: one of the two isn't what its name says.
bool ShowsItsOwn(const Page& page) {
  static std::map<std::string, std::string> shown;  // which page, by what is seen there
  std::string seen;
  for (const Node* all : {&Scenes::Root(), &Scenes::Kept()}) Describe(*all, seen);
  auto [other, isNew] = shown.emplace(seen, page.name);
  if (!isNew) std::printf("%s: shows nothing but %s\n", page.name.c_str(), other->second.c_str());
  return isNew;
}

bool Show(const Page& page, const std::filesystem::path& folder, Vec2 size, bool checks) {
  Headless::Reset({.pixels = size});
  Node& screen = Scenes::Root().AddChild("Page").Stretch();
  page.build(screen);
  screen.SetActive(true);
  Headless::Advance(0.1);
  if (page.act) page.act();
  Headless::Advance(page.seconds);
  bool isItsOwn = ShowsItsOwn(page);
  if (checks) return Check(page) && isItsOwn;
  if (folder.empty()) return Leave(page) && isItsOwn;
  Complain(page, Scenes::Root());
  return Headless::SavePicture((folder / (page.name + ".png")).string()) && isItsOwn;
}

}  // namespace

int main(int count, char** arguments) {
  std::string folder;
  std::vector<std::string> wanted;
  Vec2 size{1080, 1920};
  bool leaves = false, checks = false, isClear = true;
  for (int i = 1; i < count; ++i) {
    std::string_view word = arguments[i];
    if (word == "--only") continue;  // what follows are names in any case
    if (word == "--leave" || word == "--check") {
      (word == "--leave" ? leaves : checks) = true;
      continue;
    }
    if (!word.starts_with("--")) {
      wanted.emplace_back(word);
      continue;
    }
    const char* value = i + 1 < count ? arguments[++i] : "";
    if (word == "--shots")
      folder = value;
    else if (word != "--size" || std::sscanf(value, "%fx%f", &size.x, &size.y) != 2)
      isClear = false;
  }
  if (!folder.empty() + leaves + checks != 1 || !isClear) {
    std::puts("gallery --shots DIR | --leave | --check [--size WIDTHxHEIGHT] [PAGE ...]");
    return 2;
  }
  if (!folder.empty()) std::filesystem::create_directories(folder);
  const bool all = wanted.empty();
  int shown = 0, failed = 0;
  for (const Page& page : AllPages())
    if (all || std::erase(wanted, page.name)) ++(Show(page, folder, size, checks) ? shown : failed);
  for (auto& name : wanted) std::printf("There is no page \"%s\".\n", name.c_str());
  std::printf("%d pages shown, %d failed.\n", shown, failed);
  Frame::Reset();
  Display::Close();
  return failed || !shown ? 1 : 0;
}
