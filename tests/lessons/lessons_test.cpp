#include <fstream>

#include <gmock/gmock.h>

#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "document/editing/text_edit.h"
#include "lessons/files/lesson_source.h"
#include "lessons/files/lesson_user.h"
#include "lessons/lesson_input.h"
#include "lessons/lesson_session.h"
#include "lessons/scoring/score_printout.h"
#include "lessons/script/script_builder.h"
#include "realtime/outputs.h"
#include "translation/road.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr std::string_view kEntries = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    -FPLT = {.}
    -RBGS = {,}
    STPH = {?}
    -T = the
    KAT = cat
    K-T = cat
    KAT/HROG = catalog
    TKOG = dog
    TKOG/HROG = dog
    SAT = sat
    RAPB = ran
    OPB = on
    AT = at
    HAT = hat
    POT = pot
    RED = red
    PWEUG = big
    HOT = hot
    HOT/HOT = hot
    PHOR/TPHEUPBG = morning
)";

constexpr std::string_view kTenWords =
    "the=-T big=PWEUG red=RED cat=KAT sat=SAT on=OPB hat=HAT at=AT morning=PHOR/TPHEUPBG pot=POT";

std::string Keys(std::string_view steno) { return EncodeStenoText(kStandardLayout, steno); }

class Lesson : public testing::Test {
 protected:
  void Open(std::string_view options, std::string_view units, bool has_dictionary = true) {
    CEngDoc transcript;
    WriteLessonSource(std::string(options).append("\n").append(units), transcript);
    const LessonOptions read = ReadLessonOptions(transcript);
    CDixDoc* const dictionary = has_dictionary && !read.realtime ? &road.dictionary() : nullptr;
    lesson.emplace(
        read, dictionary ? BuildStenoScript(transcript, *dictionary) : BuildWordScript(transcript),
        dictionary, road.user.settings.translation);
    lesson->Start();
  }
  void PresentAll() {
    while (lesson->OnItemDue()) {
    }
  }
  void Write(std::string_view steno) {
    const std::string keys = Keys(steno);
    for (std::size_t i = 0; i < StrokeCount(keys); ++i) lesson->OnStroke(KeysAt(keys, i));
  }
  /// Ends the lesson and gives its score: right and wrong strokes, right and wrong words, then what
  /// was deleted, repeated and skipped, jumps forward and backward, and the accuracy.
  std::string Stop() {
    const LessonScore& score = lesson->Stop();
    std::ostringstream text;
    text << score.correctStrokes << '/' << score.incorrectStrokes << ' ' << score.correctWords
         << '/' << score.wrongWords << " d" << score.deletedStrokes << " r" << score.repeatedEntries
         << " s" << score.skippedEntries << " >" << score.jumpsForward << " <"
         << score.jumpsBackward << ' ' << score.accuracy;
    return text.str();
  }
  void SetComment(std::string_view steno, std::string_view comment) {
    DixEntry entry;
    entry.key = Keys(steno);
    road.dictionary().Lookup(entry);
    entry.SetComment(comment);
    road.dictionary().StoreEntry(entry);
  }
  const LessonBoard& board() const { return lesson->board(); }
  std::string Keyboard() const {
    return StrokeText(kStandardLayout, board().expected) + " " +
           StrokeText(kStandardLayout, board().pressed);
  }

  Road road{kEntries};
  std::optional<LessonSession> lesson;
};

