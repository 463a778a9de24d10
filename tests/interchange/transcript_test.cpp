#include <random>

#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/markup.h"
#include "document/model/print_command.h"
#include "interchange/desk.h"
#include "interchange/rtf_layouts.h"
#include "interchange/text/text_files.h"
#include "interchange/transcripts/exported_notes.h"
#include "interchange/transcripts/job_report.h"
#include "interchange/transcripts/transcript_export.h"
#include "interchange/transcripts/transcript_import.h"
#include "layout/exports/html_files.h"
#include "layout/exports/text_export.h"
#include "layout/scripted_transcript.h"
#include "string_ids/interchange.h"
#include "string_ids/realtime.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

/// Each paragraph as "FORMAT LABEL|text", one in each line.
std::string Outline(CEngDoc& document) {
  std::u16string lines;
  CDocHandle at(document);
  do {
    lines += Utf8ToWide(std::to_string(at.GetParagraphFormat())) + u" " + at.GetLabelText() + u"|" +
             at.GetParagraphText() + u"\n";
  } while (at.StepParagraph(true));
  return WideToUtf8(lines);
}

/// A transcript in which stroke number n is "KAT" and was written n times 1.5 seconds after ten
/// o'clock.
std::unique_ptr<CEngDoc> Timed(std::string_view markup) {
  auto document = std::move(FromMarkup(markup).document);
  document->EditHeader().layout.timecode_offset = 0;
  for (CParagraph* paragraph = &document->GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    for (int i = 0; i < paragraph->GetUnitCount(); ++i) {
      ParagraphUnit unit = paragraph->GetUnit(i);
      unit.keys = KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0);
      unit.milliseconds *= 1500;
      unit.time = MsToTimeBytes(36'000'000 + unit.milliseconds);
      paragraph->SetUnit(i, unit);
      if (i == 0) paragraph->SetTimeStamp({unit.time, unit.milliseconds});
    }
  }
  return document;
}

struct TranscriptFiles : testing::Test, Desk {
  std::string Export(const ExportRange& range, const char* name) {
    ExportTranscript(range, {folder / name, &outputs}, user);
    return folder.Read(name);
  }
  std::string Export(CEngDoc& document, const char* name) {
    return Export(ExportRange(document), name);
  }
  std::unique_ptr<CEngDoc> Import(const char* name, std::string_view content,
                                  TextImportOptions options = {}) {
    auto document = std::make_unique<CEngDoc>(user);
    const auto imported =
        ReadTranscriptFile(folder.Write(name, content), *document, [&](auto& asked) {
          asked = options;
          return true;
        });
    CDocHandle at(*document);
    if (imported) imported->InsertAt(at, {});
    stopped_short = imported && imported->stopped_short;
    return document;
  }
  void AddCaptionOutput() {
    OutputSettings captions;
    captions.output_type = kOutCC;
    outputs.CreateOutput(captions);
  }

  RealtimeOutputs outputs{user};
  bool stopped_short = false;
};

TEST_F(TranscriptFiles, RtfBringsBackParagraphsAndAnOfficeSuiteShowsThem) {
  const auto document = MakeTranscript(
      "label 1 Q.\nlabel 2 A.\nH Smith v. Jones\nH page {P\nF Confidential\nQ Did you {see} "
      "a\\b, x^2?\nA Yes.\n"
      "Q+ Then?\n1000\nS MR. KIRBY|Objection: form.\n1001 7\nP (Recess.)\nC the end\nR "
      "flush\n1000\nF last");
  document->GetFirstParagraph().Next()->Next()->Next()->Next()->SetText(u"José said Ω-😀.");
  const std::string before = Outline(*document);
  const std::string rtf = Export(*document, "job.rtf");
  EXPECT_EQ(Outline(*document), before);
  EXPECT_EQ(Outline(*Import("in.rtf", rtf)), before);
  EXPECT_FALSE(stopped_short);
  EXPECT_THAT(rtf, HasSubstr("page \\chpgn"));

  Shell(
      "soffice -env:UserInstallation=file://$PWD/office --headless --convert-to "
      "'txt:Text (encoded):UTF8' job.rtf");
  for (const char* text :
       {"Did you {see} a\\b", "José said Ω", "MR. KIRBY:", "Objection", "the end"}) {
    EXPECT_THAT(folder.Read("job.txt"), HasSubstr(text));
  }
}

/// What goes out in RTF and as text comes back the same, in the languages of those who write it.
TEST_F(TranscriptFiles, LettersMarksAndLabelsOfEachLanguageComeBack) {
  constexpr int kGerman = 7;
  constexpr int kSpanish = 10;
  const struct {
    int language;
    const char* question;
    const char* answer;
    const char* pad;
    std::vector<std::u16string> speakers;
    std::vector<std::u16string> words;
  } cases[] = {
      {kFrench,
       "Q.",
       "R.",
       "{ :  }",
       {u"LE TÉMOIN", u"ME D’ARCY", u"MME LEFÈVRE-NOËL", u"M. L'HÉRITIER"},
       {u"la sœur", u"Où étiez-vous\x10?", u"Non\x10!", u"il a dit\x10:", u"«\x10oui\x10»",
        u"l’an 2019", u"peut-être\x10;", u"à 10 h 15,", u"«\x10Jamais.\x10»", u"À la maison.",
        u"Ça va"}},
      {kGerman,
       "F.",
       "A.",
       "{:  }",
       {u"DER VORSITZENDE", u"FRAU MÜLLER-LÜDENSCHEIDT", u"HERR WEIß"},
       {u"die Straße", u"„Ja“", u"„Nein.“", u"‚so‘", u"Übrigens:", u"»Wann?«", u"um 10.15 Uhr,",
        u"Öl!", u"Wer?", u"a) – b)"}},
      {kSpanish,
       "P.",
       "R.",
       "{:  }",
       {u"LA SEÑORA NÚÑEZ", u"EL JUEZ", u"SR. O'HIGGINS PEÑA"},
       {u"¿Qué vio?", u"¡No!", u"«Sí»", u"el niño,", u"“Después”", u"a las 10:15", u"más o menos.",
        u"señor;", u"Él dijo:  “Aquí.”"}},
  };
  std::mt19937 random;
  const auto pick = [&](const auto& list) { return list[random() % std::size(list)]; };
  DocumentSettings& settings = user.settings.document;
  for (const auto& c : cases) {
    SetLanguageRules({.language = c.language});
    settings.pgh_labels[settings.pgh_formats[kQuestionFormat].label] = Utf8ToWide(c.question);
    settings.pgh_labels[settings.pgh_formats[kAnswerFormat].label] = Utf8ToWide(c.answer);
    settings.page_layout.speaker_pad = c.pad;
    for (const unsigned seed : RandomSeeds(20)) {
      random.seed(seed);
      ImportedTranscript written(CEngDoc(user).header());
      for (unsigned count = 1 + random() % 6; count > 0; --count) {
        const int formats[] = {kQuestionFormat, kAnswerFormat, kSpeakerFormat};
        written.BeginParagraph(pick(formats));
        if (written.attributes().format == kSpeakerFormat) written.SetLabel(pick(c.speakers));
        for (unsigned words = 1 + random() % 6; words > 0; --words) {
          const std::u16string word = pick(c.words);
          written.AddText(word);
          const char16_t last = word[word.find_last_not_of(u"\x10“”»«")];
          if (words > 1) written.AddText(IsOneOf(last, u".?:") ? u"  " : u" ");
        }
      }
      CEngDoc document(user);
      CDocHandle at(document);
      written.InsertAt(at, {});
      const std::string before = Outline(document);
      const std::pair<const char*, std::string> files[] = {
          {"a.rtf", Export(document, "a.rtf")},
          {"a.txt", Export(document, "a.txt")},
          {"pages.txt", WideToUtf8(ExportText(document, {}).text)}};
      for (const auto& [name, content] : files) {
        ASSERT_EQ(Outline(*Import(name, content)), before) << seed << content;
      }
    }
  }
  SetLanguageRules({});
}

