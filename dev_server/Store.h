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

  // A row that can't be read is left out, named in the log, and kept for whoever wants to mend it.
  void Read(World& world);
  // What was edited since the last time. False when it can't be written; then the next call tries again.
  bool Write(World& world);
  // Whether what players still want to do would be kept. While the disk is full only what they have begun is.
  bool HasRoom() const { return hasRoom; }

 private:
  void Open();
  void Close();
  int ReadRows(World& world);  // what SQLite ended with
  void Rebuild(World& world);
  bool Run(const char* statement);
  bool Begin();
  bool Put(const std::string& kind, const std::string& id, const std::string& data);
  bool Remove(const std::string& kind, const std::string& id);
  void Tidy();
  void Reserve();

  const std::filesystem::path file, mended;
  sqlite3* base = nullptr;
  sqlite3_stmt *put = nullptr, *remove = nullptr;
  std::unordered_map<std::string, size_t> written;  // hashes of what the rows hold
  bool isWriting = false;                           // since the first row that has changed
  bool inVain = true;                               // the last save: this one tries in any case
  bool isTidy = true;                               // the file has all that the log has
  bool isHeldUp = false;                            // it couldn't get all of it
  std::future<bool> tidying;
  std::chrono::steady_clock::time_point tidied;
  int64_t logged = 0, reserved = 0;  // bytes of the log: in use, and certain to be had
  bool hasRoom = true;
};

}  // namespace dev_server
