// The layout of the palace's room, and its stored form.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Namespaces.h"

namespace palace {

struct PalacePlacedItem {
  std::string uid, defId;  // this placed item, and its kind in the catalogue
  int x = 0, y = 0;        // its upper left cell
  bool flip = false;
  bool operator==(const PalacePlacedItem&) const = default;
};

struct PalaceLayout {
  std::vector<PalacePlacedItem> items;  // the first is drawn first
  const PalacePlacedItem* Find(std::string_view uid) const;
  PalacePlacedItem* Find(std::string_view uid);
  int IndexOf(std::string_view uid) const;  // -1: not here
  bool operator==(const PalaceLayout&) const = default;
};

struct PalaceSlot {
  bool used = false;
  int64_t savedAtTicks = 0;  // UTC
  PalaceLayout layout;
};

struct PalaceSaveData {
  PalaceLayout current;
  std::vector<PalaceSlot> slots;
  int activeSlot = -1;  // the slot last saved or loaded; -1 for none

  std::string ToJson() const;
  // Doesn't check the layouts: PalaceRules repairs them.
  static std::optional<PalaceSaveData> Parse(std::string_view text);
};

class IPalaceStorage {
 public:
  virtual ~IPalaceStorage() = default;
  virtual std::optional<PalaceSaveData> Load() = 0;
  virtual void Save(const PalaceSaveData& data) = 0;
};

// When Save returns, the file is on the disk.
class PreferencePalaceStorage : public IPalaceStorage {
 public:
  explicit PreferencePalaceStorage(std::string key) : key(std::move(key)) {}
  std::optional<PalaceSaveData> Load() override;
  void Save(const PalaceSaveData& data) override;

 private:
  std::string key;
};

}  // namespace palace