TEST_F(TranscriptFiles, RtfTellsBlankLinesOfDoubleSpacingFromEmptyParagraphs) {
  const auto document =
      MakeTranscript("parliament = 1\nlabel 1 Q.\nlabel 2 A.\nQ One\nA Two\nT \nT Three");
  EXPECT_EQ(Outline(*Import("in.rtf", Export(*document, "job.rtf"))), Outline(*document));
}

TEST_F(TranscriptFiles, RtfHoldsOnlyWhatWasSaid) {
  const auto document = MakeTranscript(
      "Q One\n1015|S|THE WITNESS\n1016|seal.bmp,1,1,9,0\n1010|Ask her\nA Two\n1015|B");
  EXPECT_EQ(Outline(*Import("in.rtf", Export(*document, "job.rtf"))), "1 Q.|One\n2 A.|Two\n");
}

TEST_F(TranscriptFiles, RtfBringsBackStrokesTimesAndKinds) {
  const auto document = Timed(
      "(1)<1>Good<2> morning<1> [un]STPH-FP[txt]<1> [con]\\to\\two[txt]<1> [user]too\n(1)<1>end");
  const auto back = Import("in.rtf", Export(*document, "job.rtf"));
  EXPECT_EQ(Outline(*back), Outline(*document));
  CDocHandle there(*document);
  CDocHandle here(*back);
  do {
    there.SkipToTextChar();
    here.SkipToTextChar();
    if (there.IsAtParagraphEnd() || there.GetChar() == u' ') continue;
    SCOPED_TRACE(there.index());
    EXPECT_EQ(here.GetTextType(), there.GetTextType());
    EXPECT_EQ(here.GetStrokeRange(), there.GetStrokeRange());
    EXPECT_EQ(here.GetStrokeUnit(0).keys, there.GetStrokeUnit(0).keys);
    EXPECT_NEAR(here.GetTime().elapsed, there.GetTime().elapsed, 34);
    EXPECT_NEAR(TimeBytesToMs(here.GetTime().time), TimeBytesToMs(there.GetTime().time), 34);
  } while (there.MoveChars(1) && here.MoveChars(1));
}

