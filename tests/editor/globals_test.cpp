#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_undo.h"
#include "editor/paragraph_styles.h"
#include "editor/speakers/renaming.h"
#include "editor/typing/deleting.h"
#include "editor/typing/typed_text.h"
#include "editor/words/case_commands.h"
#include "string_ids/editor.h"
#include "string_ids/translation.h"
#include "translation/globals/global_task.h"
#include "translation/road.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr std::string_view kDictionary = R"(
    STKPWHR- = {Q}
    -FRPBLGTS = {A}
    -FPLT = {.}
    SWH- = {?}
    -RBGS = {,}
    * = {DELETE}
    KAT = cat
    HROG = log
    TKOG = dog
    TKOG/PWOEPB = dogbone
    PHAPB = Smith
    SPH-PL = Ms. Smith
    -S = {^s}
    RE = {re^}
    A* = {&a}
    PW* = {&b}
    RED = {/?RDT}
    HRAOE = {S:MR. LEE}
    HRAOEDZ = {S:MR. LEEDS}
    HRAOEBG = {S:MR. LEE}{Q}
    TWO = yes{N}sir
    HE = he
    SED = said
)";

DixEntry Entry(std::string_view steno, std::string text) {
  return {.key = EncodeStenoText(kStandardLayout, steno), .text = std::move(text)};
}

struct Scoping : Road {
  explicit Scoping(std::string_view strokes, bool live = false) : Road(kDictionary) {
    SetSpellChecker([](std::string_view word) { return word == "cat" || word == "dog"; });
    user.settings.translation.fix_misstrokes = false;
    live ? Write(strokes) : TranslateNotes(strokes);
    Wait(2s);
    edit.emplace(document());
    prompts.Forget();
  }

  ~Scoping() { SetSpellChecker({}); }

  /// The nth place where this text occurs.
  CDocHandle Find(std::u16string_view text, int nth = 1) const {
    CDocHandle at(document());
    at.SkipToTextChar();
    while (!at.GetParagraph().GetPlainText(at.index()).starts_with(text) || --nth > 0) {
      if (!at.MoveChars(1)) throw std::logic_error("There is no such text.");
      at.SkipToTextChar();
    }
    return at;
  }
  void Mark(std::u16string_view text, int nth = 1) {
    CDocHandle end = Find(text, nth);
    end.MoveChars(static_cast<int>(text.size()));
    edit->block.Set(Find(text, nth), end);
  }
  void Global(std::u16string_view at, std::string text, EntryDefinition how = {}, int nth = 1) {
    edit->cursor = Find(at, nth);
    ASSERT_TRUE(MarkForGlobal(*edit));
    how.entry = GetBlockAsDictEntry(*edit);
    how.entry.text = std::move(text);
    const auto file = how.destination == kGlobalMain
                          ? dictionary().GetPathName()
                          : PrepareDestination(how.destination, &document());
    DefineGlobal(*edit, how, {.dictionary = file, .main_dictionary = &dictionary()});
  }
  std::string Marked() const {
    std::string text;
    for (const std::string& each : MarkedParagraphs()) text += (text.empty() ? "" : " | ") + each;
    return text;
  }
  /// The strokes of every translation, as the codes in the text tell them.
  std::string StrokesByCodes() const {
    std::string steno;
    auto each = FindTranslation(document().GetFirstParagraph(), -1);
    for (; each; each = NextTranslation(*each)) {
      DixEntry entry;
      AppendStrokes(*each, entry);
      steno += (steno.empty() ? "" : " ") + KeysToStenoText(kStandardLayout, entry.key, ' ');
    }
    return steno;
  }

  std::optional<EditSession> edit;
};

TEST(Global, WritesTheNewTextAsTheTranslatorWouldAndKeepsEveryStroke) {
  constexpr struct {
    const char* strokes;
    const char* steno;
    const char* text;
    const char* after;
  } kCases[] = {
      {"STKPWHR- STPHO KAT STPHO -FPLT STPHO", "STPHO", "snow", "Q Snow cat snow.  Snow"},
      {"STKPWHR- KAT STPHO STPHO KAT", "STPHO", "snow", "Q Cat snow snow cat"},
      {"STKPWHR- KAT HROG KAT TKOG", "KAT/HROG", "catalog", "Q Catalog cat dog"},
      {"STKPWHR- TKOG PWOEPB KAT", "PWOEPB", "bone", "Q Dogbone cat"},
      {"STKPWHR- TKOG PWOEPB KAT", "TKOG", "hound", "Q Dogbone cat"},
      {"STKPWHR- KAT STPHO TKOG", "STPHO", "{.}", "Q Cat.  Dog"},
      {"STKPWHR- KAT STPHO TKOG", "STPHO", "{^s}", "Q Cats dog"},
      {"STKPWHR- KAT -FPLT TKOG", "-FPLT", "{,}", "Q Cat, dog"},
      {"STKPWHR- KAT -RBGS TKOG", "-RBGS", "and", "Q Cat and dog"},
      {"STKPWHR- KAT STPHO TKOG STPHO KAT", "STPHO", "{A}",
       "Q Cat<auto:?> | A Dog<auto:.> | A Cat"},
      {"STKPWHR- STPHO -FRPBLGTS STPHO", "STPHO", "snow", "Q Snow<auto:?> | A Snow"},
      {"STKPWHR- KAT -FRPBLGTS TKOG", "-FRPBLGTS", "big", "Q Cat big dog"},
      {"STKPWHR- KAT -FRPBLGTS TKOG", "KAT/-FRPBLGTS/TKOG", "both", "Q Both"},
      {"STKPWHR- KAT STKPWHR- TKOG", "STKPWHR-", "{A}", "A Cat<auto:.> | A Dog"},
      {"STKPWHR- TWO KAT", "TWO", "no", "Q No cat"},
      {"STKPWHR- KAT RED STPHO TKOG RED STPHO", "STPHO", "snow", "Q Cat <redacted:snow dog> snow"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.strokes) + ": " + c.steno + " = " + c.text);
    Scoping job(c.strokes);
    RunGlobalTask(job.document(), StenoGlobal(Entry(c.steno, c.text)));
    EXPECT_EQ(job.Marked(), c.after);
    EXPECT_EQ(job.StrokesByCodes(), c.strokes);
  }
}

