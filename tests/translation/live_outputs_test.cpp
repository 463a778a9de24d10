// Tests the whole way from strokes to the bytes and files of real outputs.

#include <algorithm>
#include <fstream>
#include <map>
#include <random>
#include <regex>
#include <thread>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/job/day_on_air.h"
#include "document/model/translation_moves.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/globals/announcement.h"
#include "translation/globals/global_request.h"
#include "translation/globals/global_task.h"
#include "translation/receiver.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    KAT = cat
    TKOG = dog
    SAU = saw
    HROPBG = internationalization
    ART = state-of-the-art
    -G = {^ing}
    -FPLT = {.}
    STPH = {?}
    KPHA = {,}
    * = {DELETE}
)";

class LiveOutputs : public testing::Test {
 protected:
  LiveOutputs() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
  }
  ~LiveOutputs() override { road.End(); }

  TestReceiver& Add(OutputSettings settings) {
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    outputs.CreateOutput(settings);
    return *receivers.emplace_back(std::make_shared<TestReceiver>());
  }

  /// Writes strokes, and waits until neither the translator nor the outputs hold anything back.
  void Write(std::string_view strokes) {
    road.Write(strokes);
    for (int i = 0; i < 3; ++i) {
      road.Wait(2s);
      for (outputs.Pump(); IsWritingAFile(); outputs.Pump()) std::this_thread::sleep_for(100us);
    }
  }
  bool IsWritingAFile() const {
    return std::ranges::any_of(outputs.GetStates(), [](const OutputStatus& status) {
      return status.receiver.ends_with("CC.txt") && status.waiting > 0;
    });
  }

  void WriteUntilAWordWraps() {
    Write("STKPWHR SAU");
    while (PageOf(road.document()).size() == 1) Write("SAU");
  }

  /// Words, marks, paragraphs and deletions in any order, some behind a pause. Returns them.
  std::string WriteAtRandom(unsigned seed) {
    static const std::vector<std::string> kStrokes =
        SplitString("KAT SAU TKOG KAT SAU HROPBG -G -FPLT STPH STKPWHR -FRPBLGTS * * * *", ' ');
    std::mt19937 random(seed);
    road.StartAgain();
    std::string written;
    const auto write = [&](const std::string& stroke, int seconds) {
      written += stroke + (seconds > 0 ? " / " : " ");
      road.Write(stroke);
      for (int i = 0; i < 3 + 10 * seconds; ++i) {
        road.Wait(100ms);
        outputs.Pump();
      }
    };
    for (int i = 0; i < 40; ++i) {
      write(kStrokes[random() % kStrokes.size()], random() % 3 == 0 ? 3 : 0);
    }
    write("KAT", 9);
    return written;
  }

  /// The lines of the file that an output of type 12 writes.
  std::vector<std::string> ReadCaptionFile(int output) {
    std::ifstream file(outputs.GetStates()[output].receiver);
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) {
      line.erase(line.find_last_not_of(" \r") + 1);
      if (!line.empty()) lines.push_back(line);
    }
    return lines;
  }

  Road road{kDictionary};
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
};

/// Joins the lines without blanks, since lines of the file that are longer than a caption are also
/// padded inside.
std::string Letters(const std::vector<std::string>& lines, std::string_view line_end) {
  std::string letters;
  for (const std::string& line : lines) letters += line + std::string(line_end);
  std::erase(letters, ' ');
  return letters;
}

TEST_F(LiveOutputs, TheCaptionFileFollowsEveryDeletion) {
  for (const auto& [name, delay, forced] :
       {std::tuple("at once", 0, 0), {"held back", 500, 0}, {"own margins", 0, 1}}) {
    std::filesystem::create_directory(road.folder / name);
    OutputSettings settings{.output_type = kOutInc, .address = road.folder / name / "x"};
    settings.total_rows = 1000;
    settings.flush_word_delay = delay;
    settings.force_margins = forced;
    settings.right_margin = 24;
    outputs.CreateOutput(settings);
  }
  const std::vector<std::string> strokes = SplitString(
      "KAT SAU SAU HROPBG HROPBG ART ART -G -FPLT STPH STKPWHR -FRPBLGTS * * * * *", ' ');
  for (unsigned seed = 0; seed < 30 && !HasFailure(); ++seed) {
    std::mt19937 random(seed);
    road.StartAgain();
    std::string written = "STKPWHR KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT";
    Write(written);
    for (int i = 0; i < 60 && !HasFailure(); ++i) {
      const std::string& stroke = strokes[random() % strokes.size()];
      Write(stroke);
      written += ' ' + stroke;
      const std::vector<std::string> page = PageOf(road.document());
      EXPECT_EQ(Letters(ReadCaptionFile(0), "|"), Letters(page, "|")) << written;
      EXPECT_EQ(ReadCaptionFile(1), ReadCaptionFile(0)) << written;
      EXPECT_EQ(Letters(ReadCaptionFile(2), ""), Letters(page, "")) << written;
    }
  }
}

TEST_F(LiveOutputs, ADeletionOverALineBreakRepeatsNoLetter) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  const std::string indent(CPghFormat(road.document().GetPghFormat(kQuestionFormat)).GetMargin1(),
                           ' ');
  WriteUntilAWordWraps();
  EXPECT_THAT(terminal.Take(), EndsWith(" saw \r\n" + indent + "saw"));
  Write("*");
  EXPECT_EQ(terminal.Take(), Erased(indent.size() + 3));

  Write("STPH -FRPBLGTS KAT");
  const std::size_t row = terminal.received.size() - terminal.received.rfind('\n') - 1;
  terminal.Take();
  Write("* *");
  EXPECT_EQ(terminal.Take(), Erased(row));
}

TEST_F(LiveOutputs, CaptionsUseTheRowThatADeletionHasEmptied) {
  road.user.settings.document.pgh_formats[kQuestionFormat].right = 30 * kTwipsPerColumn;
  road.StartAgain();
  Add({.output_type = kOutCC});
  const auto row = [this](int number) {
    std::string text = outputs[0].screen().RowText(number);
    text.erase(text.find_last_not_of(' ') + 1);
    return text.erase(0, text.find_first_not_of(' '));
  };
  WriteUntilAWordWraps();
  const std::string full = row(14);
  Write("*");
  EXPECT_EQ(row(15), "");
  Write("TKOG");
  EXPECT_EQ(row(14), full);
  EXPECT_EQ(row(15), "dog");

  // Now that the row is in use again, the next speaker must begin a new one.
  Write("* -FPLT -FRPBLGTS KAT");
  EXPECT_EQ(row(14), ".");
  EXPECT_THAT(row(15), EndsWith("Cat"));
}

TEST_F(LiveOutputs, ACharacterGeneratorBeginsEachParagraphOnItsOwnLine) {
  road.Define("AD = ad\nAD/SRAOEUS = advice\nSRAOEUS = vice");
  TestReceiver& generator = Add({.output_type = kOutCO});
  Write("STKPWHR KAT KAT STPH -FRPBLGTS AD SRAOEUS * KAT");
  EXPECT_THAT(outputs[0].screen().RowText(13), EndsWith("Q    Cat cat?"));
  EXPECT_THAT(outputs[0].screen().RowText(14), EndsWith("A    Ad cat"));
  EXPECT_THAT(generator.received, EndsWith(R"(Q    Cat cat?\\\TP\15\\     A    Ad cat)"));
}

TEST_F(LiveOutputs, CaptionsSayWhoBeginsToAsk) {
  road.Define("SKWRAO = {S:MR. OSEI}");
  OutputSettings captions;
  ChooseOutputType(captions, kOutCC);
  const TestReceiver& encoder = Add(captions);
  Add({.output_type = kOutGoogle});
  struct : LessonSink {
    void OnText(std::string_view text) override { received += text; }
    void OnStroke(std::string_view) override {}
    std::string received;
  } web;
  outputs[1].SetLessonSink(&web);
  Write("STKPWHR KAT -FRPBLGTS TKOG -FPLT SKWRAO STKPWHR KAT TKOG STPH");
  std::string rows = JoinStrings(ReadShownLines(outputs[0].settings(), encoder.received), '|');
  std::erase(rows, ' ');
  EXPECT_THAT(rows, EndsWith("ADOG.|BYMR.OSEI:|QCATDOG?"));
  EXPECT_THAT(web.received, HasSubstr("BY MR. OSEI:"));
  outputs[1].SetLessonSink(nullptr);
}

TEST_F(LiveOutputs, AFalseStartLeavesNoEmptyLine) {
  const int types[] = {kOutLaw, kOutLA, kOutLiveNote, kOutSR, kOutAnsi, kOutDW, kOutLC};
  for (const int type : types) Add({.output_type = type});
  for (const char* stroke : {"STKPWHR", "KAT", "STPH", "-FRPBLGTS", "KAT", "*", "TKOG", "-FPLT"}) {
    Write(stroke);
  }
  for (int i = 0; i < outputs.size(); ++i) {
    std::string shown =
        JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), '|');
    std::erase(shown, ' ');
    EXPECT_THAT(shown, EndsWith("Cat?|ADog.")) << types[i];
  }
}

TEST_F(LiveOutputs, AMarkStaysAloneWhenTheParagraphBehindItIsBegunAnew) {
  const int types[] = {kOutLaw,  kOutLA, kOutLiveNote, kOutCC, kOutSR,
                       kOutAnsi, kOutDW, kOutTT,       kOutLC, kOutCO};
  for (const int type : types) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    Add(settings);
  }
  for (const char* strokes : {"-FRPBLGTS KAT STKPWHR TKOG * STKPWHR TKOG STPH",
                              "-FRPBLGTS KAT STKPWHR * STKPWHR TKOG STPH"}) {
    road.StartAgain();
    for (const auto& receiver : receivers) receiver->Take();
    for (const std::string& stroke : SplitString(strokes, ' ')) Write(stroke);
    for (int i = 0; i < outputs.size(); ++i) {
      std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), '|');
      std::erase(shown, ' ');
      // A word that has gone out stays where nothing can be erased.
      if (!outputs[i].settings().allow_backspaces) ReplaceAll(shown, "QDOG.|", "");
      EXPECT_THAT(ToLowerCase(shown), HasSubstr("acat.|qdog?")) << types[i] << ": " << strokes;
    }
  }
}

/// Captions come first here, which keep what they show.
TEST_F(LiveOutputs, WhoeverSaysNothingLeavesNoNameAndNoEndingTearsAWord) {
  road.Define("SKWRAOE = {.}{S:MR. ROE}\nPWAEUBG = bake");
  for (const int type : {kOutCC, kOutLaw, kOutAnsi}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    Add(settings);
  }
  struct {
    const char *steps, *viewer, *terminal;
  } const cases[] = {
      {"STKPWHR KAT -FPLT -FRPBLGTS SKWRAOE TKOG", "QCat.|MR.ROE:Dog", "QCat.|MR.ROE:Dog"},
      // Others may have written on the terminal, so the word comes whole there.
      {"STKPWHR PWAEUBG off -G KAT on TKOG", "QBakingdog", "QBake|QBakingdog"},
  };
  for (const auto& [steps, viewer, terminal] : cases) {
    road.StartAgain();
    for (const auto& receiver : receivers) receiver->Take();
    for (const std::string& step : SplitString(steps, ' ')) {
      const bool is_switch = step == "on" || step == "off";
      is_switch ? road.session()->SetSendingOutput(step == "on") : Write(step);
    }
    for (const int i : {1, 2}) {
      std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), '|');
      std::erase(shown, ' ');
      EXPECT_THAT(shown, EndsWith(i == 1 ? viewer : terminal)) << i << ": " << steps;
    }
  }
}

/// It comes back when the next speaker is taken back, and the answer already ends in a full stop.
TEST_F(LiveOutputs, ACommaStandsOnNoLineOfItsOwn) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  for (const char* strokes : {"-FRPBLGTS KAT KPHA STKPWHR TKOG KAT", "* *", "STKPWHR TKOG STPH"}) {
    Write(strokes);
  }
  std::string shown = ReadTerminal(terminal.received);
  std::erase(shown, ' ');
  EXPECT_EQ(shown, "ACat.\nQDog?");
}

