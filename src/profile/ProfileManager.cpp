#include "profile/ProfileManager.h"

#include "economy/CurrencyManager.h"
#include "economy/ProgressManager.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "profile/CallResult.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/People.h"

namespace profile::ProfileManager {
namespace {

struct State {
  Event<const std::string&> nicknameChanged, avatarChanged;
  bool followsProgress = false;
};
Global<State> state;

FlexData Selected() { return QuarnServer::ClientFlexData()["Avatar"]["SelectedAvatar"]; }

std::string Lower(std::string text) {
  for (char& letter : text)
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  return text;
}

// Updates the player's own entry in People, from which pages take names and portraits.
void ShowMyself() {
  QuarnServer::Person me(Nickname(), CurrentAvatarKey());
  me.XP = economy::ProgressManager::XP();
  me.IsPremium = QuarnServer::ProfileFlexData()["ZiviveRaru"]["IsPremium"].asInt() == 1;
  QuarnServer::People::Heard(QuarnServer::AccountId(), me);
}

void FollowProgress() {
  if (std::exchange(state->followsProgress, true)) return;
  for (auto* event : {&economy::ProgressManager::OnXpChanged(), &economy::ProgressManager::OnTrophyChanged()})
    event->Add(Bind(state, [](int32_t) { SyncPublicProfile(); }));
  OnNews().Add(Bind(state, [](News news) {
    if (Touch(news, News::Own)) ShowMyself();
  }));
}

}  // namespace

const std::string& Nickname() { return QuarnServer::Nickname(); }

std::string CurrentAvatarKey() {
  std::string key = Selected().asStringDef("");
  return key.empty() ? "Avatar01" : key;
}

Event<const std::string&>& OnNicknameChanged() { return state->nicknameChanged; }
Event<const std::string&>& OnAvatarChanged() { return state->avatarChanged; }

void Initialize(const std::string& defaultNickname, const std::string& defaultAvatarKey) {
  QuarnServer::CheckSyncClientFlexData(Bind(state, [=] {
    if (Selected().asStringDef("").empty()) Selected().SetString(defaultAvatarKey);
    if (Nickname().empty()) QuarnServer::SetNickname(defaultNickname);
    state->nicknameChanged(Nickname());
    state->avatarChanged(CurrentAvatarKey());
    SyncPublicProfile();
    FollowProgress();
  }));
}

bool IsName(std::string_view text) {
  constexpr size_t kShortest = 2, kLongest = 20;
  size_t length = Utf16Length(Trim(text));
  return length >= kShortest && length <= kLongest;
}

void SetNickname(std::string_view newName) {
  std::string name(Trim(newName));
  if (!IsName(name)) return;
  QuarnServer::SetNickname(name);
  // Until the server's word comes: it takes no second one, and the app would show it until the next start.
  QuarnServer::ClientFlexData()["Meta"]["HasChangedName"].SetBool(true);
  ShowMyself();
  state->nicknameChanged(name);
}

void BuyNickname(const std::string& newName, Callback<bool> done) {
  auto paid = [newName](const RPCCallBack& result) {
    if (!WasDone(result)) return false;
    SetNickname(newName);
    economy::CurrencyManager::Refresh();
    return true;
  };
  QuarnServer::EntityManager::Call(
      "Manager>Economy", "ChangeName",
      Bind(state, [paid, done](const RPCCallBack& result) { done(paid(result)); }), {}, kLongPatience,
      Bind(state, [paid](const RPCCallBack& result) { paid(result); }));
}

bool IsNewNameFree() { return !QuarnServer::ClientFlexData()["Meta"]["HasChangedName"].asBoolDef(false); }

bool HasAvatar(std::string_view avatarKey) {
  if (avatarKey == "Avatar01" || avatarKey == "avatar_01") return true;
  if (avatarKey.empty()) return false;
  std::string owned = "," + Lower(QuarnServer::ClientFlexData()["Inventory"]["Owned"].asStringDef("")) + ",";
  return owned.find("," + Lower(std::string(avatarKey)) + ",") != std::string::npos ||
         QuarnServer::ClientFlexData()["Avatar"][avatarKey].asBoolDef(false);
}

void UnlockAvatar(std::string_view avatarKey) {
  QuarnServer::ClientFlexData()["Avatar"][avatarKey].SetBool(true);
  QuarnServer::CheckSyncClientFlexData();
}

void SetAvatar(const std::string& avatarKey) {
  if (!HasAvatar(avatarKey)) return;
  Selected().SetString(avatarKey);
  SyncPublicProfile();
  state->avatarChanged(avatarKey);
  QuarnServer::CheckSyncClientFlexData();
}

void SyncPublicProfile() {
  ShowMyself();
  FlexData stats = QuarnServer::ProfileFlexData()["Stats"];
  QuarnServer::SetAvatar(
      FlexData::Parse(JsonObject{{"Appearance", JsonObject{{"Selected", CurrentAvatarKey()}}},
                                 {"Stats", JsonObject{{"Trophy", economy::ProgressManager::Trophy()},
                                                      {"XP", economy::ProgressManager::XP()},
                                                      {"TotalGames", stats["TotalGames"].asIntDef(0)},
                                                      {"TotalWins", stats["TotalWins"].asIntDef(0)}}}}));
}

void FetchUserProfileNetwork(const std::string& targetAccountId, Callback<const FlexData*> onComplete) {
  auto answered = [targetAccountId, onComplete](const RPCCallBack& result) {
    if (!result.Success || result.Value.empty()) {
      Log::Error("[ProfileManager] RPC Failed or empty. Error: " + result.Error);
      return onComplete(nullptr);
    }
    FlexData reply = FlexData::Parse(result.Value);
    if (!reply["success"].asBoolDef(false)) return onComplete(nullptr);
    FlexData user = reply["user"], profile = user["profile"];
    QuarnServer::Person player(user["nickname"].asString(), profile["Appearance"]["Selected"].asString());
    player.XP = profile["Progress"]["XP"].asInt();
    player.IsPremium = profile["ZiviveRaru"]["IsPremium"].asInt() == 1;
    QuarnServer::People::Heard(targetAccountId, player);
    onComplete(&reply);
  };
  QuarnServer::EntityManager::Call("Manager>Profile", "Get", Bind(state, answered), {targetAccountId},
                                   kShortPatience);
}

}  // namespace profile::ProfileManager
