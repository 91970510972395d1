#include "framework/data/SampleContent.h"

#include <set>

#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace framework::SampleContent {
namespace {

bool TravelsAsText(std::string_view key) {
  static const std::set<std::string_view> keys = {"Entities",       "StoreProducts",   "Avatar",
                                                  "AvatarFlexData", "ProfileFlexData", "data"};
  return keys.contains(key);
}

}  // namespace

JsonObject Read() {
  auto file = Folders::Assets() / "SampleContent.json";
  auto text = Files::Read(file);
  std::optional<Json> json = text ? ParseJson(*text) : std::nullopt;
  if (json && json->is_object()) return std::move(json->get_object());
  Log::Error("[SampleContent] " + file.string() + (text ? " is no JSON object." : " is missing."));
  return {};
}

Json AsSent(const Json& value) {
  if (value.is_array()) {
    JsonArray array;
    for (const Json& item : value.get_array()) array.push_back(AsSent(item));
    return array;
  }
  if (!value.is_object()) return value;
  JsonObject object;
  for (auto& member : value.get_object()) {
    // An entity's data is the feature's own: nothing inside it is touched.
    Json sent = member.key() == "data" ? member.value() : AsSent(member.value());
    if (TravelsAsText(member.key()) && !sent.is_string()) sent = TextOf(&sent);
    object[member.key()] = std::move(sent);
  }
  return object;
}

JsonObject ContentReply(const JsonObject& sample) {
  const Json* content = Find(sample, "Content");
  return content && content->is_object() ? AsSent(*content).get_object() : JsonObject();
}

}  // namespace framework::SampleContent