TEST(Global, NeverLosesTrackOfAStrokeWhateverItWritesWhileStrokesArrive) {
  const std::vector<std::string> strokes = {"STKPWHR-", "-FRPBLGTS", "-FPLT", "-RBGS",
                                            "KAT",      "HROG",      "-S",    "STPHO",
                                            "RED",      "HRAOE",     "TWO"};
  const std::vector<std::string> texts = {
      "word",     "two words",       "{.}", "{,}",       "{Q}", "{A}yes", "{^ing}",
      "{re^}",    "no{.}{Q}",        "{^}", "\\to\\too", "12",  "{b}",    "{S:MS. ROE}",
      "{DELETE}", "{PRT:Page break}"};
  std::mt19937 random(7);
  const auto any = [&random](const std::vector<std::string>& of) {
    return of[random() % of.size()];
  };
  for (int round = 0; round < 40; ++round) {
    Scoping job("KAT", true);
    std::string story;
    for (int step = 0; step < 30; ++step) {
      const std::string stroke = random() % 8 == 0 ? "*" : any(strokes);
      job.Write(stroke);
      story += stroke + " ";
      if (step % 3 != 2) continue;
      const std::string steno = any(strokes) + (random() % 3 == 0 ? "/" + any(strokes) : "");
      const DixEntry entry = Entry(steno, any(texts));
      story += "[" + steno + "=" + entry.text + "] ";
      RunGlobalTask(job.document(), StenoGlobal(entry));
    }
    job.End();
    int units = 0;
    for (const CParagraph* each = &job.document().GetFirstParagraph(); each; each = each->Next()) {
      units += each->GetUnitCount();
      ASSERT_EQ(each->GetStrokeNumberAt(each->GetTextLength()).end(), each->CountEntries())
          << story;
    }
    ASSERT_EQ(units, job.received()) << story;
  }
}

TEST(Global, LeavesOtherLayoutsBreaksAndCorrectionsByHand) {
  Scoping job("STKPWHR- KAT STPHO TKOG STPHO HROG STPHO KAT");
  DixEntry foreign = Entry("KAT", "chat");
  foreign.SetLayout(1);
  RunGlobalTask(job.document(), StenoGlobal(foreign));

  CDocHandle at = job.Find(u"dog");
  SplitParagraph(at);
  at = job.Find(u"PHO", 2);
  InsertTypedText(at, u"x", kTypedText);
  at = job.Find(u" cat");
  InsertTypedText(at, u",", kTypedText);
  RunGlobalTask(job.document(), StenoGlobal(Entry("STPHO", "snow")));
  EXPECT_EQ(job.Text(), "Q Cat snow  | Q dog STxPHO log snow, cat");
}

/// In a record that was joined from the takes of several writers.
TEST(Global, LeavesWhatAnotherWriterMeansByTheStrokes) {
  Scoping job("STKPWHR- STPHO HROG STPHO", true);
  Road::Define(job.dictionary(), "STPHO = harbor");
  job.Write("HROG STPHO KAT");
  job.Wait(2s);
  CParagraph& paragraph = job.document().GetFirstParagraph();
  for (int i = 0; i < paragraph.GetUnitCount(); ++i) {
    ParagraphUnit stroke = paragraph.GetStrokeUnit(i);
    stroke.milliseconds = LeaveSound(stroke.milliseconds);
    paragraph.SetUnit(i, stroke);
  }
  job.Global(u"STPHO", "snow");
  EXPECT_EQ(job.Text(), "Q Snow log snow log harbor cat");
}

/// What somebody has corrected stays, and all else reads as if the entry had been there before.
TEST(Global, LeavesWhatSomebodyHasMadeOfItsPlaces) {
  struct Case {
    const char* strokes;
    std::u16string word;  ///< where he works,
    std::function<void(EditSession&)> work;
    const char* outline;
    const char* entry;
    const char* text;
  };
  const auto name = [](EditSession& edit) { SetParagraphSpeaker(edit, u"MS. ROE"); };
  const auto answer = [](EditSession& edit) { ApplyStyleToParagraph(edit, kAnswerFormat); };
  const auto cut = [](EditSession& edit) { ChangeParagraphStyle(edit, kAnswerFormat); };
  const auto join = [](EditSession& edit) { JoinParagraph(edit); };
  const auto erase = [](EditSession& edit) { DeleteWord(edit); };
  const auto mend = [](EditSession& edit) {
    DeleteWord(edit);
    for (const char letter : std::string_view("B. ")) TypeChar(edit, letter);
  };
  for (const auto& [strokes, word, work, outline, entry, text] : std::initializer_list<Case>{
           {"STKPWHR- KAT -FPLT STKPWHR- PHAPB TKOG", u"Smith", name, "PHAPB", "{S:JUDGE LEE}",
            "Q Cat. | MS. ROE Dog"},
           {"PHAPB TKOG", u"Smith", name, "PHAPB", "{S:JUDGE LEE}", "MS. ROE Dog"},
           {"STKPWHR- KAT STKPWHR- TKOG", u"Dog", answer, "STKPWHR-", "{?}{A}", "A Cat? | A Dog"},
           {"STKPWHR- KAT HRAOE TKOG", u"Dog", answer, "HRAOE", "{S:JUDGE LEE}", "Q Cat? | A Dog"},
           // He has begun the paragraph behind a stroke that begins one now.
           {"STKPWHR- KAT STPHO TKOG", u"dog", cut, "STPHO", "{?}{A}", "Q Cat? | A Dog"},
           {"STKPWHR- KAT STPHO TKOG", u"dog", cut, "STPHO", "{S:JUDGE LEE}", "Q Cat? | A Dog"},
           {"STKPWHR- KAT STPHO TKOG", u"dog", cut, "STPHO", "snow", "Q Cat snow?  | A Dog"},
           {"STKPWHR- KAT STPHO TKOG", u"STPHO", cut, "STPHO", "{S:MS. ROE}no{.}{Q}",
            "Q Cat?  | A No. | Q Dog"},
           // He has joined what a stroke had parted.
           {"STKPWHR- KAT -FPLT HRAOE TKOG", u"Dog", join, "HRAOE", "snow", "Q Cat.  Snow dog"},
           {"STKPWHR- KAT HRAOE TKOG", u"Dog", join, "HRAOE", "snow", "Q Cat snow dog"},
           {"STKPWHR- KAT HRAOE TKOG", u"Dog", join, "HRAOE", "{A}", "Q Cat?  Dog"},
           {"STKPWHR- KAT HRAOE TKOG", u"Dog", join, "HRAOE", "{.}{A}", "Q Cat.  Dog"},
           {"KAT SPH-PL TKOG", u"Smith", mend, "SPH-PL", "Mrs. Smith", "Cat Ms. B. dog"},
           {"KAT SPH-PL TKOG", u"Smith", erase, "SPH-PL", "Mrs. Smith", "Cat Ms. dog"},
           {"KAT SPH-PL TKOG", u"dog", mend, "SPH-PL", "Mrs. Smith", "Cat Mrs. Smith B. "},
       }) {
    SCOPED_TRACE(std::string(strokes) + " " + entry);
    Scoping job(strokes);
    job.edit->PlaceCursor(job.Find(word));
    work(*job.edit);
    RunGlobalTask(job.document(), StenoGlobal(Entry(outline, entry)));
    EXPECT_EQ(job.Text(), text);
  }
}

