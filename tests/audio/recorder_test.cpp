#include <gmock/gmock.h>

#include "audio/files/sound_reader.h"
#include "audio/recording/recorders.h"
#include "settings/files/profile.h"
#include "string_ids/audio.h"
#include "support/fake_sound.h"
#include "support/full_disk.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;

/// Records one channel by a clock that the test controls. Each sample holds the time at which it
/// was said.
class Recorder : public testing::Test {
 protected:
  void Start(int channel = 0) {
    recorder.emplace(channel, folder / "a.wav", kMillisecondFormat, "", *sound, reports);
    ASSERT_TRUE(recorder->StartCapture(timeline));
  }
  Timeline::Moment At(int ms) const { return begin + milliseconds(ms); }
  /// Records samples for the times in between, in fragments of 20 ms. None of them arrives before
  /// `held_until`.
  void Say(int from, int to, int held_until = 0) {
    for (int at = from; at < to; at += 20) {
      Samples fragment = Ramp(20);
      for (auto& sample : fragment) sample += at;
      const auto arrival = At(std::max(at + 20, held_until));
      recorder->OnInputBufferDone(BytesOf(fragment), arrival);
      recorder->Step(arrival);
    }
  }
  Samples Recorded() const { return *OpenSound(folder / "a.wav")->Read(30000); }
  int NextAlert() { return reports.TakeAlert().value_or(AudioAlert{}).id; }

  TempFolder folder;
  FakeRoom room;
  std::unique_ptr<SoundSystem> sound = room.Connect();
  AudioReports reports;
  Timeline::Moment begin = Timeline::Now() + std::chrono::hours(1);
  std::shared_ptr<Timeline> timeline = std::make_shared<Timeline>(0, begin);
  std::optional<CMCIRecorder> recorder;
};

TEST_F(Recorder, KeepsSoundAtItsTimeThroughALateStartADelayAndADropout) {
  Start(1);
  Say(400, 3000, 600);
  Say(3000, 9000, 7000);
  Say(10000, 16000);
  const Samples file = Recorded();
  ASSERT_EQ(file.size(), 16000u);
  for (const int at : {400, 2999, 5000, 8999, 15000}) EXPECT_EQ(file[at], at);
  EXPECT_EQ(std::ranges::count(file, 0), 1400);
  EXPECT_EQ(NextAlert(), 0);
}

TEST_F(Recorder, StampsFollowTheFirstChannelsCountOfSamples) {
  Start();
  for (int fragment = 1; fragment <= 500; ++fragment) {
    recorder->OnInputBufferDone(BytesOf(Ramp(20)), At(fragment * 20 + fragment / 10));  // too slow
  }
  recorder->Step(At(10050));
  EXPECT_EQ(Recorded().size(), 10000u);
  EXPECT_NEAR(timeline->At(At(10050)), 10000, 20);
}

TEST_F(Recorder, SaysWithoutADeviceThatNothingIsRecorded) {
  room.plugged = false;
  Recorders recorders(room.Connect(), reports);
  recorders.Start(folder / "a.wav", {});
  EXPECT_TRUE(Eventually([&] { return !recorders.IsRecording(); }));
  EXPECT_TRUE(Eventually([&] { return !reports.DescribeTrouble().empty(); }));
  recorders.Stop();
  EXPECT_TRUE(Eventually([&] { return reports.DescribeTrouble().empty(); }));
}

TEST_F(Recorder, TellsOnceOfAnUnpluggedMicrophoneAndGoesOnInStep) {
  Start();
  Say(0, 1000);
  room.plugged = false;
  for (int at = 1100; at < 3000; at += 100) recorder->Step(At(at));
  EXPECT_EQ(NextAlert(), str::kMicrophoneLost);
  EXPECT_EQ(reports.DescribeTrouble(), "Audio 1: no microphone");
  room.plugged = true;
  recorder->Step(At(4000));
  Say(4100, 5000);
  EXPECT_EQ(Recorded().at(4500), 4500);
  EXPECT_EQ(NextAlert(), 0);
  EXPECT_EQ(reports.DescribeTrouble(), "");
}

TEST_F(Recorder, TellsOfAFullDiskAndOfWhatItHasCost) {
  Start();
  {
    const FullDisk full(1000);
    Say(0, 2000);
  }
  EXPECT_EQ(NextAlert(), str::kAudioNotWritten);
  Say(2000, 3000);
  EXPECT_EQ(Recorded(), Ramp(3000));
  EXPECT_EQ(reports.DescribeTrouble(), "");
  {
    const FullDisk full(6100);
    Say(3000, 5000);
    recorder->StopRecording();
  }
  EXPECT_EQ(NextAlert(), str::kAudioNotWritten);
  EXPECT_THAT(reports.TakeAlert().value().extra, testing::EndsWith(": 2"));
}

