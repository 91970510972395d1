// Chests that won matches bring, and the palace's pieces that come out of them.
//
// A chest needs its time to open, one at a time; a second timer and the missing time can be paid for. Each
// change comes with an id and is made once: whoever asks again gets the first outcome again.
#include <cmath>

#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace dev_server {
namespace {

constexpr size_t kSlots = 4, kKeptOutcomes = 20;
constexpr int kMinutesPerCash = 20, kMaxLevel = 5;

struct ChestKind {
  const char* name;
  int minutes, parallelCash, maxCoin, cards, pieces;  // so many cards of so many different pieces
  std::array<int, 4> chances;                         // by rarity
};
constexpr ChestKind kChests[] = {{"Wooden", 15, 1, 150, 4, 2, {80, 18, 2, 0}},
                                 {"Silver", 60, 2, 300, 8, 3, {65, 27, 7, 1}},
                                 {"Golden", 180, 3, 600, 14, 4, {50, 33, 14, 3}},
                                 {"Magical", 480, 5, 1500, 26, 5, {35, 35, 22, 8}}};
// What the matches bring, over and over.
constexpr int kRow[] = {0, 0, 1, 0, 2, 0, 1, 0, 3, 1};

constexpr std::array<std::string_view, 4> kRarities = {"Common", "Rare", "Epic", "Legendary"};
// For the way from each level to the next; rarer pieces take fewer cards and more coins.
constexpr int kCards[] = {2, 6, 14, 30}, kCoins[] = {100, 400, 1200, 3000};

const ChestKind& KindOf(const Chest& chest) {
  for (auto& kind : kChests)
    if (chest.type == kind.name) return kind;
  return kChests[0];
}

struct Piece {
  std::string name;
  size_t rarity = 0;
  int CardsFrom(int level) const { return std::max(1, kCards[level - 1] / static_cast<int>(rarity + 1)); }
  int CoinsFrom(int level) const { return kCoins[level - 1] * static_cast<int>(rarity + 1); }
};

JsonObject Error(const std::string& code) { return {{"Status", "Error"}, {"Code", code}}; }

class GachaInventory {
 public:
  explicit GachaInventory(Server& server);

 private:
  JsonObject State(const Account& me) const;
  JsonObject Catalog() const;
  JsonObject Quote(const Account& me, int64_t itemId) const;
  JsonObject Execute(Account& me, const JsonObject& request);

  // --- Each throws the code of its refusal.
  JsonObject Do(Account& me, const std::string& action, const JsonObject& payload);
  void Start(Account& me, Chest& chest, bool parallel, const JsonObject& payload);
  void Hurry(Account& me, Chest& chest, const JsonObject& payload);
  JsonObject Open(Account& me, Chest& chest);
  void Upgrade(Account& me, const JsonObject& payload);
  void Pay(Account& me, int64_t cash, const JsonObject& payload);

  const Piece& PieceOf(int64_t itemId) const {
    if (itemId < 1 || itemId > std::ssize(pieces)) throw Refusal{"UnknownItem"};
    return pieces[static_cast<size_t>(itemId - 1)];
  }
  bool Runs(const Chest& chest) const { return chest.ready > server.Utc(); }
  int Draw(int from, int to) { return std::uniform_int_distribution(from, to)(random); }
  int64_t DrawPiece(const ChestKind& kind);

