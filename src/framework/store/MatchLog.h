// A match as the server relayed it, so that it can be played again: the stand-in server writes one file for
// each match, and whoever hunts a client that falls out of step reads them.
//
// A file is text, one entry a line, each beginning with a letter:
//   M {"Id":"m-0001","ModeName":"Coup","Config":{...},"Members":[...]}   first: which match this is
//   F 010000c03f03000000...    a frame to every member, in hexadecimal: relayed calls (first byte 1) and
//                              messages (2) just as clients get them, with the server's time in the four
//                              bytes after the first
//   H 3 1 00ab12ff             player 3 ended round 1 with this hash
//   E 412.5                    last: the server's time when the match ended; missing when the server was
//                              stopped
// Frames of time alone aren't written: every pace that clients could see leads to the same match.
#pragma once

#include <filesystem>
#include <fstream>
#include <optional>

#include "framework/util/Bytes.h"
#include "platform/Json.h"

namespace framework {

struct MatchLog {
  struct RoundHash {
    int playerId = 0, round = 0;
    std::string hash;
  };
  JsonObject match;
  std::vector<Bytes> frames;
  std::vector<RoundHash> hashes;
  std::optional<float> end;

  // None where the file is missing or begins with no match. A line cut short by a crash ends the reading.
  static std::optional<MatchLog> Read(const std::filesystem::path& file);
  void Write(const std::filesystem::path& file) const;
};

class MatchLogWriter {
 public:
  MatchLogWriter() = default;  // writes nothing
  MatchLogWriter(const std::filesystem::path& file, const JsonObject& match);
  void Frame(ByteView inner);  // is in the file at once, whatever becomes of the program
  void Hash(int playerId, int round, std::string_view hash);
  void End(float time);

 private:
  std::ofstream file;
};

}  // namespace framework
