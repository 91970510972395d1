#include "dev_server/Store.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <unistd.h>

#include "platform/device/Files.h"

namespace dev_server {
namespace {

constexpr int kLongestLog = 4000;  // pages

sqlite3* OpenBase(const std::filesystem::path& file) {
  sqlite3* base = nullptr;
  sqlite3_open_v2(file.c_str(), &base, SQLITE_OPEN_READWRITE, nullptr);
  sqlite3_busy_timeout(base, 2000);
  return base;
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

std::filesystem::path With(std::filesystem::path file, const char* ending) { return file += ending; }

}  // namespace

Store::Store(const std::filesystem::path& folder) : file(folder / "world.db"), text(folder / "world.json") {}

Store::~Store() { Close(); }

void Store::Open() {
  // It holds the players' tokens: only its owner may read it, and what SQLite puts beside it.
  if (int handle = open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600); handle >= 0) close(handle);
  base = OpenBase(file);
  // Changes go into a log beside the file first. Another thread brings them over: it waits for the disk, and
  // nobody else does.
  Run("pragma journal_mode = wal");
  Run("pragma synchronous = normal");
  Run("pragma wal_autocheckpoint = 0");
  Run("create table if not exists rows (kind text, id text, data text, primary key (kind, id))");
  sqlite3_prepare_v2(base, "insert or replace into rows values (?, ?, ?)", -1, &put, nullptr);
  sqlite3_prepare_v2(base, "delete from rows where kind = ? and id = ?", -1, &remove, nullptr);
}

void Store::Close() {
  if (tidying.valid()) tidying.wait();
  sqlite3_finalize(std::exchange(put, nullptr));
  sqlite3_finalize(std::exchange(remove, nullptr));
  sqlite3_close(std::exchange(base, nullptr));
}

void Store::Read(World& world) {
  Open();
  std::filesystem::path broken;
  if (int end = ReadRows(world); end == SQLITE_CORRUPT || end == SQLITE_NOTADB)
    broken = file;
  else if (end != SQLITE_DONE)  // it may be sound, so nothing must be written over it
    return Log::Error(fmt::format("[Server] {} cannot be opened now.", file.string())), Close();
  else if (world.accounts.empty() && !ReadText(world))
    broken = text;
  if (broken.empty()) return;
  Close();
  std::error_code error;
  for (auto part : {"", "-wal", "-shm"})
    std::filesystem::rename(With(broken, part), With(With(broken, ".broken"), part), error);
  Log::Error("[Server] The world's file cannot be read. It is now called " + broken.string() + ".broken.");
  world = {};
  written.clear();
  Open();
}

int Store::ReadRows(World& world) {
  sqlite3_stmt* row = nullptr;
  int end = sqlite3_prepare_v2(base, "select kind, id, data from rows", -1, &row, nullptr);
  while (row && (end = sqlite3_step(row)) == SQLITE_ROW) {
    std::string kind(Column(row, 0)), id(Column(row, 1)), data(Column(row, 2));
    auto json = ParseJson(data);
    if (!json) {
      end = SQLITE_CORRUPT;
      break;
    }
    written[kind + ">" + id] = std::hash<std::string>()(data);
    world.Fields([&](const char* name, auto& member) {
      if (kind != name) return;
      if constexpr (MapByText<std::decay_t<decltype(member)>>)
        Load(*json, member[id]);
      else
        Load(*json, member);
    });
  }
  sqlite3_finalize(row);
  Clear(world);
  return end & 0xff;
}

bool Store::ReadText(World& world) {
  std::error_code error;
  if (!std::filesystem::exists(text, error)) return true;
  auto json = ParseJson(Files::Read(text).value_or(""));
  if (!json || !json->is_object()) return false;
  Load(*json, world);
  for (const Json& report : List(json->get_object(), "Reports"))  // a list then
    Load(report, world.reports[world.NewId("report")]);
  return true;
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
    Tidy();
  }
  if (done)
    Clear(world);
  else
    written.clear();
  inVain = !done;
  return done;
}

bool Store::Put(const std::string& kind, const std::string& id, const std::string& data) {
  size_t hash = std::hash<std::string>()(data);
  if (std::exchange(written[kind + ">" + id], hash) == hash) return true;
  return Begin() && Do(put, {kind, id, data});
}

bool Store::Remove(const std::string& kind, const std::string& id) {
  written.erase(kind + ">" + id);
  return Begin() && Do(remove, {kind, id});
}

void Store::Tidy() {
  using namespace std::chrono;
  if (tidying.valid() && tidying.wait_for(0s) != std::future_status::ready) return;
  if (steady_clock::now() < tidied + 1s) return;
  tidied = steady_clock::now();
  tidying = std::async(std::launch::async, [file = file] {
    sqlite3* other = OpenBase(file);
    int length = 0;
    sqlite3_wal_checkpoint_v2(other, nullptr, SQLITE_CHECKPOINT_PASSIVE, &length, nullptr);
    // While changes keep coming the log grows: now and then they wait until it is empty.
    if (length > kLongestLog)
      sqlite3_wal_checkpoint_v2(other, nullptr, SQLITE_CHECKPOINT_RESTART, nullptr, nullptr);
    sqlite3_close(other);
  });
}

}  // namespace dev_server
