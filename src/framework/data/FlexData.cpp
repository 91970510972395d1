#include "framework/data/FlexData.h"

#include <unordered_map>

#include "framework/util/Numbers.h"

namespace framework {
namespace {

// Both are on only while a merge asks for it: no tree records, or no merged object is announced by itself.
// Trees that another thread has for itself are not concerned.
thread_local bool ignoreDiff = false;
thread_local bool ignoreChangeEvent = false;

struct LeafForm {
  int type;
  std::string text;
};

LeafForm LeafOf(const Json& value) {
  if (value.is_int64() || value.is_uint64()) return {FlexData::kInteger, TextOf(&value)};
  if (value.is_bool()) return {FlexData::kBoolean, BoolText(value.get_bool())};
  if (value.is_structured()) return {FlexData::kString, WriteJsonIndented(value)};
  return {FlexData::kString, TextOf(&value)};
}

}  // namespace

struct FlexData::Node : std::enable_shared_from_this<Node> {
  explicit Node(std::string_view name) : name(name) {}
  ~Node() {
    for (auto& child : children) child->parent = nullptr;  // somebody may still hold it
  }

  const std::string name;  // the key in the node above
  int type = kObject;
  bool counts = false;
  std::optional<std::string> data;
  Node* parent = nullptr;
  int64_t changeId = 0;
  std::vector<std::shared_ptr<Node>> children;
  // From the children's names to their places; made when there are many.
  std::unique_ptr<std::unordered_map<std::string_view, size_t>> places;

  // What few nodes have.
  struct Extras {
    ChangeEvent onChange;
    // Of this node and all below, and perhaps none. Without an entry here it is that of the node above.
    std::optional<std::shared_ptr<Node>> diff;
    std::optional<std::string> name;  // in place of the key
  };
  std::unique_ptr<Extras> extras;

  static constexpr size_t kNone = SIZE_MAX;

  Extras& GetExtras() {
    if (!extras) extras = std::make_unique<Extras>();
    return *extras;
  }

  const std::string& Name() const { return extras && extras->name ? *extras->name : name; }

  void SetDiff(const std::optional<std::shared_ptr<Node>>& diff) {
    if (diff || extras) GetExtras().diff = diff;
    for (auto& child : children) child->SetDiff(std::nullopt);
  }

  size_t Place(std::string_view key) {
    constexpr size_t kMany = 16;
    if (children.size() <= kMany) {
      for (size_t i = 0; i < children.size(); ++i)
        if (children[i]->name == key) return i;
      return kNone;
    }
    if (!places) {
      places = std::make_unique<std::unordered_map<std::string_view, size_t>>();
      for (size_t i = 0; i < children.size(); ++i) places->emplace(children[i]->name, i);
    }
    auto found = places->find(key);
    return found == places->end() ? kNone : found->second;
  }

  void Append(std::shared_ptr<Node> child) {
    child->parent = this;
    if (places) places->emplace(child->name, children.size());
    children.push_back(std::move(child));
  }

  void Replace(size_t place, std::shared_ptr<Node> child) {
    child->parent = this;
    if (places) {
      places->erase(child->name);  // its key lies in the node that goes
      places->emplace(child->name, place);
    }
    children[place]->parent = nullptr;
    children[place] = std::move(child);
  }

  Node& Child(std::string_view key) {
    size_t place = Place(key);
    if (place != kNone) return *children[place];
    Append(std::make_shared<Node>(key));
    return *children.back();
  }

  void RemoveChildren() {
    for (auto& child : children) child->parent = nullptr;
    places = nullptr;
    children.clear();
  }

  void Fill(const JsonObject& object) {
    children.reserve(object.size());
    for (const auto& [key, value] : object) {
      auto child = std::make_shared<Node>(std::string_view(key));
      if (value.is_object()) {
        child->Fill(value.get_object());
      } else {
        auto [type, text] = LeafOf(value);
        child->type = type;
        child->data = std::move(text);
      }
      Append(std::move(child));
    }
  }

  JsonObject ToJson() const {
    JsonObject object;
    object.reserve(children.size());
    for (auto& child : children) object.emplace(child->name, child->ToValue());
    return object;
  }

  Json ToValue() const { return type == kObject ? ToJson() : Leaf(); }

  // What does not read as its kind stays text.
  Json Leaf() const {
    if (!data) return nullptr;
    if (type == kInteger)
      if (auto number = ParseLong(*data)) return *number;
    if (type == kBoolean)
      if (auto yes = ParseBool(*data)) return *yes;
    return boost::json::string(*data);
  }

