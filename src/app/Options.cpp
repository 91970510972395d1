#include "app/Options.h"

#include <charconv>
#include <cstdio>
#include <string_view>

namespace app {
namespace {

constexpr char kUsage[] =
    "dovi [--headless [--until SCENE [--shot FILE.png] [--timeout SECONDS]]]\n"
    "     [--data DIR] [--speed N] [--server ws://ADDRESS:PORT] [--trust FILE.pem]\n";

template <class Number>
bool ReadNumber(std::string_view text, Number& number) {
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() && number > 0;
}

}  // namespace

std::optional<Options> Options::Read(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    std::string_view name = arguments[i];
    if (name == "--headless") {
      options.headless = true;
      continue;
    }
    std::string_view value = i + 1 < count ? arguments[++i] : "";
    bool good = !value.empty();
    if (name == "--until")
      options.until = value;
    else if (name == "--shot")
      options.shot = value;
    else if (name == "--data")
      options.data = value;
    else if (name == "--server")
      options.server = value;
    else if (name == "--trust")
      options.trust = value;
    else if (name == "--speed")
      good = ReadNumber(value, options.speed);
    else if (name == "--timeout")
      good = ReadNumber(value, options.timeout);
    else
      good = false;
    if (good) continue;
    std::fprintf(stderr, "%s%.*s: unknown, or without a good value.\n", kUsage, int(name.size()),
                 name.data());
    return std::nullopt;
  }
  if (!options.shot.empty() && options.until.empty()) {
    std::fprintf(stderr, "%s--shot needs --until: the picture is of that scene.\n", kUsage);
    return std::nullopt;
  }
  return options;
}

}  // namespace app
