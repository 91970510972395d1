#include "server_client/core/QuarnServer.h"

#include <fmt/format.h>

#include "framework/data/QuarnConfig.h"
#include "framework/util/Numbers.h"
#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "platform/time/PersianCalendar.h"
#include "server_client/core/Client.h"
#include "server_client/core/Fields.h"

namespace server_client {
namespace {

constexpr const char* kTokenKey = "LOGIN_TOKEN_MAIN";
constexpr const char* kLanguageKey = "quarn_language";
constexpr std::array<std::string_view, 7> kLanguages = {"Farsi",   "English", "Arabic", "Russian",
                                                        "Deutsch", "French",  "Spanish"};

}  // namespace

namespace QuarnServer {

void Wakeup() { Client::Instance(); }

void Connect(const std::string& hostname, int port, const std::string& serviceName) {
  if (Client* client = Client::Instance()) client->Connect(hostname, port, serviceName);
}
void Connect(const std::string& addressOvveride) {
  if (std::optional<QuarnConfig> config = QuarnConfig::Load())
    Connect(addressOvveride, config->Port, config->ServiceName);
}
void Connect() {
  if (std::optional<QuarnConfig> config = QuarnConfig::Load()) Connect(config->ServerAddress);
}

namespace {
GameConnection* Connection() {
  Client* client = Client::Instance();
  return client ? client->gameConnection.get() : nullptr;
}

// Now, but not at the cost of a frame.
void SavePreferences() {
  if (Client* client = Client::Instance())
    client->writer.TaskQueue(Preferences::Save);
  else
    Preferences::Save();
}
}  // namespace

void Disconnect(bool forceClose) {
  if (GameConnection* connection = Connection()) connection->Disconnect(forceClose);
}
void Resume() {
  if (GameConnection* connection = Connection()) connection->Resume();
}
void SetHoldMode(bool Flag) {
  if (GameConnection* connection = Connection()) connection->SetHold(Flag);
}

bool IsConnected() {
  GameConnection* connection = Connection();
  return connection && connection->Status() == GameConnection::ConnectionStatus::Connected;
}
bool IsConnecting() {
  GameConnection* connection = Connection();
  return connection && connection->Status() == GameConnection::ConnectionStatus::Connecting;
}
bool IsLowConnection() {
  GameConnection* connection = Connection();
  return connection && connection->IsLowConnection();
}
bool IsOnline() { return state->isOnline; }

Event<>& OnConnectToServer() { return state->onConnectToServer; }
Event<>& OnLoginToServer() { return state->onLoginToServer; }
Event<DisconnectReason>& OnDisconnect() { return state->onDisconnect; }
Event<>& OnForceUpdate() { return state->onForceUpdate; }
Event<>& OnMaintenance() { return state->onMaintenance; }
Event<>& OnNotFoundAccount() { return state->onNotFoundAccount; }
Event<>& OnLimitedAccount() { return state->onLimitedAccount; }
Event<>& OnOpenElsewhere() { return state->onOpenElsewhere; }
void TakeAccountBack() { state->comesByItself = false; }
Event<>& OnChangeLanguage() { return state->onChangeLanguage; }
Event<const std::string&, const std::string&, const std::string&>& OnServerError() {
  return state->onServerError;
}
const JsonObject& LastLoginReply() { return state->lastLoginReply; }

bool HasLoginToken() { return !LoginToken().empty(); }
std::string LoginToken() { return Preferences::GetText(kTokenKey); }
void SetLoginToken(std::string_view token) {
  Preferences::SetText(kTokenKey, token);
  SavePreferences();
}

const std::string& AccountId() { return state->accountId; }
const std::string& UniqueId() { return state->uniqueId; }
const std::string& Nickname() { return state->nickname; }
void SetNickname(std::string nickname) {
  state->nickname = std::move(nickname);
  MarkForSave();
  if (IsOnline()) Request("Profile.ChangeNickname", {{"NewNickname", Nickname()}});
}

FlexData& Avatar() { return state->avatar; }
void SetAvatar(const FlexData& avatar) {
  state->avatar = avatar;
  MarkForSave();
  Request("Profile.ChangeAvatar", {{"NewAvatar", WriteJson(avatar.ToJObject())}});
}

int& RateScore() { return state->rateScore; }
void SetRateScore(int stars) {
  state->rateScore = stars;
  Request("SetRateScore", {{"stars", stars}});
}

FlexData ClientFlexData() { return state->Client().FlexData; }
FlexData ProfileFlexData() { return state->Profile().FlexData; }
void CheckSyncClientFlexData(Callback<> action) { state->Client().Update(std::move(action)); }
void CheckSyncProfileFlexData(Callback<> action) { state->Profile().Update(std::move(action)); }

DateTime ServerTime_utc() {
  if (!IsOnline()) return Clock::UtcNow();
  return state->serverTime + TimeSpan::FromSeconds(Clock::UnscaledTime() - state->serverTimeAt);
}

void SyncServerTime(Callback<> onSynced) {
  Request("ServerTime", {}, Bind(state, [onSynced](const ResponseClass& response) {
            if (!response.Success) return;
            state->HearTime(response.result);
            onSynced();
          }));
}

float LoginTimer() { return static_cast<float>(Clock::UnscaledTime() - state->loginAt); }
float ServerTimer() { return static_cast<float>(Clock::UnscaledTime() - state->serverTimeAt); }

double Version() { return state->version; }
double LastVersionAvailable() { return state->lastVersionAvailable; }
bool IsUpdateAvailable() { return state->isUpdateAvailable; }
float ServerVersion() { return state->serverVersion; }

Language& language() { return state->language; }
std::string_view LanguageName(Language language) { return kLanguages[static_cast<size_t>(language)]; }

void ChangeLanguage(Language lan) {
  state->language = lan;
  Preferences::SetText(kLanguageKey, LanguageName(lan));
  SavePreferences();
  Request("Profile.SetLanguage", {{"Language", LanguageName(lan)}});
  OnChangeLanguage()();
}

std::optional<LString> Translator::Get(std::string_view key) {
  if (!state->translatorConfig) return std::nullopt;
  const LString* text = state->translatorConfig->Get(key);
  return text ? *text : LString(std::string(key));
}

void Send(std::string message, bool compress, bool AddToFlush) {
  if (GameConnection* connection = Connection()) connection->Send(std::move(message), compress, AddToFlush);
}
void Send(const JsonObject& message, bool compress, bool AddToFlush) {
  Send(WriteJson(message), compress, AddToFlush);
}
void Send(Bytes bytes, bool compress, bool AddToFlush) {
  if (GameConnection* connection = Connection()) connection->Send(std::move(bytes), compress, AddToFlush);
}
void Flush() {
  if (GameConnection* connection = Connection()) connection->Flush();
}

void DevTools(std::string_view ToolsName, std::string_view Value) {
  Request("DevTools", {{"ToolName", ToolsName}, {"Value", Value}});
}

void MarkForSave() {
  if (Client* client = Client::Instance()) client->SaveData_needForSave = true;
}

}  // namespace QuarnServer

// --- The object

Global<ClientState> state;

ClientState::ClientState() {
  domains[0] = std::make_unique<QuarnServer::DomainFlexData>("Client", JsonObject());
  domains[1] = std::make_unique<QuarnServer::DomainFlexData>("Profile", JsonObject());
}

// A broken link may bring it a minute late: that must not turn the clock back.
void ClientState::HearTime(const JsonObject& message) {
  serverTime = std::max(NeedDate(message, "ServerTime_utc"), QuarnServer::ServerTime_utc());
  serverTimeAt = Clock::UnscaledTime();
}

Client* Client::Instance() {
  if (Client* client = state->instance) return client;
  if (Frame::IsQuitting()) return nullptr;
  Node& node = Scenes::Kept().AddChild("QUARN");
  Client& client = node.Add<Client>();
  state->instance = client;
  node.SetActive(true);
  return &client;
}

void Client::OnCreate() {
  if (state->instance != this) return;  // one too many; it goes when it starts

  state->translatorConfig = TranslatorConfig::Load();
  Util::SetDeviceIdSource([] { return Device::I().info().uniqueId; });
  identity = Util::CalculateMD5Hash("QUARN" + Util::GetQuarnId());
  state->version = state->lastVersionAvailable = ParseDouble(Device::I().info().appVersion).value_or(0);
  state->currentSession = {};
  state->currentSession.IdHash = -1;
  std::string name = Preferences::GetText(kLanguageKey, "Farsi");
  if (auto language = MemberNamed<Language>(name, kLanguages))
    state->language = *language;
  else
    Log::Error(fmt::format("\"{}\" is no language.", name));
  LString::CurrentLanguage = [] { return QuarnServer::language(); };
  LString::Nickname = [] { return QuarnServer::Nickname(); };

  RegisterCore();
  RegisterServices(registrations);
  Frame::AtQuit([] {
    if (Client* client = state->instance) client->Quit();
  });
  knownToken = QuarnServer::LoginToken();
  for (auto load : {&Client::LoadInitData, &Client::LoadSaveData}) {
    try {
      (this->*load)();
    } catch (const std::exception& error) {
      Log::Error(fmt::format("Some of the saved data is lost: {}", error.what()));
    }
  }
}

void Client::OnStart() {
  if (Instance() != this) node.Destroy();
}

void Client::OnLateFrame() {
  if (state->instance != this) return;
  state->requests.Wait(Clock::UnscaledDeltaTime());
  state->procedures.Wait(Clock::UnscaledDeltaTime());
  if (flushTimer > 1 / 30.0f) {
    for (auto& domain : state->domains)
      if (domain->HasChanges()) domain->Update();
    QuarnServer::Flush();
    flushTimer = 0;
  }
  flushTimer += Clock::UnscaledDeltaTime();

  if (CheckSaveTimer > 1) {
    if (SaveData_needForSave) WriteSaveData(MakeSaveData());
    FollowDays();
    CheckSaveTimer = 0;
  }
  CheckSaveTimer += Clock::UnscaledDeltaTime();
}

// A server that has more to do at midnight says so itself when it is done ("ServerTime").
void Client::FollowDays() {
  if (!state->isOnline) return;
  int64_t next = NextMidnight(QuarnServer::ServerTime_utc()).ticks, before = std::exchange(midnight, next);
  if (before && before != next) Tell(News::Time);  // the first came with the login
}

void Client::OnPause(bool paused) {
  if (gameConnection) gameConnection->SetBackgroundMode(paused);
}

// After every other object has had its last word, so that what these changed is in the last save.
void Client::Quit() {
  WriteSaveData(MakeSaveData());
  writer.Dispose();
  if (gameConnection) gameConnection->Disconnect(true);
  gameConnection = nullptr;
  state->instance = nullptr;
  state->nickname.clear();
  state->isOnline = false;
  state->hasGameSession = false;
}

}  // namespace server_client
