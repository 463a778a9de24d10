// A word that is put in afterwards has to read as if it had been written.

#include <cstdlib>
#include <memory>
#include <random>
#include <set>
#include <string>

#include <gmock/gmock.h>

#include "core/language/language_rules.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "translation/globals/global_request.h"
#include "translation/globals/global_task.h"
#include "translation/globals/scratch_transcript.h"
#include "translation/road.h"

namespace quorvex {

namespace {

/// What reporters of many schools have in their dictionaries.
constexpr const char* kIdioms[] = {
    "cat",         "the",
    "make",        "give",
    "stop",        "city",
    "jury",        "carry",
    "apple",       "hour",
    "street",      "Main Street",
    "Mr.",         "he",
    "said",        "yes",
    "no",          "go",
    "did you",     "record",
    "gentleman",   "\\a\\an",
    "a",           "{^s}",
    "{^ing}",      "{^ed}",
    "{re^}",       "{un^}",
    "{^'s}",       "{^-}",
    "{-^}",        "{.}",
    "{.}",         "{,}",
    "{?}",         "{;}",
    "{:}",         "{--}",
    "{,?}",        "{,?}sir{,?}",
    "{!}",         "{Q}",
    "{Q}",         "{A}",
    "{A}",         "{S:MR. LEE}",
    "{S:MS. ROE}", "{N}",
    "{A}yes",      "{Q}Please",
    "yes{N}sir",   "{C}",
    "{P}",         "{-|}",
    "{|-}",        "{ALLCAPS}",
    "{CAPON}",     "{CAPOFF}",
    "{&a}",        "{&b}",
    "{&F}",        "{&I}",
    "one",         "two",
    "twenty",      "five",
    "hundred",     "dollars",
    "point",       "and",
    "20",          "5",
    "{#D}",        "mile",
    "minute",      "fifth",
    "{\"^}",       "{^\"}",
    "\"",          "{(^}",
    "{^)}",        "{~}",
    "{^}",         "{b}",
    "{n}",         "{PRT:Page break}",
    "there",       "\\their\\there",
    "is",          "{.}So",
    "{,}but",      "{/?RDT}",
    "{?}",         "{NULL}",
    "STPHO",
};

std::string Outline(std::size_t n) {
  static constexpr std::string_view kLeft = "STKPWHR", kRight = "FRBLGDZ";
  static constexpr std::string_view kVowels[] = {"A", "O", "E", "U", "AO", "EU", "AE"};
  return kLeft[n % 7] + std::string(kVowels[n / 7 % 7]) + kRight.at(n / 49 % 7);
}

std::string Readable(const CParagraph& paragraph, const CEngDoc& document) {
  const ParagraphAttributes& a = paragraph.attributes();
  std::string line =
      "{" + std::to_string(a.format) + " " + WStringToStdString(document.GetPghLabel(a.label)) +
      " s" + std::to_string(a.strokes) + " " + std::to_string(a.time.time.hour) + ":" +
      std::to_string(a.time.time.minute) + ":" + std::to_string(a.time.time.second) + "." +
      std::to_string(a.time.time.hundredths) + " " + std::to_string(a.time.elapsed) + "} ";
  const std::u16string& text = paragraph.GetText();
  for (std::size_t i = 0; i < text.size();) {
    if (IsText(text[i])) {
      line += text[i] == kLockSpace ? '~' : WStringToStdString(text.substr(i, 1))[0];
      ++i;
      continue;
    }
    const TextCode code = ReadCode(text, i);
    line += std::string("<") + "?sft#"[code.code] + std::to_string(code.value) + ">";
    i += static_cast<std::size_t>(code.length);
  }
  line += "  [";
  for (const ParagraphUnit& unit : paragraph.units().all()) {
    line += (unit.IsCounted() ? " " : " !") + StrokeText(unit.layout, unit.keys);
  }
  return line + " ]";
}

std::string Readable(const CEngDoc& document) {
  std::string text;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    text += Readable(*at, document) + "\n";
  }
  return text;
}

/// Some strokes of a job, and one entry that is missing from the dictionary at first.
struct Story {
  explicit Story(unsigned seed) {
    std::mt19937 random(seed);
    const std::size_t missing = random() % std::size(kIdioms);
    entry.key = EncodeStenoText(kStandardLayout, Outline(missing));
    entry.text = kIdioms[missing];
    for (int i = 0; i < 18; ++i) {
      std::size_t idiom = random() % std::size(kIdioms);
      if (random() % 3 == 0) idiom = random() % 21;
      if (random() % 8 == 0) idiom = missing;
      (i > 12 ? later : strokes) += Outline(idiom) + " ";
      told += (idiom == missing ? "[" : "") + std::string(kIdioms[idiom]) +
              (idiom == missing ? "] " : " | ");
    }
  }

