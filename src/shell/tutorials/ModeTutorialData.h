// The slides that explain a mode, from assets/Tutorials.json.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Picture.h"

namespace shell {

struct ModeTutorialData {
  struct Slide {
    Picture image;
    std::string text;
  };
  std::string modeName;  // of the playable tutorial
  std::string titleFa;
  std::vector<Slide> slides;

  // By the mode of a table; all tables of the plain game share one. Has no slides for an unknown mode.
  static ModeTutorialData Of(std::string_view tableMode);
  static bool Exists(std::string_view tableMode);
};

}  // namespace shell
