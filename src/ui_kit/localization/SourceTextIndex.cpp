#include "ui_kit/localization/SourceTextIndex.h"

#include <unicode/regex.h>

#include <unordered_map>

#include "platform/objects/Global.h"
#include "ui_kit/localization/Localization.h"

namespace ui_kit::SourceTextIndex {
namespace {

constexpr int kMatchMilliseconds = 20;
constexpr char kNumber[] =
    "[+\\-−]?[0-9\\u06f0-\\u06f9\\u0660-\\u0669]+(?:[,.\\u066c\\u066b][0-9\\u06f0-\\u06f9\\u0660-\\u0669]+)*";

struct Candidate {
  std::string key, source;
  std::shared_ptr<icu::RegexPattern> pattern;  // none without places for numbers
  std::vector<int> slots;                      // which places, in the order in which they come
};

struct State {
  std::vector<std::shared_ptr<Candidate>> templates;
  std::unordered_map<std::string, std::vector<std::shared_ptr<Candidate>>> exact;
  std::unordered_map<int64_t, std::string> keysById;
  bool started = false, isReady = false;
  Event<> ready;
};
Global<State> state;

std::string Escaped(std::string_view text) {
  std::string escaped;
  for (char c : text) {
    if (std::string_view("\\^$.|?*+()[]{}-#&~ ").find(c) != std::string_view::npos) escaped += '\\';
    escaped += c;
  }
  return escaped;
}

// Where the next place for a number begins and ends, and which one it is.
struct Place {
  size_t begin, end;
  int slot;
};
std::optional<Place> NextPlace(std::string_view value, size_t from) {
  for (size_t at = value.find('{', from); at != value.npos; at = value.find('{', at + 1)) {
    if (at > 0 && value[at - 1] == '{') continue;
    size_t end = value.find_first_of("{}", at + 1);
    if (end == value.npos || value[end] != '}' || end < at + 2) continue;
    char digit = value[at + 1];
    bool isPlace = digit >= '0' && digit <= '7' && (end == at + 2 || (value[at + 2] == ':' && end > at + 3));
    if (isPlace && (end + 1 >= value.size() || value[end + 1] != '}')) return Place{at, end + 1, digit - '0'};
  }
  return std::nullopt;
}

void GivePattern(Candidate& candidate) {
  std::string_view value = candidate.source;
  std::string pattern = "\\A";
  size_t at = 0;
  auto literal = [&](size_t end) {
    std::string_view part = value.substr(at, end - at);
    pattern += Escaped(part);
    return part.find_first_of("{}") == part.npos;
  };
  while (auto place = NextPlace(value, at)) {
    if (!literal(place->begin)) return;
    std::string name = "n" + std::to_string(place->slot);
    if (std::ranges::find(candidate.slots, place->slot) != candidate.slots.end()) {
      pattern += "\\k<" + name + ">";
    } else {
      pattern += "(?<" + name + ">" + kNumber + ")";
      candidate.slots.push_back(place->slot);
    }
    at = place->end;
  }
  if (candidate.slots.empty() || !literal(value.size())) return;
  UErrorCode status = U_ZERO_ERROR;
  std::shared_ptr<icu::RegexPattern> compiled(
      icu::RegexPattern::compile(icu::UnicodeString::fromUTF8(pattern + "\\z"), 0, status));
  if (U_SUCCESS(status)) candidate.pattern = std::move(compiled);
}

// "−۱٬۲۳۴٫۵" is -1234.5. None for what only looks like a number.
std::optional<std::string> ReadNumber(const std::string& written) {
  std::string number;
  bool hasPoint = false;
  size_t digits = 0;
  std::string latin = Localization::FormatDigits(written, DigitStyle::Latin);
  for (auto [from, to] : {std::pair{"−", "-"}, {"٬", ","}, {"٫", "."}})
    for (size_t at = 0; (at = latin.find(from, at)) != latin.npos;)
      latin.replace(at, std::string_view(from).size(), to);
  for (char c : latin) {
    if (c == ',' && !hasPoint) continue;
    if (c == ',' || (c == '.' && std::exchange(hasPoint, true))) return std::nullopt;
    digits += std::isdigit(static_cast<unsigned char>(c)) != 0;
    if (c != '+') number += c;
  }
  constexpr size_t kMostDigits = 28;
  return digits <= kMostDigits ? std::optional(number) : std::nullopt;
}

std::optional<Match> MatchTemplate(const Candidate& candidate, const icu::UnicodeString& source) {
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<icu::RegexMatcher> matcher(candidate.pattern->matcher(source, status));
  if (U_FAILURE(status)) return std::nullopt;
  matcher->setTimeLimit(kMatchMilliseconds, status);
  if (!matcher->matches(status) || U_FAILURE(status)) return std::nullopt;
  Match match{candidate.key, {}};
  match.arguments.resize(static_cast<size_t>(std::ranges::max(candidate.slots)) + 1);
  for (int slot : candidate.slots) {
    icu::UnicodeString name(("n" + std::to_string(slot)).c_str());
    std::string written;
    matcher->group(candidate.pattern->groupNumberFromName(name, status), status).toUTF8String(written);
    auto number = ReadNumber(written);
    if (!number || U_FAILURE(status)) return std::nullopt;
    match.arguments[static_cast<size_t>(slot)] = *number;
  }
  return match;
}

}  // namespace

void Initialize() {
  auto* profile = Localization::Profile();
  if (!profile || std::exchange(state->started, true)) return;
  StringTables::WhenReady(Bind(state, [] {
    auto* profile = Localization::Profile();
    auto* table = profile ? StringTables::Find(profile->table, profile->defaultLanguage) : nullptr;
    state->started = table != nullptr;
    if (table) Rebuild(*table);
  }));
}

bool IsReady() { return state->isReady; }
Event<>& Ready() { return state->ready; }

void Rebuild(const StringTable& table) {
  state->exact.clear();
  state->templates.clear();
  state->keysById.clear();
  for (auto& entry : table.entries) {
    if (entry.value.empty() || entry.key.empty()) continue;
    auto candidate = std::make_shared<Candidate>(Candidate{.key = entry.key, .source = entry.value});
    state->keysById[entry.id] = entry.key;
    state->exact[entry.value].push_back(candidate);
    GivePattern(*candidate);
    if (candidate->pattern) state->templates.push_back(candidate);
  }
  state->isReady = true;
  state->ready();
}

std::string KeyForId(int64_t id) {
  auto found = state->keysById.find(id);
  return found == state->keysById.end() ? "" : found->second;
}

std::optional<Match> TryResolve(std::string_view source, std::string_view preferredKey) {
  if (!state->isReady || source.empty()) return std::nullopt;
  if (auto found = state->exact.find(std::string(source)); found != state->exact.end()) {
    auto& same = found->second;
    auto preferred = std::ranges::find(same, preferredKey, &Candidate::key);
    if (preferred == same.end() && same.size() > 1) return std::nullopt;
    const Candidate& taken = preferred == same.end() ? *same.front() : **preferred;
    // Who writes the pattern itself means no entry.
    return taken.pattern ? std::nullopt : std::optional(Match{taken.key, {}});
  }
  std::optional<Match> only;
  icu::UnicodeString text =
      icu::UnicodeString::fromUTF8(icu::StringPiece(source.data(), static_cast<int>(source.size())));
  int count = 0;
  for (auto& candidate : state->templates) {
    auto match = MatchTemplate(*candidate, text);
    if (!match) continue;
    if (match->key == preferredKey) return match;
    if (++count == 1) only = std::move(match);
  }
  return count == 1 ? only : std::nullopt;
}

}  // namespace ui_kit::SourceTextIndex
