#include "platform/text/Markup.h"

#include <pango/pango.h>
#include <unicode/uchar.h>

#include <charconv>
#include <fstream>

#include "platform/device/Folders.h"
#include "platform/text/Emoji.h"
#include "platform/text/Utf.h"

namespace platform {
namespace {

// More than this the shaper would take seconds for.
constexpr size_t kMostLetters = 4000;
constexpr int kMostMarks = 6;  // on one letter
constexpr size_t kMostRuns = 400;
constexpr size_t kLongestTag = 200;

constexpr std::string_view kPlaceholder = "\uFFFC";
constexpr std::string_view kEllipsis = "…";

struct NamedColor {
  std::string_view name;
  uint32_t rgb;
};
constexpr NamedColor kColors[] = {
    {"white", 0xFFFFFF}, {"black", 0x000000},  {"red", 0xFF4D4D},       {"green", 0x4CD964},
    {"blue", 0x4D8DFF},  {"yellow", 0xFFE14D}, {"orange", 0xFF9F40},    {"purple", 0xB266FF},
    {"grey", 0x9AA5B1},  {"gray", 0x9AA5B1},   {"cyan", 0x40E0E0},      {"magenta", 0xFF66CC},
    {"gold", 0xD9AE40},  {"teal", 0x2FA7B8},   {"lightblue", 0xADD8E6}, {"silver", 0xC0C0C0},
    {"aqua", 0x00FFFF},  {"brown", 0xA52A2A},  {"darkblue", 0x00008B},  {"fuchsia", 0xFF00FF},
    {"lime", 0x00FF00},  {"maroon", 0x800000}, {"navy", 0x000080},      {"olive", 0x808000}};

std::optional<float> ReadNumber(std::string_view value) {
  float number = 0;
  auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
  if (error == std::errc::result_out_of_range) return 1e9f;
  if (error != std::errc() || end != value.data() + value.size() || !std::isfinite(number)) return {};
  return number;
}

std::string_view Unquoted(std::string_view value) {
  if (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front())
    return value.substr(1, value.size() - 2);
  return value;
}

// A sheet is a text file in the assets that names a picture in each line; the first has the index 0.
const std::vector<std::string>& Sheet(const std::string& name) {
  static auto& sheets = *new std::map<std::string, std::vector<std::string>>;
  auto [sheet, isNew] = sheets.try_emplace(name);
  if (isNew && !name.empty()) {
    std::ifstream file(Folders::Assets() / (name + ".txt"));
    for (std::string line; std::getline(file, line);) sheet->second.push_back(std::string(Trim(line)));
  }
  return sheet->second;
}

bool IsMark(char32_t c) {
  return c >= 0x300 && (U_MASK(u_charType(c)) & (U_GC_MN_MASK | U_GC_ME_MASK | U_GC_MC_MASK));
}

// A line runs to the left once it has as many Persian words as others: so it turns only once while somebody
// types, and a web address counts no more than any word. Names and numbers in isolates don't count.
PangoDirection WayOf(std::string_view line) {
  PangoDirection way = PANGO_DIRECTION_NEUTRAL;
  int lead = 0, isolates = 0;  // of the Persian words over others; and how many are open
  bool isCounted = false;      // a word is by its first letter
  for (size_t at = 0; at < line.size();) {
    char32_t c = NextCodePoint(line, at);
    if (c >= 0x2066 && c <= 0x2069) isolates = std::max(0, isolates + (c == 0x2069 ? -1 : 1));
    if (u_isUWhiteSpace(static_cast<UChar32>(c))) isCounted = false;
    PangoDirection own = pango_unichar_direction(c);
    if (isCounted || isolates || own == PANGO_DIRECTION_NEUTRAL) continue;
    isCounted = true;
    way = PANGO_DIRECTION_LTR;
    lead += own == PANGO_DIRECTION_RTL ? 1 : -1;
    if (lead >= 0) return PANGO_DIRECTION_RTL;
  }
  return way;
}

class Reader {
 public:
  Reader(std::string_view text, const TextStyle& style) : text(text), style(style) {}