/// Marked words look edited, and are still what the strokes have written. What was really corrected
/// there stays.
TEST(Global, TakesWhatAProofreaderHasOnlyMarked) {
  struct Case {
    const char* strokes;
    std::u16string marked;
    std::u16string typed;  ///< in place of the marked words' second letter
    const char* outline;
    const char* entry;
    const char* text;
  };
  for (const auto& [strokes, marked, typed, outline, entry, text] : std::initializer_list<Case>{
           {"STKPWHR- PHAPB KAT PHAPB", u"Smith", u"", "PHAPB", "Smythe", "Q Smythe cat Smythe"},
           {"STKPWHR- PHAPB KAT PHAPB", u"Smith", u"n", "PHAPB", "Smythe", "Q Snith cat Smythe"},
           {"STKPWHR- KAT PHAPB TKOG -FPLT KAT", u"Cat Smith dog.", u"", "PHAPB", "Smythe",
            "Q Cat Smythe dog.  Cat"},
           {"STKPWHR- KAT SPH-PL -FRPBLGTS KAT", u"Ms. Smith?", u"", "SPH-PL", "Mrs. Smith",
            "Q Cat Mrs. Smith? | A Cat"},
           {"STKPWHR- KAT STPHO TKOG", u"STPHO", u"", "STPHO", "snow", "Q Cat snow dog"},
           {"STKPWHR- KAT STPHO TKOG", u"Cat STPHO dog", u"", "STPHO", "{.}", "Q Cat.  Dog"},
           {"STKPWHR- KAT HROG TKOG", u"Cat log", u"", "KAT/HROG", "catalog", "Q Catalog dog"},
           {"KAT HRAOE KAT TKOG", u"Cat dog", u"", "KAT", "kitten",
            "Kitten | MR. LEE:  Kitten dog"},
       }) {
    SCOPED_TRACE(std::string(strokes) + " " + WStringToStdString(marked));
    Scoping job(strokes);
    const auto mark_block = [&job] {
      ForEachStretch(job.edit->block,
                     [](Stretch& each) { SetRunCode(each, kTypeCode, kEditedText); });
    };
    job.Mark(marked);
    mark_block();
    CDocHandle at = job.edit->block.start();
    job.edit->block.Clear();
    job.edit->PlaceCursor(at);
    if (!typed.empty()) {
      at.MoveChars(1);
      ReplaceWithTypedText(at, 1, typed, kTypedText);
    }
    EXPECT_EQ(MarkForGlobal(*job.edit).has_value(), typed.empty());
    job.edit->block.Clear();
    const std::string before = job.Marked();
    DefineGlobal(*job.edit, {.entry = {.text = "lion"}, .find_text = "cat", .all = true}, {});
    Unglobal(*job.edit, 0);
    EXPECT_EQ(job.Marked(), before);
    DefineGlobal(*job.edit, {.entry = Entry(outline, entry), .all = true}, {});
    EXPECT_EQ(job.Text(), text);
    EXPECT_EQ(job.StrokesByCodes(), strokes);
    Unglobal(*job.edit, 0);
    EXPECT_EQ(job.Marked(), before);

    const std::string words = job.Text();
    DefineGlobal(*job.edit, {.entry = Entry(outline, entry), .all = true}, {});
    CDocHandle end(job.document());
    end.MoveToDocumentEnd();
    job.edit->block.Set(CDocHandle(job.document()), end);
    mark_block();
    Unglobal(*job.edit, 0);
    EXPECT_EQ(job.Text(), words) << "marked behind the global";
  }
}

