#include "platform/Chance.h"

std::mt19937& platform::Chance() {
  static std::mt19937 generator{std::random_device()()};
  return generator;
}
