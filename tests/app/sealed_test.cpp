#include <array>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/edited_format.h"
#include "document/editing/text_edit.h"
#include "document/model/index_comments.h"
#include "document/model/print_command.h"
#include "document/pages/pagination.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/spelling/vocabulary_analysis.h"
#include "interchange/desk.h"
#include "interchange/proofreading/ebook_proofreading.h"
#include "interchange/proofreading/trellis_proofreading.h"
#include "interchange/transcripts/transcript_export.h"
#include "jobs/delivery/export_notice.h"
#include "jobs/delivery/lent_transcript.h"
#include "jobs/reports/index_collector.h"
#include "realtime/output_fixture.h"
#include "realtime/paragraph_refresh.h"
#include "string_ids/document.h"
#include "string_ids/interchange.h"
#include "string_ids/jobs.h"
#include "translation/road.h"
#include "windows/layout/print/printout.h"

// Tests that redacted text never leaves the program. Two transcripts that differ only in their
// redacted words, and in the strokes behind these, must give exactly the same bytes in every
// output: then no output tells anything about the words. tests/ways_out.txt lists every place of
// the program that lets something out, and names the entry of kWaysOut below that tests it.

namespace quorvex {
namespace {

using Random = std::mt19937;
using testing::ElementsAre;

int Pick(Random& random, int least, int most) {
  return std::uniform_int_distribution(least, most)(random);
}

std::u16string MakeWord(Random& random, int length) {
  std::u16string word;
  while (length-- > 0) word += static_cast<char16_t>(u'a' + Pick(random, 0, 25));
  return word;
}

/// Lengths of words that fill this many columns together, with a blank between them.
std::vector<int> PickWordLengths(Random& random, int columns) {
  std::vector<int> lengths;
  while (columns > 0) {
    int word = Pick(random, 1, std::min(columns, 12));
    if (columns - word == 1) ++word;
    lengths.push_back(word);
    columns -= word + 1;
  }
  return lengths;
}

constexpr int kLastFormat = 23;  // the last formats of a new user are headers and footers

/// A paragraph in two versions that differ only in their redacted words.
class TwoVersions {
 public:
  /// With `is_long`, the words have the same lengths in both versions, so that a paragraph of
  /// several lines breaks in the same places.
  TwoVersions(Random& random, bool is_long) : random_(random), is_long_(is_long) {
    constexpr int kCommands[] = {kCommentCommand, kIndexCommand, kAttachmentCommand,
                                 kScriptCommand};
    const bool is_command = Pick(random, 0, 7) == 0;
    ParagraphAttributes attributes;
    attributes.print_command = is_command ? 1 : 0;
    attributes.format = is_command ? kCommands[Pick(random, 0, 3)] : Pick(random, 0, kLastFormat);
    for (ParagraphContent& version : versions) version.attributes = attributes;
  }

  void Say(const std::u16string& text) {
    ParagraphUnit unit = MakeUnit();
    for (ParagraphContent& version : versions) {
      version.text += EncodeCode(kStrokesCode, 0) + text;
      version.units.push_back(unit);
    }
  }

  /// Adds redacted words that take up `length` columns in both versions. Everything else about them
  /// may differ.
  void Seal(int length) {
    const bool begins_with_blank = Pick(random_, 0, 1) != 0;
    std::vector<int> words = PickWordLengths(random_, length);
    for (ParagraphContent& version : versions) {
      if (!is_long_) words = PickWordLengths(random_, length);
      AddStrokes(version, Pick(random_, 0, 2), true);
      if (!begins_with_blank) version.text += u' ';
      version.text += EncodeCode(kTypeCode, kRedactedText);
      if (begins_with_blank) version.text += u' ';
      for (std::size_t i = 0; i < words.size(); ++i) {
        if (i > 0) AddBlank(version);
        // Text without strokes belongs to the translation before it. The first word needs strokes
        // of its own, since that translation isn't redacted.
        AddStrokes(version, Pick(random_, i == 0 ? 1 : 0, 2), false);
        if (Pick(random_, 0, 5) == 0) version.text += EncodeCode(kFontCode, Pick(random_, 0, 1));
        version.text += MakeWord(random_, words[i]);
      }
      version.text += EncodeCode(kFontCode, 0);
      AddStrokes(version, Pick(random_, 0, 1), false);
      version.text += EncodeCode(kTypeCode, kPlainText);
      AddStrokes(version, Pick(random_, 0, 2), true);
    }
  }

  ParagraphContent versions[2];

