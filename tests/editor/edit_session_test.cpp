#include "editor/edit_session.h"

#include <random>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "document/editing/text_edit.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/edit_commands.h"
#include "editor/keyboard.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/typed_text.h"
#include "string_ids/editor.h"
#include "support/fake_clock.h"
#include "translation/tran_info.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr const char* kTestimony =
    "<1>Where <2>were <1>you, <1>sir?\n"
    "<2>At <1>home [un]KA*T/-G[txt] with <1>the [redact]old <1>cat.  [txt]Then I -- left.\n"
    "<1>And [con][one/two][txt] people <2>saw <1>it\n"
    "(1)Thank <1>you.  No \"further\" <3>questions";

/// Whatever commands are given, each must be undone in one step, and in the end everything must be
/// as before.
TEST(EditSession, UndoGivesBackTheIdenticalDocument) {
  Desk desk;
  desk.prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
  constexpr std::u16string_view kCharacters = u"abcT  .,?!\"'(-_/~[]19";
  std::size_t all_steps = 0;
  for (unsigned run = 0; run < 2000; ++run) {
    SCOPED_TRACE(run);
    std::mt19937 random(run);
    const auto below = [&random](std::size_t count) { return random() % count; };
    Keyboard keyboard(kTestimony);
    keyboard.Formats({1, 2, 2, 3});
    desk.user.settings.edit.insert_mode = below(2) == 0;
    for (std::size_t i = below(100); i > 0; --i) keyboard.edit.cursor.MoveChars(1);

    std::string commands;
    const auto before = keyboard.Content();
    const std::size_t count = 1 + below(UndoHistory::kSteps);
    std::size_t steps = 0;
    for (std::size_t i = 0; i < count; ++i) {
      const auto all = GetEditCommands();
      const int id = all[below(all.size())].id;
      if (id == cmd::kUndo) continue;
      if (below(3) == 0) {
        const char16_t c = kCharacters[below(kCharacters.size())];
        TypeChar(keyboard.edit, c);
        commands += " '" + std::string(1, static_cast<char>(c)) + "'";
      } else {
        RunEditCommand(keyboard.edit, id);
        commands += " " + std::to_string(id);
      }
    }
    while (keyboard.edit.Undo()) ++steps;
    ASSERT_EQ(keyboard.Content(), before) << commands;
    ASSERT_LE(steps, count) << commands;
    all_steps += steps;
  }
  EXPECT_GT(all_steps, 2000U);
}

/// A translation that writes at the end of the transcript, as a session does.
class LiveText : public TranslationSink {
 public:
  explicit LiveText(CEngDoc& document) : document_(document), at_(document), stage_(at_, host_) {
    at_.MoveToDocumentEnd();
    document_.SetTranslation(this);
    document_.SetAirMark(AirMark::kOnAir);
  }
  ~LiveText() { document_.SetTranslation(nullptr); }

  void Write(std::string_view entry) {
    ParagraphUnit stroke;
    stroke.milliseconds = ++strokes;
    document_.GetLastParagraph().AppendUnit(stroke);
    stage_.ApplyEntry({.text = std::string(entry), .strokes = 1});
    stage_.after_pass().Run();
  }

  bool IsRunning() const override { return true; }
  bool HasStopped() const override { return false; }
  void Finish() override {}
  bool IsSendingOutput() const override { return true; }
  const CDocHandle* GetWritingPosition() const override { return &at_; }
  void ResendParagraph(const CDocHandle&) override { ++refreshes; }

  int refreshes = 0;
  int strokes = 0;

 private:
  CEngDoc& document_;
  CDocHandle at_;
  TranslationHost host_;
  CTranInfo stage_;
};

