#include "dev_server/Store.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <unistd.h>

namespace dev_server {
namespace {

constexpr int kLongestLog = 4000;      // pages: 16 MB, a minute of the busiest evening
constexpr int64_t kReserve = 4 << 20;  // bytes: a thousand payments, far more than one round changes
constexpr int64_t kLoggedPage = 4096 + 24;

sqlite3* OpenBase(const std::filesystem::path& file) {
  sqlite3* base = nullptr;
  sqlite3_open_v2(file.c_str(), &base, SQLITE_OPEN_READWRITE, nullptr);
  sqlite3_busy_timeout(base, 100);  // milliseconds, in which all players wait
  return base;
}

// Whether the file has all of the log.
bool BringOver(sqlite3* base, int how) {
  int length = 0, done = 0;
  return sqlite3_wal_checkpoint_v2(base, nullptr, how, &length, &done) == SQLITE_OK && done == length;
}

std::string_view Column(sqlite3_stmt* row, int place) {
  auto* text = reinterpret_cast<const char*>(sqlite3_column_text(row, place));
  return {text ? text : "", static_cast<size_t>(sqlite3_column_bytes(row, place))};
}

bool Do(sqlite3_stmt* statement, std::initializer_list<std::string_view> values) {
  int place = 0;
  for (auto value : values)
    sqlite3_bind_text(statement, ++place, value.data(), static_cast<int>(value.size()), SQLITE_STATIC);
  bool done = sqlite3_step(statement) == SQLITE_DONE;
  return sqlite3_reset(statement) == SQLITE_OK && done;
}

// The file has all of it.
void Clear(World& world) {
  world.Fields([](const char*, auto& member) {
    if constexpr (MapByText<std::decay_t<decltype(member)>>) member.edited.clear();
  });
}

std::string Key(std::string_view kind, std::string_view id) { return fmt::format("{}>{}", kind, id); }

// False for what is no record of its kind.
bool ReadRow(World& world, std::string_view kind, const std::string& id, std::string_view data) {
  auto json = ParseJson(data);
  bool isSound = json.has_value();
  world.Fields([&](const char* name, auto& member) {
    using Member = std::decay_t<decltype(member)>;
    if (!isSound || kind != name) return;
    if constexpr (MapByText<Member>) {
      typename Member::mapped_type row;
      isSound = json->kind() == Save(row).kind();
      if (isSound) Load(*json, row);
      if constexpr (requires { row.id; }) isSound = isSound && row.id == id;
      if (isSound) member[id] = std::move(row);
    } else {
      isSound = json->kind() == Save(member).kind();
      if (isSound) Load(*json, member);
    }
  });
  return isSound;
}

std::filesystem::path With(std::filesystem::path file, std::string_view ending) { return file += ending; }

// For whoever wants to mend it. What was set aside before stays, too.
void SetAside(const std::filesystem::path& broken) {
  std::filesystem::path aside = With(broken, ".broken");
  for (int i = 2; std::filesystem::exists(aside); ++i) aside = With(broken, fmt::format(".broken{}", i));
  std::error_code error;
  for (auto part : {"-wal", "-shm", ""})
    std::filesystem::rename(With(broken, part), With(aside, part), error);
  Log::Error(fmt::format("[Server] The world's file is damaged. It is now called {}.", aside.string()));
}

}  // namespace

Store::Store(const std::filesystem::path& folder)
    : file(folder / "world.db"), mended(folder / "mended" / "world.db") {}

Store::~Store() { Close(); }

void Store::Open() {
  std::error_code none;
  if (!std::filesystem::exists(file)) std::filesystem::rename(mended, file, none);
  // It holds the players' tokens: only its owner may read it, and what SQLite puts beside it.
  if (int handle = open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600); handle >= 0) close(handle);
  base = OpenBase(file);
  // Changes go into a log beside the file first (write-ahead). Each save waits until the disk has that; another
  // thread brings them over.
  Run("pragma journal_mode = wal");
  Run("pragma synchronous = full");
  Run("pragma wal_autocheckpoint = 0");
  Run("create table if not exists rows (kind text, id text, data text, primary key (kind, id))");
  Run("create table if not exists unreadable (kind text, id text, data text)");
  sqlite3_prepare_v2(base, "insert or replace into rows values (?, ?, ?)", -1, &put, nullptr);
  sqlite3_prepare_v2(base, "delete from rows where kind = ? and id = ?", -1, &remove, nullptr);
  auto written = [](void* store, sqlite3*, const char*, int pages) {
    static_cast<Store*>(store)->logged = pages * kLoggedPage;
    return SQLITE_OK;
  };
  if (base) sqlite3_wal_hook(base, written, this);
}

