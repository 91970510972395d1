#include "shell/menu/MenuParts.h"

namespace shell {

MenuParts& MenuParts::I() {
  static MenuParts& parts = *new MenuParts;
  return parts;
}

}  // namespace shell
