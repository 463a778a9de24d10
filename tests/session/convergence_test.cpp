#include <algorithm>
#include <iterator>
#include <random>
#include <sstream>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/steno/steno_codec.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/delete_range.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/speakers.h"
#include "document/model/word_moves.h"
#include "document/pages/header_text.h"
#include "editor/asides.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/dictionary/define_global.h"
#include "editor/edit_commands.h"
#include "editor/edit_observer.h"
#include "editor/edit_session.h"
#include "editor/speakers/renaming.h"
#include "editor/typing/typed_text.h"
#include "realtime/output_fixture.h"
#include "session/peer/simulated_network.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    STPHAO = {S:MR. SNOW}
    KAT = cat
    KAT/HROG = catalog
    TKOG = dog
    RAPB = ran
    * = {DELETE}
    -FPLT = {.}
    -RBGS = {,}
    STPH = {?}
    STHORT = {S:THE COURT}
    PAR = {N}
)";

/// A session in which one reporter translates and two others edit her transcript from elsewhere.
struct Trial {
  explicit Trial(unsigned seed = 0,
                 std::string_view said = "STKPWHR KAT RAPB -FRPBLGTS TKOG RAPB -FPLT STKPWHR TKOG",
                 RealtimeOutputs* outputs = nullptr)
      : random(seed) {
    road.host.live_outputs = outputs;
    Write(said);
    stations[0]->Share(road.document());
    for (int i : {1, 2}) stations[i]->Join(*documents[i]);
    network.Run(1s);
    for (CEngDoc* document : documents) editors.push_back(std::make_unique<EditSession>(*document));
  }
  ~Trial() { editors.clear(); }

  void Write(std::string_view strokes) {
    road.Write(strokes);
    road.session()->FlushPending();
  }

  int Pick(int count) { return static_cast<int>(random() % count); }

  CDocHandle PickPlace(CEngDoc& document) {
    CDocHandle at(document);
    for (int steps = Pick(document.GetParagraphCount()); steps > 0; --steps) at.StepParagraph(true);
    at.SetCharIndex(Pick(at.GetParagraphLength() + 1));
    at.SkipToTextChar();
    return at;
  }

  void WriteAtRandom() {
    const char* const strokes[] = {"KAT",   "HROG", "TKOG",    "RAPB",      "*",
                                   "-FPLT", "SKWR", "STKPWHR", "-FRPBLGTS", "STPHAO"};
    road.Write(strokes[Pick(std::size(strokes))]);
  }

  void EditAtRandom(EditSession& edit) {
    if (Pick(4) == 0) return static_cast<void>(edit.Undo());
    edit.Move([&] { edit.PlaceCursor(PickPlace(edit.document())); });
    CDocHandle& at = edit.cursor;
    const std::function<void()> changes[] = {
        [&] { InsertTypedText(at, u"caf\u00E9 \u0416 ", kTypedText); },
        [&] { DeleteChars(at, 1 + Pick(6)); },
        [&] { SplitParagraph(at); },
        [&] { JoinWithPreviousParagraph(at, Pick(2)); },
        [&] { at.GetParagraph().SetFormat(Pick(3)); },
        [&] { at.GetParagraph().SetFont(Pick(2)); },
        [&] { edit.document().SetUserData(u"CASE", std::u16string(1 + Pick(5), u'x')); },
        [&] {
          CDocHandle end(at);
          end.MoveChars(Pick(30));
          DeleteRange(at, end);
        },
    };
    edit.Change(changes[Pick(std::size(changes))]);
  }

  void ExpectAllAlike() {
    TranscriptHeader header = documents[0]->header();
    for (int i : {1, 2}) {
      EXPECT_TRUE(documents[i]->GetParagraphs() == documents[0]->GetParagraphs()) << "guest " << i;
      header.dictionaries = documents[i]->header().dictionaries;  // every copy has its own
      EXPECT_TRUE(documents[i]->header() == header) << "guest " << i;
    }
  }

  Road road{kDictionary};
  SimulatedNetwork network{road.clock};
  CEngDoc copies[2];
  CEngDoc* documents[3] = {&road.document(), &copies[0], &copies[1]};
  Station* stations[3] = {&network.Add(road.user), &network.Add(road.user),
                          &network.Add(road.user)};
  std::vector<std::unique_ptr<EditSession>> editors;
  std::mt19937 random;
};

/// A viewer, and a terminal, which takes no corrections.
struct Readers {
  Readers() {
    outputs.host().open_modem = [this](const OutputSettings& output) {
      return std::make_unique<TestLink>(output.output_type == kOutAnsi ? terminal : viewer);
    };
    outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
    outputs.CreateOutput({.output_type = kOutAnsi, .connection_type = kFirstModem});
  }

  std::string ReadTerminalAtEnd(Road& road) {
    road.End();
    outputs.Pump();
    return ReadTerminal(terminal->received);
  }

  CUserSet user;
  std::shared_ptr<TestReceiver> viewer = std::make_shared<TestReceiver>();
  std::shared_ptr<TestReceiver> terminal = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs{user};
};

/// What somebody does with keys, mouse and dialogs, over one or many paragraphs.
void EditByKeys(Trial& trial, EditSession& edit) {
  const auto run = [&](std::initializer_list<int> commands) {
    RunEditCommand(edit, std::data(commands)[trial.Pick(static_cast<int>(commands.size()))]);
  };
  // Words that wait aren't on a guest's screen, so he would erase others than the host.
  const auto take_in_waiting_words = [&] {
    trial.documents[0]->translation()->WriteWaitingWords();
    trial.network.Run(80ms);
  };
  take_in_waiting_words();
  if (trial.Pick(4) == 0) return run({cmd::kUndo});
  edit.Move([&] {
    edit.PlaceCursor(trial.PickPlace(edit.document()));
    if (trial.Pick(4) == 0) edit.cursor.SetBeforeParagraphStart();
  });
  if (trial.Pick(2) == 0) {
    const int unit = trial.Pick(2);
    for (int steps = trial.Pick(4); steps >= 0; --steps) {
      RunEditCommand(edit, unit ? cmd::kBlockDown : cmd::kBlockWordRight);
    }
  }
  take_in_waiting_words();
  switch (trial.Pick(8)) {
    case 0:
      for (const char16_t letter : std::u16string_view(u"so it is, ")) TypeChar(edit, letter);
      break;
    case 1:
      run({cmd::kBackspace, cmd::kDelete, cmd::kJoinParagraph});
      break;
    case 2:
      run({cmd::kDelete, cmd::kDeleteWord, cmd::kDeleteLine, cmd::kDeleteToLineEnd,
           cmd::kDeleteToParagraphEnd});
      break;
    case 3:
      run({cmd::kQuestionStyle, cmd::kAnswerStyle, cmd::kCenteredStyle, cmd::kDoubleSpace});
      break;
    case 4:
      run({cmd::kUpperCase, cmd::kWordFlip, cmd::kQuote, cmd::kPeriodAtEnd});
      break;
    case 5: {
      ClipboardBlock copy;
      const auto keep = [&](const ClipboardBlock& block) {
        copy = block;
        return true;
      };
      trial.Pick(2) ? CopyBlock(edit, keep) : static_cast<void>(CutBlock(edit, keep));
      edit.Move([&] { edit.PlaceCursor(trial.PickPlace(edit.document())); });
      take_in_waiting_words();
      PasteBlock(edit, copy);
      break;
    }
    case 6: {
      EntryDefinition global{.destination = kGlobalTrash, .all = true};
      global.entry.text = "log";
      if (trial.Pick(2)) global.find_text = "cat";
      global.entry.key = EncodeStenoText(kStandardLayout, "HROG");
      DefineGlobal(edit, global, {.main_dictionary = &trial.road.dictionary()});
      break;
    }
    default:
      run({cmd::kDelete, cmd::kJoinParagraph});
  }
}

/// Whether all that somebody has said at the end is deleted. When a guest has done that, the next
/// speaker leaves the paragraph to him.
bool HasEmptiedEnd(const CEngDoc& document) {
  const CParagraph& last = document.GetLastParagraph();
  const auto is_emptied = [](const CParagraph* paragraph) {
    return paragraph && paragraph->text().FindCode(0, kStrokesCode) != -1 &&
           paragraph->GetPlainText().empty();
  };
  return is_emptied(&last) || is_emptied(last.Previous());
}