TEST_F(LiveOutputs, AnEndingIsSpeltRightAlsoBehindAWordThatCannotBeErased) {
  road.Define("PHAEUBG = make\n-G = {^ing}");
  OutputSettings settings;
  ChooseOutputType(settings, kOutCC);
  Add(settings);
  Write("-FRPBLGTS PHAEUBG");  // and a pause, in which the word goes out
  Write("-G KAT");
  EXPECT_THAT(road.Text(), EndsWith("Making cat"));
  EXPECT_THAT(outputs[0].screen().RowText(15), EndsWith("MAKE MAKING CAT"));
}

TEST_F(LiveOutputs, AnEndingBringsItsWordAlongBehindOneThatCannotBeErased) {
  Add({.output_type = kOutAnsi});
  TestReceiver& encoder = Add({.output_type = kOutCC, .allow_backspaces = 0});
  for (const char* strokes : {"-FRPBLGTS SAU", "TKOG", "* -G", "KAT"}) Write(strokes);
  EXPECT_THAT(road.Text(), EndsWith("Sawing cat"));
  EXPECT_THAT(encoder.received, EndsWith("Saw dog Sawing cat"));
}

/// Rows above keep what was taken back there, and so does whoever can't erase.
TEST_F(LiveOutputs, AWordWithAnotherEndingIsReadWholeWhereTheOldOneStays) {
  for (const int type : {kOutAnsi, kOutLA, kOutSR, kOutDW, kOutLC, kOutCC, kOutTT, kOutCO}) {
    for (const int backspaces : {0, 1}) {
      OutputSettings settings;
      ChooseOutputType(settings, type);
      settings.allow_backspaces = backspaces;
      Add(settings);
    }
  }
  for (const auto& [steps, end] :
       {std::pair("SAU KAT -G STPH -FRPBLGTS TKOG|* * * *|TKOG", "cat dog"),
        std::pair("SAU KAT -FRPBLGTS TKOG|* *|-G", "catting")}) {
    road.StartAgain();
    for (const auto& receiver : receivers) receiver->Take();
    for (const std::string& step : SplitString(steps, '|')) Write(step);
    for (int i = 0; i < outputs.size(); ++i) {
      std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), ' ');
      shown = std::regex_replace(ToLowerCase(shown) + ' ', std::regex(" +"), " ");
      EXPECT_THAT(shown, EndsWith(" " + std::string(end) + ' ')) << outputs[i].type() << ' ' << i;
    }
  }
}

TEST_F(LiveOutputs, AFullTeletextCaptionEndsBehindItsComma) {
  Add({.output_type = kOutTT, .right_margin = 20, .caption_mode = kPopOn});
  Write("STKPWHR KAT TKOG KAT TKOG KPHA KAT TKOG KAT TKOG KAT");
  EXPECT_EQ(road.Text(), "Q Cat dog cat dog,  | cat dog cat dog cat");
  // A global on its first word means that one.
  const CDocHandle next(road.document(), road.document().GetLastParagraph());
  EXPECT_EQ(GetSteno(next).keys, EncodeStenoText(kStandardLayout, "KAT"));
}

/// The sentence goes on in the next caption, so nothing but the break is new.
TEST_F(LiveOutputs, AFullTeletextCaptionChangesNeitherWordsNorMarks) {
  static const std::vector<std::string> kEntries = SplitString(
      "{Q}|{A}|{S:MR. SMITH}|{.}|{?}|{,}|{,}|and|but|did|you|he|was|who|cat|house|see|slept|that|"
      "yesterday|went|{^ing}|{--}|*|the|garden|quietly",
      '|');
  Add({.output_type = kOutTT, .right_margin = 40, .caption_mode = kPopOn});
  outputs.CreateOutput({.output_type = kOutAnsi});
  for (const unsigned seed : RandomSeeds(20)) {
    std::string texts[2], log;
    for (const bool breaks : {false, true}) {
      OutputSettings settings = outputs[0].settings();
      settings.right_margin = breaks ? 40 : 4000;
      outputs.Remove(0);
      outputs.InsertOutput(0, settings);
      std::mt19937 random(seed);
      road.StartAgain();
      log.clear();
      for (int i = 0; i < 60; ++i) {
        const bool begins = random() % 20 == 0;
        const std::string& entry =
            kEntries[begins ? random() % 3 : 3 + random() % (kEntries.size() - 3)];
        log += entry + ' ';
        road.WriteEntries({entry});
      }
      road.End();
      texts[breaks] = road.Text();
      std::erase_if(texts[breaks], [](char c) { return c == ' ' || c == '|'; });
    }
    EXPECT_EQ(texts[0], texts[1]) << seed << '\n' << log;
  }
}

TEST_F(LiveOutputs, AFullTeletextCaptionBesideOthersEndsWithAClauseAndLeavesTheTranscriptAlone) {
  Add({.output_type = kOutAnsi});
  const OutputSettings settings{.output_type = kOutTT, .total_rows = 2, .caption_mode = kPopOn};
  const TestReceiver& inserter = Add(settings);
  road.Define("APBD = and");
  for (const auto& [joint, ending] : {std::pair("KPHA", "cat,"), {"APBD", "cat"}}) {
    road.StartAgain();
    Write("STKPWHR KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT "s + joint +
          " TKOG TKOG TKOG TKOG TKOG TKOG");
    const std::vector<std::string> captions = ReadShownLines(settings, inserter.received);
    EXPECT_THAT(captions.back(), EndsWith(ending));
    Write("-FRPBLGTS KAT -FPLT");
    EXPECT_THAT(road.Paragraphs(), ElementsAre(StartsWith("Q Cat dog"), "A Cat."));
  }
}

TEST_F(LiveOutputs, PopOnTeletextShowsAnAnswerBeforeTheNextQuestion) {
  Add({.output_type = kOutAnsi});
  Add({.output_type = kOutTT, .caption_mode = kPopOn});
  for (const bool is_first : {false, true}) {
    // As the first output it has the transcript begin a paragraph for each caption.
    if (is_first) outputs.Remove(0);
    road.StartAgain();
    const auto shown = [&] {
      const CaptionScreen& screen = outputs[is_first ? 0 : 1].screen();
      return screen.RowText(13) + screen.RowText(14) + screen.RowText(15);
    };
    Write("-FRPBLGTS KAT");
    EXPECT_EQ(shown(), "") << "the sentence goes on";
    Write("SAU -FPLT");
    EXPECT_THAT(shown(), EndsWith("Cat saw."));
    Write("TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG -FPLT");
    const std::string caption = shown();
    EXPECT_THAT(caption, testing::AllOf(HasSubstr("Cat saw.  Dog dog"), EndsWith("dog.")));
    for (int i = 0; i < 50 && shown() == caption; ++i) Write("SAU");
    EXPECT_THAT(shown(), testing::AllOf(HasSubstr("saw saw"), Not(HasSubstr("dog"))));
  }
}

TEST_F(LiveOutputs, PopOnTeletextWaitsForAHeadingThatIsTypedWhilePeopleSpeak) {
  Add({.output_type = kOutAnsi});
  const OutputSettings settings{.output_type = kOutTT, .caption_mode = kPopOn};
  const TestReceiver& inserter = Add(settings);
  Write("-FRPBLGTS KAT -FPLT");
  CDocHandle end(road.document(), road.document().GetLastParagraph());
  end.MoveToParagraphEnd();
  SplitParagraph(end);
  const auto type = [&](std::u16string_view text) {
    for (const char16_t c : text) {
      InsertTypedText(end, std::u16string(1, c), kTypedText);
      road.document().Get<UnfinishedText>().OnTyped(LetterBefore(end), end, u"Ann");
    }
  };
  const auto shown = [&] {
    for (int i = 0; i < 20; ++i) {
      road.Wait(100ms);
      outputs.Pump();
    }
    return JoinStrings(ReadShownLines(settings, inserter.received), '|');
  };
  type(u"(Rec");
  CParagraph& heading = end.GetParagraph();
  const int typed_to = end.index();
  road.Write("-FRPBLGTS TKOG -FPLT -FRPBLGTS SAU");
  EXPECT_THAT(shown(), EndsWith("Cat."));
  end = CDocHandle(road.document(), heading, typed_to);
  type(u"ess.)");
  shown();
  EXPECT_THAT(shown(), testing::ContainsRegex("Cat\\.[^a-z]*\\(Recess\\.\\)[^a-z]*Dog\\."));

  // Nobody has to wait for long when it stays as it is.
  end = CDocHandle(road.document(), road.document().GetLastParagraph());
  end.MoveToParagraphEnd();
  SplitParagraph(end);
  type(u"(Rec");
  road.Write("-FRPBLGTS KAT -FPLT -FRPBLGTS SAU");
  for (int i = 0; i < 6; ++i) shown();
  EXPECT_THAT(shown(), EndsWith("Cat."));
}

/// A guest adds a word to a caption that is gone, and somebody else has spoken since.
TEST_F(LiveOutputs, PopOnTeletextNamesWhoHasSaidAWordThatComesLate) {
  Add({.output_type = kOutAnsi});
  const OutputSettings settings{.output_type = kOutTT, .caption_mode = kPopOn};
  const TestReceiver& inserter = Add(settings);
  const auto write = [&](std::string_view strokes) {
    road.Write(strokes);
    for (int i = 0; i < 50; ++i) {
      road.Wait(100ms);
      outputs.Pump();
    }
  };
  write("STKPWHR KAT SAU");
  CParagraph& question = road.document().GetLastParagraph();
  write("-FRPBLGTS TKOG -FPLT STKPWHR SAU");
  CDocHandle end(road.document(), question);
  end.MoveToParagraphEnd();
  for (const char16_t c : std::u16string_view(u" indeed")) {
    InsertTypedText(end, std::u16string(1, c), kTypedText);
    road.document().Get<UnfinishedText>().OnTyped(LetterBefore(end), end, u"Ann");
  }
  write("TKOG -FRPBLGTS KAT -FPLT");
  EXPECT_THAT(JoinStrings(ReadShownLines(settings, inserter.received), '|'),
              testing::ContainsRegex("A +Dog\\.[| ]+Q +indeed[| ]+Q +Saw dog[?][| ]+A +Cat\\."));
}

TEST_F(LiveOutputs, PopOnTeletextRepeatsNoWordForTheNextGlobal) {
  Add({.output_type = kOutAnsi});
  const OutputSettings settings{.output_type = kOutTT, .caption_mode = kPopOn};
  const TestReceiver& inserter = Add(settings);
  road.Write("STKPWHR KAT SAU TKOG");
  road.Wait(1s);
  RunGlobalTask(road.document(), TextGlobal(u"saw", u"fed"));
  Write("STPH");
  RunGlobalTask(road.document(), TextGlobal(u"fed", u"met"));
  Write("-FRPBLGTS SAU -FPLT");
  EXPECT_THAT(JoinStrings(ReadShownLines(settings, inserter.received), '|'),
              testing::MatchesRegex("Q +Cat fed dog[?][|]A +Saw\\."));
}

/// A terminal keeps the old word. The new one would come among those that were said since.
TEST_F(LiveOutputs, AGuestsCorrectionStandsAmongNobodysNextWords) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("-FRPBLGTS KAT SAU TKOG");
  CDocHandle end(road.document(), road.document().GetLastParagraph());
  end.MoveToParagraphEnd();
  end.MoveChars(-3);
  DeleteChars(end, 3);
  CParagraph& answer = end.GetParagraph();
  for (const char16_t c : std::u16string_view(u"cow")) {
    end = CDocHandle(road.document(), answer, end.index());
    InsertTypedText(end, std::u16string(1, c), kTypedText);
    road.document().Get<UnfinishedText>().OnTyped(LetterBefore(end), end, u"Ann");
    const int typed_to = end.index();
    road.Write("SAU");
    road.Wait(200ms);
    outputs.Pump();
    end.SetCharIndex(typed_to);
  }
  Write("KAT -FPLT -FRPBLGTS SAU");
  EXPECT_THAT(road.Text(), HasSubstr("saw cow saw saw saw cat."));
  EXPECT_THAT(terminal.received, AllOf(HasSubstr("dog"), Not(HasSubstr("cow"))));
}

