// A word that is defined afterwards by a global must read as if it had been in the dictionary from
// the start.

#include <memory>
#include <random>
#include <string>
#include <tuple>

#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/letter_case.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/job/source_entries.h"
#include "support/random_runs.h"
#include "translation/entries/entry_beginning.h"
#include "translation/globals/global_request.h"
#include "translation/globals/global_task.h"
#include "translation/globals/scratch_transcript.h"
#include "translation/random_jobs.h"

namespace quorvex {

namespace {

/// Among some thousand jobs a few still differ, for these reasons: live text has gone on from the
/// new words before Unglobal, or the new entry has written nothing there, such as a second mark;
/// somebody has deleted most of a guess that spans the end of a paragraph, or a page break's time
/// stands behind an entry that goes on in another paragraph.
class TwoRoads : public RandomJobs {
 protected:
  TwoRoads() { road.user.settings.translation.fix_misstrokes = true; }

  /// Defines the missing entry by a global, as the editor does.
  GlobalRequest Define(const DixEntry& entry, bool has_dictionary = true) {
    GlobalRequest request;
    request.entry.key = entry.key;
    request.SetTexts("", entry.text);
    request.NoteLastStroke(road.document());
    if (has_dictionary) {
      request.SetDictionaryPath(road.dictionary().GetPathName());
      road.dictionary().StoreEntry(entry);
    }
    GlobalRun run = StenoGlobal(entry);
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    RunGlobalTask(road.document(), run);
    return request;
  }
};

/// Whether a misstroke was taken together with the stroke before it as one entry. No global
/// separates the two.
bool SharesItsText(CEngDoc& document, const DixEntry& outline) {
  for (std::optional at = TranslationOfStroke(&document.GetFirstParagraph(), 0); at;
       at = NextTranslation(*at)) {
    DixEntry found;
    AppendStrokes(*at, found);
    if (found.key != outline.key && found.key.ends_with(outline.key)) return true;
  }
  return false;
}

/// Nothing tells hidden letters that were spelled from hidden steno, which a global replaces.
bool HidesSpelledLetters(const Story& story) {
  const auto holds = [&story](const std::string& text) {
    return story.told.find(text) != text.npos;
  };
  return holds("{/?RDT}") && holds(kSpellMode);
}

/// Whoever begins a paragraph ends spelling. Where his outline had no entry, it was spelled itself,
/// with all that follows, and a global leaves spelled letters alone.
bool WouldEndSpelling(CEngDoc& document, const DixEntry& outline) {
  if (!ReadBeginning(document, outline.text).is_paragraph) return false;
  for (std::optional at = TranslationOfStroke(&document.GetFirstParagraph(), 0); at;
       at = NextTranslation(*at)) {
    DixEntry found;
    AppendStrokes(*at, found);
    if (outline.key.starts_with(found.key) && IsSpelled(document, *at)) return true;
  }
  return false;
}

TEST_P(TwoRoads, AGlobalGivesWhatTheEntryWouldHaveWrittenAndUnglobalTakesItBack) {
  for (const unsigned round : Rounds()) {
    const bool lacks_phrase = round % 4 == 3;
    const Story story(round, lacks_phrase);
    if (HidesSpelledLetters(story)) continue;
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    road.user.settings.translation.auto_by = round % 2 == 1;
    road.user.settings.translation.init_block = round % 5 == 0 ? "certificate" : "";
    road.dictionary().StoreEntry(story.entry);
    Begin(story);
    const std::string written = Finish(story);
    road.dictionary().DeleteEntry(story.entry);
    Begin(story);
    const std::string without = Finish(story);

    const bool is_spelled = WouldEndSpelling(road.document(), story.entry);
    if (!is_spelled && !SharesItsText(road.document(), story.entry)) {
      Begin(story);
      const GlobalRequest request = Define(story.entry);
      EXPECT_EQ(Finish(story), written);
      request.Unglobal(road.document());
      EXPECT_EQ(Readable(road.document()), without);
    }
    if (!lacks_phrase) road.dictionary().StoreEntry(story.entry);
  }
}

/// Whoever edits for a reporter has another dictionary, or none. The strokes may have had another
/// entry before: then one in a thousand jobs differs, mostly right behind a page break.
TEST_P(TwoRoads, AGlobalGivesTheSameWithoutTheReportersDictionary) {
  if (GoesOn()) return;
  const std::string main_dictionary = road.user.settings.general.main_dictionary;
  for (const unsigned round : Rounds()) {
    const Story story(round);
    if (HidesSpelledLetters(story)) continue;
    DixEntry earlier = story.entry;
    for (const std::string& text : {std::string(), Story(round + 1).entry.text}) {
      SCOPED_TRACE(std::to_string(round) + ": " + story.told + " for " + text);
      // Numbers in a row have become one, and no global touches what left no text.
      const bool leaves_words =
          ReadAsWritten(road.document(), text).find_first_of("{\\") == text.npos;
      if (BelongsToNumber(text) || text == "{~}" || !leaves_words) continue;
      Begin(story);
      const std::string written = Readable(road.document());
      earlier.text = text;
      text.empty() ? road.dictionary().DeleteEntry(earlier) : road.dictionary().StoreEntry(earlier);
      Begin(story);
      const std::string without = Readable(road.document());
      const bool is_spelled = WouldEndSpelling(road.document(), story.entry);
      if (!is_spelled && !SharesItsText(road.document(), story.entry)) {
        road.user.settings.general.main_dictionary.clear();
        const GlobalRequest request = Define(story.entry, false);
        EXPECT_EQ(Readable(road.document()), written);
        request.Unglobal(road.document());
        EXPECT_EQ(Readable(road.document()), without);
        road.user.settings.general.main_dictionary = main_dictionary;
      }
      road.dictionary().StoreEntry(story.entry);
    }
  }
}

/// Types, deletes and capitalises at random places, as a user may.
void EditByHand(CEngDoc& document, std::mt19937& random) {
  static constexpr std::string_view kTyped[] = {"x", " ", "well, ", " indeed", ".  ", "Sir", "-"};
  const auto pick = [&](int count) { return static_cast<int>(random() % std::max(count, 1)); };
  for (int edit = 0; edit < 6; ++edit) {
    CParagraph* paragraph = &document.GetFirstParagraph();
    for (int i = pick(6); i > 0 && paragraph->Next(); --i) paragraph = paragraph->Next();
    CDocHandle at(document, *paragraph, 0);
    at.MoveChars(pick(static_cast<int>(paragraph->GetPlainText().size()) + 1));
    if (pick(3) == 0) {
      DeleteChars(at, 1 + pick(3));
    } else {
      InsertTypedText(at, kTyped[pick(std::size(kTyped))], kTypedText);
    }
  }
}

/// The typed text, and the untranslates of an outline that nobody has edited.
struct HandWork {
  HandWork(CEngDoc& document, const DixEntry& outline) {
    for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
      const CodedText& text = each->text();
      for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
        if (each->GetRunAttributesAt(i).type == kTypedText && IsLetter(text.At(i))) {
          typed += text.At(i);
        }
      }
      for (const ParagraphUnit& unit : each->units().all()) {
        strokes += StrokeText(unit.layout, unit.keys) + " ";
      }
    }
    for (std::optional at = TranslationOfStroke(&document.GetFirstParagraph(), 0); at;
         at = NextTranslation(*at)) {
      DixEntry found;
      AppendStrokes(*at, found);
      const Stretch own = StretchOf(document, *at, *at);
      if (found.key == outline.key && HoldsTextType(own, kUntranslated) &&
          !IsCorrectedByHand(document, *at, *at)) {
        ++untranslates;
      }
    }
  }

