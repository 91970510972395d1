// Interfaces between ClanService and the game server. QuarnClanGateway implements them; tests use their own.
#pragma once

#include "clans/ClanRecords.h"
#include "platform/objects/Event.h"
#include "platform/time/Task.h"

namespace clans {

class IClanGateway : public Tracked {
 public:
  virtual std::string AccountId() const = 0;  // "" while there is none
  virtual bool Online() const = 0;

  // After a login, a lost link, and a change of the clan, its settings or its members: call Capture again.
  Event<> StateChanged;
  Event<const ClanMessage&> MessageAdded, MessageEdited;
  Event<const std::string&> MessageRemoved;              // its id
  Event<const std::string&, const std::string&> Typing;  // account id, and a name that may be empty

  // The player's clan from what the client holds, without a request. Capacity and blocked players are
  // missing.
  virtual ClanSnapshot Capture() = 0;

  // These end as cancelled when `stop` is cancelled. The server may still carry out what was requested.
  virtual Task<ClanResult<std::vector<ClanSummary>>> Search(std::string text, int page,
                                                            Cancellation stop) = 0;
  virtual Task<ClanResult<ClanSnapshot>> Details(std::string clanId, Cancellation stop) = 0;
  virtual Task<ClanResult<bool>> Execute(ClanCommand command, Cancellation stop) = 0;

  // Why it can't be sent, or "". The server sends the message back through MessageAdded, with this client id.
  virtual std::string Send(const std::string& text, const std::string& clientId) = 0;
  virtual void SendTyping() = 0;
};

// Optional: a gateway may implement these two as well.
class IClanGiftFeed {
 public:
  virtual ~IClanGiftFeed() = default;
  virtual std::string GoldenPassGiftData() const = 0;  // changes whenever the clan's list of gifts does
};
class IClanLocalMessageAppearance {
 public:
  virtual ~IClanLocalMessageAppearance() = default;
  virtual void ApplyLocalAppearance(ClanMessage& message) const = 0;  // sets `Type` of an own message
};

// Stores the time of the newest message that the player has seen in a clan, in ticks (100 ns, UTC).
class IClanReadStore {
 public:
  virtual ~IClanReadStore() = default;
  virtual int64_t Load(const std::string& accountId, const std::string& clanId) const = 0;  // 0 when none
  virtual void Save(const std::string& accountId, const std::string& clanId, int64_t ticks) = 0;
};

}  // namespace clans
