// The window's events become touches, keys and typed text.
#include "platform/input/WindowInput.h"

#include <SDL2/SDL.h>

#include "platform/draw/Graphic.h"
#include "platform/draw/WindowEvents.h"
#include "platform/input/Input.h"

namespace platform::Input {
namespace {

Vec2 Place(float x, float y) { return Display::ScreenToCanvas(Display::EventToScreen({x, y})); }
Vec2 Place(const SDL_TouchFingerEvent& finger) {
  Vec2 window = Display::WindowSize();
  return Place(finger.x * window.x, finger.y * window.y);
}

// The system numbers fingers as it likes; here they count from 0.
int FingerId(SDL_FingerID finger, bool ends) {
  static std::map<SDL_FingerID, int> down;
  auto known = down.find(finger);
  int id = 0;
  if (known != down.end()) {
    id = known->second;
  } else {
    while (std::ranges::any_of(down, [&](auto& entry) { return entry.second == id; })) ++id;
    down[finger] = id;
  }
  if (ends) down.erase(finger);
  return id;
}

Key KeyOf(SDL_Keycode code) {
  switch (code) {
    case SDLK_AC_BACK: return Key::Escape;
    case SDLK_KP_ENTER: return Key::Enter;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    default: break;
  }
  if (code >= SDLK_a && code <= SDLK_z) return static_cast<Key>(code - SDLK_a + 'A');
  return code > 0 && code <= 127 ? static_cast<Key>(code) : Key::None;
}

// Shortcuts stand on the same keys whatever the keyboard writes: with Persian letters too, C is where C is.
Key KeyOf(const SDL_Keysym& sym) {
  if ((sym.mod & KMOD_CTRL) && sym.scancode >= SDL_SCANCODE_A && sym.scancode <= SDL_SCANCODE_Z)
    return static_cast<Key>(sym.scancode - SDL_SCANCODE_A + 'A');
  return KeyOf(sym.sym);
}

void Take(const SDL_Event& event) {
  // A Persian keyboard sends a letter with a shortcut too, which would take the place
  // of what was just selected.
  static bool isShortcut = false;
  switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
      if (event.button.button != SDL_BUTTON_LEFT || event.button.which == SDL_TOUCH_MOUSEID) return;
      return PointerDown(Pointer::kMouse, Place(event.button.x, event.button.y));
    case SDL_MOUSEBUTTONUP:
      if (event.button.button != SDL_BUTTON_LEFT || event.button.which == SDL_TOUCH_MOUSEID) return;
      return PointerUp(Pointer::kMouse, Place(event.button.x, event.button.y));
    case SDL_MOUSEMOTION:
      if (!(event.motion.state & SDL_BUTTON_LMASK) || event.motion.which == SDL_TOUCH_MOUSEID) return;
      return PointerMove(Pointer::kMouse, Place(event.motion.x, event.motion.y));
    case SDL_MOUSEWHEEL: {
      int x = 0, y = 0;
      SDL_GetMouseState(&x, &y);
      return Wheel(Place(x, y), {event.wheel.preciseX, event.wheel.preciseY});
    }
    case SDL_FINGERDOWN: return PointerDown(FingerId(event.tfinger.fingerId, false), Place(event.tfinger));
    case SDL_FINGERMOTION: return PointerMove(FingerId(event.tfinger.fingerId, false), Place(event.tfinger));
    case SDL_FINGERUP: return PointerUp(FingerId(event.tfinger.fingerId, true), Place(event.tfinger));
    case SDL_KEYDOWN: {
      auto& sym = event.key.keysym;
      isShortcut = (sym.mod & KMOD_CTRL) && !(sym.mod & KMOD_ALT);
      // Held down, these would close or send one thing after the other.
      if (event.key.repeat && (KeyOf(sym) == Key::Escape || KeyOf(sym) == Key::Enter)) return;
      return KeyDown({KeyOf(sym), (sym.mod & KMOD_SHIFT) != 0, (sym.mod & KMOD_CTRL) != 0});
    }
    case SDL_KEYUP: isShortcut = false; return;
    case SDL_TEXTINPUT:
      if (!isShortcut) Type(event.text.text);
      return;
    case SDL_TEXTEDITING: return Compose(event.edit.text);
    default: return;
  }
}

bool HasWindow() { return Display::IsOpen() && !Display::IsHeadless(); }

}  // namespace

void ReadWindow() { Display::PollEvents(Take); }

void ExpectText(bool on) {
  if (!HasWindow()) return;
  if (on)
    SDL_StartTextInput();
  else
    SDL_StopTextInput();
}

void ShowWhereTextGoes(const Rect& place) {
  if (!HasWindow()) return;
  float scale = Display::PixelsPerUnit();
  Vec2 from = Display::ScreenToEvent(Vec2{place.x, place.Top()} * scale);
  Vec2 to = Display::ScreenToEvent(Vec2{place.Right(), place.y} * scale);
  SDL_Rect rect{static_cast<int>(from.x), static_cast<int>(from.y), static_cast<int>(to.x - from.x),
                static_cast<int>(to.y - from.y)};
  SDL_SetTextInputRect(&rect);
}

}  // namespace platform::Input
