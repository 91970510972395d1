// What can be thrown at somebody across the table.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/draw/Picture.h"

namespace table {

struct ThrowableItem {
  std::string_view itemId;   // in prices and throws
  std::string_view picture;  // flies; with "Hit" behind it, what is left where it lands
  bool isFriendly = false;   // lands softly, and sparkles

  Picture Icon() const;
  Picture Hit() const;
};

namespace ThrowableDatabase {
std::span<const ThrowableItem> Items();
const ThrowableItem* GetItem(std::string_view id);  // none for an unknown one
}  // namespace ThrowableDatabase

}  // namespace table
