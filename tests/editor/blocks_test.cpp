#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/files/saving.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/transcript_fixture.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/keyboard.h"
#include "string_ids/editor.h"
#include "string_ids/translation.h"
#include "support/full_disk.h"
#include "support/random_runs.h"

namespace quorvex {
namespace {

class Blocks : public TranscriptFiles {
 protected:
  static ClipboardBlock Copy(EditSession& edit) {
    ClipboardBlock kept;
    CopyBlock(edit, [&kept](const ClipboardBlock& block) {
      kept = block;
      return true;
    });
    return kept;
  }
  static ClipboardBlock Cut(EditSession& edit) {
    ClipboardBlock kept;
    CutBlock(edit, [&kept](const ClipboardBlock& block) {
      kept = block;
      return true;
    });
    return kept;
  }
  static constexpr const char* kTestimony = "<1>Where <2>were you?\n<2>At <1>home.\n<1>Thank you.";

  std::string Stored(std::string_view name) {
    const Lease stored = Open(name);
    return ToMarkup(*stored) + "  " + StrokesOf(*stored);
  }
};

TEST_F(Blocks, TakeStrokesAndTimesToAnotherTranscript) {
  Keyboard from(kTestimony);
  from.Formats({1, 2, 3});
  const auto before = from.Content();
  from.Mark("Where", "home.");
  ClipboardBlock kept;
  EXPECT_TRUE(CutBlock(from.edit, [&kept](const ClipboardBlock& block) {
    kept = block;
    return true;
  }));
  EXPECT_EQ(from.Shown(), "|\nThank you.");
  EXPECT_TRUE(from.edit.Undo());
  EXPECT_EQ(from.Content(), before);

  Keyboard to("Good morning.|");
  const auto empty = to.Content();
  PasteBlock(to.edit, kept);
  const auto pasted = to.Content();
  ASSERT_EQ(pasted.size(), 3U);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(pasted[i + 1].units, before[i].units);
    EXPECT_EQ(pasted[i + 1].attributes.format, before[i].attributes.format);
  }
  EXPECT_EQ(to.Shown(), "Good morning.\nWhere were you?\nAt home.|");
  EXPECT_TRUE(to.edit.Undo());
  EXPECT_EQ(to.Content(), empty);
}

TEST_F(Blocks, OfLinesFromOtherProgramsLeaveWhoSpeaksBehindThem) {
  for (const char* const text : {"Motion\nSigned", "Motion\r\nSigned\r\n"}) {
    Keyboard keyboard("Good morning.\n|That is so.");
    CDocHandle at(keyboard.document(), keyboard.document().GetLastParagraph());
    ApplyFormat(at, kSpeakerFormat);
    SetSpeakerLabel(at, u"MS. POE");
    PasteBlock(keyboard.edit, {.text = StdStringToWString(text)});
    EXPECT_EQ(keyboard.Shown(), "Good morning.\nMotion\nSigned|\nThat is so.");
    EXPECT_EQ(GetLabelName(keyboard.document(), keyboard.document().GetLastParagraph()), u"MS. POE");
  }
}

/// The format and text of each paragraph, one in each line.
std::string Spoken(const CEngDoc& document) {
  std::string spoken;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    spoken += std::to_string(at->GetFormat()) + ' ' + WStringToStdString(at->GetPlainText()) + '\n';
  }
  return spoken;
}