/// The host's transcript after each of the edits that one of the three has made between strokes.
std::vector<std::string> EditWhileStrokesComeIn(unsigned seed, int editor) {
  Trial trial(seed);
  for (int i = 0; i < 30; ++i) trial.WriteAtRandom();
  trial.network.Run(1s);
  std::vector<std::string> transcripts;
  for (int i = 0; i < 40 && !testing::Test::HasFailure(); ++i) {
    EditByKeys(trial, *trial.editors[editor]);
    trial.network.Run(200ms);  // the other guest may have to ask for new paragraphs
    trial.ExpectAllAlike();
    EXPECT_THAT(trial.stations[editor]->notices, testing::IsEmpty());
    int strokes = 0;
    std::string all;
    for (const CParagraph* each = &trial.documents[0]->GetFirstParagraph(); each;
         each = each->Next()) {
      strokes += each->GetUnitCount();
      EXPECT_EQ(each->GetStrokeNumberAt(each->GetTextLength()).end(), each->CountEntries());
      all += WideToUtf8(each->BuildPropertyString() + u' ' + each->GetText()) + ' ' +
             std::to_string(each->GetUnitsHash()) + '\n';
    }
    EXPECT_EQ(strokes, trial.road.received());
    const CDocHandle* const writing = trial.documents[0]->translation()->GetWritingPosition();
    all += writing ? std::to_string(writing->GetCharIndex()) : "nowhere";
    if (HasEmptiedEnd(*trial.documents[0])) break;  // the next one may have spoken already
    transcripts.push_back(std::move(all));
    trial.WriteAtRandom();
    trial.network.Run(80ms);
  }
  return transcripts;
}

TEST(Convergence, AGuestsEditsAreThoseThatTheHostWouldMake) {
  // In the first two, he takes back a deletion of several paragraphs. In the third, he puts a comma
  // in front of a question mark. In 44, a delete stroke follows a guest's global at the live end.
  // In the next four, passages come back at the live end, and somebody pastes a period in front of
  // another one and speaks on behind steno. In 92000311, the host numbers a guest's paragraph while
  // he is at work on it; in the next, he joins one that begins with many strokes without text. In
  // 660000034, a blank goes in front of a mark that the host has written anew. In the next two,
  // delete strokes reach paragraphs that somebody has joined and cut, or begun others behind. In
  // the last, one takes back the next speaker while a guest types behind the words above.
  const std::vector<unsigned> known{138,      147,      71003,    51000191, 64000152,
                                    63000201, 65000046, 92000311, 92000304, 660000034,
                                    43100004, 43100198, 43100262};
  for (const unsigned seed : KnownAndRandomSeeds(known, 14, 37)) {
    SCOPED_TRACE(seed);
    const std::vector<std::string> of_host = EditWhileStrokesComeIn(seed, 0);
    ASSERT_FALSE(HasFailure()) << "by the host";
    const std::vector<std::string> of_guest = EditWhileStrokesComeIn(seed, 1);
    ASSERT_LE(of_guest.size(), of_host.size());
    for (std::size_t i = 0; i < of_guest.size(); ++i) ASSERT_EQ(of_guest[i], of_host[i]) << i;
    ASSERT_FALSE(HasFailure());
  }
}

TEST(Convergence, AGuestWritesBehindWhatTheHostHasWrittenBefore) {
  const struct {
    const char* waiting;  ///< strokes of the host that have no text yet
    int command;
    const char16_t* typed;
    std::vector<const char*> end;
  } cases[] = {
      {"KAT", 0, u" so", {"A Dog ran.", "Q Dog cat<typed: so>"}},
      {"KAT", cmd::kAnswerStyle, u"So", {"Q Dog cat<auto:?>", "A <typed:So>"}},
      {"-FRPBLGTS", cmd::kAnswerStyle, u"So", {"Q Dog<auto:?>", "A <typed:So>"}},
      {"-FRPBLGTS", cmd::kQuestionStyle, u"So", {"Q <typed:So>", "A"}},
      {"-FRPBLGTS KAT", 0, u" so", {"Q Dog<typed: so><auto:?>", "A Cat"}},
      {"-FRPBLGTS", 0, u" so", {"Q Dog<typed: so><auto:?>", "A"}},
  };
  for (const auto& [waiting, command, typed, end] : cases) {
    SCOPED_TRACE(waiting);
    Trial trial;
    EditSession& edit = *trial.editors[1];
    edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
    trial.road.Write(waiting);
    if (command != 0) RunEditCommand(edit, command);
    for (const char16_t letter : std::u16string_view(typed)) TypeChar(edit, letter);
    trial.network.Run(5s);
    const std::vector<std::string> paragraphs = trial.road.MarkedParagraphs();
    EXPECT_THAT(std::vector(paragraphs.end() - 2, paragraphs.end()),
                testing::ElementsAreArray(end));
    trial.ExpectAllAlike();
  }
}

/// He doesn't see the speaker whom a stroke has named until that one says something.
TEST(Convergence, WhatAGuestAddsStaysWithTheSpeakerWhomHeReads) {
  for (const auto rest : {10ms, 120ms, 700ms, 1200ms}) {
    for (const int pause : {0, 150, 2000, 6000}) {
      SCOPED_TRACE(testing::Message() << rest.count() << ' ' << pause);
      Trial trial;
      EditSession& edit = *trial.editors[1];
      edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
      trial.network.Run(2s);
      trial.road.Write("-FRPBLGTS");
      trial.network.Run(std::chrono::milliseconds(pause));
      for (const char16_t letter : std::u16string_view(u" so it")) {
        TypeChar(edit, letter);
        trial.network.Run(rest);
      }
      trial.Write("KAT RAPB");
      trial.network.Run(3s);
      EXPECT_THAT(trial.road.Text(), testing::EndsWith("Q Dog so it? | A Cat ran"));
      trial.ExpectAllAlike();
    }
  }
}

/// A guest's "(Pause.)" stands in a paragraph of its own, wherever the reporter writes meanwhile.
TEST(Convergence, NoTestimonyStandsInAGuestsParenthetical) {
  const std::pair<const char*, const char*> words[] = {
      {"", "Q Dog. | (pause.) | Cat ran"},
      {"STKPWHR", "Q Dog. | (pause.) | Q Cat ran"},
      {"-FRPBLGTS", "Q Dog? | (pause.) | A Cat ran"},
      {"KAT", "Q Dog cat. | (pause.) | Cat ran"},
      {"KAT STPH", "Q Dog cat? | (pause.) | Cat ran"},
      {"STPHAO", "Q Dog? | (pause.) | MR. SNOW:  Cat ran"},
      {"-FRPBLGTS KAT", "A Cat | (pause.) | Cat ran"},
  };
  for (const auto& [before, end] : words) {
    for (const int delay : {0, 50, 150, 300, 700, 1500}) {
      SCOPED_TRACE(testing::Message() << before << ' ' << delay);
      Trial trial;
      EditSession& edit = *trial.editors[1];
      edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
      trial.road.Write(before);
      trial.network.Run(std::chrono::milliseconds(delay));
      RunEditCommand(edit, cmd::kParentheticalStyle);
      for (const char16_t letter : std::u16string_view(u"(pause.)")) {
        trial.network.Run(100ms);
        TypeChar(edit, letter);
        if (letter == u'u') trial.road.Write("KAT");
      }
      trial.road.Write("RAPB");
      trial.road.session()->FlushPending();
      trial.network.Run(5s);
      EXPECT_THAT(trial.road.Text(), testing::EndsWith(end));
      EXPECT_THAT(trial.stations[1]->notices, testing::IsEmpty());
      trial.ExpectAllAlike();
    }
  }
}

/// Whoever has begun a heading is about to type it, and another one may not have seen that.
TEST(Convergence, NobodyTakesAwayTheHeadingThatAnotherTypes) {
  const struct {
    std::vector<int> keys;
    const char16_t* typed;
    const char* end;
  } cases[] = {
      {{cmd::kBackspace, cmd::kBackspace}, u"x", "Q Dx. | recess"},
      {{}, u" so", "Q Dog so. | recess"},
      {{}, u"so", "Q Dog so. | recess"},
      {{cmd::kAnswerStyle}, u"So", "Q Dog. | recess | A So"},
  };
  for (const int first : {0, 1}) {
    for (const auto& [keys, typed, end] : cases) {
      SCOPED_TRACE(testing::Message() << first << ' ' << end);
      Trial trial;
      EditSession& edit = *trial.editors[first];
      EditSession& other = *trial.editors[1 - first];
      for (const int command : {cmd::kBottomOfText, cmd::kCenteredStyle}) {
        RunEditCommand(edit, command);
      }
      trial.network.Run(150ms);
      RunEditCommand(other, cmd::kBottomOfText);
      for (const int key : keys) RunEditCommand(other, key);
      const std::u16string_view others(typed);
      const std::u16string_view heading = u"recess";
      for (std::size_t i = 0; i < heading.size(); ++i) {
        if (i < others.size()) TypeChar(other, others[i]);
        TypeChar(edit, heading[i]);
        trial.network.Run(150ms);
      }
      trial.network.Run(5s);
      EXPECT_THAT(trial.road.Text(), testing::EndsWith(end));
      trial.ExpectAllAlike();
    }
  }
}