void Store::Close() {
  if (tidying.valid()) tidying.wait();
  sqlite3_finalize(std::exchange(put, nullptr));
  sqlite3_finalize(std::exchange(remove, nullptr));
  sqlite3_close(std::exchange(base, nullptr));
}

void Store::Read(World& world) {
  Open();
  int end = ReadRows(world);
  if (end == SQLITE_CORRUPT || end == SQLITE_NOTADB) {
    // SQLite reads nothing of a file that has lost its end, unless it is told to believe less of it.
    if (written.empty() && Run("pragma writable_schema = on")) ReadRows(world);
    return Rebuild(world);
  }
  Clear(world);
  if (end != SQLITE_DONE) {  // it may be sound, so nothing must be written over it
    Log::Error(fmt::format("[Server] {} cannot be opened now.", file.string()));
    Close();
  }
}

int Store::ReadRows(World& world) {
  // By the index and by the table: damage to one leaves the other.
  std::map<int64_t, std::string> places;
  int end = SQLITE_DONE;
  for (auto way : {"select rowid, kind, id from rows order by kind, id",
                   "select rowid, kind, id from rows not indexed"}) {
    sqlite3_stmt* row = nullptr;
    int last = sqlite3_prepare_v2(base, way, -1, &row, nullptr);
    while (row && (last = sqlite3_step(row)) == SQLITE_ROW)
      places.emplace(sqlite3_column_int64(row, 0), fmt::format("{} {}", Column(row, 1), Column(row, 2)));
    sqlite3_finalize(row);
    if (last != SQLITE_DONE) end = last & 0xff;
  }

  sqlite3_stmt* row = nullptr;
  sqlite3_prepare_v2(base, "select kind, id, data from rows where rowid = ?", -1, &row, nullptr);
  for (auto& [place, name] : places) {
    sqlite3_bind_int64(row, 1, place);
    bool isThere = sqlite3_step(row) == SQLITE_ROW;
    std::string kind(Column(row, 0)), id(Column(row, 1));
    bool isSound = isThere && ReadRow(world, kind, id, Column(row, 2));
    if (isSound) written[Key(kind, id)] = std::hash<std::string_view>()(Column(row, 2));
    sqlite3_reset(row);
    if (isSound) continue;
    Log::Error(fmt::format("[Server] {} cannot be read and is left out.", name));
    if (!isThere) end = SQLITE_CORRUPT;
    for (auto change : {"insert into unreadable select kind, id, data from rows where rowid = {}",
                        "delete from rows where rowid = {}"})
      isThere = isThere && Run(fmt::format(fmt::runtime(change), place).c_str());
  }
  sqlite3_finalize(row);

  // A counter that was lost goes on from the clock: no id is given twice.
  if (!places.empty())
    world.Fields([&](const char* kind, auto& member) {
      if constexpr (std::integral<std::decay_t<decltype(member)>>)
        if (!written.contains(Key(kind, ""))) member = static_cast<int>(std::time(nullptr));
    });
  return end;
}

// The file itself is damaged: all that could be read goes into a new one.
void Store::Rebuild(World& world) {
  Close();
  written.clear();
  std::error_code error;
  std::filesystem::remove_all(mended.parent_path(), error);
  std::filesystem::create_directory(mended.parent_path(), error);
  {
    Store other(mended.parent_path());
    other.Open();
    if (!other.Write(world))
      return Log::Error(fmt::format("[Server] {} is damaged, and cannot be mended now.", file.string()));
  }
  SetAside(file);
  Open();
}