  std::u16string typed;
  std::string strokes;
  int untranslates = 0;
};

TEST_P(TwoRoads, AGlobalReplacesItsWordsAmongCorrectionsAndWithoutTheDictionary) {
  const std::string main_dictionary = road.user.settings.general.main_dictionary;
  int replaced = 0;
  for (const unsigned round : Rounds()) {
    const Story story(round);
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    std::mt19937 random(round);
    road.dictionary().DeleteEntry(story.entry);
    Begin(story);
    EditByHand(road.document(), random);
    if (!GoesOn()) road.user.settings.general.main_dictionary.clear();
    const std::string before = Readable(road.document());
    const HandWork was(road.document(), story.entry);

    const GlobalRequest request = Define(story.entry, false);
    const HandWork is(road.document(), story.entry);
    EXPECT_EQ(is.untranslates, 0) << before << Readable(road.document());
    EXPECT_EQ(is.typed, was.typed) << before << Readable(road.document());
    EXPECT_EQ(is.strokes, was.strokes);
    replaced += was.untranslates;
    const std::string after = Readable(road.document());
    request.Unglobal(road.document());
    const HandWork again(road.document(), story.entry);
    EXPECT_EQ(again.untranslates, was.untranslates) << before << after << Readable(road.document());
    EXPECT_EQ(again.strokes, was.strokes);
    EXPECT_EQ(Readable(road.document()), before) << after;
    End();
    road.user.settings.general.main_dictionary = main_dictionary;
    road.dictionary().StoreEntry(story.entry);
  }
  EXPECT_GT(replaced, 0);
}

/// Types a letter into the word of a stroke and returns the word as it was. Returns nothing if the
/// word is too short or belongs to `outline`.
std::u16string TypeIntoWord(CEngDoc& document, int stroke, const DixEntry& outline) {
  const Translation word = TranslationOfStroke(&document.GetFirstParagraph(), stroke);
  DixEntry found;
  AppendStrokes(word, found);
  const auto text = ReadOwnWords(document, word, word);
  if (word.BeginsParagraph() || found.key == outline.key || !text || text->size() < 4) return {};
  CDocHandle at(document, *word.paragraph, word.start);
  at.SkipToTextChar();
  at.MoveChars(2);
  InsertTypedText(at, u"x", kTypedText);
  return *text;
}

TEST_P(TwoRoads, UnglobalKeepsWhatWasCorrectedSinceAndBringsAllElseBack) {
  for (const unsigned round : Rounds()) {
    const Story story(round);
    // Skips some entries if the job goes on live: those that are commands, such as a new question,
    // and those that belong to a number. The text after them was written to suit them, and next to
    // a correction nothing tells how it would read without them.
    const std::string& missing = story.entry.text;
    if (GoesOn() && (missing.starts_with('{') || BelongsToNumber(missing))) continue;
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    std::mt19937 random(round);
    const int stroke = static_cast<int>(random() % 12);
    road.dictionary().DeleteEntry(story.entry);
    Begin(story);
    const std::u16string word = TypeIntoWord(road.document(), stroke, story.entry);
    const std::string corrected = Finish(story);

    Begin(story);
    const GlobalRequest request = Define(story.entry);
    const std::u16string same_word = TypeIntoWord(road.document(), stroke, story.entry);
    Finish(story);
    request.Unglobal(road.document());
    // If the typed letter is in a word that the global didn't change, Unglobal must keep that
    // correction and restore all else.
    if (!word.empty() && word == same_word) {
      EXPECT_EQ(Readable(road.document()), corrected);
    }
    road.dictionary().StoreEntry(story.entry);
  }
}

INSTANTIATE_TEST_SUITE_P(Jobs, TwoRoads, testing::Bool(), [](const auto& info) {
  return info.param ? "ThatGoOnLive" : "ThatHaveEnded";
});