TEST_F(Recorder, KeepsNothingThatIsSaidOffTheRecord) {
  Start();
  timeline->End(At(100));
  Say(0, 1000);
  recorder->StopCapture();
  EXPECT_EQ(Recorded(), Ramp(100));
}

TEST_F(Recorder, NoCommandIsDroppedAndStampsGoOnBehindTheLongestChannel) {
  ASSERT_TRUE(WriteWave(folder / "a_2.wav", Ramp(9000)));
  Recorders recorders(room.Connect(), reports);
  EXPECT_EQ(recorders.NextAudioStamp(), 0);
  recorders.Start(folder / "other.wav", {{}});
  recorders.Start(folder / "a.wav", {{}, {}});
  recorders.Pause(true);
  const int stamp = recorders.NextAudioStamp();
  EXPECT_GE(stamp, 9000);
  ASSERT_TRUE(Eventually([&] { return OpenSound(folder / "a.wav") != nullptr; }));
  EXPECT_EQ(recorders.NextAudioStamp(), stamp);
  recorders.Pause(false);
  EXPECT_TRUE(Eventually([&] { return recorders.NextAudioStamp() > stamp; }));
}

TEST_F(Recorder, SoundThatWaitsAtTheStopIsWrittenOnceThereIsRoom) {
  ASSERT_TRUE(WriteWave(folder / "a_2.wav", Ramp(9000)));
  const auto first_is_whole = [&] {
    const auto sound = OpenSound(folder / "a.wav");
    return sound && sound->CountFrames() >= 9 * sound->rate;
  };
  Recorders recorders(room.Connect(), reports);
  {
    const FullDisk full(1000);
    recorders.Start(folder / "a.wav", {{}, {}});
    ASSERT_TRUE(Eventually([&] { return OpenSound(folder / "a.wav") != nullptr; }));
    room.plugged = false;  // the other channel is filled up with silence to the same length
    ASSERT_TRUE(Eventually([&] { return NextAlert() == str::kAudioNotWritten; }));
    const auto both_wait = [&] {
      return reports.DescribeTrouble().find('\n') != std::string::npos;
    };
    ASSERT_TRUE(Eventually(both_wait)) << "a line for each channel";
    recorders.Stop();
    ASSERT_TRUE(Eventually([&] { return NextAlert() == str::kAudioNotWritten; }));
    EXPECT_FALSE(first_is_whole());
    EXPECT_NE(recorders.FindUnwritten().get(), "");
  }
  EXPECT_TRUE(Eventually(first_is_whole));
  EXPECT_TRUE(Eventually([&] { return reports.DescribeTrouble().empty(); }));
  EXPECT_EQ(recorders.FindUnwritten().get(), "");
}

TEST_F(Recorder, TroubleOfAllChannelsIsOneMessage) {
  for (const char* channel : {"1", "2", "3"}) reports.Tell(str::kMicrophoneLost, channel);
  reports.Tell(str::kAudioNotWritten);
  reports.OnAlertShown(NextAlert());
  EXPECT_EQ(NextAlert(), str::kAudioNotWritten);
}

TEST(Devices, AChosenOneIsFoundWhereverItStandsInTheList) {
  Profile computer;
  const auto name = [&](const std::vector<SoundDevice>& devices, int number) {
    return DeviceName(devices, number, ReadDeviceNames(computer, DeviceKind::kMicrophone));
  };
  const auto choose = [&](const std::vector<SoundDevice>& devices, int row) {
    return ChooseDevice(devices, row, DeviceKind::kMicrophone, computer);
  };
  const SoundDevice bench{"bench", ""}, witness{"witness", ""}, camera{"camera", ""};
  const int first = choose({bench, witness}, 1);
  const int second = choose({camera, bench, witness}, 1);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(name({camera, witness, bench}, first), "witness");
  EXPECT_EQ(name({camera, witness, bench}, second), "bench");
  EXPECT_EQ(choose({camera, witness}, 1), first);
  EXPECT_EQ(name({camera}, first), "camera") << "better than none";
  EXPECT_EQ(name({camera}, choose({camera}, -1)), "") << "the default one";
}

TEST(InputMeter, ShowsBothSides) {
  const InputMeter meter = MeasureInput({256, -32768, -1280, 0}, 2);
  EXPECT_EQ(meter.level, 0xFF0A);
  EXPECT_THAT(meter.trace, testing::ElementsAre(129, 123));
}

}  // namespace
}  // namespace quorvex