TEST_F(Blocks, WholeLinesGoAndComeBackAsWholeParagraphs) {
  // Words that were copied from within a paragraph would get this format, so it must differ from
  // those of the lines.
  GetUserSet().settings.document.default_pgh = kQuestionContinuation;
  const std::vector<std::string> lines = {"1 Where?\n", "2 At home.\n", "4 Recess.\n", "1 When?\n",
                                          "2 Then.\n"};
  for (std::size_t first = 0; first < lines.size(); ++first) {
    for (std::size_t behind = first + 1; behind < lines.size(); ++behind) {
      for (const std::string from : {"", "<Home>"}) {
        SCOPED_TRACE(std::to_string(first) + " to " + std::to_string(behind) + from);
        Keyboard keyboard("|<1>Where?\n<2>At <1>home.\n<1>Recess.\n<1>When?\n<1>Then.");
        keyboard.Formats({1, 2, 4, 1, 2});
        const std::string before = Spoken(keyboard.document());
        std::string rest;
        for (std::size_t i = 0; i < lines.size(); ++i) {
          if (i < first) keyboard.Press("<Down>");
          if (i == first) keyboard.Press(from);
          if (i >= first && i < behind) keyboard.Press("<MarkDown>");
          if (i < first || i >= behind) rest += lines[i];
        }
        prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
        const ClipboardBlock kept = Cut(keyboard.edit);
        EXPECT_EQ(Spoken(keyboard.document()), rest);
        PasteBlock(keyboard.edit, kept);
        EXPECT_EQ(Spoken(keyboard.document()), before);
        const std::string& last = lines[behind - 1];
        EXPECT_THAT(keyboard.Shown() + '\n',
                    testing::HasSubstr(last.substr(2, last.size() - 3) + "|\n"))
            << "typing goes on behind them";
      }
    }
  }
}

/// Testimony of a few people, in which a part is marked at random.
class RandomPassage {
 public:
  /// With `has_all`, there are also print commands, headers, and people who go on without a label.
  explicit RandomPassage(unsigned seed, bool has_all = false)
      : random_(seed), keyboard_(MakeMarkup()) {
    CDocHandle at(document());
    do {
      constexpr int kFormats[] = {kQuestionFormat,       kAnswerFormat,       kSpeakerFormat,
                                  kParentheticalFormat,  kFixedFormat,        kHeaderFormat,
                                  kQuestionContinuation, kAnswerContinuation, kSpeakerContinuation};
      const int format = kFormats[Below(has_all ? 9 : 5)];
      ApplyFormat(at, format);
      const bool goes_on = format >= kQuestionContinuation && format <= kSpeakerContinuation;
      if (goes_on && !FindSpeech(document(), at.GetParagraph())) ApplyFormat(at, kFixedFormat);
      if (format == kSpeakerFormat) SetSpeakerLabel(at, Below(2) ? u"MR. LEE" : u"THE COURT");
      if (has_all && Below(8) == 0) MakePrintCommand(at, Below(2) ? kPageBreak : kCommentCommand);
    } while (at.StepParagraph(true));
    do {
      edit().block.Set(Anywhere(), Anywhere());
    } while (edit().block.IsInOneParagraph() && GetBlockText(edit().block).empty());
    edit().cursor = edit().block.moving_end();
  }

  CEngDoc& document() const { return keyboard_.document(); }
  EditSession& edit() { return keyboard_.edit; }

  CDocHandle Anywhere() {
    CDocHandle at(document());
    for (int i = Below(document().GetParagraphCount()); i > 0; --i) at.StepParagraph(true);
    const int place = Below(5);
    if (place == 0) {
      at.SetBeforeParagraphStart();
    } else {
      at.SetCharIndex(place == 1 ? at.GetParagraphLength() : Below(at.GetParagraphLength() + 1));
      at.SkipToTextChar();
    }
    return at;
  }

 private:
  int Below(int limit) { return static_cast<int>(random_() % limit); }

  std::string MakeMarkup() {
    constexpr const char* kWords[] = {"cat", "Dog", "red", "day.  Then", "he,", "I", "Al", "big"};
    std::string markup;
    for (int paragraphs = 2 + Below(6); paragraphs > 0; --paragraphs) {
      for (int words = Below(7); words > 0; --words) {
        markup += (Below(4) == 0 ? "<2>" : "<1>") + std::string(kWords[Below(8)]) + ' ';
      }
      markup += Below(3) == 0 ? "x" : "x.";
      if (paragraphs > 1) markup += '\n';
    }
    return markup;
  }