bool Store::Run(const char* statement) {
  return sqlite3_exec(base, statement, nullptr, nullptr, nullptr) == SQLITE_OK;
}

bool Store::Begin() { return isWriting || (isWriting = Run("begin immediate")); }

bool Store::Write(World& world) {
  bool done = !inVain || Begin();
  world.Fields([&](const char* kind, auto& member) {
    if constexpr (MapByText<std::decay_t<decltype(member)>>)
      for (auto& id : member.edited) {
        auto* row = member.Find(id);
        done = done && (row ? Put(kind, id, WriteJson(Save(*row))) : Remove(kind, id));
      }
    else
      done = done && Put(kind, "", WriteJson(Save(member)));
  });
  if (isWriting) {
    done = done && Run("commit");
    if (!done) Run("rollback");
    isWriting = false;
    isTidy = false;
  }
  Tidy();
  Reserve();
  if (done)
    Clear(world);
  else
    written.clear();
  inVain = !done;
  return done;
}

bool Store::Put(const std::string& kind, const std::string& id, const std::string& data) {
  size_t hash = std::hash<std::string>()(data);
  if (std::exchange(written[Key(kind, id)], hash) == hash) return true;
  return Begin() && Do(put, {kind, id, data});
}

bool Store::Remove(const std::string& kind, const std::string& id) {
  written.erase(Key(kind, id));
  return Begin() && Do(remove, {kind, id});
}

void Store::Tidy() {
  using namespace std::chrono;
  bool isLong = logged > kLongestLog * kLoggedPage;
  if (tidying.valid()) {
    if (tidying.wait_for(0s) != std::future_status::ready) return;
    isTidy = tidying.get() && isTidy;
    // While changes keep coming the log would never begin anew. Little is left of it now: everybody waits for
    // that, and for nobody who reads the file.
    isHeldUp = isLong && !BringOver(base, SQLITE_CHECKPOINT_RESTART);
    isTidy = isTidy || (isLong && !isHeldUp);
    isLong = false;
  }
  if (isTidy || ((!isLong || isHeldUp) && steady_clock::now() < tidied + 1s)) return;
  tidied = steady_clock::now();
  isTidy = true;
  tidying = std::async(std::launch::async, [file = file] {
    sqlite3* other = OpenBase(file);
    // Until it has read something, a connection doesn't know of the log, and brings nothing over.
    sqlite3_exec(other, "select count(*) from sqlite_schema", nullptr, nullptr, nullptr);
    bool done = BringOver(other, SQLITE_CHECKPOINT_PASSIVE);
    sqlite3_close(other);
    return done;
  });
}

// The log gets its room before anything goes into it. So a full disk is known before somebody has paid.
void Store::Reserve() {
  if (!base || logged + kReserve <= reserved) return;
  int64_t wish = (logged / kReserve + 2) * kReserve;
  int log = open(With(file, "-wal").c_str(), O_RDWR | O_CLOEXEC);
  // Where there is less, an attempt would take all that is left, and nobody could write any more.
  std::error_code none;
  bool fits = std::filesystem::space(file, none).available >= static_cast<uintmax_t>(wish - reserved);
  bool had = fits && log >= 0 && (fallocate(log, 0, 0, wish) == 0 || errno == EOPNOTSUPP);
  std::string why = had ? "" : std::generic_category().message(fits ? errno : ENOSPC);
  if (log >= 0) close(log);
  if (had) reserved = wish;
  if (had == std::exchange(hasRoom, had)) return;
  if (had)
    Log::Info("[Server] There is room for the world again: players can do everything.");
  else
    Log::Error(
        fmt::format("[Server] There is no room for the world at {}: {}. Until there is, nobody can buy or "
                    "change anything.",
                    file.string(), why));
}

}  // namespace dev_server
