// Everything that the server remembers: accounts, clans, rooms and orders.
#pragma once

#include "card_core/rules/DoviMatchConfig.h"
#include "dev_server/Fields.h"
#include "dev_server/Limits.h"
#include "dev_server/Rows.h"

namespace dev_server {

// A number that the server keeps under a name, some of them reset on a schedule.
struct Resource {
  double value = 0;
  int timeLife = 0;  // Permanent 0, Monthly 1, Weekly 2, Daily 3
  double resetFrom = 0, resetTo = 0;
  DateTime resetAt;
  void Fields(auto&& field) {
    field("Value", value), field("TimeLife", timeLife), field("ResetFrom", resetFrom),
        field("ResetTo", resetTo), field("ResetAt", resetAt);
  }
};

struct Letter {
  std::string id, fromId, subject, body;
  JsonObject flexData;
  DateTime sent;
  bool isRead = false;
  void Fields(auto&& field) {
    field("Id", id), field("FromId", fromId), field("Subject", subject), field("Body", body),
        field("FlexData", flexData), field("Sent", sent), field("IsRead", isRead);
  }
};

struct Invited {
  std::string accountId;
  DateTime at;
  void Fields(auto&& field) { field("AccountId", accountId), field("At", at); }
};

struct Ban {
  std::string reason, time;  // the time as players read it: "3D"
  DateTime until;
  void Fields(auto&& field) { field("Reason", reason), field("Time", time), field("Until", until); }
};

struct Chest {
  std::string id, type;  // an empty id: nothing stands in this slot
  DateTime started, ready;
  bool isParallel = false;  // runs on the paid second timer
  void Fields(auto&& field) {
    field("Id", id), field("Type", type), field("Started", started), field("Ready", ready),
        field("IsParallel", isParallel);
  }
};

struct PalaceItem {
  int level = 1, cards = 0;  // cards towards the next level
  void Fields(auto&& field) { field("Level", level), field("Cards", cards); }
};

struct ChestInventory {
  int64_t revision = 1;
  int won = 0;
  std::vector<Chest> slots;
  std::map<std::string, PalaceItem> items;  // those that the player has, by number
  std::vector<JsonObject> outcomes;         // of the last requests, newest last
  void Fields(auto&& field) {
    field("Revision", revision), field("Won", won), field("Slots", slots), field("Items", items),
        field("Outcomes", outcomes);
  }
};

struct Price {
  int64_t coin = 0, cash = 0;
  void Fields(auto&& field) { field("Coin", coin), field("Cash", cash); }
};

struct Account {
  std::string id, uniqueId, token, nickname, avatar = "{}", language = "Farsi";
  DateTime created;
  bool resident = false;  // one of the people who are always there; nobody logs in as them
  bool residentOnline = false;

  JsonObject client, profile;  // the two data trees
  std::map<std::string, Resource> resources;
  int saveNumber = 0;
  std::string lastOfflineEdits;  // what the last login brought along

  std::vector<std::string> friends, friendRequests;  // requests wait for this player's answer
  std::vector<Letter> inbox;                         // newest first
  std::vector<Invited> invited;
  Invited inviter;
  std::string clanId;
  std::map<std::string, Price> stakes;  // paid for matches that aren't settled, by match
  std::string roomCode;                 // the friendly room to which the player may return
  std::vector<JsonObject> matches;      // as the history shows them, newest first

  std::string phone, googleEmail, googleId;
  bool phoneVerified = false;
  int rateStars = -1;
  std::set<std::string> redeemed;
  std::map<std::string, Price> books;  // all that ever changed the balances, by the request that did it
  ChestInventory chests;
  JsonObject boards;  // cups won in each day, week and month, and what was awarded for them
  Ban ban;
  DateTime shadowUntil;  // what this player writes in chats reaches nobody
  // Not kept.
  Allowance work = Limits::kWork, talk = Limits::kTalk, wrongCodes = Limits::kWrongCodes,
            firstCodes = Limits::kFirstCodes, kept = Limits::kKept, falseEnds = Limits::kFalseEnds;