  std::mt19937 random_;
  Keyboard keyboard_;
};

TEST_F(Blocks, CutAndPastedBackTheyLeaveAllAsItWas) {
  prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
  for (const unsigned seed : RandomSeeds(200)) {
    SCOPED_TRACE("QUORVEX_FIRST_ROUND=" + std::to_string(seed));
    RandomPassage passage(seed, true);
    const CEngDoc& document = passage.document();
    const auto before = document.GetParagraphs();
    const ClipboardBlock kept = Cut(passage.edit());
    const auto cut = document.GetParagraphs();
    if (cut == before) continue;  // the break between two speakers stays
    for (int i = 0; i < 2; ++i) {
      PasteBlock(passage.edit(), kept);
      EXPECT_TRUE(document.GetParagraphs() == before);
      passage.edit().Undo();
      EXPECT_TRUE(document.GetParagraphs() == cut);
    }
    passage.edit().Undo();
    EXPECT_TRUE(document.GetParagraphs() == before);
  }
}

TEST_F(Blocks, PastedElsewhereOrLaterTheyKeepWhoSaidWhat) {
  prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
  for (const unsigned seed : RandomSeeds(200)) {
    SCOPED_TRACE("QUORVEX_FIRST_ROUND=" + std::to_string(seed));
    RandomPassage passage(seed, true);
    CEngDoc& document = passage.document();
    EditSession& edit = passage.edit();
    // Words of one paragraph are typed, and said by whoever speaks there.
    if (edit.block.IsInOneParagraph() || edit.block.EndsBeforeParagraph()) continue;
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    std::vector<std::string> all = ListSaid(document);
    if (seed % 2 == 0) {
      const ClipboardBlock kept = Cut(edit);
      const CDocHandle place(edit.cursor);
      if (place.IsAtDocumentEnd()) continue;
      edit.cursor.MoveToDocumentEnd();
      PasteBlock(edit, {.text = u"\nother"});
      edit.cursor = place;
      PasteBlock(edit, kept);
      end.StepParagraph(false);
      end.MoveToParagraphEnd();
    } else {
      const std::vector<std::string> copied = ListSaid(edit.block.start(), edit.block.end());
      const ClipboardBlock kept = Copy(edit);
      edit.cursor = passage.Anywhere();
      const auto before = std::ssize(ListSaid(CDocHandle(document), edit.cursor));
      all.insert(all.begin() + before, copied.begin(), copied.end());
      PasteBlock(edit, kept);
      end.MoveToDocumentEnd();
    }
    EXPECT_EQ(ListSaid(CDocHandle(document), end), all) << ToMarkup(document);
  }
}

