#include "server_client/services/ChatRoom.h"

#include "server_client/services/Answer.h"
#include "server_client/services/People.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer {
namespace {

constexpr size_t kMaxMessages = 100;

Global<std::vector<ChatRoomRef>> chatRooms;  // that hear the server's news

void Forget(const std::string& id) {
  std::erase_if(*chatRooms, [&](const ChatRoomRef& room) { return room->Id == id; });
}

// None for a success.
std::optional<std::string> ErrorIn(const ResponseClass& response) {
  if (!response.Success) return response.Error;
  if (NeedInt(response.result, "Status") == 0) return std::nullopt;
  return TextIn(response.result, "Error");
}

Callback<const ResponseClass&> Succeeded(Callback<const FuncResult<bool>&> OnResult) {
  return Bind(waiting, [OnResult](const ResponseClass& response) {
    std::optional<std::string> error = ErrorIn(response);
    Hand(OnResult, error ? FuncResult<bool>::Error(*error) : FuncResult<bool>::Successful(true));
  });
}

}  // namespace

bool ChatRoom::User::IsOwner() const { return !AccountId.empty() && AccountId == QuarnServer::AccountId(); }

float ChatRoom::User::GetResource(std::string_view Name, float Alter) const {
  return static_cast<float>(NumberOf(Find(Resource, Name), Alter));
}

ChatRoom::User ChatRoom::User::Parse(const JsonObject& jObject) {
  return {TextIn(jObject, "accountId"), TextIn(jObject, "avatar"), TextIn(jObject, "nickname"),
          ObjectOrEmpty(jObject, "resources")};
}

void ChatRoom::Message::Report(std::string_view Reason, Callback<bool> OnSubmit) const {
  if (!Room) return;
  Request("Report.ChatRoom.Message", {{"RoomId", Room->Id}, {"Id", Id}, {"Reason", Reason}},
          AnyAnswer(OnSubmit));
}

namespace {
ChatRoom::User ParseAuthor(const JsonObject& jObject) {
  const JsonObject& json = NeedObject(jObject, "user");
  ChatRoom::User user = ChatRoom::User::Parse(json);
  user.AccountId = TextIn(json, "id");
  People::Heard(user.AccountId, Person(user.Nickname, user.Avatar));
  return user;
}
}  // namespace

ChatRoom::Message ChatRoom::Message::Parse(const JsonObject& jObject) {
  Message message;
  message.Id = TextIn(jObject, "id");
  message.Type = TextIn(jObject, "type");
  message.Body = TextIn(jObject, "body");
  message.TimeSpan = NeedSpan(jObject, "timeSpan");
  if (Find(jObject, "user")) {
    message.User = ParseAuthor(jObject);
  } else {
    message.User.AccountId = TextIn(jObject, "accountId");
    message.User.Nickname = TextIn(jObject, "nickname");
  }
  return message;
}

ChatRoomRef ChatRoom::Parse(const JsonObject& jObject) {
  auto room = std::make_shared<ChatRoom>();
  room->Id = TextIn(jObject, "Id");
  room->TimeSpan = NeedSpan(jObject, "TimeSpan");
  room->messages = ParseReadable<Message>(NeedArray(jObject, "Messages"));
  return room;
}

const std::vector<ChatRoomRef>& ChatRoom::ChatRooms() { return *chatRooms; }

void ChatRoom::Join(std::string_view roomId, Callback<const FuncResult<ChatRoomRef>&> OnResult) {
  Request("ChatRoom.Join", {{"RoomId", roomId}}, Bind(waiting, [OnResult](const ResponseClass& response) {
            if (!OnResult) return;
            if (std::optional<std::string> error = ErrorIn(response))
              return OnResult(FuncResult<ChatRoomRef>::Error(*error));
            ChatRoomRef room = Parse(NeedObject(response.result, "Item"));
            Forget(room->Id);
            chatRooms->push_back(room);
            Hand(OnResult, FuncResult<ChatRoomRef>::Successful(room));
          }));
}

void ChatRoom::Leave(Callback<const FuncResult<bool>&> OnResult) {
  Request("ChatRoom.Leave", {{"RoomId", Id}},
          Bind(waiting, [id = Id, OnResult](const ResponseClass& response) {
            if (!ErrorIn(response)) Forget(id);
            Succeeded(OnResult)(response);
          }));
}

void ChatRoom::SendMessage(std::string_view type, std::string_view body,
                           Callback<const FuncResult<bool>&> OnResult) {
  Request("ChatRoom.SendMessage", {{"RoomId", Id}, {"Type", type}, {"Body", body}}, Succeeded(OnResult));
}
void ChatRoom::SendMessage(std::string_view body, Callback<const FuncResult<bool>&> OnResult) {
  SendMessage("", body, std::move(OnResult));
}
void ChatRoom::SendIsTyping(Callback<const FuncResult<bool>&> OnResult) {
  Request("ChatRoom.SendIsTyping", {{"RoomId", Id}}, Succeeded(OnResult));
}

void ChatRoom::InternalPacket(std::string_view type, const JsonObject& data) {
  if (type == "sendMessage") {
    Message message = Message::Parse(NeedObject(data, "message"));
    messages.push_back(message);
    if (messages.size() > kMaxMessages) messages.erase(messages.begin());
    OnNewMessage(*this, message);
  } else if (type == "isTyping") {
    User user = User::Parse(data);
    OnIsTyping(*this, user.AccountId, user.Nickname);
  } else if (type == "changeUser") {  // who has written here has another name or face
    ParseAuthor(data);
  } else if (type == "changeOnlineUsers") {
    Onlines = NeedInt(data, "value");
    OnChangeOnlines(*this);
  }
}

}  // namespace QuarnServer

void AddChatRooms(Registry& registry) {
  using namespace QuarnServer;
  registry.OnContent(ContentStep::ChatRooms, [](const JsonObject&) { chatRooms->clear(); });
  registry.OnPush("chatRoom.internal", [](const JsonObject& message) {
    std::string id = TextIn(message, "roomId");
    for (ChatRoomRef room : *chatRooms)  // held: whoever hears the news may leave it
      if (room->Id == id)
        return room->InternalPacket(TextIn(message, "dataType"), NeedObject(message, "data"));
  });
}

}  // namespace server_client
