// Recently used stickers, phrases and emoji, the newest first. Each list is one text in the preferences.
#pragma once

#include <string>
#include <vector>

namespace social::RecentItems {

inline constexpr const char kStickers[] = "Dovi_RecentStickers", kPhrases[] = "Dovi_RecentQuickChats",
                            kEmoji[] = "ChatRecentEmoji";

std::vector<std::string> Read(const char* list, char separator = ',');
void Write(const char* list, const std::vector<std::string>& items, char separator = ',');
// Puts it first and keeps the `most` newest.
void Add(const char* list, const std::string& item, size_t most, char separator = ',');

// The list's numbers; anything else in it is left out.
std::vector<int> Ids(const char* list);

}  // namespace social::RecentItems
