#include <gmock/gmock.h>

#include "core/time/clock.h"
#include "document/editing/by_line.h"
#include "document/editing/insert_document.h"
#include "document/editing/paragraph_style.h"
#include "document/markup.h"
#include "document/model/entry_names.h"
#include "document/model/formats.h"
#include "document/model/names_in_labels.h"
#include "document/model/print_command.h"
#include "document/model/speakers.h"
#include "settings/user_set.h"
#include "string_ids/document.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

TEST(Speakers, AreRegisteredOnceAndRenamed) {
  CEngDoc document;
  const auto names = [&] {
    std::string result;
    for (const SpeakerEntry& speaker : document.header().speakers) {
      result += speaker.master + "=" + speaker.current + " ";
    }
    return result;
  };
  document.EditHeader().speakers = {{.current = "J_SMITH", .group = 4}, {}};
  UpdateSpeaker(document, u"", u"JSMITH");
  EXPECT_EQ(names(), "=J_SMITH = ");
  UpdateSpeaker(document, u"WITNESS", u"WITNESS");
  UpdateSpeaker(document, u"WITNESS", u"Dr. Jones");
  UpdateSpeaker(document, u"WITNESS", u"WITNESS");
  EXPECT_EQ(names(), "=J_SMITH WITNESS=Dr. Jones ");

  EXPECT_EQ(FindSpeakerGroupInText(document, u"by mr. j_smith:"), 4);
  EXPECT_EQ(FindSpeakerGroupInText(document, u"nobody"), 0);
  EXPECT_EQ(GetSpeakerGroup(document, u"J_SMITH"), 4);

  // Two speakers who have swapped their names must not be mixed up.
  document.EditHeader().speakers = {{.master = "Q", .current = "A"},
                                    {.master = "A", .current = "Q"}};
  std::string text = "{S:Q} asked {S:A} and {S:X}";
  ReplaceSpeakerLabels(document, text);
  EXPECT_EQ(text, "{S:A} asked {S:Q} and {S:X}");

  // Whoever has no name yet is called by his master name and isn't listed twice.
  document.EditHeader().speakers = {{.master = "Q"}, {.master = "A"}};
  UpdateSpeaker(document, u"", u"A");
  EXPECT_EQ(names(), "Q= A=A ");

  // A command may keep the words of a name together in any of these ways
  document.EditHeader().speakers = {{.master = "MR. LEE", .current = "DR. LEE"}};
  for (const char* command : {"{S:MR. LEE}", "{S:MR.~LEE}", "{s:MR. LEE}"}) {
    text = command;
    ReplaceSpeakerLabels(document, text);
    EXPECT_EQ(text, "{S:DR. LEE}") << command;
  }
}

TEST(Formats, AreFoundOrAdded) {
  CEngDoc document;
  const int added = AddPghFormatFromSize(document, 10, 59);
  EXPECT_EQ(document.GetPghFormat(added).name, "Normal-10.59");
  EXPECT_EQ(AddPghFormatFromSize(document, 10, 59), added);
  EXPECT_EQ(FindPghFormatByName(document, u"Normal-10.59"), added);
  EXPECT_EQ(FindPghFormatByName(document, u"normal"), -1);
  EXPECT_EQ(document.GetPghFormat(-1), document.GetPghFormat(0));
}

TEST(SetSpeakerLabel, KeepsNamesFreeOfWhatFollowsThem) {
  const MarkedTranscript t = FromMarkup("yes|");
  ApplyFormat(*t.at, kSpeakerFormat);
  SetSpeakerLabel(*t.at, u"THE COURT:  ");
  EXPECT_EQ(t.document->GetPghLabel(t.at->GetParagraphLabel()), u"THE COURT");
  EXPECT_EQ(t.document->header().speakers.back().current, "THE COURT");
  EXPECT_EQ(t.at->GetLabelText(), u"THE COURT:  ");
}

TEST(ApplyFormat, TakesLabelAndSpacingOfTheFormat) {
  const MarkedTranscript t = FromMarkup("yes|");
  t.document->EditHeader().formats[kAnswerFormat].spacing = 2;
  SetFont(*t.at, 5);
  ApplyFormat(*t.at, kAnswerFormat);
  const ParagraphAttributes& attributes = t.at->GetParagraph().attributes();
  EXPECT_EQ(attributes.label, t.document->GetPghFormat(kAnswerFormat).label);
  EXPECT_EQ(attributes.spacing, 2);
  EXPECT_EQ(attributes.font, 0);
  ApplyFormat(*t.at, 999);
  EXPECT_EQ(t.at->GetParagraphFormat(), 0);
}

