// The server's entities and the calls of their procedures.
#include <fmt/format.h>

#include "framework/data/BinaryUtil.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "server_client/core/Client.h"
#include "server_client/core/Fields.h"
#include "server_client/core/ManagerCall.h"

namespace server_client {
namespace {

bool SameIgnoringCase(std::string_view a, std::string_view b) {
  auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c | 0x20) : c; };
  return a.size() == b.size() &&
         std::equal(a.begin(), a.end(), b.begin(), [&](char x, char y) { return lower(x) == lower(y); });
}

}  // namespace

namespace QuarnServer::EntityManager {

EntityRef GetEntity(std::string_view name, std::string_view group) {
  for (const EntityRef& entity : state->entityes)
    if (SameIgnoringCase(entity->name, name) && SameIgnoringCase(entity->group, group)) return entity;
  return nullptr;
}

EntityRef GetEntity(std::string_view address) {
  size_t sign = address.find('>');
  return sign == std::string_view::npos ? nullptr
                                        : GetEntity(address.substr(sign + 1), address.substr(0, sign));
}

std::vector<EntityRef> GetEntities(std::string_view group) {
  std::vector<EntityRef> found;
  for (const EntityRef& entity : state->entityes)
    if (SameIgnoringCase(entity->group, group)) found.push_back(entity);
  return found;
}

std::vector<EntityRef> GetEntities() { return state->entityes; }

void Call(std::string_view address, std::string_view methodName, const Callback<const RPCCallBack&>& callback,
          const Arguments& objects, float patience, const Callback<const RPCCallBack&>& late) {
  if (EntityRef entity = GetEntity(address))
    return entity->RPC(methodName, callback, objects, patience, late);
  callback({.Error = kNoEntity});
}

void RefreshList(std::string_view name, std::string_view group, std::string_view itemGroup,
                 std::function<std::vector<std::string>(const Entity& list)> names,
                 Callback<const Entity&, const std::vector<EntityRef>&> done) {
  struct Search {
    EntityRef list;
    std::vector<std::string> listed;
    std::map<std::string, EntityRef> items;
    size_t missing = 1;  // with the list
  };
  auto known = [](std::string_view name, std::string_view group) {
    EntityRef entity = GetEntity(name, group);
    return entity ? entity : std::make_shared<Entity>(std::string(name), std::string(group));
  };
  auto search = std::make_shared<Search>(Search{known(name, group), {}, {}});
  auto answered = [search, done = std::move(done)] {
    if (--search->missing > 0) return;
    std::vector<EntityRef> items;
    for (auto& item : search->listed) items.push_back(search->items[item]);
    done(*search->list, items);
  };
  auto askForItems = [=, names = std::move(names), group = std::string(itemGroup)] {
    search->listed = names(*search->list);
    for (auto& name : search->listed) {
      if (search->items.contains(name)) continue;
      ++search->missing;
      (search->items[name] = known(name, group))->Update(Bind(state, answered));
    }
  };
  askForItems();
  search->list->Update(Bind(state, [=] {
    askForItems();
    answered();
  }));
}

}  // namespace QuarnServer::EntityManager

void Entity::Update(Callback<> OnUpdated) {
  QuarnServer::Request(
      "Entity.Update", {{"Name", name}, {"Group", group}},
      Bind(state,
           [self = Ref<Entity>(this), OnUpdated](const QuarnServer::ResponseClass& response) {
             if (self) self->isUnanswered = response.Error == kNoAnswer;
             try {
               if (BoolOf(Find(response.result, "Success")) && self)
                 self->SetProperties(*Parse(NeedObjectText(response.result, "Data")));
             } catch (const std::exception& error) {
               Log::Error(fmt::format("An entity can't be read: {}", error.what()));
             }
             OnUpdated();
           }),
      kShortPatience);
}

void Entity::RPC(std::string_view methodName, Callback<const RPCCallBack&> callback, const Arguments& objects,
                 float patience, Callback<const RPCCallBack&> late) const {
  std::string id = Util::CalculateMD5Hash(Util::NewGuid()).substr(0, 8);
  state->procedures.Add({.id = id,
                         .name = std::string(methodName),
                         .done = std::move(callback),
                         .patience = patience,
                         .late = std::move(late)});
  ByteWriter writer;
  writer.Byte(1).ShortText(group).ShortText(name).ShortText(id).ShortText(methodName);
  BinaryUtil::WriteParams(writer, objects);
  QuarnServer::Send(std::move(writer.data), false, true);
}

void Client::OnEntityCallResult(ByteReader& reader) {
  std::string id = reader.ShortText();
  RPCCallBack result;
  result.Success = reader.Bool();
  result.Error = reader.ShortText();
  result.Value = reader.Text();
  if (reader.Failed()) throw std::runtime_error("It ends early.");
  Calls<RPCCallBack>::Tell(state->procedures.Take(id), result);
}

void Client::OnEntityUpdate(const JsonObject& message) {
  auto& all = state->entityes;
  auto find = [&](std::string_view name, std::string_view group) {
    return std::find_if(all.begin(), all.end(), [&](const EntityRef& entity) {
      return entity->name == name && entity->group == group;
    });
  };
  const Json* data = Find(message, "Data");
  if (data && !data->is_null()) {
    EntityRef changed = Entity::Parse(NeedObjectText(message, "Data"));
    if (auto known = find(changed->name, changed->group); known != all.end()) {
      (*known)->SetProperties(*changed);
      changed = *known;
    } else {
      all.push_back(changed);
    }
    changed->OnUpdate(*changed);
  } else if (auto known = find(TextIn(message, "Name"), TextIn(message, "Group")); known != all.end()) {
    EntityRef removed = *known;
    all.erase(known);
    removed->OnRemove(*removed);
  }
}

}  // namespace server_client
