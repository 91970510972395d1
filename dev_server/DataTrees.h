// The two data trees of each account: what the server writes into them, what it takes from the player, and
// the money and progress that stand there.
//
// Whatever the server changes here is told to the player by a push before the next answer: a service changes
// it and answers, that is all. Keys that the server owns are never taken from a client, which gets the true
// value back.
#pragma once

#include <initializer_list>

#include "dev_server/Server.h"

namespace dev_server {

enum class Tree { Client, Profile };
using Path = std::initializer_list<std::string_view>;

class DataTrees {
 public:
  explicit DataTrees(Server& server) : server(server) {}

  // The path must be the server's own. Numbers must fit 32 bits; fractions and dates travel as texts.
  void Set(Account& account, Tree tree, Path path, Json value);
  static const Json* Look(const Account& account, Tree tree, Path path);

  // Takes a player's own edits. `tell`: push back what is refused.
  void TakeEdits(Account& account, Tree tree, const JsonObject& edits, bool tell = true);

  static int64_t Coin(const Account& account);
  static int64_t Cash(const Account& account);
  static bool CanPay(const Account& account, Price price);
  // False, and nothing is taken, when the balance is too low.
  bool Pay(Account& account, Price price);
  // Booked under the request that is being handled, or another name.
  void Earn(Account& account, Price price, const std::string& cause = {});

  static int64_t Trophy(const Account& account);
  static int64_t XP(const Account& account);
  static bool IsPremium(const Account& account);
  // Summaries, leaderboards and clans see the same number.
  void AddProgress(Account& account, int64_t xp, int64_t trophy);

 private:
  JsonObject* News(const Account& account, Tree tree);
  void Take(Account& account, JsonObject& stored, const JsonObject& edits, const std::string& path, Tree tree,
            JsonObject* news);
  Server& server;
};

// A named number, and the push that tells the player.
void SetResource(Server& server, Account& account, const std::string& name, double value);

}  // namespace dev_server
