// Joins the features to the menu, the login and the match table.
#pragma once

namespace app {

// Called once before the first scene; tests call it again after resetting their host.
void JoinFeatures();

}  // namespace app
