/*
 * Flattens a tree of nodes into lines of place and content, and tells how two such trees differ.
 * Add walks the tree once, at construction, and keeps texts, states and pictures; DifferencesTo
 * makes lines of them, drops what may differ, sorts the rest and subtracts in both directions.
 * Texts are compared with their digits made plain and running times masked, so two looks at one
 * page taken minutes apart can still agree.
 */
#include "tools/soak/Look.h"

#include <fmt/format.h>

#include <algorithm>
#include <regex>

#include "platform/draw/PictureData.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"
#include "tools/soak/Visitor.h"

namespace soak {
namespace {

// What differs whenever a page is opened anew, and may.
struct Exception {
  const char *place, *reason;
};
constexpr Exception kExceptions[] = {
    {"Toast", "a word that comes and goes by itself"},
    {"Said/Message", "the same"},
    {"Curtain", "the dark between two scenes"},
    {"Gleam", "sparks that come and go"},
    {"/Rays", "they turn, and so reach the screen or don't"},
    {"Shaker/Flip", "things in the palace move"},
};

// Whose turn it is, and the cards. The rest of a table stays.
bool GoesOn(const std::string& line) {
  static const std::regex match(
      "CardParent|WaitingForHakem|TrumpPlace|YourTurn|Table/Seat./(Countdown|Halo)");
  return std::regex_search(line, match);
}

bool MayDiffer(const std::string& line) {
  return GoesOn(line) ||
         std::ranges::any_of(kExceptions, [&](auto& one) { return line.find(one.place) != line.npos; });
}

// Times that run, and words for the last minutes.
std::string WithoutTimes(std::string text) {
  // Plain has run before, so [0-9] finds Persian digits too: "۱۲:۰۵" becomes "12:05" and then
  // "TIME". The right-to-left mark is several bytes long and needs its parentheses, or the
  // question mark would apply to its last byte alone.
  static const std::regex times("[0-9]+((\u200f)?:(\u200f)?[0-9]+)+|[0-9]+ (ثانیه|دقیقه) پیش|همین الان");
  return std::regex_replace(Plain(text), times, "TIME");
}

// Where a picture lies in memory says nothing to a reader.
std::string Readable(const std::string& line) { return line.substr(0, line.find(" 0x")); }

}  // namespace

std::string Plain(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    auto next = [&](size_t more) {
      return i + more < text.size() ? static_cast<uint8_t>(text[i + more]) : 0;
    };
    uint8_t c = next(0);
    // Both bytes of the digit are used up, one here and one by the loop: DB B5 gives '0' + 5. Past
    // the end next gives 0, so a character cut off there is copied as it is.
    if (c == 0xDB && next(1) >= 0xB0 && next(1) <= 0xB9)  // ۰ ... ۹
      plain += static_cast<char>('0' + next(1) - 0xB0), ++i;
    else if (c == 0xD9 && next(1) == 0xAC)  // the thousands' separator
      ++i;
    else
      plain += text[i];
  }
  return plain;
}

Look::Look(const Node& root) { Add(root); }

void Look::Add(const Node& node) {
  if (!node.IsVisible()) return;
  if (auto* fade = node.Get<FadeGroup>(); fade && fade->Alpha() == 0) return;
  // The menu's other pages stand beside the screen.
  Rect rect = node.LocalRect();
  float left = node.LocalToWorld({rect.x, rect.y}).x, right = node.LocalToWorld({rect.Right(), rect.y}).x;
  // In a mirrored node left and right are swapped, hence max and min. What lies beside the canvas
  // is left out with all its children.
  if (std::max(left, right) < 1 || std::min(left, right) > Display::CanvasSize().x - 1) return;
  std::string place = NameOf(node);
  if (auto* label = node.Get<Label>(); label && !label->Text().empty()) texts.emplace(place, label->Text());
  if (auto* field = node.Get<TextField>(); field && !field->Text().empty())
    texts.emplace(place, field->Text());
  if (auto* control = node.Get<Control>()) {
    auto* toggle = node.Get<Toggle>();
    states.emplace(place, fmt::format("{}{}", control->IsInteractable() ? "can be used" : "out of use",
                                      toggle && toggle->IsOn() ? ", on" : ""));
  }
  if (auto* image = node.Get<Image>(); image && image->Shown()) {
    // Made in code or downloaded, it is another one each time.
    bool isAsset = image->Shown().Data()->Drawer() != nullptr;
    pictures.push_back(image->Shown());
    states.emplace(place,
                   isAsset ? fmt::format("picture {}", fmt::ptr(image->Shown().Data().get())) : "picture");
  }
  for (size_t i = 0; i < node.ChildCount(); ++i) Add(*node.Child(i));
}

std::vector<std::string> Look::DifferencesTo(const Look& other) const {
  auto lines = [](const Look& look) {
    std::vector<std::string> all;
    for (auto& [place, text] : look.texts) all.push_back(place + ": \"" + WithoutTimes(text) + "\"");
    for (auto& [place, state] : look.states) all.push_back(place + ": " + state);
    std::erase_if(all, MayDiffer);
    // set_difference needs sorted lines, and it counts equal ones: three against two leaves one.
    std::ranges::sort(all);
    return all;
  };
  std::vector<std::string> mine = lines(*this), its = lines(other), only, found;
  std::ranges::set_difference(mine, its, std::back_inserter(only));
  // Addresses are cut only now, after they have served to tell pictures apart, so an exchanged
  // picture gives two lines that read alike but for their sign.
  for (auto& line : only) found.push_back("- " + Readable(line));
  only.clear();
  std::ranges::set_difference(its, mine, std::back_inserter(only));
  for (auto& line : only) found.push_back("+ " + Readable(line));
  return found;
}

}  // namespace soak