TEST_F(Blocks, WhatRemainsKeepsItsSpeaker) {
  Keyboard half(kTestimony);
  half.Formats({1, 2, 1}).Mark("Where", "t ").Press("<Del>");
  EXPECT_EQ(Spoken(half.document()), "2 Home.\n1 Thank you.\n");

  // Without a label of their own.
  for (const std::string keys : {"<Home><MarkDown><Del>", "<DelLine>"}) {
    Keyboard going_on("Sit.\n|I do.\nMy Lord.\nYes.");
    going_on.Formats({1, 2, kAnswerContinuation, 1}).Press(keys);
    EXPECT_EQ(Spoken(going_on.document()), "1 Sit.\n2 My Lord.\n1 Yes.\n") << keys;
  }

  const std::string first_line = "Where were you on the night of the fifth of June ";
  Keyboard last_line("|" + first_line + "exactly?\nAt home.");
  last_line.Formats({1, 2}).Press("<Down><Home>");
  last_line.edit.block.Set(
      last_line.edit.cursor,
      CDocHandle(last_line.document(), last_line.document().GetLastParagraph()));
  last_line.Press("<Del>");
  EXPECT_EQ(Spoken(last_line.document()), "1 " + first_line + "\n2 At home.\n");

  for (const auto& [end, rest] : {std::pair("home.", "1 Where?\n1 Thank you.\n"),
                                  std::pair("At ", "1 Where?\n2 home.\n1 Thank you.\n"),
                                  std::pair("Thank ", "1 Where?\n1 you.\n")}) {
    Keyboard behind("Where?\nAt home.\nThank you.");
    behind.Formats({1, 2, 1}).Mark("?", end);
    CDocHandle line_end(behind.document());
    line_end.MoveToParagraphEnd();
    behind.edit.block.Set(line_end, behind.edit.block.end());
    EXPECT_EQ(Spoken(behind.Press("<Del>").document()), rest) << end;
  }

  // Up to the next speaker's first letter. Without a word, it's the break that is to go.
  const struct {
    const char* text;
    int marked;  ///< letters of the first line
    const char* rest;
  } cases[] = {{"Yes.  No.\nWhen?", 3, "2 Yes.  \n1 When?\n"},
               {"Yes.  No.\nWhen?", 1, "2 Yes.  No When?\n"},
               {"Yes.\nWho?\nWhen?", 0, "2 Yes.\n1 When?\n"},
               {"Yes.\n\nWhen?", 0, "2 Yes.  When?\n"}};
  for (const auto& [text, marked, rest] : cases) {
    Keyboard sentence(text);
    sentence.Formats({2, 1, 1});
    CDocHandle start(sentence.document());
    start.MoveToParagraphEnd();
    start.MoveChars(-marked);
    CDocHandle next(sentence.document(), sentence.document().GetLastParagraph());
    next.MoveToParagraphStart();
    sentence.edit.block.Set(start, next);
    sentence.Press("<Del>");
    EXPECT_EQ(Spoken(sentence.document()), rest);
  }
}

TEST_F(Blocks, RemovedInAnyWayTheyLeaveTheRestToItsSpeakers) {
  prompts.Answer(str::kDeleteThatMuch, Answer::kYes);
  const std::vector<std::function<void(EditSession&)>> ways = {
      [](EditSession& edit) { PressKeys(edit, "<Del>"); },
      [](EditSession& edit) { PressKeys(edit, "<Bksp>"); },
      [](EditSession& edit) { PressKeys(edit, "<DelWord>"); },
      [](EditSession& edit) { Cut(edit); },
      [](EditSession& edit) { PressKeys(edit, "z"); },
      [](EditSession& edit) { PasteBlock(edit, {.text = u"z"}); }};
  const auto list_words = [](std::vector<std::string> said) {
    std::erase_if(said, [](const std::string& letter) {
      return !IsWordChar(letter.back()) || letter.back() == 'z';
    });
    return said;
  };
  for (const unsigned seed : RandomSeeds(300)) {
    RandomPassage passage(seed, true);
    CEngDoc& document = passage.document();
    EditSession& edit = passage.edit();
    const CDocHandle& start = edit.block.start();
    const CDocHandle& end = edit.block.end();
    if (list_words(ListSaid(start, end)).empty()) continue;  // it's the break that is to go
    const std::size_t way = seed % ways.size();
    SCOPED_TRACE(testing::Message()
                 << "QUORVEX_FIRST_ROUND=" << seed << " way " << way << " from "
                 << ToMarkup(document, &start) << " to " << ToMarkup(document, &end));
    const auto before = document.GetParagraphs();
    std::vector<std::string> rest = ListSaid(document);
    const auto marked = rest.begin() + std::ssize(ListSaid(CDocHandle(document), start));
    rest.erase(marked, marked + std::ssize(ListSaid(start, end)));
    ways[way](edit);
    EXPECT_EQ(list_words(ListSaid(document)), list_words(rest)) << ToMarkup(document);
    edit.Undo();
    EXPECT_TRUE(document.GetParagraphs() == before);
  }
}

