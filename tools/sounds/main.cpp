// Makes every sound and the music of the program: sounds assets/Sounds
#include <cstdio>
#include <filesystem>

#include "tools/sounds/Recipes.h"

namespace {

std::string folder;
bool failed = false;

void Finish(const std::string& name, double loudness, Track track,
            const std::function<void(Track&)>& recipe) {
  RestartNoise();
  recipe(track);
  if (track.Save(folder + "/" + name + ".ogg", loudness)) return;
  std::fprintf(stderr, "%s cannot be written.\n", name.c_str());
  failed = true;
}

}  // namespace

// All of them sound in one small room.
void Make(const std::string& name, double loudness, const std::function<void(Track&)>& recipe) {
  Finish(name, loudness, Track(), [&](Track& track) {
    recipe(track);
    track.Room(0.22, 0.3);
  });
}

void MakeLoop(const std::string& name, double loudness, double seconds,
              const std::function<void(Track&)>& recipe) {
  Finish(name, loudness, Track(seconds), recipe);
}

int main(int count, char** arguments) {
  if (count != 2 || arguments[1][0] == '-') return std::fputs("Usage: sounds FOLDER\n", stderr), 2;
  folder = arguments[1];
  std::filesystem::create_directories(folder);
  MakeScreens();
  MakeRewards();
  MakeTable();
  MakePalace();
  MakeMusic();
  return failed;
}
