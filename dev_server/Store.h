// Where the world is kept: a file with a row for each account, clan, room and order, so that a save writes
// only what has changed. However the server ends, all of a save is there or nothing of it.
#pragma once

#include <filesystem>
#include <future>

#include "dev_server/World.h"

struct sqlite3;
struct sqlite3_stmt;

namespace dev_server {

class Store {
 public:
  explicit Store(const std::filesystem::path& folder);
  ~Store();
  Store(const Store&) = delete;

  // What can't be read is set aside for whoever wants to mend it, and the world stays empty.
  void Read(World& world);
  // What was edited since the last time. False when it can't be written; then the next call tries again.
  bool Write(World& world);

 private:
  void Open();
  void Close();
  int ReadRows(World& world);  // what SQLite ended with
  bool ReadText(World& world);
  bool Run(const char* statement);
  bool Begin();
  bool Put(const std::string& kind, const std::string& id, const std::string& data);
  bool Remove(const std::string& kind, const std::string& id);
  void Tidy();

  const std::filesystem::path file, text;  // everything was one text once
  sqlite3* base = nullptr;
  sqlite3_stmt *put = nullptr, *remove = nullptr;
  std::unordered_map<std::string, size_t> written;  // hashes of what the rows hold
  bool isWriting = false;                           // since the first row that has changed
  bool inVain = true;                               // the last save: this one tries in any case
  std::future<void> tidying;
  std::chrono::steady_clock::time_point tidied;
};

}  // namespace dev_server