TEST(LessonOptions, ChooseKindPaceAndPanes) {
  const struct {
    const char* text;
    LessonKind kind;
    int interval;
    bool keyboard, text_pane, steno_pane;
  } cases[] = {
      {"", LessonKind::kFixed, 0, true, true, true},
      {"s = -1 | nom|what", LessonKind::kFixed, 0, false, true, true},
      {"S=9|NOS", LessonKind::kTimed, 6667, false, true, false},
      {"NOT|S=8000", LessonKind::kTimed, 7, false, false, true},
      {"S=99999999999999", LessonKind::kTimed, 1, false, true, true},
      {"S=-5", LessonKind::kTimed, 1, true, true, true},
      {"RT", LessonKind::kRealtime, 500, false, false, false},
      {"S=7|RT", LessonKind::kRealtime, 8571, false, false, false},
      {"RT|S=x", LessonKind::kFixed, 0, false, true, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    const LessonOptions options = ParseLessonOptions(c.text);
    EXPECT_EQ(options.kind(), c.kind);
    EXPECT_EQ(c.kind == LessonKind::kFixed ? 0 : GetItemInterval(options.speed).count(),
              c.interval);
    EXPECT_EQ(std::tuple(options.showKeyboard, options.HasTextPane(), options.HasStenoPane()),
              std::tuple(c.keyboard, c.text_pane, c.steno_pane));
  }
}

TEST_F(Lesson, DictationIsJudgedByItsFinalWords) {
  const auto spoken = [](std::string_view words) { return EncodeStenoText(kTextLayout, words); };
  road.user.settings.translation.current_writer = kSpeechWriter;
  road.user.settings.translation.writer_language = kTextLayout;
  LessonScript script;
  for (const std::string word : {"the", "representatives", "agreed"}) {
    DixEntry entry;
    entry.key = spoken(word);
    entry.text = word;
    entry.SetLayout(kTextLayout);
    road.dictionary().StoreEntry(entry);
    LessonItem item{.text = word, .outlines = {entry.key}};
    item.dixText = word;
    script.Add(item);
  }
  const struct {
    const char* options;
    const char* said;
    int wrong_strokes;
  } cases[] = {
      {"S=60", "the ^ representation * representatives ^ agreed", 0},
      {"S=0", "the ^ representation * representatives ^ agreed", 0},
      {"S=0", "the representation agreed ^ representatives agreed ^", 1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.options) + " " + c.said);
    lesson.emplace(ParseLessonOptions(c.options), script, &road.dictionary(),
                   road.user.settings.translation);
    lesson->Start();
    if (board().options.kind() == LessonKind::kTimed) PresentAll();
    for (const std::string& word : SplitString(c.said, ' ')) {
      const std::string keys = spoken(word);
      for (std::size_t i = 0; i < StrokeCount(keys); ++i) lesson->OnStroke(KeysAt(keys, i));
    }
    EXPECT_EQ(lesson->Stop().correctWords, 3);
    EXPECT_EQ(lesson->Stop().incorrectStrokes, c.wrong_strokes);
  }
}

TEST_F(Lesson, TimedRunsScoreAsCountedByHand) {
  const struct {
    const char* written;
    const char* score;
  } cases[] = {
      {"-T PWEUG RED K-T SAT OPB HAT AT PHOR TPHEUPBG POT", "11/0 10/0 d0 r0 s0 >0 <0 100.0%"},
      {"-T PWEUG TKOG KAT SAT OPB HAT AT PHOR TPHEUPBG SPOT", "9/2 8/2 d0 r0 s0 >0 <0 80.0%"},
      {"* -T TKOG * PWEUG RED KAT SAT OPB HAT AT PHOR TPHEUPBG POT",
       "11/0 10/0 d1 r0 s0 >0 <0 100.0%"},
      {"-T PWEUG RED HAT AT PHOR TPHEUPBG POT", "8/0 7/0 d0 r0 s2 >1 <0 100.0%"},
      {"-T PWEUG RED KAT PWEUG RED KAT SAT OPB HAT AT PHOR TPHEUPBG POT",
       "14/0 13/0 d0 r2 s0 >0 <1 100.0%"},
      {"-T PWEUG RED KAT", "4/0 4/0 d0 r0 s6 >1 <0 100.0%"},
      {"-T PWEUG RED KAT SAT OPB HAT AT PHOR TPHEUPBG POT KAT HROG",
       "11/2 10/1 d0 r0 s0 >0 <0 90.9%"},
      {"", "0/0 0/0 d0 r0 s10 >1 <0 00.0%"},
  };
  // All cases use the same lesson, since a new start must forget the run before.
  Open("S=60|NOS", kTenWords);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.written);
    lesson->Start();
    Write(c.written);
    PresentAll();
    EXPECT_EQ(Stop(), c.score);
    EXPECT_EQ(Stop(), c.score);
  }
}

