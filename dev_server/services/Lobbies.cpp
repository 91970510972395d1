#include "dev_server/services/Lobbies.h"

#include <fmt/format.h>

#include "card_core/rules/DoviMatchConfig.h"
#include "dev_server/Summaries.h"

namespace dev_server {
namespace {

constexpr int kSeats = 4;

JsonObject DescribeMember(Server& server, const Lobby::Member& member) {
  JsonObject object = Summary(server, *member.account);
  JsonObject input = member.input;
  input["Seat"] = member.seat;
  object["FlexData"] = std::move(input);
  return object;
}

JsonObject Refused(const char* status, const char* error) { return {{"Status", status}, {"error", error}}; }

// Of the friendly room behind a door; "" behind all others.
std::string CodeIn(const std::string& door) { return door.starts_with("room ") ? door.substr(5) : ""; }

}  // namespace

Lobbies::Lobbies(Server& server) : server(server) {
  server.OnRequest("Match.Make",
                   [this](Account& me, const JsonObject& input, Answer answer) { Make(me, input, answer); });

  server.OnRequest("Match.Cancel", [this](Account& me, const JsonObject&, Answer answer) {
    if (!Of(me)) return answer({{"Data", JsonObject{{"Success", false}, {"Error", "NotInLobby"}}}});
    answer({{"Data", JsonObject{{"Success", true}}}});
    // The request for the match is never answered: the player may have sent the next one already.
    Dismiss(me);
  });

  server.OnMessage("Lobby", [this](Account& me, const JsonObject& message) {
    Lobby* lobby = Of(me);
    const JsonObject& data = Part(message, "Data");
    if (!lobby || Text(data, "Type") != "Message") return;
    // Only the host has something to say there; while he is away, nobody.
    bool isHost =
        lobby->table.isFriendly ? IsCreator(me, lobby->door) : lobby->members.front().account == &me;
    if (std::string text = Text(data, "Message"); isHost && text.size() < 20) {
      TellOthers(*lobby, me, {{"Type", "Message"}, {"AccountId", me.id}, {"Message", text}});
      Obey(*lobby, text);
    }
  });

  server.OnDeparture([this](Account& me) { Leave(me); });
  server.OnNewLook([this](Account& me) {
    if (Lobby* lobby = Of(me); lobby && lobby->table.isFriendly) Show(*lobby);
  });
}

void Lobbies::Make(Account& me, const JsonObject& input, Answer answer) {
  const JsonObject& declared = Part(input, "flexData");
  auto table = FindTable(server, Text(input, "MatchName"), Text(declared, "ModeName"));
  if (!table) return answer(Refused("NotFoundMatch", "no such table"));
  Price fee = table->Fee();
  if (DataTrees::Coin(me) < fee.coin) return answer(Refused("NotEnoughCoin", "no coins"));
  if (DataTrees::Cash(me) < fee.cash) return answer(Refused("NotEnoughCash", "no cash"));
  if (!table->isFriendly) {
    Enter(me, *table, table->matchName + ">" + table->modeName, answer, server.settings.botWait);
    return;
  }
  std::string code = Text(declared, "RoomCode");
  const FriendlyRoom* room = FindRoom(me, code);
  if (!room) return answer(Refused("NotFoundRoom", "no such room"));
  if (Lobby* open = Behind("room " + code); open && Of(me) != open) {
    // Nobody but its creator can start the room: one seat is kept.
    bool isHostThere = IsCreator(*open->members.front().account, open->door);
    if (open->members.size() >= kSeats - (isHostThere || IsCreator(me, open->door) ? 0 : 1))
      return answer(Refused("RoomIsFull", "the room is full"));
  }
  table->definition["handsPerRound"] = room->hands;
  Enter(me, *table, "room " + code, answer);
}

void Lobbies::Enter(Account& account, const Table& table, const std::string& door, Answer answer,
                    double wait) {
  Leave(account);
  // Whoever asks for a new match has left the old one.
  if (Match* old = server.Get<Matches>().Of(account)) old->GiveUp(*old->MemberOf(account));

  Lobby* lobby = Behind(door);
  if (!lobby) {
    lobbies.push_back(std::make_shared<Lobby>());
    lobby = lobbies.back().get();
    lobby->id = server.world.NewId("lobby");
    lobby->uniqueId = World::NewCode(5);
    lobby->door = door;
    lobby->table = table;
    if (wait >= 0)
      server.After(wait, [this, opened = std::weak_ptr(lobbies.back())] {
        if (auto held = opened.lock()) Start(*held);
      });
  }
  auto isTaken = [&](int seat) {
    return std::ranges::any_of(lobby->members, [seat](auto& member) { return member.seat == seat; });
  };
  // The first seat of a room is its host's, also while he is away, and the first guest sits opposite: two
  // friends have come to play together.
  std::array order{0, 1, 2, 3};
  if (table.isFriendly && !IsCreator(account, door)) order = {2, 1, 3, 0};
  int seat = *std::ranges::find_if_not(order, isTaken);
  lobby->members.push_back({&account, table.Declared(), seat, std::move(answer)});

  if (lobby->members.size() > 1 && IsCreator(account, door)) {
    // Who made the room and was away for a moment is its host again, and everybody sees the new order.
    std::ranges::rotate(lobby->members, lobby->members.end() - 1);
    return Show(*lobby);
  }
  server.Tell(account.id, {{"type", "Lobby.Set"}, {"Data", Describe(server, *lobby)}});
  TellOthers(*lobby, account,
             {{"Type", "OnEnterMember"}, {"Member", DescribeMember(server, lobby->members.back())}});
  // Friends start when their host says so: there is still a seat to swap or a count to choose.
  if (lobby->members.size() == kSeats && !table.isFriendly) Start(*lobby);
}

void Lobbies::Show(const Lobby& lobby) {
  for (auto& member : lobby.members)
    server.Tell(member.account->id, {{"type", "Lobby.Set"}, {"Data", Describe(server, lobby)}});
}

bool Lobbies::IsCreator(const Account& account, const std::string& door) const {
  const FriendlyRoom* room = server.world.friendlyRooms.Find(CodeIn(door));
  return room && room->creator == account.id;
}

void Lobbies::Leave(Account& account) {
  Lobby* lobby = Of(account);
  if (!lobby) return;
  std::erase_if(lobby->members, [&](auto& member) { return member.account == &account; });
  TellOthers(*lobby, account, {{"Type", "OnExitMember"}, {"AccountId", account.id}});
  if (!lobby->members.empty()) return;
  auto onEmpty = std::move(lobby->onEmpty);
  std::erase_if(lobbies, [&](auto& other) { return other.get() == lobby; });
  if (onEmpty) onEmpty();
}

void Lobbies::Dismiss(Account& account) {
  Leave(account);
  server.Tell(account.id, {{"type", "Lobby.UnSet"}});
}

void Lobbies::Obey(Lobby& lobby, const std::string& message) {
  if (!lobby.table.isFriendly) return;
  if (message == "PLAY_WITH_BOT") return Start(lobby);
  if (message == "SWAP_PLAYERS_1" || message == "SWAP_PLAYERS_2") {
    int other = message.back() == '1' ? 2 : 3;
    for (auto& member : lobby.members)
      if (member.seat == 1 || member.seat == other) member.seat = member.seat == 1 ? other : 1;
    Show(lobby);  // the host's app did it at once, perhaps before it heard of a new guest
  }
  for (int hands : card_core::DoviMatchConfig::FriendlyHands)
    if (message == "SYNC_HANDS_" + std::to_string(hands)) {
      lobby.table.definition["handsPerRound"] = hands;
      for (auto& member : lobby.members) member.input = lobby.table.Declared();
      if (FriendlyRoom* room = server.world.friendlyRooms.Edit(lobby.door.substr(lobby.door.find(' ') + 1)))
        room->hands = hands;
    }
}

void Lobbies::Start(Lobby& started) {
  // It is no lobby any more, whatever happens below.
  auto found = std::ranges::find(lobbies, &started, [](auto& lobby) { return lobby.get(); });
  if (found == lobbies.end()) return;
  auto lobby = *found;
  lobbies.erase(found);

  auto& trees = server.Get<DataTrees>();
  std::erase_if(lobby->members, [&](auto& member) {
    if (trees.Pay(*member.account, lobby->table.Fee())) return false;
    member.answer(Refused("NotEnoughCoin", "no coins"));  // spent while waiting
    server.Tell(member.account->id, {{"type", "Lobby.UnSet"}});
    return true;
  });
  if (lobby->members.empty()) {
    if (lobby->onEmpty) lobby->onEmpty();
    return;
  }

  auto match = server.Get<Matches>().Create(lobby->table, Seat(*lobby));
  std::string room = CodeIn(lobby->door);
  for (auto& member : lobby->members) {
    Account& account = server.world.Edit(*member.account);
    account.stakes[match->id] = lobby->table.Fee();
    if (account.roomCode == room) account.roomCode.clear();
  }
  server.world.friendlyRooms.erase(room);  // it has done its work: after the match nobody is led back to it
  JsonObject session = match->GameSession();
  session["Members"] = match->Members();
  for (auto& member : lobby->members) member.answer({{"Status", "Success"}, {"GameSession", session}});
  if (lobby->onStart) lobby->onStart(*match);
  match->Begin();
}

// People where they chose to sit, bots on the other seats. Partners sit opposite each other.
std::vector<MatchMember> Lobbies::Seat(Lobby& lobby) {
  JsonArray bots = List(server.settings.sample, "Bots");
  std::shuffle(bots.begin(), bots.end(), server.random);

  // Clients draw from these numbers which bot plays how well: each match has others, or the weakest would sit
  // opposite whoever comes alone every time.
  int firstId = server.world.lastMatch % 1'000'000 * kSeats + 1;
  std::vector<MatchMember> seats(kSeats);
  for (int seat = 0; seat < kSeats; ++seat) {
    MatchMember& member = seats[seat];
    member.playerId = firstId + seat;
    member.teamId = lobby.table.IsForSingles() ? seat + 1 : seat % 2 + 1;
    auto sitting = std::ranges::find(lobby.members, seat, &Lobby::Member::seat);
    if (sitting != lobby.members.end()) {
      member.account = sitting->account;
      member.nickname = sitting->account->nickname;
      member.avatar = sitting->account->avatar;
      member.input = sitting->input;
    } else {
      // Friends find robots at their table, as in the room where they waited, and no strangers.
      const Json* bot = bots.empty() || lobby.table.isFriendly ? nullptr : &bots[seat % bots.size()];
      member.nickname = bot ? TextOf(Find(*bot, "Nickname")) : "Player " + std::to_string(seat + 1);
      member.avatar = bot ? World::AvatarOf(bot->as_object()) : World::AvatarOf({{"Portrait", "Avatar24"}});
    }
  }
  return seats;
}

const FriendlyRoom* Lobbies::FindRoom(Account& who, const std::string& code) {
  // Whoever is or was in the room guesses nothing, also where it has been closed.
  if (code == who.roomCode) return server.world.friendlyRooms.Find(code);
  bool isNew = server.Utc() < who.created + TimeSpan::FromSeconds(86400);
  // Whoever has had a few tries needs what newcomers have between them. For all others that may be used up.
  Allowance& tries = isNew && !who.firstCodes.Has(server.Now()) ? newcomersWrongCodes : who.firstCodes;
  if (!who.wrongCodes.Has(server.Now()) || (isNew && !tries.Has(server.Now()))) return nullptr;
  const FriendlyRoom* room = server.world.friendlyRooms.Find(code);
  if (!room) who.wrongCodes.Take(server.Now()), tries.Take(server.Now());
  return room;
}

Lobby* Lobbies::Of(const Account& account) {
  for (auto& lobby : lobbies)
    if (std::ranges::any_of(lobby->members, [&](auto& member) { return member.account == &account; }))
      return lobby.get();
  return nullptr;
}

Lobby* Lobbies::Behind(std::string_view door) {
  auto found = std::ranges::find(lobbies, door, [](auto& lobby) -> std::string_view { return lobby->door; });
  return found == lobbies.end() ? nullptr : found->get();
}

JsonObject Lobbies::Describe(Server& server, const Lobby& lobby) {
  JsonArray members;
  for (auto& member : lobby.members) members.push_back(DescribeMember(server, member));
  return {{"Id", lobby.id},
          {"UniqueId", lobby.uniqueId},
          {"MatchName", lobby.table.matchName},
          {"Members", members}};
}

void Lobbies::TellOthers(const Lobby& lobby, const Account& about, JsonObject event) {
  JsonObject push{{"type", "Lobby"}, {"Data", std::move(event)}};
  for (auto& member : lobby.members)
    if (member.account != &about) server.Tell(member.account->id, push);
}

}  // namespace dev_server