/// The host has what was said meanwhile behind his "(Pause.)", and his copy follows hers.
TEST(Convergence, AGuestWhoGoesToTheLiveEndStaysThere) {
  Trial trial(0, "-FRPBLGTS KAT TKOG");
  EditSession& edit = *trial.editors[1];
  edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
  trial.road.Write("-FPLT");
  trial.network.Run(150ms);
  trial.road.Write("STKPWHR");
  trial.network.Run(150ms);
  RunEditCommand(edit, cmd::kParentheticalStyle);
  for (const char16_t letter : std::u16string_view(u"(pause.)")) {
    trial.network.Run(150ms);
    TypeChar(edit, letter);
    if (letter == u'(') trial.road.Write("TKOG KAT");
  }
  trial.network.Run(150ms);
  RunEditCommand(edit, cmd::kBottomOfText);
  trial.network.Run(5s);
  RunEditCommand(edit, cmd::kCenteredStyle);
  for (const char16_t letter : std::u16string_view(u"recess")) TypeChar(edit, letter);
  trial.network.Run(5s);
  EXPECT_THAT(trial.road.Text(), testing::EndsWith(" | recess"));
  trial.ExpectAllAlike();
}

/// Somebody goes on behind "(Pause.)" just when he names the next speaker there.
TEST(Convergence, AGuestsSpeakerBeginsBehindWhatWasSaid) {
  for (const int delay : {0, 50, 150}) {
    SCOPED_TRACE(delay);
    Trial trial;
    trial.network.longest_delay = 100ms;
    EditSession& edit = *trial.editors[1];
    RunEditCommand(edit, cmd::kBottomOfText);
    RunEditCommand(edit, cmd::kParentheticalStyle);
    for (const char16_t letter : std::u16string_view(u"(pause.)")) TypeChar(edit, letter);
    trial.network.Run(2s);
    trial.Write("KAT RAPB");
    RunEditCommand(edit, cmd::kAnswerStyle);
    trial.network.Run(std::chrono::milliseconds(delay));
    for (const char16_t letter : std::u16string_view(u"so")) {
      TypeChar(edit, letter);
      trial.network.Run(100ms);
    }
    trial.network.Run(5s);
    EXPECT_THAT(trial.road.Text(), testing::EndsWith("(pause.) | Cat ran | A So"));
    trial.ExpectAllAlike();
  }
}

/// He means the paragraph that he has begun, and can't know what comes in front of his first word.
TEST(Convergence, AGuestsFirstWordJoinsNoneOfTheReporter) {
  for (const auto& [said, end] :
       {std::pair("KAT RAPB", "Q Cat ran so"), {"KAT STPH", "Q Cat? so"}}) {
    Trial trial;
    EditSession& edit = *trial.editors[1];
    RunEditCommand(edit, cmd::kBottomOfText);
    RunEditCommand(edit, cmd::kQuestionStyle);
    trial.network.Run(500ms);
    trial.Write(said);
    trial.network.Run(1s);
    for (const char16_t letter : std::u16string_view(u"so")) TypeChar(edit, letter);
    trial.network.Run(5s);
    EXPECT_THAT(trial.road.Text(), testing::EndsWith(end));
    trial.ExpectAllAlike();
  }
}

/// Words that wait for the next stroke aren't on his screen.
TEST(Convergence, AGuestMendsTheLastWordThatHeSees) {
  for (const int erased : {0, 2}) {
    for (const int pause : {0, 100, 1000}) {
      for (const char* const next : {"", "RAPB", "TKOG RAPB", "HROG", "-FRPBLGTS RAPB"}) {
        SCOPED_TRACE(testing::Message() << erased << ' ' << pause << ' ' << next);
        Trial trial;
        EditSession& edit = *trial.editors[1];
        RunEditCommand(edit, cmd::kBottomOfText);
        trial.road.Write("TKOG KAT");
        trial.network.Run(500ms);
        if (erased == 0) RunEditCommand(edit, cmd::kBottomOfText);
        for (int i = 0; i < erased; ++i) RunEditCommand(edit, cmd::kBackspace);
        trial.network.Run(std::chrono::milliseconds(pause));
        for (const char letter : std::string_view("ry")) {
          TypeChar(edit, ByteToWide(letter));
          trial.network.Run(80ms);
          if (letter == 'r') trial.road.Write(next);
        }
        trial.road.session()->FlushPending();
        trial.network.Run(5s);
        EXPECT_THAT(trial.road.Text(),
                    testing::HasSubstr(erased > 0 ? "Q Dog dry cat" : "Q Dog dogry cat"));
        trial.ExpectAllAlike();
      }
    }
  }
}

TEST(Convergence, NoGuestTypesIntoAnOutline) {
  struct Case {
    int command;
    const char* first;
    const char* others;
    const char* end;
  };
  const Case cases[] = {
      {0, "KAT", "HROG TKOG", "Q Dog catalog so dog"},
      {cmd::kParentheticalStyle, "KAT", "HROG TKOG", "Q Dog catalog. | So | Dog"},
      {cmd::kParentheticalStyle, "12-", "-9 TKOG", "Q Dog 129. | So | Dog"},
  };
  for (const auto& [command, first, others, end] : cases) {
    Trial trial;
    EditSession& edit = *trial.editors[1];
    edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
    trial.road.Write(first);
    trial.network.Run(100ms);
    if (command != 0) RunEditCommand(edit, command);
    for (const char16_t letter : std::u16string_view(command == 0 ? u" so" : u"so")) {
      TypeChar(edit, letter);
      trial.network.Run(100ms);
    }
    trial.road.Write(others);
    trial.network.Run(5s);
    trial.road.session()->FlushPending();
    trial.network.Run(5s);
    EXPECT_THAT(trial.road.Text(), testing::EndsWith(end));
    trial.ExpectAllAlike();
  }
}

/// A stroke ends or goes on with the sentence just when a guest begins a paragraph behind it.
TEST(Convergence, AGuestsParagraphStaysWholeBesideAMark) {
  const struct {
    const char* mark;
    int key;
    std::vector<std::string> ends;  ///< the sooner the mark comes, the more words stand before his
  } cases[] = {
      {"-RBGS", cmd::kCenteredStyle, {"ran, cat. | recess | Ran", "ran. | recess | Cat ran"}},
      {"STPH", cmd::kCenteredStyle, {"ran?  Cat | recess | Ran", "ran? | recess | Cat ran"}},
      {"-RBGS",
       cmd::kReturn,
       {"ran, cat. | Recess ran", "ran. | Recess cat ran", "ran. | Recess, cat ran"}},
      {"PAR",
       cmd::kReturn,
       {"ran. | Cat | Recess ran", "ran. | Recess cat ran", "ran. | Recess. | Cat ran"}},
  };
  for (const auto& [mark, key, ends] : cases) {
    for (const int delay : {-420, -360, -240, -120, 0, 120}) {
      for (const int pace : {30, 800}) {
        SCOPED_TRACE(testing::Message() << mark << ' ' << key << ' ' << delay << ' ' << pace);
        Trial trial;
        EditSession& edit = *trial.editors[1];
        int time = -800;
        const auto wait = [&](int ms) {
          for (; ms > 0; ms -= 10, time += 10) {
            if (time == delay) trial.road.Write(mark);
            if (time == delay + 300) trial.road.Write("KAT");
            if (time == delay + 500) trial.road.Write("RAPB");
            trial.network.Run(10ms);
          }
        };
        trial.road.Write("RAPB");
        edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
        wait(800);
        RunEditCommand(edit, key);
        for (const char16_t letter : std::u16string_view(u"recess")) {
          TypeChar(edit, letter);
          wait(pace);
        }
        wait(700);
        trial.road.session()->FlushPending();
        trial.network.Run(5s);
        std::vector<std::string> texts;
        for (const std::string& end : ends) texts.push_back("A Dog ran. | Q Dog " + end);
        const std::string text = trial.road.Text();
        EXPECT_THAT(texts, testing::Contains(text.substr(text.find("A Dog"))));
        EXPECT_THAT(trial.stations[1]->notices, testing::IsEmpty());
        trial.ExpectAllAlike();
      }
    }
  }
}