 private:
  ParagraphUnit MakeUnit(int mark = 0) {
    ParagraphUnit unit;
    unit.mark = static_cast<std::uint8_t>(mark);
    for (int key = 0; key < 4; ++key) unit.keys.Set(2 + Pick(random_, 0, 20));
    return unit;
  }

  void AddStrokes(ParagraphContent& version, int count, bool taken_back) {
    if (count > 0 && !taken_back) version.text += EncodeCode(kStrokesCode, count > 1 ? count : 0);
    while (count-- > 0) version.units.push_back(MakeUnit(taken_back ? 1 : 0));
  }

  void AddBlank(ParagraphContent& version) {
    const bool is_open = Pick(random_, 0, 1) != 0;  // an edit may have left such a translation
    if (is_open) version.text += EncodeCode(kTypeCode, kPlainText);
    version.text += u' ';
    if (is_open) version.text += EncodeCode(kTypeCode, kRedactedText);
  }

  Random& random_;
  const bool is_long_;
};

struct Office : Desk {
  std::unique_ptr<CEngDoc> Open(const std::vector<ParagraphContent>& paragraphs) {
    auto document = std::make_unique<CEngDoc>(user);
    document->SetPath(folder / "Smith.qvx");
    TranscriptHeader& header = document->EditHeader();
    FontEntry wide;
    wide.face = "Arial";
    wide.height = -13;
    header.fonts.push_back(wide);
    for (std::size_t i = 0; i < header.formats.size(); ++i) {
      header.formats[i].align = i % 4;
      header.formats[i].font = i % 3 == 0 ? static_cast<int>(header.fonts.size()) - 1 : 0;
    }
    document->SetParagraphs(paragraphs);
    return document;
  }
};

struct WayOut {
  const char* name;
  std::string (*take)(Office& office, CEngDoc& document);
};

std::string Export(Office& office, CEngDoc& document) {
  RealtimeOutputs outputs(office.user);
  OutputSettings captions;
  captions.output_type = kOutCC;
  outputs.CreateOutput(captions);
  std::string all;
  for (const char* name :
       {"a.rtf", "a.txt", "a.htm", "a.tbx", "a.xml", "a.smi", "a.scc", "a.not"}) {
    EXPECT_TRUE(
        ExportTranscript(ExportRange(document), {office.folder / name, &outputs}, office.user));
    all += office.folder.Read(name);
  }
  return all;
}

std::string Text(Office& office, CEngDoc& document) {
  AsciiFileJob job;
  job.text.style.html_index = 1;
  job.path = office.folder / "b.txt";
  EXPECT_TRUE(WriteTextFiles(document, job));
  std::string all;
  for (const char* name : {"b.txt", "b.htm", "b_B.htm", "b_I.htm"}) all += office.folder.Read(name);
  return all;
}

std::string Proofreading(Office& office, CEngDoc& document) {
  const AsciiFileJob job = MakeEbookJob(document, office.user);
  EXPECT_TRUE(WriteAsciiFile(document, office.user, job));
  std::string ebook;
  EXPECT_TRUE(ReadWholeFile(job.path, ebook));
  return ebook + WideToUtf8(ExportTrellisDocument(document));
}

std::string Clipboard(Office& office, CEngDoc& document) {
  EditSession edit(document, EditSession::NoWindow(), office.user);
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  edit.block.Set(CDocHandle(document), end);
  std::string text;
  CopyBlock(edit, [&](const ClipboardBlock& block) {
    text = WideToUtf8(block.text);
    return true;
  });
  return text;
}

std::string Index(Office&, CEngDoc& document) {
  std::u16string text;
  for (const AutoIndex& index : CollectIndex(CDocHandle(document), {})) {
    for (const AutoIndexItem& item : index.items) text += item.text + item.description;
  }
  return WideToUtf8(text);
}

std::string WordList(Office& office, CEngDoc& document) {
  const std::filesystem::path file = office.folder / "Words.qvx";
  auto saved = office.registry.transcripts.Open(file);
  saved->EditHeader() = document.header();
  saved->SetParagraphs(document.GetParagraphs());
  const std::string open = AnalyzeVocabulary({file}, {}).word_list;
  office.registry.transcripts.Close(saved);
  saved.reset();
  return open + AnalyzeVocabulary({file}, {}).word_list;
}

/// The content of the PDF, including its outline and the words that readers can search for. Dates
/// and ids are left out.
std::string Pdf(Office& office, CEngDoc& document) {
  PrintJob job{PrintSettings::OfNewUser()};
  const bool is_reduced = document.GetParagraphCount() % 2 == 0;
  job.settings.multi_print = is_reduced ? kPrintMultiPageWithIndex : kPrintFullSizedWithIndex;
  job.settings.draft_mode = document.GetParagraphCount() % 3 == 0;
  EXPECT_TRUE(WritePdfFile(document, job, {}, office.folder / "Smith.pdf"));
  return office.Shell(
      "qpdf --qdf --object-streams=disable --static-id Smith.pdf - | "
      "grep -av 'CreationDate\\|ModDate\\|<xmp:\\|/ID '");
}

/// What the viewer of counsel gets when it asks for the whole transcript again.
std::string Realtime(Office& office, CEngDoc& document) {
  const auto viewer = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs(office.user);
  outputs.host().open_modem = [&viewer](const OutputSettings&) {
    return std::make_unique<TestLink>(viewer);
  };
  outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem})
      .Output(OutputEvent::kOpen, "job");
  for (CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    at->SetTimeStamp({{10, 15, 30, 0}});  // viewers find a paragraph by its time
    RetransmitParagraph(outputs, CDocHandle(document, *at), nullptr);
  }
  return viewer->received;
}

