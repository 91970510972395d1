// Letters to the player, from the game or from others.
#pragma once

#include <optional>
#include <vector>

#include "platform/objects/Event.h"
#include "server_client/services/AccountInfo.h"

namespace server_client {

struct InboxMessage : Tracked {
  std::string id;
  std::string fromId;
  std::string subject;
  std::string body;
  FlexData flexData;
  DateTime dateTime;
  bool isRead = false;
  QuarnServer::AccountInfo fromAccount;  // without an `AccountId` where no player wrote it

  bool IsFromServer() const { return fromId == "SERVER"; }

  // Runs an action that the server offers for the letter, which changes with the answer.
  void Action(std::string_view ActionName, const FlexData& data = {},
              Callback<const FlexData&> OnResult = {});
  void Seen(Callback<bool> onResult = {}) const;

  static InboxMessage Parse(const JsonObject& jObject);
};

namespace QuarnServer::Inbox {

// As the server counted them at the login, with what has come and gone since.
int UnreadMessages();
int InboxMessages();
void SetUnreadMessages(int count);
void SetInboxMessages(int count);

Event<const InboxMessage&>& OnNewMessage();

// None when they can't be had.
void Get(int page, int perPage, Callback<const std::optional<std::vector<InboxMessage>>&> onResult);
void Get(std::string_view messageId, Callback<const std::optional<InboxMessage>&> onResult);
void Send(std::string_view accountId, std::string_view subject, std::string_view body,
          const FlexData& flexData, Callback<bool> onResult = {});
void Send(std::string_view accountId, std::string_view subject, std::string_view body,
          Callback<bool> onResult = {});
void Remove(std::string_view messageId, Callback<bool> onResult = {});

}  // namespace QuarnServer::Inbox
}  // namespace server_client
