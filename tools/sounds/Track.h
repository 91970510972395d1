// Sounds mixed for two ears.
#pragma once

#include <string>

#include "tools/sounds/Sound.h"

class Track {
 public:
  Track() = default;  // as long as what is on it
  // A loop: what reaches past its end comes in again at its start.
  explicit Track(double seconds) : ears{Silence(seconds), Silence(seconds)}, loops(true) {}

  // `side` is -1 for left, 1 for right.
  void Add(double at, const Sound& sound, double loudness = 1, double side = 0);
  // Puts all of it into a room in which a clap is heard for so many seconds. At a share of 1 the room is as
  // loud as the sound itself.
  void Room(double share, double seconds);
  // Brings its loud and its quiet moments closer to each other: 0 not at all, 1 altogether.
  void Even(double share);

  // As Ogg with this loudness in LUFS: that of the whole if it loops, else of its loudest 0.4 seconds.
  bool Save(const std::string& file, double loudness) const;

 private:
  double Loudness() const;
  size_t Length() const;  // without the silence at the end

  Sound ears[2];
  bool loops = false;
};