/// He types it at once while the reporter writes on.
TEST(Convergence, AGuestsHeadingStaysWholeAmongLiveWords) {
  for (const int first : {20, 60, 100, 150, 300}) {
    for (const int delay : {0, 60, 120}) {
      SCOPED_TRACE(testing::Message() << first << ' ' << delay);
      Trial trial;
      EditSession& edit = *trial.editors[1];
      int time = delay;
      const auto wait = [&](int ms) {
        for (; ms > 0; ms -= 10, time += 10) {
          if (time % 180 == 0) trial.road.Write("KAT");
          trial.network.Run(10ms);
        }
      };
      wait(400);
      edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
      RunEditCommand(edit, cmd::kCenteredStyle);
      wait(first);
      for (const char16_t letter : std::u16string_view(u"recess")) {
        TypeChar(edit, letter);
        wait(60);
      }
      wait(400);
      trial.road.session()->FlushPending();
      trial.network.Run(5s);
      EXPECT_THAT(trial.road.Text(), testing::HasSubstr(" | recess | Cat cat"));
      trial.ExpectAllAlike();
    }
  }
}

/// What he types next would otherwise go into words that he doesn't see.
TEST(Convergence, AGuestSeesAtOnceWhatWasSaidBeforeHisParagraph) {
  Trial trial(0, "PAR TKOG");
  EditSession& edit = *trial.editors[1];
  const auto begin_paragraph = [&](int command) {
    edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
    trial.road.Write("KAT");
    RunEditCommand(edit, command);
    trial.network.Run(100ms);
  };
  const auto expect_guests_to_see = [&](std::vector<std::u16string> texts) {
    for (const int guest : {1, 2}) {
      std::vector<std::u16string> seen;
      const CParagraph* each = &trial.documents[guest]->GetFirstParagraph();
      for (; each; each = each->Next()) seen.push_back(each->GetPlainText());
      EXPECT_EQ(seen, texts) << guest;
    }
  };
  begin_paragraph(cmd::kParentheticalStyle);
  expect_guests_to_see({u"Dog cat", u""});
  for (const char16_t letter : std::u16string_view(u"(p)")) TypeChar(edit, letter);
  trial.network.Run(100ms);
  begin_paragraph(cmd::kReturn);
  // Nobody who speaks behind a parenthetical is cut short there.
  TypeChar(edit, u's');
  trial.network.Run(100ms);
  expect_guests_to_see({u"Dog cat", u"(p)", u"cat s"});
}

/// Strokes fall between any two keys of a guest who makes headings and parentheticals. Terminals
/// get what he types whole.
TEST(Convergence, AGuestsAsidesAndTestimonyStayApart) {
  const std::map<std::string, int> keys = {{"<Bottom>", cmd::kBottomOfText},
                                           {"<Paren>", cmd::kParentheticalStyle},
                                           {"<Centered>", cmd::kCenteredStyle},
                                           {"<Left>", cmd::kMoveLeft},
                                           {"<End>", cmd::kMoveEnd},
                                           {"<Return>", cmd::kReturn}};
  for (const unsigned seed : RandomSeeds(20)) {
    const AsideScript script(seed);
    SCOPED_TRACE(testing::Message() << seed << ": " << JoinStrings(script.steps, ' '));
    const auto play = [&](const std::vector<std::string>& steps, Readers& readers) {
      auto trial = std::make_unique<Trial>(seed, steps.front(), &readers.outputs);
      EditSession& edit = *trial->editors[1];
      for (const std::string& step : std::span(steps).subspan(1)) {
        if (const auto key = keys.find(step); key != keys.end()) {
          trial->network.Run(150ms);
          RunEditCommand(edit, key->second);
        } else if (step.starts_with('<')) {
          trial->network.Run(step == "<Pause>" ? 3s : 400ms);
        } else if (step.size() == 1) {
          TypeChar(edit, step == "_" ? u' ' : ByteToWide(step.front()));
        } else {
          trial->road.Write(step);
        }
        trial->network.Run(150ms);
      }
      trial->road.session()->FlushPending();
      trial->network.Run(5s);
      trial->ExpectAllAlike();
      return trial;
    };
    Readers readers, others;
    const auto trial = play(script.steps, readers);
    EXPECT_EQ(script.ReadTestimony(trial->road),
              script.ReadTestimony(play(script.said, others)->road))
        << trial->road.Text();
    const std::string shown = readers.ReadTerminalAtEnd(trial->road);
    EXPECT_EQ(SortWords(shown), SortWords(trial->road.Text())) << trial->road.Text() << shown;
  }
}

/// Strokes fall between any two letters that he types, at any pace, and so does what another one
/// types or pastes.
TEST(Convergence, TerminalsGetEachWordOfAGuestOnceAndWhole) {
  // In the first, both guests begin with a blank at one place, of which the host takes one.
  for (const unsigned seed : KnownAndRandomSeeds({779000090}, 30)) {
    Readers readers;
    Trial trial(seed, "STKPWHR TKOG", &readers.outputs);
    // Letters that reach the host more than half a second apart, over two legs, count as a pause.
    const int delay = 1 + trial.Pick(200);
    const int slowest = std::min(21, (480 - 2 * delay) / 10);
    trial.network.longest_delay = std::chrono::milliseconds(delay);
    struct {
      std::u16string text;  ///< with "<" for each letter that he takes back
      int pause;            ///< in steps of 10 ms
      bool pastes = false;
    } typists[] = {{u" indeed so it is", 0}, {u" perhaps not at all", trial.Pick(200)}};
    const int guests = 1 + trial.Pick(2);
    std::string expected, log;
    for (int i = 0; i < guests; ++i) {
      EditSession& edit = *trial.editors[1 + i];
      edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
      auto& [text, pause, pastes] = typists[i];
      expected += WideToUtf8(text);
      pastes = trial.Pick(4) == 0;
      for (int slips = pastes ? 0 : trial.Pick(3); slips > 0; --slips) {
        text.insert(2 + trial.Pick(static_cast<int>(text.size()) - 2),
                    trial.Pick(2) ? u"x<" : u"xy<<");
      }
    }
    const auto types = [](const auto& typist) { return !typist.text.empty(); };
    while (std::ranges::any_of(std::span(typists, guests), types)) {
      for (int i = 0; i < guests; ++i) {
        auto& [text, pause, pastes] = typists[i];
        if (text.empty() || pause-- > 0) continue;
        if (pastes) {
          log += "<paste>";
          PasteBlock(*trial.editors[1 + i], {.transcript = {}, .text = std::exchange(text, {})});
          continue;
        }
        const char16_t letter = text.front();
        text.erase(0, 1);
        EditSession& edit = *trial.editors[1 + i];
        letter == u'<' ? static_cast<void>(RunEditCommand(edit, cmd::kBackspace))
                       : TypeChar(edit, letter);
        log += static_cast<char>(i == 1 && IsWordChar(letter) ? letter - 32 : letter);
        pause = letter == u' ' && trial.Pick(8) == 0 ? 300 : trial.Pick(slowest);
        if (pause == 300) log += "...";
      }
      if (trial.Pick(20) == 0) {
        const char* const stroke = trial.Pick(2) ? "KAT" : "TKOG";
        trial.road.Write(stroke);
        log += std::string("<") + stroke + ">";
      }
      trial.network.Run(10ms);
    }
    trial.road.session()->FlushPending();
    trial.network.Run(5s);
    trial.ExpectAllAlike();
    std::vector<std::string> words = SortWords(trial.road.Text());
    const std::string shown = readers.ReadTerminalAtEnd(trial.road);
    EXPECT_EQ(SortWords(shown), words) << seed << ": " << log << '\n' << trial.road.Text() << shown;
    std::erase_if(words, [](const std::string& word) {
      return word == "q" || word == "dog" || word == "cat";
    });
    EXPECT_EQ(words, SortWords(expected)) << seed << ": " << log << '\n' << trial.road.Text();
  }
}

