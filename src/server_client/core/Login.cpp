// From a closed connection to a logged-in client.
#include "framework/data/QuarnConfig.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/time/Clock.h"
#include "server_client/core/Client.h"
#include "server_client/core/Fields.h"

namespace server_client {
namespace {

// What registering and logging in have in common; only the token stands in between.
JsonObject DescribeClient(std::optional<std::string> token) {
  JsonObject input;
  if (std::optional<QuarnConfig> config = QuarnConfig::Load()) {
    input["BuildName"] = config->BuildName;
    input["ApiKey"] = config->ApiKey;
  }
  DeviceInfo device = Device::I().info();
  if (token) {
    input["LoginToken"] = *token;
    input["Language"] = QuarnServer::LanguageName(QuarnServer::language());
    input["Device"] = DescribeDevice(device);
  } else {
    input["Device"] = DescribeDevice(device);
    input["Language"] = QuarnServer::LanguageName(QuarnServer::language());
  }
  input["Version"] = QuarnServer::Version();
  input["Store"] = QuarnServer::StoreTypeNames[static_cast<size_t>(QuarnServer::Store)];
  input["QuarnId"] = Util::GetQuarnId();
  input["PackageName"] = device.packageId;
  input["SdkVersion"] = QuarnServer::SdkVersion;
  return input;
}

}  // namespace

// An old connection that is still open goes without a word: nobody may hear of it any more.
void Client::Connect(const std::string& hostname, int port, const std::string& serviceName) {
  GoOffline();
  gameConnection = std::make_unique<GameConnection>();
  Listen(gameConnection->OnConnectedToServer, [this] { OnConnected(); });
  Listen(gameConnection->OnDisconnect, [this](DisconnectReason reason) { OnDisconnected(reason); });
  Listen(gameConnection->OnRecievedString, [this](const std::string& message) { OnRecievedString(message); });
  Listen(gameConnection->OnRecievedBytes, [this](const Bytes& bytes) { OnRecievedBytes(bytes); });
  gameConnection->Connect(hostname, port, serviceName);
}

void Client::GoOffline() {
  if (!state->isOnline) return;
  state->isOnline = false;
  state->comesByItself = true;
  for (auto& domain : state->domains) domain->ConnectionLost();
  SaveData_needForSave = true;
}

void Client::OnConnected() {
  state->requests.OnConnect();
  state->procedures.OnConnect();
  for (auto& action : registrations.connect) action();
  state->onConnectToServer();
  if (QuarnServer::HasLoginToken())
    SendLogin();
  else
    SendRegister();
}

void Client::OnDisconnected(DisconnectReason reason) {
  GoOffline();
  state->onDisconnect(reason);
}

void Client::Ask(std::string_view name, JsonObject input, std::function<void(const JsonObject&)> then) {
  auto answered = [this, then = std::move(then)](const QuarnServer::ResponseClass& response) {
    if (response.Success)
      then(response.result);
    else if (response.Error != kNoAnswer)
      Refuse();
  };
  QuarnServer::Request(name, std::move(input), Bind(this, answered), kEndlessPatience);
  QuarnServer::Flush();
}

void Client::Refuse() {
  Ref<GameConnection> refusing = gameConnection.get();  // whoever hears of it may connect anew
  state->onDisconnect(DisconnectReason::ServerError);
  if (refusing) refusing->Disconnect(false);
}

void Client::SendRegister() {
  Ask("Register", DescribeClient({}), [this](const JsonObject& reply) {
    std::string token = TextIn(reply, "LoginToken");
    if (token.empty()) throw BadField("LoginToken");
    QuarnServer::SetLoginToken(token);
    SendLogin();
  });
}

void Client::SendLogin() {
  std::string token = QuarnServer::LoginToken();
  // Another player's login brings nothing of this one's along. Until it succeeds,
  // nothing is forgotten either.
  bool isAnother = !knownToken.empty() && knownToken != token;
  for (auto& domain : state->domains) domain->BeginLogin();
  JsonObject save = MakeSaveData();
  JsonObject input = DescribeClient(token);
  auto changes = [&](std::string_view key, Json none) {
    const Json* value = isAnother ? nullptr : Find(save, key);
    return value ? *value : none;
  };
  auto savedText = [&](std::string_view key) {
    std::optional<std::string> text = TryText(Find(save, key));
    return text ? Json(*text) : Json();
  };
  input["OfflineData"] =
      JsonObject{{"SaveId", savedText("SaveId")},
                 {"SaveNumberId", savedText("SaveNumberId")},
                 {"DateTime", savedText("DateTime")},
                 {"AccountId", savedText("AccountId")},
                 {"Avatar", savedText("Avatar")},
                 {"Nickname", savedText("Nickname")},
                 {"DiffFlexData.Profile", changes("LocalChangesFlexData.Profile", JsonObject())},
                 {"DiffFlexData.Client", changes("LocalChangesFlexData.Client", JsonObject())},
                 {"Resources", changes("Resources", nullptr)},
                 {"Versions", FDQuarnIdsVersions.ToJObject()}};
  if (state->comesByItself && !isAnother) input["ComesByItself"] = true;
  WriteSaveData(std::move(save));
  Ask("Login", std::move(input),
      [this, token, isAnother](const JsonObject& reply) { OnLoginReply(reply, token, isAnother); });
}

void Client::OnLoginReply(const JsonObject& reply, const std::string& token, bool isAnother) {
  state->lastLoginReply = reply;
  state->loginAt = Clock::UnscaledTime();
  state->lastVersionAvailable = NeedNumber(reply, "HighestAvailableVersion");
  if (Find(reply, "SaveNumberId")) SaveNumberId = NeedInt(reply, "SaveNumberId");
  std::optional<QuarnConfig> config = QuarnConfig::Load();
  state->isUpdateAvailable = config && config->Version < state->lastVersionAvailable;
  for (auto& reader : registrations.loginReply) reader(reply);

  auto raise = [](Event<>& event, std::string_view status) {
    if (!event.HasSubscribers()) Log::Warning(status);
    event();
  };
  std::string status = TextIn(reply, "Status");
  if (status == "Success") {
    knownToken = token;
    for (auto& domain : state->domains) isAnother ? domain->ForgetChanges() : domain->LoginTaken();
    SaveData_needForSave = true;
    Ask("Content", {}, [this](const JsonObject& content) { ApplyContent(content); });
  } else if (status == "ForceUpdate") {
    raise(state->onForceUpdate, status);
  } else if (status == "Maintenance") {
    state->onMaintenance();
  } else if (BoolOf(Find(reply, "OpenElsewhere"))) {
    raise(state->onOpenElsewhere, "OpenElsewhere");
  } else if (status == "ServerError") {
    Refuse();
  } else if (status == "NotFoundAccount") {
    raise(state->onNotFoundAccount, status);
  } else if (status == "LimitedAccount") {
    raise(state->onLimitedAccount, status);
  }
}

}  // namespace server_client
