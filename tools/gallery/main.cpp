// Draws every screen without a server, to be looked at: gallery --shots DIR [--size
// WIDTHxHEIGHT] [PAGE ...]
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "platform/draw/Graphic.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Label.h"
#include "tools/gallery/Page.h"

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

bool Draw(const Page& page, const std::filesystem::path& folder, Vec2 size) {
  Headless::Reset({.pixels = size});
  Node& screen = Scenes::Root().AddChild(page.name).Stretch();
  page.build(screen);
  screen.SetActive(true);
  Headless::Advance(0.1);
  if (page.act) page.act();
  Headless::Advance(page.seconds);
  Complain(page, Scenes::Root());
  return Headless::SavePicture((folder / (page.name + ".png")).string());
}

}  // namespace

int main(int count, char** arguments) {
  std::string folder;
  std::vector<std::string> wanted;
  Vec2 size{1080, 1920};
  bool isClear = true;
  for (int i = 1; i < count; ++i) {
    std::string_view word = arguments[i];
    if (word == "--only") continue;  // what follows are names in any case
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
  if (folder.empty() || !isClear) {
    std::puts("gallery --shots DIR [--size WIDTHxHEIGHT] [PAGE ...]");
    return 2;
  }
  std::filesystem::create_directories(folder);
  const bool all = wanted.empty();
  int drawn = 0, failed = 0;
  for (const Page& page : AllPages())
    if (all || std::erase(wanted, page.name)) ++(Draw(page, folder, size) ? drawn : failed);
  for (auto& name : wanted) std::printf("There is no page \"%s\".\n", name.c_str());
  std::printf("%d pages drawn, %d failed.\n", drawn, failed);
  Frame::Reset();
  Display::Close();
  return failed || !drawn ? 1 : 0;
}