/// He cuts it right before that, while the reporter writes on.
TEST(Convergence, AWordThatAGuestPastesAtTheEndIsThereOnce) {
  for (const unsigned seed : RandomSeeds(15)) {
    Trial trial(seed, "STKPWHR TKOG");
    trial.network.longest_delay = std::chrono::milliseconds(1 + trial.Pick(100));
    EditSession& edit = *trial.editors[1];
    const auto wait = [&](int steps) {
      for (steps = trial.Pick(steps); steps > 0; --steps) {
        if (trial.Pick(30) == 0) trial.road.Write("KAT");
        trial.network.Run(10ms);
      }
    };
    const auto begin_paragraph = [&] {
      const int styles[] = {cmd::kQuestionStyle, cmd::kAnswerStyle, cmd::kCenteredStyle,
                            cmd::kReturn};
      RunEditCommand(edit, cmd::kBottomOfText);
      wait(20);
      RunEditCommand(edit, styles[trial.Pick(std::size(styles))]);
      wait(50);
    };
    begin_paragraph();
    for (const char16_t letter : std::u16string_view(u"indeed")) {
      TypeChar(edit, letter);
      wait(12);
    }
    RunEditCommand(edit, cmd::kBlockWordLeft);
    ClipboardBlock word;
    CutBlock(edit, [&](const ClipboardBlock& block) {
      word = block;
      return true;
    });
    wait(20);
    begin_paragraph();
    PasteBlock(edit, word);
    trial.network.Run(5s);
    trial.road.session()->FlushPending();
    trial.network.Run(5s);
    EXPECT_THAT(trial.stations[1]->notices, testing::IsEmpty()) << seed;
    std::vector<std::string> words = SortWords(trial.road.Text());
    EXPECT_EQ(std::ranges::count(words, "indeed"), 1) << seed << ": " << trial.road.Text();
    trial.ExpectAllAlike();
  }
}

TEST(Convergence, TerminalsGetAGuestsWordWhenHeHasTypedIt) {
  struct Abbreviations final : EditObserver {
    std::optional<std::u16string> FindMacroText(std::u16string_view name) override {
      if (name != u"ae") return {};
      return u"any exhibit";
    }
  } abbreviations;
  const EditWatch watch(abbreviations);
  const std::pair<const char*, const char*> cases[] = {
      {"_inde KAT KAT ed KAT", "Dog cat cat cat indeed\n"},
      {"_indx KAT < KAT eed KAT", "Dog cat cat cat indeed\n"},
      {"_ KAT ind KAT eed_ KAT so KAT", "Dog cat cat cat cat indeed so\n"},
      {"_in_fact STPH STKPWHR KAT", "Dog? in fact\n     Q    Cat\n"},
      {"_a KAT KAT e KAT _so KAT", "Dog cat cat cat cat any exhibit so\n"},
  };
  for (const auto& [steps, expected] : cases) {
    SCOPED_TRACE(steps);
    Readers readers;
    Trial trial(0, "STKPWHR TKOG", &readers.outputs);
    EditSession& edit = *trial.editors[1];
    edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
    for (const std::string& step : SplitString(steps, ' ')) {
      if (step == "<") {
        RunEditCommand(edit, cmd::kBackspace);
      } else if (IsUpperLetter(ByteToWide(step.front()))) {
        trial.Write(step);
      } else {
        for (const char letter : step) {
          TypeChar(edit, letter == '_' ? u' ' : ByteToWide(letter));
          trial.network.Run(20ms);
        }
      }
      trial.network.Run(150ms);
    }
    trial.network.Run(5s);
    EXPECT_THAT(readers.ReadTerminalAtEnd(trial.road), testing::HasSubstr(expected));
  }
}

/// A stroke has begun an answer, but nobody has said a word of it yet.
TEST(Convergence, AnAnswerKeepsItsSpeakerBehindAGuestsParenthetical) {
  for (const int left_empty : {cmd::kContinuationStyle, cmd::kAnswerStyle}) {
    Trial trial;
    EditSession& edit = *trial.editors[1];
    const auto type_aside = [&](std::u16string_view text) {
      edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
      RunEditCommand(edit, cmd::kParentheticalStyle);
      for (const char16_t letter : text) TypeChar(edit, letter);
      trial.network.Run(3s);
    };
    type_aside(u"(p)");
    RunEditCommand(edit, left_empty);
    trial.network.Run(3s);
    trial.road.Write("-FRPBLGTS");
    trial.network.Run(150ms);
    type_aside(u"(s)");
    trial.Write("TKOG RAPB");
    trial.network.Run(3s);
    EXPECT_THAT(trial.road.Text(), testing::EndsWith(" | (s) | A Dog ran")) << left_empty;
    trial.ExpectAllAlike();
  }
}

/// He doesn't see yet what the next speaker says, nor do the strokes of that tell the whole word.
TEST(Convergence, AGuestsByLineStandsBeneathHisHeading) {
  for (const int key : {cmd::kFixedStyle, cmd::kReturn}) {
    for (const int delay : {0, 50, 150, 300, 700, 1500}) {
      SCOPED_TRACE(testing::Message() << key << ' ' << delay);
      Trial trial;
      EditSession& edit = *trial.editors[1];
      const auto type = [&](int command, std::u16string_view text) {
        RunEditCommand(edit, command);
        for (const char16_t letter : text) TypeChar(edit, letter);
      };
      edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
      type(cmd::kCenteredStyle, u"cross");
      trial.network.Run(2s);
      trial.road.Write("STKPWHR KAT");
      trial.network.Run(std::chrono::milliseconds(delay));
      type(key, u"by me:");
      trial.network.Run(150ms);
      trial.road.Write("HROG");
      type(cmd::kReturn, u"");
      trial.Write("RAPB");
      trial.network.Run(3s);
      EXPECT_THAT(trial.road.Text(), testing::EndsWith("cross | by me: | Q Catalog ran"));
      trial.ExpectAllAlike();
    }
  }
}

void DefineByGuest(Trial& trial, std::string_view outline, const std::string& text) {
  EntryDefinition global{.destination = kGlobalTrash, .all = true};
  global.entry.text = text;
  global.entry.key = EncodeStenoText(kStandardLayout, outline);
  DefineGlobal(*trial.editors[1], global, {.main_dictionary = &trial.road.dictionary()});
}

/// It begins behind the word that the guest has put in place of an unknown one.
TEST(Convergence, ADeleteStrokeTakesNoMoreThanTheWordBehindAGuestsGlobal) {
  Trial trial;
  trial.Write("HROG RAPB");
  trial.network.Run(1s);
  DefineByGuest(trial, "HROG", "log");
  trial.network.Run(1s);
  EXPECT_THAT(trial.road.Text(), testing::EndsWith("Q Dog log ran"));
  trial.Write("*");
  EXPECT_THAT(trial.road.Text(), testing::EndsWith("Q Dog log"));

  // It also takes a by-line back, though the host has come to the new word twice.
  Trial recess(0, "STKPWHR TKOG STPHAO RAPB");
  recess.road.Define("PREPB = {P}(Recess.)");
  recess.road.Write("STPHAO PREPB HROG STKPWHR");
  recess.network.Run(3s);
  DefineByGuest(recess, "HROG", "{^}most");
  recess.network.Run(1s);
  EXPECT_THAT(recess.road.Text(), testing::EndsWith("(Recess.)most | BY MR. SNOW: | Q"));
  recess.Write("* -FRPBLGTS RAPB");
  EXPECT_THAT(recess.road.Text(), testing::EndsWith("(Recess.)most | A Ran"));

  // Where the first of two new names needs a by-line and the second doesn't, it goes again.
  Trial court;
  court.road.Define("PREPB = {P}(Recess.)");
  court.road.Write("HROG PREPB HROG RAPB STKPWHR");
  court.network.Run(1s);
  DefineByGuest(court, "HROG", "{S:THE COURT}");
  court.network.Run(1s);
  EXPECT_THAT(court.road.Text(), testing::EndsWith("(Recess.) | THE COURT:  Ran. | Q"));
}

