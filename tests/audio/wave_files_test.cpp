#include <fstream>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sndfile.h>
#include <unistd.h>

#include "audio/files/recording_names.h"
#include "audio/files/sound_reader.h"
#include "audio/files/wave_head.h"
#include "audio/speech/sp_engine.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "support/fake_sound.h"
#include "support/full_disk.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

Samples ReadByLibrary(const fs::path& path) {
  SF_INFO info{};
  SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
  if (file == nullptr) return {};
  Samples samples(info.frames * info.channels);
  sf_readf_short(file, samples.data(), info.frames);
  sf_close(file);
  return samples;
}

void WriteByLibrary(const fs::path& path, int coding, const Samples& samples) {
  SF_INFO info{.samplerate = 8000, .channels = 1, .format = SF_FORMAT_WAV | coding};
  SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
  sf_writef_short(file, samples.data(), std::ssize(samples));
  sf_set_string(file, SF_STR_COMMENT, "a remark behind the sound");
  sf_close(file);
}

TEST(WaveFiles, EveryCodecReadsAsOtherProgramsDo) {
  TempFolder folder;
  std::string every_byte;
  for (int i = 0; i < 256; ++i) every_byte += static_cast<char>(i);
  for (const WaveFormat& format : {WaveFormat{}, WaveFormat::Plain(WaveFormat::kPcm, 16, 2, 44100),
                                   WaveFormat::Plain(WaveFormat::kMuLaw, 8, 1, 8000),
                                   WaveFormat::Plain(WaveFormat::kALaw, 8, 1, 8000)}) {
    SCOPED_TRACE(format.Describe());
    EXPECT_EQ(WaveFormat::FromSetting(format.ToSetting()), format);
    const fs::path path = folder / format.Describe().substr(0, 8);
    // Written twice: for some formats the first run ends on an odd length, and the second has to go
    // on there.
    for (int run = 0; run < 2; ++run) {
      WaveAppender file(path, format);
      file.Add(every_byte + std::string(format.block, format.SilenceByte()));
      ASSERT_TRUE(file.Finish());
    }
    const Samples samples = *OpenSound(path)->Read(1000);
    EXPECT_EQ(std::ssize(samples), 2 * (256 / format.block + 1) * format.channels);
    EXPECT_EQ(samples, ReadByLibrary(path));
    EXPECT_LE(std::abs(samples.back()), 8);
  }
  EXPECT_EQ(WaveFormat::FromSetting("").Describe(), "PCM, mono, 37mb/hour");
  EXPECT_TRUE(WaveFormat::FromSetting("3100XX").ForRecording().IsPlain());
}

TEST(WaveFiles, GoesOnBehindSoundThatTheHeadDoesNotCount) {
  TempFolder folder;
  ASSERT_TRUE(WriteWave(folder / "a.wav", {1, 2}));
  std::ofstream(folder / "a.wav", std::ios::app) << BytesOf({3, 4}) << 'x';
  ASSERT_TRUE(WriteWave(folder / "a.wav", {5}, WaveFormat{}));
  EXPECT_THAT(ReadByLibrary(folder / "a.wav"), ElementsAre(1, 2, 3, 4, 5));
}

TEST(WaveFiles, GoesOnBeyondFourGigabytes) {
  TempFolder folder;
  const fs::path path = folder / "long.wav";
  ASSERT_TRUE(WriteWave(path, {}));
  constexpr std::int64_t kFrames = 2'500'000'000;
  fs::resize_file(path, fs::file_size(path) + 2 * kFrames);
  ASSERT_TRUE(WriteWave(path, {7, 8}));
  const auto reader = OpenSound(path);
  reader->Seek(kFrames);
  EXPECT_THAT(*reader->Read(10), ElementsAre(7, 8));
}

