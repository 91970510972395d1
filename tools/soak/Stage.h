// A small company of people on a game server in this program. One of them has an app, which is looked at; the
// others have none.
#pragma once

#include <optional>

#include "dev_server/Gate.h"
#include "tools/soak/Neighbour.h"

namespace soak {

class Stage {
 public:
  // `access`: the player's own in the clan of the company, Exit outside.
  Stage(dev_server::Access access, DateTime begin);

  // --- The one with the app
  void StartApp();  // anew, as after a phone was switched off: what its device has kept is still there
  void Live(double seconds);
  void Sleep(double seconds);  // the phone is put away with the app still in its memory
  bool IsInMenu() const;
  bool IsAtTable() const;
  dev_server::Account& Me() { return me.Account(); }
  dev_server::Clan* Clan() { return server.world.clans.Edit("clan-company"); }

  dev_server::Server server;
  Neighbour me;       // until the app starts, and as another device of the same player
  Neighbour roya;     // a friend, of the same clan: its owner unless that is the player
  Neighbour kaveh;    // a friend, of the same clan
  Neighbour shadi;    // waits for the player's answer to her request
  Neighbour arman;    // was asked by the player to be a friend
  Neighbour taraneh;  // wants to join the clan
  Neighbour sepehr;   // nobody's friend
  void Return();      // until the app has found its way back to the server

  void OpenVoice(Neighbour& who);
  void SitDown();          // at the private table: the player, Roya, Kaveh and Sepehr, and their match begins
  std::string voiceRoom;   // that Kaveh has opened
  std::string tableCode;   // of the private table at which Roya waits
  double deviceError = 0;  // seconds by which the device's clock is wrong, from the app's next start on

 private:
  std::optional<dev_server::Gate> gate;
  double livedUntil = 0;
  bool isFirst = true;
};

}  // namespace soak