/// What the transcript and a terminal have in the end when one of the three defines strokes at
/// random moments, also while the last word still waits.
std::pair<std::string, std::string> DefineWhileStrokesComeIn(unsigned seed, int editor) {
  Readers readers;
  Trial trial(seed, "STKPWHR TKOG", &readers.outputs);
  trial.road.Define("-D = {^ed}\nPREPB = {P}(Recess.)");
  const auto pass = [&](std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 100ms) {
      trial.network.Run(100ms);
      trial.road.Wait(0ms);
      readers.outputs.Pump();
    }
  };
  std::vector<const char*> unknown = {"HROG", "SKWR", "TPHAPL", "TPWOUPB"};
  for (int i = 0; i < 25; ++i) {
    const char* const more[] = {"-D", "PREPB", "TPHAPL", "TPWOUPB"};
    trial.Pick(4) ? trial.WriteAtRandom() : trial.road.Write(more[trial.Pick(std::size(more))]);
    pass(trial.Pick(4) ? 200ms : 3000ms);
    if (trial.Pick(5) > 0 || unknown.empty()) continue;
    const char* const texts[] = {"log",     "log{.}",        "{re^}",    "{A}log",
                                 "{^}most", "{S:THE COURT}", "old dogs", "{.}"};
    EntryDefinition global{.destination = kGlobalTrash, .all = true};
    global.entry.text = texts[trial.Pick(std::size(texts))];
    const auto outline = unknown.begin() + trial.Pick(static_cast<int>(unknown.size()));
    global.entry.key = EncodeStenoText(kStandardLayout, *outline);
    unknown.erase(outline);
    EditSession& edit = *trial.editors[editor];
    edit.TakeInWaitingWords();
    edit.cursor.MoveToDocumentEnd();  // from there a global goes on, and then back
    DefineGlobal(edit, global, {.main_dictionary = &trial.road.dictionary()});
    pass(100ms);
  }
  trial.Write("RAPB");  // nobody sees a new speaker before his first word
  pass(3s);
  trial.ExpectAllAlike();
  EXPECT_THAT(trial.stations[editor]->notices, testing::IsEmpty());
  const std::string text = trial.road.Text();
  return {text, readers.ReadTerminalAtEnd(trial.road)};
}

TEST(Convergence, AGuestsGlobalWritesWhatTheHostsWould) {
  // In the first, the guest has no words yet.
  for (const unsigned seed : KnownAndRandomSeeds({51000030}, 60)) {
    SCOPED_TRACE(seed);
    const auto [of_host, shown_of_host] = DefineWhileStrokesComeIn(seed, 0);
    const auto [of_guest, shown_of_guest] = DefineWhileStrokesComeIn(seed, 1);
    ASSERT_EQ(of_guest, of_host);
    ASSERT_EQ(shown_of_guest, shown_of_host);
  }
}

/// Each word also keeps its strokes, or the next global would change another one.
TEST(Convergence, WhatIsSaidMeanwhileIsOfTheSpeakerWhomAGuestsGlobalNames) {
  Trial trial;
  trial.Write("HROG");
  trial.network.Run(1s);
  DefineByGuest(trial, "HROG", "{A}");
  trial.Write("RAPB KAT TKOG");  // before it arrives
  trial.network.Run(1s);
  EXPECT_THAT(trial.road.Text(), testing::EndsWith("Q Dog? | A Ran cat dog"));
  DefineByGuest(trial, "KAT", "log");
  trial.network.Run(3s);
  EXPECT_THAT(trial.road.Text(), testing::EndsWith("A Ran log dog"));
  trial.ExpectAllAlike();
}

TEST(Convergence, LiveWordsBehindThoseOfAGuestStayLive) {
  Trial trial;
  EditSession& edit = *trial.editors[1];
  edit.Move([&] { edit.cursor.MoveToDocumentEnd(); });
  for (const char16_t letter : std::u16string_view(u" so")) TypeChar(edit, letter);
  trial.Write("RAPB");  // before the guest's word arrives
  trial.network.Run(1s);
  EXPECT_EQ(trial.road.MarkedParagraphs().back(), "Q Dog<typed: so> ran");
}

TEST(Convergence, LiveTextNeedsNoResynchronisation) {
  Trial trial;
  trial.network.hub.counts.clear();
  for (int i = 0; i < 300; ++i) {
    trial.WriteAtRandom();
    trial.network.Run(50ms);
  }
  trial.ExpectAllAlike();
  EXPECT_EQ(trial.network.hub.counts[u"recon"], 0);
  EXPECT_GT(trial.network.hub.counts[u"chgsteno"], 0);
}

// A resynchronisation would hide an edit that doesn't arrive, by taking it away from its author.
TEST(Convergence, EditsAndUndoInTurnArriveAsTheyWereMade) {
  for (unsigned seed = 0; seed < 3; ++seed) {
    SCOPED_TRACE(seed);
    Trial trial(seed);
    for (int i = 0; i < 60; ++i) trial.WriteAtRandom();
    trial.road.End();
    trial.network.Run(100ms);
    trial.network.hub.counts.clear();
    for (int i = 0; i < 120; ++i) {
      trial.EditAtRandom(*trial.editors[i / 10 % 3]);
      trial.network.Run(80ms);
      trial.ExpectAllAlike();
      ASSERT_FALSE(HasFailure()) << "edit " << i;
    }
    EXPECT_EQ(trial.network.hub.counts[u"recon"], 0);
    for (const Station* station : trial.stations) EXPECT_THAT(station->notices, testing::IsEmpty());
  }
}

TEST(Convergence, AllEndAlikeThroughLossDelayAndCuts) {
  for (unsigned seed = 0; seed < 6; ++seed) {
    SCOPED_TRACE(seed);
    Trial trial(seed);
    trial.network.longest_delay = seed % 2 ? 400ms : 40ms;
    trial.network.hub.loses = [&] { return trial.Pick(30) == 0; };
    for (int step = 0; step < 400; ++step) {
      if (trial.Pick(2) == 0) trial.WriteAtRandom();
      if (trial.Pick(3) == 0) trial.EditAtRandom(*trial.editors[trial.Pick(3)]);
      if (trial.Pick(120) == 0) trial.network.Cut(*trial.stations[trial.Pick(3)]);
      if (trial.Pick(400) == 0) trial.network.RestartServer();
      trial.network.Run(trial.Pick(20) == 0 ? 1500ms : 30ms);
    }
    trial.network.hub.loses = nullptr;
    trial.network.Run(20s);
    trial.ExpectAllAlike();
    trial.network.hub.counts.clear();
    trial.network.Run(10s);
    EXPECT_EQ(trial.network.hub.counts[u"recon"], 0) << "they never come to rest";
  }
}

TEST(Convergence, WhatAGuestDoesWithoutAConnectionReachesTheHost) {
  Trial trial;
  trial.network.RestartServer();
  trial.network.Run(100ms);
  EditSession& edit = *trial.editors[1];
  edit.Change([&] {
    edit.cursor.MoveToDocumentStart();
    edit.cursor.MoveChars(4);
    SplitParagraph(edit.cursor);
    InsertTypedText(edit.cursor, u"Who", kTypedText);
  });
  trial.Write("RAPB");
  trial.network.Run(6s);
  EXPECT_THAT(trial.road.Paragraphs(),
              ElementsAre("Q Cat", "Q Who ran?", "A Dog ran.", "Q Dog ran"));
  trial.ExpectAllAlike();
}

TEST(Convergence, EveryLetterOfAGuestArrivesOnceThroughLossAndCuts) {
  Trial trial;
  trial.network.longest_delay = 200ms;
  trial.network.hub.loses = [&] { return trial.Pick(10) == 0; };
  EditSession& edit = *trial.editors[1];
  edit.Move([&] { edit.cursor.MoveToDocumentStart(); });
  std::string typed;
  for (int i = 0; i < 200; ++i) {
    typed += static_cast<char>('a' + trial.Pick(3));
    edit.Change([&] { InsertText(edit.cursor, std::u16string(1, typed.back())); });
    if (i % 3 == 0) trial.Write("KAT");
    trial.network.Run(i % 10 == 0 ? 900ms : 20ms);
    if (i % 25 == 24) trial.network.Cut(*trial.stations[i % 2]);
  }
  trial.network.hub.loses = nullptr;
  trial.network.Run(20s);
  EXPECT_EQ(trial.road.Paragraphs().front(), "Q " + typed + "Cat ran?");
  EXPECT_THAT(trial.stations[1]->notices, testing::IsEmpty());
  trial.ExpectAllAlike();
}

TEST(Convergence, TheSameJoinMadeTwiceIsMadeOnce) {
  Trial trial;
  trial.Write("-FRPBLGTS RAPB");
  trial.network.Run(100ms);
  for (int i : {1, 2}) {
    EditSession& edit = *trial.editors[i];
    edit.Move([&] { edit.cursor.MoveTo(*edit.document().GetLastParagraph().Previous(), 0); });
  }
  trial.network.Run(200ms);
  for (int i : {1, 2}) JoinWithPreviousParagraph(trial.editors[i]->cursor);
  trial.network.Run(5s);
  EXPECT_THAT(trial.road.Paragraphs(), ElementsAre("Q Cat ran?", "A Dog ran.Dog?", "A Ran"));
  trial.ExpectAllAlike();
}