TEST(AGlobal, ReachesWhatWaitsForTheNextStroke) {
  const struct {
    const char* strokes;
    const char* outline;
    const char* text;
    const char* later;
    const char* result;
    const char* unglobaled;
  } cases[] = {
      {"KAT AEU TKOG AEU AEU KAT", "AEU", "one", "", "Cat one dog one one cat",
       "Cat a dog a a cat"},
      {"KAT TWEPB", "TWEPB", "thirty", "KAT", "Cat 30 cat", "Cat 20 cat"},
      {"KAT TPH", "TPH", "{re^}", "KAT", "Cat recat", "Cat uncat"},
      {"KAT PWAR TKOG", "PWAR/TKOG", "bardog", "KAT", "Cat bardog cat", "Cat PWAR dog cat"},
      {"KAT PWAR TKOG", "PWAR/TKOG", "bardog", "HOUS", "Cat bardog HOUS", "Cat PWAR dog HOUS"},
      {"PWAR TKOG KP PWAR TKOG", "PWAR/TKOG", "bardog", "KAT", "Bardog Bardog cat",
       "PWAR dog PWAR dog cat"},
      {"PWAR AEU APL", "PWAR", "bar", "* KAT", "Bar a cat", "PWAR a cat"},
      {"PWAR -FPLT STKPWHR KAT", "PWAR", "bar", "* * KAT", "Bar.  Cat", "PWAR.  Cat"},
      {"PWAR KAT", "PWAR", "{.}{Q}", "", "Q Cat", "PWAR cat"},
      {"KAT PWAR TKOG", "PWAR/TKOG", "thirty", "TWO PWAR", "Cat 32", "Cat PWAR dog two"},
      {"KAT PHA TKOG", "PHA/TKOG", "{.}{N}bar", "KAT", "Cat. | Bar cat", "Cat. | So dog cat"},
      // A stroke that was taken back belongs to no phrase any more.
      {"PWAR KAT TKOG", "KAT/TKOG", "catalog", "* KAT", "PWAR cat cat", "PWAR cat cat"},
      // One stroke of a number's word isn't the word.
      {"KAT TWO PWAR", "PWAR", "bar", "HUPB KAT", "Cat 200 cat", "Cat 200 cat"},
      {"KAT TWO PWAR", "TWO", "too", "HUPB KAT", "Cat 200 cat", "Cat 200 cat"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    Road road(
        "KAT = cat\nTKOG = dog\nTKOG/HOUS = doghouse\nAEU = \\a\\an\nTWEPB = twenty\nTPH = {un^}\n"
        "APL = apple\nKP = {-|}\n* = {DELETE}\n-FPLT = {.}\nSTKPWHR = {Q}\nTWO/PWAR = two\n"
        "HUPB = hundred\nPHA = {.}{N}so");
    road.Write(c.strokes);
    const DixEntry entry{.key = EncodeStenoText(kStandardLayout, c.outline), .text = c.text};
    GlobalRequest request;
    request.entry.key = entry.key;
    road.dictionary().Lookup(request.entry, CDixDoc::kCopyText);
    request.SetTexts("", entry.text);
    request.SetDictionaryPath(road.dictionary().GetPathName());
    request.NoteLastStroke(road.document());
    road.dictionary().StoreEntry(entry);
    GlobalRun run = StenoGlobal(entry);
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    RunGlobalTask(road.document(), run);
    road.Write(c.later);
    road.End();
    EXPECT_EQ(road.Text(), c.result);
    request.Unglobal(road.document());
    EXPECT_EQ(road.Text(), c.unglobaled);
  }
}

/// The stroke was taken for another word, and what stands behind it waits for the next one.
TEST(AGlobal, MakesOneNumberWhereAWordWasGuessed) {
  for (const char* const guess : {"page", "{A}", "dollars", "p.m."}) {
    for (const bool is_over : {false, true}) {
      Road road("TA = " + std::string(guess));
      road.WriteEntries({"I", "had", "two"});
      road.Write("TPA");
      road.WriteEntries({"one", "hundred"});
      if (is_over) road.End();
      const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "TPA"), .text = "million"};
      road.dictionary().StoreEntry(entry);
      RunGlobalTask(road.document(), StenoGlobal(entry));
      road.End();
      EXPECT_EQ(road.Text(), "I had 2,000,100") << guess;
    }
  }
}

/// She asks again, and had been taken for somebody who only says something. The by-line that stood
/// above her next question had another name.
TEST(AGlobal, TellsWhoAsksHoweverManyQuestionsFollow) {
  Road road("SPHEUT = {S:MS. SMITH}");
  road.user.settings.translation.auto_by = true;
  road.WriteEntries({"{S:MR. DOE}{Q}", "why", "{A}", "no", "{.}"});
  road.Write("SPHEUT SPHEUT");
  road.WriteEntries({"how", "many", "hours", "{A}", "eight", "{.}"});
  for (int i = 0; i < 6; ++i) road.WriteEntries({"{Q}", "did", "he", "go", "{A}", "no", "{.}"});
  road.End();
  const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "SPHEUT/SPHEUT"),
                       .text = "{S:MS. SMITH}{Q}"};
  road.dictionary().StoreEntry(entry);
  RunGlobalTask(road.document(), StenoGlobal(entry));
  EXPECT_THAT(road.Text(), testing::HasSubstr("BY MS. SMITH"));
  EXPECT_THAT(road.Text(), testing::HasSubstr("How many hours?"));
  EXPECT_THAT(road.Text(), testing::Not(testing::HasSubstr("(By")));
}

/// Whether a session ends in order or dies, the next one begins as behind a pause.
TEST_P(TwoRoads, AreOneInTwoSittings) {
  for (const unsigned seed : Rounds()) {
    const Story story(seed);
    std::mt19937 random(seed);
    std::vector<std::string> strokes = SplitString(TrimBlanks(story.strokes + story.later), ' ');
    const std::size_t cut = 1 + random() % (strokes.size() - 1);
    std::string first, rest;
    for (std::size_t i = 0; i < strokes.size(); ++i) (i < cut ? first : rest) += strokes[i] + ' ';
    std::vector<std::string> texts;
    for (const bool stops : {false, true}) {
      road.clock.SetTimeOfDay(10, 0, 0);
      road.StartAgain();
      road.document().DisableSaving();
      road.Write(first);
      road.session()->LeaveStrokeMode();
      road.Wait(std::chrono::seconds(2));
      if (stops) GoesOn() ? road.Crash() : road.End();
      road.Write(rest);
      road.End();
      texts.push_back(testing::PrintToString(road.MarkedParagraphs()));
    }
    EXPECT_EQ(texts[1], texts[0]) << seed << ": " << first << "| " << rest << story.told;
  }
}

