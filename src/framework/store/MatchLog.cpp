#include "framework/store/MatchLog.h"

#include <charconv>
#include <sstream>

#include "framework/util/Numbers.h"
#include "framework/util/Util.h"

namespace framework {
namespace {

std::optional<Bytes> FromHex(std::string_view hex) {
  if (hex.size() % 2) return std::nullopt;
  Bytes bytes(hex.size() / 2);
  for (size_t i = 0; i < bytes.size(); ++i) {
    auto digits = hex.substr(2 * i, 2);
    auto [end, error] = std::from_chars(digits.data(), digits.data() + 2, bytes[i], 16);
    if (error != std::errc() || end != digits.data() + 2) return std::nullopt;
  }
  return bytes;
}

}  // namespace

std::optional<MatchLog> MatchLog::Read(const std::filesystem::path& file) {
  std::ifstream stream(file);
  MatchLog log;
  for (std::string line; std::getline(stream, line);) {
    if (line.size() < 3 || stream.eof()) break;
    std::string rest = line.substr(2);
    if (line[0] == 'M') {
      log.match = ParseJsonObject(rest);
    } else if (line[0] == 'F') {
      auto frame = FromHex(rest);
      if (!frame) break;
      log.frames.push_back(std::move(*frame));
    } else if (line[0] == 'H') {
      RoundHash hash;
      if (!(std::istringstream(rest) >> hash.playerId >> hash.round >> hash.hash)) break;
      log.hashes.push_back(std::move(hash));
    } else if (line[0] == 'E') {
      log.end = ParseFloat(rest);
    } else {
      break;
    }
  }
  if (log.match.empty()) return std::nullopt;
  return log;
}

void MatchLog::Write(const std::filesystem::path& file) const {
  MatchLogWriter writer(file, match);
  for (const Bytes& frame : frames) writer.Frame(frame);
  for (const RoundHash& hash : hashes) writer.Hash(hash.playerId, hash.round, hash.hash);
  if (end) writer.End(*end);
}

MatchLogWriter::MatchLogWriter(const std::filesystem::path& path, const JsonObject& match) {
  std::error_code error;
  std::filesystem::create_directories(path.parent_path(), error);
  file.open(path, std::ios::trunc);
  file << "M " << WriteJson(match) << '\n';
}

void MatchLogWriter::Frame(ByteView inner) {
  if (file.is_open()) file << "F " << Util::BytesToHex(inner) << std::endl;
}

void MatchLogWriter::Hash(int playerId, int round, std::string_view hash) {
  if (file.is_open()) file << "H " << playerId << ' ' << round << ' ' << hash << '\n';
}

void MatchLogWriter::End(float time) {
  if (!file.is_open()) return;
  file << "E " << PlainNumber(time) << '\n';
  file.close();
}

}  // namespace framework
