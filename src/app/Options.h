// What the program can be told at its start.
#pragma once

#include <optional>
#include <string>

namespace app {

struct Options {
  bool headless = false;
  std::string until;    // headless: the scene at which to stop
  std::string shot;     // headless: the picture to save there
  std::string data;     // a folder of the player's own
  int speed = 1;        // frames of 1/60 second where one would run
  std::string server;   // "ws://127.0.0.1:8090"
  std::string trust;    // a file with the certificate of a server on this machine
  double timeout = 30;  // headless: seconds until it gives up

  // None, with a line on the standard error, where an option is unknown or lacks what it needs.
  static std::optional<Options> Read(int count, char** arguments);
};

}  // namespace app