TEST(EditSession, WhatReplacesAWordGoesToWhoHadItThoughOutputIsOff) {
  Desk desk;
  struct Case {
    std::string keys, on_air;
  };
  for (const auto& [keys, on_air] : {
           Case{"very ", "The bad day came."},
           Case{"<DelWord>good hush ", "The good day came."},
           Case{"hush <DelWord>", "The day came."},
           Case{"<WordRight>hush <WordLeft><WordLeft><DelWord>", "The day came."},
           Case{"very <Del>m", "The mad day came."},
       }) {
    Keyboard keyboard("|");
    CEngDoc& document = keyboard.document();
    document.SetAirMark(AirMark::kOnAir);
    keyboard.Press("The bad day came.<Home><WordRight>");
    document.SetAirMark(AirMark::kOffAir);
    keyboard.Press(keys);
    const CParagraph& paragraph = document.GetFirstParagraph();
    std::u16string shown;
    for (int i = 0; i < paragraph.GetTextLength(); ++i) {
      const bool is_on_air = paragraph.air().At(i) == AirMark::kOnAir;
      if (is_on_air && paragraph.text().IsTextAt(i)) shown += paragraph.text().At(i);
    }
    EXPECT_EQ(WStringToStdString(shown), on_air) << keys;
  }
}

TEST(EditSession, LeavesLiveTextAlone) {
  Desk desk;
  Keyboard keyboard("good |day\nAnd");
  LiveText live(keyboard.document());
  live.Write("so");
  keyboard.Press("old");
  live.Write("it");
  keyboard.Press("<Down>");
  EXPECT_EQ(live.refreshes, 1) << "outputs get the corrected paragraph";
  keyboard.Press("<Bottom><Left>x");
  live.Write("was");
  EXPECT_EQ(keyboard.Shown(), "good oldday\nAnd so ix|t was");
  keyboard.Press("<Undo>");
  EXPECT_EQ(keyboard.Shown(), "good oldday\nAnd so ix|t was") << "no older change goes instead";
  EXPECT_TRUE(desk.prompts.questions().empty()) << "a box would take the next keys";
  keyboard.Press("<Undo>");
  EXPECT_EQ(keyboard.Shown(), "good |day\nAnd so ixt was");
  EXPECT_FALSE(keyboard.edit.Undo());
}

/// What is pasted into live text stays there, so it doesn't come again where it was cut out.
TEST(EditSession, NoHalfOfAMoveIsTakenBackAlone) {
  Desk desk;
  Keyboard keyboard("|good day\nAnd");
  LiveText live(keyboard.document());
  live.Write("so");
  keyboard.Press("<MarkWord>");
  ClipboardBlock kept;
  CutBlock(keyboard.edit, [&kept](const ClipboardBlock& block) {
    kept = block;
    return true;
  });
  keyboard.Press("<Bottom>");
  PasteBlock(keyboard.edit, kept);
  const std::string moved = keyboard.Shown();
  EXPECT_THAT(moved, testing::HasSubstr("day\nAnd so good"));
  keyboard.Press("<Undo><Undo><Undo>");
  EXPECT_EQ(keyboard.Shown(), moved);
}

TEST(EditSession, TypingAtTheEndStaysTogetherWhileLiveTextArrives) {
  const struct {
    const char* before;
    std::vector<const char*> arriving;
    std::chrono::milliseconds pause;
    const char* after;
    const char* shown;
  } cases[] = {
      {" Smi", {"left"}, 1s, "th", "And so Smith| left"},
      {" Smi", {"{A}", "yes"}, 600ms, "th", "And so Smith|\nYes"},
      {" ", {"{A}", "yes"}, 600ms, "Smith", "And so Smith|\nYes"},
      {" Smix", {"left"}, 1s, "<Bksp>th", "And so Smith| left"},
      {" Ann ", {"left"}, 600ms, "Smith", "And so Ann Smith| left"},
      {" Ann", {"left"}, 5s, " us", "And so Ann left us|"},
  };
  for (const auto& c : cases) {
    Desk desk;
    FakeClock clock;
    Keyboard keyboard("And|");
    LiveText live(keyboard.document());
    live.Write("so");
    keyboard.Press(c.before);
    for (const char* const entry : c.arriving) live.Write(entry);
    clock.Advance(c.pause);
    EXPECT_EQ(keyboard.Press(c.after).Shown(), c.shown);
  }
}

TEST(EditSession, LiveTextKeepsApartFromWordsTypedIntoItsEmptyParagraph) {
  Desk desk;
  FakeClock clock;
  for (const std::string typed : {"Yes", "Yes,", "Yes ", "(", " "}) {
    Keyboard keyboard("");
    LiveText live(keyboard.document());
    for (const char* const entry : {"{Q}", "why", "{A}", "{FLUSH}"}) live.Write(entry);
    keyboard.Press("<Bottom>" + typed);
    live.Write("Ann");
    live.Write("{^s}");
    clock.Advance(3s);
    const bool lacks_blank = typed == "Yes" || typed == "Yes,";
    EXPECT_EQ(keyboard.Shown(), "Why?\n" + typed + (lacks_blank ? " " : "") + "Anns|");
  }
}