TEST_F(TranscriptFiles, RtfOfOtherSystemsKeepsSpeakersAndTestimonyApart) {
  const std::pair<const char*, const char*> cases[] = {
      {"{\\header top\\par}said{\\footer foot}more", "22 |top\n0 |said\n23 |foot\n0 |more\n"},
      {"{\\header Page {\\field{\\*\\fldinst { PAGE }}{\\fldrslt 7}} of 9\\par}said",
       "22 |Page {P of 9\n0 |said\n"},
      {"\\s3 THE COURT:  Yes: no.\\line so", "3 THE COURT:  |Yes: no.\n0 |so\n"},
      {"\\s3{\\*\\cxs S}{\\cxa MR. X:  }Well", "3 MR. X:  |Well\n"},
      {"\\s3 and{\\*\\cxs S} then", "6 |and then\n"},
      {"{\\stylesheet{\\s1 Question;}}\\s1{\\header top} Did you?", "22 |top\n1 Q.|Did you?\n"},
      {"{\\stylesheet{\\s9 By line (QS);}}\\s9 {\\cxa BY MR. X: }Go on.", "11 BY MR. X: |Go on.\n"},
      {"{\\stylesheet{\\s24 Index1;}}\\s24 Exhibit 4", "0 |Exhibit 4\n"},
      {"{\\loch\r\none}{\\loch\r\n two}{\\loch\r\n24}\\pa\r\nr\\s\r\n3 MR. X: \\cxd\r\ns so",
       "0 |one two24\n3 MR. X:  |so\n"},
      {"{\\mmathPr\\mintLim0}{\\deleted gone}\\uc0 2\\u937 s a\\cell b\\cell\\row c",
       "0 |2Ωs a\n0 |b\n0 |c\n"},
      {"one\\sect two\\column three{\\footnote Four.} five",
       "0 |one\n0 |two\n0 |three Four. five\n"},
      {"One{\\xe\\v Exhibit 1} two{\\tc Contents}\\v hidden\\v0  three", "0 |One two three\n"},
      {"{\\stylesheet{\\s1 Q;}{\\s2 A;}}\\s1 {\\cxa Q.}Did you go?\\par\\s2{\\cxa A.\\tab }Yes.",
       "1 Q.|Did you go?\n2 A.|Yes.\n"},
      {"{\\stylesheet{\\s2 Answer;}}\\s2{\\cxa R.   }Oui.\\par\\s2 R. Oui.",
       "2 A.|Oui.\n2 A.|R. Oui.\n"},
      {"{\\stylesheet{\\s1 Question;}{\\s2 Answer;}}\\s1 Q.\\tab Did you?\\par\\s2 A car.\\par\\s2 "
       "A:  Yes.\\par\\s1 Quick?\\par\\s2 A",
       "1 Q.|Did you?\n2 A.|A car.\n2 A.|Yes.\n1 Q.|Quick?\n2 A.|A\n"},
      {"Mr.\\~X\\'a0and\\u160?Y",
       "0 |Mr.\x10X\x10"
       "and\x10Y\n"},
      // As word processors write it
      {"{\\stylesheet{\\s1 Question;}{\\s2 Answer;}}\\s1\\tab Q.\\tab Did you?\\par\\s2 "
       "A.\\u8198\\'20 \\u8198\\'20 Yes.\\par\\s2\\tab No.",
       "1 Q.|Did you?\n2 A.|Yes.\n2 A.|\x11No.\n"},
      {"One.\\u8198\\'20 \\u8198\\'20 Two", "0 |One.  Two\n"},
      // As systems write it that indent labels
      {"{\\stylesheet{\\s1 Question;}}\\s1\\tab{\\cxa Q.\\tab}Did you?\\par\\s1\\tab{\\*\\cxs "
       "STKPWHR}"
       "{\\cxa Q.\\tab}When?\\par\\s3\\tab\\tab{\\cxa THE COURT:  }Yes.\\par\\s3\\tab MR. X:  No.",
       "1 Q.|Did you?\n1 Q.|When?\n3 THE COURT:  |Yes.\n3 MR. X:  |No.\n"},
      {"{\\stylesheet{\\s1 Question;}}\\s1 {\\cxa Q.\\tab (BY MR. SMITH)  }When?\\par\\s1{\\cxa "
       "(Witness nods.) }So?",
       "1 Q.|(BY MR. SMITH)  When?\n1 Q.|(Witness nods.) So?\n"},
      // Styles with names of another language
      {"{\\*\\cxsystem Quorvex}{\\stylesheet{\\s2 R\\'e9ponse;}}\\s2{\\cxa R.   }Oui.",
       "2 A.|Oui.\n"},
      {"{\\stylesheet{\\s11 R\\'e9ponse;}{\\s12 T\\'e9moin;}}\\s11{\\cxa A.\\tab}Oui.\\par\\s12"
       "{\\cxa LE T\\'c9MOIN\\~: }Non.\\par\\s12{\\cxa BY MR. X:}\\par\\s12{\\cxa Art. 1 }Si",
       "2 A.|Oui.\n3 LE TÉMOIN:  |Non.\n10 BY MR. X:|\n0 |Art. 1 Si\n"},
  };
  for (const auto& [body, outline] : cases) {
    const std::string head =
        "{\\rtf1{\\info{\\title a}{\\operator b}}{\\stylesheet{\\s3 Colloquy;}}";
    EXPECT_EQ(Outline(*Import("a.rtf", head + body + "}")), outline);
  }
  user.settings.document.page_layout.speaker_pad = "{.  }";
  const char* rtf =
      "{\\rtf1{\\stylesheet{\\s3 Colloquy;}}\\s3{\\cxa MR. X.  }Well.\\par\\s3 MS. Y: No.}";
  EXPECT_EQ(Outline(*Import("a.rtf", rtf)), "3 MR. X.  |Well.\n3 MS. Y.  |No.\n");
  user.settings.document.pgh_labels[user.settings.document.pgh_formats[kAnswerFormat].label] =
      u"R.";
  rtf = "{\\rtf1{\\stylesheet{\\s2 Answer;}}\\s2 R.\\tab Oui.\\par\\s5{\\cxa R.  (PAR X) }Non.}";
  EXPECT_EQ(Outline(*Import("a.rtf", rtf)), "2 R.|Oui.\n2 R.|(PAR X) Non.\n");
}

TEST_F(TranscriptFiles, RtfOfAnyLayoutSaysWhatAnOfficeSuiteReads) {
  constexpr int kFiles = 24;
  constexpr std::u16string_view kWords[] = {
      u"Did you",    u" see it",    u" at the café,", u" didn’t you?", u" “Yes,”",
      u" 1999–2001", u" a {brace}", u" Señor",        u" C:\\temp",    u" (Witness nods.)"};
  const std::pair<int, const char*> labels[] = {{0, ""},
                                                {1, "Q.\\tab "},
                                                {1, "Q.\\~\\~"},
                                                {1, "Q.\\tab (BY MR. SMITH) "},
                                                {2, "A.  "},
                                                {2, "A.\\~(Witness nods.) "},
                                                {3, "MR. ADLER:\\~\\~"},
                                                {3, "THE COURT:  "},
                                                {5, ""}};
  for (int file = 0; file < kFiles; ++file) {
    RtfLayout in(static_cast<unsigned>(file));
    std::mt19937 random(static_cast<unsigned>(file));
    std::vector<std::string> paragraphs;
    for (int i = 0; i < 12; ++i) {
      std::u16string words;
      for (int n = 0; n < 5; ++n) words += kWords[random() % std::size(kWords)];
      const auto& [style, label] = labels[random() % std::size(labels)];
      paragraphs.push_back(in.Paragraph(style, label, words));
    }
    folder.Write("layout" + std::to_string(file) + ".rtf", in.File(paragraphs, "cxtranscript"));
  }
  Shell(
      "soffice -env:UserInstallation=file://$PWD/office --headless --convert-to "
      "'txt:Text (encoded):UTF8' layout*.rtf");
  const auto letters = [](std::u16string text) {
    std::erase_if(text, [](char16_t c) {
      return c <= u' ' || c == u'\u00A0' || c == u'\u2006' || c == u'\uFEFF';
    });
    return WideToUtf8(text);
  };
  for (int file = 0; file < kFiles; ++file) {
    const std::string name = "layout" + std::to_string(file);
    const std::string rtf = folder.Read(name + ".rtf");
    const auto document = Import((name + ".rtf").c_str(), rtf);
    std::u16string text;
    CDocHandle at(*document);
    do {
      text += at.GetLabelText() + at.GetParagraphText();
    } while (at.StepParagraph(true));
    ASSERT_EQ(letters(text), letters(Utf8ToWide(folder.Read(name + ".txt")))) << rtf;
    ASSERT_FALSE(stopped_short) << rtf;
  }
}