TEST(PrintCommands, SayWhatTheyDo) {
  EXPECT_EQ(PrintCommandText(kPageBreak, 3), u"Page break");
  EXPECT_EQ(PrintCommandText(kNewPageNumber, 12), u"New page number: 12");
  EXPECT_EQ(PrintCommandText(kOmitElements, kOmitFooter | kOmitHeader),
            u"Omit elements: Header/Footer");
  EXPECT_EQ(PrintCommandText(kHeaderCommand, 0), u"He: ");
}

TEST(PrintCommands, LeaveTheParagraphTheyStandBefore) {
  const MarkedTranscript t = FromMarkup("(1)o|ne");
  InsertPrintCommand(*t.at, kGraphicCommand, 0);
  EXPECT_EQ(ToMarkup(t), "\n(1)|one");
  CDocHandle command(*t.document);
  SetGraphicFile(command, u"seal.png");
  SetGraphicFile(*t.at, u"seal.png");
  EXPECT_EQ(ToMarkup(t), "seal.png\n(1)|one");
  EXPECT_EQ(StrokesOf(*t.document), "|1");
}

class ByLine : public testing::Test {
 protected:
  /// Makes a paragraph for each format, with this name for speakers, and then inserts a by-line at
  /// the mark.
  void Insert(const char* markup, std::vector<int> formats, const char16_t* name = u"MR. JONES") {
    transcript_ = FromMarkup(markup);
    CDocHandle at(*transcript_.document);
    for (const int format : formats) {
      ApplyFormat(at, format);
      if (format == kSpeakerFormat) SetSpeakerLabel(at, name);
      at.StepParagraph(true);
    }
    InsertByLine(*transcript_.at);
  }
  std::string Labels() {
    std::string result;
    for (const CParagraph* paragraph = &transcript_.document->GetFirstParagraph(); paragraph;
         paragraph = paragraph->Next()) {
      result += std::to_string(paragraph->GetFormat()) + ":" +
                WStringToStdString(transcript_.document->GetPghLabel(paragraph->GetLabel())) + "|";
    }
    return result;
  }

  CUserSet user_;
  UserSetReplacement use_user_{user_};
  MarkedTranscript transcript_;
};

TEST_F(ByLine, NamesWhoAsksNext) {
  Insert("\n|", {kSpeakerFormat, kQuestionFormat});
  EXPECT_EQ(Labels(), "10:BY MR. JONES:|1:Q.|");
  Insert("|\nWhat?", {kSpeakerFormat, kQuestionFormat});
  EXPECT_EQ(Labels(), "10:BY MR. JONES:|1:Q.|");
  EXPECT_EQ(ToMarkup(*transcript_.document), "\nWhat?");
  Insert("\n|", {kSpeakerFormat, kQuestionFormat}, u"BY MR. JONES");
  EXPECT_EQ(Labels(), "10:BY MR. JONES:|1:Q.|");
}

TEST_F(ByLine, TakesTheNextTextIntoAQuestion) {
  Insert("[auto]?\nWh|at?", {kQuestionFormat, kSpeakerFormat});
  EXPECT_EQ(Labels(), "11:Q     (By Mr. Jones:) |");
  EXPECT_EQ(ToMarkup(*transcript_.document), "What?");
}

TEST_F(ByLine, IsLeftOutWhereNothingIsEmptyOrNobodyAsks) {
  Insert("So.\nWh|at?", {kSpeakerFormat, kQuestionFormat});
  EXPECT_EQ(Labels(), "3:MR. JONES|1:Q.|");
  Insert("|\nYes.", {kSpeakerFormat, kAnswerFormat});
  EXPECT_EQ(Labels(), "3:MR. JONES|2:A.|");
  transcript_.document->GetFirstParagraph().SetLabel(0);
  transcript_.document->GetLastParagraph().SetFormat(kQuestionFormat);
  InsertByLine(*transcript_.at);
  EXPECT_EQ(Labels(), "3:|1:A.|") << "nobody is named";
  user_.settings.document.answer_by = true;
  Insert("|\nYes.", {kSpeakerFormat, kAnswerFormat});
  EXPECT_EQ(Labels(), "10:BY MR. JONES:|2:A.|");
}

