#include "platform/sound/Audio.h"

#include <AL/al.h>
#include <fcntl.h>
#include <sndfile.h>
#include <sys/stat.h>

#include <thread>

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

// How many sounds come out of the loudspeaker.
int Heard() {
  int count = 0;
  for (ALuint source = 1; source <= 64; ++source) {
    ALint state = 0;
    if (alIsSource(source)) alGetSourcei(source, AL_SOURCE_STATE, &state);
    count += state == AL_PLAYING;
  }
  return count;
}

TEST_P(AudioTest, IsHeardAsSoonAsItsFileIsRead) {
  AudioSource source;
  source.SetClip(AudioClip::Load(path));
  source.Play();
  int expected = GetParam() ? 1 : 0;
  for (int i = 0; i < 1000 && Heard() < expected; ++i) {
    Step(1, 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(Heard(), expected);
  source.PlayOneShot(source.Clip());  // at once, now
  EXPECT_EQ(Heard(), 2 * expected);
  source.Stop();
  EXPECT_EQ(Heard(), 0);
}

// Music takes as long to read as a dozen frames. This file is there only when somebody writes it.
TEST_P(AudioTest, HoldsNoFrameForASlowFile) {
  std::string file = (Folders::Assets() / path).string() + "slow.ogg";
  ASSERT_EQ(mkfifo(file.c_str(), 0600), 0);
  AudioSource source;
  source.SetClip(AudioClip::Load(path + "slow"));
  source.Play();
  Step(3);
  int writer = -1;  // finds a reader where there is a loudspeaker
  for (int i = 0; GetParam() && writer < 0 && i < 1000; ++i) {
    writer = open(file.c_str(), O_WRONLY | O_NONBLOCK);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_EQ(writer >= 0, GetParam());
  close(writer);
  std::filesystem::remove(file);
}

INSTANTIATE_TEST_SUITE_P(Loudspeaker, AudioTest, testing::Bool());

}  // namespace
}  // namespace platform