TEST_F(TranscriptFiles, ExportsHoldTheBlockAloneAndNothingRedacted) {
  AddCaptionOutput();
  const auto document = Timed(
      "<1>before\n<1>out [redact]<3>secret[txt]<1> open [field]{CITY}[txt]\n<1>behind");
  document->EditHeader().layout.redact = 1;
  document->EditHeader().layout.redact_char = '*';
  CParagraph& middle = *document->GetFirstParagraph().Next();
  const ExportRange block({*document, middle, 0}, {*document, *middle.Next(), 0});
  for (const char* name : {"a.rtf", "a.txt", "a.htm", "a.tbx", "a.xml", "a.smi", "a.scc"}) {
    std::string text = Export(block, name);
    const char* marks = "******";
    if (name == std::string("a.scc")) {
      text = Shell(
          "ffmpeg -v error -i a.scc -c copy -map 0 -f data - | tr -d '\\374' | tr '\\200-\\377' "
          "'\\0-\\177'");
      marks = "\x12(";  // a caption's asterisk
    }
    EXPECT_THAT(text, AllOf(HasSubstr("open"), HasSubstr(marks))) << name;
    for (const char* hidden : {"secret", "before", "behind", "KAT/KAT", "CITY"}) {
      EXPECT_THAT(text, Not(HasSubstr(hidden))) << name;
    }
  }
  const auto count_strokes = [&](const ExportRange& range) {
    return Export(range, "a.not").size() / 16 - 1;
  };
  EXPECT_EQ(count_strokes(block), 2);
  EXPECT_EQ(count_strokes(ExportRange(*document)), 4);
  document->EditHeader().layout.redact = 0;
  EXPECT_EQ(count_strokes(block), 5);
  EXPECT_EQ(count_strokes(ExportRange(*document)), 7);
}

TEST(ExportedNotes, GiveTheTranscriptAgain) {
  Road road(R"(
      RED = red
      KAT = cat
      HROG = log
      KAT/HROG = catalog
      * = {DELETE}
      SA*EUF = {M:Save}
  )");
  TranslationSettings& settings = road.user.settings.translation;
  settings.keymode_stroke = EncodeStenoText(kStandardLayout, "KAOE");
  settings.spellmode_stroke = EncodeStenoText(kStandardLayout, "SPEL");
  for (const char* const strokes :
       {"RED KAOE KAT RED * KAOE HROG", "RED KAT SA*EUF HROG", "RED KAT SA*EUF * HROG",
        "RED SPEL HROG SPEL KAT", "RED SPEL * KAT HROG"}) {
    SCOPED_TRACE(strokes);
    road.StartAgain();
    road.Write(strokes);
    road.End();
    const std::string text = road.Text();
    const std::optional<std::string> notes = MakeNotes(ExportRange(road.document()));
    ASSERT_TRUE(notes);
    road.StartAgain();
    road.folder.Write("job.not", *notes);
    road.TranslateNotes("");
    EXPECT_EQ(road.Text(), text);
  }
}

TEST_F(TranscriptFiles, CaptionsHaveTheirTimes) {
  const auto document = Timed("<1>R&D\n<1>last<1> words");
  document->GetFirstParagraph().InsertText(u"é¶", document->GetFirstParagraph().GetTextLength());
  EXPECT_THAT(
      Export(*document, "a.xml"),
      HasSubstr("<p begin=\"00:00:01.500\" end=\"00:00:03.000\">R&amp;D&#233;&#x266A;</p>\r\n"
                "<p begin=\"00:00:03.000\" end=\"00:00:07.500\">last words</p>"));
  EXPECT_EQ(Shell("xmllint --noout a.xml 2>&1"), "");
  Export(*document, "a.smi");
  const std::string probe = "ffprobe -v error -show_entries packet=pts_time -of csv=p=0 ";
  EXPECT_EQ(Shell(probe + "a.smi"), "1.500000\n3.000000\n7.500000\n") << "the last one ends";

  folder.Write("a.scc", "earlier");
  EXPECT_EQ(Export(*document, "a.scc"), "earlier");
  EXPECT_THAT(prompts.Asked(), Contains(str::kNoCaptionOutput));
  AddCaptionOutput();
  document->EditHeader().layout.time_style = 1;
  EXPECT_THAT(Export(*document, "a.scc"), HasSubstr("\r\n\r\n00:00:01:15 "));
  EXPECT_THAT(Shell(probe + "a.scc"), HasSubstr("3.000000"));
  EXPECT_THAT(folder.Read("a.scc"), testing::ContainsRegex("00:00:06:07[^:]* 942c"));
}

TEST_F(TranscriptFiles, CaptionFilesTellOfLettersThatTheyLack) {
  const auto document = Timed("<1>price");
  document->GetFirstParagraph().InsertText(u" ≥5", document->GetFirstParagraph().GetTextLength());
  AddCaptionOutput();
  std::u16string lost;
  ExportTranscript(ExportRange(*document), {folder / "a.scc", &outputs, {}, &lost}, user);
  EXPECT_EQ(lost, u"≥");
}

TEST_F(TranscriptFiles, CaptionsCountOnOverBreaksAndMidnight) {
  const auto document = Timed("<1>morning\n<1>afternoon\n<1>evening");
  int sitting = 0;
  for (CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next(), ++sitting) {
    const ParagraphTime begun{MsToTimeBytes((kDayMs - 30'000 + sitting * 60'000) % kDayMs),
                              900 - 100 * sitting};
    ParagraphUnit unit = at->GetUnit(0);
    unit.time = begun.time;
    unit.milliseconds = begun.elapsed;
    at->SetUnit(0, unit);
    at->SetTimeStamp(begun);
  }
  EXPECT_THAT(Export(*document, "a.xml"),
              testing::AllOf(HasSubstr("\"00:00:00.900\""), HasSubstr("\"00:01:00.900\""),
                             HasSubstr("\"00:02:00.900\"")));
  AddCaptionOutput();
  EXPECT_THAT(Export(*document, "a.scc"), testing::ContainsRegex("23:59:30:00[^:]*24:00:30:00"));
  document->EditHeader().layout.time_style = 1;
  EXPECT_THAT(Export(*document, "a.scc"), testing::ContainsRegex("00:00:00:27[^:]*00:01:00:27"));
}