TEST_F(Blocks, ParagraphsInMidSentenceLeaveTheRestToItsSpeaker) {
  Keyboard from("^See cat.\nSee cat?\nred");
  from.Formats({1, 2, 1}).Press("<MarkDown><MarkDown>");
  const ClipboardBlock both = Copy(from.edit);
  Keyboard other("Did |see cat red?");
  other.Formats({1});
  const auto before = other.Content();
  PasteBlock(other.edit, both);
  EXPECT_EQ(Spoken(other.document()), "1 Did \n1 See cat.\n2 See cat?\n1 see cat red?\n");
  other.edit.Undo();
  EXPECT_TRUE(other.Content() == before);

  Keyboard same("Did| see cat red?");
  same.Formats({2});
  PasteBlock(same.edit, both);
  EXPECT_EQ(Spoken(same.document()), "2 Did\n1 See cat.\n2 See cat? see cat red?\n");
  EXPECT_THAT(same.Shown(), testing::HasSubstr("See cat?| see"));
}

TEST_F(Blocks, MovedWordsTakeTheirStrokesAlong) {
  for (const auto* const words : {"big", "big ", "g do", "See the", "ee", "day"}) {
    SCOPED_TRACE(words);
    Keyboard keyboard("<1>See <1>the <2>old\n<1>Big <1>big <1>dog <1>day");
    keyboard.Mark(words);
    const ClipboardBlock kept = Cut(keyboard.edit);
    keyboard.Press("<Bottom>");
    PasteBlock(keyboard.edit, kept);
    std::string all = StrokesOf(keyboard.document());
    std::ranges::replace(all, '|', ' ');
    std::vector<std::string> strokes = SplitString(all, ' ');
    std::ranges::sort(strokes);
    EXPECT_THAT(strokes, testing::ElementsAre("1", "2", "3", "4", "5", "6", "7", "8"));
  }
}

TEST_F(Blocks, AFailedCopyDeletesNothing) {
  Keyboard keyboard("good day");
  keyboard.Mark("day");
  EXPECT_FALSE(CutBlock(keyboard.edit, [](const ClipboardBlock&) { return false; }));
  EXPECT_EQ(keyboard.Shown(), "good day|");
  EXPECT_TRUE(keyboard.edit.block.Exists());
}

TEST_F(Blocks, WordsGoIntoTheParagraphAndTextMakesParagraphs) {
  Keyboard from("the [redact]old~ cat");
  from.Mark("old~");
  const ClipboardBlock word = Copy(from.edit);
  EXPECT_EQ(word.text, u"****") << "other programs get nothing redacted";
  Keyboard to("a |b");
  to.Formats({1});
  PasteBlock(to.edit, word);
  EXPECT_EQ(to.Shown(), "a old~|b");

  Keyboard question("^Who?\nI");
  question.Formats({1, 2});
  question.edit.block.Set(
      question.edit.cursor,
      CDocHandle(question.document(), question.document().GetLastParagraph(), 1));
  EXPECT_EQ(Copy(question.edit).text, u"\r\nQ.\tWho?\r\nA.\tI");

  Keyboard commented("one\nwho is he?\ntwo|");
  CDocHandle remark(commented.document(), *commented.document().GetFirstParagraph().Next());
  MakePrintCommand(remark, kCommentCommand);
  commented.edit.block.Set(CDocHandle(commented.document()), commented.edit.cursor);
  EXPECT_EQ(Copy(commented.edit).text, u"one\r\ntwo") << "the comment is hidden";

  Keyboard marked("a bad day");
  PasteBlock(marked.Mark("bad").edit, word);
  EXPECT_EQ(marked.Shown(), "a old~| day");
  Keyboard marking("a |bad day");
  PasteBlock(marking.Press("<Mark>").edit, word);
  EXPECT_EQ(marking.Shown(), "a old~| day");
  Keyboard first("Yes.  |Bad day");
  PasteBlock(first.Mark("Bad ").edit, {.text = u"Some "});
  EXPECT_EQ(first.Shown(), "Yes.  Some |day");

  Keyboard plain("x|");
  PasteBlock(plain.edit, {.text = u"one\r\ntwo {name} \x01six\tten"});
  EXPECT_EQ(ToMarkup(plain.document()), "x[type]one\n[type]two [field]{name}[type] six\x11ten");
}

