// Pictures that will soon come into sight, drawn beside the frames on a thread of their own.
#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "platform/draw/Atlas.h"

namespace platform {

struct Draft {
  std::atomic<bool> isDone = false;
  Pixels pixels;  // once it is done
};

namespace Drafts {

// The urgent ones come first, the others in the order of asking. The work may touch nothing that other
// threads change.
std::shared_ptr<Draft> Begin(std::function<Pixels()> draw, bool isUrgent = false);
// Drops what hasn't begun. Must come before main returns; closing the display does it.
void Stop();

}  // namespace Drafts
}  // namespace platform