TEST_F(Lesson, OptionalItemsAreNeitherMissedNorWrong) {
  SetComment("-RBGS", "OPT");
  SetComment("-FPLT", "OPTIONAL");
  Open("S=60", "cat=KAT ,=-RBGS dog=TKOG ,=-RBGS hat=HAT .=-FPLT");
  PresentAll();
  Write("KAT TKOG -RBGS -RBGS HAT");
  EXPECT_EQ(Stop(), "3/0 3/0 d0 r0 s1 >1 <0 100.0%");
}

TEST_F(Lesson, TimedTextIsTheLessonsWhereItFits) {
  Open("S=60", "{Q}=STKPWHR Cat=KAT sat=SAT cat=KAT");
  Write("STKPWHR KAT");
  EXPECT_EQ(board().studentText, "\r\nQ  Cat");
  Write("HROG -RBGS SPOT");
  EXPECT_EQ(board().studentText, "\r\nQ   catalog, SPOT ");
  Write("* * *");
  PresentAll();
  Write("SAT");
  EXPECT_EQ(board().studentText, "\r\nQ   cat sat");
  EXPECT_EQ(board().lessonText, "\r\nQ  Cat sat cat");
}

TEST_F(Lesson, TimedLessonEndsWithItsLastWordsOrAfterSilence) {
  Open("S=60", "the=-T cat=KAT sat=SAT");
  Write("-T KAT");
  lesson->OnItemDue();
  lesson->OnItemDue();
  road.clock.Advance(30s);
  EXPECT_FALSE(lesson->IsOver());
  Write("SAT");
  EXPECT_TRUE(lesson->IsOver());

  lesson->Start();
  PresentAll();
  road.clock.Advance(20s);
  Write("-T KAT TKOG");
  road.clock.Advance(10s);
  EXPECT_FALSE(lesson->IsOver());
  EXPECT_EQ(lesson->GetStopText(), "00:00:30");
  road.clock.Advance(1s);
  EXPECT_TRUE(lesson->IsOver());
  const LessonScore score = lesson->Stop();
  EXPECT_EQ(std::pair(score.userWpm, score.correctWpm), std::pair(9, 6));
  EXPECT_EQ(lesson->GetStopText(), "Stop Time: 09:00:50 AM");
}

TEST_F(Lesson, FixedLessonWantsAWrongStrokeDeleted) {
  Open("S=-1", "hot=HOT morning=PHOR/TPHEUPBG cat=KAT");
  Write("* HOT HOT PHOR");
  EXPECT_EQ(Keyboard(), "TPHEUPBG TPHEUPBG");
  Write("TKOG TPHEUPBG KAT");
  EXPECT_EQ(Keyboard(), "* *");
  Write("*");
  EXPECT_EQ(Keyboard(), "TPHEUPBG TKOG");
  Write("TPHEUPBG");
  EXPECT_EQ(board().lessonText, " cat");
  EXPECT_FALSE(lesson->IsOver());
  Write("K-T TKOG");
  EXPECT_TRUE(lesson->IsOver());
  EXPECT_EQ(board().studentText, "hot morning cat");
  EXPECT_EQ(Stop(), "5/1 4/0 d1 r0 s0 >0 <0 83.3%");

  lesson->Start();
  Write("TKOG");
  lesson->Start();
  Write("HOT");
  EXPECT_EQ(Stop(), "1/0 1/0 d0 r0 s0 >0 <0 100.0%");
}

TEST_F(Lesson, FixedLessonTakesTheRestOfALongerOutlineOnlyAtOnce) {
  const struct {
    const char* written;
    const char* score;
  } cases[] = {
      {"TKOG KAT HROG", "3/0 2/0 d0 r0 s0 >0 <0 100.0%"},
      {"TKOG HROG KAT HROG", "4/0 3/0 d0 r0 s0 >0 <0 100.0%"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.written);
    Open("S=0", "dog=TKOG catalog=KAT/HROG");
    Write(c.written);
    EXPECT_TRUE(lesson->IsOver());
    EXPECT_EQ(Stop(), c.score);
  }
}