/// A number goes on through it, whoever looks at the words meanwhile.
TEST(AGlobal, LeavesTheNumberBehindItOpen) {
  constexpr const char* kNumbers[] = {
      "1 -9 2 PO*EUPBT 2",     "2 PO*EUPBT 5 PERS", "TWEPB WUPB POEUPBT TWO",
      "-D/O-L 5 2 PO*EUPBT 3", "1 2 P*PL",          "TPHAOEUPB THEUR P*PL",
      "SKWRAPB 3 1 -9 -9 2",   "TWO HUPB TPAOEUF",  "TWEPB *T KAT",
      "5 THOU TKHRARS",        "2 0 1 4 PERS"};
  const std::string dictionary =
      "KAT = cat\n* = {DELETE}\n-FPLT = {.}\nPO*EUPBT = {DECIMAL}\nPOEUPBT = point\nPERS = "
      "percent\n"
      "TWEPB = twenty\nWUPB = one\nTWO = two\nTPAOEUF = five\nTPHAOEUPB = nine\nTHEUR = thirty\n"
      "P*PL = {#T}p.m.\nSKWRAPB = January{#DY}\nHUPB = hundred\nTHOU = thousand\n"
      "TKHRARS = dollars\n*T = {^th}\n-D/O-L = {$}\nTKPW = a\\an";
  const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "PWAR"), .text = "bar"};
  for (const unsigned seed : RandomSeeds(60)) {
    std::mt19937 random(seed);
    const auto roll = [&random](unsigned sides) { return random() % sides; };
    std::string strokes = roll(2) ? "KAT PWAR " : "KAT PWAR KAT ";
    strokes += kNumbers[roll(std::size(kNumbers))];
    strokes += roll(2) ? " KAT -FPLT" : " -FPLT KAT";
    Road road(dictionary);
    std::string typed;
    if (roll(2)) {
      road.Write("KAT");
      road.session()->WriteWaitingWords();
      CDocHandle end(road.document());
      end.MoveToDocumentEnd();
      InsertTypedText(end, u" x", kTypedText);
      typed = "Cat x ";
    }
    const std::vector<std::string> single = SplitString(strokes, ' ');
    const std::size_t opened = 2 + roll(single.size() - 1);
    const std::size_t place = std::min(opened + roll(4), single.size());
    std::string story;
    for (std::size_t i = 0; i <= single.size(); ++i) {
      if (i == opened) {
        story += "<Open> ";
        road.session()->WriteWaitingWords();
      }
      if (i == place) {
        story += "<Global> ";
        road.dictionary().StoreEntry(entry);
        RunGlobalTask(road.document(), StenoGlobal(entry));
      }
      if (i > 0 && roll(3) == 0) {
        story += "<Key> ";
        road.session()->WriteWaitingWords();
      }
      if (i == single.size()) break;
      story += single[i] + ' ';
      road.Write(single[i]);
      if (roll(3) == 0) road.Wait(std::chrono::milliseconds(200 << roll(4)));
    }
    road.End();
    const std::string text = road.Text();
    Road plain(dictionary + "\nPWAR = bar");
    plain.Write(strokes);
    plain.End();
    std::string expected = plain.Text();
    if (!typed.empty()) expected = typed + "c" + expected.substr(1);
    EXPECT_EQ(text, expected) << seed << ": " << story;
  }
}

TEST(AGlobal, LeavesWordsAloneThatItsStrokesHaveSpelled) {
  const struct {
    const char* strokes;
    const char* text;
    const char* result;
    bool is_read_again = false;
  } cases[] = {
      {"KAT TPEFT TKOG STEUFP TPEFT TPEFT STEUFP -FPLT", "Tefft", "Cat Tefft dog F-E-F-T-F-E-F-T."},
      {"TPEFT TKOG SPEL TPEFT KAT SPEL -FPLT", "Tefft", "Tefft dog FEFTKAT."},
      {"TPEFT TKOG SPEL TPEFT SPEL -FPLT", "{Q}Tefft", "Q Tefft dog FEFT.", true},
      {"TPEFT SPEL TPEFT SPEL TKA*RB TKOG", "Tefft", "Tefft FEFT -- dog"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    Road road("KAT = cat\nTKOG = dog\n* = {DELETE}\n-FPLT = {.}\nTKA*RB = {--}");
    TranslationSettings& settings = road.user.settings.translation;
    settings.spellmode_stroke = EncodeStenoText(kStandardLayout, "SPEL");
    settings.stitchmode_stroke = EncodeStenoText(kStandardLayout, "STEUFP");
    road.Write(c.strokes);
    road.End();
    const std::string before = road.Text();
    if (c.is_read_again) {
      ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
      road.OpenAgain();
    }
    const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "TPEFT"), .text = c.text};
    GlobalRequest request;
    request.entry.key = entry.key;
    request.SetTexts("", entry.text);
    GlobalRun run = StenoGlobal(entry);
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    RunGlobalTask(road.document(), run);
    EXPECT_EQ(road.Text(), c.result);
    request.Unglobal(road.document());
    EXPECT_EQ(road.Text(), before);
  }
}

TEST(AGlobal, ReplacesSpelledLettersThatTheUserHasMarked) {
  Road road("TKOG = dog");
  road.user.settings.translation.spellmode_stroke = EncodeStenoText(kStandardLayout, "SPEL");
  road.Write("TKOG SPEL TPEFT SPEL TKOG SPEL TPEFT SPEL");
  road.End();
  auto outlines = std::make_shared<StenoGlobals>();
  outlines->Add({.key = EncodeStenoText(kStandardLayout, "TPEFT"), .text = "Tefft"});
  outlines->IncludeMarked(road.document().GetFirstParagraph().GetStrokeUnit(1));
  RunGlobalTask(road.document(), {.outlines = std::move(outlines)});
  EXPECT_EQ(road.Text(), "Dog Tefft dog FEFT");
}