  ReadText Read() {
    read.shown.reserve(std::min(text.size(), kMostLetters * 2));
    read.letters.reserve(std::min(text.size(), kMostLetters));
    while (position < text.size()) {
      if (read.letters.size() >= kMostLetters) {
        read.isCut = true;
        break;
      }
      if (style.markup && text[position] == '<' && ReadTag()) continue;
      ReadLetter();
    }
    EndRun();
    read.rightToLeft = hasEmoji && !hasWords;  // emoji alone stand where a Persian text begins
    TurnLines();
    read.units = unit + (read.isCut ? static_cast<uint32_t>(Utf16Length(text.substr(position))) : 0);
    if (read.runs.empty()) read.runs.push_back({0, 0, format});
    return std::move(read);
  }

 private:
  static uint32_t Units(char32_t c) { return c >= 0x10000 ? 2 : 1; }
  void Skip(size_t to) {
    while (position < to) unit += Units(NextCodePoint(text, position));
  }
  void Put(std::string_view shown, uint32_t from) {
    if (shown.size() == 1 || shown == kPlaceholder) afterLetter = u_isalpha(shown[0]) && shown.size() == 1;
    read.letters.push_back({static_cast<uint32_t>(read.shown.size()), from, unit});
    read.shown += shown;
  }

  void ReadLetter() {
    size_t begin = position;
    uint32_t from = unit;
    if (style.markup && text[begin] == '&') {
      for (auto [entity, meant] : {std::pair{"&lt;", "<"}, {"&amp;", "&"}})
        if (text.substr(begin).starts_with(entity)) {
          Skip(begin + std::strlen(entity));
          marks = 0;
          return Put(meant, from);
        }
    }
    char32_t c = NextCodePoint(text, position);
    if (EmojiMatch emoji = EmojiAt(text, begin, c); emoji.bytes) {
      position = begin;
      Skip(begin + emoji.bytes);
      marks = 0;
      hasEmoji = true;
      return PutPicture(Picture::Load(emoji.picture), false, from);
    }
    unit += Units(c);
    // Signs without a shape of their own; the text's length counts them all the same.
    if ((c < 0x20 && c != '\n' && c != '\t') || c == 0x7F || c == 0xAD || c == 0xFE0E || c == 0xFE0F ||
        c == 0xFFFC)
      return;
    if (c == '\t') return Put(" ", from);
    if (c == 0x85 || c == 0x2028 || c == 0x2029) return Put("\n", from);
    bool isMark = IsMark(c);
    marks = isMark ? marks + 1 : 0;
    if (marks > kMostMarks) return;
    // What joins the letter before it, and the other way round: then nothing can be torn apart.
    bool joins = isMark || c == 0x200C || c == 0x200D;
    bool isPlain = c < 0x80 || (c >= 0x600 && c < 0x700 && !isMark) || (joins && afterLetter);
    read.isOdd |= !isPlain;
    afterLetter = joins ? afterLetter : u_isalpha(c);
    hasWords |= u_isalnum(c);
    if (c == ' ' && EndsInLoneVav()) return Put("\u00A0", from);
    if (c == 0xFFFD) return Put("\uFFFD", from);
    if (style.persianDigits && c >= '0' && c <= '9') return Put(PersianDigits(text.substr(begin, 1)), from);
    if (style.persianDigits && c == '.' && IsDigit(begin - 1) && IsDigit(position)) return Put("٫", from);
    Put(text.substr(begin, position - begin), from);
  }

  bool IsDigit(size_t at) const { return at < text.size() && text[at] >= '0' && text[at] <= '9'; }

  // An "and" never stays behind at the end of a line.
  bool EndsInLoneVav() const {
    std::string_view shown = read.shown;
    if (!shown.ends_with("و")) return false;
    shown.remove_suffix(2);
    return shown.empty() || shown.back() == ' ' || shown.back() == '\n';
  }

  void PutPicture(Picture picture, bool tinted, uint32_t from) {
    if (!picture) return;
    read.inlays.push_back({static_cast<uint32_t>(read.shown.size()), std::move(picture), tinted});
    Put(kPlaceholder, from);
  }

  void EndRun() {
    auto end = static_cast<uint32_t>(read.shown.size());
    if (end > runBegin) read.runs.push_back({runBegin, end, format});
    runBegin = end;
  }

