// Connects ClanService with the game server: turns the client's clan state into ClanSnapshots, commands into
// requests, and the server's pushes into events.
#pragma once

#include <map>
#include <unordered_map>

#include "clans/ClanGateway.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Clan.h"

namespace clans {

class QuarnClanGateway : public IClanGateway, public IClanLocalMessageAppearance, public IClanGiftFeed {
 public:
  static constexpr size_t RetainedMessages = 300;  // the oldest beyond these are dropped from Clan::Messages

  QuarnClanGateway();

  std::string AccountId() const override { return QuarnServer::AccountId(); }
  bool Online() const override { return QuarnServer::IsOnline(); }
  ClanSnapshot Capture() override;
  Task<ClanResult<std::vector<ClanSummary>>> Search(std::string text, int page, Cancellation stop) override;
  Task<ClanResult<ClanSnapshot>> Details(std::string clanId, Cancellation stop) override;
  Task<ClanResult<bool>> Execute(ClanCommand command, Cancellation stop) override;
  // From the player's profile; none if that doesn't come within 10 s.
  Task<std::optional<double>> ReadTrophy(std::string accountId, Cancellation stop);

  // --- Chat
  std::string Send(const std::string& text, const std::string& clientId) override;
  void SendTyping() override;
  void ApplyLocalAppearance(ClanMessage& message) const override;
  std::string GoldenPassGiftData() const override;

 private:
  using MessageRef = QuarnServer::Clan::MessageRef;

  // From a player's profile. Fetched again after 30 s; until then and when that fails, the old one is used.
  struct Player {
    double readAt = 0;
    std::optional<double> trophy;
    std::string appearance;

    bool IsFresh() const;
  };

  // Gives the answer's "Data". The server wants a call of "ClanAccess" > "Prepare" before each "Clan."
  // request.
  Task<ClanResult<JsonObject>> Request(std::string method, JsonObject input, Cancellation stop);
  Task<ClanResult<JsonObject>> Prepare(Cancellation stop);
  Task<> ReadPlayers(std::vector<std::string> ids, Cancellation stop);
  Task<> ReadPlayer(std::string id, Cancellation stop);
  void KeepPlayer(const std::string& id, const JsonObject& profile);
  void AddProfile(ClanMember& person) const;  // trophies and looks, if they were fetched

  ClanMessage MapMessage(const QuarnServer::Clan::MessageInClan& message);
  std::optional<ClanMessage> MapGoldenPassGift(const Json& item);
  std::vector<ClanMessage> ReadGoldenPassGifts();
  DateTime LocalTime(const std::string& id, DateTime sent);
  void RebindMessages();
  void Refresh();

  std::unordered_map<std::string, Player> players;
  std::map<MessageRef, Subscription> observed;  // subscriptions to their OnRemove
  // By message id, on this device's clock. Converted once, so that the order of messages never changes.
  std::unordered_map<std::string, DateTime> sentTimes;
};

}  // namespace clans