/// On a scopist's computer, what she types looks like what a proofreader has marked.
TEST(Global, LeavesWhatAScopistHasTypedThoughTheStrokesHaveMeantItElsewhere) {
  const auto type = [](EditSession& edit, std::string_view text) {
    for (const char letter : text) TypeChar(edit, letter);
  };
  const std::initializer_list<std::function<void(Scoping&)>> ways{
      [&](Scoping& job) {
        job.Mark(u"Smith");
        type(*job.edit, "Smyth");
      },
      [&](Scoping& job) {
        job.edit->PlaceCursor(job.Find(u"Smith"));
        DeleteWord(*job.edit);
        type(*job.edit, "Smyth ");
      },
      [&](Scoping& job) {
        CDocHandle at = job.Find(u"ith");
        ReplaceWithTypedText(at, 1, u"y", kTypedText);
      },
      [&](Scoping& job) {
        CDocHandle at = job.Find(u"Smith");
        ReplaceWithTypedText(at, 5, u"Smyth", kTypedText);
      }};
  for (const auto& mend : ways) {
    Scoping job("STKPWHR- KAT PHAPB KAT PHAPB TKOG");
    job.user.settings.edit.edit_station = true;
    mend(job);
    for (const char* const text : {"Smyth", "Smitt"}) {
      RunGlobalTask(job.document(), StenoGlobal(Entry("PHAPB", text)));
    }
    EXPECT_EQ(job.Text(), "Q Cat Smyth cat Smitt dog");
  }
}

/// A guest doesn't know which modes were on. The small words show that none was.
TEST(Global, TakesAFewWordsInCapitalsForNoMode) {
  Scoping run("-FRPBLGTS KAT TKOG KAT TKOG HROG KAT");
  run.document().SetInfoString(DocInfoKey::kLiveState, {});
  run.Mark(u"Cat dog cat dog");
  ChangeCase(*run.edit, CaseChange::kUpper);
  run.edit->block.Clear();
  run.Global(u"log", "yes");
  EXPECT_EQ(run.Text(), "A CAT DOG CAT DOG yes cat");
}

/// Whoever speaks there does so whatever entries are brought in front of his words.
TEST(Global, LeavesAParagraphToWhoeverHasBegunItByHand) {
  struct Case {
    const char* strokes;
    std::u16string word;  ///< with which it begins
    int format;
    std::vector<const char*> entries;  ///< for STPHO, one after the other
    const char* text;
  };
  for (const auto& [strokes, word, format, entries, text] : std::initializer_list<Case>{
           // The mark before it is for what stands there now.
           {"-FRPBLGTS KAT STPHO HROG TKOG",
            u"dog",
            kSpeakerFormat,
            {"yes{.}{Q}"},
            "A Cat yes. | Q Log?  | JUDGE ROE:  Dog cat"},
           {"STKPWHR- KAT STPHO TKOG",
            u"dog",
            kAnswerFormat,
            {"yes{A}", "yes"},
            "Q Cat yes? | A Dog cat"},
           {"STKPWHR- KAT STPHO TKOG",
            u"dog",
            kSpeakerFormat,
            {"{S:MS. ROE}no{.}{S:JUDGE ROE}", "{S:MS. ROE}no"},
            "Q Cat? | MS. ROE:  No. | JUDGE ROE:  Dog cat"},
           // The same attorney asks behind him.
           {"STKPWHR- KAT HROG STPHO HRAOEBG",
            u"log",
            kSpeakerFormat,
            {"{S:MR. LEE}"},
            "Q Cat?  | JUDGE ROE:  Log. | BY MR. LEE: | Q Cat"},
       }) {
    SCOPED_TRACE(std::string(strokes) + " " + entries.back());
    Scoping job(strokes, true);
    job.edit->PlaceCursor(job.Find(word));
    ChangeParagraphStyle(*job.edit, format,
                         format == kSpeakerFormat ? std::optional(u"JUDGE ROE") : std::nullopt);
    for (const char* const entry : entries) {
      RunGlobalTask(job.document(), StenoGlobal(Entry("STPHO", entry)));
    }
    job.Write("KAT");
    job.End();
    EXPECT_EQ(job.Text(), text);
  }
}