  void Fields(auto&& field) {
    field("ShadowUntil", shadowUntil), field("Id", id), field("UniqueId", uniqueId), field("Token", token),
        field("Nickname", nickname), field("Avatar", avatar), field("Language", language),
        field("Created", created), field("Resident", resident), field("ResidentOnline", residentOnline),
        field("Client", client), field("Profile", profile), field("Resources", resources),
        field("SaveNumber", saveNumber), field("LastOfflineEdits", lastOfflineEdits),
        field("Friends", friends), field("FriendRequests", friendRequests), field("Inbox", inbox),
        field("Invited", invited), field("Inviter", inviter), field("ClanId", clanId),
        field("Stakes", stakes), field("RoomCode", roomCode), field("Matches", matches),
        field("Phone", phone), field("GoogleEmail", googleEmail), field("GoogleId", googleId),
        field("PhoneVerified", phoneVerified), field("RateStars", rateStars), field("Redeemed", redeemed),
        field("Books", books), field("Chests", chests), field("Boards", boards), field("Ban", ban);
  }
};

enum Access { Owner, Admin, User, Pending, Exit };

struct ClanMember {
  std::string accountId;
  int access = User;
  void Fields(auto&& field) { field("AccountId", accountId), field("Access", access); }
};

struct ClanMessage {
  std::string id, sysType = "Chat", fromUser, nickname, type, message;
  JsonObject flexData, metaData;
  DateTime sent;
  void Fields(auto&& field) {
    field("Id", id), field("SysType", sysType), field("FromUser", fromUser), field("Nickname", nickname),
        field("Type", type), field("Message", message), field("FlexData", flexData),
        field("MetaData", metaData), field("Sent", sent);
  }
};

struct Clan {
  std::string id, uniqueId, name;
  int type = 0;  // Public 0, Private 1, Closed 2
  double minScore = 0;
  DateTime created;
  JsonObject avatar, profile, client;
  std::vector<ClanMember> members;
  std::vector<std::string> blocked;
  std::vector<ClanMessage> messages;  // oldest first
  std::string wish;                   // the request that founded it
  void Fields(auto&& field) {
    field("Id", id), field("UniqueId", uniqueId), field("Name", name), field("Type", type),
        field("MinScore", minScore), field("Created", created), field("Avatar", avatar),
        field("Profile", profile), field("Client", client), field("Members", members),
        field("Blocked", blocked), field("Messages", messages), field("Wish", wish);
  }
};

struct ChatMessage {
  std::string id, type, body, from;
  DateTime sent;
  void Fields(auto&& field) {
    field("Id", id), field("Type", type), field("Body", body), field("From", from), field("Sent", sent);
  }
};

struct FriendlyRoom {
  std::string creator;
  int hands = card_core::DoviMatchConfig::UsualFriendlyHands;
  void Fields(auto&& field) { field("Creator", creator), field("Hands", hands); }
};

struct Order {
  std::string accountId, productId, productFlexData = "{}", state = "UnFinished", purchaseToken, store;
  DateTime begin, end;
  bool consumed = false;
  void Fields(auto&& field) {
    field("AccountId", accountId), field("ProductId", productId), field("ProductFlexData", productFlexData),
        field("State", state), field("PurchaseToken", purchaseToken), field("Store", store),
        field("Begin", begin), field("End", end), field("Consumed", consumed);
  }
};

struct World {
  int lastAccount = 1000, lastMatch = 0, lastId = 0;
  DateTime clock;    // when it was last kept; it never goes back
  double ahead = 0;  // seconds by which it is ahead of the machine's
  Rows<Account> accounts;
  Rows<Clan> clans;
  Rows<std::vector<ChatMessage>> chatRooms;
  Rows<FriendlyRoom> friendlyRooms;  // by code
  Rows<Order> orders;
  Rows<JsonObject> entities;  // those changed while the server ran, by "group>name"
  Rows<JsonObject> reports;   // by time

  void Fields(auto&& field) {
    field("LastAccount", lastAccount), field("LastMatch", lastMatch), field("LastId", lastId),
        field("Accounts", accounts), field("Clans", clans), field("ChatRooms", chatRooms),
        field("FriendlyRooms", friendlyRooms), field("Orders", orders), field("Entities", entities),
        field("Reports", reports), field("Clock", clock), field("Ahead", ahead);
  }

  // "order-17": unlike every id given before it.
  std::string NewId(const std::string& kind);
  // A short code that people can read to each other.
  static std::string NewCode(size_t length);

  const Account* FindAccount(std::string_view id) const { return accounts.Find(id); }
  // One that somebody has held on to, to be changed now.
  Account& Edit(const Account& account) { return *accounts.Edit(account.id); }
  const Account* FindByUniqueId(std::string_view uniqueId) const;
  Account* FindByToken(std::string_view token);

  // The people, clans and talk that a new world begins with.
  void Settle(const JsonObject& sample, DateTime now);
  // With coins, friends, their greetings and letters from the same sample.
  Account& NewAccount(const JsonObject& sample, DateTime now);

  // What lists show of somebody from the sample.
  static std::string AvatarOf(const JsonObject& person);
};

}  // namespace dev_server