/// Writes strokes behind a global or a sitting's break, and takes some back: the text is to be what
/// it is without either.
TEST(AGlobal, ChangesNothingForTheDeleteStrokeBehindIt) {
  constexpr const char* kEntries[] = {"{.}{S:MS. JONES}",
                                      "{.}{Q}",
                                      "{A}Yes{.}{Q}",
                                      "{S:THE COURT}Sustained{.}{Q}",
                                      "yes{Q}",
                                      "yes{N}sir",
                                      "{P}(Recess taken{.)}{N}",
                                      "{Q}",
                                      "{S:MS. JONES}",
                                      "{ALLCAPS}",
                                      "{re^}",
                                      "twenty"};
  for (const std::string entry : kEntries) {
    Road road("KAT = cat\nSTKPWHR = {Q}\nTKPWHR = {A}\n* = {DELETE}\nHO*F = " + entry);
    for (const char* const later : {"* KAT KAT", "KAT * * KAT KAT", "KAT * * TKPWHR KAT"}) {
      std::vector<std::string> texts;
      for (int way = 0; way < 3; ++way) {
        road.StartAgain();
        road.Write("STKPWHR KAT TPEFT KAT HO*F");
        if (way == 1) {
          RunGlobalTask(
              road.document(),
              StenoGlobal({.key = EncodeStenoText(kStandardLayout, "TPEFT"), .text = "TPEFT"}));
        }
        if (way == 2) road.End();
        road.Write(later);
        road.End();
        texts.push_back(road.Text());
      }
      EXPECT_EQ(texts[1], texts[0]) << entry << ": " << later;
      EXPECT_EQ(texts[2], texts[0]) << entry << ": " << later << " in another sitting";
    }
  }
}

/// Who defines an entry in the midst of a transcript has it in front of that, too. The word moves
/// there by itself, and the global comes to it once more.
TEST(AGlobal, ChangesNothingForTheDeleteStrokeWhereItMovesAWord) {
  Road road("KAT = cat\nSTKPWHR = {Q}\nTKOG = {A}dog{.}\nPHA = {.}{Q}so{.}{Q}\n* = {DELETE}");
  road.Write("STKPWHR KAT TKOG PHA");
  road.session()->WriteWaitingWords();
  GlobalRun run = StenoGlobal({.key = EncodeStenoText(kStandardLayout, "TKOG"), .text = "dog"});
  run.both_ways = true;
  CEngDoc& document = road.document();
  RunGlobalTask(CDocHandle(document, *document.GetFirstParagraph().Next(), -1), run);
  road.Write("*");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat dog");
}

std::string Cats(int count) {
  std::string strokes;
  for (int i = 0; i < count; ++i) strokes += "KAT ";
  return strokes;
}

enum class Break { kNone, kStop, kCrash };

/// Writes it with the entry, and without it until a global brings that in front of the last
/// strokes, or when the session is over.
void ExpectAsWritten(const std::string& dictionary, const DixEntry& entry, std::string_view strokes,
                     std::string_view later, Break before_later = Break::kNone,
                     bool answers_name_the_witness = false) {
  std::vector<std::string> texts;
  for (const bool is_known : {true, false}) {
    Road road(dictionary);
    road.user.settings.translation.auto_by = true;
    road.user.settings.translation.answer_to_witness = answers_name_the_witness;
    road.user.settings.translation.join_same_speaker = answers_name_the_witness;
    road.SaveBlock("certificate", {"I certify", "that this is true"});
    is_known ? road.dictionary().StoreEntry(entry) : road.dictionary().DeleteEntry(entry);
    road.Write(strokes);
    if (later.empty() || before_later == Break::kStop) road.End();
    if (before_later == Break::kCrash) {
      road.Crash();
      TranslateInterrupted(road.document(), road.notes_path(), road.host);
    }
    road.dictionary().StoreEntry(entry);
    if (!is_known) RunGlobalTask(road.document(), StenoGlobal(entry));
    if (!later.empty()) road.Write(later);
    road.End();
    texts.push_back(road.Text());
  }
  EXPECT_EQ(texts[1], texts[0]) << later << static_cast<int>(before_later);
}

TEST(AGlobal, ReachesWhatShowsNoWordsBehindItsStrokes) {
  const std::string dictionary =
      "KAT = cat\nTKOG = dog\nSTKPWHR = {Q}\nTPH = {N}\nPHA = {.}{Q}\nPWHROBG = {<certificate}";
  for (const auto& [outline, strokes] : {std::pair("TPH/TPH", "KAT STKPWHR TPH TPH KAT"),
                                         {"PHA/PHA", "KAT PHA PHA KAT"},
                                         {"PWHROBG/PWHROBG", "KAT PWHROBG PWHROBG KAT"},
                                         {"PWHROBG/KAT", "PWHROBG KAT TKOG PWHROBG KAT"}}) {
    for (const char* const text : {"bar", "{.}{S:MS. ROE}", "{<certificate}"}) {
      ExpectAsWritten(dictionary, {.key = EncodeStenoText(kStandardLayout, outline), .text = text},
                      strokes, "");
    }
  }
}

/// What the new words do to those that follow, they also do over lunch.
TEST(AGlobal, ReachesTheNextSitting) {
  const std::string dictionary =
      "KAT = cat\nSTKPWHR = {Q}\nTKPWHR = {A}\nKP-PB = {CAPON}\nTKEU = did he go\nKORT = {S:THE "
      "COURT}\nHRAOE = {S:MR. LEE}";
  for (const Break before_later : {Break::kNone, Break::kStop, Break::kCrash}) {
    for (const auto& [text, strokes, later] :
         {std::tuple("where", "STKPWHR ROE TKEU", "TKPWHR KAT"),
          {"{CAPOFF}", "TKPWHR KP-PB KAT ROE KAT", "STKPWHR KAT KAT"},
          {"{S:MS. ROE}", "HRAOE STKPWHR KAT TKPWHR KAT ROE STKPWHR KAT", "KORT KAT STKPWHR KAT"},
          {"{S:MS. ROE}", "HRAOE STKPWHR KAT ROE KAT", "TKPWHR KAT STKPWHR KAT"}}) {
      ExpectAsWritten(dictionary, {.key = EncodeStenoText(kStandardLayout, "ROE"), .text = text},
                      strokes, later, before_later, true);
    }
  }
}

