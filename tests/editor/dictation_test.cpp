#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/speech/session/speech_corrections.h"
#include "audio/speech/sp_engine.h"
#include "audio/speech/writer_vr.h"
#include "core/post.h"
#include "document/editing/insert_document.h"
#include "document/files/job_files.h"
#include "document/files/saving.h"
#include "editor/edit_session.h"
#include "editor/listening/dictated_words.h"
#include "editor/listening/typed_corrections.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/deleting.h"
#include "editor/typing/typed_text.h"
#include "string_ids/audio.h"
#include "support/fake_sound.h"
#include "support/scripted_recognizer.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr std::int32_t kNine = 9 * 60 * 60 * 1000;

/// Dictation on its whole way: from the microphone through the engine and its writer to the
/// translator.
class DictatedJob : public testing::Test {
 protected:
  void SetUp() override {
    settings.current_writer = kSpeechWriter;
    road.host.make_writer = [this] {
      auto writer =
          std::make_unique<CWriterVR>(ReadWriterOptions(road.user, WriterMode::kRealtime));
      writer->Open();
      return writer;
    };
    DixEntry period;
    period.key = EncodeStenoText(kTextLayout, "period");
    period.SetLayout(kTextLayout);
    period.text = "{.}";
    road.dictionary().StoreEntry(period);
    ASSERT_TRUE(road.Begin());
  }
  void TearDown() override {
    road.End();
    engine.Release();
  }

  void Start() {
    engine.ChangeSpeechFile(file(), &road.document());
    engine.ResumeDictation(file(), &road.document());
  }
  /// 300 ms of silence and then two seconds of sound.
  static Samples Sound() {
    Samples sound(2300 * kSpeechSamplesPerMs);
    for (std::size_t i = 300 * kSpeechSamplesPerMs; i < sound.size(); ++i) {
      sound[i] = i % 2 ? 9000 : -9000;
    }
    return sound;
  }
  /// Dictates a phrase and then switches the microphone off.
  void Dictate(std::string_view so_far, Utterance in_the_end) {
    script.so_far = Spoken(so_far);
    script.in_the_end = std::move(in_the_end);
    road.clock.Advance(2300ms);
    engine.ResumeDictation(file(), &road.document());
    room.Say(Sound());
    if (!so_far.empty()) {
      ASSERT_TRUE(Eventually([&] { return Post::Get().Run(), !road.StrokesInNotes().empty(); }));
      road.Wait(0ms);
    }
    engine.MicrophoneOff();
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    engine.FixZeroTimecodes(end);
    road.Wait(100ms);
  }
  Stretch Word(std::u16string_view word) {
    CParagraph& paragraph = road.document().GetLastParagraph();
    const int at = static_cast<int>(paragraph.GetText().find(word));
    return {{road.document(), paragraph, at},
            {road.document(), paragraph, at + static_cast<int>(word.size())}};
  }
  std::filesystem::path file() const { return GetSpeechFile(road.document()); }

  Road road;
  TranslationSettings& settings = road.user.settings.translation;
  FakeRoom room;
  SpeechScript script;
  CSpEngine engine{{[this] { return script.MakeRecognizer(); }, [this] { return room.Connect(); }}};
  CSpEngine::Replacement use_engine{engine};
  struct Input : SpeechInput {
    explicit Input(CSpEngine& engine) : engine(engine) {}
    void BeginSession(const std::filesystem::path&, CEngDoc*) override {}
    void EndSession() override {}
    bool FinishPhrase() override { return engine.FinishPhrase(); }
    void FixZeroTimecodes(const CDocHandle&) override {}
    CSpEngine& engine;
  } input{engine};
};

class DictatedTimes : public DictatedJob, public testing::WithParamInterface<bool> {};

TEST_P(DictatedTimes, WithdrawnWordsGoAndTheOthersBearTheirTimes) {
  settings.speech_real_times = GetParam();
  Start();
  Dictate("i consequently misunderstood them x", Spoken("i consequently left period"));
  EXPECT_THAT(road.Text(), testing::HasSubstr("I consequently left."));
  std::vector<std::int32_t> times;
  const CParagraph& paragraph = road.document().GetLastParagraph();
  for (int i = 0; i < paragraph.CountEntries(); ++i) {
    times.push_back(TimeBytesToMs(paragraph.GetStrokeUnit(i).time) - kNine);
  }
  EXPECT_THAT(times, ElementsAre(300, 600, 600, 900, 1200));
  EXPECT_THAT(RequestSpeechChoices(Word(u"consequently")), ElementsAre("consequently"));
}

INSTANTIATE_TEST_SUITE_P(AtOnceOrRepaired, DictatedTimes, testing::Bool());

TEST_F(DictatedJob, WhatIsSaidWhileTheRecognizerOpensIsWrittenWithItsTime) {
  script.in_the_end = Spoken("before");
  script.while_loading = [this] {
    road.clock.Advance(2300ms);
    room.Say(Sound());
    road.clock.Advance(5s);
  };
  Start();
  engine.MicrophoneOff();
  road.Wait(100ms);
  EXPECT_THAT(road.Text(), testing::HasSubstr("Before"));
  const CParagraph& paragraph = road.document().GetLastParagraph();
  EXPECT_EQ(TimeBytesToMs(paragraph.GetStrokeUnit(0).time), kNine + 300);
}