constexpr WayOut kWaysOut[] = {
    {"export", Export},
    {"text", Text},
    {"proofreading", Proofreading},
    {"index", Index},
    {"clipboard", Clipboard},
    {"word list", WordList},
    {"realtime", Realtime},
    {"pdf", Pdf},
};

/// A print command with a rule of the automatic index.
ParagraphContent IndexRule(std::u16string text) {
  ParagraphContent command;
  command.attributes.print_command = 1;
  command.attributes.format = kIndexCommand;
  command.text = std::move(text);
  return command;
}

/// Where each line begins, in characters without codes.
std::vector<int> LinesOf(CEngDoc& document) {
  std::vector<int> starts;
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const DisplayLines::Line& line : document.pagination().GetLines(*at)) {
      starts.push_back(static_cast<int>(at->GetPlainText(0, line.start).size()));
    }
  }
  return starts;
}

using Paragraphs = std::vector<ParagraphContent>;

/// A transcript in two versions that differ only in their redacted words.
std::array<Paragraphs, 2> MakeTestimony(Random& random) {
  const Paragraphs rules{IndexRule(u"EXBT|\\1|||{P}|(exhibit.*)")};
  std::array<Paragraphs, 2> testimony{rules, rules};
  for (int count = Pick(random, 1, 4); count > 0; --count) {
    const bool is_long = Pick(random, 0, 1) != 0;
    TwoVersions paragraph(random, is_long);
    for (int pieces = Pick(random, 1, is_long ? 8 : 3); pieces > 0; --pieces) {
      if (Pick(random, 0, 1) != 0) paragraph.Say(u" exhibit");
      paragraph.Seal(Pick(random, 2, is_long ? 90 : 14));
      if (Pick(random, 0, 1) != 0) paragraph.Say(u" " + MakeWord(random, Pick(random, 1, 9)));
    }
    for (std::size_t i : {0, 1}) testimony[i].push_back(paragraph.versions[i]);
  }
  for (Paragraphs& version : testimony) version.emplace_back();
  return testimony;
}

void ExpectAlike(std::string_view one, std::string_view other) {
  constexpr std::ptrdiff_t kAround = 200;
  const auto differing = std::ranges::mismatch(one, other).in1 - one.begin();
  const std::size_t from = std::max<std::ptrdiff_t>(differing - kAround, 0);
  EXPECT_TRUE(one == other) << one.substr(from, 2 * kAround) << "\n--- differs from ---\n"
                            << other.substr(from, 2 * kAround);
}

TEST(Sealed, NothingThatComesOutTellsOfRedactedWords) {
  const char* const wanted = std::getenv("QUORVEX_SEALED_RUNS");
  const int runs = wanted ? std::atoi(wanted) : 15;
  Random random(1);
  Office office;
  int compared = 0;
  for (int run = 0; run < runs && !testing::Test::HasFailure(); ++run) {
    const auto testimony = MakeTestimony(random);
    const auto one = office.Open(testimony[0]);
    const auto other = office.Open(testimony[1]);
    const auto mark = static_cast<std::int8_t>("\0*X"[Pick(random, 0, 2)]);
    for (CEngDoc* document : {one.get(), other.get()}) {
      document->EditHeader().layout.redact = 1;
      document->EditHeader().layout.redact_char = mark;
    }
    // If the versions break their lines differently, their pages may differ too, and there is
    // nothing to compare.
    if (LinesOf(*one) != LinesOf(*other)) continue;
    ++compared;
    for (const WayOut& way : kWaysOut) {
      if (way.take == Pdf && compared % 4 != 0) continue;  // making a PDF takes long
      SCOPED_TRACE(way.name);
      SCOPED_TRACE(run);
      ExpectAlike(way.take(office, *one), way.take(office, *other));
    }
  }
  EXPECT_GT(compared, runs / 4);
}

