// Creates the components that live as long as the app: chat rooms, voice rooms, the phone gate.
#pragma once

namespace social {

void MakeKeptObjects();

}  // namespace social