TEST_F(Lesson, EveryItemCanBeWrittenAsItsKeyboardShows) {
  const struct {
    const char* options;
    const char* units;
    const char* written;
    const char* score;
  } cases[] = {
      {"S=0", "hot=HOT hot=HOT cat=KAT", "HOT HOT KAT", "3/0 3/0 d0 r0 s0 >0 <0 100.0%"},
      // The dictionary lacks the words in the middle.
      {"S=0", "cat=KAT spot=SPOT at=AT", "KAT SPOT AT", "3/0 3/0 d0 r0 s0 >0 <0 100.0%"},
      {"S=0", "the=-T catfish=KAT/TPEURB at=AT", "-T KAT TPEURB AT",
       "4/0 3/0 d0 r0 s0 >0 <0 100.0%"},
      {"S=60", "the=-T catfish=KAT/TPEURB at=AT", "-T KAT TPEURB AT",
       "4/0 3/0 d0 r0 s0 >0 <0 100.0%"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.options) + " " + c.units);
    Open(c.options, c.units);
    if (board().options.kind() == LessonKind::kTimed) PresentAll();
    Write(c.written);
    EXPECT_TRUE(lesson->IsOver());
    EXPECT_EQ(Stop(), c.score);
  }
}

TEST_F(Lesson, RealtimeRunsScoreAsCountedByHand) {
  const struct {
    const char* lesson;
    const char* written;
    const char* score;
  } cases[] = {
      {"a=A b=A", "a x b", "1/3 1/3 d0 r0 s0 >0 <0 20.0%"},
      {"a=A b=A c=A", "a c", "2/1 2/1 d0 r0 s0 >0 <0 50.0%"},
      {kTenWords.data(), "the big red sat on hat at morning pot", "9/0 9/0 d0 r0 s1 >1 <0 90.0%"},
      {kTenWords.data(), "the big big red cat sat on hat at morning pot",
       "11/0 11/0 d0 r1 s0 >0 <1 ERR"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.written);
    Open("RT", c.lesson);
    lesson->OnText(c.written);
    PresentAll();
    EXPECT_EQ(Stop(), c.score);
  }
}

TEST_F(Lesson, RealtimeLessonHearsTheTranslationAndLeavesTheOutputsAlone) {
  road.Define("* = {DELETE}");
  RealtimeOutputs outputs(road.user);
  road.host.live_outputs = &outputs;
  int calls = 0;
  outputs.host().open_modem = [&calls](const OutputSettings&) {
    ++calls;
    return nullptr;
  };
  OutputSettings own;
  own.connection_type = kFirstModem;
  outputs.CreateOutput(own);
  Open("RT", "{Q}=STKPWHR The=-T cat=KAT sat=SAT .=-FPLT");
  auto input = ConnectTranslation(*lesson, road.host, road.folder / "practice.qvx",
                                  {.mode = TranslationMode::kRealtime, .notes = road.notes_path()});
  ASSERT_TRUE(input);
  EXPECT_THAT(outputs.GetSettings(), ElementsAre(own));

  for (const char* run : {"STKPWHR -T", "STKPWHR -T TKOG RAPB * * KAT SAT -FPLT"}) {
    lesson->Start();
    PresentAll();
    for (const std::string& steno : SplitString(run, ' ')) {
      road.host.writer->AddStroke(KeysAt(Keys(steno), 0));
      PumpTranslation(*road.registry.transcripts.all().back());
    }
  }
  EXPECT_EQ(Stop(), "4/0 4/0 d2 r0 s0 >0 <0 100.0%") << board().studentText;
  input.reset();
  EXPECT_EQ(calls, 0) << "practice reaches those who read along";
  ASSERT_EQ(outputs.size(), 1);
  EXPECT_EQ(outputs[0].settings(), own);
  road.host.live_outputs = nullptr;
}

TEST_F(Lesson, TellsWhyNoStrokesCome) {
  struct LostWriter : CWriter {
    LostWriter() : CWriter({.name = "Machine on COM1"}) { SetTrouble("no answer"); }
  };
  Open("", "cat=KAT");
  EXPECT_EQ(ConnectWriter(*lesson, std::make_unique<LostWriter>())->DescribeTrouble(),
            "Machine on COM1: no answer");
}

