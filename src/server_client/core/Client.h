// Behind QuarnServer: the object and the state that the core's sources share. Others include QuarnServer.h.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>

#include "framework/data/LString.h"
#include "framework/net/GameConnection.h"
#include "framework/threads/Threads.h"
#include "platform/device/Device.h"
#include "platform/objects/Component.h"
#include "platform/objects/Global.h"
#include "server_client/core/Calls.h"
#include "server_client/core/DomainFlexData.h"
#include "server_client/core/MatchBinding.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/core/Registry.h"

namespace server_client {

class Client;

// What stays when the object goes.
struct ClientState {
  Ref<Client> instance;
  Event<> onConnectToServer, onLoginToServer, onForceUpdate, onMaintenance, onNotFoundAccount,
      onLimitedAccount, onOpenElsewhere, onChangeLanguage;
  Event<DisconnectReason> onDisconnect;
  Event<const std::string&, const std::string&, const std::string&> onServerError;

  std::string accountId, uniqueId, nickname;
  FlexData avatar;
  int rateScore = 0;
  bool isOnline = false;
  bool comesByItself = false;  // has been online, and nobody asked for the next login
  JsonObject lastLoginReply;

  double version = 0, lastVersionAvailable = 0;
  bool isUpdateAvailable = false;
  float serverVersion = 0;
  framework::Language language = framework::Language::Farsi;
  std::optional<TranslatorConfig> translatorConfig;

  DateTime serverTime;      // when it was set
  double serverTimeAt = 0;  // and the unscaled clock then
  double loginAt = 0;       // the same clock at the last answer to a login
  // The server tells it once more.
  void HearTime(const JsonObject& message);

  std::vector<EntityRef> entityes;
  Calls<RPCCallBack> procedures;
  Calls<QuarnServer::ResponseClass> requests;

  QuarnServer::Match::Record currentSession;
  bool hasGameSession = false;
  IGameSession* gameSession = nullptr;  // bound, and alive while its lifeline is
  Lifeline gameSessionLife;
  bool boundMatchIsGone = false;

  std::array<std::unique_ptr<QuarnServer::DomainFlexData>, 2> domains;

  ClientState();
  QuarnServer::DomainFlexData& Client() { return *domains[0]; }
  QuarnServer::DomainFlexData& Profile() { return *domains[1]; }
};
extern Global<ClientState> state;

JsonObject DescribeDevice(const DeviceInfo& device);

// The one object of its kind. Another one that is placed in a scene goes away by itself.
class Client final : public Component {
 public:
  // Made on first use; none once the app quits.
  static Client* Instance();

  // --- The link (Login.cpp)
  void Connect(const std::string& hostname, int port, const std::string& serviceName);
  void GoOffline();
  std::unique_ptr<GameConnection> gameConnection;

  // --- The login (Login.cpp, Content.cpp)
  void OnConnected();
  void OnDisconnected(DisconnectReason reason);
  void SendRegister();
  void Refuse();  // the server is there, and lets nobody in
  void SendLogin();
  void OnLoginReply(const JsonObject& reply, const std::string& token, bool isAnother);
  void ApplyContent(const JsonObject& content);

  // --- Messages (Dispatch.cpp; Entities.cpp, MatchBinding.cpp)
  void OnRecievedString(const std::string& message);
  void OnRecievedBytes(const Bytes& bytes);

  // --- What is kept on disk (SaveData.cpp)
  void LoadInitData();
  void LoadSaveData();
  JsonObject MakeSaveData();
  void WriteSaveData(JsonObject save);  // by the writer, which keeps the order
  void WriteInitData(JsonArray entities);
  bool SaveData_needForSave = false;
  SingleThreadPool writer;

  // --- What the services added
  struct Registrations final : Registry {
    void OnPush(std::string type, Reader handler) override { pushes[std::move(type)] = std::move(handler); }
    void OnContent(ContentStep step, Reader reader) override {
      content[static_cast<size_t>(step)].push_back(std::move(reader));
    }
    void OnConnect(std::function<void()> action) override { connect.push_back(std::move(action)); }
    void OnOtherAccount(std::function<void()> action) override { otherAccount.push_back(std::move(action)); }
    void OnLoginReply(Reader reader) override { loginReply.push_back(std::move(reader)); }
    void Save(std::string key, std::function<Json()> write, std::function<void(const Json&)> read) override {
      saved.push_back({std::move(key), std::move(write), std::move(read)});
    }

    struct Saved {
      std::string key;
      std::function<Json()> write;
      std::function<void(const Json&)> read;
    };
    std::map<std::string, Reader, std::less<>> pushes;
    std::array<std::vector<Reader>, static_cast<size_t>(ContentStep::End)> content;
    std::vector<std::function<void()>> connect, otherAccount;
    std::vector<Reader> loginReply;
    std::vector<Saved> saved;
  };
  Registrations registrations;

 private:
  void OnCreate() override;
  void OnStart() override;
  void OnLateFrame() override;
  void OnPause(bool paused) override;
  void Quit();

  // A step of the login. It doesn't wait for the next batch, and whoever waits for the login has a patience
  // of their own.
  void Ask(std::string_view name, JsonObject input, std::function<void(const JsonObject& reply)> then);
  void OnResponse(JsonObject& message);
  void RegisterCore();
  void AnswerServer(const JsonObject& message);
  static void OnEntityCallResult(ByteReader& reader);
  static void OnEntityUpdate(const JsonObject& message);
  static void OnGameSessionPacket(ByteReader& reader);

  static void SendAdvertisingId();
  static void ReadGameSession(const JsonObject& content);
  static void ReadDataTrees(const JsonObject& content, bool sameAccount);

  void FollowDays();

  float flushTimer = 0, CheckSaveTimer = 0;
  int64_t midnight = 0;         // the next one, in ticks
  std::string knownToken;       // of the player whose trees these are
  std::string identity;         // of this device, in the save
  FlexData FDQuarnIdsVersions;  // the app's version on each device that used this save
  int SaveNumberId = 0;         // the server's
};

}  // namespace server_client
