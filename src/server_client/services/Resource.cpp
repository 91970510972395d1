#include "server_client/services/Resource.h"

#include "platform/objects/Global.h"
#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer {
namespace {

Global<std::vector<std::unique_ptr<Resource>>> resources;

Resource* FindResource(std::string_view name) {
  for (auto& resource : *resources)
    if (resource->Name == name) return resource.get();
  return nullptr;
}

float NeedFloat(const JsonObject& object, std::string_view key) {
  return static_cast<float>(NeedNumber(object, key));
}

std::unique_ptr<Resource> ParseDetail(const JsonObject& object) {
  auto resource = std::make_unique<Resource>(TextIn(object, "Name"));
  resource->Value = NeedFloat(object, "Value");
  resource->ResetTimeLife = static_cast<Resource::TimeLife>(NeedInt(object, "TimeLife"));
  if (resource->ResetTimeLife != Resource::TimeLife::Permanent) {
    resource->ResetAtDateTime = NeedDate(object, "ResetAtDatetime");
    resource->sResetFromValue = NeedFloat(object, "ResetFrom");
    resource->sResetToValue = NeedFloat(object, "ResetTo");
  }
  return resource;
}

void ChangeHere(Resource& resource, float value, float change, const std::string& Desc) {
  float before = std::exchange(resource.Value, value);
  MarkForSave();
  if (!IsOnline()) resource.sOfflineDelta += change;
  resource.OnChangeValue(before, value, Modifier::Clinet, Desc);
}

void Tell(std::string_view type, std::string_view name, float value, const std::string& Desc) {
  Send(JsonObject{{"type", type},
                  {"Data", JsonObject{{"ResourceName", name}, {"Value", value}, {"Desc", Desc}}}},
       true, true);
}

void OnReset(const JsonObject& data) {
  float value = NeedFloat(data, "ResetTo");
  Resource& resource = Resource::GetResource(TextIn(data, "Name"));
  if (resource.ResetTimeLife != Resource::TimeLife::Permanent) {
    DateTime next = NeedDate(data, "ResetAtDatetime");
    resource.sResetFromValue = NeedFloat(data, "ResetFrom");
    resource.sResetToValue = value;
    resource.ResetAtDateTime = next;
  }
  resource.Value = value;
  resource.OnChangeValue(resource.sResetFromValue, value, Modifier::Server, "");
}

}  // namespace

const std::vector<std::unique_ptr<Resource>>& Resource::Resources() { return *resources; }

Resource& Resource::GetResource(std::string_view Name) {
  if (Resource* known = FindResource(Name)) return *known;
  resources->push_back(std::make_unique<Resource>(std::string(Name)));
  return *resources->back();
}

float Resource::Get(std::string_view Name, float Alter) {
  Resource* resource = FindResource(Name);
  return resource ? resource->Value : Alter;
}

void Resource::Set(std::string_view Name, float Value, const std::string& Desc) {
  Resource& resource = GetResource(Name);
  ChangeHere(resource, Value, Value - resource.Value, Desc);
  Tell("Resource.Set", Name, Value, Desc);
}

void Resource::Earn(std::string_view Name, float Value, const std::string& Desc) {
  Resource& resource = GetResource(Name);
  ChangeHere(resource, resource.Value + Value, Value, Desc);
  Tell("Resource.Earn", Name, Value, Desc);
}

JsonObject Resource::ToJObject() const {
  return {{"Name", Name}, {"OfflineDelta", sOfflineDelta}, {"Value", Value}};
}

}  // namespace QuarnServer

void AddResources(Registry& registry) {
  using namespace QuarnServer;
  registry.OnLoginReply([](const JsonObject& reply) {
    if (TextIn(reply, "Status") != "Success") return;
    for (auto& resource : *resources) resource->sOfflineDelta = 0;  // the login has brought it along
  });
  registry.OnContent(ContentStep::Resources, [](const JsonObject& content) {
    resources->clear();
    for (const Json& detail : NeedArray(content, "Resources.Detail")) {
      if (!detail.is_object()) throw BadField("Resources.Detail");
      resources->push_back(ParseDetail(detail.get_object()));
    }
  });

  registry.OnPush("Resource.Set", [](const JsonObject& message) {
    float before = NeedFloat(message, "BeforValue"), after = NeedFloat(message, "AfterValue");
    Resource& resource = Resource::GetResource(TextIn(message, "ResourceName"));
    resource.Value = after;
    resource.OnChangeValue(before, after, Modifier::Server, "");
  });
  registry.OnPush("Resource.Earn", [](const JsonObject& message) {
    float before = NeedFloat(message, "BeforValue"), earned = NeedFloat(message, "Value");
    Resource& resource = Resource::GetResource(TextIn(message, "ResourceName"));
    resource.Value += earned;
    resource.OnChangeValue(before, float(resource.Value), Modifier::Server, "");
  });
  registry.OnPush("Resource.Reset", [](const JsonObject& message) { OnReset(NeedObject(message, "Data")); });

  auto write = [] {
    JsonArray saved;
    for (auto& resource : *resources) saved.push_back(resource->ToJObject());
    return Json(std::move(saved));
  };
  auto read = [](const Json& saved) {
    resources->clear();
    if (!saved.is_array()) return;
    for (const Json& one : saved.get_array()) {
      auto resource = std::make_unique<Resource>(TextOf(Find(one, "Name")));
      resource->Value = static_cast<float>(NumberOf(Find(one, "Value")));
      resource->sOfflineDelta = static_cast<float>(NumberOf(Find(one, "OfflineDelta")));
      resources->push_back(std::move(resource));
    }
  };
  registry.Save("Resources", write, read);
}

}  // namespace server_client