TEST(Global, HidesWordsOfWhichSomethingWasRedacted) {
  constexpr struct {
    const char* typed;  ///< behind "Ms. Smith"
    const char16_t* redacted;
    const char* after;
  } kCases[] = {
      {"", u"Ms. Smith", "Q Cat <redacted:Ms. Smythe> cat"},
      {"", u"Smith", "Q Cat <redacted:Ms. Smythe> cat"},
      {"", u"Ms.", "Q Cat <redacted:Ms. Smythe> cat"},
      {"", u"mit", "Q Cat <redacted:Ms. Smythe> cat"},
      // What somebody has corrected stays, though nobody can see it any more.
      {" Lee", u"Lee", "Q Cat Ms. Smith<typed: ><redacted:Lee> cat"},
      {" Lee", u"Smith Lee", "Q Cat Ms. <redacted:Smith Lee> cat"},
      {" Lee", u"Ms. Smith Lee", "Q Cat <redacted:Ms. Smith Lee> cat"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(WStringToStdString(c.redacted) + c.typed);
    Scoping job("STKPWHR- KAT SPH-PL KAT");
    CDocHandle end = job.Find(u" cat");
    InsertTypedText(end, c.typed, kTypedText);
    const CDocHandle from = job.Find(c.redacted);
    CDocHandle to(from);
    to.MoveChars(static_cast<int>(std::u16string_view(c.redacted).size()));
    RedactText(from, to);
    RunGlobalTask(job.document(), StenoGlobal(Entry("SPH-PL", "Ms. Smythe")));
    EXPECT_EQ(job.Marked(), c.after);
  }
}

TEST(Global, LeavesWordsOpenBesideWhatWasRedacted) {
  constexpr struct {
    const char16_t* redacted;
    const char* after;
  } kCases[] = {
      {u"Cat", "Q <redacted:Cat> snow cat dog"},
      {u"Cat ", "Q <redacted:Cat >snow cat dog"},
      {u" cat", "Q Cat snow<redacted: cat> dog"},
      {u" cat ", "Q Cat snow<redacted: cat >dog"},
  };
  for (const auto& c : kCases) {
    Scoping job("STKPWHR- KAT STPHO KAT TKOG");
    const CDocHandle from = job.Find(c.redacted);
    CDocHandle to(from);
    to.MoveChars(static_cast<int>(std::u16string_view(c.redacted).size()));
    RedactText(from, to);
    RunGlobalTask(job.document(), StenoGlobal(Entry("STPHO", "snow")));
    EXPECT_EQ(job.Marked(), c.after);
  }
}

TEST(Global, GoesFromTheCursorOnOrBothWaysAndAsks) {
  const char* const strokes = "STKPWHR- STPHO -FRPBLGTS STPHO STPHO STKPWHR- STPHO STPHO";
  constexpr int kYes = 0, kNo = 1, kAll = 2, kCancel = 3;
  const struct {
    EntryDefinition how;
    std::vector<int> answers;
    const char* after;
  } kCases[] = {
      {{}, {}, "Q STPHO? | A STPHO snow. | Q Snow snow"},
      {{.all = true}, {}, "Q Snow? | A Snow snow. | Q Snow snow"},
      {{.prompt = true}, {kNo, kAll}, "Q STPHO? | A STPHO STPHO. | Q Snow snow"},
      {{.all = true, .prompt = true},
       {kNo, kYes, kCancel},
       "Q Snow? | A STPHO snow. | Q STPHO STPHO"},
      {{.destination = kGlobalLocal}, {}, "Q STPHO? | A STPHO snow. | Q STPHO STPHO"},
  };
  for (const auto& c : kCases) {
    Scoping job(strokes);
    if (!c.answers.empty()) job.prompts.Answer(str::kReplaceThisInstance, c.answers);
    job.Global(u"STPHO", "snow", c.how, 3);
    EXPECT_EQ(job.Text(), c.after);
    EXPECT_EQ(job.prompts.Asked().size(), c.answers.size());
    for (const auto& question : job.prompts.questions()) EXPECT_EQ(question.extra, "STPHO");
    DixEntry stored = Entry("STPHO", "");
    EXPECT_EQ(job.dictionary().Lookup(stored), c.how.destination == kGlobalMain);
    EXPECT_EQ(job.document().Get<UndoHistory>().IsEmpty(), c.how.destination == kGlobalMain);
  }
}

TEST(Global, OfTextTakesWholeWordsOnceAndCanBeTakenBack) {
  Scoping job("STKPWHR- PHAPB HRAOE PHAPB KAT HRAOEDZ PHAPB -S PHAPB");
  const std::string before = job.Marked();
  job.Mark(u"Smith", 2);
  DefineGlobal(*job.edit, {.entry = {.text = "Mr. Smith"}, .find_text = "Smith", .all = true}, {});
  DefineGlobal(*job.edit, {.entry = {.text = "LI"}, .find_text = "LEE", .all = true}, {});
  EXPECT_EQ(job.Text(), "Q Mr. Smith? | MR. LI:  Mr. Smith cat. | MR. LEEDS:  Smiths Mr. Smith");
  Unglobal(*job.edit, 1);
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.Marked(), before);
  job.edit->cursor = job.Find(u"Smith cat");
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit).FormatListLine(), "PHAPB  =  Smith");
  DefineGlobal(*job.edit, {.entry = {.text = "C.T."}, .find_text = "cat", .all = true}, {});
  EXPECT_EQ(job.Text(), "Q Smith? | MR. LEE:  Smith C.T. | MR. LEEDS:  Smiths Smith");
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.Marked(), before);
}

TEST(Global, OfTextRenamesWhomItsLabelsNameUntilItIsTakenBack) {
  Scoping job("HRAOE KAT HRAOEDZ KAT HRAOE KAT", true);
  job.user.settings.translation.auto_by = true;
  job.Mark(u"Cat", 2);
  DefineGlobal(*job.edit, {.entry = {.text = "LI"}, .find_text = "LEE"}, {});
  job.Write("HRAOEDZ TKOG HRAOE STKPWHR- TKOG");
  job.End();
  job.Write("HRAOE TKOG");
  job.End();
  const auto text = [](const std::string& lee) {
    return "MR. LEE:  Cat. | MR. LEEDS:  Cat. | " + lee + ":  Cat. | MR. LEEDS:  Dog. | BY " + lee +
           ": | Q Dog? | " + lee + ":  Dog";
  };
  EXPECT_EQ(job.Text(), text("MR. LI"));
  Unglobal(*job.edit, 0);
  job.Write("-FPLT HRAOE KAT");
  job.End();
  EXPECT_EQ(job.Text(), text("MR. LEE") + ". | MR. LEE:  Cat");
}

TEST(Unglobal, BringsBackTextAndEntry) {
  Scoping job("STKPWHR- KAT STPHO KAT HROG STPHO -FPLT KAT");
  const std::string before = job.Marked();
  job.Global(u"Cat", "kitten");
  job.Global(u"STPHO", "snow");
  EXPECT_EQ(job.Marked(), "Q Kitten snow kitten log snow.  Kitten");
  EXPECT_THAT(ListGlobals(job.document()), ElementsAre("KAT = kitten", "STPHO = snow"));
  Unglobal(*job.edit, 0);
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.Marked(), before);
  DixEntry cat = Entry("KAT", ""), snow = Entry("STPHO", "");
  job.dictionary().Lookup(cat);
  EXPECT_EQ(cat.text, "cat");
  EXPECT_FALSE(job.dictionary().Lookup(snow));
}

TEST(Global, CorrectsTheEntryThatStrokesFindFirst) {
  Scoping job("STKPWHR- KAT", true);
  const auto in_job = [&job] {
    DixEntry name = Entry("KAT", "");
    OpenJobDictionary(job.document(), 0, kOnlyInUse)->Lookup(name);
    return name.text;
  };
  const auto in_main = [&job] {
    DixEntry name = Entry("KAT", "");
    job.dictionary().Lookup(name);
    return name.text;
  };
  job.Global(u"Cat", "Kohen", {.destination = kGlobalJob});
  EXPECT_EQ(in_main(), "cat");
  job.Global(u"Kohen", "Kohn");
  EXPECT_EQ(in_main(), "Kohn");
  job.Write("KAT");
  job.Wait(2s);
  EXPECT_EQ(job.Text(), "Q Kohn Kohn");
  Unglobal(*job.edit, 1);
  EXPECT_EQ(in_main(), "cat");
  EXPECT_EQ(in_job(), "Kohen");
  EXPECT_EQ(job.Text(), "Q Kohen Kohen");
}