TEST_F(Blocks, GoToFiles) {
  constexpr int kAlreadyExists = 5088;
  Keyboard keyboard(kTestimony);
  keyboard.document().SetPath(folder / "job.qvx");
  keyboard.Mark("At", "home.");
  EXPECT_FALSE(WriteBlock(keyboard.edit, folder / "docs" / "JOB.qvx", true));
  EXPECT_EQ(prompts.questions().size(), 1U) << "a refusal says why";

  EXPECT_TRUE(WriteBlock(keyboard.edit, folder / "part.qvx", true));
  EXPECT_EQ(Stored("part.qvx"), "<2>At <1>home.  4 5 6");
  registry.transcripts.CloseForgotten();

  prompts.Answer(kAlreadyExists, {2, 1, 0});
  EXPECT_FALSE(SeparateBlock(keyboard.edit, folder / "part.qvx")) << "cancelled";
  keyboard.Mark("Thank", "you.");
  EXPECT_TRUE(WriteBlock(keyboard.edit, folder / "part.qvx", true));
  EXPECT_EQ(Stored("part.qvx"), "<2>At <1>home.\n<1>Thank you.  4 5 6|7");
  registry.transcripts.CloseForgotten();

  const auto before = keyboard.Content();
  keyboard.Mark("Thank", "you.");
  {
    Lease open = Open("part.qvx");
    EXPECT_FALSE(WriteBlock(keyboard.edit, folder / "part.qvx", true)) << "it can't be replaced";
    EXPECT_TRUE(WriteBlock(keyboard.edit, folder / "part.qvx", false));
    EXPECT_EQ(open->GetParagraphCount(), 3);
    EXPECT_TRUE(registry.transcripts.Close(open));
  }
  const std::string replaced = folder.Read("part.qvx");
  EXPECT_TRUE(SeparateBlock(keyboard.edit, folder / "part.qvx"));
  EXPECT_EQ(Stored("part.qvx"), "<1>Thank you.  7");
  std::string kept;
  EXPECT_TRUE(ReadWholeFile(GetUserSet().ResolveFolder("BACKUP") / "part.bk0", kept));
  EXPECT_EQ(kept, replaced);
  EXPECT_NE(keyboard.Content(), before);

  keyboard.Press("<Top>");
  ReadBlock(keyboard.edit, folder / "part.qvx");
  EXPECT_THAT(keyboard.Shown(), testing::StartsWith("Thank you.|"));
  keyboard.Press("<Undo><Undo>");
  EXPECT_EQ(keyboard.Content(), before);
}

