#include "shell/login/LoginRoad.h"

namespace shell {

LoginRoad& LoginRoad::I() {
  static LoginRoad& road = *new LoginRoad;
  return road;
}

}  // namespace shell