/// While nothing is hidden, as in the sealed original, the word must be in every output. Otherwise
/// the test above would also pass for an output that never contains any text.
TEST(Sealed, EverythingComesOutWhileNothingIsHidden) {
  Office office;
  ParagraphContent paragraph;
  paragraph.text = u"The exhibit names " + EncodeCode(kTypeCode, kRedactedText) + u"Quetzal" +
                   EncodeCode(kTypeCode, kPlainText) + u" twice.";
  const auto document =
      office.Open({IndexRule(u"EXBT|\\1|||{P}|(exhibit.*)"), paragraph, ParagraphContent()});
  for (const bool hides : {false, true}) {
    document->EditHeader().layout.redact = hides ? 1 : 0;
    for (const WayOut& way : kWaysOut) {
      SCOPED_TRACE(way.name);
      std::string out = way.take(office, *document);
      if (way.take == Pdf) out = office.Shell("pdftotext Smith.pdf -");
      EXPECT_EQ(ToLowerCase(out).find("quetzal") == std::string::npos, hides) << out;
    }
  }
}

TEST(Sealed, NothingThatComesOutNamesTheFilesAndItemsOfSealedText) {
  Office office;
  const auto command = [](int id, std::u16string text) {
    ParagraphContent paragraph = IndexRule(std::move(text));
    paragraph.attributes.format = id;
    return paragraph;
  };
  ParagraphContent sealed;
  sealed.text = EncodeCode(kTypeCode, kRedactedText) + u"The bird.";
  const auto document = office.Open(
      {command(kIndexCommand, u"EXBT|Quetzal"), command(kAttachmentCommand, u"Quetzal.pdf"),
       command(kGraphicCommand, u"Quetzal.png,0,0,99,0"), sealed, ParagraphContent()});
  document->EditHeader().layout.redact = 1;
  for (const WayOut& way : kWaysOut) {
    SCOPED_TRACE(way.name);
    std::string out = way.take(office, *document);
    if (way.take == Pdf) out += office.Shell("pdftotext Smith.pdf -");
    EXPECT_EQ(ToLowerCase(out).find("quetzal"), std::string::npos) << out;
  }
  EXPECT_THAT(office.prompts.Asked(), ElementsAre()) << "of a picture that isn't there";
}

TEST(Sealed, ExportedNotesHaveNoStrokeOfWhatWasWrittenUnderSeal) {
  Road road("KAT = cat\nTKOG = dog\nPWEUG = big\n* = {DELETE}\nRO = {/?RDO}\nRF = {/?RDF}\n");
  road.Write("KAT RO PWEUG * TKOG PWEUG * PWEUG TKOG RF KAT");
  road.End();
  EXPECT_EQ(road.MarkedParagraphs(), std::vector<std::string>{"Cat <redacted:dog big dog> cat"});
  const std::filesystem::path file = road.folder / "out.not";
  ASSERT_TRUE(ExportTranscript(ExportRange(road.document()), {file}, road.user));
  EXPECT_EQ(road.StrokesInNotes(file), "KAT KAT");
}

TEST(Sealed, RtfHasNoStrokeOfWhoeverWasHeardUnderSeal) {
  Road road("KAT = cat\nTKOG = dog\nHRAOUS = {S:LUCY}\nRO = {/?RDO}\nRF = {/?RDF}\n");
  road.Write("KAT HRAOUS RO TKOG RF HRAOUS KAT");
  road.End();
  const std::filesystem::path file = road.folder / "out.rtf";
  ASSERT_TRUE(ExportTranscript(ExportRange(road.document()), {file}, road.user));
  const std::string rtf = road.folder.Read("out.rtf");
  EXPECT_EQ(rtf.find("HRAOUS"), rtf.rfind("HRAOUS")) << rtf;
  EXPECT_NE(rtf.find("HRAOUS"), rtf.npos) << "of what she said openly";
}