TEST(InsertParagraphs, CopiesTextFormatsAndStrokes) {
  constexpr struct {
    const char* target;
    const char* source;
    bool with_steno;
    int skip;
    const char* result;
  } kCases[] = {
      {"|", "<1>one\n<2>two", true, 0, "<1>one\n<2>two|"},
      {"ab|cd\nef", "<1>one\n<2>two", true, 0, "ab\n<1>one\n<2>two |cd\nef"},
      {"ab|cd\nef", "<1>one\n<2>two", false, 0, "ab\none\ntwo |cd\nef"},
      {"ab\n|cd", "one\ntwo", true, 0, "ab\none\ntwo|\ncd"},
      {"ab|", "one\ntwo", true, 0, "ab\none\ntwo|"},
      {"|ab", "one\ntwo", true, 0, "one\ntwo|\nab"},
      // A single plain paragraph is inserted at the position as if it had been typed.
      {"ab|cd", "[un]on<1>e", true, 0, "ab[type]one[txt]|cd"},
      // Whatever is pasted into redacted text is redacted, and the text behind it stays so.
      {"[redact]ab|cd", "on", true, 0, "[redact]abon|cd"},
      {"[redact]ab|cd", "o[redact]n", true, 0, "[redact]abon|cd"},
      {"ab|cd", "o[redact]n", true, 0, "ab[type]o[redact]n[type][txt]|cd"},
      // Letters that have been typed already are left out, including those outside ASCII.
      {"\xE9t|", "\xE9t\xE9\ntwo", false, 2, "\xE9t\xE9\ntwo|"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.target);
    const MarkedTranscript t = FromMarkup(c.target);
    const MarkedTranscript source = FromMarkup(c.source);
    InsertParagraphs(*t.at, *source.document, {.with_steno = c.with_steno, .skip = c.skip});
    EXPECT_EQ(ToMarkup(t), c.result);
  }
}

/// A viewer that corrects one of them would otherwise remove what was written behind.
TEST(InsertParagraphs, NoneIsLaterThanTheStrokeThatInsertsThem) {
  const MarkedTranscript oath = FromMarkup("|Do you swear?\nI do.\nThank you.");
  const MarkedTranscript t = FromMarkup("Good morning.|");
  const StrokeTime stroke = MsToTimeBytes(60'000);
  t.document->GetFirstParagraph().SetTimeStamp({.time = MsToTimeBytes(59'980)});
  InsertParagraphs(*t.at, *oath.document,
                   {.with_steno = false, .time = ParagraphTime{.time = stroke}});
  EXPECT_NE(t.document->GetFirstParagraph().Next(), nullptr);
  for (const CParagraph* at = &t.document->GetFirstParagraph(); at; at = at->Next()) {
    EXPECT_LE(TimeBytesToMs(at->GetTimeStamp().time), TimeBytesToMs(stroke));
  }
}

TEST(InsertParagraphs, HaveNoTimeBeforeThereIsAny) {
  const MarkedTranscript title = FromMarkup("Smith\nv.\nLee");
  const MarkedTranscript t = FromMarkup("|");
  InsertParagraphs(*t.at, *title.document, {.with_steno = false});
  for (const CParagraph* at = &t.document->GetFirstParagraph(); at; at = at->Next()) {
    EXPECT_EQ(at->GetTimeStamp(), ParagraphTime());
  }
}

TEST(InsertParagraphs, BringsWhatItsNumbersStandFor) {
  const MarkedTranscript t = FromMarkup("ab|");
  const MarkedTranscript source = FromMarkup("[font2]lo[font9]ud\nend");
  TranscriptHeader& header = source.document->EditHeader();
  header.fonts = {{}, {.face = "One"}, {.face = "Two"}};
  header.formats.push_back({.name = "Own", .font = 1, .base = kPghNormal});
  header.labels.push_back(u"CLERK");
  CParagraph& copied = source.document->GetFirstParagraph();
  copied.SetFormat(static_cast<int>(header.formats.size()) - 1);
  copied.SetLabel(static_cast<int>(header.labels.size()) - 1);

  InsertParagraphs(*t.at, *source.document, {});
  const CParagraph& paragraph = *t.document->GetFirstParagraph().Next();
  const PghFormatData& format = t.document->GetPghFormat(paragraph.GetFormat());
  EXPECT_EQ(format.name, "Own");
  EXPECT_EQ(t.document->GetFont(format.font).face, "One");
  EXPECT_EQ(t.document->GetPghLabel(paragraph.GetLabel()), u"CLERK");
  EXPECT_EQ(t.document->GetFont(paragraph.GetRunAttributesAt(3).font).face, "Two");
  EXPECT_EQ(paragraph.GetRunAttributesAt(paragraph.GetTextLength()).font, 0);
}

TEST(InsertDocument, RefusesItselfAndMarksWhatIsMissing) {
  ScriptedPrompts prompts;
  const MarkedTranscript t = FromMarkup("ab|");
  t.document->SetPath("/nowhere/own.qvx");
  EXPECT_FALSE(InsertDocument(*t.at, "/nowhere/own.qvx"));
  EXPECT_THAT(prompts.Asked(), testing::ElementsAre(str::kReadIntoItself));
  EXPECT_FALSE(InsertDocument(*t.at, "/nowhere/gone.qvx"));
  EXPECT_EQ(ToMarkup(*t.document), "ab[un](/nowhere/gone.qvx)");
}

}  // namespace
}  // namespace quorvex
