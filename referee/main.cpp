// The game server's referee: prints who has won the match whose log it reads, as framework/store/MatchLog.h
// describes it: referee <LOG
#include <unistd.h>

#include <iostream>

#include "platform/Log.h"
#include "platform/device/Folders.h"
#include "referee/Referee.h"

int main() {
  constexpr unsigned kLongest = 20;  // seconds: an hour at the table takes a tenth of one
  alarm(kLongest);
  platform::Folders::SetData("/proc/self");  // it keeps nothing
  platform::Log::SetConsole(false);
  auto log = framework::MatchLog::Read("/dev/stdin");
  if (!log) return 2;
  std::cout << platform::WriteJson(referee::ResultOf(*log)) << std::endl;
  _exit(0);
}