/// It comes before the last words have gone out.
TEST_F(LiveOutputs, AGlobalBeginsAParagraphWithItsMarkOnATerminal) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("-FRPBLGTS KAT");
  road.Write("PHAOUPB");
  road.Wait(400ms);
  outputs.Pump();
  const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "PHAOUPB"),
                       .text = "{P}(Pause.){N}"};
  road.session()->WriteWaitingWords();
  road.dictionary().StoreEntry(entry);
  RunGlobalTask(road.document(), StenoGlobal(entry));
  Write("STKPWHR SAU STPH");
  EXPECT_THAT(terminal.received, HasSubstr("(Pause.)"));
}

/// The mark that the answer's stroke has written waits for its first word.
TEST_F(LiveOutputs, AQuestionThatAGlobalBeginsIsntRepeatedOnATerminal) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("-FRPBLGTS KAT PHAOUPB SAU TKOG");
  road.Write("-FRPBLGTS");
  road.session()->WriteWaitingWords();
  RunGlobalTask(road.document(),
                StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PHAOUPB"), .text = "{Q}"}));
  Write("KAT -FPLT");
  EXPECT_EQ(road.Text(), "A Cat. | Q Saw dog? | A Cat.");
  EXPECT_THAT(ReadTerminal(terminal.received),
              testing::MatchesRegex(" +A +Cat PHAOUPB saw dog[.?]\\s+A +Cat\\.\\s*"));
}

/// His first word has been read as the answer. The words behind it, or the next name, may wait.
TEST_F(LiveOutputs, WhoeverAGlobalLetsSpeakIsNamedWithHisNextWord) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi, .allow_backspaces = 0});
  Add({.output_type = kOutLaw});
  const struct {
    int held_words;
    const char *before, *last, *reading, *after, *shown;
  } kCases[] = {
      {0, "-FRPBLGTS KAT PHAOUPB", "", "{Q}hound", "SAU TKOG", "A Cat PHAOUPB Q saw dog"},
      {0, "-FRPBLGTS KAT", "PHAOUPB STKPWHR", "{Q}hound", "STPH SAU", "A Cat PHAOUPB. Q ? Saw"},
      {2, "PHAOUPB SAU TKOG", "", "{Q}hound{?}{A}cat{.}", "KAT", "PHAOUPB A Saw dog cat"},
      {0, "PHAOUPB", "SAU", "{S:MS. ROE}", "TKOG", "PHAOUPB MS. ROE: Saw dog"},
      {0, "PHAOUPB SAU", "STKPWHR", "{S:MS. ROE}", "TKOG", "PHAOUPB saw Q Q Dog"},
  };
  for (const auto& each : kCases) {
    road.End();
    road.user.settings.translation.word_buffer = each.held_words;
    road.StartAgain();
    Write(each.before);
    road.Write(each.last);
    road.session()->WriteWaitingWords();
    RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PHAOUPB"),
                                                .text = each.reading}));
    road.Wait(200ms);
    Write(each.after);
    road.End();
    const std::string shown = std::regex_replace(terminal.Take(), std::regex("\\s+"), " ");
    EXPECT_THAT(shown, HasSubstr(each.shown));
  }
}

TEST_F(LiveOutputs, AHeldWordFollowsTheMarkThatAGlobalHasPutBeforeIt) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  road.user.settings.translation.word_buffer = 3;
  Write("KAT PHAOUPB SAU TKOG");
  for (const char* const reading : {"{,}hound", "{,}cow", "calf"}) {
    RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PHAOUPB"),
                                                .text = reading}));
    road.Wait(200ms);
  }
  road.End();
  EXPECT_THAT(terminal.received, HasSubstr("Cat, calf saw dog"));
}

/// His name was written off the record, and the transcript begins with it.
TEST_F(LiveOutputs, WhoeverAGlobalLetsSpeakKeepsHisWordsOnViewers) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Begin();
  road.session()->SetSendingOutput(false);
  Write("PHAOUPB");
  road.session()->SetSendingOutput(true);
  Write("SAU TKOG");
  RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PHAOUPB"),
                                              .text = "{S:MS. ROE}"}));
  road.Wait(12s);
  Write("KAT");
  ViewerScreen screen;
  screen.Take(viewer.received);
  EXPECT_THAT(JoinStrings(screen.Text(), '|'), HasSubstr("MS. ROE:  Saw dog cat"));
}

/// A global has hidden who speaks there, and then somebody goes on with the answer before.
TEST_F(LiveOutputs, ASidebarThatIsJoinedToAnAnswerSendsThatNoSecondTime) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("STKPWHR SAU STPH -FRPBLGTS KAT -FPLT -FRPBLGTS");
  road.session()->SetSendingOutput(false);
  Write("PHAOUPB TKOG -FPLT");
  road.session()->SetSendingOutput(true);
  RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PHAOUPB"),
                                              .text = "{Q}hound"}));
  Write("");
  CDocHandle last(road.document(), road.document().GetLastParagraph());
  JoinWithPreviousParagraph(last);
  Write("SAU -FPLT");
  const std::string shown = ToLowerCase(terminal.received);
  EXPECT_EQ(shown.find("cat"), shown.rfind("cat")) << shown;
}

/// Somebody corrects who speaks while the receiver is off alone.
TEST_F(LiveOutputs, WhoGoesOnBehindWhatATerminalHasMissedIsNamedAsHeIsNow) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("STKPWHR KAT STPH");
  road.session()->SwitchOutput(outputs[0], false);
  Write("STKPWHR TKOG -FPLT");
  CDocHandle last(road.document(), road.document().GetLastParagraph());
  ApplyFormat(last, kAnswerFormat);
  road.session()->SwitchOutput(outputs[0], true);
  Write("SAU KAT -FPLT");
  EXPECT_THAT(terminal.received, testing::ContainsRegex("A +Saw cat"));
}

/// From then on a colleague may write on the same screen. Nothing clears it there, and the captions
/// don't come again when the line was away.
TEST_F(LiveOutputs, CaptionsGetTheirLastWordsSoonWhenOutputIsSwitchedOff) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.timeout_to_blank = 8000;
    TestReceiver& receiver = Add(settings);
    road.StartAgain();
    Write("STKPWHR KAT");
    receiver.Take();
    road.Write("SAU TKOG -FPLT");
    road.session()->SetSendingOutput(false);
    road.Wait(600ms);
    outputs.Pump();
    const auto shown = ReadShownLines(outputs[outputs.size() - 1].settings(), receiver.Take());
    EXPECT_THAT(ToLowerCase(shown.back()), EndsWith("saw dog.")) << type;
    const auto wait = [&] {
      for (int i = 0; i < 10; ++i) {
        road.Wait(2s);
        outputs.Pump();
      }
    };
    for (const bool is_reachable : {true, false, true}) {
      receiver.reachable = is_reachable;
      wait();
    }
    EXPECT_EQ(receiver.Take(), "") << type;
    road.session()->SetSendingOutput(true);
    road.Wait(3s);  // his last words still come
    road.Write("SAU KAT");
    road.Wait(1s);
    outputs.Pump();
    EXPECT_EQ(receiver.received == "", type != kOutCC) << type << ": takes his last words away";
    Write("");
    EXPECT_THAT(ToLowerCase(JoinStrings(ReadShownLines(settings, receiver.Take()), '|')),
                testing::AllOf(testing::ContainsRegex("q +saw cat"), Not(HasSubstr("dog"))))
        << type;
    road.End();
  }
}

/// What she takes back meanwhile, and the end of her sentence, have nothing to do with his
/// captions.
TEST_F(LiveOutputs, AnEncoderGoesOnBelowTheCaptionsOfAColleague) {
  for (const std::string behind : {"SAU", "* SAU", "-FPLT SAU", "alone"}) {
    SCOPED_TRACE(behind);
    const bool is_off_alone = behind == "alone";
    const auto turn = [&](bool on) {
      COutReal& output = outputs[outputs.size() - 1];
      is_off_alone ? road.session()->SwitchOutput(output, on)
                   : road.session()->SetSendingOutput(on);
    };
    OutputSettings settings;
    ChooseOutputType(settings, kOutCC);
    settings.allow_backspaces = 1;
    TestReceiver& receiver = Add(settings);
    road.StartAgain();
    Write("STKPWHR KAT TKOG");
    turn(false);
    road.Wait(1s);
    outputs.Pump();
    receiver.Take();
    turn(true);
    Write(is_off_alone ? "SAU" : behind);
    const std::string received = receiver.Take();
    const std::size_t word = ToLowerCase(received).find("saw");
    ASSERT_NE(word, received.npos);
    EXPECT_NE(received.substr(0, word).find("\x14\x2D"), received.npos) << "a row of its own";
    EXPECT_THAT(received, HasSubstr("Q  ")) << "he is named again";
    EXPECT_THAT(received, Not(testing::AnyOf(HasSubstr("\x14\x21"), HasSubstr("."))));
    road.End();
  }
}

/// Some clear their screen for a job that begins on the air.
TEST_F(LiveOutputs, AJobThatBeginsOffTheAirLeavesTheScreenToAColleague) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    TestReceiver& receiver = Add(settings);
    road.StartAgain();
    KeepLastAirMark(road.document(), AirMark::kOffAir);
    Write("KAT");
    road.End();
    Write("");
    EXPECT_EQ(receiver.Take(), "") << type;
    road.Begin();
    road.session()->SetSendingOutput(true);
    Write("");
    EXPECT_EQ(receiver.Take(), "") << type << ": his last words still come";
    Write("TKOG");
    Write("");
    EXPECT_THAT(ToLowerCase(JoinStrings(ReadShownLines(settings, receiver.Take()), '|')),
                EndsWith("dog"));
    road.End();
  }
}

/// One that a delete stroke leaves waits for its rest again. Its readers have it.
TEST_F(LiveOutputs, ANumberThatIsLeftOffTheAirComesNoSecondTime) {
  road.Define("SEUBGS = six");
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    for (const int allow_backspaces : {0, 1}) {
      SCOPED_TRACE(testing::Message() << type << ' ' << allow_backspaces);
      OutputSettings settings;
      ChooseOutputType(settings, type);
      settings.allow_backspaces = allow_backspaces;
      TestReceiver& receiver = Add(settings);
      road.StartAgain();
      Write("STKPWHR SAU SEUBGS TKOG");
      road.session()->SetSendingOutput(false);
      road.Wait(1s);
      outputs.Pump();
      receiver.Take();
      road.Write("*");
      road.session()->SetSendingOutput(true);
      Write("-FRPBLGTS KAT");
      Write("");
      const auto shown = ReadShownLines(settings, receiver.Take());
      EXPECT_THAT(ToLowerCase(JoinStrings(shown, '|')),
                  testing::AllOf(HasSubstr("cat"), Not(HasSubstr("six"))));
      road.End();
    }
  }
}

/// They may wait for corrections, but not for an output that is off when they go out.
TEST_F(LiveOutputs, PopOnTeletextThatIsSwitchedOffAloneShowsTheWordsBefore) {
  Add({.output_type = kOutTT, .caption_mode = kPopOn});
  road.user.settings.translation.word_buffer = 3;
  for (const bool all_are_off_first : {false, true}) {
    road.StartAgain();
    outputs[0].SetEnabled(true);
    Write("-FRPBLGTS KAT SAU TKOG");
    if (all_are_off_first) road.session()->SetSendingOutput(false);
    road.session()->SwitchOutput(outputs[0], false);
    Write("SAU SAU");
    road.End();
    for (int i = 0; i < 3; ++i) {
      road.Wait(2s);
      outputs.Pump();
    }
    const CaptionScreen& screen = outputs[0].screen();
    EXPECT_THAT(screen.RowText(14) + screen.RowText(15), EndsWith("Cat saw dog"));
  }
}

