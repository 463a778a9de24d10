#include "translation/session/division.h"

#include <gmock/gmock.h>
#include <sndfile.h>

#include "audio/transcript/timecodes.h"
#include "core/text/code_page.h"
#include "translation/road.h"
#include "translation/session/division_files.h"
#include "translation/session/stroke_trouble.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr const char* kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    SKWRAO = {S:MR. SMITH}
    KAT = cat
    TKOG = dog
    HROG = log
    -FPLT = {.}
)";

class Divisions : public testing::Test {
 protected:
  std::vector<std::string> Files() {
    std::vector<std::string> names;
    for (const auto& file :
         std::filesystem::directory_iterator(road.user.ResolveFolder("DIVISION"))) {
      // Skips other files, such as backup copies.
      const std::string kind = file.path().extension();
      if (kind == ".qvx" || kind == ".wav") names.push_back(file.path().filename().string());
    }
    std::ranges::sort(names);
    return names;
  }
  std::string TextOf(const char* name) {
    auto division = road.registry.transcripts.Open(road.user.ResolveFolder("DIVISION", name));
    std::string text;
    for (const CParagraph* at = &division->GetFirstParagraph(); at; at = at->Next()) {
      text +=
          WStringToStdString(CDocHandle(*division, *const_cast<CParagraph*>(at)).GetLabelText() +
                             u">" + at->GetPlainText() + u"|");
    }
    road.registry.transcripts.Close(division);
    return text;
  }
  TranslationSettings& settings() { return road.user.settings.translation; }

  Road road{kDictionary};
};

TEST_F(Divisions, AreWrittenByTheClock) {
  settings().division_interval = 15;
  settings().division_overlap = false;
  road.Write("@10:07:00 STKPWHR KAT TKOG HROG KAT -FPLT");
  road.Wait(14min);
  EXPECT_THAT(Files(), ElementsAre());
  road.Wait(1min);
  road.Write("TKOG HROG");
  road.Wait(15min);
  road.Write("KAT");
  road.End();
  EXPECT_THAT(Files(), ElementsAre("job1007.qvx", "job1022.qvx", "job1037.qvx"));
  EXPECT_EQ(TextOf("job1007.qvx"), "Q>Cat dog log cat.|");
  // The two parts overlap by three words.
  EXPECT_EQ(TextOf("job1022.qvx"), "Q>dog log cat.  Dog log|");
  EXPECT_EQ(TextOf("job1037.qvx"), "Q>cat.  Dog log cat|");
}

TEST_F(Divisions, OverlapByParagraphsAndSayWhoSpeaks) {
  settings().division_interval = -15;
  road.Write("@23:52:00 SKWRAO KAT -FPLT STKPWHR TKOG -FRPBLGTS KAT STKPWHR HROG -FPLT");
  road.Wait(10min);
  road.Write("STKPWHR KAT -FPLT");
  road.End();
  // Parts are named by the clock: a quarter to midnight, then midnight.
  EXPECT_THAT(Files(), ElementsAre("job0000.qvx", "job2345.qvx"));
  EXPECT_EQ(TextOf("job2345.qvx"), "MR. SMITH:  >Cat.|Q>Dog?|A>Cat.|Q>Log.|");
  EXPECT_EQ(TextOf("job0000.qvx"), "MR. SMITH:  (continuing)>|A>Cat.|Q>Log.|Q>Cat.|");
}

TEST_F(Divisions, BeginWhereTheJobGoesOn) {
  settings().division_interval = 15;
  settings().division_overlap = false;
  road.Write("@10:00:00 STKPWHR KAT TKOG -FPLT");
  road.End();
  road.Write("@13:00:00 STKPWHR HROG TKOG KAT HROG");
  road.Wait(16min);
  road.Write("KAT");
  road.Crash();
  road.Write("@14:00:00 TKOG");
  road.End();
  EXPECT_THAT(Files(), ElementsAre("job1000.qvx", "job1300.qvx", "job1400.qvx"));
  EXPECT_EQ(TextOf("job1300.qvx"), "Q>dog.|Q>Log dog cat log|");
  EXPECT_EQ(TextOf("job1400.qvx"), "Q>dog cat log cat dog|");
}

