// Through which the clan service reaches the game server. QuarnClanGateway is the real one.
#pragma once

#include "clans/ClanRecords.h"
#include "platform/objects/Event.h"
#include "platform/time/Task.h"

namespace clans {

class IClanGateway : public Tracked {
 public:
  virtual std::string AccountId() const = 0;  // "" while there is none
  virtual bool Online() const = 0;

  // A login, a lost link, another clan, other settings or members: read everything anew. Messages and typing
  // have their own events.
  Event<> StateChanged;
  Event<const ClanMessage&> MessageAdded, MessageEdited;
  Event<const std::string&> MessageRemoved;              // its id
  Event<const std::string&, const std::string&> Typing;  // account id, and a name that may be empty

  // The player's own clan, as far as it is known without asking: neither its capacity nor who is blocked.
  virtual ClanSnapshot Capture() = 0;

  // These end as cancelled when `stop` does, whatever the server makes of the request.
  virtual Task<ClanResult<std::vector<ClanSummary>>> Search(std::string text, int page,
                                                            Cancellation stop) = 0;
  virtual Task<ClanResult<ClanSnapshot>> Details(std::string clanId, Cancellation stop) = 0;
  virtual Task<ClanResult<bool>> Execute(ClanCommand command, Cancellation stop) = 0;

  // False where it can't be sent. It comes back as a message with that client id.
  virtual bool Send(const std::string& text, const std::string& clientId) = 0;
  virtual void SendTyping() = 0;
};

// What a gateway may offer besides.
class IClanGiftFeed {
 public:
  virtual ~IClanGiftFeed() = default;
  virtual std::string GoldenPassGiftData() const = 0;  // another text whenever the clan's gifts have changed
};
class IClanLocalMessageAppearance {
 public:
  virtual ~IClanLocalMessageAppearance() = default;
  virtual void ApplyLocalAppearance(ClanMessage& message) const = 0;  // of one written on this device
};

// Up to when the player has read, in ticks.
class IClanReadStore {
 public:
  virtual ~IClanReadStore() = default;
  virtual int64_t Load(const std::string& accountId, const std::string& clanId) const = 0;  // 0: nothing yet
  virtual void Save(const std::string& accountId, const std::string& clanId, int64_t ticks) = 0;
};

}  // namespace clans
