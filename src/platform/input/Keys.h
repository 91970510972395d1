// Keys and typed text, as the selected object receives them.
#pragma once

#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

enum class Key {
  None = 0,
  Backspace = 8,
  Tab = 9,
  Enter = 13,
  Escape = 27,
  Space = 32,
  A = 'A',
  C = 'C',
  G = 'G',
  H = 'H',
  J = 'J',
  T = 'T',
  V = 'V',
  X = 'X',
  Z = 'Z',
  Delete = 127,
  Left = 256,
  Right,
  Up,
  Down,
  Home,
  End,
};

struct KeyPress {
  Key key = Key::None;
  bool shift = false;
  bool control = false;
};

class KeyHandler {
 public:
  virtual ~KeyHandler() = default;
  virtual void OnKey(const KeyPress&) {}
  virtual void OnText(std::string_view) {}  // finished letters
  // What an input method is still composing, to be shown at the caret; empty when it is done or given up.
  virtual void OnComposition(std::string_view) {}
};

}  // namespace platform