TEST(Unglobal, OfATextLeavesWordsWithTheirStrokes) {
  Scoping job("-FRPBLGTS TKOG KAT -FPLT -FRPBLGTS KAT -RBGS KAT TKOG");
  const std::string text = job.Text();
  DefineGlobal(*job.edit, {.entry = {.text = "lion"}, .find_text = "cat", .all = true}, {});
  EXPECT_THAT(job.Text(), testing::HasSubstr("lion"));
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.Text(), text);
  job.Global(u"cat", "cow");
  EXPECT_EQ(job.Text(), "A Dog cow. | A Cow, cow dog");
}

TEST(Unglobal, ReachesWhatIsWrittenAfterADeletedStroke) {
  Scoping job("STKPWHR- STPHO KAT", true);
  job.Global(u"STPHO", "snow");
  job.Write("* STPHO HROG");
  job.End();
  EXPECT_EQ(job.Text(), "Q Snow snow log");
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.Text(), "Q STPHO STPHO log");
}

TEST(Unglobal, BringsBackWhoSpoke) {
  for (const int renames : {Answer::kNo, Answer::kYes}) {
    Scoping job("STKPWHR- KAT SWH- HRAOE TKOG -FPLT STKPWHR- KAT SWH- HRAOE TKOG", true);
    job.edit->cursor = job.Find(u"Dog");
    job.edit->cursor.SetBeforeParagraphStart();
    ASSERT_TRUE(MarkForGlobal(*job.edit));
    EntryDefinition how{.entry = GetBlockAsDictEntry(*job.edit)};
    how.entry.text = "{S:MS. ROE}";
    job.prompts.Answer(0, renames);
    const auto file = job.dictionary().GetPathName();
    DefineGlobal(*job.edit, how, {.dictionary = file, .main_dictionary = &job.dictionary()});
    EXPECT_EQ(job.Text(), "Q Cat? | MS. ROE:  Dog. | Q Cat? | MS. ROE:  Dog");
    Unglobal(*job.edit, 0);
    std::string text = "Q Cat? | MR. LEE:  Dog. | Q Cat? | MR. LEE:  Dog";
    for (int sitting = 0; sitting < 2; ++sitting) {
      job.Write("-FPLT STKPWHR- KAT SWH- HRAOE TKOG");
      job.End();
      text += ". | Q Cat? | MR. LEE:  Dog";
      EXPECT_EQ(job.Text(), text);
    }
  }
}

TEST(Global, PartsWhatTheOldEntryHadJoinedAndUnglobalJoinsItAgain) {
  constexpr struct {
    const char* strokes;
    const char16_t* at;
    const char* text;
    const char* after;
  } kCases[] = {
      {"STKPWHR- KAT RE HROG", u"re", "big", "Q Cat big log"},
      {"STKPWHR- KAT RE HROG", u"re", "{un^}", "Q Cat unlog"},
      {"STKPWHR- KAT -S HROG", u"s ", "is", "Q Cat is log"},
      {"STKPWHR- KAT HROG -S", u"log", "dog", "Q Cat dogs"},
      {"STKPWHR- KAT STPHO HROG", u"STPHO", "{^s}", "Q Cats log"},
      {"STKPWHR- KAT STPHO HROG", u"STPHO", "{re^}", "Q Cat relog"},
      {"STKPWHR- KAT A* PW* A*", u"b", "{&c}", "Q Cat aca"},
      {"STKPWHR- KAT HROG HROG KAT", u"log", "20", "Q Cat 2020 cat"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(std::string(c.strokes) + " = " + c.text);
    Scoping job(c.strokes);
    const std::string before = job.Marked();
    const int entries = job.document().GetInfoInt(DocInfoKey::kEntries);
    job.Global(c.at, c.text);
    EXPECT_EQ(job.Marked(), c.after);
    Unglobal(*job.edit, 0);
    EXPECT_EQ(job.Marked(), before);
    EXPECT_EQ(job.StrokesByCodes(), c.strokes);
    EXPECT_EQ(job.document().GetInfoInt(DocInfoKey::kEntries), entries) << "nothing was written";
  }
  Scoping spelled("STKPWHR- KAT A* PW* A*");
  spelled.Global(u"b", "or");
  EXPECT_EQ(spelled.Marked(), "Q Cat a or a");
}

TEST(Global, GivesALongParagraphTheMarkThatItsWritingWouldHave) {
  std::string strokes = "STKPWHR- HE SED STPHO";
  for (int i = 0; i < 20; ++i) strokes += " KAT";
  Scoping job(strokes + " -FRPBLGTS KAT");
  const std::string before = job.Text();
  job.Global(u"STPHO", "to the best of my knowledge");
  const std::string after = job.Text();
  EXPECT_THAT(before, testing::HasSubstr("cat. | A"));
  EXPECT_THAT(after, testing::HasSubstr("cat? | A"));
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.Text(), before);
}

TEST(Global, DuringRealtimeServesTheNextStrokeAndTheDeleteStroke) {
  for (const int destination : {kGlobalMain, kGlobalJob, kGlobalTrash}) {
    SCOPED_TRACE(destination);
    Scoping job("STKPWHR- KAT STPHO", true);
    job.Global(u"STPHO", "snow", {.destination = destination});
    job.Write("STPHO KAT HROG");
    job.Wait(2s);
    RunGlobalTask(job.document(), StenoGlobal(Entry("KAT/HROG", "catalog")));
    job.Write("TKOG -FRPBLGTS");
    job.Wait(2s);
    EXPECT_EQ(job.Text(), "Q Cat snow snow catalog dog");
    RunGlobalTask(job.document(), StenoGlobal(Entry("TKOG", "hound")));
    job.Write("* * -FPLT");
    job.End();
    EXPECT_EQ(job.Text(), "Q Cat snow snow catalog.");
    EXPECT_EQ(job.StrokesByCodes(), "STKPWHR- KAT STPHO STPHO KAT HROG -FPLT");
  }
}