TEST(Sealed, ExportsHaveNoStrokeOfASealedWordThatWasDeleted) {
  Road road("KAT = cat\nTKOG = dog\nPWEUG = big\n");
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write("@10:00:00 KAT TKOG PWEUG");
  road.End();
  CDocHandle at(road.document());
  at.SkipToTextChar();
  at.MoveChars(4);
  CDocHandle end(at);
  end.MoveChars(3);
  RedactText(at, end);
  DeleteChars(at, 4);
  road.TranslateNotes("KAT");  // more of the job's notes
  ASSERT_EQ(road.Text(), "Cat big cat");
  const std::filesystem::path notes = road.folder / "out.not";
  ASSERT_TRUE(ExportTranscript(ExportRange(road.document()), {notes}, road.user));
  EXPECT_EQ(road.StrokesInNotes(notes), "KAT PWEUG KAT");
  const std::filesystem::path rtf = road.folder / "out.rtf";
  ASSERT_TRUE(ExportTranscript(ExportRange(road.document()), {rtf}, road.user));
  EXPECT_THAT(road.folder.Read("out.rtf"),
              AllOf(testing::HasSubstr("PWEUG"), testing::Not(testing::HasSubstr("TKOG"))));
}

TEST(Sealed, ExportsHaveNoStrokeOfADeletedPassageUnlessTheUserWantsThat) {
  Road road("KAT = cat\nTKOG = dog\nPWEUG = big\n");
  road.Write("KAT TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG PWEUG KAT");
  road.End();
  CDocHandle at(road.document());
  at.SkipToTextChar();
  at.MoveChars(4);
  DeleteChars(at, 40);
  ASSERT_EQ(road.Text(), "Cat big cat");
  for (const char* const name : {"out.not", "out.rtf"}) {
    for (const int answer : {Answer::kYes, Answer::kNo, Answer::kCancel}) {
      road.prompts.Answer(str::kDeletedStrokesGoOut, answer);
      const std::filesystem::path file = road.folder / name;
      EXPECT_EQ(ExportTranscript(ExportRange(road.document()), {file}, road.user),
                answer != Answer::kCancel);
      const std::string out =
          file.extension() == ".not" ? road.StrokesInNotes(file) : road.folder.Read(name);
      EXPECT_THAT(out, AllOf(testing::HasSubstr("KAT"), testing::HasSubstr("PWEUG")));
      EXPECT_EQ(out.find("TKOG") != out.npos, answer != Answer::kYes) << name;
    }
  }
}

TEST(Sealed, TheUserHearsThatWordsWereLeftOut) {
  Office office;
  ParagraphContent open, sealed;
  open.text = u"open";
  sealed.text = EncodeCode(kTypeCode, kRedactedText) + u"sealed";
  const auto document = office.Open({open, sealed});
  const auto told_of = [&](const CDocHandle& start, const CDocHandle& end) {
    office.prompts.Forget();
    ExportNotice notice;
    notice.Add(start, end);
    notice.Tell();
    return !office.prompts.Asked().empty();
  };
  const ExportRange all(*document);
  const CDocHandle second(*document, document->GetLastParagraph(), 0);
  EXPECT_TRUE(told_of(all.start, all.end));
  EXPECT_FALSE(told_of(all.start, second));
  EXPECT_TRUE(told_of(second, all.end));
  EXPECT_THAT(office.prompts.Asked(), ElementsAre(str::kRedactedLeftOut));

  // The next copy may be for somebody else.
  EditedFormat format(office.user, document.get());
  PageLayout layout = format.layout();
  layout.redact = 0;
  format.SetLayout(layout);
  EXPECT_TRUE(told_of(all.start, all.end));
  EXPECT_THAT(office.prompts.Asked(), ElementsAre(str::kRedactedIsShown));
  EXPECT_FALSE(told_of(all.start, second));
  const PageLayout usual = std::exchange(office.user.settings.document.page_layout, layout);
  EXPECT_FALSE(told_of(all.start, all.end));
  office.user.settings.document.page_layout = usual;

  ParagraphContent index;
  index.attributes.print_command = 1;
  index.attributes.format = kCommentCommand;
  index.text = kIndexStart;
  const auto indexed = office.Open({index, sealed});
  const ExportRange whole(*indexed);
  EXPECT_TRUE(told_of(whole.start, whole.end));
  EXPECT_THAT(office.prompts.Asked(), ElementsAre(str::kRedactedLeftOutButIndex));
}

}  // namespace
}  // namespace quorvex
