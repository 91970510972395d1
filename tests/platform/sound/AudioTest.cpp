#include "platform/sound/Audio.h"

#include <sndfile.h>

#include "../objects/Recorder.h"
#include "platform/device/Folders.h"

namespace platform {
namespace {

// A file of so many seconds, found by its path from the assets.
std::string MakeSound(const std::string& name, double seconds) {
  auto file = std::filesystem::temp_directory_path() / (name + std::to_string(getpid()));
  SF_INFO info{.samplerate = 8000, .channels = 1, .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS};
  SNDFILE* out = sf_open((file.string() + ".ogg").c_str(), SFM_WRITE, &info);
  std::vector<short> samples(static_cast<size_t>(seconds * 8000), 1000);
  sf_write_short(out, samples.data(), static_cast<sf_count_t>(samples.size()));
  sf_close(out);
  return std::filesystem::relative(file, Folders::Assets()).string();
}

// The same with a loudspeaker, here one that only keeps the time, and without.
class AudioTest : public WorldTest, public testing::WithParamInterface<bool> {
 protected:
  AudioTest() : path(MakeSound("sound", 1)) {
    setenv("ALSOFT_DRIVERS", "null", 1);
    if (GetParam()) EXPECT_TRUE(Audio::Open());
  }
  ~AudioTest() override {
    Audio::Close();
    std::filesystem::remove((Folders::Assets() / path).string() + ".ogg");
  }
  std::string path;
};

TEST_P(AudioTest, PlaysAsLongAsTheClipIs) {
  AudioSource source;
  AudioClip clip = AudioClip::Load(path);
  EXPECT_NEAR(clip.Length(), 1, 0.01);
  EXPECT_EQ(AudioClip::Load(path), clip);
  source.SetClip(clip);
  EXPECT_FALSE(source.IsPlaying());
  source.Play();
  Step(6);
  source.PlayOneShot(clip, 0.5f);
  source.SetMuted(true);  // runs on unheard
  EXPECT_TRUE(source.IsPlaying());
  source.Pause();
  Step(20);
  EXPECT_FALSE(source.IsPlaying());
  source.Play();  // goes on
  Step(3);
  EXPECT_TRUE(source.IsPlaying());
  Step(3);
  EXPECT_FALSE(source.IsPlaying());

  source.SetPitch(2);
  source.Play();
  Step(6);
  EXPECT_FALSE(source.IsPlaying());
  source.SetLoop(true);
  source.Play();
  Step(100);
  EXPECT_TRUE(source.IsPlaying());
  source.SetLoop(false);
  Step(6);
  EXPECT_FALSE(source.IsPlaying());
  source.Play();
  source.SetClip({});
  EXPECT_FALSE(source.IsPlaying());
  for (int i = 0; i < 600; ++i) source.PlayOneShot(clip);  // more than any device can play
  Audio::Close();
  source.Stop();
}

INSTANTIATE_TEST_SUITE_P(Loudspeaker, AudioTest, testing::Bool());

}  // namespace
}  // namespace platform