TEST_F(TranscriptFiles, CaptionsShowWordsOfAnotherJobWithThoseBeforeThem) {
  const auto document = Timed("<1>one\n<1>pasted\n<1>two");
  CParagraph& pasted = *document->GetFirstParagraph().Next();
  ParagraphUnit unit = pasted.GetUnit(0);
  unit.time = {17, 0, 0, 0};
  unit.milliseconds = kNoSound;
  pasted.SetUnit(0, unit);
  pasted.SetTimeStamp({unit.time, kNoSound});
  EXPECT_THAT(Export(*document, "a.xml"),
              HasSubstr("<p begin=\"00:00:02.500\" end=\"00:00:04.500\">pasted</p>\r\n"
                        "<p begin=\"00:00:04.500\""));
}

/// A film's timecode may have been given to one field or the other.
TEST_F(TranscriptFiles, CaptionsHaveTheTimesThatTypedTextWasGiven) {
  for (const bool is_time_of_day : {false, true}) {
    const auto document = FromMarkup("one\ntwo\nthree").document;
    document->EditHeader().layout.timecode_offset = 0;
    int seconds = 10;
    for (CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next(), seconds += 5) {
      const StrokeTime said = MsToTimeBytes(36'000'000 + seconds * 1000);
      at->SetTimeStamp(is_time_of_day ? ParagraphTime{said, 0} : ParagraphTime{{}, seconds * 1000});
    }
    const std::string file = Export(*document, "a.xml");
    const char* const second = is_time_of_day ? "\"00:00:05.000\"" : "\"00:00:15.000\"";
    const char* const third = is_time_of_day ? "\"00:00:10.000\"" : "\"00:00:20.000\"";
    EXPECT_THAT(file, testing::AllOf(HasSubstr(second), HasSubstr(third)));
  }
}

TEST_F(TranscriptFiles, CaptionsStandInTheOrderOfTheSound) {
  const auto document = Timed("<1>late\n<1>early\n<1>next");
  std::int32_t elapsed = 9'000;
  for (CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next()) {
    ParagraphUnit unit = at->GetUnit(0);
    unit.time = MsToTimeBytes(36'000'000 + elapsed);
    unit.milliseconds = elapsed;
    at->SetUnit(0, unit);
    at->SetTimeStamp({unit.time, elapsed});
    elapsed = elapsed == 9'000 ? 2'000 : 5'000;
  }
  document->EditHeader().layout.ms_per_second = 500;
  EXPECT_THAT(Export(*document, "a.xml"),
              HasSubstr("<p begin=\"00:00:04.000\" end=\"00:00:10.000\">early</p>\r\n"
                        "<p begin=\"00:00:10.000\" end=\"00:00:18.000\">next</p>\r\n"
                        "<p begin=\"00:00:18.000\""));
}

