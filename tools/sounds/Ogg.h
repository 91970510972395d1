// Ogg Vorbis files that are the same, byte for byte, when the sound is.
#pragma once

#include <string>

#include "tools/sounds/Sound.h"

bool WriteOgg(const std::string& file, const Sound& left, const Sound& right);