/// What a person does in one paragraph, from beginning to end.
struct Deed {
  enum Kind {
    kAppend,
    kPrepend,
    kInsert,
    kMark,
    kDelete,
    kReplace,
    kSplit,
    kNewParagraph,
    kLabel,
    kAll
  };

  /// Types letter by letter, with `pause` after each.
  void Do(
      EditSession& edit, const std::function<void()>& pause = [] {}) const {
    CParagraph* paragraph = &edit.document().GetFirstParagraph();
    for (int i = 0; i < place; ++i) paragraph = paragraph->Next();
    const auto type = [&](std::u16string_view text) {
      for (const char16_t letter : text) {
        TypeChar(edit, letter);
        pause();
      }
    };
    edit.Move([&] {
      edit.cursor.MoveTo(*paragraph, kind == kPrepend ? 0 : paragraph->GetTextLength());
      if (kind == kPrepend) edit.cursor.SkipToTextChar();
      if (kind == kInsert || kind == kSplit) edit.cursor.MoveChars(-5);  // in "Cat| ran?"
      if (kind == kDelete || kind == kReplace) edit.cursor.MoveChars(-4);
    });
    if (kind == kAppend || kind == kInsert) type(u' ' + word);
    if (kind == kPrepend) type(word + u' ');
    if (kind == kMark) type(u"!");
    if (kind == kDelete || kind == kReplace) {
      for (int i = 0; i < 3; ++i, pause()) RunEditCommand(edit, cmd::kDelete);
    }
    if (kind == kReplace) type(word);
    if (kind == kSplit) edit.Change([&] { SplitParagraph(edit.cursor); });
    if (kind == kNewParagraph) {
      edit.Change([&] { SplitParagraph(edit.cursor); });
      pause();
      type(word);
    }
    if (kind == kLabel) {
      edit.Change([&] { paragraph->SetLabel(FindOrAddLabel(edit.document(), word + u":")); });
    }
    pause();
  }

  Kind kind;
  int place;
  std::u16string word;
};

/// A finished transcript in which the reporter, and somebody else if there is a second deed, have
/// done theirs. `is_away` says that the other one has no connection then.
std::vector<std::string> DoAtOnce(const Deed& deed, const Deed* other = nullptr,
                                  bool is_away = false, bool* is_told = nullptr) {
  Trial trial;
  trial.Write("-FRPBLGTS KAT RAPB STKPWHR KAT RAPB -FRPBLGTS KAT RAPB STKPWHR KAT");
  trial.road.End();
  trial.network.Run(2s);
  if (is_away) trial.network.Cut(*trial.stations[1]);
  deed.Do(*trial.editors[0]);
  if (other) {
    other->Do(*trial.editors[1], [&] {
      if (is_away) trial.network.Run(20ms);
    });
  }
  trial.network.Run(10s);
  trial.ExpectAllAlike();
  if (is_told) *is_told = !trial.stations[1]->notices.empty();
  return trial.road.Paragraphs();
}

TEST(Convergence, WhatTwoDoAtOnePlaceStandsThereOnce) {
  for (const unsigned seed : RandomSeeds(60)) {
    std::mt19937 random(seed);
    const auto pick = [&](int count) { return static_cast<int>(random() % count); };
    const char16_t* const words[] = {u"sir", u"no", u"no, no", u"madam", u"sister"};
    const auto kind = static_cast<Deed::Kind>(pick(Deed::kAll));
    const Deed deed{kind, 3 + pick(3), words[pick(5)]};
    Deed other = deed;
    if (pick(2) == 0) other.word = words[pick(5)];
    const bool is_away = pick(2) == 0;
    SCOPED_TRACE(testing::Message() << seed << ": kind " << kind << (is_away ? " away: " : ": ")
                                    << WideToUtf8(deed.word + u" / " + other.word));

    bool is_told = false;
    const std::vector<std::string> both = DoAtOnce(deed, &other, is_away, &is_told);
    const bool has_words = kind != Deed::kMark && kind != Deed::kDelete && kind != Deed::kSplit;
    if (!has_words || deed.word == other.word) {
      EXPECT_EQ(both, DoAtOnce(deed));
      EXPECT_TRUE(!is_told || kind == Deed::kNewParagraph);
    } else if (!is_told) {
      std::string all;
      for (const std::string& each : both) all += ToLowerCase(each) + '\n';
      EXPECT_THAT(all, testing::HasSubstr(WideToUtf8(deed.word)));
      EXPECT_THAT(all, testing::HasSubstr(WideToUtf8(other.word)));
    }
  }
}

/// The words of the host's transcript, each paragraph with a "/" behind it, after strokes between
/// which a guest has typed letter by letter at the live end, or a few words before it.
std::vector<std::string> TypeAmongStrokes(unsigned seed, std::u16string_view text,
                                          bool* is_told = nullptr) {
  constexpr const char* kStrokes[] = {"KAT",  "TKOG",  "RAPB",        "KAT",           "TKOG",
                                      "RAPB", "-FPLT", "STKPWHR KAT", "-FRPBLGTS TKOG"};
  Trial trial(seed);
  trial.network.longest_delay = std::chrono::milliseconds(1 + trial.Pick(150));
  const int pace = 50 + trial.Pick(200);
  const auto write = [&] { trial.road.Write(kStrokes[trial.Pick(std::size(kStrokes))]); };
  for (int i = trial.Pick(8); i > 0; --i) write();
  trial.network.Run(1s);

  EditSession& edit = *trial.editors[1];
  edit.Move([&] {
    edit.cursor.MoveToDocumentEnd();
    for (int i = std::max(trial.Pick(5) - 2, 0); i > 0; --i) MoveWord(edit.cursor, false);
  });
  if (!edit.cursor.IsAtDocumentEnd() && !text.empty()) text.remove_prefix(1);
  for (int i = 0; i < 10; ++i) {
    if (i < std::ssize(text)) TypeChar(edit, text[i]);
    for (int steps = 0; steps < 5; ++steps) {
      if (trial.Pick(pace) < 20) write();
      trial.network.Run(20ms);
    }
  }
  trial.road.session()->FlushPending();
  trial.network.Run(5s);
  trial.ExpectAllAlike();
  if (is_told) *is_told = !trial.stations[1]->notices.empty();
  std::vector<std::string> words;
  for (std::string each : trial.road.Paragraphs()) {
    std::ranges::replace_if(
        each, [](char c) { return IsOneOf(c, ".?"); }, ' ');
    std::istringstream line(ToLowerCase(each));
    for (std::string word; line >> word;) words.push_back(word);
    words.push_back("/");
  }
  return words;
}

TEST(Convergence, AWordThatAGuestTypesAmongLiveTextArrivesWholeOrNotAtAll) {
  const std::string words[] = {"indeed", "did", "one", "deeded", "ran", "cat", "dog"};
  int taken_back = 0;
  for (const unsigned seed : RandomSeeds(40)) {
    const std::string& word = words[seed % std::size(words)];
    SCOPED_TRACE(testing::Message() << seed << ' ' << word);
    bool is_told = false;
    const std::vector<std::string> text =
        TypeAmongStrokes(seed, StdStringToWString(' ' + word + ' '), &is_told);
    const std::vector<std::string> without = TypeAmongStrokes(seed, u"");
    taken_back += is_told;
    bool is_right = is_told && text == without;
    for (std::size_t i = 0; i < text.size(); ++i) {
      std::vector<std::string> others = text;
      others.erase(others.begin() + i);
      is_right |= text[i] == word && others == without;
    }
    EXPECT_TRUE(is_right) << testing::PrintToString(text);
  }
  EXPECT_LE(taken_back, CountRandomRuns(40) / 100);
}

