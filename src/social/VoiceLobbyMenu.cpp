#include "social/VoiceLobbyMenu.h"

#include "economy/ZiviveRaruUI.h"
#include "framework/util/Numbers.h"
#include "platform/device/Device.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "social/QuickChatManager.h"
#include "social/SocialFooterUI.h"
#include "social/VoiceChatManager.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"

namespace social {

using enum VoiceConnectionState;

namespace {

VoiceChatManager* Voice() { return VoiceChatManager::Instance; }
bool IsInRoom() { return Voice() && Voice()->IsConnected(); }

void Call(const char* procedure, const Callback<const RPCCallBack&>& done, const Arguments& arguments = {}) {
  QuarnServer::EntityManager::Call(VoiceChatManager::kEntity, procedure, done, arguments, kShortPatience);
}

const char* MissingIn(const Json& room) {
  for (const char* key : {"RoomId", "CreatorName", "CurrentPlayers", "MaxPlayers"})
    if (!Find(room, key)) return key;
  return nullptr;
}

}  // namespace

void VoiceRoomItem::Setup(const Room& room, bool isInSomeRoom, bool isOwn) {
  txtCreatorName->SetText(room.creator);
  txtOnlineCount->SetText(std::to_string(room.players));
  imgAvatar->SetPicture(AvatarOf(LooksOf(room.avatar)));
  ownRoomMark->SetActive(isOwn);
  btnJoin->node.SetActive(!isOwn);
  btnJoin->SetInteractable(!isInSomeRoom);
}

void VoiceLobbyMenu::OnCreate() {
  Listen(btnCreateVoiceChat->onTap, [this] { OnCreateClicked(); });
  Listen(btnNukeRooms->onTap, [this] { NukeRooms(); });
  for (auto& way : {btnActiveLeave, btnCancelConnecting})
    Listen(way->onTap, [] {
      if (Voice()) Voice()->Disconnect();
    });
  Listen(btnToggleMic->onTap, [] {
    if (Voice()) Voice()->ToggleMicrophone(!Voice()->IsMuted());
  });
  if (!Voice()) return;
  Listen(Voice()->OnStateChanged, [this](auto) { StateChanged(); });
  Listen(Voice()->OnSystemLog, [this](const std::string& line) { Note(line); });
  Listen(Voice()->OnMicrophoneMuted, [this](bool) { ShowMicrophone(); });
}

void VoiceLobbyMenu::OnStart() {
  SetRoomCount(0);
  // A match's talk that wasn't ended at the table.
  if (Voice() && Voice()->LastRoomName().starts_with("voice_match_")) Voice()->ForceHardReset();
  Run(FollowRooms());
}

bool VoiceLobbyMenu::IsSeen() const { return voicePanel->IsVisible() && SocialFooterUI::IsInFront(); }

void VoiceLobbyMenu::OnFrame() {
  if (Voice() && !IsSeen()) Voice()->LeaveUnseen();
}

void VoiceLobbyMenu::OnDestroy() {
  if (Voice()) Voice()->LeaveUnseen();
}

void VoiceLobbyMenu::OpenMenu() {
  voicePanel->SetActive(true);
  StateChanged();
}

void VoiceLobbyMenu::CloseMenu() { voicePanel->SetActive(false); }

void VoiceLobbyMenu::Note(const std::string& line) {
  constexpr size_t kKept = 10;
  std::string text = txtDebugLog->Text();
  while (static_cast<size_t>(std::ranges::count(text, '\n')) >= kKept) text.erase(0, text.find('\n') + 1);
  txtDebugLog->SetText(text + (text.empty() ? "> " : "\n> ") + line);
}

// Details go into the log; the player reads one sentence.
void VoiceLobbyMenu::Refused(const std::string& what, const std::string& error) {
  Note(what + error);
  bool isForPlayers = error.find("دارید") != error.npos || error.find("محدودیت") != error.npos;
  if (isForPlayers) Note("Server rejected the request: " + error);
  ShowToast(*notice, isForPlayers ? error : "انجام نشد. کمی بعد دوباره تلاش کنید.");
}

void VoiceLobbyMenu::StateChanged() {
  VoiceConnectionState state = Voice() ? Voice()->CurrentState() : Disconnected;
  bool isConnecting = state == ConnectingToQuarn || state == ConnectingToLiveKit;
  if (isConnecting && !connectingPanel->IsActive()) txtConnectingStatus->SetText("در حال اتصال…");
  connectingPanel->SetActive(isConnecting);
  activeRoomPanel->SetActive(state == Connected);
  ShowMicrophone();
  FetchRooms();
}

void VoiceLobbyMenu::ShowMicrophone() {
  imgMicIcon->SetPicture(Picture::Load(VoiceChatManager::MicrophoneSign()));
}

// --- The rooms that there are

// The badge on the button that opens this page needs them too. In a room, only its own people are counted.
Routine VoiceLobbyMenu::FollowRooms() {
  while (true) {
    co_await RealSeconds(IsInRoom() ? 2 : 3);
    if (QuarnServer::IsOnline() && SocialFooterUI::IsInFront()) IsInRoom() ? CountPlayers() : FetchRooms();
  }
}

void VoiceLobbyMenu::CountPlayers() {
  std::string room = Voice()->CurrentRoomName();
  Call("GetRoomPlayerCount",
       Bind(this,
            [this](const RPCCallBack& reply) {
              auto count = framework::ParseInt(reply.Value);
              if (!reply.Success || !count || txtActivePlayerCount->Text() == std::to_string(*count)) return;
              txtActivePlayerCount->SetText(std::to_string(*count));
              FetchRooms();  // a room that its creator has left bears another name
            }),
       {room});
}

void VoiceLobbyMenu::FetchRooms() {
  Call("GetActiveRooms", Bind(this, [this](const RPCCallBack& reply) {
         if (!reply.Success) return Note("Fetch Error: " + reply.Error);
         auto rooms = ParseJson(reply.Value);
         if (!rooms || !rooms->is_array()) return Note("List Parse Error: no list");
         ShowRooms(rooms->get_array());
       }));
}

// Keeps the rows of rooms that are still there, so that a tap that has begun on one isn't lost.
void VoiceLobbyMenu::ShowRooms(const JsonArray& rooms) {
  SetRoomCount(rooms.size());
  emptyRooms->node.SetActive(rooms.empty());
  std::map<std::string, Ref<VoiceRoomItem>> old;
  std::swap(old, items);
  for (const Json& json : rooms) {
    if (const char* missing = MissingIn(json)) {
      Note(std::string("List Parse Error: ") + missing + " is missing");
      break;
    }
    VoiceRoomItem::Room room{TextOf(Find(json, "RoomId")), TextOf(Find(json, "CreatorName")),
                             TextOf(Find(json, "CreatorAvatarKey")), Int32Of(Find(json, "CurrentPlayers"))};
    bool isOwn = IsInRoom() && Voice()->CurrentRoomName() == room.id;
    auto known = old.extract(room.id);
    VoiceRoomItem& item = known ? *known.mapped() : row(*contentContainer);
    item.Setup(room, IsInRoom(), isOwn);
    if (!known) {
      item.btnJoin->SetTap(Bind(this, [this, id = room.id] {
        AskForMicrophone(
            Bind(this, [this, id] { Join(id, "در حال اتصال به گفت‌وگو…"); }));
      }));
      item.node.SetActive(true);
    }
    items[room.id] = item;
    if (isOwn) txtActivePlayerCount->SetText(std::to_string(room.players));
  }
  for (auto& [id, item] : old) item->node.Destroy();
}

void VoiceLobbyMenu::SetRoomCount(size_t count) {
  ShowCount(*activeVoiceChatCountText, static_cast<int>(count));
}

// --- Joining and making one

void VoiceLobbyMenu::AskForMicrophone(Callback<> granted) {
  Permissions& permissions = *Device::I().permissions;
  if (permissions.IsGranted(Permission::Microphone)) return granted();
  Note("Requesting Mic Permission...");
  permissions.Ask(Permission::Microphone, Bind(this, [this, granted](PermissionAnswer answer) {
                    if (answer == PermissionAnswer::Granted)
                      return Note("Mic Permission Granted!"), granted();
                    bool isFinal = answer != PermissionAnswer::Denied;
                    Note(isFinal ? "Mic Permission Permanently Denied! Please enable it from settings."
                                 : "Mic Permission Denied!");
                    ShowToast(*notice, isFinal ? "اجازهٔ میکروفون را در تنظیمات گوشی روشن کنید."
                                               : "برای حرف زدن باید اجازهٔ میکروفون را بدهید.");
                  }));
}

void VoiceLobbyMenu::Join(const std::string& roomId, const char* status) {
  if (!Voice()) return;
  Voice()->Disconnect();  // one room at a time
  txtConnectingStatus->SetText(status);
  connectingPanel->SetActive(true);
  Voice()->ConnectToRoom(roomId);
}

void VoiceLobbyMenu::OnCreateClicked() {
  bool isFree = QuarnServer::ClientFlexData()["Events"]["FreeVoiceChat"].asInt() == 1;
  if (isFree || QuickChatManager::IsUserPremium())
    return AskForMicrophone(Bind(this, [this] { CreateRoom(); }));
  Note("Premium Required to Create Voice Chat!");
  if (auto& pass = economy::ZiviveRaruUI::Instance) pass->OpenZiviveRaruMenu();
}

void VoiceLobbyMenu::CreateRoom() {
  if (!Voice()) return;
  btnCreateVoiceChat->SetInteractable(false);
  Note("Creating Room on Quarn Server...");
  Call("CreateVoiceRoom", Bind(this, [this, before = Voice()->CurrentRoomName()](const RPCCallBack& reply) {
         btnCreateVoiceChat->SetInteractable(true);
         if (!reply.Success) return Refused("Create Room Failed: ", reply.Error);
         if (!IsSeen() || Voice()->CurrentRoomName() != before) return;  // the player has gone elsewhere
         Note("Voice room created. Connecting...");
         Join(reply.Value, "در حال ایجاد و اتصال به گفت‌وگو…");
       }));
}

void VoiceLobbyMenu::NukeRooms() {
  btnNukeRooms->SetInteractable(false);
  Note("Sending Nuke request to server...");
  Call("NukeAllRooms", Bind(this, [this](const RPCCallBack& reply) {
         btnNukeRooms->SetInteractable(true);
         if (!reply.Success) return Note("Nuke Failed: " + reply.Error);
         Note("All ghost rooms successfully destroyed!");
         FetchRooms();
       }));
}

}  // namespace social