/// The blank that keeps them apart may stand at the end of a viewer's line, before private words.
TEST_F(LiveOutputs, AnEncoderThatWasOffAloneKeepsTheWordsBesideASidebarApart) {
  Add({.output_type = kOutLaw});
  OutputSettings encoder;
  ChooseOutputType(encoder, kOutCC);
  encoder.caption_mode = kRollUp;
  TestReceiver& receiver = Add(encoder);
  for (int words = 8; words < 16; ++words) {
    road.StartAgain();
    Write("STKPWHR");
    for (int i = 0; i < words; ++i) Write("KAT");
    road.session()->SwitchOutput(outputs[1], false);
    road.session()->SetSendingOutput(false);
    Write("TKOG");
    road.session()->SetSendingOutput(true);
    road.session()->SwitchOutput(outputs[1], true);
    Write("SAU KAT");
    const std::string shown = JoinStrings(ReadShownLines(encoder, receiver.Take()), ' ');
    EXPECT_THAT(ToLowerCase(shown), testing::ContainsRegex("cat +(q +)?saw")) << words;
    road.End();
  }
}

TEST_F(LiveOutputs, TheFirstLineHasItsRecords) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  TestReceiver& stamped = Add({.output_type = kOutLA});
  Write("@10:15:30 STKPWHR KAT");
  EXPECT_THAT(viewer.received, HasSubstr("\2F\1\3\2P\1\0\3"s));
  EXPECT_THAT(viewer.received, HasSubstr("\2N\1\3\2T\x0A\x0F\x1E"));
  EXPECT_THAT(viewer.received, Not(HasSubstr("\2D\3")));
  EXPECT_THAT(stamped.Take(), StartsWith("\r\n\vT10:15:30"));

  road.End();
  Write("@11:00:00 TKOG");
  EXPECT_THAT(stamped.Take(), StartsWith("\r\n\vT11:00:00")) << "a job that goes on";
}

TEST_F(LiveOutputs, AGlobalReachesTheViewer) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  Write("STKPWHR TKOG -FRPBLGTS KAT STKPWHR SAU");
  viewer.Take();
  RunGlobalTask(road.document(),
                StenoGlobal({.key = EncodeStenoText(kStandardLayout, "TKOG"), .text = "hound"}));
  AnnounceGlobal(*road.host.outputs(), "STPHO KAT", "snowcat", {});
  AnnounceGlobal(*road.host.outputs(), "ordinary", "word", {});
  Write("KAT");
  EXPECT_THAT(viewer.Take(),
              testing::AllOf(HasSubstr("\2G\10STPHOKAT\7snowcat\3"), HasSubstr("\2R"),
                             HasSubstr("Hound"), Not(HasSubstr("ordinary"))));
}

TEST_F(LiveOutputs, AGlobalNamesWhoeverBeginsToAskWhereItsStrokesWereRead) {
  for (const bool was_on : {true, false}) {
    const TestReceiver& viewer = Add({.output_type = kOutLaw});
    const int number = outputs.size() - 1;
    road.StartAgain();
    Write("-FRPBLGTS KAT -FPLT");
    road.session()->SwitchOutput(outputs[number], was_on);
    Write("STPHO");
    road.session()->SwitchOutput(outputs[number], true);
    Write("STKPWHR SAU STPH -FRPBLGTS KAT -FPLT");
    const std::string key = EncodeStenoText(kStandardLayout, "STPHO");
    RunGlobalTask(road.document(), StenoGlobal({.key = key, .text = "{S:MS. ROE}"}));
    Write("STKPWHR");
    EXPECT_THAT(road.Text(), HasSubstr("BY MS. ROE: | Q Saw?"));
    ViewerScreen screen;
    screen.Take(viewer.received);
    const std::string shown = JoinStrings(screen.Text(), '|');
    EXPECT_EQ(shown.find("BY MS. ROE:") != shown.npos, was_on) << shown;
  }
}

/// The viewer has got the answer again since its notes were translated anew, but not its longer
/// word.
TEST_F(LiveOutputs, ADeleteStrokeTakesNoMoreThanAViewerHasOfACorrectedAnswer) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  Write("STKPWHR SAU STPH -FRPBLGTS");
  road.Retranslate();
  road.Begin();
  road.Write("KAT");
  road.session()->WriteWaitingWords();
  CDocHandle cursor(road.document(), road.document().GetLastParagraph());
  road.document().SetCursor(&cursor);
  road.Wait(3s);
  RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, "KAT"),
                                              .text = "three old kittens"}));
  viewer.Take();
  Write("*");
  const std::string taken = viewer.Take();
  road.document().SetCursor(nullptr);
  int erased = 0;
  while (taken.compare(3 * erased, 3, "\2D\3") == 0) ++erased;
  EXPECT_EQ(erased, std::string("     A    Cat").size()) << testing::PrintToString(taken);
}

/// They have been read already. Only viewers that take corrections get the new one, later.
TEST_F(LiveOutputs, AGlobalOfTheLastWordsSendsNoPieceOfThemAgain) {
  TestReceiver& display = Add({.output_type = kOutAnsi});
  const auto make_global = [this](std::string_view stroke, const char* text) {
    RunGlobalTask(road.document(),
                  StenoGlobal({.key = EncodeStenoText(kStandardLayout, stroke), .text = text}));
  };
  Write("KAT TKOG SKWR");
  EXPECT_EQ(display.Take(), "Cat dog SKWR-");
  make_global("SKWR", "jury");
  Write("KAT");
  EXPECT_EQ(display.Take(), " cat");
  make_global("KAT", "kitten");
  make_global("KAT", "cat");
  make_global("KAT", "tom");
  EXPECT_EQ(road.Text(), "Tom dog jury tom");
  Write("SAU SAU TKOG");
  EXPECT_EQ(display.Take(), " saw saw dog");
  make_global("TKOG", "hound");
  Write("*");
  EXPECT_EQ(display.Take(), Erased(4));

  // The last two words wait for somebody to correct them.
  road.StartAgain();
  road.End();
  road.user.settings.translation.word_buffer = 2;
  road.Begin();
  Write("KAT KAT TKOG TKOG");
  EXPECT_THAT(display.Take(), EndsWith("Cat cat"));
  make_global("KAT", "kitten");
  make_global("TKOG", "hound");
  Write("SAU SAU");
  EXPECT_EQ(display.Take(), " hound hound");

  // An ending waits whole, though the word in front of it gives it another letter.
  road.StartAgain();
  Write("KAT TKOG KAT");
  Write("* *");
  make_global("KAT", "kitten");
  Write("-G");
  make_global("KAT", "cat");
  EXPECT_THAT(display.Take(), EndsWith("Cat"));
  Write("SAU SAU");
  EXPECT_EQ(display.Take(), "ting");
}

/// Words may stay as they were said, but what is taken back is what the receiver was given, however
/// long the words are that stand there now.
TEST_F(LiveOutputs, GlobalsLeaveEachWordOnceAndWholeWhateverIsTakenBack) {
  static const std::vector<std::pair<const char*, std::vector<const char*>>> kReadings{
      {"KAT", {"cat", "kitten", "cc", "old tom"}},
      {"TKOG", {"dog", "hound", "pup", "{Q}big dan"}},
      {"SAU", {"saw", "observ", "z", "set eyes on"}}};
  // A letter for each stroke.
  const auto get_strokes = [](std::string text) {
    text = std::regex_replace(ToLowerCase(text), std::regex("[^a-z]|q"), "");
    text = std::regex_replace(text, std::regex("cat|kitten|oldtom|cc"), "K");
    text = std::regex_replace(text, std::regex("dog|hound|bigdan|pup"), "T");
    text = std::regex_replace(text, std::regex("saw|seteyeson|observ|z"), "S");
    return std::regex_replace(text, std::regex("[a-z]?ing"), "G");
  };
  std::filesystem::create_directory(road.folder / "display");
  OutputSettings settings{.output_type = kOutInc, .address = road.folder / "display" / "x"};
  settings.total_rows = 1000;
  outputs.CreateOutput(settings);
  for (const unsigned seed : RandomSeeds(10)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const auto below = [&random](std::size_t limit) { return random() % limit; };
    road.Define("KAT = cat\nTKOG = dog\nSAU = saw");
    road.StartAgain();
    road.End();
    const bool holds_back = seed % 4 == 3;  // the last words wait for somebody to correct them
    road.user.settings.translation.word_buffer = holds_back ? 2 : 0;
    road.Begin();
    std::string told = "KAT TKOG KAT SAU KAT TKOG";
    Write(told);
    std::map<std::string_view, std::string> entries{
        {"KAT", "cat"}, {"TKOG", "dog"}, {"SAU", "saw"}};
    std::vector<std::pair<std::string_view, GlobalRequest>> globals;
    for (int step = 0; step < 40 && !HasFailure(); ++step) {
      const auto& [stroke, readings] = kReadings[below(kReadings.size())];
      if (const std::size_t kind = below(8); kind < 2) {
        const DixEntry entry{.key = EncodeStenoText(kStandardLayout, stroke),
                             .text = readings[below(holds_back ? 3 : 4)]};
        told += std::string(" (") + stroke + " = " + entry.text + ")";
        GlobalRequest& request = globals.emplace_back(stroke, GlobalRequest()).second;
        request.entry.key = entry.key;
        request.entry.text = std::exchange(entries[stroke], entry.text);
        request.NoteLastStroke(road.document());
        request.SetDictionaryPath(road.dictionary().GetPathName());
        road.dictionary().StoreEntry(entry);
        GlobalRun run = StenoGlobal(entry);
        run.replaced_strokes = request.replaced_strokes =
            std::make_shared<std::vector<ReplacedStrokes>>();
        RunGlobalTask(road.document(), run);
      } else if (kind == 2 && !globals.empty()) {
        told += " (Unglobal)";
        const auto& [outline, request] = globals.back();
        request.Unglobal(road.document());
        entries[outline] = request.entry.text;
        globals.pop_back();
      } else {
        const char* const written = kind < 5 ? "*" : kind == 5 ? "-G" : stroke;
        told += std::string(" ") + written;
        Write(written);
      }
      const std::string shown = Letters(ReadCaptionFile(0), "|");
      const std::string strokes = get_strokes(road.Text());
      EXPECT_THAT(strokes, StartsWith(get_strokes(shown))) << seed << ": " << told << '\n'
                                                           << shown << '\n';
      EXPECT_TRUE(holds_back || get_strokes(shown) == strokes) << told;
    }
  }
}

