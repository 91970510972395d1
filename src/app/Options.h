// The options of the command line.
#pragma once

#include <optional>
#include <string>

namespace app {

struct Options {
  bool headless = false;
  std::string until;    // headless: the scene at which to stop
  std::string shot;     // headless: the picture to save there
  std::string data;     // the folder for this player's data
  int speed = 1;        // so many steps of 1/60 s in each frame
  std::string server;   // "ws://127.0.0.1:8090"
  std::string trust;    // a file with the certificate of a server on this machine
  double timeout = 30;  // headless: seconds until it gives up

  // None, after a line on the standard error, for an unknown option or one without its value.
  static std::optional<Options> Read(int count, char** arguments);
};

}  // namespace app
