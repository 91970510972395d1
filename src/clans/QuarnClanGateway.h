// The player's clan at the game server: its state as records, what the player asks for as requests, its news
// as events.
#pragma once

#include <map>
#include <set>
#include <unordered_map>

#include "clans/ClanGateway.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Clan.h"

namespace clans {

class QuarnClanGateway : public IClanGateway, public IClanLocalMessageAppearance, public IClanGiftFeed {
 public:
  static constexpr size_t RetainedMessages = 300;  // more are dropped from the client's own list

  QuarnClanGateway();

  std::string AccountId() const override { return QuarnServer::AccountId(); }
  bool Online() const override { return QuarnServer::IsOnline(); }
  ClanSnapshot Capture() override;
  Task<ClanResult<std::vector<ClanSummary>>> Search(std::string text, int page, Cancellation stop) override;
  Task<ClanResult<ClanSnapshot>> Details(std::string clanId, Cancellation stop) override;
  Task<ClanResult<bool>> Execute(ClanCommand command, Cancellation stop) override;

  // --- Chat
  bool Send(const std::string& text, const std::string& clientId) override;
  void SendTyping() override;
  void ApplyLocalAppearance(ClanMessage& message) const override;
  std::string GoldenPassGiftData() const override;

 private:
  using MessageRef = QuarnServer::Clan::MessageRef;

  // What a profile told of a player. Trophies hold for half a minute, looks until there are newer ones.
  struct Player {
    double readAt = 0;
    std::optional<double> trophy;
    std::string appearance;

    bool IsFresh() const;
  };

  // The answer's data. Requests of clans are announced to the server's "ClanAccess" first.
  Task<ClanResult<JsonObject>> Request(std::string method, JsonObject input, Cancellation stop);
  Task<ClanResult<JsonObject>> Prepare(Cancellation stop);
  Task<> ReadPlayers(std::vector<std::string> ids, Cancellation stop);
  Task<> ReadPlayer(std::string id, Cancellation stop);
  static bool IsMember(const std::string& accountId);
  Task<> ReadAuthors();  // who wrote and has left since
  void KeepPlayer(const std::string& id, const JsonObject& profile);
  void AddProfile(ClanMember& person) const;  // what theirs has told, as far as it has

  std::string LooksOfAuthor(const QuarnServer::Clan::MessageInClan& message) const;
  ClanMessage MapMessage(const QuarnServer::Clan::MessageInClan& message);
  std::optional<ClanMessage> MapGoldenPassGift(const Json& item);
  std::vector<ClanMessage> ReadGoldenPassGifts();
  DateTime LocalTime(const std::string& id, DateTime sent);
  void RebindMessages();
  void Refresh();

  std::unordered_map<std::string, Player> players;
  std::set<std::string> askedAuthors;
  std::map<MessageRef, Subscription> observed;          // for their removal
  std::unordered_map<std::string, DateTime> sentTimes;  // by message: they never change once they were read
};

}  // namespace clans
