#include <cmath>

#include <gmock/gmock.h>

#include "audio/mm_thread.h"
#include "audio/transcript/shared_audio.h"
#include "core/post.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"
#include "string_ids/core.h"
#include "support/fake_clock.h"
#include "support/fake_sound.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

int CountWaves(const Samples& samples) {
  int waves = 0;
  for (std::size_t i = 1; i < samples.size(); ++i) waves += samples[i - 1] < 0 && samples[i] >= 0;
  return waves;
}

TEST(SpeedChanger, ChangesTheLengthAndNotThePitchHoweverTheSoundIsCut) {
  constexpr int kRate = 11025;
  Samples tone(10 * kRate);
  for (int i = 0; i < std::ssize(tone); ++i) {
    tone[i] = static_cast<std::int16_t>(30000 * std::sin(i * 2 * M_PI * 440 / kRate));
  }
  for (const int speed : {60, 99, 100, 150, 300}) {
    SCOPED_TRACE(speed);
    const Samples whole = SpeedChanger(kRate, 1, speed).Process(tone);
    EXPECT_NEAR(100.0 * tone.size() / whole.size(), speed, speed * 0.02);
    EXPECT_NEAR(1.0 * CountWaves(whole) * kRate / whole.size(), 440, 25);
    SpeedChanger changer(kRate, 1, speed);
    Samples joined;
    for (auto at = tone.begin(); at != tone.end(); at += 105) {
      std::ranges::copy(changer.Process({at, at + 105}), std::back_inserter(joined));
    }
    EXPECT_EQ(joined, whole);
  }
}

class Playback : public testing::Test {
 protected:
  void SetUp() override { user.SetNamedFolder("JOB", folder.path()); }
  Samples Play(const char* name, int start, int threshold = 0) {
    audio.PlayFile(folder / name, start, 100, threshold);
    EXPECT_TRUE(Eventually([this] { return !audio.IsPlaying(); }));
    return room.Heard();
  }
  int NextAlert() { return audio.TakeAlert().value_or(AudioAlert{}).id; }

  TempFolder folder;
  CUserSet user;
  UserSetReplacement use{user};
  FakeRoom room;
  CMMThread audio{[this] { return room.Connect(); }};
};

TEST_F(Playback, StartsAtThePlaceOrALittleBeforeTheEnd) {
  ASSERT_TRUE(WriteWave(folder / "a.wav", Ramp(20000)));
  const struct {
    int start, first, alert;
  } cases[] = {
      {7123, 7123, 0}, {-20000, 0, 0}, {44000, 19000, 0}, {46000, 0, str::kNoAudioAtTimecode}};
  for (const auto& c : cases) {
    const Samples heard = Play("a.wav", c.start);
    EXPECT_EQ(heard.at(0), c.first);
    EXPECT_EQ(std::ssize(heard), 20000 - c.first);
    EXPECT_EQ(NextAlert(), c.alert);
  }
}

TEST_F(Playback, GoesThroughAMutedStretchOrSkipsIt) {
  Samples sound(60000);
  std::fill(sound.end() - 1000, sound.end(), 9000);
  ASSERT_TRUE(WriteWave(folder / "a.wav", sound));
  EXPECT_EQ(Play("a.wav", 0), sound);
  room.room = 500;
  audio.PlayFile(folder / "a.wav", 0, 100, 5);
  EXPECT_TRUE(Eventually([this] { return audio.GetPlayPosition() == 59500; }));
  EXPECT_EQ(room.Heard(), Samples(500, 9000));
}

TEST_F(Playback, TakesTheChosenChannelsAndTellsWhatIsMissing) {
  ASSERT_TRUE(WriteWave(folder / "a.wav", {1}));
  ASSERT_TRUE(WriteWave(folder / "a_3.wav", {3}));
  int& channel = user.settings.translation.play_channel;
  channel = 3;
  EXPECT_THAT(Play("a.wav", 0), testing::ElementsAre(3));
  channel = 0;
  EXPECT_THAT(Play("a.wav", 0), testing::ElementsAre(1, 3));
  EXPECT_THAT(Play("a.wav", 4000), testing::ElementsAre(1, 3)) << "a little behind the end";
  channel = 2;
  Play("a.wav", 0);
  EXPECT_EQ(NextAlert(), str::kNotFound);
  folder.Write("a_2.wav", "RIFF and nothing else");
  Play("a.wav", 0);
  EXPECT_EQ(NextAlert(), str::kMultimediaNotOpened);
  channel = 1;
  room.plugged = false;
  Play("a.wav", 0);
  EXPECT_EQ(NextAlert(), str::kMultimediaError);
}