TEST_F(Blocks, AVolumeGoesOnWithItsNumberAndPagesInItsOwnFile) {
  const struct {
    std::vector<std::pair<int, int>> commands;  ///< in front of the part that is separated
    int page;
    int volume;
  } cases[] = {
      {{{kPageBreak, 0}, {kNewVolumeNumber, 3}}, 8, 3},
      {{{kNewVolumeNumber, 2}, {kNewPageNumber, 4}}, 4, 2},
      {{{kNewPageNumber, 251}}, 251, 1},
      {{{kPageBreak, 0}}, 1, 1},  // another matter of the day
  };
  int parts = 0;
  for (const auto& c : cases) {
    for (const bool marks_commands : {false, true}) {
      SCOPED_TRACE(++parts);
      Keyboard day("One.\n|Two.\nThree.");
      CDocHandle& cursor = day.edit.cursor;
      CDocHandle top(day.document());
      InsertPrintCommand(top, kNewPageNumber, 7);
      std::vector<CDocHandle> commands;
      for (const auto& [command, argument] : c.commands) {
        commands.push_back(InsertPrintCommand(cursor, command, argument));
      }
      CDocHandle end(cursor);
      end.MoveToDocumentEnd();
      day.edit.block.Set(marks_commands ? commands.front() : cursor, end);
      const std::string name = "part" + std::to_string(parts) + ".qvx";
      ASSERT_TRUE(SeparateBlock(day.edit, folder / name));
      const Lease part = Open(name);
      CDocHandle last(*part);
      last.MoveToDocumentEnd();
      EXPECT_EQ(WideToUtf8(last.GetParagraph().GetPlainText()), "Three.");
      EXPECT_EQ(last.GetPage(), c.page);
      EXPECT_EQ(last.GetVolumeNumber(), c.volume);
    }
  }
}

TEST_F(Blocks, AreSeparatedWithTheirHeader) {
  Keyboard day("Good day.\nSMITH\nOne.\nTwo.");
  day.Formats({kFixedFormat, kHeaderFormat, kFixedFormat, kFixedFormat}).Mark("One.", "Two.");
  EXPECT_TRUE(SeparateBlock(day.edit, folder / "smith.qvx"));
  EXPECT_EQ(day.Shown(), "Good day.|");
  EXPECT_EQ(Stored("smith.qvx"), "SMITH\nOne.\nTwo.  ||");

  Keyboard short_one("SMITH\n^One.\nJONES\nTwo.");
  short_one.Formats({kHeaderFormat, kFixedFormat, kHeaderFormat, kFixedFormat}).Press("<MarkEnd>");
  EXPECT_TRUE(SeparateBlock(short_one.edit, folder / "short.qvx"));
  EXPECT_EQ(short_one.Shown(), "JONES\n^Two.");
  EXPECT_EQ(Stored("short.qvx"), "SMITH\nOne.  |");
}

/// One speaker has filled a whole take with a single paragraph. A stored phrase is typed.
TEST_F(Blocks, TestimonyKeepsItsStrokesWhereAPhraseGoesIntoTheLine) {
  for (const auto& [text, day] : {std::pair("<1>Good <1>day.", "<1>Thanks.\n<1>Good <1>day."),
                                  {"Good day.", "<1>Thanks.[type]Good day."}}) {
    const Keyboard take(text);
    ASSERT_TRUE(SavingJob(TakeSnapshot(take.document())).WriteTo(folder / "take.qvx").file);
    Keyboard keyboard("<1>Thanks.|");
    ReadBlock(keyboard.edit, folder / "take.qvx");
    EXPECT_EQ(ToMarkup(keyboard.document()), day);
  }
}

TEST_F(Blocks, AMatterGoesInFrontOfAnotherOnesHeader) {
  Keyboard day("POE\nOne.\nROE\n^Two.");
  day.Formats({kHeaderFormat, kFixedFormat, kHeaderFormat, kFixedFormat}).Press("<MarkEnd>");
  const ClipboardBlock roe = Cut(day.edit);
  ASSERT_EQ(day.Shown(), "POE\nOne.|");
  day.Press("<Home>");
  PasteBlock(day.edit, roe);
  EXPECT_EQ(day.Shown(), "ROE\nTwo.|\nPOE\nOne.");
}