/// Whoever stops and goes on knows as much of the last words as if he had only paused, whatever has
/// become of them in the break.
TEST(AGlobal, LeavesWhatWaitsAndWhatIsTakenBackToTheNextSitting) {
  const std::string dictionary =
      "KAT = cat\nSTKPWHR = {Q}\nTKPWHR = {A}\nSTPH = {?}\n* = {DELETE}\nTKEU = did he "
      "see\nTPEU = fifty\nTKHRARS = dollars\nHRAOE = {S:MR. LEE}";
  enum Undone { kNever, kAtOnce, kLater };
  for (const auto& [text, strokes, later] :
       {std::tuple("Webb", "STKPWHR TKEU ROE STPH", "* * STKPWHR KAT"),
        {"three", "STKPWHR TKEU ROE", "TPEU TKHRARS"},
        {"{Q}", "STKPWHR TKEU ROE", "HRAOE KAT STKPWHR KAT"},
        {"{S:MR. GRAY}", "STKPWHR KAT TKPWHR KAT ROE", "HRAOE KAT STKPWHR KAT"}}) {
    for (const char* const block : {"", "certificate"}) {
      for (const Undone undone : {kNever, kAtOnce, kLater}) {
        const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "ROE"), .text = text};
        const auto write = [&](bool defines_in_break) {
          Road road(dictionary);
          road.SaveBlock("certificate", {"I certify", "that this is true"});
          road.user.settings.translation.final_block = block;
          if (!defines_in_break && undone == kNever) road.dictionary().StoreEntry(entry);
          road.Write(strokes);
          if (defines_in_break) road.End();
          GlobalRequest request;
          request.entry.key = entry.key;
          request.SetTexts("", text);
          GlobalRun run = StenoGlobal(entry);
          run.replaced_strokes = request.replaced_strokes =
              std::make_shared<std::vector<ReplacedStrokes>>();
          if (defines_in_break) RunGlobalTask(road.document(), run);
          if (defines_in_break && undone == kAtOnce) request.Unglobal(road.document());
          road.Write(later);
          road.End();
          if (defines_in_break && undone == kLater) request.Unglobal(road.document());
          return road.Text();
        };
        EXPECT_EQ(write(true), write(false)) << text << ' ' << block << undone;
      }
    }
  }
}

TEST(AGlobal, LetsTheRightAttorneyExamine) {
  const std::string dictionary =
      "KAT = cat\nSTKPWHR = {Q}\nTKPWHR = {A}\nHRAOE = {S:MR. LEE}\nKORT = {S:THE COURT}\n* = "
      "{DELETE}";
  const DixEntry roe{.key = EncodeStenoText(kStandardLayout, "ROE"), .text = "{S:MS. ROE}"};
  // She goes on examining, or only objects.
  for (const std::string said : {"", "KAT "}) {
    for (const std::string before : {"STKPWHR KAT ", "KORT KAT "}) {
      ExpectAsWritten(dictionary, roe,
                      "ROE KAT HRAOE STKPWHR KAT TKPWHR KAT " + before + Cats(6) + "ROE " + said +
                          "STKPWHR KAT TKPWHR " + Cats(20),
                      "");
    }
  }
  // All of a question that she has begun anew is taken back.
  ExpectAsWritten(dictionary, roe, "HRAOE STKPWHR KAT ROE KAT STKPWHR KAT KAT", "* * HRAOE KAT");
  // Whoever was to speak before does so again, also over lunch.
  for (const Break before_later : {Break::kNone, Break::kStop, Break::kCrash}) {
    ExpectAsWritten(dictionary, roe, "HRAOE KAT ROE", "* * STKPWHR KAT", before_later);
    ExpectAsWritten(dictionary, roe, "HRAOE KAT ROE", "* * * KAT", before_later);
    ExpectAsWritten(dictionary, roe, "HRAOE STKPWHR KAT ROE KAT KAT", "* * STKPWHR KAT",
                    before_later);
  }
  // She has spoken long before, too.
  ExpectAsWritten(dictionary, roe, "ROE " + Cats(20) + "ROE " + Cats(30) + "ROE KAT KAT",
                  "* * ROE KAT");
}

TEST(AGlobal, LeavesSpeakersAndMarksBesideItAsTheyWouldBe) {
  const struct {
    const char* strokes;
    std::vector<std::pair<const char*, const char*>> globals;
    const char* result;
  } cases[] = {
      {"SRAOE KAT STKPWHR KAT HRAOE STKPWHR KAT",
       {{"HRAOE", "{S:MR. LEE}"}, {"SRAOE", "{S:MR. VEE}"}},
       "MR. VEE:  Cat. | Q Cat. | BY MR. LEE: | Q Cat"},
      {"KAT TPWHR KAT", {{"TPWHR", "{N}>> "}}, "Cat | >> cat"},
      {"STKPWHR WR UF KAT ROE KAT", {{"WR", "where"}}, "Q Where you cat? | BY MS. ROE: | Q Cat"},
      // The first two join what three strokes have begun, and the last finds its own among them.
      {"KAT WR -FPLT STKPWHR UF KAT KAT KAT",
       {{"WR", "{Q}"}, {"UF", "{Q}"}, {"UF", "dog"}},
       "Cat | Q Dog cat cat cat"}};
  for (const auto& [strokes, globals, result] : cases) {
    Road road("KAT = cat\nUF = you\nSTKPWHR = {Q}\nROE = {S:MS. ROE}{Q}\n-FPLT = {.}");
    road.user.settings.translation.auto_by = true;
    road.Write(strokes);
    for (const auto& [outline, text] : globals) {
      const DixEntry entry{.key = EncodeStenoText(kStandardLayout, outline), .text = text};
      road.dictionary().StoreEntry(entry);
      RunGlobalTask(road.document(), StenoGlobal(entry));
    }
    road.End();
    EXPECT_EQ(road.Text(), result);
  }
}

/// Two attorneys, the court and a witness speak in a random order, and one has no entry at first.
TEST_P(TwoRoads, LetTheSameAttorneysExamine) {
  static constexpr const char* kTurns[] = {"HRAOE ", "HRAOE STKPWHR ", "ROE ",   "ROE STKPWHR ",
                                           "KORT ",  "STKPWHR ",       "TKPWHR "};
  const std::string dictionary =
      "KAT = cat\nSTKPWHR = {Q}\nTKPWHR = {A}\n* = {DELETE}\nHRAOE = {S:MR. LEE}\nROE = {S:MS. "
      "ROE}\n"
      "KORT = {S:THE COURT}";
  constexpr std::pair<const char*, const char*> kSpeakers[] = {
      {"HRAOE", "{S:MR. LEE}"}, {"ROE", "{S:MS. ROE}"}, {"KORT", "{S:THE COURT}"}};
  for (const unsigned round : Rounds(20)) {
    SCOPED_TRACE(round);
    std::mt19937 random(round);
    const auto speak = [&random](int turns) {
      std::string strokes;
      for (int i = 0; i < turns; ++i) {
        strokes += kTurns[random() % std::size(kTurns)] + Cats(1 + static_cast<int>(random() % 8));
      }
      return strokes;
    };
    const std::string strokes = speak(12);
    const auto& [outline, text] = kSpeakers[round % std::size(kSpeakers)];
    const auto before_later = GoesOn() ? static_cast<Break>(round / 3 % 3) : Break::kNone;
    const std::string slip = before_later == Break::kNone ? "* * " : "";
    ExpectAsWritten(dictionary, {.key = EncodeStenoText(kStandardLayout, outline), .text = text},
                    strokes, GoesOn() ? slip + speak(3) : "", before_later, round / 9 % 2 == 0);
  }
}