TEST_F(DictatedJob, WordsArePlayedAndCorrectedAfterReopening) {
  Start();
  Utterance said = Spoken("the cat sat");
  said.readings = {{1, 1, "cap"}};
  Dictate("", said);
  engine.Release();

  PlayDictatedWords(Word(u"cat"));
  EXPECT_TRUE(Eventually([&] { return !engine.IsSpeechAudioPlaying(); }));
  EXPECT_NEAR(room.Heard().size(), 360 * kSpeechSamplesPerMs, 10);
  EXPECT_FALSE(engine.IsEngineReady()) << "listening needs no model";

  const std::filesystem::path deferred = GetCorrectionsFile(road.document().GetPath());
  script.vocabulary = {"hat"};
  settings.defer = false;
  RecordSpeechCorrection({.text = "hat"}, Word(u"cat"));
  RecordSpeechCorrection({.text = "Voss"}, Word(u"sat"));
  EXPECT_THAT(RequestSpeechChoices(Word(u"cat")), ElementsAre("hat", "cat", "cap"));
  EXPECT_THAT(RequestSpeechChoices(Word(u"sat")), ElementsAre("sat")) << "learned instead";
  EXPECT_FALSE(std::filesystem::exists(deferred));
  settings.defer = true;
  RecordSpeechCorrection({.text = "bat"}, Word(u"cat"));
  EXPECT_EQ(RequestSpeechChoices(Word(u"cat")).front(), "hat");
  EXPECT_TRUE(std::filesystem::exists(deferred));

  road.prompts.Answer(str::kSaveSpeechFiles, Answer::kYes);
  engine.Release();
  script.vocabulary.clear();
  ASSERT_TRUE(engine.StartEngine());
  EXPECT_THAT(script.vocabulary, Contains("voss"));
}

/// Words come seconds after they were said, but whoever switches or names somebody means those that
/// he says next.
TEST_F(DictatedJob, WhatWasSaidBeforeACommandStandsBeforeIt) {
  road.host.dictation = &input;
  Start();
  const auto say = [this](std::string_view words) {
    script.in_the_end = Spoken(words);
    road.clock.Advance(2300ms);
    room.Say(Sound());
  };
  say("i left");
  EditSession edit(road.document());
  ChangeParagraphStyle(edit, kQuestionFormat);
  say("where to");
  road.session()->SetSendingOutput(!road.session()->IsOutputWanted());
  EXPECT_THAT(road.Text(), testing::HasSubstr("I left | Q Where to"));
  // The word in his mouth isn't cut in two.
  say("and now");
  script.in_the_end.words.back() = {"now", 1900, 2250};
  ChangeParagraphStyle(edit, kAnswerFormat);
  say("now home");
  engine.MicrophoneOff();
  road.Wait(100ms);
  EXPECT_THAT(road.Text(), testing::HasSubstr("Q Where to and? | A Now home"));
}

/// The recogniser is behind, so words that were said after the command are known when it runs.
TEST_F(DictatedJob, ASpokenCommandRunsOnceAndBeforeTheWordsBehindIt) {
  road.host.dictation = &input;
  CMacro macro;
  macro.name = "Off";
  macro.command = 77;
  road.user.settings.keyboard.macros = {macro};
  DixEntry command;
  command.key = EncodeStenoText(kTextLayout, "sidebar");
  command.SetLayout(kTextLayout);
  command.text = "{M:Off}";
  road.dictionary().StoreEntry(command);
  std::string sent;
  road.host.on_command = [&](int) {
    road.session()->SetSendingOutput(!road.session()->IsOutputWanted());
    sent = road.Text();
  };
  Start();
  script.so_far = Spoken("we left sidebar x");
  script.in_the_end = Spoken("he left sidebar my client lied");
  road.clock.Advance(2300ms);
  room.Say(Sound());
  ASSERT_TRUE(Eventually([&] {
    Post::Get().Run();
    road.Wait(0ms);
    return !road.host.commands.empty();
  }));
  engine.MicrophoneOff();
  road.Wait(100ms);
  EXPECT_THAT(road.Text(), testing::HasSubstr("He left my client lied"));
  EXPECT_THAT(road.host.commands, ElementsAre(77));
  EXPECT_THAT(sent, testing::Not(testing::HasSubstr("client")));
}

TEST_F(DictatedJob, OtherReadingsReadAsIfTheyHadBeenHeard) {
  DixEntry name;
  name.key = EncodeStenoText(kTextLayout, "consequently smith");
  name.SetLayout(kTextLayout);
  name.text = "Smith";
  road.dictionary().StoreEntry(name);
  Start();
  Utterance said = Spoken("then why sat");
  said.readings = {{1, 1, "i was"}, {1, 1, "i consequently smith period"}};
  Dictate("", said);
  EXPECT_THAT(RequestSpeechChoices(Word(u"why")), ElementsAre("why", "I was", "I Smith{.}"));
}