TEST_F(Blocks, AreAsOpenAsTheyWereWhereRedactedParagraphsWereDeleted) {
  constexpr int kNoon = 12 * 3600 * 1000;
  Keyboard day("<1>Good morning.\n<1>[redact]Marmot.|");
  Keyboard next("<1>Marmot.\n<1>Good day.");
  const auto set_times = [](Keyboard& written, int time) {
    CParagraph* at = &written.document().GetFirstParagraph();
    for (; at; at = at->Next(), time += 1000) {
      ParagraphUnit unit;
      unit.time = MsToTimeBytes(time);
      at->SetUnit(0, unit);
    }
  };
  set_times(day, kNoon);
  set_times(next, kNoon + 1000);  // the file has the redacted paragraph, too
  ASSERT_TRUE(WriteBlock(next.Mark("Marmot", "day.").edit, folder / "next.qvx", false));
  day.Mark("Mar", "mot.").Press("<Del>");
  ReadBlock(day.edit, folder / "next.qvx");
  EXPECT_EQ(ToMarkup(day.document()),
            "<1>Good morning.\n[redact]\n[redact]<1>Marmot.\n<1>Good day.");
}

TEST_F(Blocks, AreReadFromATranscriptThatAColleagueIsWriting) {
  OpenDocuments<CEngDoc> colleague;
  const Lease hers = colleague.Open(folder / "part.qvx");
  Type(*hers, u"Not saved yet.");
  LogChanges(*hers);
  Keyboard keyboard("|");
  ReadBlock(keyboard.edit, folder / "part.qvx");
  EXPECT_THAT(keyboard.Shown(), testing::HasSubstr("Not saved yet."));
  EXPECT_THAT(prompts.Asked(), testing::IsEmpty());
}

TEST_F(Blocks, ReplaceWhatIsRedactedOnlyIfTheUserWantsIt) {
  constexpr int kAlreadyExists = 5088, kOverwrite = 0;
  prompts.Answer(kAlreadyExists, kOverwrite);
  prompts.Answer(str::kReplacementOpensRedacted, {Answer::kNo, Answer::kYes});
  Keyboard sealed("The [redact]marmot[txt] left.");
  sealed.document().EditHeader().layout.redact = 1;
  ASSERT_TRUE(WriteBlock(sealed.Mark("The", "left.").edit, folder / "part.qvx", true));
  const std::string before = folder.Read("part.qvx");
  EXPECT_TRUE(WriteBlock(sealed.edit, folder / "part.qvx", true)) << "it hides as much";
  Keyboard open("The marmot left.");
  open.Mark("The", "left.");
  EXPECT_FALSE(WriteBlock(open.edit, folder / "part.qvx", true));
  EXPECT_EQ(folder.Read("part.qvx").size(), before.size());
  EXPECT_TRUE(WriteBlock(open.edit, folder / "part.qvx", true));
  EXPECT_EQ(Stored("part.qvx"), "The marmot left.  ");
}

TEST_F(Blocks, AFullDiskLosesNothing) {
  constexpr int kAlreadyExists = 5088;
  const auto stored = Make("part.qvx", u"what was there");
  const std::string file = folder.Read("part.qvx");
  std::string testimony = "|";
  for (int i = 0; i < 300; ++i) testimony += "word" + std::to_string(i * 7919) + " ";
  Keyboard keyboard(testimony);
  const auto before = keyboard.Content();
  for (const int answer : {0, 1}) {
    SCOPED_TRACE(answer);
    prompts.Answer(kAlreadyExists, answer);
    keyboard.Press("<Top>").Mark("word0", "word7919 ");
    keyboard.edit.block.ExtendTo(
        CDocHandle(keyboard.document(), keyboard.document().GetLastParagraph(), 2000));
    {
      const FullDisk full(600);
      EXPECT_FALSE(SeparateBlock(keyboard.edit, stored));
      EXPECT_FALSE(SeparateBlock(keyboard.edit, folder / "new.qvx"));
    }
    EXPECT_EQ(keyboard.Content(), before);
    EXPECT_EQ(folder.Read("part.qvx"), file);
    EXPECT_FALSE(std::filesystem::exists(folder / "new.qvx"));
  }
}

}  // namespace
}  // namespace quorvex