TEST(Global, OfALinkedStationStaysInTheSession) {
  Scoping job("STKPWHR- STPHO KAT", true);
  job.session()->DefineSessionEntry({kGlobalMain, Entry("STPHO", "").key, "snow"});
  job.Write("STPHO");
  job.End();
  EXPECT_EQ(job.Text(), "Q Snow cat snow");
  DixEntry snow = Entry("STPHO", "");
  EXPECT_FALSE(job.dictionary().Lookup(snow));
}

TEST(Global, OffersToRenameTheSpeakerAlone) {
  Scoping job("HRAOE KAT HRAOEDZ TKOG");
  job.prompts.Answer(0, Answer::kYes);
  OfferSpeakerRename(job.document(), Entry("HRAOE", "{S:MR. LI}"), &job.dictionary());
  EXPECT_EQ(job.Text(), "MR. LI:  Cat. | MR. LEEDS:  Dog");
}

TEST(Global, RenamesASpeakerForTheWholeJob) {
  for (const bool crashes : {false, true}) {
    Scoping job("HRAOE KAT", true);
    job.Define("PWAOEU = {S:MR. LEE}");
    job.prompts.Answer(0, Answer::kYes);
    OfferSpeakerRename(job.document(), Entry("HRAOE", "{S:MR. LI}"), &job.dictionary());
    crashes ? job.Crash() : job.End();
    job.Write("PWAOEU TKOG");
    job.End();
    EXPECT_EQ(job.Text(), "MR. LI:  Cat. | MR. LI:  Dog");
  }
}

TEST(MarkForGlobal, WidensToTranslationsAndMovesByThem) {
  Scoping job("STKPWHR- KAT TKOG PWOEPB HROG -FRPBLGTS KAT");
  const auto marked = [&job] { return GetBlockAsDictEntry(*job.edit).FormatListLine(); };
  job.Mark(u"bone l");
  EXPECT_EQ(MarkForGlobal(*job.edit), MarkedFor::kStenoGlobal);
  EXPECT_EQ(marked(), "TKOG PWOEPB HROG  =  dogbone log");
  MoveBlockEdge(*job.edit, BlockEdge::kStart, true);
  MoveBlockEdge(*job.edit, BlockEdge::kStart, true);
  MoveBlockEdge(*job.edit, BlockEdge::kEnd, false);
  EXPECT_EQ(marked(), "HROG  =  log");
  MoveBlockEdge(*job.edit, BlockEdge::kEnd, true);
  MoveBlockEdge(*job.edit, BlockEdge::kEnd, true);
  EXPECT_EQ(marked(), "HROG -FRPBLGTS KAT  =  log?{pgh}Cat");
  EXPECT_FALSE(MarkForGlobal(*job.edit));

  job.edit->ClearBlock();
  CDocHandle at = job.Find(u" log");
  InsertTypedText(at, u" typed", kTypedText);
  job.edit->cursor = job.Find(u"yped");
  EXPECT_FALSE(MarkForGlobal(*job.edit));
  EXPECT_THAT(job.prompts.Asked(),
              ElementsAre(str::kTextGlobalSpansParagraphs, str::kNoStenoTracking));
}

/// Whoever marks by words gets the mark and the blanks behind the last one, too.
TEST(MarkForGlobal, LeavesOutTheMarkBehindTheLastWord) {
  Scoping job("STKPWHR- KAT TKOG HROG -FPLT KAT TKOG HROG -FRPBLGTS KAT");
  for (const char16_t* const words : {u"dog log.  ", u"dog log.", u"dog log?"}) {
    job.Mark(words);
    EXPECT_EQ(MarkForGlobal(*job.edit), MarkedFor::kStenoGlobal);
    EXPECT_EQ(GetBlockAsDictEntry(*job.edit).FormatListLine(), "TKOG HROG  =  dog log");
  }
  job.Mark(u".  ");
  EXPECT_EQ(MarkForGlobal(*job.edit), MarkedFor::kStenoGlobal);
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit).FormatListLine(), "-FPLT  =  .");
  job.edit->ClearBlock();
  CDocHandle at = job.Find(u".");
  InsertTypedText(at, u" of Mr. B", kTypedText);
  job.Mark(u"of Mr.");
  EXPECT_EQ(MarkForGlobal(*job.edit), MarkedFor::kTextGlobal);
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit).text, "of Mr.");
}

/// The next word waits for its time, and the cursor stands on the last one that is written.
TEST(MarkForGlobal, LeavesAWaitingWordAlone) {
  Scoping job("STKPWHR- KAT TKOG HROG", true);
  job.edit->cursor = job.Find(u"log");
  job.Write("KAT");
  ASSERT_EQ(MarkForGlobal(*job.edit), MarkedFor::kStenoGlobal);
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit).FormatListLine(), "HROG  =  log");
  job.Write("HRAOE");
  MoveBlockEdge(*job.edit, BlockEdge::kStart, false);
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit).FormatListLine(), "TKOG HROG  =  dog log");
  job.edit->ClearBlock();
  job.edit->cursor.MoveToDocumentEnd();
  job.Write("TKOG");
  ReverseTranslate(*job.edit);
  EXPECT_EQ(job.Marked(), "Q Cat dog log cat<auto:?> | MR. LEE:  <untran:TKOG>");
}