  Server& server;
  std::vector<Piece> pieces;  // number 1 first
  std::mt19937 random;        // not the matches': a chest must not change their cards
};

GachaInventory::GachaInventory(Server& server)
    : server(server), random(server.settings.seed ? *server.settings.seed : std::random_device()()) {
  auto palace = ParseJsonObject(Files::Read(Folders::Assets() / "Pictures/Palace/Palace.json").value_or(""));
  for (const Json& piece : List(palace, "pieces")) {
    auto rarity = std::ranges::find(kRarities, TextOf(Find(piece, "rarity")));
    pieces.push_back({TextOf(Find(piece, "name")),
                      rarity == kRarities.end() ? 0 : static_cast<size_t>(rarity - kRarities.begin())});
  }

  auto on = [&](const char* procedure, auto answer) {
    server.OnCall(std::string("Manager>GachaInventory>") + procedure, answer);
  };
  on("GetState", [this](Account& me, auto&) { return State(me); });
  on("GetInventory", [this](Account& me, auto&) { return State(me); });
  on("GetCatalog", [this](Account&, auto&) { return Catalog(); });
  // These two take numbers.
  auto onPiece = [&](const char* procedure, auto answer) {
    on(procedure, [answer](Account& me, auto& arguments) {
      auto number = [&](size_t i) { return i < arguments.size() ? IntOf(&arguments[i]) : 0; };
      try {
        return answer(me, number(0), number(1));
      } catch (const Refusal& refusal) {
        return Error(refusal.error);
      }
    });
  };
  onPiece("GetUpgradeQuote", [this](Account& me, int64_t id, int64_t) { return Quote(me, id); });
  onPiece("UpgradeItem", [this](Account& me, int64_t id, int64_t level) {
    Upgrade(me, {{"ItemId", id}, {"ExpectedLevel", level}});
    ++me.chests.revision;
    return JsonObject{{"Status", "Success"}};
  });
  on("Execute", [this](Account& me, auto& arguments) { return Execute(me, TreeIn(arguments)); });
}

JsonObject GachaInventory::State(const Account& me) const {
  JsonArray slots;
  for (auto& chest : me.chests.slots) {
    if (chest.id.empty()) {
      slots.push_back(nullptr);
      continue;
    }
    const ChestKind& kind = KindOf(chest);
    slots.push_back({{"ChestId", chest.id},
                     {"ChestType", chest.type},
                     {"StartedUtcTicks", chest.started.ticks},
                     {"ReadyUtcTicks", chest.ready.ticks},
                     {"UnlockMinutes", kind.minutes},
                     {"IsParallelUnlock", chest.isParallel},
                     {"RewardRow", {{"maxCoin", kind.maxCoin}, {"totalCards", kind.cards}}}});
  }
  JsonObject items;
  for (auto& [id, item] : me.chests.items)
    items[id] = {{"Owned", true}, {"Level", item.level}, {"Cards", item.cards}};
  return {{"Status", "Success"},
          {"Revision", me.chests.revision},
          {"ServerUtcTicks", server.Utc().ticks},
          {"Slots", slots},
          {"Items", items}};
}

JsonObject GachaInventory::Catalog() const {
  JsonArray chests, items;
  for (auto& kind : kChests)
    chests.push_back({{"Name", kind.name}, {"ParallelStartCashCost", kind.parallelCash}});
  for (size_t i = 0; i < pieces.size(); ++i)
    items.push_back({{"ItemId", i + 1},
                     {"Title", {{"Fa", pieces[i].name}}},
                     {"Rarity", kRarities[pieces[i].rarity]},
                     {"StartLevel", 1},
                     {"MaxLevel", kMaxLevel}});
  return {{"Status", "Success"},
          {"SpeedupMinutesPerCash", kMinutesPerCash},
          {"ParallelUnlockEnabled", true},
          {"Chests", chests},
          {"Items", items}};
}

JsonObject GachaInventory::Quote(const Account& me, int64_t itemId) const {
  const Piece& piece = PieceOf(itemId);
  auto item = me.chests.items.find(std::to_string(itemId));
  if (item == me.chests.items.end()) throw Refusal{"UnknownItem"};
  int level = item->second.level;
  if (level >= kMaxLevel) throw Refusal{"MaxLevel"};
  return {{"Status", "Success"},
          {"CardsCost", piece.CardsFrom(level)},
          {"CoinCost", piece.CoinsFrom(level)},
          {"FromLevel", level}};
}

JsonObject GachaInventory::Execute(Account& me, const JsonObject& request) {
  std::string id = Text(request, "RequestId");
  if (id.empty() || id.size() > 64) return Error("BadRequest");
  auto& inventory = me.chests;
  for (auto& outcome : inventory.outcomes)
    if (Text(outcome, "RequestId") == id) return Part(outcome, "Outcome");

  JsonObject outcome;
  if (Int(request, "Revision", -1) != inventory.revision) {
    outcome = Error("StaleRevision");
  } else {
    try {
      outcome = {{"Status", "Success"},
                 {"Result", Do(me, Text(request, "Action"), ParseSent(Text(request, "Payload")))}};
      ++inventory.revision;
    } catch (const Refusal& refusal) {
      outcome = Error(refusal.error);
    }
  }
  inventory.outcomes.push_back({{"RequestId", id}, {"Outcome", outcome}});
  if (inventory.outcomes.size() > kKeptOutcomes) inventory.outcomes.erase(inventory.outcomes.begin());
  return outcome;
}

JsonObject GachaInventory::Do(Account& me, const std::string& action, const JsonObject& payload) {
  if (action == "UpgradeItem") return Upgrade(me, payload), JsonObject();
  std::string id = Text(payload, "ChestId");
  auto chest = std::ranges::find(me.chests.slots, id, &Chest::id);
  if (id.empty() || chest == me.chests.slots.end()) throw Refusal{"UnknownChest"};
  if (action == "OpenChest") return Open(me, *chest);
  int64_t before = DataTrees::Cash(me);
  if (action == "SpeedupChest")
    Hurry(me, *chest, payload);
  else if (action == "StartChest" || action == "StartParallelChest")
    Start(me, *chest, action == "StartParallelChest", payload);
  else
    throw Refusal{"UnknownAction"};
  return {{"PaidCash", before - DataTrees::Cash(me)}};
}

// The player has agreed to some price; a higher one must be shown first.
void GachaInventory::Pay(Account& me, int64_t cash, const JsonObject& payload) {
  if (int64_t most = Int(payload, "MaxCashCost", -1); most >= 0 && most < cash) throw Refusal{"PriceChanged"};
  if (!server.Get<DataTrees>().Pay(me, {0, cash})) throw Refusal{"InsufficientCash"};
}

void GachaInventory::Start(Account& me, Chest& chest, bool parallel, const JsonObject& payload) {
  if (chest.started.ticks) throw Refusal{"AlreadyStarted"};
  int running = 0;
  bool isNormalBusy = false;
  for (auto& other : me.chests.slots)
    if (Runs(other)) ++running, isNormalBusy |= !other.isParallel;
  if (!parallel && isNormalBusy) throw Refusal{"AnotherChestUnlocking"};
  if (parallel && !isNormalBusy) throw Refusal{"ParallelNotNeeded"};
  if (running >= 2) throw Refusal{"ParallelLimitReached"};
  if (parallel) Pay(me, KindOf(chest).parallelCash, payload);
  chest.started = server.Utc();
  chest.ready = chest.started + TimeSpan::FromSeconds(KindOf(chest).minutes * 60);
  chest.isParallel = parallel;
}

void GachaInventory::Hurry(Account& me, Chest& chest, const JsonObject& payload) {
  if (!chest.started.ticks) throw Refusal{"NotStarted"};
  if (!Runs(chest)) return;
  double minutes = (chest.ready - server.Utc()).Seconds() / 60;
  Pay(me, static_cast<int64_t>(std::ceil(minutes / kMinutesPerCash)), payload);
  chest.ready = server.Utc();
}

int64_t GachaInventory::DrawPiece(const ChestKind& kind) {
  std::discrete_distribution<size_t> rarities(kind.chances.begin(), kind.chances.end());
  size_t rarity = rarities(random);
  std::vector<int64_t> fitting;
  for (size_t i = 0; i < pieces.size(); ++i)
    if (pieces[i].rarity == rarity) fitting.push_back(static_cast<int64_t>(i) + 1);
  return fitting.empty() ? 1 : fitting[static_cast<size_t>(Draw(0, static_cast<int>(fitting.size()) - 1))];
}

JsonObject GachaInventory::Open(Account& me, Chest& chest) {
  if (!chest.started.ticks || Runs(chest)) throw Refusal{"NotReady"};
  const ChestKind& kind = KindOf(chest);
  int64_t coins = Draw(kind.maxCoin / 20, kind.maxCoin / 10) * 10;
  server.Get<DataTrees>().Earn(me, {coins, 0});
  // The rarest comes last.
  auto isLess = [this](int64_t a, int64_t b) {
    return std::pair(PieceOf(a).rarity, a) < std::pair(PieceOf(b).rarity, b);
  };
  std::map<int64_t, int, decltype(isLess)> drawn(isLess);
  for (int i = 0; i < kind.pieces; ++i) ++drawn[DrawPiece(kind)];
  for (int left = kind.cards - kind.pieces; left > 0; --left)
    ++std::next(drawn.begin(), Draw(0, static_cast<int>(drawn.size()) - 1))->second;

  JsonObject cards;
  for (auto& [number, count] : drawn) {
    std::string id = std::to_string(number);
    cards[id] = count;
    // The first one is the piece itself.
    auto [item, isNew] = me.chests.items.try_emplace(id);
    item->second.cards += count - (isNew ? 1 : 0);
  }
  std::string type = std::exchange(chest, {}).type;
  return {{"Reward", {{"Coin", coins}, {"Cards", cards}}}, {"ChestType", type}};
}

void GachaInventory::Upgrade(Account& me, const JsonObject& payload) {
  int64_t id = Int(payload, "ItemId");
  JsonObject quote = Quote(me, id);
  PalaceItem& item = me.chests.items[std::to_string(id)];
  if (Int(payload, "ExpectedLevel") != item.level) throw Refusal{"StaleLevel"};
  if (item.cards < Int(quote, "CardsCost")) throw Refusal{"InsufficientCards"};
  if (!server.Get<DataTrees>().Pay(me, {Int(quote, "CoinCost"), 0})) throw Refusal{"InsufficientCoin"};
  item.cards -= static_cast<int>(Int(quote, "CardsCost"));
  ++item.level;
}

const Service service([](Server& server) { server.Get<GachaInventory>(); });

}  // namespace

void GiveChest(Account& account) {
  auto& inventory = account.chests;
  inventory.slots.resize(kSlots);
  auto free = std::ranges::find(inventory.slots, "", &Chest::id);
  if (free == inventory.slots.end()) return;
  free->id = "chest-" + std::to_string(++inventory.won);
  free->type = kChests[kRow[static_cast<size_t>(inventory.won - 1) % std::size(kRow)]].name;
  ++inventory.revision;
}

}  // namespace dev_server