TEST_F(LiveOutputs, CorrectionsReachTheViewerWhileTheReporterWrites) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  const auto refreshes = [&] {
    std::vector<std::string> found;
    const std::string bytes = viewer.Take();
    for (std::size_t at = 0; (at = bytes.find("\2R", at)) != bytes.npos; ++at) {
      found.push_back(bytes.substr(at, bytes.find("\2E\3", at) - at));
    }
    return found;
  };
  using testing::ElementsAre;
  CEngDoc& document = road.document();
  Write("@10:15:30 STKPWHR KAT -FRPBLGTS TKOG STKPWHR SAU");
  EXPECT_THAT(refreshes(), ElementsAre()) << "live text is no correction";

  CDocHandle cursor(document);
  document.SetCursor(&cursor);
  InsertTypedText(cursor, "Big ", kTypedText);
  Write("KAT KAT KAT KAT");
  EXPECT_THAT(refreshes(), ElementsAre()) << "she may still be typing";
  cursor.StepParagraph(true);
  EXPECT_THAT(refreshes(), ElementsAre(HasSubstr("Big Cat")));

  {
    const ChangeScope guest(document, ChangeOrigin::kPeer);
    document.GetFirstParagraph().SetFormat(kAnswerFormat);
  }
  Write("KAT");
  EXPECT_THAT(refreshes(), ElementsAre(HasSubstr("\2F\2\3"))) << "away from the cursor";

  document.GetLastParagraph().InsertText(u"Who ", 0);
  Write("KAT");
  EXPECT_THAT(refreshes(), ElementsAre());
  Write("-FRPBLGTS KAT");
  EXPECT_THAT(refreshes(), ElementsAre(HasSubstr("Who Saw"))) << "once the translator has left";
  InsertTypedText(cursor, "Old ", kTypedText);
  Write("KAT");
  EXPECT_THAT(refreshes(), ElementsAre());
  Write("KAT");
  EXPECT_THAT(refreshes(), ElementsAre(HasSubstr("Old "))) << "she writes on and leaves the cursor";

  InsertTypedText(cursor, "My ", kTypedText);
  document.GetLastParagraph().InsertText(u"No ", 0);
  road.End();
  EXPECT_THAT(refreshes(), ElementsAre(HasSubstr("My Dog"), HasSubstr("No Cat")));
  document.SetCursor(nullptr);
}

TEST_F(LiveOutputs, ACorrectedLineLooksAsIfItHadBeenRightFromTheStart) {
  road.user.settings.document.page_layout.number_qs = 1;
  road.user.settings.document.pgh_formats[kQuestionFormat].flags |= kPghNumbered;
  const auto read = [this](std::string_view strokes, std::u16string_view wrong) {
    road.StartAgain();
    TestReceiver& receiver = Add({.output_type = kOutLaw});
    Write(strokes);
    CParagraph& second = *road.document().GetFirstParagraph().Next();
    if (const auto at = second.GetText().find(wrong);
        !wrong.empty() && at != std::u16string::npos) {
      CDocHandle cursor(road.document(), second, static_cast<int>(at));
      DeleteChars(cursor, 3);
      InsertTypedText(cursor, u"saw", kTypedText);
    }
    Write("KAT");
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    return viewer.Text();
  };
  const std::string end =
      " KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT STKPWHR KAT";
  const std::vector<std::string> corrected = read("STKPWHR KAT STKPWHR KAT TKOG" + end, u"dog");
  EXPECT_EQ(corrected, read("STKPWHR KAT STKPWHR KAT SAU" + end, {}));
  EXPECT_THAT(corrected, testing::Contains(StartsWith("2    Q    Cat saw cat")));
}

TEST_F(LiveOutputs, LinesBehindACorrectionGetTheirNewNumbers) {
  TestReceiver& receiver = Add({.output_type = kOutLaw});
  CEngDoc& document = road.document();
  const auto are_numbered_in_order = [&receiver] {
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    int count = 0;
    return std::ranges::all_of(viewer.lines(), [&count](const ViewerScreen::Line& line) {
      return line.text.empty() || 25 * (line.page - 1) + line.number == ++count;
    });
  };
  const auto count_refreshes = [&receiver] {
    return std::ranges::count_if(SplitString(receiver.received, '\2'),
                                 [](const auto& command) { return command.starts_with("E\3"); });
  };
  for (int i = 0; i < 40; ++i) Write(i % 2 ? "-FRPBLGTS KAT" : "STKPWHR TKOG");
  CDocHandle cursor(document);
  document.SetCursor(&cursor);
  InsertTypedText(cursor, "Big ", kTypedText);
  cursor.StepParagraph(true);
  Write("KAT");
  EXPECT_EQ(count_refreshes(), 1) << "no line has moved";

  cursor.MoveToDocumentStart();
  for (int i = 0; i < 20; ++i) InsertTypedText(cursor, "more ", kTypedText);
  Write("KAT");
  EXPECT_EQ(count_refreshes(), 1) << "she may still be typing";
  cursor.StepParagraph(true);
  Write("KAT");
  EXPECT_LT(count_refreshes(), 20) << "live text comes first";
  EXPECT_FALSE(are_numbered_in_order());
  Write("STKPWHR KAT");
  for (int i = 0; i < 200; ++i) road.Wait(100ms);
  EXPECT_TRUE(are_numbered_in_order());

  cursor.MoveToDocumentStart();
  InsertTypedText(cursor, std::string(60, 'm') + ' ', kTypedText);
  cursor.StepParagraph(true);
  Write("KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT");
  cursor.MoveToDocumentStart();
  DeleteChars(cursor, 61);
  cursor.StepParagraph(true);
  Write("STKPWHR KAT");
  for (int i = 0; i < 200; ++i) road.Wait(100ms);
  EXPECT_TRUE(are_numbered_in_order()) << "a line came and went while a question was written";

  cursor.MoveToDocumentStart();
  DeleteChars(cursor, 100);
  cursor.StepParagraph(true);
  road.End();
  EXPECT_TRUE(are_numbered_in_order()) << "all that is left";
  document.SetCursor(nullptr);
}

TEST_F(LiveOutputs, ALineThatIsAsOldAsTheNextParagraphIsShownOnce) {
  TestReceiver& receiver = Add({.output_type = kOutLaw});
  WriteUntilAWordWraps();
  Write("*");
  // A burst, as behind a cable that was out.
  Write("@10:15:30 HROPBG @10:15:30 -FPLT @10:15:30 -FRPBLGTS KAT");
  Write("STKPWHR SAU");
  CEngDoc& document = road.document();
  CParagraph& question = document.GetFirstParagraph();
  for (CParagraph* corrected : {question.Next(), &question}) {
    CDocHandle cursor(document, *corrected);
    InsertTypedText(cursor, u"A ", kTypedText);
    Write("KAT");
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    const std::vector<std::string> shown = viewer.Text();
    EXPECT_EQ(std::ranges::count(shown, "internationalization."), 1)
        << testing::PrintToString(shown);
    EXPECT_EQ(shown.size(), 4);
  }
}

TEST_F(LiveOutputs, ACorrectionLosesNoWordsWhereAParagraphHasALaterTimeThanTheNext) {
  for (const int moved : {0, 1, 2}) {
    road.StartAgain();
    const TestReceiver& receiver = Add({.output_type = kOutLaw});
    Write("@10:15:30 STKPWHR KAT @10:15:40 -FRPBLGTS SAU @10:15:50 STKPWHR TKOG");
    CEngDoc& document = road.document();
    CDocHandle at(document);
    for (int i = 0; i < moved; ++i) at.StepParagraph(true);
    ParagraphTime time = at.GetParagraph().GetTimeStamp();
    time.time = MsToTimeBytes(TimeBytesToMs(time.time) + 15'000);
    at.GetParagraph().SetTimeStamp(time);
    CDocHandle answer(document, *document.GetFirstParagraph().Next());
    InsertTypedText(answer, u"Big ", kTypedText);
    Write("KAT");
    Write("-FRPBLGTS KAT");
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    EXPECT_THAT(viewer.Text(),
                testing::ElementsAre(EndsWith("Q    Cat?"), EndsWith("A    Big Saw."),
                                     EndsWith("Q    Dog cat?"), EndsWith("A    Cat")))
        << moved;
  }
}

/// Lines are found by their time of day, and that begins anew.
TEST_F(LiveOutputs, ACorrectionLosesNoWordsAroundMidnight) {
  for (int corrected = 0; corrected < 5; ++corrected) {
    SCOPED_TRACE(corrected);
    road.StartAgain();
    const TestReceiver& receiver = Add({.output_type = kOutLaw});
    road.clock.SetTimeOfDay(9, 10);
    Write("STKPWHR KAT");
    road.clock.Advance(14h + 30min);
    Write("-FRPBLGTS SAU");
    road.clock.Advance(19min + 30s);
    // The second line of this one is begun after midnight.
    Write("STKPWHR TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG");
    for (int i = 0; i < 4; ++i) Write("SAU SAU SAU");
    Write("-FRPBLGTS KAT");
    Write("STKPWHR SAU");
    CEngDoc& document = road.document();
    CDocHandle at(document);
    for (int i = 0; i < corrected; ++i) at.StepParagraph(true);
    at.SkipToTextChar();
    InsertTypedText(at, u"My ", kTypedText);
    for (int i = 0; i < 120; ++i) road.Wait(100ms);
    Write("KAT");
    Write("-FRPBLGTS KAT");
    for (int i = 0; i < 120; ++i) road.Wait(100ms);
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    std::string shown;
    for (const std::string& line : viewer.Text()) {
      shown += line.substr(line.find_first_not_of(' ')) + ' ';
    }
    std::string expected;
    for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
      expected += (each->GetFormat() == kQuestionFormat ? "Q    " : "A    ") +
                  WideToUtf8(each->GetPlainText()) + ' ';
    }
    EXPECT_EQ(shown, expected);
  }
}

TEST_F(LiveOutputs, TheLastWordsAreCorrectedThoughNobodyWritesOn) {
  TestReceiver& receiver = Add({.output_type = kOutLaw});
  const auto read = [&] {
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    std::vector<std::string> lines;
    for (const ViewerScreen::Line& line : viewer.lines()) {
      if (!line.text.empty()) lines.push_back(std::to_string(line.number) + line.text);
    }
    return lines;
  };
  using testing::ElementsAre;
  Write("STKPWHR KAT -FRPBLGTS KAT TKOG");
  CEngDoc& document = road.document();
  CDocHandle cursor(document, document.GetLastParagraph());
  InsertTypedText(cursor, u"My ", kTypedText);
  for (int i = 0; i < 120; ++i) road.Wait(100ms);
  EXPECT_THAT(read(), ElementsAre(HasSubstr("Cat"), EndsWith("My Cat dog")));

  cursor.MoveToDocumentStart();
  for (int i = 0; i < 20; ++i) InsertTypedText(cursor, "more ", kTypedText);
  for (int i = 0; i < 20; ++i) road.Wait(100ms);
  EXPECT_THAT(read().back(), testing::AllOf(StartsWith("3"), EndsWith("My Cat dog")));
  Write("KAT * SAU");
  EXPECT_THAT(read().back(), EndsWith("My Cat dog saw")) << "live text goes on behind it";

  document.EditHeaderKeepingLayout().layout.redact = 1;
  document.EditHeaderKeepingLayout().layout.redact_char = '*';
  CParagraph& last = document.GetLastParagraph();
  const int my = static_cast<int>(last.GetText().find(u"My"));
  RedactText({document, last, my}, {document, last, my + 2});
  document.Get<UrgentCorrections>().paragraphs.insert(last.GetId());
  road.Wait(100ms);
  EXPECT_THAT(read().back(), EndsWith("** Cat dog saw")) << "at once";
  Write("KAT");
  EXPECT_THAT(read().back(), EndsWith("** Cat dog saw cat"));
}

TEST_F(LiveOutputs, WhatIsTypedAtTheEndGoesOutThoughNobodyWritesOn) {
  TestReceiver& receiver = Add({.output_type = kOutLaw});
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Write("STKPWHR KAT");
  for (const bool is_new_paragraph : {false, true}) {
    SCOPED_TRACE(is_new_paragraph);
    CDocHandle end(road.document(), road.document().GetLastParagraph());
    end.MoveToParagraphEnd();
    if (is_new_paragraph) SplitParagraph(end);
    InsertTypedText(end, u" (Recess.)", kTypedText);
    for (int i = 0; i < 130; ++i) road.Wait(100ms);
    outputs.Pump();
    EXPECT_THAT(terminal.received, EndsWith("(Recess.)"));
    Write("TKOG * SAU");
    EXPECT_THAT(terminal.Take(), EndsWith(" Saw"));
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    const std::vector<std::string> shown = viewer.Text();
    EXPECT_THAT(shown.back(), EndsWith("(Recess.) Saw"));
    EXPECT_EQ(shown.size(), is_new_paragraph ? 2 : 1);
  }
}