TEST(EditSession, TextThatArrivesIsNotMarked) {
  Desk desk;
  Keyboard keyboard("");
  LiveText live(keyboard.document());
  for (const char* const entry : {"{Q}", "did", "you", "go", "{A}", "yes"}) live.Write(entry);
  keyboard.Press("<Bottom><MarkLeft><MarkLeft><MarkLeft>");
  for (const char* const entry : {"sir", "{Q}", "why"}) live.Write(entry);
  EXPECT_EQ(keyboard.Press("<Del>").Shown(), "Did you go?\n| sir.\nWhy");
}

TEST(EditSession, KeysOfStrokesFollowTheWordsWrittenBeforeThem) {
  Desk desk;
  FakeClock clock;
  Keyboard keyboard("And|");
  LiveText live(keyboard.document());
  const auto press = [&](const char* keys) {
    StayBehindLiveText(keyboard.edit);
    keyboard.Press(keys);
  };
  live.Write("so");
  press(" One");
  live.Write("left");
  press(" Tw");
  press("o");
  EXPECT_EQ(keyboard.Shown(), "And so One left Two|");
}

/// Text is deleted and restored while strokes go on. The result must be the same as if nothing had
/// been deleted.
TEST(EditSession, ABlockComesBackInFrontOfLiveText) {
  Desk desk;
  constexpr const char* kBefore[] = {"{Q}", "did", "you", "go", "{A}", "we", "did", "carry"};
  const std::vector<const char*> kLater[] = {
      {"on"}, {"on", "{.}", "then"}, {"{^ed}", "it"}, {"it", "{Q}", "why"}, {"{Q}", "why"}};
  for (const char* const last : {"We ", "We did carry"}) {
    for (const auto& later : kLater) {
      SCOPED_TRACE(std::string(last) + " / " + later.front());
      Keyboard plain("");
      Keyboard edited("");
      LiveText plain_live(plain.document());
      LiveText edited_live(edited.document());
      const auto write = [&](const auto& entries) {
        for (const char* entry : entries) {
          plain_live.Write(entry);
          edited_live.Write(entry);
        }
      };
      write(kBefore);
      edited.Mark("you", last).Press("<Del>");
      write(later);
      const bool reaches_deleted = later.front()[0] == '{' && last != std::string("We ");
      const bool undone = edited.edit.Undo();
      // These strokes changed the words before the gap, so the result may differ.
      if (reaches_deleted) continue;
      EXPECT_TRUE(undone);
      write(std::vector{"and", "so"});
      EXPECT_EQ(ToMarkup(edited.document()), ToMarkup(plain.document()));
      EXPECT_EQ(StrokesOf(edited.document()), StrokesOf(plain.document()));
    }
  }
}

/// Whatever is typed, deleted, joined and undone around live text, each stroke must be in the
/// transcript once and in its order.
TEST(EditSession, LosesNoStrokeWhileTextArrives) {
  Desk desk;
  constexpr int kCommands[] = {cmd::kUndo,          cmd::kUndo,
                               cmd::kReturn,        cmd::kBackspace,
                               cmd::kDelete,        cmd::kDeleteWord,
                               cmd::kDeleteLine,    cmd::kDeleteToParagraphEnd,
                               cmd::kJoinParagraph, cmd::kAnswerStyle,
                               cmd::kPeriodAtEnd,   cmd::kLockspace,
                               cmd::kWordLeft,      cmd::kWordRight,
                               cmd::kMoveUp,        cmd::kMoveDown,
                               cmd::kBottomOfText,  cmd::kPreviousSentence,
                               cmd::kMoveHome,      cmd::kBlockWordLeft,
                               cmd::kBlockUp,       cmd::kBlockDown};
  constexpr const char* kEntries[] = {"good", "morning", "{.}", "{,}", "{Q}", "{A}", "{P}", "{^s}"};
  for (unsigned run = 0; run < 500; ++run) {
    SCOPED_TRACE(run);
    std::mt19937 random(run);
    Keyboard keyboard("");
    LiveText live(keyboard.document());
    std::string done;
    for (int i = 0; i < 60; ++i) {
      if (random() % 2 == 0) {
        const char* const entry = kEntries[random() % std::size(kEntries)];
        live.Write(entry);
        done += std::string(" ") + entry;
      } else if (random() % 3 == 0) {
        TypeChar(keyboard.edit, u"ab ."[random() % 4]);
        done += " type";
      } else {
        const int id = kCommands[random() % std::size(kCommands)];
        RunEditCommand(keyboard.edit, id);
        done += " " + std::to_string(id);
      }
      int strokes = 0;
      for (const ParagraphContent& paragraph : keyboard.Content()) {
        for (const ParagraphUnit& unit : paragraph.units) {
          ASSERT_EQ(unit.milliseconds, ++strokes) << done << "\n" << keyboard.Shown();
        }
      }
      ASSERT_EQ(strokes, live.strokes) << done << "\n" << keyboard.Shown();
    }
  }
}

