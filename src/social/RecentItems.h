// What a player used last, the newest first: stickers, phrases, emoji. Kept as one text in the preferences.
#pragma once

#include <string>
#include <vector>

namespace social::RecentItems {

inline constexpr const char kStickers[] = "Dovi_RecentStickers", kPhrases[] = "Dovi_RecentQuickChats",
                            kEmoji[] = "ChatRecentEmoji";

std::vector<std::string> Read(const char* list, char separator = ',');
void Write(const char* list, const std::vector<std::string>& items, char separator = ',');
// In front of the others, of which only so many stay.
void Add(const char* list, const std::string& item, size_t most, char separator = ',');

// Numbers alone; whatever else stands there is left out.
std::vector<int> Ids(const char* list);

}  // namespace social::RecentItems