TEST_F(LiveOutputs, AnotherLayoutAndRenamedSpeakersReachTheViewer) {
  TestReceiver& receiver = Add({.output_type = kOutLaw});
  for (int i = 0; i < 12; ++i) Write("STKPWHR TKOG -FRPBLGTS KAT");
  TranscriptHeader& header = road.document().EditHeader();
  header.layout.lines_per_page = 40;
  for (std::u16string& label : header.labels) {
    if (label == u"A") label = u"MS. KIM:";
  }
  for (int i = 0; i < 12; ++i) Write("STKPWHR TKOG");
  ViewerScreen viewer;
  viewer.Take(receiver.received);
  const ViewerScreen::Line& last_answer = viewer.lines().at(24);
  EXPECT_EQ(last_answer.page, 2);
  EXPECT_EQ(last_answer.number, 4);
  EXPECT_THAT(last_answer.text, HasSubstr("MS. KIM:"));
}

TEST_F(LiveOutputs, ARenamedSpeakerBringsOnlyHisOwnWordsAgain) {
  TestReceiver& receiver = Add({.output_type = kOutLaw});
  for (int i = 0; i < 12; ++i) Write("STKPWHR TKOG -FRPBLGTS KAT");
  const auto count_refreshes_with = [&](std::vector<std::u16string> labels) {
    receiver.Take();
    road.document().SetLabels(std::move(labels));
    for (int i = 0; i < 150; ++i) road.Wait(100ms);
    return std::ranges::count_if(SplitString(receiver.Take(), '\2'),
                                 [](const auto& command) { return command.starts_with("E\3"); });
  };
  std::vector<std::u16string> labels = road.document().header().labels;
  labels.push_back(u"MR. LEE:");
  EXPECT_EQ(count_refreshes_with(labels), 0) << "nobody has spoken under that name yet";
  std::ranges::replace(labels, std::u16string(u"A"), std::u16string(u"MS. KIM:"));
  EXPECT_EQ(count_refreshes_with(labels), 12);
}

TEST_F(LiveOutputs, LiveTextNeverWaitsBehindManyCorrections) {
  TestReceiver& slow = Add({.output_type = kOutLaw});
  TestReceiver& other = Add({.output_type = kOutLaw});
  for (int i = 0; i < 20; ++i) Write("STKPWHR TKOG -FRPBLGTS KAT");
  slow.takes_text = false;
  other.Take();
  RunGlobalTask(road.document(),
                StenoGlobal({.key = EncodeStenoText(kStandardLayout, "TKOG"), .text = "hound"}));
  const auto count_corrected = [&](int tenths) {
    for (int i = 0; i < tenths; ++i) {
      road.Wait(100ms);
      outputs.Pump();
    }
    return SplitString(other.received, 'H').size() - 1;
  };
  EXPECT_LE(count_corrected(20), 4) << "as long as the slow line is busy";
  EXPECT_EQ(count_corrected(50), 20) << "a viewer that takes nothing holds up nobody";
  slow.takes_text = true;
  Write("KAT");
  EXPECT_THAT(slow.received, EndsWith(other.received));
}

/// What somebody sees, without blanks: lines may break elsewhere once a word has been taken back.
std::string SeenLetters(const COutReal& output, const std::string& received) {
  std::string seen;
  if (output.ShowsCaptions()) {
    for (int row = 1; row <= output.screen().current_row(); ++row) {
      seen += output.screen().RowText(row);
    }
  } else {
    ViewerScreen viewer;
    viewer.Take(received);
    for (const std::string& line : viewer.Text()) seen += line;
  }
  std::erase(seen, ' ');
  return seen;
}

TEST_F(LiveOutputs, WhatWasTakenBackLeavesNoTraceOnAnyReceiver) {
  road.user.settings.document.page_layout.number_qs = 1;
  road.user.settings.document.pgh_formats[kQuestionFormat].flags |= kPghNumbered;
  for (auto& format : road.user.settings.document.pgh_formats) {
    format.right = 30 * kTwipsPerColumn;  // a caption has no more
  }
  road.StartAgain();
  for (const int type : {kOutLaw, kOutCC, kOutTT, kOutCO}) Add({.output_type = type});
  for (const int type : {kOutLaw, kOutCC, kOutTT, kOutCO}) {
    Add({.output_type = type, .force_margins = 1});
  }
  const std::vector<std::string> strokes =
      SplitString("KAT SAU TKOG HROPBG ART -G -FPLT STPH STKPWHR -FRPBLGTS KAT SAU TKOG", ' ');
  const unsigned runs = CountRandomRuns(10);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    std::mt19937 random(seed);
    // The rows of a television don't roll down again, so only the last word can go, and what comes
    // in its place must leave the words before it where they are.
    const bool goes_back_over_lines = seed % 2 == 1;
    const auto stroke = [&] { return strokes[random() % strokes.size()]; };
    const auto mistake = [&] { return goes_back_over_lines ? stroke() : strokes[random() % 5]; };
    std::vector<std::string> right{"STKPWHR"}, wrong{"STKPWHR"};
    for (int i = 0; i < 30; ++i) {
      const bool errs = random() % 3 == 0;
      if (errs) {
        const auto count = goes_back_over_lines ? 1 + random() % 3 : 1;
        for (unsigned n = 0; n < count; ++n) wrong.push_back(mistake());
        wrong.insert(wrong.end(), count, "*");
      }
      right.push_back(errs ? mistake() : stroke());
      wrong.push_back(right.back());
    }
    const auto read = [&](const std::vector<std::string>& written) {
      road.StartAgain();
      road.clock.SetTimeOfDay(9, 0);
      for (const auto& receiver : receivers) receiver->Take();
      for (const std::string& each : written) Write(each);
      std::vector<std::string> seen;
      for (int i = 0; i < outputs.size(); ++i) {
        seen.push_back(SeenLetters(outputs[i], receivers[i]->received));
      }
      return seen;
    };
    const std::vector<std::string> corrected = read(wrong), expected = read(right);
    for (int i = 0; i < outputs.size(); ++i) {
      if (goes_back_over_lines && outputs[i].type() == kOutCC) continue;
      // Captions that have left the screen may have left it sooner.
      const auto& [less, more] = std::minmax(corrected[i], expected[i],
                                             [](auto& a, auto& b) { return a.size() < b.size(); });
      if (outputs[i].ShowsCaptions()) {
        EXPECT_THAT(more, EndsWith(less));
      } else {
        EXPECT_EQ(corrected[i], expected[i]);
      }
      if (HasFailure()) {
        FAIL() << seed << ": " << outputs[i].type() << ", " << outputs[i].settings().force_margins
               << '\n'
               << JoinStrings(wrong, ' ');
      }
    }
  }
}

class CartWindow : public TextWindow {
 public:
  explicit CartWindow(std::shared_ptr<std::string> text) : text_(std::move(text)) { Clear(); }
  void AddText(std::u16string_view text) override { *text_ += WStringToStdString(text); }
  void EraseChar() override {
    if (!text_->empty()) text_->pop_back();
  }
  void EndLine() override { *text_ += '\n'; }
  void Clear() override { text_->clear(); }
  void HideWord(const RedactedWord&) override {}

 private:
  const std::shared_ptr<std::string> text_;  ///< the window may outlive the test
};

/// Another program into which text is typed, the CART window and the caption file can all erase.
TEST_F(LiveOutputs, WhatWasTakenBackLeavesNoTraceOnThisComputer) {
  const auto typed = std::make_shared<std::string>(), window = std::make_shared<std::string>();
  outputs.host().type_elsewhere = [typed](std::string_view, std::u16string_view keys) {
    for (const char key : WStringToStdString(keys)) {
      key == '\b' && !typed->empty() ? typed->pop_back() : typed->push_back(key);
    }
  };
  outputs.host().open_cart_window = [window] { return std::make_unique<CartWindow>(window); };
  for (const int type : {kOutKey, kOutCART, kOutInc}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.address = road.folder / "CC.txt";
    outputs.CreateOutput(settings);
  }
  const std::vector<std::string> strokes =
      SplitString("KAT SAU TKOG HROPBG ART -G -FPLT STPH STKPWHR -FRPBLGTS KAT SAU TKOG", ' ');
  const unsigned runs = CountRandomRuns(10);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    std::mt19937 random(seed);
    std::vector<std::string> right{"STKPWHR"}, wrong{"STKPWHR"};
    for (int i = 0; i < 30; ++i) {
      const unsigned mistakes = random() % 3 == 0 ? 1 + random() % 3 : 0;
      for (unsigned n = 0; n < mistakes; ++n) wrong.push_back(strokes[random() % strokes.size()]);
      wrong.insert(wrong.end(), mistakes, "*");
      right.push_back(strokes[random() % strokes.size()]);
      wrong.push_back(right.back());
    }
    const auto read = [&](const std::vector<std::string>& written) {
      road.StartAgain();
      for (int i = 0; i < 50; ++i, outputs.Pump()) road.Wait(100ms);  // the old window closes
      road.clock.SetTimeOfDay(9, 0);
      typed->clear();
      for (const std::string& each : written) Write(each);
      const std::string file = road.folder.Read("CC.txt");
      return std::vector{*typed, *window, file.substr(file.rfind('\n') + 1)};
    };
    EXPECT_EQ(read(wrong), read(right)) << seed << ": " << JoinStrings(wrong, ' ');
  }
}

/// Letters that were taken back may stay, but none that stays in the text is missing.
bool HasInOrder(std::string_view seen, std::string_view letters) {
  for (const char c : seen) {
    if (letters.starts_with(c)) letters.remove_prefix(1);
  }
  return letters.empty();
}

TEST_F(LiveOutputs, NewCaptionsKeepTheirWordsWhateverIsTakenBackBeforeItGoesOut) {
  for (auto& format : road.user.settings.document.pgh_formats) {
    format.right = 30 * kTwipsPerColumn;
    format.left = 5 * kTwipsPerColumn;
  }
  OutputSettings settings;
  ChooseOutputType(settings, kOutCC);
  settings.starting_row = 1;
  settings.max_rows = settings.total_rows = CaptionScreen::kLastRow;
  Add(settings);
  const unsigned runs = CountRandomRuns(15);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    const std::string written = WriteAtRandom(seed);
    const std::string text = ToUpperCase(Letters(PageOf(road.document()), ""));
    const std::string seen = SeenLetters(outputs[0], {});
    EXPECT_TRUE(HasInOrder(seen, text)) << written << '\n' << text << '\n' << seen;
  }
}

/// They may lack a mark: it would stand alone below the row that has its word.
TEST_F(LiveOutputs, TerminalsKeepTheirWordsThoughTheyCantErasePastALine) {
  for (auto& format : road.user.settings.document.pgh_formats) {
    format.right = 30 * kTwipsPerColumn;
  }
  for (const int force_margins : {0, 1}) {
    for (const int type : {kOutAnsi, kOutLA, kOutLiveNote, kOutSR, kOutDW, kOutLC}) {
      Add({.output_type = type, .force_margins = force_margins});
    }
  }
  const unsigned runs = CountRandomRuns(15);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    for (const auto& receiver : receivers) receiver->Take();
    const std::string written = WriteAtRandom(seed);
    std::string text = Letters(PageOf(road.document()), "");
    std::erase_if(text, [](char c) { return c == '.' || c == '?'; });
    for (int i = 0; i < outputs.size(); ++i) {
      const std::string seen =
          Letters(ReadShownLines(outputs[i].settings(), receivers[i]->received), "");
      EXPECT_TRUE(HasInOrder(seen, text)) << outputs[i].type() << ' ' << written << '\n'
                                          << text << '\n'
                                          << seen;
    }
  }
}

