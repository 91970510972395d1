// What every file of the server sees, and short reads of messages.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/util/Bytes.h"
#include "framework/util/Util.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "platform/time/DateTime.h"

namespace dev_server {

using namespace framework;

inline std::string Text(const JsonObject& from, std::string_view key) { return TextOf(Find(from, key)); }
inline int64_t Int(const JsonObject& from, std::string_view key, int64_t fallback = 0) {
  return IntOf(Find(from, key), fallback);
}

// A whole number as such, so that readers of integers take it too.
Json Number(double value);

// The object or array under a key; an empty one where there is none.
const JsonObject& Part(const JsonObject& from, std::string_view key);
const JsonArray& List(const JsonObject& from, std::string_view key);
const JsonObject& Part(JsonObject&& gone,
                       std::string_view key) = delete;  // what they give lives in the object
const JsonArray& List(JsonObject&& gone, std::string_view key) = delete;

// Parses what a client sent. Empty where that is no JSON object, or one that nests deeper than 32 levels: the
// saved world could not be read again with parts of it.
JsonObject ParseSent(std::string_view text);

// A name as others see it: one line, without marks that turn the text around it. Empty where it has more than
// `most` letters.
std::string NameIn(std::string_view text, size_t most);
// Whether others can read it in a chat. Each line break counts as 40 letters.
bool IsSayable(std::string_view text);

inline bool Contains(const std::vector<std::string>& list, std::string_view text) {
  return std::ranges::find(list, text) != list.end();
}

// One page of a list; pages count from 1. What asks for no page gets the first.
template <class T>
std::vector<T> Page(const std::vector<T>& all, const JsonObject& input, const char* page = "Page",
                    const char* perPage = "PerPage") {
  int64_t size = std::clamp<int64_t>(Int(input, perPage, 30), 1, 100);
  int64_t from = (std::clamp<int64_t>(Int(input, page, 1), 1, 1'000'000) - 1) * size;
  std::vector<T> found;
  for (int64_t i = from; i < std::min<int64_t>(from + size, std::ssize(all)); ++i) found.push_back(all[i]);
  return found;
}

// Removes the oldest messages until at most `most` are left, of 64 KB together. An author who has written
// more than half of that loses their own first: nobody can wipe out what the others said.
template <class Message>
void Shorten(std::vector<Message>& messages, size_t most, size_t (*size)(const Message&),
             std::string Message::*author) {
  constexpr size_t kMostBytes = 64 << 10;
  auto share = [&](const Message& one) { return std::max(size(one), kMostBytes / most); };
  std::map<std::string, size_t> shares;
  size_t all = 0;
  for (auto& one : messages) all += share(one), shares[one.*author] += share(one);
  while (all > kMostBytes) {
    auto loudest = std::ranges::max_element(shares, {}, [](auto& one) { return one.second; });
    auto oldest = messages.begin();
    if (loudest->second > all / 2) oldest = std::ranges::find(messages, loudest->first, author);
    all -= share(*oldest), shares[*oldest.*author] -= share(*oldest);
    messages.erase(oldest);
  }
}

template <class T>
JsonArray ArrayOf(const std::vector<T>& items) {
  JsonArray array;
  for (auto& item : items) array.emplace_back(item);
  return array;
}

}  // namespace dev_server