TEST(WaveFiles, WhatAFullDiskRefusesIsWrittenLater) {
  TempFolder folder;
  WaveAppender file(folder / "a.wav", kMillisecondFormat);
  file.Add(BytesOf(Ramp(500)));
  for (const int room : {10, 301}) {
    const FullDisk full(room);
    EXPECT_FALSE(file.Write());
  }
  file.AddSilence(1);
  file.Add(BytesOf({9}));
  ASSERT_TRUE(file.Finish());
  Samples all = Ramp(500);
  all.insert(all.end(), {0, 9});
  EXPECT_EQ(ReadByLibrary(folder / "a.wav"), all);
}

TEST(WaveFiles, OutlivesADeletedFileAndAnUnpluggedDisk) {
  TempFolder folder;
  const fs::path path = folder / "audio/a.wav";
  fs::create_directory(folder / "audio");
  WaveAppender file(path, kMillisecondFormat);
  file.Add(BytesOf({1, 2}));
  ASSERT_TRUE(file.Write());
  fs::remove_all(folder / "audio");
  file.Add(BytesOf({3}));
  ASSERT_TRUE(file.Finish());
  EXPECT_THAT(ReadByLibrary(path), ElementsAre(1, 2, 3));

  // Simulates a drive that is unplugged: the open file can't be written any more, and the file
  // itself is gone.
  const auto unplug = [&] {
    for (const auto& open_file : fs::directory_iterator("/proc/self/fd")) {
      std::error_code gone;
      if (fs::read_symlink(open_file, gone) != path) continue;
      const int dead = open("/dev/null", O_RDONLY);
      dup2(dead, std::stoi(open_file.path().filename()));
      close(dead);
    }
    fs::rename(path, folder / "unplugged.wav");
  };
  unplug();
  file.Add(BytesOf({4}));
  EXPECT_FALSE(file.Write());
  ASSERT_TRUE(WriteWave(path, Ramp(9)));
  EXPECT_FALSE(file.Write()) << "another disk";
  fs::resize_file(folder / "unplugged.wav", fs::file_size(folder / "unplugged.wav") - 3);
  fs::rename(folder / "unplugged.wav", path);
  ASSERT_TRUE(file.Finish());
  EXPECT_THAT(ReadByLibrary(path), ElementsAre(1, 0, 0, 4));

  // Somebody renames the folder for a while, and a new one takes its name.
  fs::rename(folder / "audio", folder / "away");
  fs::create_directory(folder / "audio");
  file.Add(BytesOf({5}));
  ASSERT_TRUE(file.Write());
  EXPECT_TRUE(fs::is_empty(folder / "audio"));
  fs::remove(folder / "audio");
  fs::rename(folder / "away", folder / "audio");
  ASSERT_TRUE(file.Finish());
  EXPECT_THAT(ReadByLibrary(path), ElementsAre(1, 0, 0, 4, 5));
}

TEST(WaveFiles, AnotherProgramsFileIsPlayedAndNeverSpoiled) {
  TempFolder folder;
  WriteByLibrary(folder / "plain.wav", SF_FORMAT_PCM_16, {1, 2});
  ASSERT_TRUE(WriteWave(folder / "plain.wav", {3}));
  EXPECT_THAT(ReadByLibrary(folder / "plain.wav"), ElementsAre(1, 2, 3));

  for (const int coding : {SF_FORMAT_GSM610, SF_FORMAT_MS_ADPCM}) {
    const fs::path path = folder / (std::to_string(coding) + ".wav");
    WriteByLibrary(path, coding, Ramp(20000));
    const Samples whole = ReadByLibrary(path);
    const auto reader = OpenSound(path);
    reader->Seek(9000);
    EXPECT_EQ(*reader->Read(50), Samples(whole.begin() + 9000, whole.begin() + 9050));

    WaveAppender file(path, kMillisecondFormat);
    ASSERT_TRUE(file.Finish());
    EXPECT_EQ(ReadByLibrary(file.TakePutAside()), whole);
    EXPECT_FALSE(WriteWave(path, {1})) << "a second recorder";
  }
}