  // The shaper lets a line run the way of its first letter, or else of the line before it. Where that is the
  // wrong one, a mark without a width comes first.
  void TurnLines() {
    PangoDirection way = PANGO_DIRECTION_NEUTRAL;
    for (size_t begin = 0, end = 0; begin < read.shown.size(); begin = end + 1) {
      end = std::min(read.shown.find('\n', begin), read.shown.size());
      std::string_view line = std::string_view(read.shown).substr(begin, end - begin);
      if (PangoDirection own = WayOf(line); own != PANGO_DIRECTION_NEUTRAL) way = own;
      read.rightToLeft |= way == PANGO_DIRECTION_RTL;
      PangoDirection first = pango_find_base_dir(line.data(), static_cast<int>(line.size()));
      if (first == way || first == PANGO_DIRECTION_NEUTRAL || way == PANGO_DIRECTION_NEUTRAL) continue;
      Insert(way == PANGO_DIRECTION_RTL ? "\u200F" : "\u200E", static_cast<uint32_t>(begin));
      end += 3;
    }
  }

  void Insert(const char (&mark)[4], uint32_t at) {
    read.shown.insert(at, mark);
    auto letter = std::ranges::lower_bound(read.letters, at, {}, &ReadText::Letter::byte);
    letter = read.letters.insert(letter, {at, letter->unit, letter->unit});
    while (++letter != read.letters.end()) letter->byte += 3;
    for (auto& run : read.runs) {
      if (run.begin > at) run.begin += 3;
      if (run.end > at) run.end += 3;
    }
    for (auto& inlay : read.inlays)
      if (inlay.byte >= at) inlay.byte += 3;
  }

  // False where no known tag stands: then its signs are text like any other.
  bool ReadTag() {
    size_t end = text.substr(0, position + kLongestTag).find('>', position);
    if (end == text.npos) return false;
    std::string_view tag = text.substr(position + 1, end - position - 1);
    uint32_t from = unit;
    if (tag.starts_with("sprite") && ReadSprite(tag.substr(6), end + 1, from)) return true;

    TextFormat next = format;
    if (!Apply(tag, next)) return false;
    Skip(end + 1);
    if (next != format && read.runs.size() < kMostRuns) {
      EndRun();
      format = next;
    }
    return true;
  }

  bool Apply(std::string_view tag, TextFormat& next) {
    auto close = [](auto& open, auto& value, auto outermost) {
      if (!open.empty()) open.pop_back();
      value = open.empty() ? outermost : open.back();
      return true;
    };
    auto count = [](int& open, int change, bool& value) {
      open = std::max(0, open + change);
      value = open > 0;
      return true;
    };
    if (tag == "b") return count(bold, 1, next.bold);
    if (tag == "/b") return count(bold, -1, next.bold);
    if (tag == "i") return count(italic, 1, next.italic);
    if (tag == "/i") return count(italic, -1, next.italic);
    if (tag == "u") return count(underline, 1, next.underline);
    if (tag == "/u") return count(underline, -1, next.underline);
    if (tag == "/size") return close(sizes, next.size, 1.0f);
    if (tag == "/color") return close(colors, next.color, std::optional<Color>());
    if (tag == "/link") return close(links, next.link, -1);

    size_t equals = tag.find('=');
    if (equals == tag.npos) return false;
    std::string_view name = tag.substr(0, equals), value = Unquoted(tag.substr(equals + 1));
    if (name == "size") {
      std::optional<float> size = ReadNumber(value);
      if (!size) return false;
      next.size = KnownSize(std::clamp(*size / style.size, 0.3f, 3.0f));
      sizes.push_back(next.size);
      return true;
    }
    if (name == "color") {
      std::optional<Color> color = ReadColor(value);
      if (!color) return false;
      next.color = color;
      colors.push_back(color);
      return true;
    }
    if (name == "link") {
      next.link = static_cast<int>(read.links.size());
      read.links.emplace_back(value);
      links.push_back(next.link);
      return true;
    }
    return false;
  }

  // Each new size takes the shaper milliseconds: a text has few, and only at steps that others may share.
  float KnownSize(float times) {
    times = std::round(times * 20) / 20;
    if (std::find(knownSizes.begin(), knownSizes.end(), times) != knownSizes.end()) return times;
    if (knownSizes.size() < 6) return knownSizes.emplace_back(times);
    return *std::min_element(knownSizes.begin(), knownSizes.end(),
                             [times](float a, float b) { return std::abs(a - times) < std::abs(b - times); });
  }