TEST(Convergence, WhatTheHostSealsStaysSealedUnderAGuestsEdit) {
  const unsigned runs = CountRandomRuns(20);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    Trial trial(seed);
    CParagraph& sealed = *trial.documents[0]->GetFirstParagraph().Next();
    EditSession& guest = *trial.editors[1];
    guest.Move([&] {
      guest.cursor.MoveTo(*guest.document().GetFirstParagraph().Next(), 0);
      guest.cursor.SkipToTextChar();
      guest.cursor.MoveChars(1 + trial.Pick(4));
    });
    trial.editors[0]->Change([&] {
      Stretch all{{*trial.documents[0], sealed, 0},
                  {*trial.documents[0], sealed, sealed.GetTextLength()}};
      SetRunCode(all, kTypeCode, kRedactedText);
    });
    for (int edits = 1 + trial.Pick(3); edits > 0; --edits) {
      guest.Change([&] {
        if (trial.Pick(2) != 0) DeleteChars(guest.cursor, 1);
        InsertTypedText(guest.cursor, u"new", kTypedText);
      });
      trial.network.Run(std::chrono::milliseconds(trial.Pick(80)));
    }
    trial.network.Run(10s);
    trial.ExpectAllAlike();
    const CodedText& text = sealed.text();
    for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
      EXPECT_EQ(sealed.GetRunAttributesAt(i).type, kRedactedText) << seed << ' ' << i;
    }
  }
}

TEST(Convergence, AGuestsHeaderTakesNoNewSpeakerAway) {
  Trial trial;
  trial.Write("STPHAO RAPB");
  trial.documents[1]->SetUserData(u"CASE", u"17");
  trial.network.Run(5s);
  EXPECT_THAT(trial.road.Paragraphs().back(), testing::StartsWith("MR. SNOW"));
  trial.ExpectAllAlike();
}

/// What one of the three changes in the header, without anybody else touching it.
class OwnThings {
 public:
  OwnThings(Trial& trial, int who)
      : trial_(trial), document_(*trial.documents[who]), who_(who), id_(1, u"XYZ"[who]) {}

  void ChangeOne() {
    const std::u16string value = id_ + IntToWideText(++count_);
    const std::function<void()> changes[] = {
        [&] { document_.SetUserData(id_, case_ = value); },
        [&] { document_.EditHeader().layout.*kMeasure[who_] = measure_ = 5000 + 10 * count_; },
        [&] { document_.EditHeader().formats[who_].left = margin_ = 100 * count_; },
        [&] { SpeakerRenaming(std::exchange(name_, value), value).RenameAll(document_); },
        [&] { Paragraph(document_).SetLabel(FindOrAddLabel(document_, label_ = value + u":")); },
    };
    changes[trial_.Pick(std::size(changes))]();
  }

  /// What all three change. It ends alike, and whoever is contradicted hears of nothing else.
  void ChangeCommon() {
    const std::u16string value = u"ALL" + id_ + IntToWideText(++count_);
    document_.SetUserData(u"ALL", value);
    const std::string name = GetShownName(document_, "ALL");
    SpeakerRenaming(StdStringToWString(name), value).RenameAll(document_);
  }

  void ExpectKept() {
    CEngDoc& host = *trial_.documents[0];
    const TranscriptHeader& header = host.header();
    EXPECT_EQ(host.GetUserData(id_), case_);
    EXPECT_EQ(header.layout.*kMeasure[who_], measure_);
    EXPECT_EQ(header.formats[who_].left, margin_);
    EXPECT_EQ(GetShownName(host, WStringToStdString(id_)), WStringToStdString(name_));
    EXPECT_EQ(host.GetPghLabel(Paragraph(host).GetLabel()), label_);
    EXPECT_THAT(trial_.stations[who_]->lines,
                testing::Each(testing::AnyOf(testing::Not(testing::StartsWith("Taken back")),
                                             testing::HasSubstr("ALL"))));
  }

 private:
  static constexpr std::int32_t PageLayout::*kMeasure[] = {
      &PageLayout::top_margin, &PageLayout::left_offset, &PageLayout::page_number_column};

  CParagraph& Paragraph(CEngDoc& document) const {
    CParagraph* paragraph = &document.GetFirstParagraph();
    for (int i = 0; i < who_; ++i) paragraph = paragraph->Next();
    return *paragraph;
  }

  Trial& trial_;
  CEngDoc& document_;
  const int who_;
  const std::u16string id_;
  int count_ = 0;
  std::u16string case_;
  std::u16string name_ = id_;
  std::u16string label_ = document_.GetPghLabel(Paragraph(document_).GetLabel());
  int measure_ = document_.header().layout.*kMeasure[who_];
  int margin_ = document_.header().formats[who_].left;
};

TEST(Convergence, WhatSeveralChangeInTheHeaderHoldsForEach) {
  const unsigned runs = CountRandomRuns(12);
  for (unsigned seed = 0; seed < runs && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    Trial trial(seed);
    for (const char16_t* const name : {u"X", u"Y", u"Z", u"ALL"}) {
      UpdateSpeaker(*trial.documents[0], name, name);
    }
    trial.Write("KAT -FRPBLGTS KAT STKPWHR KAT -FRPBLGTS KAT");
    trial.network.Run(5s);
    trial.network.longest_delay = seed % 2 ? 400ms : 40ms;
    trial.network.hub.loses = [&] { return trial.Pick(30) == 0; };
    OwnThings things[] = {{trial, 0}, {trial, 1}, {trial, 2}};
    for (int step = 0; step < 60; ++step) {
      things[trial.Pick(3)].ChangeOne();
      if (trial.Pick(8) == 0) things[trial.Pick(3)].ChangeCommon();
      if (trial.Pick(4) == 0) trial.WriteAtRandom();
      if (trial.Pick(20) == 0) trial.network.Cut(*trial.stations[trial.Pick(3)]);
      if (trial.Pick(40) == 0) trial.network.RestartServer();
      trial.network.Run(trial.Pick(20) == 0 ? 1500ms : 30ms);
    }
    trial.network.hub.loses = nullptr;
    trial.network.Run(20s);
    trial.ExpectAllAlike();
    for (OwnThings& each : things) each.ExpectKept();
  }
}

/// His next stroke has the name that his paragraphs have, and not the one that was taken back.
TEST(Convergence, ASpeakerWhomTwoRenameAtOnceHasOneName) {
  for (const unsigned seed : KnownAndRandomSeeds({10, 19}, 5, 100)) {
    SCOPED_TRACE(seed);
    Trial trial(seed, "STKPWHR KAT");
    trial.road.Define("SKWRAO = {S:ATTORNEY 1}");
    trial.Write("SKWRAO KAT -FPLT STKPWHR RAPB -FPLT");
    trial.network.Run(4s);
    trial.network.longest_delay = trial.Pick(2) ? 400ms : 40ms;
    const int times[] = {trial.Pick(12), trial.Pick(12)};
    for (int time = 0; time < 12; ++time) {
      for (const int who : {0, 1}) {
        if (times[who] != time) continue;
        SpeakerRenaming("ATTORNEY 1", who == 0 ? "MR. FOX" : "MS. OWL")
            .RenameAll(*trial.documents[who]);
      }
      trial.network.Run(50ms);
    }
    trial.network.Run(5s);
    trial.Write("SKWRAO RAPB -FPLT");
    trial.network.Run(5s);
    trial.ExpectAllAlike();
    EXPECT_THAT(trial.road.Text(),
                testing::AnyOf("Q Cat? | MR. FOX:  Cat. | Q Ran. | MR. FOX:  Ran.",
                               "Q Cat? | MS. OWL:  Cat. | Q Ran. | MS. OWL:  Ran."));
  }
}

TEST(Convergence, LongTranscriptsAndParagraphsExceedNoFrame) {
  Road road;
  std::vector<ParagraphContent> paragraphs(8000);
  for (auto& paragraph : paragraphs) paragraph.text = u"Yes.";
  paragraphs[5].text = std::u16string(70'000, u'\u20AC') + u"\U0001F600\xD800";
  paragraphs[5].units.resize(6000);
  road.document().SetParagraphs(paragraphs);
  SimulatedNetwork network(road.clock);
  CEngDoc copy;
  network.Add(road.user).Share(road.document());
  network.Add(road.user).Join(copy);
  network.Run(10s);
  EXPECT_TRUE(copy.GetParagraphs() == road.document().GetParagraphs());
  EXPECT_LE(network.hub.counts[u"assign"], 8000);
}

TEST(SharedTranscript, TellsItsGuestsWhatItWasWrittenFrom) {
  Trial trial;
  const std::vector<SourceEntry> entries = GetSourceEntries(trial.road.document());
  EXPECT_FALSE(entries.empty());
  EXPECT_EQ(GetSourceEntries(*trial.documents[1]), entries);
  trial.Write("KAT KAT/HROG -FPLT");
  trial.network.Run(1s);
  EXPECT_EQ(GetSourceEntries(*trial.documents[2]), GetSourceEntries(trial.road.document()));
}

}  // namespace
}  // namespace quorvex