/// The last word comes again, and it's the witness who has said it.
TEST_F(Divisions, GoOnInAnAnswerWithItsOwnLabel) {
  settings().division_interval = 15;
  settings().division_overlap = true;
  road.Write("@10:00:00 SKWRAO KAT -FPLT STKPWHR TKOG -FRPBLGTS KAT HROG TKOG -FPLT");
  road.End();
  road.Write("@13:00:00 STKPWHR KAT -FRPBLGTS HROG -FPLT");
  road.End();
  EXPECT_EQ(TextOf("job1300.qvx"), "A>dog.|Q>Cat?|A>Log.|");
}

/// What goes on below "(Pause.)" or in a new paragraph has no label there.
TEST_F(Divisions, BeginUnderTheLabelOfWhoeverSpeaks) {
  road.Define("P*PLS = {P}(pause.)\nPAR = {N}");
  const struct {
    const char* strokes;
    const char* overlapping;
    const char* by_words;
  } cases[] = {
      {"STKPWHR TKOG -FRPBLGTS KAT TKOG P*PLS PAR HROG TKOG STKPWHR KAT",
       "A>Log dog.|Q>Cat cat.|Q>Cat.|", "A>dog.|Q>Cat cat.|Q>Cat.|"},
      {"STKPWHR TKOG -FRPBLGTS KAT TKOG PAR HROG TKOG STKPWHR KAT", "A>Log dog.|Q>Cat cat.|Q>Cat.|",
       "A>dog.|Q>Cat cat.|Q>Cat.|"},
      {"KAT TKOG P*PLS PAR HROG TKOG STKPWHR KAT",
       "MR. SMITH:  (continuing) >Log dog.|Q>Cat cat.|Q>Cat.|",
       "MR. SMITH:  >dog.|Q>Cat cat.|Q>Cat.|"},
      {"STKPWHR TKOG -FRPBLGTS KAT P*PLS PAR HROG TKOG", ">(pause.)|A>Log dog cat.|Q>Cat.|",
       "A>Log dog cat.|Q>Cat.|"},
  };
  settings().division_interval = 15;
  int hour = 9;
  for (const auto& c : cases) {
    for (const bool overlaps : {true, false}) {
      settings().division_overlap = overlaps;
      const std::string time = std::to_string(++hour);
      road.Write("@" + time + ":00:00 SKWRAO KAT -FPLT " + c.strokes);
      road.Wait(15min);
      road.Write("KAT -FPLT STKPWHR KAT -FPLT");
      road.End();
      EXPECT_EQ(TextOf(("job" + time + "15.qvx").c_str()), overlaps ? c.overlapping : c.by_words)
          << c.strokes;
    }
  }
}

TEST_F(Divisions, BeginWithAWholeWordThoughACrashFollowsACorrection) {
  settings().division_interval = 15;
  settings().division_overlap = false;
  road.Define("* = {DELETE}\nPHO/TOR = motorway");
  road.Write("@10:00:00 KAT TKOG HROG KAT TKOG");
  road.Wait(15min);
  road.Write("* * * * PHO TOR KAT");
  road.Crash();
  road.Write("KAT");
  road.Write("@10:31:00 KAT");
  road.End();
  EXPECT_EQ(TextOf("job1015.qvx"), ">Cat motorway cat cat|");
}

TEST_F(Divisions, BeginWithTextWhereNobodyIsNamed) {
  settings().division_interval = 15;
  settings().division_overlap = true;
  road.Write("@10:00:00 STKPWHR KAT -FRPBLGTS TKOG STKPWHR HROG -FRPBLGTS KAT");
  road.Wait(16min);
  road.Write("STKPWHR TKOG");
  road.End();
  EXPECT_EQ(TextOf("job1015.qvx"), "Q>Log?|A>Cat.|Q>Dog|");
}

TEST_F(Divisions, HaveTheNameOfTheirJob) {
  settings().division_interval = 15;
  ASSERT_TRUE(road.Begin());
  road.document().SetPath(road.folder / "Peña.qvx");
  road.Write("@10:00:00 KAT TKOG");
  road.End();
  EXPECT_THAT(Files(), ElementsAre("Peña0900.qvx"));
}

TEST_F(Divisions, DoNotPileUpInAPause) {
  settings().division_interval = 15;
  settings().division_overlap = false;
  road.Write("@10:00:00 KAT TKOG HROG KAT");
  road.Wait(3h);
  for (int i = 0; i < 10; ++i) road.Wait(10ms);
  road.End();
  EXPECT_THAT(Files(), ElementsAre("job1000.qvx", "job1300.qvx"));
}

// Recordings ------------------------------------------------------------------------------------