TEST_F(TranscriptFiles, CaptionsOfJoinedPartsFollowTheClock) {
  const auto document = Timed("<1>one\n<1>two\n<1>three");
  int minutes = 23 * 60 + 50;
  for (CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next(), minutes += 15) {
    const ParagraphTime said{MsToTimeBytes(minutes * 60'000 % kDayMs), kNoSound};
    ParagraphUnit unit = at->GetUnit(0);
    unit.time = said.time;
    unit.milliseconds = said.elapsed;
    at->SetUnit(0, unit);
    at->SetTimeStamp(said);
  }
  EXPECT_THAT(Export(*document, "a.xml"), testing::AllOf(HasSubstr("begin=\"00:00:00.000\""),
                                                         HasSubstr("begin=\"00:15:00.000\""),
                                                         HasSubstr("begin=\"00:30:00.000\"")));
}

TEST_F(TranscriptFiles, CaptionsLoseNoWordOfALineWiderThanTheScreen) {
  const std::string words = "Nobody had told the foreman about those eleven crates";
  for (const int forced : {0, 1}) {
    OutputSettings captions;
    captions.output_type = kOutCC;
    captions.force_margins = forced;
    while (!outputs.empty()) outputs.Remove(0);
    outputs.CreateOutput(captions);
    Export(*MakeTranscript("Q " + words + "\nA\nA Yes."), "a.scc");
    const std::string shown = Shell("ffmpeg -v error -i a.scc -f srt - 2>&1");
    for (const std::string& word : SplitString("Q A " + words, ' '))
      EXPECT_THAT(shown, HasSubstr(word)) << forced;
    EXPECT_THAT(shown, testing::Not(HasSubstr(" A Yes."))) << "in the place of other rows";
  }
}

TEST_F(TranscriptFiles, ALongPopOnCaptionIsShownInParts) {
  const auto document = MakeTranscript(
      "T Rolls\n1015\nT The city council met today and voted to repair both of the old bridges "
      "before next winter comes to town.");
  document->GetFirstParagraph().Next()->SetText(u"M|P");
  AddCaptionOutput();
  Export(*document, "a.scc");
  const std::string shown = Shell("ffmpeg -v error -i a.scc -f srt - 2>&1");
  EXPECT_THAT(shown, testing::ContainsRegex("old bridges before next[^:]*\n\n"));
  EXPECT_THAT(shown, HasSubstr("comes to town."));
}

TEST_F(TranscriptFiles, ABlockHasTheStrokesOfItsOwnWords) {
  const auto document = Timed("<1>one<1> two<1> three");
  const auto in_front_of = [&](std::u16string_view word) {
    CParagraph& paragraph = document->GetFirstParagraph();
    return CDocHandle(*document, paragraph, static_cast<int>(paragraph.GetText().find(word)));
  };
  ASSERT_TRUE(
      ExportTranscript({in_front_of(u"two"), in_front_of(u"three")}, {folder / "a.rtf"}, user));
  const std::string file = folder.Read("a.rtf");
  EXPECT_THAT(file, HasSubstr("\\cxnofstrokes1\\"));
  EXPECT_THAT(file, testing::ContainsRegex("cxe[0:]*3:0.*two}$"));
}

TEST_F(TranscriptFiles, CaptionsFollowScriptCommands) {
  const auto document = MakeTranscript("T Rolls\n1015\n1015\nT Pops");
  CParagraph& first = *document->GetFirstParagraph().Next();
  first.SetText(u"P|1,2");
  first.Next()->SetText(u"M|P");
  AddCaptionOutput();
  const std::string file = Export(*document, "a.scc");
  EXPECT_THAT(file, HasSubstr(" 942f\r\n"));
  EXPECT_THAT(Shell("ffmpeg -v error -i a.scc -f srt - 2>&1"), HasSubstr("Rolls"));
  EXPECT_THAT(file.substr(file.rfind(" 9420")), testing::StartsWith(" 9420 91")) << "the top row";
}

TEST_F(TranscriptFiles, TextHasCodesAndHtmlNoTagsOfTheTestimony) {
  const auto document = MakeTranscript("T x");
  document->GetFirstParagraph().SetText(u"a<b> [2019] [14]");
  EXPECT_EQ(Export(*document, "a.txt"), "a<b> [2019] \f\r\n");
  EXPECT_THAT(Export(*document, "a.htm"), HasSubstr("<p>a&lt;b&gt; [2019]"));
}

TEST_F(TranscriptFiles, DictationGoesOutAsSpoken) {
  SpeechText speech;
  for (const auto& [spoken, written] : {std::pair{"comma", "{,}"}, {"kwes", "{Q}"}, {"ay", "a"}}) {
    DixEntry entry;
    entry.key = EncodeStenoText(kTextLayout, spoken);
    entry.text = written;
    speech.Add(entry);
  }
  EXPECT_EQ(MakePlainText(ExportRange(*MakeTranscript("Q A cat, sir?")), speech),
            " KWES AY cat COMMA sir");
}

TEST_F(TranscriptFiles, HtmlIndexLeadsToTheLines) {
  // The second volume begins with page 7 again, so there are two pages of that number.
  const auto document = MakeTranscript(
      "redact = 1\nredactchar = 88\n1001 7\nQ Is 1<2?\n1014 2\n1000\n1001 7\n1013 0|{P##}A\n"
      "T Yes, [redact]Smith[txt].\nA A zebra.");
  document->GetFirstParagraph().Next()->SetText(u"Is 1<12, Łucja?");
  TextExport options;
  options.style.html_index = 1;
  const TextExportResult exported = ExportText(*document, options);
  ASSERT_EQ(WriteHtmlFiles(folder / "my job.txt", exported, *document).size(), 3u);
  const std::string index = folder.Read("my job_I.htm");
  const std::string link = "zebra [1] </b> <a href=\"my%20job_B.htm#";
  const std::size_t at = index.find(link) + link.size();
  const std::string anchor = index.substr(at, index.find('"', at) - at);
  ASSERT_THAT(index, HasSubstr(link + anchor + "\" target=\"ts\">2:7A</a>"));
  const std::string body = folder.Read("my job_B.htm");
  EXPECT_THAT(body, testing::ContainsRegex("\"" + anchor + "\">[^\n]*zebra"));
  EXPECT_EQ(body.find('"' + anchor + '"'), body.rfind('"' + anchor + '"'));
  EXPECT_THAT(body, HasSubstr("1&lt;12, &#321;ucja?"));
  EXPECT_THAT(index, HasSubstr("<b>&#321;ucja [1] </b>"));
  EXPECT_THAT(body, HasSubstr("Yes, XXXXX."));
  EXPECT_THAT(index, Not(HasSubstr("XX")));
  EXPECT_THAT(index, HasSubstr("<b>12 [1] </b> <a")) << "a line's number is no word";
}

TEST_F(TranscriptFiles, PlainTextLosesNoWord) {
  const struct {
    const char* text;
    const char* outline;
    TextImportOptions options = {};
  } cases[] = {
      {"                 7\r\n 1  BY MR. KIRBY:\r\n 2     Q.  When ?\r\n 3     A.  At 10:15:22 "
       "in\r\n"
       " 4  2019\r\n 5\r\n 6      MR. KIRBY: Yes.\r\n 7      (Recess.)\r\n",
       "10 BY MR. KIRBY:|\n1 Q.|When?\n2 A.|At 10:15:22 in 2019\n3 MR. KIRBY:  |Yes.\n7 "
       "|(Recess.)\n"},
      {" 9:00:03:00 AM  1      Q.  When?\r\n12:00:06 PM     2      A.  At 9:15:22 in\r\n"
       " 1:00:09 PM00:01:09  3  2019\r\n",
       "1 Q.|When?\n2 A.|At 9:15:22 in 2019\n"},
      {" 1  Q.  At\n 2  10:15:22 12 jurors\n 3  came?\n", "1 Q.|At 10:15:22 12 jurors came?\n"},
      {" 9:59  1  Q.  When?\n10:00  2  A.  At\n10:00  3  9:15 or so.\n",
       "1 Q.|When?\n2 A.|At 9:15 or so.\n"},
      {" 1  Q.  When?     12:59 PM\n 2  A.  At        1:00 PM\n 3  10:15:22 or so. 4:00\n",
       "1 Q.|When?\n2 A.|At 10:15:22 or so. 4:00\n"},
      {" 1  Q.  When?     10:16:01\n 2  A.  At        10:16:02\n 3  10:15:22 it was.  10:16:03\n",
       "1 Q.|When?\n2 A.|At 10:15:22 it was.\n"},
      {"Q.  When?\nA.  9:15\nQ.  Or?\nA.  9:30\n", "1 Q.|When?\n2 A.|9:15\n1 Q.|Or?\n2 A.|9:30\n"},
      {"Q.  It was a .45 and\n12 jurors saw it.\nMS. A: Hello in\n2019\n   13\n",
       "1 Q.|It was a .45 and 12 jurors saw it.  MS. A: Hello in 2019\n"},
      {" 1  Header\n 2  a  b\n 3\nfooter\n", "0 | a  b\n0 | \n", {true, true, 2, 3}},
      {"  1  a\n", "0 | 1  a\n", {true}},
      {"\\S THE WITNESS\nCaf\\'e open.\nNext\nline\n\\AYI\\ loud\n",
       "1015 Sc: |S|THE WITNESS\n4 |Café open.\n4 |Next line\n4 |loud\n"},
      {"A.  Jos\xC3\xA9\n", "2 A.|José\n"},
      {"Q.  O\xC3\xB9\xC2\xA0? Ici ?\n", "1 Q.|Où\x10? Ici?\n"},
      {"1\xC2\xA0\xC2\xA0Q.\xE2\x80\x83 Dr.\xC2\xA0Lee?\n2\xC2\xA0 A.\xC2\xA0\xC2\xA0No.\n",
       "1 Q.|Dr. Lee?\n2 A.|No.\n"},
      {"Opening address\n\nGood morning, ladies\nand gentlemen!\n\nOne last word.\n",
       "6 |Opening address\n6 |Good morning, ladies and gentlemen!\n6 |One last word.\n"},
      {"Opening address\n\nGood morning,\n\nladies.\n",
       "6 |Opening address Good morning, ladies.\n"},
      {"A.  It was\vred\fand\n\fblue.\n", "2 A.|It was red and blue.\n"},
      {" 1       THE COURT:  That matter is\n 2  adjourned.  I see Mr.\n 3  Lee.\n"
       " 4       MR. LEE:  Thank you, your Honor.\n 5          People v. Roe\n",
       "3 THE COURT:  |That matter is adjourned.  I see Mr. Lee.\n"
       "3 MR. LEE:  |Thank you, your Honor.\n6 |People v. Roe\n"},
      {"Q.  Did you\n    see Mr. Roe?\nA.  I saw\n    Ann Lee.\n",
       "1 Q.|Did you see Mr. Roe?\n2 A.|I saw Ann Lee.\n"},
  };
  for (const auto& c : cases) EXPECT_EQ(Outline(*Import("a.txt", c.text, c.options)), c.outline);

  const auto timed = Import("a.txt", "10:15:22:05  1  Q.  Now?\n10:15:30:00  2  A.  Yes.\n");
  EXPECT_EQ(Outline(*timed), "1 Q.|Now?\n2 A.|Yes.\n");
  EXPECT_EQ(timed->GetLastParagraph().GetTimeStamp().time, (StrokeTime{10, 15, 30, 0}));

  std::vector<std::u16string>& labels = user.settings.document.pgh_labels;
  labels[user.settings.document.pgh_formats[kAnswerFormat].label] = u"R.";
  labels[user.settings.document.pgh_formats[kQuestionFormat].label] = u"Frage:";
  EXPECT_EQ(Outline(*Import("a.txt", "Q.  When?\nR.  At nine.\nFrage: Or\nR. ten?\n")),
            "1 Frage:|When?\n2 R.|At nine.\n1 Frage:|Or\n2 R.|ten?\n");
}

TEST_F(TranscriptFiles, NumbersOfPagesAreTakenForNothingElse) {
  std::string spoken = "6 |";
  std::string page_alone;
  std::string page_on_lines;
  std::string page_on_first_lines;
  for (int page = 11; page <= 24; ++page) {
    const std::string number = std::to_string(page);
    page_alone += number + "\r\n";
    for (int line = 10; line <= 24; ++line) {
      const std::string words = page == 24 && line % 2 != 0 ? "12 jurors came" : "and went";
      spoken += (spoken.ends_with('|') ? "" : " ") + words;
      page_alone += words + "\r\n";
      page_on_lines += number + (page % 2 != 0 ? ":" : " ") + std::to_string(line) + "  ";
      page_on_lines += words + "\r\n";
      page_on_first_lines += line == 10 ? "000" + number + ":" : "      ";
      page_on_first_lines += std::to_string(line) + "  " + words + "\r\n";
    }
  }
  EXPECT_EQ(Outline(*Import("a.txt", page_alone)), spoken + "\n");
  EXPECT_EQ(Outline(*Import("a.txt", page_on_lines)), spoken + "\n");
  EXPECT_EQ(Outline(*Import("a.txt", page_on_first_lines)), spoken + "\n");
}

TEST_F(TranscriptFiles, RunningTitlesOfNumberedPagesStayOut) {
  const auto imports_titles = [&](std::string_view head, std::string_view foot,
                                  std::string_view within = {}, std::string_view once = {}) {
    std::string text;
    for (int page = 1; page <= 4; ++page) {
      text += std::string(head) + " " + std::to_string(page + 24) + "\r\n";
      for (int line = 1; line <= 25; ++line) {
        text += (line < 10 ? " " : "") + std::to_string(line) +
                (line % 2 != 0 ? "  Q.  Did you?\r\n" : "  A.  Yes.\r\n");
        if (page == 2 && line == 7) text += within;
      }
      text += std::string(foot) + "\r\n";
      if (page == 3) text += once;
    }
    bool titles = true;
    ReadTranscriptFile(folder.Write("a.txt", text), CEngDoc(user), [&](const auto& options) {
      titles = !options.numbered_only;
      return false;
    });
    return titles;
  };
  EXPECT_FALSE(imports_titles("Page", "ACME REPORTING (800) 555-1212"));
  EXPECT_FALSE(imports_titles("", "ACME REPORTING (800) 555-1212"));
  EXPECT_FALSE(imports_titles("Smith - Direct                  Page", ""));
  EXPECT_TRUE(imports_titles("", "")) << "there are none";
  EXPECT_TRUE(imports_titles("Page", "ACME", "       and then some\r\n"));
  EXPECT_TRUE(imports_titles("Page", "ACME", "", "       and then some\r\n"));
  EXPECT_TRUE(imports_titles("", "", "", "       and then some\r\n"));
}

TEST_F(TranscriptFiles, RunningTitlesOfUnnumberedPagesStayOut) {
  std::string text;
  std::string spoken;
  int page = 0;
  for (const std::string color : {"red", "blue", "green", "white"}) {
    const std::string number = std::to_string(++page);
    text += "Smith v. Jones\r\n\r\n        - " + number + " -\r\n";
    text += "A.  Yes.\r\nQ.  Car " + number + ",\r\n" + color + "?\r\nACME (800) 555\r\n\f";
    spoken += "2 A.|Yes.\n1 Q.|Car " + number + ", " + color + "?\n";
  }
  EXPECT_EQ(Outline(*Import("a.txt", text)), spoken);
  EXPECT_THAT(Outline(*Import("a.txt", text, {.fixed_paragraphs = true})), HasSubstr("ACME"));
}

TEST_F(TranscriptFiles, NumberedLinesStandOneByOneAlsoWithoutThoseBetweenThem) {
  const auto import = [&](bool numbered_only) {
    std::string lines;
    const auto document =
        Import("a.txt", "1    one\n     and\n2    two\n3    three\n4    four\n",
               {.fixed_paragraphs = true, .numbered_only = numbered_only, .trim_count = 5});
    for (const CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next()) {
      lines += WideToUtf8(at->GetPlainText()) + std::to_string(at->GetSpacing()) + ' ';
    }
    return lines;
  };
  EXPECT_EQ(import(false), "one1 and1 two2 three2 four2 ");
  EXPECT_EQ(import(true), "one2 two2 three2 four2 ");
}

TEST_F(TranscriptFiles, DamagedFilesKeepWhatCanBeRead) {
  EXPECT_EQ(Outline(*Import("a.rtf", "{\\rtf1 one\\par\ntwo{\\*\\cx")), "0 |one\n0 |two\n");
  EXPECT_TRUE(stopped_short);
  EXPECT_EQ(Outline(*Import("a.rtf", "{\\rtf1\\s-5 deep" + std::string(500'000, '{'))),
            "0 |deep\n");
  EXPECT_TRUE(stopped_short);
  Import("a.rtf", "no RTF at all");
  EXPECT_THAT(prompts.Asked(), Contains(str::kNothingToImport));

  const std::string whole = Export(*Timed("(1)<1>a [con]\\b\\c\n<2>[un]D"), "job.rtf");
  const char* pieces[] = {"{",    "}",        "\\",   "\\s3", "\\cxa ", "\\par",        "\\header",
                          "\\'0", "\n",       ": ",   "12 ",  "\\page", "{\\*\\cxs S}", "\\A",
                          "Q.",   "10:15:22", "\\u1", "\\E"};
  std::mt19937 random(1);
  for (int i = 0; i < 300; ++i) {
    std::string file = i % 2 != 0 ? whole.substr(0, whole.size() - random() % 200) : "";
    for (int n = 0; n < 25; ++n) file += pieces[random() % std::size(pieces)];
    const auto document =
        Import(i % 2 != 0 ? "a.rtf" : "a.txt", file, {i % 4 == 0, false, 1, i % 7 - 1});
    CDocHandle end(*document);
    end.MoveToDocumentEnd();
    ASSERT_EQ(end.GetStrokeRange().end(), end.GetStrokeCount()) << file;
  }
}

TEST_F(TranscriptFiles, JobReportCountsAndLists) {
  const auto document = MakeTranscript("T one two\n1000\n1013 0|{P##}A\n1002 3\nH Head\nT three");
  JobReport report = MakeJobReport(*document);
  EXPECT_EQ(report.words, 3);
  EXPECT_EQ(report.pages, 2);
  ASSERT_EQ(report.items.size(), 3u);
  report.Sort(true);
  EXPECT_EQ(WideToUtf8(report.items[0].Row()), "2A/1 Head");
  report.Sort(false);
  EXPECT_EQ(report.items[0].at.GetParagraphFormat(), kPageBreak);

  const auto commented = MakeTranscript("1010");
  commented->GetFirstParagraph().SetText(u"Check the spelling");
  EXPECT_EQ(WideToUtf8(MakeJobReport(*commented).items.at(0).text), "Co: Check the spelling");
}

TEST_F(TranscriptFiles, AnIndexGoesOutAsItIsRead) {
  const auto document = MakeTranscript("S Exhibit 1{S.}{TR:11}{P6}{TR:12}{L9}|\nQ Yes?");
  for (const char* name : {"a.rtf", "a.txt", "a.htm", "a.xml", "a.smi"}) {
    std::string text = Export(ExportRange(*document), name);
    ReplaceAll(text, "}{\\cxa ", "");
    ReplaceAll(text, "\\~", " ");
    EXPECT_THAT(text, testing::AllOf(HasSubstr("Exhibit 1"), Not(HasSubstr("TR:")))) << name;
    EXPECT_THAT(text, testing::ContainsRegex("1[. ]+6 +9")) << name;
  }
}

TEST_F(TranscriptFiles, AnIndexLineHasItsPageBehindItsText) {
  const auto document = MakeTranscript("T 4 photographs\nT ");
  PghFormatData& format = document->EditHeader().formats[kFixedFormat];
  format.right -= 5 * kTwipsPerColumn;
  format.tab_stops[0] = format.right + 5 * kTwipsPerColumn;
  document->EditHeader().labels.push_back(u"Exhibit 1 {TR:1}{P6}");
  for (CParagraph* at = &document->GetFirstParagraph(); at; at = at->Next()) {
    at->SetFormat(kFixedFormat);
    at->SetLabel(static_cast<int>(document->header().labels.size()) - 1);
  }
  for (const char* name : {"a.rtf", "a.txt", "a.htm", "a.xml", "a.smi"}) {
    std::string text = Export(*document, name);
    ReplaceAll(text, "\\~", " ");
    EXPECT_THAT(text, testing::ContainsRegex("[^6]4 photographs[^0-9]* 6")) << name;
  }
  const auto back = Import("in.rtf", folder.Read("a.rtf"));
  EXPECT_EQ(Outline(*back), "0 |Exhibit 1 4 photographs" + std::string(36, ' ') +
                                "6\n0 |Exhibit 1" + std::string(50, ' ') + "6\n");
  EXPECT_EQ(CDocHandle(*back, back->GetLastParagraph()).GetAbsLine(), 1);

  Shell("soffice -env:UserInstallation=file://$PWD/office --headless --convert-to pdf a.rtf");
  const std::string shown = Shell("pdftotext -layout a.pdf -");
  EXPECT_THAT(shown, testing::ContainsRegex("Exhibit 1 4 photographs +6\n")) << shown;
  EXPECT_THAT(shown, testing::ContainsRegex("Exhibit 1 +6\n")) << shown;
}

}  // namespace
}  // namespace quorvex