  // The indented JSON text, without the detour over an object of it.
  void Write(std::string& out, size_t depth) const {
    auto newLine = [&out](size_t depth) {
      out += '\n';
      out.append(depth * 2, ' ');
    };
    out += '{';
    for (auto& child : children) {
      if (&child != &children.front()) out += ',';
      newLine(depth + 1);
      AppendJsonText(out, child->name);
      out += ": ";
      if (child->type == kObject)
        child->Write(out, depth + 1);
      else if (child->type == kString && child->data)
        AppendJsonText(out, *child->data);
      else
        out += WriteJson(child->Leaf());
    }
    if (!children.empty()) newLine(depth);
    out += '}';
  }

  // The only way in which a leaf changes.
  void SetData(std::optional<std::string> text) {
    if (text == data) return;
    data = std::move(text);
    // A value above would hide this one from the JSON form, so it gives way.
    for (Node* above = data ? parent : nullptr; above; above = above->parent)
      if (above->type != kObject) {
        above->type = kObject;
        above->data.reset();
      }
    if (!ignoreDiff) Record();
    Announce(Name(), data.value_or(""));
  }

  void SetLeaf(int newType, std::string text) {
    type = newType;
    SetData(std::move(text));
  }

  void Record() {
    std::vector<Node*> path;  // from this node up, without the root
    std::optional<std::shared_ptr<Node>> nearest;
    for (Node* at = this; at; at = at->parent) {
      if (!nearest && at->extras) nearest = at->extras->diff;
      if (at->parent) path.push_back(at);
    }
    Node* diff = nearest ? nearest->get() : nullptr;
    if (!diff) return;
    if (path.empty()) path.push_back(this);
    for (auto at = path.rbegin(); at != path.rend(); ++at) {
      diff = &diff->Child((*at)->Name());
      diff->type = (*at)->type;  // first of all: what was a value before may have become an object
    }
    diff->SetData(data);
  }

  // Tells this node's subscribers, then those of each node above. Any of them may take the tree apart.
  void Announce(const std::string& changed, const std::string& text) {
    auto held = shared_from_this();  // and `changed` with it
    for (auto at = held; at; at = at->parent ? at->parent->shared_from_this() : nullptr)
      at->Raise(changed, text);
  }

  void Raise(const std::string& changed, const std::string& text) {
    if (counts) ++changeId;
    if (extras && extras->onChange.HasSubscribers())
      extras->onChange(changed, text, FlexData(shared_from_this()));
  }