TEST(RecordingNames, FindTheJobsRecording) {
  TempFolder folder;
  CUserSet user;
  const UserSetReplacement use(user);
  user.SetNamedFolder("WAVREC", folder / "audio");
  user.SetNamedFolder("WAVPLAY", folder / "audio");
  for (const char* name : {"audio/smith.wav", "audio/smith_2.wav", "audio/jones_0412.wav",
                           "audio/OLD.WAV", "film.avi", "case/smith.not", "case/smith.wav"}) {
    folder.Write(name, "");
  }
  const std::pair<const char*, const char*> cases[] = {
      {"smith_0412.qvx", "audio/smith.wav"},
      {"smith_2.qvx", "audio/smith.wav"},
      {"jones_0412.qvx", "audio/jones_0412.wav"},
      {"old.qvx", "audio/OLD.WAV"},
      {"new_1.qvx", "audio/new.wav"},
      {"case/smith.qvx", "case/smith.wav"},
  };
  for (const auto& [transcript, recording] : cases) {
    EXPECT_EQ(GetRecordingPath(folder / transcript), folder / recording);
    EXPECT_EQ(FindPlayFile(folder / transcript), folder / recording);
  }
  EXPECT_EQ(FindPlayFile(folder / "film.qvx"), folder / "film.avi");

  // Another case, whose first volume has the name of an old job.
  folder.Write("poe/fox.qvx", "");
  for (const char* const job : {"poe/smith_1.qvx", "poe/fox.qvx"}) BeginRecording(folder / job);
  EXPECT_EQ(GetRecordingPath(folder / "poe/smith.qvx"), folder / "audio/smith.wav");
  BeginRecording(folder / "poe/smith.qvx");
  EXPECT_EQ(GetRecordingPath(folder / "poe/smith.qvx"), folder / "poe/smith.wav");
  EXPECT_EQ(GetRecordingPath(folder / "poe/fox.qvx"), folder / "audio/fox.wav");

  // Takes of a sitting; volumes of a job.
  for (const char* const take : {"0102_1", "0102_2"}) {
    EXPECT_EQ(GetRecordingPath(folder / take), folder / "audio/0102.wav");
    BeginRecording(folder / take);
    const fs::path own = (folder / "audio" / take).concat(".wav");
    EXPECT_EQ(GetRecordingPath(folder / take), own);
    EXPECT_EQ(FindPlayFile(folder / take), own);
  }
  folder.Write("day.qvx", "");
  BeginRecording(folder / "day_2.qvx");
  EXPECT_EQ(GetRecordingPath(folder / "day_2.qvx"), folder / "audio/day.wav");

  CEngDoc block;
  block.SetPath(folder / "excerpt.qvx");
  block.SetUserData(u"WAV", u"C:\\Jobs\\smith.qvx");
  EXPECT_EQ(FindRecording(block), folder / "audio/smith.wav");

  // The disk with the recordings was away for a day.
  user.SetNamedFolder("JOB", folder / "jobs");
  for (const char* name : {"jobs/lee/day.wav", "audio/lee/day.wav"}) folder.Write(name, "");
  CEngDoc day;
  day.SetPath(folder / "jobs/lee/day.qvx");
  EXPECT_THAT(ListRecordings(day),
              testing::ElementsAre(folder / "jobs/lee/day.wav", folder / "audio/lee/day.wav"));
}

TEST(SpeechEngine, IsThereOnlyForThoseWhoDictate) {
  CUserSet user;
  const UserSetReplacement use(user);
  EXPECT_EQ(GetSpeechEngine(), nullptr);
  user.settings.translation.current_writer = 26;
  ASSERT_NE(GetSpeechEngine(), nullptr);
  EXPECT_FALSE(GetSpeechEngine()->IsEngineReady());
}

}  // namespace
}  // namespace quorvex