TEST(AGlobal, KeepsWhatStandsBeforeWordsThatAreTakenBack) {
  const std::string dictionary =
      "KAT = cat\nSTKPWHR = {Q}\n* = {DELETE}\nKW = {\"}\nTWEPB = twenty\nTPAOEUF = five\n"
      "KP = {-|}\nA* = {&a}\nPW* = {&b}\nPAR = {P}\nPREPB = {(}\nKPREPB = {)}";
  const DixEntry answer{.key = EncodeStenoText(kStandardLayout, "TKPWHR"), .text = "{A}"};
  // From the places of the entry to each other, and to the end
  for (const auto& [between, behind] : {std::pair(1, 2), std::pair(40, 4), std::pair(30, 60)}) {
    const std::string strokes = "TKPWHR KAT STKPWHR " + Cats(between) + "TKPWHR " + Cats(behind);
    for (const auto& [before, later] : {std::pair("KW KAT", "KW"),
                                        {"TWEPB", "TPAOEUF"},
                                        {"KP", "KAT"},
                                        {"A*", "PW*"},
                                        {"PAR PREPB", "KPREPB"}}) {
      ExpectAsWritten(dictionary, answer, strokes + before + " KAT KAT KAT",
                      "* * * " + std::string(later));
    }
  }
}

TEST(AGlobal, KeepsStrokesAndTypedWordsWhereItChangesTheWordBeforeIt) {
  Road road("SKWRUR = jury\nTKPWEUF = give\nKAT = cat\nWAOF = {b}Roe{n}");
  road.Write("KAT WAOF SKWRUR PWAR TKPWEUF KAT");
  road.End();
  CEngDoc& document = road.document();
  for (const int characters : {20, 2}) {
    CDocHandle at(document, document.GetFirstParagraph(), 0);
    at.MoveChars(characters);
    InsertTypedText(at, u"x", kTypedText);
  }
  road.user.settings.general.main_dictionary.clear();
  const std::string before = Readable(document);
  GlobalRequest request;
  request.entry.key = EncodeStenoText(kStandardLayout, "PWAR");
  request.SetTexts("", "{^s}");
  GlobalRun run = StenoGlobal({.key = request.entry.key, .text = "{^s}"});
  run.replaced_strokes = request.replaced_strokes =
      std::make_shared<std::vector<ReplacedStrokes>>();
  RunGlobalTask(document, run);
  EXPECT_EQ(road.Text(), "Cxat Roe juries gxive cat");
  request.Unglobal(document);
  EXPECT_EQ(Readable(document), before);
}

TEST(AGlobal, ReachesAWordBesideACorrection) {
  const struct {
    const char* strokes;
    const char16_t* typed;  ///< in place of the deleted characters
    int at;
    int deleted;
    const char* result;
    const char* text = "bar";
  } cases[] = {
      {"KAT PWAR WUPB AEU KAT", u" ", 12, 0, "Cat 20 one  a cat", "twenty"},
      {"KAT PHR PWAR KAT", u" ", 7, 0, "Cat Mr.  bar cat"},
      {"KAT PHR PWAR KAT", u" ", 8, 0, "Cat Mr.  bar cat"},
      {"KAT PWAR KAT", u" ", 3, 0, "Cat  bar cat"},
      {"KAT PWAR TKEU STKPWHR KAT", u"", 13, 3, "Cat bar did  | Q Cat"},
      {"STKPWHR KAT PWAR KAT STKPWHR KAT", u".  ", 12, 0, "Q Cat bar cat.  . | Q Cat"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.result);
    Road road("KAT = cat\nPHR = Mr.\nTKEU = did you\nSTKPWHR = {Q}\nWUPB = one\nAEU = \\a\\an");
    road.Write(c.strokes);
    road.End();
    CDocHandle at(road.document(), road.document().GetFirstParagraph(), 0);
    at.SkipToTextChar();
    at.MoveChars(c.at);
    DeleteChars(at, c.deleted);
    InsertTypedText(at, c.typed, kTypedText);
    RunGlobalTask(road.document(),
                  StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PWAR"), .text = c.text}));
    EXPECT_EQ(road.Text(), c.result);
  }
}

TEST(AGlobal, CapitalizesANumberWhoseDigitsAreMarked) {
  Road road("KAT = cat\nTKHRAR = {#M}");
  road.user.settings.translation.number_bar_untranslates = true;
  road.Write("KAT PWAR 5 TKHRAR KAT");
  road.End();
  RunGlobalTask(road.document(),
                StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PWAR"), .text = "{.}"}));
  EXPECT_EQ(road.Text(), "Cat.  Five dollars cat");
}

TEST(AGlobal, ReadsItsNeighboursFromTheTextWhereNothingElseTells) {
  const struct {
    const char* strokes;
    const char* outline;
    const char* text;
    const char* result;
  } cases[] = {
      {"TKOG RAOEUPB PWAR -FPLT", "PWAR", "bar", "Dog Reno bar."},
      {"TKOG KW PWAR KAT KWO", "PWAR", "bar", "Dog \"bar cat\""},
      {"TKOG RE PWAR KAT", "PWAR", "side", "Dog reside cat"},
      {"TKOG STOP -G KAT", "STOP", "go", "Dog going cat"},
      {"TKOG TWEPB PWAR KAT", "PWAR", "five", "Dog 20 five cat"},
      {"TKOG THRAO THOU TPOUR PWAR", "PWAR", "hundred", "Dog 3004 hundred"},
      {"TKOG WAFP -S KAT", "WAFP", "walk", "Dog walks cat"},
      {"TKOG KAER -S KAT", "KAER", "walk", "Dog walks cat"},
      {"TKOG KAER -S KAT", "-S", "is", "Dog carry is cat"},
      {"PHAFP TPEUFT TWO THOU TPOUR PWAR KAT", "PWAR", "{,}", "March fifth, 2004, cat"},
      {"TKOG PWAR PR", "PWAR", "{.}", "Dog. | [Page break]"},
      {"TKOG TKR -FPLT KAT", "TKR", "doctor", "Dog doctor.  Cat"},
  };
  SetSpellChecker([](std::string_view word) { return word == "carry" || word == "carries"; });
  for (const auto& c : cases) {
    SCOPED_TRACE(c.result);
    Road road(
        "KAT = cat\nTKOG = dog\nRAOEUPB = Reno\nKW = {\"^}\nKWO = {^\"}\nRE = {re^}\n-G = {^ing}\n"
        "STOP = stop\nTWEPB = twenty\nTHRAO = three\nTHOU = thousand\nTPOUR = four\n-FPLT = {.}\n"
        "WAFP = watch\nKAER = carry\n-S = {^s}\nPHAFP = March\nTPEUFT = fifth\nTWO = two\n"
        "PR = {PRT:Page break}\nTKR = Dr.");
    road.Write(c.strokes);
    road.End();
    road.Define(
        "RAOEUPB = reno\nKW = quite\nKWO = quoted\nRE = are\n-G = big\nSTOP = spot\nTWEPB = tent\n"
        "THRAO = threw\nTHOU = thus\nTPOUR = fort\nWAFP = wafer\nKAER = care\n-S = us\n"
        "PHAFP = match\nTPEUFT = fist\nTWO = tow\nPR = per\nTKR = door");
    road.document().Get<SourceEntries>().Clear();
    RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, c.outline),
                                                .text = c.text}));
    EXPECT_EQ(road.Text(), c.result);
  }
  SetSpellChecker({});
}

