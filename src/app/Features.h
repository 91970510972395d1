// Where the features of the app take their places in the menu, on the way to it, and around a match.
#pragma once

namespace app {

// Once, before the first scene; tests call it after resetting their host.
void JoinFeatures();

}  // namespace app