  // <sprite index=5 tint=1> or <sprite=5>. One that the sheet lacks takes no room.
  bool ReadSprite(std::string_view attributes, size_t end, uint32_t from) {
    std::optional<float> index;
    bool tinted = false;
    if (attributes.starts_with('=')) {
      index = ReadNumber(Unquoted(attributes.substr(1)));
    } else {
      while (!attributes.empty()) {
        size_t space = std::min(attributes.find(' '), attributes.size());
        std::string_view attribute = attributes.substr(0, space);
        attributes.remove_prefix(std::min(space + 1, attributes.size()));
        if (attribute.starts_with("index=")) index = ReadNumber(Unquoted(attribute.substr(6)));
        if (attribute.starts_with("tint=")) tinted = Unquoted(attribute.substr(5)) == "1";
      }
    }
    if (!index) return false;
    Skip(end);
    auto& sheet = Sheet(style.pictureSheet);
    if (*index >= 0 && *index < sheet.size()) PutPicture(Picture::Load(sheet[size_t(*index)]), tinted, from);
    return true;
  }

  std::string_view text;
  const TextStyle& style;
  size_t position = 0;
  uint32_t unit = 0;
  int marks = 0;
  bool afterLetter = false;
  bool hasEmoji = false, hasWords = false;
  ReadText read;

  TextFormat format;
  uint32_t runBegin = 0;
  int bold = 0, italic = 0, underline = 0;
  std::vector<float> sizes, knownSizes;
  std::vector<std::optional<Color>> colors;
  std::vector<int> links;
};

}  // namespace

std::optional<Color> ReadColor(std::string_view value) {
  auto fromBytes = [](uint32_t rgba) {
    return Color{(rgba >> 24) / 255.0f, (rgba >> 16 & 255) / 255.0f, (rgba >> 8 & 255) / 255.0f,
                 (rgba & 255) / 255.0f};
  };
  if (value.starts_with('#')) {
    value.remove_prefix(1);
    std::string digits;
    for (char digit : value) digits.append(value.size() < 6 ? 2 : 1, digit);  // "3A3" is "33AA33"
    uint32_t number = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
    if (error != std::errc() || end != digits.data() + digits.size()) return {};
    if (digits.size() == 6) return fromBytes(number << 8 | 255);
    if (digits.size() == 8) return fromBytes(number);
    return {};
  }
  for (auto& color : kColors)
    if (EqualIgnoringAsciiCase(color.name, value)) return fromBytes(color.rgb << 8 | 255);
  return {};
}

ReadText ReadMarkup(std::string_view text, const TextStyle& style) { return Reader(text, style).Read(); }

const ReadText::Run& ReadText::RunAt(uint32_t byte) const {
  auto next = std::upper_bound(runs.begin(), runs.end(), byte,
                               [](uint32_t b, const Run& run) { return b < run.begin; });
  return next == runs.begin() ? runs.front() : *(next - 1);
}

const ReadText::Inlay* ReadText::InlayAt(uint32_t byte) const {
  auto found = std::lower_bound(inlays.begin(), inlays.end(), byte,
                                [](const Inlay& i, uint32_t b) { return i.byte < b; });
  return found != inlays.end() && found->byte == byte ? &*found : nullptr;
}

ReadText ReadText::Cut(size_t count) const {
  // No space before the ellipsis.
  while (count > 0 && (shown[letters[count - 1].byte] == ' ' || shown[letters[count - 1].byte] == '\n'))
    --count;
  uint32_t end = count < letters.size() ? letters[count].byte : static_cast<uint32_t>(shown.size());
  ReadText cut;
  cut.shown = shown.substr(0, end);
  cut.letters.assign(letters.begin(), letters.begin() + count);
  for (const Run& run : runs)
    if (run.begin < end) cut.runs.push_back({run.begin, std::min(run.end, end), run.format});
  for (const Inlay& inlay : inlays)
    if (inlay.byte < end) cut.inlays.push_back(inlay);
  cut.links = links;
  cut.units = units;
  cut.rightToLeft = rightToLeft;
  cut.isOdd = isOdd;
  cut.isCut = true;

  cut.letters.push_back({end, count < letters.size() ? letters[count].unit : units, units});
  cut.shown += kEllipsis;
  if (cut.runs.empty()) cut.runs.push_back({0, 0, {}});
  cut.runs.back().end = static_cast<uint32_t>(cut.shown.size());
  return cut;
}

}  // namespace platform