TEST(AGlobal, ReachesTheMarkAtTheEndOfALongAnswer) {
  Road road("KAT = cat\nTKPW = {A}\nP = {P}");
  road.Write("TKPW KAT P KAT HREUFBG KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT TKPW KAT");
  road.End();
  RunGlobalTask(road.document(),
                StenoGlobal({.key = EncodeStenoText(kStandardLayout, "HREUFBG"), .text = "{A}"}));
  EXPECT_EQ(road.Text(), "A Cat. | Cat | A Cat cat cat cat cat cat cat cat cat cat cat. | A Cat");
}

TEST(AGlobal, KeepsParagraphsThatWereBegunByHand) {
  for (const auto& [characters, result] :
       {std::pair(8, "Cat bar |  bar cat"), std::pair(9, "Cat bar  | bar cat")}) {
    Road road("KAT = cat");
    road.Write("KAT PWAR PWAR KAT");
    road.End();
    CDocHandle at(road.document(), road.document().GetFirstParagraph(), 0);
    at.SkipToTextChar();
    at.MoveChars(characters);
    SplitParagraph(at);
    RunGlobalTask(road.document(),
                  StenoGlobal({.key = EncodeStenoText(kStandardLayout, "PWAR"), .text = "bar"}));
    EXPECT_EQ(road.Text(), result);
  }
}

TEST(Unglobal, JoinsAParagraphAgainBesideACorrection) {
  Road road("KAT = cat\nTKOG = dog");
  road.Write("KAT TKOG PWAR KAT");
  road.End();
  GlobalRequest request;
  request.entry.key = EncodeStenoText(kStandardLayout, "PWAR");
  request.SetTexts("", "{Q}");
  GlobalRun run = StenoGlobal({.key = request.entry.key, .text = "{Q}"});
  run.replaced_strokes = request.replaced_strokes =
      std::make_shared<std::vector<ReplacedStrokes>>();
  RunGlobalTask(road.document(), run);
  CDocHandle at(road.document(), road.document().GetFirstParagraph(), 0);
  at.SkipToTextChar();
  at.MoveChars(6);
  InsertTypedText(at, u"x", kTypedText);
  request.Unglobal(road.document());
  EXPECT_EQ(road.Text(), "Cat doxg PWAR cat");
}

TEST(Unglobal, ReachesAWordWhoseSentenceBeginsElsewhereNow) {
  struct Case {
    const char* strokes;
    int deleted;
    char16_t first;
    const char* old_entry;
    const char* result;
  };
  const Case cases[] = {{"HE STPHO -D", 3, u'C', "", "STPHOed"},
                        {"HE STPHO -D", 3, u'C', "walk", "Walked"},
                        {"STPHO -D", 0, u'c', "", "STPHOed"}};
  for (const auto& [strokes, deleted, first, old_entry, result] : cases) {
    SCOPED_TRACE(result);
    Road road("HE = he\n-D = {^ed}");
    if (*old_entry) road.Define(std::string("STPHO = ") + old_entry);
    road.Write(strokes);
    road.End();
    GlobalRequest request;
    request.entry.key = EncodeStenoText(kStandardLayout, "STPHO");
    request.SetTexts("", "carry");
    GlobalRun run = StenoGlobal({.key = request.entry.key, .text = "carry"});
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    RunGlobalTask(road.document(), run);
    CDocHandle at(road.document(), road.document().GetFirstParagraph(), 0);
    at.SkipToTextChar();
    DeleteChars(at, deleted);
    at.SkipToTextChar();
    SetChar(at, first);
    request.Unglobal(road.document());
    EXPECT_EQ(road.Text(), result);
  }
}

TEST(ReadAsWritten, ShowsWordsAndLeavesOtherCommandsAsTheyAre) {
  Road road;
  const std::pair<const char*, const char*> cases[] = {{"{^s}how", "s how"},
                                                       {"can't{&a}", "can't a"},
                                                       {"February{#DY}hey", "February hey"},
                                                       {"{Q}", "{Q}"},
                                                       {"plain", "plain"}};
  for (const auto& [entry, text] : cases) {
    EXPECT_EQ(ReadAsWritten(road.document(), entry), text);
  }
}

}  // namespace
}  // namespace quorvex