TEST_F(Playback, AGuestHearsTheHostsRecordingAndTakesNoOtherBlocks) {
  const Samples sound = Ramp(30000);
  ASSERT_TRUE(WriteWave(folder / "smith.wav", sound));
  const std::string recording = folder.Read("smith.wav");
  CEngDoc host_document, guest_document;
  host_document.SetPath(folder / "smith_0412.qvx");
  guest_document.SetPath(folder / "smith.qvx");
  auto& host = host_document.Get<SharedAudio>();
  auto& guest = guest_document.Get<SharedAudio>();
  guest.send_play = [&](int block) { guest.WriteAudioBlock(host.ReadAudioBlock(block), block); };
  for (const int block : {-1, 0, 2, 100000, INT_MAX}) {
    EXPECT_FALSE(guest.WriteAudioBlock(std::string(SharedAudio::kBlockSize, 'x'), block));
  }

  audio.PlayShared(guest, 12000, 100, 0);
  ASSERT_TRUE(Eventually([this] {
    Post::Get().Run();
    return !audio.IsPlaying();
  }));
  EXPECT_EQ(room.Heard(), Samples(sound.begin() + 12000, sound.end()));
  EXPECT_TRUE(guest_document.TestIndexBit(2));
  EXPECT_FALSE(guest_document.TestIndexBit(3)) << "it may still grow";
  EXPECT_EQ(folder.Read("smith.wav"), recording);

  std::vector<int> sent;
  host.send_audio = [&](std::string_view, int block) { sent.push_back(block); };
  for (int i = 0; i < 2; ++i) host.StreamNewAudio(folder / "smith.wav");
  EXPECT_THAT(sent, testing::ElementsAre(1, 2));

  // In a later session of the same name, the host may have another recording. Blocks of the earlier
  // one must not be played.
  std::filesystem::remove(folder / "smith.wav");
  ASSERT_TRUE(WriteWave(folder / "smith.wav", Samples(9000, 7)));
  guest.ForgetBlocks();
  audio.PlayShared(guest, 5000, 100, 0);
  ASSERT_TRUE(Eventually([this] {
    Post::Get().Run();
    return !audio.IsPlaying();
  }));
  EXPECT_EQ(room.Heard(), Samples(4000, 7));
}

TEST_F(Playback, AVideoGoesToAnInstalledPlayer) {
  const std::string path = std::getenv("PATH");
  setenv("PATH", folder.path().c_str(), 1);
  audio.PlayFile(folder / "film.avi", 0, 100, 0);
  EXPECT_EQ(NextAlert(), str::kNoVideoPlayer);
  const auto player =
      folder.Write("mpv", "#!/bin/sh\necho \"$@\" >\"$0.said\"\nexec /bin/sleep 99\n");
  std::filesystem::permissions(player, std::filesystem::perms::owner_all);
  FakeClock clock;
  audio.PlayFile(folder / "film.avi", 61050, 100, 0);
  setenv("PATH", path.c_str(), 1);
  EXPECT_TRUE(Eventually([&] { return folder.Read("mpv.said").find("=61.050 /") != path.npos; }));
  EXPECT_TRUE(audio.IsPlaying());
  clock.Advance(std::chrono::seconds(2));
  audio.PausePlayback();
  clock.Advance(std::chrono::seconds(9));
  EXPECT_EQ(audio.EstimatePlayPosition(), 63050) << "to sync a timecode by";
  audio.StopPlayback();
  EXPECT_FALSE(audio.IsPlaying());
  EXPECT_EQ(audio.EstimatePlayPosition(), 63050);
}

}  // namespace
}  // namespace quorvex
