// What the tests of the services share.
#pragma once

#include "tests/server_client/core/ServerStand.h"

namespace server_client {

// Ways to ask a service and to hear its events.
class AskingTest : public ServerClientTest {
 protected:
  // What a call hands to its callback: Ask<Redeem::Result>([](auto done) { Redeem::Use("NOROOZ", done); })
  template <class T>
  T Ask(const std::function<void(Callback<const T&>)>& call) {
    std::optional<T> result;
    call(Into(result));
    EXPECT_TRUE(Until([&] { return result.has_value(); }));
    return result ? *result : T();
  }
  // The same for callbacks that only hear whether it was done: it must be.
  void Ask(const std::function<void(Callback<bool>)>& call) {
    int calls = 0;
    call(Bind(*stand, [&](bool done) { calls += done; }));
    EXPECT_TRUE(Until([&] { return calls == 1; }));
  }
  template <class T>
  Callback<const T&> Into(std::optional<T>& place) {
    return Bind(*stand, [&place](const T& value) { place.emplace(value); });
  }

  // Notes each event as one line.
  template <class... Args, class F>
  void Note(Event<Args...>& event, F line) {
    event.Add(Bind(*stand, [this, line](Args... args) { heard.push_back(line(args...)); }));
  }
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }

 private:
  std::vector<std::string> heard;
};

// An online client, and a server that answers as the test says.
class ServicesTest : public AskingTest {
 protected:
  ServicesTest() { GoOnline(); }

  // Every request of that name gets this answer.
  void Answer(std::string_view name, std::string_view result) {
    stand->answers[std::string(name)] = [result = ParseJsonObject(result)](auto&) { return result; };
  }
  void Push(std::string_view text) {
    stand->Push(text);
    Settle();
  }
  // Logs in anew with something else in the content.
  void LogIn(std::string_view more) {
    stand->answers["Content"] = [more = ParseJsonObject(more)](auto&) {
      JsonObject content = SmallContent();
      for (auto& member : more) content[member.key()] = member.value();
      return content;
    };
    QuarnServer::Disconnect(false);
    Settle();
    GoOnline();
  }
};

}  // namespace server_client
