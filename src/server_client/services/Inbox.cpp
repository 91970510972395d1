#include "server_client/services/Inbox.h"

#include "server_client/core/News.h"
#include "server_client/services/Answer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::Inbox {
namespace {

struct State {
  int unreadMessages = 0, inboxMessages = 0;
  Event<const InboxMessage&> onNewMessage;
};
Global<State> state;

// Most answers only say whether it was done.
Callback<const ResponseClass&> Done(int State::*count, Callback<bool> onResult) {
  return Bind(state, [count, onResult](const ResponseClass& response) {
    bool done = response.Success && NeedBool(response.result, "Status");
    if (done) --((*state).*count);
    Hand(onResult, done);
  });
}

}  // namespace

int UnreadMessages() { return state->unreadMessages; }
int InboxMessages() { return state->inboxMessages; }
void SetUnreadMessages(int count) { state->unreadMessages = count; }
void SetInboxMessages(int count) { state->inboxMessages = count; }
Event<const InboxMessage&>& OnNewMessage() { return state->onNewMessage; }

void Get(int page, int perPage, Callback<const std::optional<std::vector<InboxMessage>>&> onResult) {
  Request("Inbox.GetList", {{"page", page}, {"perPage", perPage}},
          Bind(state,
               [onResult](const ResponseClass& response) {
                 if (!onResult) return;
                 if (!response.Success) return onResult(std::nullopt);
                 const JsonArray& items = NeedArray(response.result, "Items");
                 std::vector<InboxMessage> letters = ParseReadable<InboxMessage>(items);
                 if (letters.empty() && !items.empty()) throw BadField("Items");  // it isn't an empty inbox
                 onResult(std::move(letters));
               }),
          kShortPatience);
}

void Get(std::string_view messageId, Callback<const std::optional<InboxMessage>&> onResult) {
  Request("Inbox.Get", {{"messageId", messageId}},
          Bind(state,
               [onResult](const ResponseClass& response) {
                 if (!onResult) return;
                 std::optional<InboxMessage> message;
                 if (Find(response.result, "Item"))
                   message = InboxMessage::Parse(NeedObject(response.result, "Item"));
                 Hand(onResult, message);
               }),
          kShortPatience);
}

void Send(std::string_view accountId, std::string_view subject, std::string_view body,
          const FlexData& flexData, Callback<bool> onResult) {
  Request(
      "Inbox.Send",
      {{"accountId", accountId}, {"subject", subject}, {"body", body}, {"flexData", flexData.ToJObject()}},
      Bind(state, [onResult](const ResponseClass& response) { onResult(response.Success); }));
}
void Send(std::string_view accountId, std::string_view subject, std::string_view body,
          Callback<bool> onResult) {
  Send(accountId, subject, body, {}, std::move(onResult));
}

void Remove(std::string_view messageId, Callback<bool> onResult) {
  Request("Inbox.Remove", {{"Id", messageId}}, Done(&State::inboxMessages, std::move(onResult)));
}

}  // namespace QuarnServer::Inbox

InboxMessage InboxMessage::Parse(const JsonObject& jObject) {
  InboxMessage message;
  message.id = TextIn(jObject, "id");
  message.fromId = TextIn(jObject, "fromId");
  message.subject = TextIn(jObject, "subject");
  message.body = TextIn(jObject, "body");
  message.flexData = FlexData::Parse(NeedObjectText(jObject, "flexData"));
  message.dateTime = NeedDate(jObject, "dateTime");
  message.isRead = NeedBool(jObject, "isRead");
  if (const Json* from = Find(jObject, "fromAccount"); from && !from->is_null())
    message.fromAccount = QuarnServer::AccountInfo::Parse(NeedObject(jObject, "fromAccount"));
  return message;
}

void InboxMessage::Action(std::string_view ActionName, const FlexData& data,
                          Callback<const FlexData&> OnResult) {
  QuarnServer::Request(
      "Inbox.ActionMessage", {{"Id", id}, {"ActionName", ActionName}, {"FlexData", data.ToJObject()}},
      Bind(QuarnServer::waiting, [self = Ref(this), OnResult](const QuarnServer::ResponseClass& response) {
        const Json* data = Find(response.result, "Data");
        if (!response.Success || !data || data->is_null()) return OnResult({});
        const JsonObject& answer = NeedObject(response.result, "Data");
        FlexData output = FlexData::Parse(NeedObject(answer, "outputFlexData"));
        InboxMessage updated = Parse(NeedObject(answer, "updatedMessage"));
        if (self) {
          self->subject = updated.subject;
          self->body = updated.body;
          self->flexData = updated.flexData;
          self->fromAccount = updated.fromAccount;
          self->isRead = updated.isRead;
        }
        QuarnServer::Hand(OnResult, output);
      }));
}

void InboxMessage::Seen(Callback<bool> onResult) const {
  using namespace QuarnServer::Inbox;
  QuarnServer::Request("Inbox.ReadMessage", {{"Id", id}}, Done(&State::unreadMessages, std::move(onResult)));
}

void AddInbox(Registry& registry) {
  using namespace QuarnServer::Inbox;
  OnOptionalContent(registry, ContentStep::Inbox, [](const JsonObject& content) {
    if (!Find(content, "Inbox")) return;
    const JsonObject& inbox = NeedObject(content, "Inbox");
    state->inboxMessages = NeedInt(inbox, "messageCount");
    state->unreadMessages = NeedInt(inbox, "unreadMessageCount");
  });
  registry.OnPush("Inbox.RawData", [](const JsonObject& message) {
    const JsonObject& packet = NeedObject(message, "Data");
    if (TextIn(packet, "Type") != "NewMessage") return;
    ++state->inboxMessages;
    ++state->unreadMessages;
    Tell(News::Letters);
    if (state->onNewMessage.HasSubscribers())
      state->onNewMessage(InboxMessage::Parse(NeedObject(NeedObject(packet, "Data"), "message")));
  });
}

}  // namespace server_client