TEST_F(LiveOutputs, AWordThatItsMarkHasMovedToAnotherCaptionRowStandsThereOnce) {
  for (int columns = 24; columns < 34; ++columns) {
    for (auto& format : road.user.settings.document.pgh_formats) {
      format.right = columns * kTwipsPerColumn;
    }
    for (const std::string_view answer : {"TKOG", "KAT"}) {
      road.StartAgain();
      if (outputs.empty()) Add({.output_type = kOutCC, .force_margins = 1});
      Write("STKPWHR SAU SAU SAU SAU SAU SAU SAU SAU SAU SAU KAT");
      Write("-FRPBLGTS SAU");
      Write("*");
      Write(answer);
      EXPECT_THAT(SeenLetters(outputs[0], {}),
                  EndsWith(answer == "KAT" ? "sawcat?ACat" : "sawcat?ADog"))
          << columns;
    }
  }
}

TEST_F(LiveOutputs, AWordBehindAStruckMarkStaysApartFromTheOneBeforeIt) {
  OutputSettings captions;
  ChooseOutputType(captions, kOutCC);
  Add({.output_type = kOutAnsi});
  Add(captions);
  // At one of these lengths the mark ends a line of the page.
  for (int words = 5; words < 20; ++words) {
    road.StartAgain();
    Write("STKPWHR");
    for (int i = 0; i < words; ++i) Write("SAU");
    for (const char* stroke : {"KPHA", "KAT", "KAT", "*", "*", "*", "TKOG"}) {
      road.Write(stroke);
      road.Wait(20ms);
      outputs.Pump();
    }
    Write("SAU");
    std::string seen;
    for (int row = 13; row <= 15; ++row) seen += outputs[1].screen().RowText(row) + ' ';
    EXPECT_THAT(seen, HasSubstr(" DOG SAW ")) << words;
  }
}

TEST_F(LiveOutputs, WithTheDialogsOwnValuesEverybodyReadsEveryWord) {
  for (const int type : {kOutLaw, kOutLA, kOutLiveNote, kOutCaseView, kOutCC, kOutSR, kOutAnsi,
                         kOutDW, kOutTT, kOutLC, kOutCO}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    Add(settings);
  }
  std::vector<std::string> entries, words;
  for (int i = 0; i < 80; ++i) {
    if (i % 20 == 0) entries.push_back(i % 40 == 0 ? "{Q}" : "{A}");
    words.push_back('x' +
                    std::string(static_cast<std::size_t>(i % 9), static_cast<char>('a' + i % 7)) +
                    static_cast<char>('a' + i / 10) + static_cast<char>('a' + i % 10) + 'x');
    entries.push_back(words.back());
    if (i % 7 == 6) entries.push_back("{.}");
  }
  std::vector<std::string> seen(receivers.size());
  const auto look = [&] {
    outputs.Pump();
    for (int i = 0; i < outputs.size(); ++i) {
      const CaptionScreen& screen = outputs[i].screen();
      const int columns = outputs[i].CountColumns();
      for (int row = 1; outputs[i].ShowsCaptions() && row <= screen.current_row(); ++row) {
        seen[i] += screen.RowText(row).substr(0, columns == 0 ? std::string::npos : columns) + '|';
      }
    }
  };
  for (const std::string& entry : entries) {
    road.WriteEntries({entry});
    for (int i = 0; i < 3; ++i, look()) road.Wait(100ms);
  }
  for (int i = 0; i < 5; ++i, look()) road.Wait(1s);
  for (int i = 0; i < outputs.size(); ++i) {
    std::string text = outputs[i].ShowsCaptions() ? seen[i] : receivers[i]->received;
    if (outputs[i].type() == kOutLaw) {
      ViewerScreen viewer;
      viewer.Take(text);
      text = JoinStrings(viewer.Text(), '|');
    }
    for (const std::string& word : words) {
      EXPECT_THAT(ToLowerCase(text), HasSubstr(word)) << outputs[i].type();
      if (HasFailure()) return;
    }
  }
}

TEST_F(LiveOutputs, AViewerThatWasSwitchedOffAloneGetsNoCorrectionOfThatTime) {
  TestReceiver& judge = Add({.output_type = kOutLaw});
  TestReceiver& counsel = Add({.output_type = kOutLaw});
  Write("STKPWHR KAT");
  outputs[1].SetEnabled(false);
  Write("-FRPBLGTS TKOG");
  OutputSettings settings = outputs[1].settings();
  settings.login_name = "Mary";
  ChangeOutput(outputs, 1, settings, &road.document());
  outputs[1].SetEnabled(true);
  Write("STKPWHR KAT");
  CDocHandle answer(road.document(), *road.document().GetFirstParagraph().Next());
  InsertTypedText(answer, u"My ", kTypedText);
  Write("KAT");
  EXPECT_THAT(judge.received, HasSubstr("My Dog"));
  EXPECT_THAT(counsel.received, testing::AllOf(HasSubstr("Cat"), Not(HasSubstr("Dog"))));
}

TEST_F(LiveOutputs, WhoeverWasSwitchedOffAloneKeepsNothingThatWasStruckMeanwhile) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  struct Case {
    const char* on;
    const char* off;
    const char* on_again;
    const char* expected;
  };
  for (const auto& [on, off, on_again, expected] : {
           Case{"STKPWHR KAT TKOG SAU", "* *", "SAU TKOG STPH", "     Q    Cat saw dog?"},
           Case{"STKPWHR KAT TKOG", "* SAU", "TKOG STPH", "     Q    Cat dog?"},
           Case{"STKPWHR KAT -FRPBLGTS", "*", "TKOG STPH", "     Q    Cat dog?"},
           Case{"STKPWHR KAT -FRPBLGTS TKOG", "* * SAU", "TKOG STPH", "     Q    Cat dog?"},
       }) {
    SCOPED_TRACE(off);
    road.StartAgain();
    const std::size_t before[] = {viewer.received.size(), terminal.received.size()};
    const auto turn = [&](bool is_on) {
      for (const int i : {0, 1}) road.session()->SwitchOutput(outputs[i], is_on);
    };
    Write(on);
    turn(false);
    Write(off);
    turn(true);
    Write(on_again);
    ViewerScreen screen;
    screen.Take(viewer.received.substr(before[0]));
    EXPECT_EQ(JoinStrings(screen.Text(), '|'), expected);
    const std::string shown = JoinStrings(
        ReadShownLines(outputs[1].settings(), terminal.received.substr(before[1])), '|');
    const bool has_line_to_erase = std::string_view(on).find("-FRPBLGTS") != std::string_view::npos;
    EXPECT_THAT(shown, HasSubstr(has_line_to_erase ? "     Q    Cat" : expected));
  }
}

TEST_F(LiveOutputs, AViewerThatHasMissedAPartOfALineIsCorrectedInTheRest) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  const auto read = [&] {
    ViewerScreen screen;
    screen.Take(viewer.received);
    return JoinStrings(screen.Text(), '|');
  };
  Write("STKPWHR KAT TKOG");
  road.session()->SwitchOutput(outputs[0], false);
  Write("SAU");
  CDocHandle at(road.document());
  at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(u"Cat")));
  CDocHandle end(at);
  end.MoveChars(3);
  RedactText(at, end);
  for (int i = 0; i < 3; ++i) Write("");
  EXPECT_EQ(read(), "     Q    *** dog") << "though it is off";
  road.session()->SwitchOutput(outputs[0], true);
  Write("KAT");
  at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(u"dog")));
  InsertTypedText(at, "hot", kTypedText);
  Write("-FRPBLGTS SAU");
  EXPECT_EQ(read(), "     Q    *** hotdog cat.|     A    Saw");
}

TEST_F(LiveOutputs, AnOutputThatWasOffWhenTheJobBeganCanBeSwitchedOn) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  outputs[0].SetEnabled(false);
  Write("STKPWHR KAT");
  road.session()->SwitchOutput(outputs[0], true);
  Write("-FRPBLGTS TKOG");
  ViewerScreen screen;
  screen.Take(viewer.received);
  EXPECT_EQ(JoinStrings(screen.Text(), '|'), "     A    Dog");
}

/// Otherwise the words would be another speaker's.
TEST_F(LiveOutputs, WhoeverIsSwitchedOnInTheMidstOfALineGetsItsBeginning) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  const TestReceiver& captions = Add({.output_type = kOutCC});
  const auto turn = [&](bool on) {
    for (int i = 0; i < outputs.size(); ++i) road.session()->SwitchOutput(outputs[i], on);
  };
  Write("STKPWHR KAT TKOG");
  turn(false);
  Write("-FRPBLGTS");
  turn(true);
  Write("SAU TKOG STKPWHR");
  turn(false);
  Write("KAR");
  turn(true);
  Write("KAT TKOG -FRPBLGTS SAU");
  for (const TestReceiver* const each : {&viewer, &terminal, &captions}) {
    EXPECT_THAT(each->received,
                testing::AllOf(HasSubstr("A    Saw dog."), HasSubstr("Q    cat dog?")));
  }
  // Only the first question's mark was missed there.
  CDocHandle question(road.document());
  InsertTypedText(question, u"My ", kTypedText);
  Write("KAT");
  EXPECT_THAT(viewer.received, HasSubstr("My Cat dog?"));
}

TEST_F(LiveOutputs, CapitalsAndMarginsAreChangedInTheMidstOfALine) {
  for (const int type : {kOutLaw, kOutAnsi, kOutCC}) Add({.output_type = type});
  Write("STKPWHR KAT TKOG");
  for (int i = 0; i < outputs.size(); ++i) {
    OutputSettings settings = outputs[i].settings();
    settings.all_caps = 1;
    settings.right_margin = 30;
    ChangeOutput(outputs, i, settings, &road.document());
  }
  Write("SAU KAT");
  for (const auto& receiver : receivers) EXPECT_THAT(receiver->received, HasSubstr("dog SAW"));
}

TEST_F(LiveOutputs, WhatWaitsGoesWithItsOutput) {
  for (const int type : {kOutLaw, kOutAnsi}) {
    for (const bool goes_elsewhere : {true, false}) {
      TestReceiver& receiver = Add({.output_type = type});
      // One that is only slow is still the right one.
      (goes_elsewhere || type == kOutLaw ? receiver.reachable : receiver.takes_text) = false;
      Write("STKPWHR KAT TKOG");
      OutputSettings settings = outputs[0].settings();
      if (goes_elsewhere) {
        settings.device_id = static_cast<int>(receivers.size());
        receivers.push_back(std::make_shared<TestReceiver>());
      } else {
        settings.login_name = "Mary";
      }
      ChangeOutput(outputs, 0, settings, &road.document());
      Write("TKOG KAT");
      for (int i = 0; i < 20; ++i) road.Wait(1s);
      receiver.reachable = receiver.takes_text = true;
      Write("SAU");
      ViewerScreen viewer;
      viewer.Take(receivers.back()->received);
      EXPECT_THAT(JoinStrings(viewer.Text(), ' '),
                  testing::ContainsRegex("Cat dog[ \r\n]+(Q +)?dog cat saw"))
          << type;
      road.StartAgain();
      outputs.Remove(0);
    }
  }
}

TEST_F(LiveOutputs, TheLastCaptionCanBeReadBeforeItIsCleared) {
  const std::string erase = "\x14,";
  for (const auto& [program_ends, word_buffer] :
       {std::pair(false, 0), std::pair(true, 0), std::pair(false, 3)}) {
    SCOPED_TRACE(std::to_string(program_ends) + ' ' + std::to_string(word_buffer));
    road.user.settings.translation.word_buffer = word_buffer;
    receivers.clear();
    outputs.Load({});
    TestReceiver& encoder = Add({.output_type = kOutCC});
    Write("KAT KAT KAT KAT");
    encoder.Take();
    road.Write("TKOG");
    road.End();
    if (program_ends) outputs.HoldNothingBack();
    outputs.Pump();
    const std::string last = encoder.Take();
    EXPECT_THAT(last, HasSubstr("dog"));
    EXPECT_EQ(last.find(erase) != last.npos, program_ends);
    for (int i = 0; i < 4; ++i) {
      road.clock.Advance(1s);
      outputs.Pump();
    }
    EXPECT_EQ(encoder.Take().find(erase) != last.npos, !program_ends);
    EXPECT_TRUE(outputs.IsClosed());
  }
}