TEST(MarkForGlobal, ThirtyStrokesAreTheMost) {
  std::string strokes;
  for (int i = 0; i < 31; ++i) strokes += "KAT ";
  Scoping job(strokes);
  CDocHandle end(job.document());
  end.MoveToDocumentEnd();
  job.edit->block.Set(job.Find(u"Cat"), end);
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit), DixEntry());
  job.edit->block.Set(job.Find(u"cat"), end);
  EXPECT_EQ(StrokeCount(GetBlockAsDictEntry(*job.edit).key), 30u);
}

/// Also where these begin a paragraph: what is typed next would be the earlier speaker's.
TEST(Global, LeavesTheCursorAtTheNewWords) {
  for (const char16_t* const word : {u"Cat", u"dog"}) {
    Scoping job("STKPWHR- KAT TKOG HROG");
    job.Global(word, "{A}big");
    EXPECT_EQ(job.edit->cursor, job.Find(u"Big")) << job.Text();
  }
}

TEST(ReverseTranslate, GivesAnUntranslateForEachStroke) {
  Scoping job("STKPWHR- KAT TKOG PWOEPB HROG");
  job.edit->cursor = job.Find(u"bone");
  ReverseTranslate(*job.edit);
  EXPECT_EQ(job.Marked(), "Q Cat <untran:TKOG> <untran:PWOEPB> log");
  EXPECT_EQ(GetBlockAsDictEntry(*job.edit).FormatListLine(), "PWOEPB  =  PWOEPB");
  job.edit->Undo();
  EXPECT_EQ(job.Marked(), "Q Cat dogbone log");
}

TEST(ReverseTranslate, KeepsStrokesOfTheFirstParagraphAndTypedWords) {
  Scoping job("STKPWHR- KAT HROG");
  CDocHandle at = job.Find(u"log");
  InsertTypedText(at, u"big ", kTypedText);
  job.edit->cursor = job.Find(u"ig ");
  ReverseTranslate(*job.edit);
  EXPECT_EQ(job.Marked(), "Q Cat <typed:big >log");
  job.edit->cursor = job.Find(u"Cat");
  ReverseTranslate(*job.edit);
  EXPECT_EQ(job.StrokesByCodes(), "STKPWHR- KAT HROG");
  EXPECT_EQ(job.Marked(), "Q <untran:KAT> <typed:big >log");
}

TEST(Global, FollowsARedirectionAsLaterStrokesDo) {
  for (const GlobalDestination destination : {kGlobalMain, kGlobalJob}) {
    Scoping job("KAT STPHO TKOG", true);
    Road::Define(*job.registry.dictionaries.Open(PrepareDestination(kGlobalJob, &job.document())),
                 "HROG = lodge");
    job.Global(u"STPHO", "{=HROG}", {.destination = destination});
    job.Write("STPHO TKOG");
    job.End();
    EXPECT_EQ(job.Text(),
              destination == kGlobalMain ? "Cat log dog log dog" : "Cat lodge dog lodge dog");
  }
  Scoping job("KAT STPHO TKOG", true);
  job.Global(u"STPHO", "{=KAT}", {.destination = kGlobalJob});
  job.Write("STPHO TKOG");
  job.End();
  EXPECT_EQ(job.Text(), "Cat cat dog cat dog");
}

TEST(ApplyGlobals, RunsPlainEntriesTextKeysAndSpeakers) {
  Scoping job("HRAOE KAT HROG KAT STPHO STPHOE PHAPB HRAOEDZ TKOG");
  auto globals = job.registry.dictionaries.Open(job.folder / "globals.dix");
  Road::Define(*globals, R"(
      KAT = kitten
      KAT/HROG = catalog
      STPHO = \know\no
      STPHOE = {=KAT}
      "Smith" = Jones
  )");
  globals->AddTextKeyEntry("=MR. LEE", "MR. LI,2");
  job.edit->cursor = job.Find(u"Cat");
  EXPECT_TRUE(ApplyGlobals(*job.edit, globals->GetPathName()));
  EXPECT_EQ(job.Text(), "MR. LI:  Catalog kitten STPHO kitten Jones. | MR. LEEDS:  Dog");
}

TEST(ApplyGlobals, NamesAnotherSpeakerWithoutASecondMarkAndReachesTheNextWord) {
  Scoping job("STKPWHR- KAT HROG SWH- HRAOE KAT TKOG -FPLT");
  auto globals = job.registry.dictionaries.Open(job.folder / "globals.dix");
  Road::Define(*globals, "HRAOE = {S:MR. LI}\nKAT = kitten");
  job.edit->cursor = CDocHandle(job.document());
  job.prompts.Answer(str::kDictionariesNameOthers, Answer::kNo);
  EXPECT_TRUE(ApplyGlobals(*job.edit, globals->GetPathName()));
  EXPECT_EQ(job.Text(), "Q Kitten log? | MR. LI:  Kitten dog.");
}

/// Their jobs have the attorneys in another order.
TEST(ApplyGlobals, AsksBeforeAColleaguesDictionaryNamesOthers) {
  for (const int answer : {Answer::kYes, Answer::kNo}) {
    Scoping job("HRAOE KAT HRAOEDZ TKOG");
    SpeakerRenaming("MR. LEE", "MS. BELL").RenameAll(job.document());
    auto globals = job.registry.dictionaries.Open(job.folder / "globals.dix");
    globals->AddTextKeyEntry("=MR. LEE", "MR. ADAMS,1");
    Road::Define(*globals, "HRAOEDZ = {S:MR. COLE}\nKAT = kitten");
    job.edit->cursor = CDocHandle(job.document());
    job.prompts.Answer(str::kDictionariesNameOthers, answer);
    EXPECT_TRUE(ApplyGlobals(*job.edit, globals->GetPathName()));
    EXPECT_EQ(job.Text(), answer == Answer::kYes ? "MS. BELL:  Kitten. | MR. LEEDS:  Dog"
                                                 : "MR. ADAMS:  Kitten. | MR. COLE:  Dog");
    EXPECT_EQ(std::ranges::count(job.prompts.Asked(), str::kDictionariesNameOthers), 2);
  }
}

}  // namespace
}  // namespace quorvex