TEST(EditSession, CommandsInsideACommandAreOneStepAndToldOnce) {
  struct Counter : EditObserver {
    void OnTextChanged(EditSession&) override { ++changes; }
    void OnCursorMoved(EditSession&) override { ++moves; }
    int changes = 0;
    int moves = 0;
  } counter;
  Desk desk;
  const EditWatch watch(counter);
  Keyboard keyboard("one |two\nsix");
  keyboard.Mark("two").edit.Change([&] { keyboard.Press("<Del><Down><DelLine><Tab>"); });
  EXPECT_EQ(counter.changes, 1);
  EXPECT_EQ(counter.moves, 1);
  EXPECT_TRUE(keyboard.edit.Undo());
  EXPECT_EQ(keyboard.Content(), Keyboard("one two\nsix").Content());

  EXPECT_THROW(keyboard.edit.Change([] { throw std::runtime_error("failed"); }),
               std::runtime_error);
  keyboard.Press("<Left>");
  EXPECT_EQ(counter.changes, 2);
  EXPECT_EQ(counter.moves, 3) << "a failed command is over, too";
}

TEST(EditSession, TwoWindowsShareTheirSteps) {
  Desk desk;
  Keyboard first("good |day");
  EditSession second(first.document());
  first.Press("old ");
  second.cursor.MoveToDocumentEnd();
  TypeChar(second, u's');
  EXPECT_EQ(first.Shown(), "good old |days");
  EXPECT_TRUE(first.edit.Undo());
  EXPECT_TRUE(second.Undo());
  EXPECT_EQ(first.Shown(), "good |day");
}

TEST(EditSession, HundredsOfPagesGoAndComeBack) {
  Desk desk;
  desk.prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
  Keyboard keyboard("");
  std::vector<ParagraphContent> pages(25000);
  for (ParagraphContent& line : pages) {
    line.text = u"\x1He was there.";
    line.units.resize(1);
  }
  keyboard.document().SetParagraphs(pages);
  const auto before = keyboard.Content();
  CDocHandle start(keyboard.edit.cursor);
  CDocHandle end(keyboard.edit.cursor);
  start.SetParagraphId(before[10000].id);
  end.SetParagraphId(before[15000].id);
  end.SetCharIndex(4);
  keyboard.edit.block.Set(start, end);
  keyboard.Press("<Del>");
  EXPECT_EQ(keyboard.document().GetParagraphCount(), 20000);
  EXPECT_TRUE(keyboard.edit.Undo());
  EXPECT_EQ(keyboard.Content() == before, true);
}

TEST(EditSession, KeepsTheLastTenSteps) {
  Desk desk;
  Keyboard keyboard("|");
  for (int i = 0; i < 11; ++i) keyboard.Press("a<Left><Right>");
  int steps = 0;
  while (keyboard.edit.Undo()) ++steps;
  EXPECT_EQ(steps, 10);
  EXPECT_EQ(keyboard.Shown(), "a|");
}

TEST(EditSession, ComesBackToWhereEditingEnded) {
  Desk desk;
  const MarkedTranscript transcript = FromMarkup("one\ntwo");
  {
    EditSession edit(*transcript.document);
    edit.cursor.MoveToDocumentEnd();
  }
  EXPECT_TRUE(EditSession(*transcript.document).cursor.IsAtDocumentEnd());
}

}  // namespace
}  // namespace quorvex