std::string Bytes(std::uint32_t number, int size) {
  std::string bytes;
  for (; size > 0; --size, number >>= 8) bytes += static_cast<char>(number);
  return bytes;
}

/// A wave file with 1,000 samples a second, each of which holds its own number. The sizes in the
/// header are still 0, as they are during a recording.
std::string Recording(int samples) {
  std::string file = "RIFF" + Bytes(0, 4) + "WAVEfmt " + Bytes(16, 4) + Bytes(1, 2) + Bytes(1, 2) +
                     Bytes(1000, 4) + Bytes(2000, 4) + Bytes(2, 2) + Bytes(16, 2) + "LIST" +
                     Bytes(3, 4) + "abc" + '\0' + "data" + Bytes(0, 4);
  for (int i = 0; i < samples; ++i) file += Bytes(i, 2);
  return file;
}

std::vector<short> ReadSamples(const std::filesystem::path& path) {
  SF_INFO info{};
  SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
  if (file == nullptr) return {};
  std::vector<short> samples(info.frames);
  samples.resize(sf_read_short(file, samples.data(), info.frames));
  sf_close(file);
  return samples;
}

TEST(DivisionAudio, HasItsOwnSpanAndATrueHeader) {
  TempFolder folder;
  const auto source = folder.Write("all.wav", Recording(5000));
  const struct {
    int from, to;
    std::size_t count;
    int first;
  } cases[] = {
      {1000, 3000, 2000, 1000}, {0, 100, 100, 0}, {4500, 9000, 500, 4500}, {-5, 10, 10, 0}};
  for (const auto& c : cases) {
    ASSERT_TRUE(CopyWavSpan(source, c.from, c.to, folder / "part.wav"));
    const std::vector<short> samples = ReadSamples(folder / "part.wav");
    ASSERT_EQ(samples.size(), c.count);
    EXPECT_EQ(samples.front(), c.first);
  }
  for (const std::string damaged :
       {"", "RIFF", "RIFFxxxxWAVEfmt \xFF\xFF\xFF\xFF", "no audio at all"}) {
    EXPECT_FALSE(CopyWavSpan(folder.Write("bad.wav", damaged), 0, 10, folder / "none.wav"));
  }
}

class Microphone : public SessionRecorder {
 public:
  explicit Microphone(std::filesystem::path file) : file_(std::move(file)) {}
  bool IsRecording() const override { return recording; }
  bool IsPaused() const override { return paused; }
  void StartRecording(const std::filesystem::path&, std::int64_t) override { recording = true; }
  void PauseRecording(bool pause) override { paused = pause; }
  void StopRecording() override { recording = false; }
  void StopPlayback() override {}
  std::int32_t GetRecordedMilliseconds() const override { return 0; }
  std::filesystem::path GetRecordingName() const override { return file_; }

  bool recording = false;
  bool paused = false;

 private:
  std::filesystem::path file_;
};

