// What lives as long as the app: the rooms of chats and voices, and the phone gate.
#pragma once

namespace social {

void MakeKeptObjects();

}  // namespace social
