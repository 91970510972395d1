// Telling the running server what to do: to misbehave, to change something, to say how it is. One line each,
// from the command line at start and over HTTP while it runs:
//
//   curl -d 'login ServerError' http://127.0.0.1:PORT/
//
// The answer is one JSON value.
#pragma once

#include "dev_server/Gate.h"

namespace dev_server {

class Control {
 public:
  // Without a gate, as in tests, there is no wire to fail.
  explicit Control(Server& server, Gate* gate = nullptr) : server(server), gate(gate) {}

  JsonObject Run(std::string_view line);
  static std::string Help();  // every command, one a line

  bool wantsToQuit = false;

 private:
  struct Words;
  struct Command;
  static const std::vector<Command>& Commands();

  void Network(Words& words);
  void Connections(Words& words);
  void Answers(Words& words);
  void Login(Words& words);
  void Maintenance(Words& words);
  void Version(Words& words);
  void Ban(Words& words);
  void Shadow(Words& words);
  void Sms(Words& words);
  void Voice(Words& words);
  void Time(Words& words);
  void Speed(Words& words);
  void Forward(Words& words);
  void Lose(Words& words);
  void Drop(Words& words);
  void Push(Words& words);
  void Get(Words& words);
  void Give(Words& words);
  void Win(Words& words);
  void Entity(Words& words);
  void Save(Words& words);
  void Quit(Words&) { wantsToQuit = true; }

  std::vector<Account*> People(const std::string& who);
  static double SecondsOf(const std::string& time);
  JsonObject Status();

  Server& server;
  Gate* gate;
  JsonObject answer;  // of the command that runs
};

}  // namespace dev_server