TEST_F(DictatedJob, ItsWordsAreHeardInATranscriptThatHasTakenThemIn) {
  Start();
  Dictate("", Spoken("the cat sat"));
  road.End();
  ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
  const std::filesystem::path notes = road.user.ResolveFolder("NOT") / "job.not";
  std::filesystem::create_directories(notes.parent_path());
  std::filesystem::copy(road.notes_path(), notes);
  std::filesystem::create_directories(GetTranscriptOf(notes).parent_path());
  std::filesystem::copy(road.document().GetPath(), GetTranscriptOf(notes));
  CEngDoc day(road.user);
  day.SetPath(road.folder / "day.qvx");
  day.SetInfoInt(DocInfoKey::kVoice, 1);
  CDocHandle at(day);
  InsertDocument(at, road.document().GetPath(),
                 {.whole_paragraphs = true, .has_other_sound = true});
  CParagraph& paragraph = day.GetLastParagraph();
  const int cat = static_cast<int>(paragraph.GetText().find(u"cat"));
  const Stretch word{{day, paragraph, cat}, {day, paragraph, cat + 3}};
  EXPECT_THAT(RequestSpeechChoices(word), ElementsAre("cat"));
  PlayDictatedWords(word);
  EXPECT_TRUE(Eventually([&] { return !engine.IsSpeechAudioPlaying(); }));
  EXPECT_NEAR(room.Heard().size(), 360 * kSpeechSamplesPerMs, 10);
}

/// A crash comes while somebody speaks: the transcript has his words, and the speech file the
/// sound so far.
TEST_F(DictatedJob, WordsBeforeACrashAreHeard) {
  Start();
  Dictate("", Spoken("we are here"));
  SpeechFile cut(file());
  ASSERT_TRUE(cut.Load());
  cut.KeepSoFar(Spoken("the cat sat", kNine + 10'000), Sound());
  engine.Release();
  road.Wait(5s);
  int said = 0;
  for (const char* const word : {"the", "cat", "sat"}) {
    const std::string keys = EncodeStenoText(kTextLayout, word);
    road.clock.Advance(300ms);
    road.host.writer->AddStroke(KeysAt(keys, 0), MsToTimeBytes(kNine + 10'300 + 300 * said++), 0);
  }
  road.Wait(2s);
  EXPECT_THAT(RequestSpeechChoices(Word(u"cat")), ElementsAre("cat"));
}

TEST_F(DictatedJob, WhatIsTypedIntoWordsCorrectsThemOnce) {
  Start();
  Dictate("", Spoken("the cat sat on a mat today"));
  TypedCorrections corrections;
  EditSession edit(road.document());
  const auto go_to = [&](std::u16string_view word, int behind = 0) {
    edit.Move([&] {
      edit.PlaceCursor(Word(word).start);
      edit.cursor.MoveChars(behind);
    });
  };
  const auto type = [&](std::u16string_view keys) {
    for (const char16_t key : keys) key == u'<' ? PressBackspace(edit) : TypeChar(edit, key);
  };
  const auto told = [&] {
    std::vector<SpeechCorrection> all;
    std::vector<std::string> lines;
    static_cast<void>(ReadSpeechCorrections(GetCorrectionsFile(road.document().GetPath()), all));
    for (const SpeechCorrection& each : all) lines.push_back(each.dictated + " > " + each.text);
    return lines;
  };
  go_to(u"cat", 3);
  type(u"<<<hat");
  EXPECT_THAT(told(), IsEmpty()) << "the cursor is still there";
  go_to(u"sat", 3);
  EXPECT_THAT(told(), ElementsAre("CAT > hat"));
  type(u",");
  go_to(u"mat");
  edit.Move([&] { edit.Select(Word(u"mat").start, Word(u"mat").end); });
  type(u"down");
  go_to(u"hat", 1);
  EXPECT_THAT(told(), ElementsAre("CAT > hat", "MAT > down")) << "marks can't be heard";
  type(u"<c");
  go_to(u"sat");
  type(u"x<");
  go_to(u"down");
  EXPECT_THAT(told(), ElementsAre("CAT > hat", "MAT > down", "CAT > cat"));
}

TEST_F(DictatedJob, WhatIsMissingIsToldOnce) {
  road.prompts.Forget();
  script.has_model = false;
  Start();
  EXPECT_THAT(road.prompts.Asked(), ElementsAre(str::kSpeechFailure));
  script.has_model = true;
  room.plugged = false;
  engine.ResumeDictation(file(), &road.document());
  EXPECT_THAT(road.prompts.Asked(), ElementsAre(str::kSpeechFailure, str::kSpeechFailure));
  EXPECT_FALSE(engine.IsMicrophoneOn());
  EXPECT_NE(engine.DescribeTrouble(), "");

  room.plugged = true;
  engine.ResumeDictation(file(), &road.document());
  EXPECT_THAT(engine.DescribeTrouble(), IsEmpty());
  room.plugged = false;
  EXPECT_TRUE(Eventually([&] { return engine.TakeAlert().has_value(); }));
  engine.Release();
  EXPECT_FALSE(engine.TakeAlert());
}

}  // namespace
}  // namespace quorvex