TEST(AudioStamps, AreOfTheMomentOfWritingHoweverLongAStrokeHasWaited) {
  Road road;
  Microphone microphone(road.folder / "job.wav");
  road.host.microphone = &microphone;
  ASSERT_TRUE(road.Begin());
  const auto stamp_after = [&](std::chrono::milliseconds wait) {
    road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0));
    road.Wait(wait);
    road.Wait(5s);
    const CParagraph& last = road.document().GetLastParagraph();
    return last.GetUnit(last.GetUnitCount() - 1).milliseconds;
  };
  road.host.audio_time = 20'000;
  EXPECT_EQ(stamp_after(3s), 17'000);
  EXPECT_EQ(stamp_after(1h), 20'000) << "the clock was set";
  microphone.paused = true;
  road.Wait(20ms);
  EXPECT_EQ(stamp_after(3s), 20'000) << "the recording has not moved meanwhile";
}

TEST(AudioStamps, WordsFromBeforeTheRecordingHaveNoSound) {
  for (const bool was_recorded : {false, true}) {
    Road road;
    Microphone microphone(road.folder / "job.wav");
    road.host.microphone = &microphone;
    road.Write("RED KAT");
    road.Wait(5s);
    if (was_recorded) SetRecordingStart(road.document(), 1);
    road.session()->OnRecordingBegun();
    road.host.audio_time = 1'000;
    road.Write("TKOG");
    road.End();
    const auto notes = road.registry.notes.Open(road.notes_path());
    std::vector<std::int32_t> stamps;
    for (const TimedStroke& stroke : notes->ReadStrokes(0, 3))
      stamps.push_back(stroke.milliseconds);
    EXPECT_EQ(stamps[0] == kNoSound, !was_recorded);
    EXPECT_EQ(stamps[1] == kNoSound, !was_recorded);
    EXPECT_GE(stamps[2], 900);
    for (int i = 0; i < 3; ++i) {
      EXPECT_EQ(road.document().GetLastParagraph().GetUnit(i).milliseconds, stamps[i]);
    }
  }
}

TEST(AudioPause, EndsByTheHandThatMadeIt) {
  Road road("KAT = cat\nKAT/HROG = catalog");
  Microphone microphone(road.folder / "job.wav");
  road.host.microphone = &microphone;
  road.user.settings.translation.auto_pause = 1;
  ASSERT_TRUE(road.Begin());
  microphone.recording = true;
  const auto write = [&] {
    road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0));
    road.Wait(20ms);
  };
  write();
  ASSERT_EQ(road.Text(), "");
  microphone.paused = true;
  road.Wait(5s);
  road.Wait(5s);
  EXPECT_EQ(road.Text(), "Cat");
  EXPECT_TRUE(microphone.paused) << "the room is off the record";
  EXPECT_EQ(DescribeMissingSound(*road.session()), "") << "that was written before";
  write();
  road.Wait(5s);
  road.Wait(5s);
  EXPECT_TRUE(microphone.paused);
  EXPECT_NE(DescribeMissingSound(*road.session()), "");

  road.Wait(2min);
  microphone.paused = false;  // the user resumes it by hand
  road.Wait(20ms);
  EXPECT_EQ(DescribeMissingSound(*road.session()), "");
  road.Wait(30s);
  road.Wait(20ms);
  EXPECT_FALSE(microphone.paused) << "the room is back on the record, though nobody writes yet";
  road.Wait(2min);
  EXPECT_TRUE(microphone.paused) << "by itself";
  write();
  road.Wait(5s);
  road.Wait(5s);
  EXPECT_FALSE(microphone.paused);
}

TEST(AudioPause, OutlivesACrashIfItWasMadeByHand) {
  for (const bool is_paused : {true, false}) {
    Road road("KAT = cat");
    road.user.settings.translation.record_audio = true;
    Microphone microphone(road.folder / "job.wav");
    road.host.microphone = &microphone;
    road.Write("KAT");
    road.Wait(5s);
    microphone.paused = is_paused;
    road.session()->KeepStateNow();
    for (const bool somebody_looks : {true, false}) {
      road.Crash();
      microphone.recording = microphone.paused = false;
      if (somebody_looks) TranslateInterrupted(road.document(), road.notes_path(), road.host);
      road.Begin();
      EXPECT_TRUE(microphone.recording);
      EXPECT_EQ(microphone.paused, is_paused);
    }
  }
}

TEST_F(Divisions, BringTheirPartOfTheRecording) {
  Microphone microphone(road.folder.Write("job.wav", Recording(40'000)));
  road.host.microphone = &microphone;
  road.user.SetNamedFolder("WAVREC", road.folder.path());
  settings().record_audio = true;
  settings().division_interval = 15;
  settings().division_overlap = false;
  settings().auto_pause = 10;
  road.host.audio_time = 1000;
  road.Write("KAT TKOG HROG");
  road.host.audio_time = 20'000;
  road.Write("KAT TKOG HROG");
  road.Wait(15min);
  EXPECT_TRUE(microphone.paused) << "nobody has written for ten minutes";
  road.host.audio_time = 30'000;
  road.Write("KAT TKOG HROG");
  EXPECT_FALSE(microphone.paused);
  road.End();
  EXPECT_FALSE(microphone.recording);

  const auto names = Files();
  ASSERT_EQ(names.size(), 4u);
  const std::filesystem::path folder = road.user.ResolveFolder("DIVISION");
  EXPECT_EQ(ReadSamples(folder / "job0900.wav").size(), 20'000u);
  const auto second = ReadSamples(folder / "job0915.wav");
  ASSERT_FALSE(second.empty());
  EXPECT_EQ(second.front(), 15'000);
  // The times of strokes count from the start of their part.
  auto division = road.registry.transcripts.Open(folder / "job0915.qvx");
  EXPECT_EQ(division->GetFirstParagraph().GetUnit(0).milliseconds, 5000);
  road.registry.transcripts.Close(division);
}

}  // namespace

}  // namespace quorvex
