// The common form of loosely typed data: synced trees, avatars, arguments, payloads.
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Json.h"
#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace framework {

// A handle to one node of a tree; copies are the same node. A node is an object with named children or a leaf
// with a text:
//
//   client["Resource"]["Coin"].SetInt(7);
//   auto coins = client["Resource"]["Coin"].asInt();
//   client["Inventory"].Set("Selected", "Gold");
//   Listen(client["Resource"].OnChange(), [this](auto& name, auto& value, auto& node) { ShowCoins(); });
//
// A node that somebody holds stays usable when its tree clears or replaces it: it is then a tree of its own.
// A change of a leaf's text is announced on the leaf and on every node above it, and recorded at the same
// path in the tree's diff, if it has one. Main thread only.
class FlexData {
 public:
  // The name and the new text of what has changed, and the node at which this was heard.
  using ChangeEvent = Event<const std::string&, const std::string&, const FlexData&>;

  enum Kind { kObject = 1, kInteger = 6, kString = 8, kBoolean = 9 };

  FlexData();                                        // an empty tree that counts its changes
  FlexData(const FlexData&) = default;               // no move: a handle is never empty
  FlexData& operator=(const FlexData&) & = default;  // tree["a"] = 5 would be lost: use Set

  // Values, as Set takes them.
  FlexData(std::string_view value) : FlexData() { SetString(value); }
  FlexData(const std::string& value) : FlexData(std::string_view(value)) {}
  FlexData(const char* value) : FlexData(std::string_view(value)) {}
  template <std::integral T>
  FlexData(T value) : FlexData() {
    if constexpr (std::same_as<T, bool>)
      SetBool(value);
    else
      SetInt(static_cast<int64_t>(value));
  }
  FlexData(std::floating_point auto value) : FlexData() { SetFloat(static_cast<float>(value)); }
  FlexData(DateTime value) : FlexData() { SetDatetime(value); }

  // A tree under a name of its own, which doesn't count its changes.
  FlexData(std::string_view Name, const JsonObject& jObject);

  // --- The tree
  // The child of that name. A missing one is made, so this is never none and Exist is true afterwards.
  FlexData operator[](std::string_view key) const;
  FlexData operator[](int key) const { return (*this)[std::to_string(key)]; }
  // Puts a copy of `value` in the place of the child. An object is neither announced nor recorded.
  void Set(std::string_view key, const FlexData& value) const;
  bool Exist(std::string_view key) const;
  std::vector<std::string> GetProperties() const;  // the names of the children, in order
  void Clear() const;                              // an object without children; announced only for a leaf

  const std::string& Name() const;  // "ROOT" for a tree's own root
  int Type() const;                 // a Kind
  std::optional<FlexData> Parent() const;
  // The name under which changes are announced and recorded; the key in the tree above stays.
  void SetName(std::string_view name) const;
  void SetType(int type) const;  // says how the text is written to JSON, and tells nobody
  bool operator==(const FlexData& other) const { return node == other.node; }  // the same node

  // --- The value. Reads never fail: the fallback ("", 0, false, the year 1) holds where the text is missing
  // or of another form. A float of another form is 0.
  std::string asString() const { return asStringDef(""); }
  std::string asStringDef(std::string_view def) const;
  int32_t asInt() const { return asIntDef(0); }
  int32_t asIntDef(int32_t def) const;
  bool asBool() const { return asBoolDef(false); }
  bool asBoolDef(bool def) const;
  float asFloat() const { return asFloatDef(0); }
  float asFloatDef(float def) const;
  DateTime asDatetime() const { return asDatetimeDef({}); }
  DateTime asDatetimeDef(DateTime def) const;
  JsonObject asJobject() const;
  std::optional<std::string> Data() const;  // the text itself
  struct EntityName {
    std::string group, name;
  };
  std::optional<EntityName> asEntityName() const;  // of an entity on the server

  void SetString(std::string_view value) const;
  void SetInt(int64_t value) const;
  void SetBool(bool value) const;
  void SetFloat(float value) const;
  void SetDatetime(DateTime value) const;
  void SetJobject(const JsonObject& value) const;
  void SetData(std::optional<std::string> text) const;  // the kind stays
  void SetEntityName(const EntityName& value) const;

  // --- Changes
  ChangeEvent& OnChange() const;
  int64_t ChangeId() const;  // how many changes reached this root
  void SetChangeId(int64_t count) const;
  // From now on changes of this node and of all below it are recorded in that tree, or nowhere.
  void SetDiff(const std::optional<FlexData>& diff) const;

  // Merges a JSON object or a tree. `AddToDiff` records the changes, `HasChangeEvent` calls the handlers of
  // each merged object once more for each of its members; the changed leaves are announced in any case.
  void Combine(const JsonObject& diff, bool AddToDiff, bool HasChangeEvent) const;
  void Combine(const FlexData& diff, bool AddToDiff, bool HasChangeEvent) const;

  // --- JSON. Integers and booleans stay what they are, everything else becomes text.
  static FlexData Parse(std::string_view data);  // an empty tree where the text is no JSON object
  static FlexData Parse(const char* data) { return Parse(std::string_view(data)); }
  static FlexData Parse(const JsonObject& data);
  // A member of a message, which may hold the object itself or a text of it: Parse(Find(account, "Avatar")).
  static FlexData Parse(const Json* data);
  static FlexData Pars(const JsonObject& data, const FlexData& diff);
  JsonObject ToJObject() const;
  std::string ToString() const;  // indented

 private:
  struct Node;
  explicit FlexData(std::shared_ptr<Node> node) : node(std::move(node)) {}
  void SetLeaf(Kind kind, std::string text) const;

  std::shared_ptr<Node> node;
};

}  // namespace framework