/// How a broadcast ends for those who read it.
struct Ending {
  const char* name;
  OutputSettings output;
  std::string erase;                  ///< what clears the receiver's screen
  int word_buffer = 0;                ///< how many words are held back for corrections
  bool is_mute = false;               ///< an encoder that could answer, and never does
  std::chrono::milliseconds pace{0};  ///< how long the last words take at least
  bool is_off = false;                ///< output is switched off right behind them
  bool is_off_alone = false;          ///< the same for this receiver
};

void PrintTo(const Ending& ending, std::ostream* out) { *out << ending.name; }

constexpr char kLetsOthersThrough[] = "7 C1\r";

const Ending kEndings[] = {
    {"roll-up", {.output_type = kOutCC}, "\x14,"},
    {"as the dialog adds it", {.output_type = kOutCC, .force_margins = 1}, "\x14,"},
    {"words held back", {.output_type = kOutCC}, "\x14,", 3},
    {"slow words", {.output_type = kOutCC, .maximum_wpm = 60}, "\x14,", 0, false, 2500ms},
    {"mute", {.output_type = kOutCC}, "\x14,", 0, true},
    {"off", {.output_type = kOutCC}, kLetsOthersThrough, 0, false, 0ms, true},
    // A colleague may go on there at once.
    {"slow and off",
     {.output_type = kOutCC, .maximum_wpm = 60},
     kLetsOthersThrough,
     0,
     false,
     0ms,
     true},
    {"off alone", {.output_type = kOutCC}, kLetsOthersThrough, 0, false, 0ms, false, true},
    {"teletext", {.output_type = kOutTT}, "\x98"},
    {"pop-on teletext", {.output_type = kOutTT, .caption_mode = kPopOn}, "\x98"},
    {"generator", {.output_type = kOutCO}, "\\PB\\\\"},
    {"LED display", {.output_type = kOutLC}, "\f"},
    {"message sign", {.output_type = kOutSR}, "\x1B\x43\x1BS2\r\n\x1B\x43\x1BS2\r\n"},
};

class EndOfBroadcast : public LiveOutputs, public testing::WithParamInterface<Ending> {
 protected:
  using Milliseconds = std::chrono::milliseconds;

  /// Writes a broadcast up to its last word, "dog", and ends it.
  void EndIt() {
    road.user.settings.translation.word_buffer = GetParam().word_buffer;
    Add(GetParam().output).can_answer = GetParam().is_mute;
    Write("KAT SAU");
    receivers.front()->Take();
    road.Write("SAU KAT SAU TKOG");
    if (GetParam().is_off) road.session()->SetSendingOutput(false);
    if (GetParam().is_off_alone) road.session()->SwitchOutput(outputs[0], false);
    road.End();
    for (; passed < 10ms; passed += 10ms) Look();
  }
  void Look() {
    road.clock.Advance(10ms);
    outputs.Pump();
    const std::string bytes = receivers.front()->Take();
    std::string letters = bytes;
    for (char& c : letters) c = static_cast<char>(std::tolower(c & 0x7F));  // teletext has parity
    const std::size_t word = letters.find("dog");
    if (word != letters.npos) last_word = passed;
    if (letters.find("international") != letters.npos) next_word = passed;
    // A whole caption may clear the page for itself.
    const std::size_t erase = bytes.rfind(GetParam().erase);
    if (erase != bytes.npos && (word == letters.npos || erase > word)) erased.push_back(passed);
  }

  Milliseconds passed{0};
  std::optional<Milliseconds> last_word;
  std::optional<Milliseconds> next_word;
  std::vector<Milliseconds> erased;
};

TEST_P(EndOfBroadcast, CanBeReadAndIsThenCleared) {
  EndIt();
  for (; passed < 12s; passed += 10ms) Look();
  ASSERT_TRUE(last_word.has_value());
  EXPECT_GE(*last_word, GetParam().pace);
  ASSERT_FALSE(erased.empty());
  EXPECT_GE(erased.front() - *last_word, 2900ms);
  EXPECT_LE(erased.front() - *last_word, 3100ms);
  if (GetParam().output.output_type == kOutCC) {
    EXPECT_EQ(erased.size(), 1U);
  }
  EXPECT_TRUE(outputs.IsClosed());
}

TEST_P(EndOfBroadcast, KeepsTheNextOneWaitingForNothing) {
  if (GetParam().output.caption_mode == kPopOn) return;  // shows no word before its sentence ends
  EndIt();
  for (; passed < 500ms + GetParam().pace; passed += 10ms) Look();
  road.StartAgain();
  road.user.settings.translation.word_buffer = 0;
  outputs[0].SetEnabled(true);
  road.Write("HROPBG");
  const Milliseconds written = passed;
  for (; passed < 12s; passed += 10ms) {
    if (passed.count() % 100 == 0) road.Wait(10ms);
    Look();
  }
  ASSERT_TRUE(next_word.has_value());
  // The translator waits for endings, and an encoder is asked for its mode.
  EXPECT_LE(*next_word - written, GetParam().is_mute ? 4s : 2500ms);
  EXPECT_TRUE(erased.empty() || erased.back() <= *next_word) << "new words are never cleared";
}

/// The encoder may show a colleague's captions by then.
TEST_F(LiveOutputs, WhoeverHasSwitchedOutputOffClearsNoScreenAtTheEnd) {
  for (const std::string_view last : {"SAU", "SAU -FPLT", "SAU TKOG STKPWHR"}) {
    for (const bool is_off_alone : {false, true}) {
      SCOPED_TRACE(testing::Message() << last << ' ' << is_off_alone);
      outputs.Load({});
      receivers.clear();
      road.StartAgain();
      TestReceiver& encoder = Add({.output_type = kOutCC,
                                   .force_margins = 1,
                                   .mode = kBlockMode,
                                   .hangup_mode = kBlockMode});
      Write("KAT " + std::string(last));
      is_off_alone ? road.session()->SwitchOutput(outputs[0], false)
                   : road.session()->SetSendingOutput(false);
      encoder.Take();
      Write("TKOG KAT");
      road.End();
      road.Wait(5s);
      outputs.Pump();
      EXPECT_EQ(encoder.Take(), "");
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Outputs, EndOfBroadcast, testing::ValuesIn(kEndings),
                         [](const auto& tested) {
                           std::string name = tested.param.name;
                           std::erase_if(name, [](char c) { return !std::isalpha(c); });
                           return name;
                         });

TEST_F(LiveOutputs, AWordThatWaitsForItsCaptionRowIsTakenBackWithoutATrace) {
  Add({.output_type = kOutCC, .force_margins = 1, .flush_word_delay = 2000});
  const auto write = [this](std::string_view strokes, std::chrono::milliseconds pause) {
    road.Write(strokes);
    for (; pause > 0ms; pause -= 50ms) {
      road.Wait(50ms);
      outputs.Pump();
    }
  };
  write("-FRPBLGTS KAT TKOG STKPWHR SAU", 2500ms);
  write("*", 300ms);
  write("KAT", 6000ms);
  EXPECT_EQ(outputs[0].screen().RowText(14), "A    Cat dog.");
  EXPECT_EQ(outputs[0].screen().RowText(15), "Q    Cat");
}

/// They can't be corrected, so a phrase waits there for the stroke that may take it back.
TEST_F(LiveOutputs, PhrasesWaitOnceCaptionsComeFirst) {
  road.Define("KAT/SAU = by the way");
  Add({.output_type = kOutAnsi});
  Add({.output_type = kOutCC});
  for (const char* const expected : {"Dog by the way", "Dog by the way dog"}) {
    road.Write("TKOG KAT SAU");
    road.Wait(100ms);
    EXPECT_EQ(road.Text(), expected);
    outputs.Remove(0);
  }
}

/// Somebody finds out why counsel's program shows nothing.
TEST_F(LiveOutputs, WhatWaitsIsWrittenAnewForAnotherType) {
  Add({.output_type = kOutCC});
  TestReceiver& receiver = Add({.output_type = kOutLA});
  Write("STKPWHR KAT");
  receiver.reachable = false;
  Write("TKOG -FRPBLGTS SAU KAT");
  receiver.Take();
  OutputSettings settings = outputs[1].settings();
  ChooseOutputType(settings, kOutLaw);
  ChangeOutput(outputs, 1, settings, &road.document());
  Write("TKOG");
  for (int i = 0; i < 20; ++i) road.Wait(1s);
  receiver.reachable = true;
  Write("SAU");
  ViewerScreen viewer;
  viewer.Take(receiver.received);
  EXPECT_EQ(JoinStrings(viewer.Text(), '|'), "     Q    Cat dog?|     A    Saw cat dog saw");
}

/// A colleague may have it meanwhile.
TEST_F(LiveOutputs, AnEncoderThatIsOffHearsNothingOfOtherSettings) {
  for (const auto& [type, is_off_alone] :
       {std::pair(kOutCC, true), {kOutTT, true}, {kOutCO, true}, {kOutCC, false}}) {
    const auto turn = [&](bool on) {
      is_off_alone ? road.session()->SwitchOutput(outputs[0], on)
                   : road.session()->SetSendingOutput(on);
    };
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.mode = kBlockMode;
    Add(settings);
    road.StartAgain();
    Write("STKPWHR KAT");
    turn(false);
    Write("TKOG");
    receivers.back()->Take();
    for (const int device : {0, 1}) {
      settings = outputs[0].settings();
      settings.starting_row -= 3;
      if (device == 1) settings.device_id = static_cast<int>(receivers.size());
      if (device == 1) receivers.push_back(std::make_shared<TestReceiver>());
      ChangeOutput(outputs, 0, settings, &road.document());
      Write("TKOG");
      for (const auto& receiver : receivers) EXPECT_EQ(receiver->Take(), "") << type << device;
    }
    turn(true);
    Write("SAU KAT");
    EXPECT_THAT(ToLowerCase(JoinStrings(ReadShownLines(settings, receivers.back()->received), '|')),
                testing::ContainsRegex("q +saw cat"))
        << type;
    road.End();
    outputs.Remove(0);
    receivers.clear();
  }
}

TEST_F(LiveOutputs, AViewerThatWasSwitchedOffAloneLearnsWhereLinesHaveMoved) {
  TestReceiver& judge = Add({.output_type = kOutLaw});
  TestReceiver& counsel = Add({.output_type = kOutLaw});
  for (int i = 0; i < 5; ++i) Write("STKPWHR KAT -FRPBLGTS TKOG");
  road.session()->SwitchOutput(outputs[1], false);
  CDocHandle cursor(road.document());
  InsertTypedText(cursor, std::u16string(70, u'm') + u' ', kTypedText);
  for (int i = 0; i < 150; ++i) road.Wait(100ms);
  road.session()->SwitchOutput(outputs[1], true);
  for (int i = 0; i < 150; ++i) road.Wait(100ms);
  const auto last_number = [](const TestReceiver& receiver) {
    ViewerScreen viewer;
    viewer.Take(receiver.received);
    return viewer.lines().back().number;
  };
  EXPECT_GT(last_number(judge), 10);
  EXPECT_EQ(last_number(counsel), last_number(judge));
}

TEST_F(LiveOutputs, AMissingPortDoesNotHoldUpTheStart) {
  outputs.CreateOutput({.output_type = kOutAnsi, .port = 98});
  ASSERT_TRUE(road.Begin());
  EXPECT_TRUE(road.prompts.questions().empty());
  Write("KAT");
  EXPECT_EQ(road.prompts.questions().size(), 1U);
  EXPECT_THAT(outputs.DescribeTrouble(), StartsWith("ANSI: Can't be reached"));
  EXPECT_THAT(outputs.DescribeTrouble(), EndsWith("not there) - COM99"));
}

}  // namespace
}  // namespace quorvex
