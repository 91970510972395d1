#include "social/RecentItems.h"

#include <charconv>

#include "platform/device/Preferences.h"

namespace social::RecentItems {

using namespace platform;

std::vector<std::string> Read(const char* list, char separator) {
  std::vector<std::string> items;
  std::string text = Preferences::GetText(list);
  for (size_t from = 0; from < text.size();) {
    size_t to = std::min(text.find(separator, from), text.size());
    if (to > from) items.push_back(text.substr(from, to - from));
    from = to + 1;
  }
  return items;
}

void Write(const char* list, const std::vector<std::string>& items, char separator) {
  std::string text;
  for (const std::string& item : items) text += (text.empty() ? "" : std::string(1, separator)) + item;
  Preferences::SetText(list, text);
}

void Add(const char* list, const std::string& item, size_t most, char separator) {
  std::vector<std::string> items = Read(list, separator);
  std::erase(items, item);
  items.insert(items.begin(), item);
  if (items.size() > most) items.resize(most);
  Write(list, items, separator);
}

std::vector<int> Ids(const char* list) {
  std::vector<int> ids;
  for (const std::string& item : Read(list)) {
    int id = 0;
    auto [end, error] = std::from_chars(item.data(), item.data() + item.size(), id);
    if (error == std::errc() && end == item.data() + item.size() && std::ranges::find(ids, id) == ids.end())
      ids.push_back(id);
  }
  return ids;
}

}  // namespace social::RecentItems