TEST_F(Lesson, NothingToGoByCrashesNothing) {
  for (const char* options : {"", "S=60", "RT"}) {
    for (const char* units : {"", "cat=KAT"}) {
      Open(options, units, false);
      Write("KAT * * KAT");
      PresentAll();
      EXPECT_EQ(lesson->Stop().correctWords, 0);
    }
  }
  LessonSession never_started(ParseLessonOptions("RT"), {}, nullptr, {});
  EXPECT_EQ(never_started.Stop().accuracy, "00.0%");
}

TEST_F(Lesson, ATranslatedJobWithAnEmptyDictionaryCanBeTaken) {
  const std::string steno = "STKPWHR KAT SAT STPH -FRPBLGTS -T KAT PHOR TPHEUPBG STKPWHR KAT HROG";
  road.TranslateNotes(steno);
  CDocHandle typed(road.document(),
                   road.document().CreateParagraph(road.document().GetFirstParagraph()));
  InsertTypedText(typed, u"(Pause.)", kTypedText);
  DixRegistry::Lease dictionary = road.registry.dictionaries.Open(road.folder / "empty.dix");
  road.prompts.Forget();
  FillEmptyLessonDictionary(road.document(), *dictionary);
  EXPECT_THAT(road.prompts.Asked(), ElementsAre());

  lesson.emplace(LessonOptions(), BuildStenoScript(road.document(), *dictionary), dictionary.get(),
                 road.user.settings.translation);
  lesson->Start();
  Write(steno);
  EXPECT_TRUE(lesson->IsOver());
  EXPECT_EQ(board().studentText,
            "\r\nQ  Cat sat?\r\n  (Pause.)\r\nA  The cat morning.\r\nQ  Catalog");
  EXPECT_EQ(lesson->Stop().accuracy, "100.0%");
  road.registry.dictionaries.Close(dictionary);
}

TEST_F(Lesson, IsInstalledWithWhatItHasAndKeepsItsResults) {
  const LessonFiles offered(road.folder.Write("offered/One.qvx", "new"));
  road.folder.Write("offered/One.mp3", "audio");
  const LessonFiles installed(road.folder.Write("own/One.qvx", "old"));
  EXPECT_TRUE(InstallLesson(offered, road.folder / "own"));
  EXPECT_EQ(road.folder.Read("own/One.qvx") + road.folder.Read("own/One.mp3"), "newaudio");

  LessonScore score;
  score.correctStrokes = 12;
  score.correctWpm = 123456;
  score.accuracy = "92.3%";
  const std::string line =
      "   12     0     0     0     0     0     0     0     0     0 123456 92.3%\r\n";
  EXPECT_TRUE(AppendLessonResult(installed, score));
  EXPECT_TRUE(AppendLessonResult(installed, score));
  EXPECT_EQ(
      road.folder.Read("own/OneResults.txt"),
      "Crect Incrt CWrds ToWrd Dletd Rpeat Skips JumpF JumpB usWPM toWPM Accrt\r\n" + line + line);
}

TEST_F(Lesson, FindsItsUserInAnyCase) {
  const std::filesystem::path file = road.user.ResolveFolder("USER", "Ann Lee.ini");
  std::ofstream(file) << "UserName=Ann Lee\n";
  EXPECT_EQ(FindLessonUser(road.user, ParseLessonOptions("u=ann lee").user), file);
  EXPECT_EQ(FindLessonUser(road.user, "{USER}\\ANNLEE"), file);
  EXPECT_EQ(FindLessonUser(road.user, "ANN"), "");
}

TEST(ScorePrintout, AShortPageTakesColumnsAndThenPages) {
  PageLayout page;
  page.page_length = 2200;
  EXPECT_THAT(PlaceScoreLines(5, 4500, 250, page),
              ElementsAre(ScoreLinePlace{0, 1440, 500}, ScoreLinePlace{0, 1440, 750},
                          ScoreLinePlace{0, 5940, 500}, ScoreLinePlace{0, 5940, 750},
                          ScoreLinePlace{1, 1440, 500}));
}

}  // namespace
}  // namespace quorvex