  DixEntry entry;
  std::string strokes;
  std::string later;  ///< written after the global, if the job goes on
  std::string told;
};

class TwoRoads : public testing::TestWithParam<bool> {
 protected:
  TwoRoads() {
    SetSpellChecker([](std::string_view word) {
      static const std::set<std::string_view> kWords = {
          "cat",     "make",    "making", "give",      "giving", "stop",  "city",  "jury",
          "carry",   "apple",   "hour",   "street",    "record", "there", "their", "cats",
          "the",     "he",      "go",     "gentleman", "yes",    "no",    "said",  "and",
          "is",      "did",     "you",    "one",       "two",    "five",  "fifth", "twenty",
          "hundred", "dollars", "point",  "mile",      "minute", "please"};
      return kWords.contains(word);
    });
    road.user.settings.translation.fix_miss = false;
    std::string lines;
    for (std::size_t i = 0; i < std::size(kIdioms); ++i) {
      lines += Outline(i) + " = " + kIdioms[i] + "\n";
    }
    road.Define(lines);
  }
  ~TwoRoads() override { SetSpellChecker({}); }

  bool GoesOn() const { return GetParam(); }

  void Begin(const Story& story) {
    road.clock.SetTimeOfDay(10, 0, 0);
    road.StartAgain();
    road.document().DisableSaving();
    road.Write(story.strokes);
    if (!GoesOn()) End();
  }
  std::string Finish(const Story& story) {
    if (GoesOn()) road.Write(story.later);
    End();
    return Readable(road.document());
  }
  /// An orderly end saves, which would take most of the time.
  void End() {
    if (!road.session()) return;
    road.session()->FlushPending();
    road.session()->stage().Flush();
    road.Crash();
    SetSessionDictionary(road.document(), nullptr);
  }

  Road road;
};

TEST_P(TwoRoads, AGlobalGivesWhatTheEntryWouldHaveWrittenAndUnglobalTakesItBack) {
  // More of them are for trials by hand.
  const char* const wanted = std::getenv("QUORVEX_ROUNDS");
  const unsigned rounds = wanted ? std::atoi(wanted) : 60;
  for (unsigned round = 0; round < rounds; ++round) {
    const Story story(round);
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    Begin(story);
    const std::string written = Finish(story);
    road.dictionary().DeleteEntry(story.entry);
    Begin(story);
    const std::string without = Finish(story);

    Begin(story);
    GlobalRequest request;
    request.entry.key = story.entry.key;
    request.SetTexts("", story.entry.text);
    request.SetDictionaryPath(road.dictionary().GetPathName());
    request.NoteLastStroke(road.document());
    road.dictionary().StoreEntry(story.entry);
    GlobalRun run = StenoGlobal(story.entry);
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    RunGlobalTask(road.document(), run);
    EXPECT_EQ(Finish(story), written);
    request.Unglobal(road.document());
    EXPECT_EQ(Readable(road.document()), without);
    road.dictionary().StoreEntry(story.entry);
  }
}

/// Somebody types, deletes and capitalises at random places.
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

/// What was typed, and the untranslates of an outline that nobody has touched.
struct HandWork {
  HandWork(CEngDoc& document, const DixEntry& outline) {
    for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
      const CodedText& text = each->text();
      for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
        if (each->GetRunAttributesAt(i).type == kTypedText && IsLetter(text.At(i))) {
          typed += ToLowerChar(text.At(i));
        }
      }
      for (const ParagraphUnit& unit : each->units().all()) {
        strokes += StrokeText(unit.layout, unit.keys) + " ";
      }
    }
    for (auto at = TranslationAt(CDocHandle(document, document.GetFirstParagraph(), -1)); at;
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
  const char* const wanted = std::getenv("QUORVEX_ROUNDS");
  const unsigned rounds = wanted ? std::atoi(wanted) : 60;
  const std::string main_dictionary = road.user.settings.general.main_dictionary;
  int replaced = 0;
  for (unsigned round = 0; round < rounds; ++round) {
    const Story story(round);
    SCOPED_TRACE(std::to_string(round) + ": " + story.told);
    std::mt19937 random(round);
    road.dictionary().DeleteEntry(story.entry);
    Begin(story);
    EditByHand(road.document(), random);
    if (!GoesOn()) road.user.settings.general.main_dictionary.clear();
    const std::string before = Readable(road.document());
    const HandWork was(road.document(), story.entry);

    GlobalRequest request;
    request.entry.key = story.entry.key;
    request.SetTexts("", story.entry.text);
    request.NoteLastStroke(road.document());
    GlobalRun run = StenoGlobal(story.entry);
    run.replaced_strokes = request.replaced_strokes =
        std::make_shared<std::vector<ReplacedStrokes>>();
    RunGlobalTask(road.document(), run);
    const HandWork is(road.document(), story.entry);
    EXPECT_EQ(is.untranslates, 0) << before << Readable(road.document());
    // This one changes the word before it, whoever wrote that.
    if (story.told.find("{|-}") == std::string::npos) {
      EXPECT_EQ(is.typed, was.typed) << before << Readable(road.document());
    }
    EXPECT_EQ(is.strokes, was.strokes);
    replaced += was.untranslates;
    const std::string after = Readable(road.document());
    request.Unglobal(road.document());
    const HandWork again(road.document(), story.entry);
    EXPECT_EQ(again.untranslates, was.untranslates) << before << after << Readable(road.document());
    EXPECT_EQ(again.strokes, was.strokes);
    End();
    road.user.settings.general.main_dictionary = main_dictionary;
    road.dictionary().StoreEntry(story.entry);
  }
  EXPECT_GT(replaced, 0);
}

INSTANTIATE_TEST_SUITE_P(Jobs, TwoRoads, testing::Bool(), [](const auto& info) {
  return info.param ? "ThatGoOnLive" : "ThatHaveEnded";
});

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
