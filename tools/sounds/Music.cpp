#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"

namespace {

struct Phrase {
  const Mode& mode;
  const char* santur;
  const char* tar;
  const char* open;  // the tar's low strings
  const char* drum;
};

struct Piece {
  double beat;
  int beats;      // of a phrase
  double ground;  // the mode's first step for the santur; the tar sits an octave lower
  double second;  // what the bows take in turn with it, as a ratio
  std::vector<Phrase> phrases;
};

double Length(const Piece& piece) {
  return piece.beat * piece.beats * static_cast<double>(piece.phrases.size());
}

void Perform(Track& t, const Piece& piece) {
  const double high = piece.ground, low = high / 2, phrase = piece.beat * piece.beats;
  double at = 0;
  for (auto& [mode, santur, tar, open, drum] : piece.phrases) {
    Play(t, at, piece.beat, {Santur, high, 0.4, -0.3}, mode, santur);
    Play(t, at, piece.beat, {Tar, low, 0.5, 0.35}, mode, tar);
    Play(t, at, piece.beat, {Tar, low, 0.3, 0}, mode, open);
    Beat(t, at, piece.beat, 0.3, drum);
    at += phrase;
  }
  t.Even(0.5);
  // Under it two bows take turns: each swells while the other dies away.
  for (at = 0; at < Length(piece) - 1; at += phrase) {
    t.Add(at, Bow(low, phrase), 0.065, -0.3);
    t.Add(at + phrase / 2, Bow(low * piece.second, phrase), 0.05, 0.3);
  }
  t.Room(0.5, 2.4);
}

// Shur, six beats to a bar. What the first phrase climbs, the second comes down in the same steps.
const char* const kCalm = "1 . . 4, . . | 1 . . 4, . . | 1 . . 4, . . | 1 . . . . .";
const char* const kFlow = "1 . 4, 1 . . | 1 . 4, 1 . . | 4, . 1 4 . . | 1 . . 4, . .";
const Piece kMenu = {
    .beat = 0.4,
    .beats = 24,
    .ground = kD,
    .second = 4. / 3,
    .phrases = {
        {kShur, "1 - 2 3 - 2 | ^3 - 4 3 - - | 4 - 5 4 - 3 | 4~ - - - . .", "", kCalm,
         "D..t.. D..... D..t.. D....."},
        {kShur, "5 - 4 3 - 4 | ^3 - 2 3 - - | 2 - 3 2 - 1 | 1 - - - . .", "", kCalm,
         "D..t.. D..t.. D..t.. D....."},
        {kShur, "5 - 6 5 - 4 | 5 - 7 ^6 - - | 1' - 7 6 - 65 | 5~ - - - . .", "", kFlow,
         "D.td.. D.td.. D.td.. D..t.."},
        {kShurHome, "", "5 - 6 5 - 4 | 5 - 4 ^3 - - | 4 - 3 2 34 3 | 2 - - 1 - .", kFlow,
         "D.td.. D.td.. D.td.. D....."},
        {kShur, "", "4 - - - 3 4 | ^5 - - 4 - - | 3 - - - 2 3 | 4 - - - . .", kCalm,
         "D..... ...t.. D..... ...t.."},
        {kShur, "3 - - - 2 3 | ^4 - - 3 - - | 2 - 1 7, - 1 | 2 - - - . .", "", kCalm,
         "D..... ...t.. D..... ...t.."},
        {kShur, "1 - 2 3 - 2 | ^3 - 4 3 - - | 4 - 5 4 - 3 | 4~ - - - . .",
         "1 - - 3 - - | 3 - - 3 - - | 4 - - 4 - - | 4 - - - . .", kFlow, "D.td.. D.td.. D.td.. D..t.."},
        {kShurHome, "5 - 4 3 - 4 | ^3 - 2 3 - - | 2 - 3 2 - 7, | 1 - - - - -",
         "5 - - 3 - - | 3 - - 3 - - | 2 - - 2 - - | 1 - - - - -", kCalm, "D..t.. D..... D..... ......"},
    }};

// Mahur, eight beats to a bar, with more room between the words: people are thinking. In the middle it looks
// over to Delkash.
const char* const kStill = "1 . . . 5, . . . | 1 . . . 5, . . . | 1 . . . 5, . . . | 1 . . . . . . .";
const Piece kTable = {
    .beat = 0.44,
    .beats = 32,
    .ground = kG,
    .second = 3. / 2,
    .phrases = {
        {kMahur, "", "1 - - 2 3 - - - | 3 - 2 3 ^4 - - - | 5 - - 4 3 - 2 - | 3 - - - . . . .", kStill,
         "D....... ....t... D....... ........"},
        {kMahur, "5 - - 4 3 - - - | 4 - 3 2 ^3 - - - | 2 - - 3 2 - 7, - | 1 - - - . . . .", "", kStill,
         "D....... ....t... D....... ........"},
        {kDelkash, "", "5 - - 6 7 - - - | 7 - 6 7 ^1' - - - | 7 - - 6 5 - 6 - | 5 - - - . . . .", kStill,
         "D....... ....t... D....... ....t..."},
        {kDelkash, "5 - - 6 5 - - - | 4 - 5 6 ^5 - - - | 4 - - 5 4 - 3 - | 4~ - - - . . . .", "", kStill,
         "D....... ....t... D....... ........"},
        {kMahur, "", "1' - - 7 6 - - - | 5 - 6 5 ^4 - - - | 3 - - 4 3 - 2 - | 2 - - - . . . .", kStill,
         "D....... ....t... D....... ....t..."},
        {kMahur, "3 - - - 2 - - - | 1 - 2 3 ^2 - - - | 1 - - - 7, - 2 - | 1 - - - - - - -", "", kStill,
         "D....... ....t... D....... ........"},
    }};

}  // namespace

void MakeMusic() {
  MakeLoop("MenuMusic", kMusic, Length(kMenu), [](Track& t) { Perform(t, kMenu); });
  MakeLoop("TableMusic", kMusic, Length(kTable), [](Track& t) { Perform(t, kTable); });
}
