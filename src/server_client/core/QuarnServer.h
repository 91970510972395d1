// The one client of the game server, as every screen sees it.
//
// QuarnServer is a namespace: each service adds its part in its own header, under its own name
// (QuarnServer::Clan, QuarnServer::Friends::Search, QuarnServer::AccountInfo). Behind it stands one object
// that lives as long as the app; Wakeup or the first use makes it. While the app quits, none is made any
// more, and calls do nothing. Main thread only.
//
//   Listen(QuarnServer::OnLoginToServer(),
//          [this] { ShowCoins(QuarnServer::ClientFlexData()["Resource"]["Coin"]); });
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "framework/data/FlexData.h"
#include "framework/data/LString.h"
#include "framework/net/DisconnectReason.h"
#include "framework/util/Bytes.h"
#include "platform/objects/Event.h"
#include "server_client/core/Entity.h"

namespace server_client::QuarnServer {

constexpr std::string_view SdkVersion = "1.51";
constexpr int SdkNumber = 12;

enum class StoreType : int32_t { AppStore, GooglePlay, Cafebazaar, Myket };
constexpr std::array<std::string_view, 4> StoreTypeNames = {"AppStore", "GooglePlay", "Cafebazaar", "Myket"};
constexpr StoreType Store = StoreType::Cafebazaar;  // the one that this build is sold in

void Wakeup();

// --- The way to the server. Once the link is up, the client registers or logs in and
// loads its content by itself.
void Connect();  // where the configuration says; without one it does nothing
void Connect(const std::string& addressOvveride);
void Connect(const std::string& hostname, int port, const std::string& serviceName);
void Disconnect(bool forceClose);
void Resume();
void SetHoldMode(bool Flag);  // the server keeps the session while the app is away

bool IsConnected();
bool IsConnecting();
bool IsLowConnection();
bool IsOnline();  // logged in, and the content is here

Event<>& OnConnectToServer();  // the link is up; the login follows
Event<>& OnLoginToServer();    // online. Data trees, entities and lists are new: read them anew
Event<DisconnectReason>& OnDisconnect();
// The other ends of a login. The link stays up.
Event<>& OnForceUpdate();
Event<>& OnMaintenance();
Event<>& OnNotFoundAccount();
Event<>& OnLimitedAccount();
Event<>& OnOpenElsewhere();          // another device has the account: this one doesn't take it by itself
void TakeAccountBack();              // but with the next login, since the player wishes it
const JsonObject& LastLoginReply();  // for what these say in detail
Event<const std::string&, const std::string&, const std::string&>&
OnServerError();  // error, message, stack trace

// Whoever holds the token is this player: it is never logged.
bool HasLoginToken();
std::string LoginToken();
void SetLoginToken(std::string_view token);

// --- The player
const std::string& AccountId();
const std::string& UniqueId();  // the short public one
const std::string& Nickname();
void SetNickname(std::string nickname);
// These two can also be written in place, which the server isn't told.
framework::FlexData& Avatar();
void SetAvatar(const framework::FlexData& avatar);
int& RateScore();  // in stars; -1 for none yet
void SetRateScore(int stars);

// --- The data that app and server share. Each login brings new trees: don't keep them, and listen again.
framework::FlexData ClientFlexData();
framework::FlexData ProfileFlexData();
// Sends what has changed. `action` runs when the server has answered, and has sent what it changed itself, or
// when no answer has come for some seconds; offline it never runs.
void CheckSyncClientFlexData(Callback<> action = {});
void CheckSyncProfileFlexData(Callback<> action = {});

// --- Time and versions
DateTime ServerTime_utc();  // this device's clock while offline
void SyncServerTime(Callback<> onSynced = {});
// Seconds since the server last answered a login, and since it last told its time.
float LoginTimer();
float ServerTimer();
double Version();  // of this app
double LastVersionAvailable();
bool IsUpdateAvailable();
float ServerVersion();

// --- Language
using framework::Language;
// Written in place, it holds for the texts that are read from then on, and is neither stored nor sent.
Language& language();
std::string_view LanguageName(Language language);  // "Farsi"
void ChangeLanguage(Language lan);
Event<>& OnChangeLanguage();
namespace Translator {
// A copy of the packaged text of that key, or the key itself; none without a table.
std::optional<LString> Get(std::string_view key);
}  // namespace Translator

// --- Messages, for the services
struct ResponseClass {
  bool Success = false;  // false: there is no result, or the server failed
  std::string Error;
  JsonObject result;
  TimeSpan delay;  // since the request
};
// Tells `onResponse` and `late` in the way of Entity::RPC.
void Request(std::string_view Name, JsonObject input = {}, Callback<const ResponseClass&> onResponse = {},
             float patience = kLongPatience, Callback<const ResponseClass&> late = {});
// One way. `AddToFlush` lets it wait for the next batch, at most 1/30 s.
void Send(std::string message, bool compress, bool AddToFlush);
void Send(const JsonObject& message, bool compress, bool AddToFlush);
void Send(Bytes bytes, bool compress, bool AddToFlush);
void Flush();

void DevTools(std::string_view ToolsName, std::string_view Value);

// The save must be written soon, since something in it has changed.
void MarkForSave();

// Applies a content reply, as a login does it. False where it lacks something: the client isn't online then.
// For programs that show screens without a server.
bool ApplyContent(const JsonObject& content);

}  // namespace server_client::QuarnServer
