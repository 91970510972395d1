// Another program, started by this one and spoken to in lines.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace soak {

// This program's own file, to be started again, and its neighbours.
std::filesystem::path OwnFile();

class Program {
 public:
  // What it complains of is added to the file `errors`.
  Program(std::vector<std::string> arguments, const std::filesystem::path& errors);
  ~Program();  // it is killed, if it still runs
  Program(const Program&) = delete;

  void Say(std::string_view line);
  // The next line that it has said; none if there is nothing new.
  std::optional<std::string> Hear();
  int Output() const { return output; }  // for poll

  void Kill();    // at once, as a phone whose battery is empty
  bool Finish();  // waits for its end, and says whether that was a good one
  // Says nothing more to it, which ends it. Whether it ended well, and within so many seconds.
  bool Close(double seconds);
  bool HasEnded() const { return ended; }  // as seen by the last Hear

 private:
  int process = -1, input = -1, output = -1;
  std::string heard;
  bool ended = false;
};

// Sleeps until one of them says something, at most so long.
void WaitForAny(const std::vector<const Program*>& programs, double seconds);

}  // namespace soak
