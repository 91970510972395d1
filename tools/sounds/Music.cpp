#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"

namespace {

// No two phrases are played by the same hands with the same force, so that a loop is long in coming round.
struct Phrase {
  const Mode& mode;
  double force;
  const char* santur = "";
  const char* tar = "";
  const char* ney = "";
  const char* open = "";  // the tar's low strings
  const char* drum = "";
};

struct Piece {
  double beat;
  int beats;      // of a phrase
  double ground;  // the mode's first step for the santur and the ney; the tar sits an octave lower
  double second;  // what the bows take in turn with it, as a ratio
  std::vector<Phrase> phrases;
};

double Length(const Piece& piece) {
  return piece.beat * piece.beats * static_cast<double>(piece.phrases.size());
}

void Perform(Track& t, const Piece& piece) {
  const double high = piece.ground, low = high / 2, phrase = piece.beat * piece.beats;
  double at = 0;
  for (auto& [mode, force, santur, tar, ney, open, drum] : piece.phrases) {
    Play(t, at, piece.beat, {Santur, high, 0.42 * force, -0.3}, mode, santur);
    Play(t, at, piece.beat, {Tar, low, 0.52 * force, 0.35}, mode, tar);
    Play(t, at, piece.beat, {Tar, low, 0.3 * force, 0}, mode, open);
    Beat(t, at, piece.beat, 0.28 * force, drum);
    at += phrase;
  }
  t.Even(0.35);
  at = 0;
  for (auto& part : piece.phrases) {
    Sing(t, at, piece.beat, high, part.mode, part.ney);
    // Two bows swell and die away by turns, where the drum is silent.
    if (!*part.drum) {
      t.Add(at, Bow(low, phrase), 0.06, -0.3);
      t.Add(at + phrase / 2, Bow(low * piece.second, phrase), 0.045, 0.3);
    }
    at += phrase;
  }
  t.Room(0.4, 2);
}

// Shur, six beats to a bar. What the first phrase climbs, the second comes down in the same steps; each time
// they come back, they are told a little differently.
const char* const kCalm = "1 . . 4, . . | 1 . . . . 4, | 1 . . 4, . . | 1 . . . . .";
const char* const kFlow = "1 . 4, 1 . . | 1 . 4, 1 . . | 4, . 1 4 . . | 1 . . 4, . .";
const char* const kStep = "1 . . 1 . 4, | 3, . . 3, . . | 4, . . 4, . 1 | 1 . . . . .";
const Piece kMenu = {.beat = 0.4,
                     .beats = 24,
                     .ground = kD,
                     .second = 4. / 3,
                     .phrases = {
                         {.mode = kShur,
                          .force = 0.75,
                          .santur = "1 - 2 3 - 2 | ^3 - 4 3 - - | 4 - 5 4 - 3 | 4~ - - - . .",
                          .open = kCalm},
                         {.mode = kShur,
                          .force = 0.85,
                          .santur = "5 - 4 3 - 4 | ^3 - 2 3 - - | 2 - 3 2 - 1 | 1 - - - . .",
                          .open = kCalm,
                          .drum = "...... ...t.. D..... D..t.."},
                         {.mode = kShur,
                          .force = 1.05,
                          .santur = "5 - 6 5 - 4 | 5 - 7 ^6 - - | 1' - 7 6 - 65 | 5~ - - - . .",
                          .open = kFlow,
                          .drum = "D.td.. D.td.. D.td.. D..t.."},
                         {.mode = kShurHome,
                          .force = 0.95,
                          .tar = "5 - 6 5 - 4 | 5 - 4 ^3 - - | 4 - 3 2 34 3 | 2 - - 1 - .",
                          .open = kFlow,
                          .drum = "D.td.. D..t.. D.td.. D....."},
                         // The drum rests, and the ney tells it to itself.
                         {.mode = kShur,
                          .force = 0.65,
                          .santur = ". . . . . . | . . . . . . | . . . . 1 - | 4, - - - . .",
                          .ney = "4 - - - - 3 | ^4 - - - - . | 5 - - 4 - 3 | 4 - - - . ."},
                         {.mode = kShur,
                          .force = 0.85,
                          .santur = "4 - - - 3 4 | ^5 - - 4 - - | 3 - - - 2 3 | 4 - - - . .",
                          .open = kCalm,
                          .drum = "D..... ...t.. D..... ...t.."},
                         {.mode = kShur,
                          .force = 1,
                          .tar = "3 - - - 2 3 | ^4 - - 3 - - | 2 - 1 7, - 1 | 2 - - - . .",
                          .open = kStep,
                          .drum = "D..t.. ...t.. D..t.. D.t.t."},
                         {.mode = kShur,
                          .force = 1.1,
                          .santur = "1 - 23 3 - 2 | 34 3 4 3 - - | ^4 - 5 43 - 3 | 4~ - - - . .",
                          .tar = "1 - - 3 - - | 3 - - 3 - - | 4 - - 4 - - | 4 - - - . .",
                          .open = kFlow,
                          .drum = "D.td.. D.td.. D.tdt. D..t.."},
                         {.mode = kShurHome,
                          .force = 0.9,
                          .santur = "5 - 4 3 - 34 | ^3 - 2 3 - - | 2 - 3 2 - 7, | 1 - - - - -",
                          .tar = "5 - - 3 - - | 3 - - 3 - - | 2 - - 2 - - | 1 - - - - -",
                          .open = kCalm,
                          .drum = "D..t.. D..... D..t.. ......"},
                         {.mode = kShur,
                          .force = 0.8,
                          .tar = ". . . 1 - 7, | 1 - - . . . | . . . 4, - 7, | 1 - - - . .",
                          .ney = "1 - - - . . | . . . 3 - 2 | 1 - - . . . | . . . . . ."},
                     }};

// Mahur, eight beats to a bar, with more room between the words: people are thinking. In the middle it looks
// over to Delkash.
const char* const kStill = "1 . . . 5, . . . | 1 . . . . . 5, . | 1 . . . 5, . . . | 1 . . . . . . .";
const char* const kSparse = "1 . . . . . . . | . . . . 5, . . . | 1 . . . . . . . | . . . . . . . .";
const Piece kTable = {
    .beat = 0.44,
    .beats = 32,
    .ground = kG,
    .second = 3. / 2,
    .phrases = {
        {.mode = kMahur,
         .force = 0.9,
         .tar = "1 - - 2 3 - - - | 3 - 2 3 ^4 - - - | 5 - - 4 3 - 2 - | 3 - - - . . . .",
         .open = kSparse},
        {.mode = kMahur,
         .force = 0.9,
         .santur = "5 - - 4 3 - - - | 4 - 3 2 ^3 - - - | 2 - - 3 2 - 7, - | 1 - - - . . . .",
         .open = kStill,
         .drum = "D....... ....t... D....... ........"},
        {.mode = kMahur,
         .force = 0.6,
         .santur = ". . . . . . . . | . . . . . . 3 - | 2 - - - . . . . | . . . . 1 - - -",
         .ney = "3 - - - - - 4 - | 5 - - - - . . . | . . . . 4 - 3 - | 2 - - - . . . ."},
        {.mode = kDelkash,
         .force = 1,
         .tar = "5 - - 6 7 - - - | 7 - 6 7 ^1' - - - | 7 - - 6 5 - 6 - | 5 - - - . . . .",
         .open = kStill,
         .drum = "D....... ....t... D....... ....t..."},
        {.mode = kDelkash,
         .force = 1.05,
         .santur = "5 - - 6 5 - - - | 4 - 5 6 ^5 - - - | 4 - - 5 4 - 3 - | 4~ - - - . . . .",
         .open = kStill,
         .drum = "D....... ....t... D.....t. ........"},
        {.mode = kDelkash,
         .force = 0.55,
         .tar = ". . . . . . . . | . . . . 5 - - - | . . . . . . . . | . . 4 - 3 - - -",
         .ney = "5 - - - 6 - 5 - | 4 - - - . . . . | 5 - - 4 3 - - - | 4 - . . . . . ."},
        {.mode = kMahur,
         .force = 0.95,
         .tar = "1' - - 7 6 - - - | 5 - 6 5 ^4 - - - | 3 - - 4 3 - 2 - | 2 - - - . . . .",
         .open = kStill,
         .drum = "D....... ....t... D....... ....t..."},
        {.mode = kMahur,
         .force = 0.8,
         .santur = "3 - - - 2 - - - | 1 - 2 3 ^2 - - - | 1 - - - 7, - 2 - | 1 - - - - - - -",
         .open = kSparse,
         .drum = "D....... ........ D....... ........"},
    }};

}  // namespace

void MakeMusic() {
  MakeLoop("MenuMusic", kMusic, Length(kMenu), [](Track& t) { Perform(t, kMenu); });
  MakeLoop("TableMusic", kMusic, Length(kTable), [](Track& t) { Perform(t, kTable); });
}