  void Merge(const std::string& rootName, const JsonObject& object) {
    for (const auto& [key, value] : object) {
      auto child = Child(key).shared_from_this();
      if (value.is_object()) {
        if (child->type != kObject) {
          child->type = kObject;
          child->SetData(std::nullopt);
        }
        child->Merge(rootName, value.get_object());
      } else if (value.is_null()) {
        child->type = kString;
        child->SetData(std::nullopt);
      } else {
        auto [type, text] = LeafOf(value);
        child->SetLeaf(type, std::move(text));
      }
      bool heard = counts || (extras && extras->onChange.HasSubscribers());
      if (heard && !ignoreChangeEvent)
        Raise(rootName, value.is_object() ? WriteJsonIndented(value) : LeafOf(value).text);
    }
  }
};

FlexData::FlexData() : node(std::make_shared<Node>("ROOT")) { node->counts = true; }

FlexData::FlexData(std::string_view Name, const JsonObject& jObject) : node(std::make_shared<Node>(Name)) {
  node->Fill(jObject);
}

FlexData FlexData::operator[](std::string_view key) const {
  return FlexData(node->Child(key).shared_from_this());
}

void FlexData::Set(std::string_view key, const FlexData& value) const {
  FlexData source = value;  // may lie in the node that goes
  auto child = std::make_shared<Node>(key);
  child->Fill(source.node->ToJson());
  size_t place = node->Place(key);
  if (place == Node::kNone)
    node->Append(child);
  else
    node->Replace(place, child);
  child->type = source.node->type;
  child->SetData(source.node->data);
}

bool FlexData::Exist(std::string_view key) const { return node->Place(key) != Node::kNone; }

std::vector<std::string> FlexData::GetProperties() const {
  std::vector<std::string> names;
  for (auto& child : node->children) names.push_back(child->name);
  return names;
}

void FlexData::Clear() const {
  FlexData held = *this;  // a subscriber may let go of the last handle
  node->type = kObject;
  node->SetData(std::nullopt);
  node->RemoveChildren();
}

const std::string& FlexData::Name() const { return node->Name(); }
int FlexData::Type() const { return node->type; }
void FlexData::SetName(std::string_view name) const { node->GetExtras().name = name; }
void FlexData::SetType(int type) const { node->type = type; }

std::optional<FlexData> FlexData::Parent() const {
  if (!node->parent) return std::nullopt;
  return FlexData(node->parent->shared_from_this());
}

// --- Values

std::optional<std::string> FlexData::Data() const { return node->data; }

std::string FlexData::asStringDef(std::string_view def) const {
  return node->data.value_or(std::string(def));
}

int32_t FlexData::asIntDef(int32_t def) const {
  return node->data ? ParseInt(*node->data).value_or(def) : def;
}

bool FlexData::asBoolDef(bool def) const { return node->data ? ParseBool(*node->data).value_or(def) : def; }

float FlexData::asFloatDef(float def) const { return node->data ? ParseFloat(*node->data).value_or(0) : def; }

DateTime FlexData::asDatetimeDef(DateTime def) const {
  return node->data ? DateTime::Parse(*node->data).value_or(def) : def;
}

JsonObject FlexData::asJobject() const { return ParseJsonObject(asString()); }

std::optional<FlexData::EntityName> FlexData::asEntityName() const {
  std::string text = asString();
  size_t comma = text.find(',');
  if (comma == std::string::npos) return std::nullopt;
  return EntityName{text.substr(0, comma), text.substr(comma + 1, text.find(',', comma + 1) - comma - 1)};
}

void FlexData::SetLeaf(Kind kind, std::string text) const {
  FlexData held = *this;
  node->SetLeaf(kind, std::move(text));
}

void FlexData::SetString(std::string_view value) const { SetLeaf(kString, std::string(value)); }
void FlexData::SetInt(int64_t value) const { SetLeaf(kInteger, std::to_string(value)); }
void FlexData::SetBool(bool value) const { SetLeaf(kBoolean, BoolText(value)); }
void FlexData::SetFloat(float value) const { SetLeaf(kString, FloatText(value)); }
void FlexData::SetDatetime(DateTime value) const { SetLeaf(kString, value.General()); }
void FlexData::SetJobject(const JsonObject& value) const { SetLeaf(kString, WriteJsonIndented(value)); }

void FlexData::SetData(std::optional<std::string> text) const {
  FlexData held = *this;
  node->SetData(std::move(text));
}

void FlexData::SetEntityName(const EntityName& value) const {
  SetLeaf(kString, value.group + ',' + value.name);
}

// --- Changes

FlexData::ChangeEvent& FlexData::OnChange() const { return node->GetExtras().onChange; }
int64_t FlexData::ChangeId() const { return node->changeId; }
void FlexData::SetChangeId(int64_t count) const { node->changeId = count; }
void FlexData::SetDiff(const std::optional<FlexData>& diff) const {
  node->SetDiff(diff ? diff->node : nullptr);
}

void FlexData::Combine(const JsonObject& diff, bool AddToDiff, bool HasChangeEvent) const {
  // A subscriber may merge, too: afterwards this merge goes on as it began.
  struct Switches {
    bool diff = ignoreDiff, event = ignoreChangeEvent;
    ~Switches() {
      ignoreDiff = diff;
      ignoreChangeEvent = event;
    }
  } before;
  if (!AddToDiff) ignoreDiff = true;
  if (!HasChangeEvent) ignoreChangeEvent = true;
  FlexData held = *this;
  node->Merge(node->Name(), diff);
}

void FlexData::Combine(const FlexData& diff, bool AddToDiff, bool HasChangeEvent) const {
  Combine(diff.ToJObject(), AddToDiff, HasChangeEvent);
}

// --- JSON

FlexData FlexData::Parse(std::string_view data) {
  boost::json::monotonic_resource storage;
  auto json = ParseJson(data, &storage);
  return json && json->is_object() ? Parse(json->get_object()) : FlexData();
}

FlexData FlexData::Parse(const JsonObject& data) { return FlexData("ROOT", data); }

FlexData FlexData::Parse(const Json* data) {
  if (data && data->is_object()) return Parse(data->get_object());
  return data && data->is_string() ? Parse(std::string_view(data->get_string())) : FlexData();
}

FlexData FlexData::Pars(const JsonObject& data, const FlexData& diff) {
  FlexData tree = Parse(data);
  tree.SetDiff(diff);
  return tree;
}

JsonObject FlexData::ToJObject() const { return node->ToJson(); }

std::string FlexData::ToString() const {
  std::string text;
  node->Write(text, 0);
  return text;
}

}  // namespace framework
