// The content that follows a login: after its last step the client is online.
#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/time/Clock.h"
#include "server_client/core/Client.h"
#include "server_client/core/Fields.h"

namespace server_client {

void Client::ApplyContent(const JsonObject& content) {
  const std::string formerAccount = state->accountId;
  JsonArray entities;

  for (size_t at = 1; at < static_cast<size_t>(ContentStep::End); ++at) {
    switch (static_cast<ContentStep>(at)) {
      case ContentStep::Entities: entities = NeedArrayText(content, "Entities"); break;
      case ContentStep::Nickname: state->nickname = TextIn(content, "Nickname"); break;
      case ContentStep::Avatar: state->avatar = FlexData::Parse(TextIn(content, "Avatar")); break;
      case ContentStep::Account:
        state->accountId = TextIn(content, "AccountId");
        state->uniqueId = TextIn(content, "UniqueId");
        if (!formerAccount.empty() && formerAccount != state->accountId)
          for (auto& action : registrations.otherAccount) action();
        break;
      case ContentStep::Rating: state->rateScore = Int32Of(Find(content, "RateStars"), -1); break;
      case ContentStep::ChatRooms:
        state->serverVersion = static_cast<float>(NeedNumber(content, "ServerVersion"));
        break;
      case ContentStep::EntityList: state->entityes = ParseList<Entity>(entities); break;
      case ContentStep::GameSession: ReadGameSession(content); break;
      case ContentStep::DataTrees:
        ReadDataTrees(content, formerAccount.empty() || formerAccount == state->accountId);
        break;
      case ContentStep::ServerTime:
        state->serverTime = NeedDate(content, "ServerTime_utc");
        state->serverTimeAt = Clock::UnscaledTime();
        break;
      case ContentStep::Online: state->isOnline = true; break;
      case ContentStep::AdvertisingId: SendAdvertisingId(); break;
      case ContentStep::InitData:
        WriteInitData(std::move(entities));
        SaveData_needForSave = true;
        break;
      case ContentStep::LoginEvent:
        state->requests.OnLogin();
        state->procedures.OnLogin();
        state->onLoginToServer();
        Tell(News::All);
        break;
      default:  // the services' own
        break;
    }
    for (auto& reader : registrations.content[at]) reader(content);
  }
}

void Client::SendAdvertisingId() {
  DeviceInfo device = Device::I().info();
  QuarnServer::Send(JsonObject{{"type", "Advertisement.SetId"},
                               {"EnableTracking", device.advertisingTracking},
                               {"AdId", device.advertisingTracking ? device.advertisingId : "OFF"}},
                    true, true);
}

void Client::ReadGameSession(const JsonObject& content) {
  const Json* session = Find(content, "GameSession");
  if (!session) throw BadField("GameSession");
  const JsonObject* match = FilledObject(content, "GameSession");
  if (match)
    QuarnServer::SetCurrentMatch(TextIn(*match, "Id"),
                                 QuarnServer::MatchConfig::Parse(NeedObject(*match, "Config")));
  state->hasGameSession = match != nullptr;
  if (state->currentSession.IsBind && state->gameSessionLife.IsAlive())
    state->boundMatchIsGone = !match || state->currentSession.Id != state->gameSession->Id;
  // Whatever the server relayed before, it may now send again.
  state->currentSession.repeats = state->currentSession.received;
}

void Client::ReadDataTrees(const JsonObject& content, bool sameAccount) {
  const JsonObject& client = NeedObject(content, "FlexData.Client");
  const JsonObject& profile = NeedObject(content, "FlexData.Profile");
  auto renew = [&](std::unique_ptr<QuarnServer::DomainFlexData>& domain, const JsonObject& data) {
    auto next = std::make_unique<QuarnServer::DomainFlexData>(domain->DomainName, data);
    // What the player changed while the login was under way is changed again, and sent.
    if (sameAccount) next->FlexData.Combine(domain->ChangedSinceLogin(), true, false);
    domain = std::move(next);
  };
  renew(state->domains[0], client);
  renew(state->domains[1], profile);
}

bool QuarnServer::ApplyContent(const JsonObject& content) {
  Client* client = Client::Instance();
  if (!client) return false;
  try {
    client->ApplyContent(content);
  } catch (const std::exception& error) {
    Log::Error(fmt::format("The content can't be read: {}", error.what()));
  }
  return IsOnline();
}

}  // namespace server_client
