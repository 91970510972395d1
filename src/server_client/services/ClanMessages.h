// The members of the player's clan and what they write to each other.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "server_client/core/MatchRecords.h"
#include "server_client/services/ClanInfo.h"

namespace server_client::QuarnServer::Clan {

struct MemeberInClan;
struct MessageInClan;
// Shared: whoever holds one sees it change with the server's news.
using MemberRef = std::shared_ptr<MemeberInClan>;
using MessageRef = std::shared_ptr<MessageInClan>;

struct MemeberInClan {
  std::string AccountId;
  std::string Nickname;
  framework::FlexData Avatar;
  bool IsOnline = false;
  bool InGame = false;
  AccessMode Access = AccessMode::Exit;
  JsonObject Resource;

  float GetReource(std::string_view Name, float Alter = 0) const;

  static MemberRef Parse(const JsonObject& jObject);
};

enum class SysMessageType : int32_t { Chat, MatchRequest, SharedMessage, Event };

// An invitation to a match, and how it went on.
struct MatchRequestInClan {
  enum class Status : int32_t { InMatching, InGame, Result, TimeOut, None };

  struct Member {
    std::string AccountId;
    framework::FlexData MatchInputFlexData;  // what the member declared for the match

    // As listed in the clan, or a nameless one that has left.
    MemberRef Memeber() const;

    static Member Parse(const JsonObject& jObject);

   private:
    mutable MemberRef alterNative;
  };

  QuarnServer::MatchConfig MatchConfig;
  std::vector<Member> Members;
  std::string SessionId;
  Status status = Status::None;
  std::optional<FinishResult> Result;

  static MatchRequestInClan Parse(const JsonObject& jObject);
};

struct MessageInClan : Tracked {
  Clan::SysMessageType SysMessageType = SysMessageType::Chat;
  std::string Id;
  std::string FromAccountId;
  std::string Nickname;  // the sender's, where it was sent
  std::string Type;      // the sender's choice, such as "text"
  std::string Message;
  framework::FlexData FlexData;
  bool Seen = false;
  platform::DateTime DateTime;
  std::optional<MatchRequestInClan> MatchRequest;

  Event<MessageInClan&> OnRemove, OnUpdate;  // by the server

  // As listed in the clan, or a nameless one that has left.
  MemberRef FromUser() const;
  framework::FlexData Avatar() const { return FromUser()->Avatar; }

  // Runs an action that the server offers for the message. None where it answers without a result.
  void Action(std::string_view ActionName, const framework::FlexData& data = {},
              Callback<const std::optional<framework::FlexData>&> OnResult = {}) const;
  void Report(std::string_view Reason, Callback<bool> OnSubmit = {}) const;
  // It leaves the chat when the server says so, to everybody.
  void Remove(Callback<bool> OnSubmit = {}) const;

  // Everything but the id and who listens.
  void TakeOver(MessageInClan&& changed);

  static MessageRef Parse(const JsonObject& jObject);

 private:
  mutable MemberRef memeberInClanDefulat;
};

// The message of that id, also one that is no longer listed; none where the server has none. A listed one is
// there before this returns.
void GetMessage(std::string_view messageId, Callback<const MessageRef&> OnResult = {});

}  // namespace server_client::QuarnServer::Clan
