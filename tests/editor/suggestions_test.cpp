#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "command_ids.h"
#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "document/job/source_entries.h"
#include "document/search/search_scan.h"
#include "editor/dictionary/define_global.h"
#include "editor/edit_session.h"
#include "editor/keyboard.h"
#include "editor/suggest/apply_suggestion.h"
#include "editor/suggest/conflict_choice.h"
#include "editor/suggest/cursor_suggestions.h"
#include "spelling/speller.h"
#include "string_ids/suggest.h"
#include "translation/globals/entry_destination.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    -FPLT = {.}
    -T = the
    KAT = cat
    TKOG = dog
    S = is
    THR = \there\their\the
    -S = \{^s}\is
    TES/TEU/PHOEPB = testimony
    TES = test
)";

struct Scopist : Road {
  /// Makes an entry by which the stroke "TEBGS" writes `text`, and translates the strokes.
  explicit Scopist(std::string_view strokes, const std::string& text = "x") : Road(kDictionary) {
    // All tests share one speller, since it takes a while to list its words by sound.
    if (!GetSpeller().Check("cat")) ConfigureSpeller({});
    SetSpellChecker([](std::string_view word) { return GetSpeller().Check(word); });
    user.settings.translation.fix_misstrokes = false;
    user.settings.translation.steno_phonetic = false;
    Define("TEBGS = " + text);
    TranslateNotes(strokes);
    edit.emplace(document());
  }
  ~Scopist() { SetSpellChecker({}); }

  void GoTo(std::u16string_view text) {
    CDocHandle at(document());
    for (at.SkipToTextChar(); !at.GetParagraph().GetPlainText(at.index()).starts_with(text);
         at.SkipToTextChar()) {
      if (!at.MoveChars(1)) throw std::logic_error("There is no such text.");
    }
    edit->cursor = at;
  }

  std::vector<std::string> Labels() {
    SuggestAtCursor(list, *edit, &dictionary());
    std::vector<std::string> labels;
    for (const SuggestionItem& item : list.items()) {
      std::string label = WStringToStdString(item.GetCommandText().text);
      labels.push_back(label.erase(0, label.find_first_not_of(' ')));
    }
    return labels;
  }

  SuggestionItem Offered(const std::string& label) {
    const std::vector<std::string> labels = Labels();
    EXPECT_THAT(labels, testing::Contains(label));
    const std::size_t index = std::ranges::find(labels, label) - labels.begin();
    return index < labels.size() ? list.items()[index] : SuggestionItem();
  }

  bool Choose(char16_t key) { return PickConflictAlternative(*edit, key, &dictionary()); }

  std::optional<EditSession> edit;
  SuggestionList list;
};

TEST(Conflict, DigitsChooseAndZeroGoesRound) {
  Scopist job("TKOG THR KAT");
  job.GoTo(u"\\there");
  EXPECT_EQ(DescribeConflictChoices(GetConflictChoices(*job.edit, &job.dictionary())),
            "1-there 2-their 3-the ");
  const std::pair<char16_t, const char*> steps[] = {
      {u'2', "their"}, {u'5', "their"}, {u'0', "the"}, {u'0', "there"}, {u'@', "their"}};
  for (const auto& [key, word] : steps) {
    job.Choose(key);
    EXPECT_EQ(job.Text(), std::string("Dog ") + word + " cat");
  }
  EXPECT_EQ(job.StrokesInTranscript(), job.StrokesInNotes());
  job.edit->Undo();
  EXPECT_EQ(job.Text(), "Dog there cat");
}

TEST(Conflict, ZeroKnowsWhichTextBeginsTheSentence) {
  Scopist job("TEBGS KAT", "\\its\\it's");
  job.GoTo(u"\\its");
  for (const auto& [key, text] : {std::pair{u'2', "It's cat"}, {u'0', "Its cat"}}) {
    job.Choose(key);
    EXPECT_EQ(job.Text(), text);
  }
}

TEST(Conflict, ASuffixJoinsAndAWordPartsAgain) {
  Scopist job("TKOG -S KAT");
  job.GoTo(u"\\");
  job.Choose(u'!');
  EXPECT_EQ(job.Text(), "Dogs cat");
  job.Choose(u'@');
  EXPECT_EQ(job.Text(), "Dog is cat");
}

TEST(Conflict, ADigitBeforeALabelIsTypedUnlessItChoosesThere) {
  Scopist job("STKPWHR KAT THR");
  job.edit->cursor.SetBeforeParagraphStart();
  EXPECT_FALSE(job.Choose(u'2'));
  job.GoTo(u"\\there");
  EXPECT_TRUE(job.Choose(u'5'));
}

TEST(Conflict, IsDecidedWhereNoDictionaryHasIt) {
  for (const bool is_older_file : {false, true}) {
    Scopist job("TKOG THR KAT");
    job.ExchangeDictionary("KAT = cat\nTHR = \\throw\\threw");
    if (is_older_file) job.document().Get<SourceEntries>().Clear();
    job.GoTo(u"\\there");
    job.Choose(is_older_file ? u'@' : u'2');
    EXPECT_EQ(job.Text(), "Dog their cat");
    if (is_older_file) continue;
    job.Choose(u'0');
    EXPECT_EQ(job.Text(), "Dog the cat");
  }
}

TEST(Conflict, IsDecidedInARedactionWhereOtherWordsLeaveDigitsToBeTyped) {
  Scopist job("TEBGS TKOG THR KAT TEBGS", "{/?RDT}");
  job.GoTo(u"\\there");
  for (const auto& [key, word] : {std::pair{u'2', "their"}, {u'0', "the"}}) {
    EXPECT_TRUE(job.Choose(key));
    EXPECT_THAT(job.MarkedParagraphs(),
                ElementsAre("<redacted:Dog " + std::string(word) + " cat>"));
  }
  job.GoTo(u"cat");
  EXPECT_FALSE(job.Choose(u'2'));
}

/// Her notes are translated again since she has improved her dictionary.
TEST(Conflict, StaysAsItWasDecidedByHandWhenTheNotesAreTranslatedAgain) {
  constexpr struct {
    const char* strokes;
    const char* keys;  ///< "@" is the digit 2 that teaches nothing
    const char* text;
    const char* entry;  ///< that she has now
    const char* again;
  } kCases[] = {
      {"S SPHEUT SPHEUT", "@", "Is Smyth Smith", "", "Is Smyth Smith"},
      {"S SPHEUT SPHEUT", "@", "Is Smyth Smith", "SPHEUT = \\Schmidt\\Smyth\\Smith",
       "Is Smyth Schmidt"},
      {"S SPHEUT KAT", "@", "Is Smyth cat", "SPHEUT = \\Schmidt\\Smith", "Is Schmidt cat"},
      {"S SPHEUT KAT", "@", "Is Smyth cat", "SPHEUT = Smith", "Is Smith cat"},
      {"S SPHEUT KAT", "<DelWord>old Smyth ", "Is old Smyth cat", "", "Is Smyth cat"},
      {"S SPHEUT KAT", "<Right><Right><Del>y", "Is Smyth cat", "", "Is Smyth cat"},
      {"S SPHEUT KAT", "@<Right><Right><Right><Right><Right>e", "Is Smythe cat", "",
       "Is Smyth cat"},
      {"TEUTS KAT", "@", "It's cat", "", "It's cat"},
      {"KAT -S", "@", "Cat is", "", "Cat is"},
      {"S PAERT -S", "@", "Is parities", "", "Is parities"},
      {"KAT TWO HUPB", "@", "Cat 200", "", "Cat 200"},
      {"KAT TEBGS SPHEUT", "@", "Cat Smyth", "", "Cat Smyth"},
  };
  for (const bool has_times : {true, false}) {
    for (const auto& [strokes, keys, text, entry, again] : kCases) {
      SCOPED_TRACE(testing::Message() << strokes << ' ' << keys << ' ' << entry << has_times);
      Scopist job("", "{/?RDT}");
      job.user.settings.translation.first_conflict = true;
      job.Define(
          "SPHEUT = \\Smith\\Smyth\nTEUTS = \\its\\it's\nPAERT = \\party\\parity\nTWO = "
          "\\to\\two\nHUPB = hundred");
      auto notes = job.registry.notes.Open(job.notes_path());
      StrokeTime time{.hour = 9};
      for (const std::string& steno : SplitString(strokes, ' ')) {
        const StenoKeys stroke = KeysAt(EncodeStenoText(kStandardLayout, steno), 0);
        ++time.second;
        notes->AppendStroke({{0, kStandardLayout, stroke}, has_times ? time : StrokeTime(), 0});
      }
      job.registry.notes.Close(notes);
      job.Begin(TranslationMode::kQuickTran);
      job.edit.emplace(job.document());
      job.edit->cursor.SetBeforeParagraphStart();
      Scan(job.edit->cursor, kScanAllConflicts);
      std::string_view pressed = keys;
      if (pressed.starts_with('@')) {
        job.Choose(u'@');
        pressed.remove_prefix(1);
      }
      PressKeys(*job.edit, pressed);
      EXPECT_EQ(job.Text(), text);
      job.edit.reset();
      job.Define(entry);
      for (int i = 0; i < 2; ++i) {
        job.Retranslate();
        job.Begin(TranslationMode::kQuickTran);
        EXPECT_EQ(job.Text(), again);
      }
    }
  }
}

TEST(Conflict, OnlyAPlainDigitTeachesTheTranslator) {
  for (const char16_t key : {u'2', u'@'}) {
    Scopist job("S THR KAT");
    job.GoTo(u"\\there");
    job.Choose(key);
    job.edit.reset();
    job.StartAgain();
    job.TranslateNotes("S THR KAT");
    EXPECT_EQ(job.Text() == "Is their cat", key == u'2') << job.Text();
  }
}

TEST(Conflict, IsLearnedByTheDictionaryThatHasIt) {
  Scopist job("KAT");
  job.edit.reset();
  PrepareDestination(kGlobalJob, &job.document());
  CDixDoc* const own = OpenJobDictionary(job.document(), 0, kWithoutSearch);
  ASSERT_NE(own, nullptr);
  Road::Define(*own, "TKOG = \\dock\\doc");
  job.TranslateNotes("S TKOG KAT");
  job.edit.emplace(job.document());
  job.GoTo(u"\\dock");
  job.Choose(u'2');
  DixEntry in_main{.key = EncodeStenoText(kStandardLayout, "TKOG")};
  DixEntry in_job = in_main;
  job.dictionary().Lookup(in_main);
  OpenJobDictionary(job.document(), 0, 0)->Lookup(in_job);
  EXPECT_EQ(in_main.text, "dog");
  EXPECT_TRUE(in_job.AIData().ends_with('2'));
}

TEST(Suggestions, TakeNoMarkApart) {
  Scopist job("STKPWHR KAT -FPLT TKOG");
  for (const char* const part : {"-F = of", "-PLT = ment"}) job.Define(part);
  job.GoTo(u".");
  EXPECT_THAT(job.Labels(), testing::Not(testing::Contains(testing::HasSubstr("of"))));
}

TEST(Suggestions, ReworkTheWordAtTheCursorInOneStep) {
  struct {
    const char* text;
    const char16_t* at;
    const char* label;
    const char* result;
  } cases[] = {{"I will not go", u"will", "won't", "I won't go"},
               {"can't you", u"Can", "cannot", "Cannot you"},
               {"so tell them now", u"tell", "tell 'em", "So tell 'em now"},
               {"and she's here", u"e's", "she has", "And she has here"},
               {"a seperate room", u"sep", "separate", "A separate room"},
               {"to some one else", u"some", "someone", "To someone else"},
               {"a backyard party", u"back", "back yard", "A back yard party"},
               {"a well-known man", u"well", "well known", "A well known man"},
               {"the FBI man", u"FBI", "F-B-I", "The F-B-I man"},
               {"was walking home", u"walk", "walk", "Was walk home"},
               {"had 25 cats", u"5", "twenty-five", "Had twenty-five cats"},
               {"had 2500 then", u"2", "$2,500", "Had $2,500 then"},
               {"a two year term", u"year", "two-year [Shift -]", "A two-year term"},
               {"and the the cat", u"he cat", "...a dash[-]", "And the -- the cat"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    Scopist job("STKPWHR TEBGS", c.text);
    const std::string before = job.Text();
    job.GoTo(c.at);
    ApplySuggestion(*job.edit, job.Offered(c.label));
    EXPECT_EQ(job.Text(), std::string("Q ") + c.result);
    job.edit->Undo();
    EXPECT_EQ(job.Text(), before);
  }
}

TEST(Suggestions, SubListsPlaceMarks) {
  const std::pair<int, const char*> cases[] = {{str::kSuggestPeriod, "Yes.  Sir"},
                                               {str::kSuggestQuestionMark, "Yes?  Sir"},
                                               {str::kSuggestComma, "Yes, sir"},
                                               {str::kSuggestSemicolon, "Yes; sir"},
                                               {str::kSuggestPeriodComma, "Yes., sir"}};
  for (const auto& [code, result] : cases) {
    Scopist job("STKPWHR TEBGS", "yes, sir");
    job.GoTo(u"ir");
    job.Offered("Change punctuation to...");
    ApplySuggestion(*job.edit, {.code = code});
    EXPECT_EQ(job.Text(), std::string("Q ") + result);
  }
}

TEST(Suggestions, ABlockIsJoinedOrSurrounded) {
  Scopist job("STKPWHR TEBGS", "it is a b c d then");
  const auto mark = [&] {
    job.GoTo(u"a b");
    const CDocHandle start(job.edit->cursor);
    job.GoTo(u"then");
    job.edit->block.Set(start, job.edit->cursor);
  };
  mark();
  ApplySuggestion(*job.edit, job.Offered("a-b-c-d"));
  EXPECT_EQ(job.Text(), "Q It is a-b-c-d then");
  job.edit->Undo();
  mark();
  job.Offered("Punctuation: Surround...");
  ApplySuggestion(*job.edit, {.code = str::kSuggestWithParentheses});
  EXPECT_EQ(job.Text(), "Q It is (a b c d) then");
  job.edit->Undo();
  job.GoTo(u"c d");
  InsertTypedText(job.edit->cursor, u"\u0142 ", kTypedText);
  mark();
  EXPECT_THAT(job.Labels(), testing::Not(testing::Contains(testing::HasSubstr("?"))));
}

TEST(Suggestions, NoSealedWordIsSearchedForInTheWeb) {
  Scopist job("TKOG KAT");
  job.GoTo(u"cat");
  InsertRedactedText(job.edit->cursor, u"quetzl ");
  const CDocHandle end(job.edit->cursor);
  job.GoTo(u"quetzl");
  for (const bool hides : {false, true}) {
    job.document().EditHeader().layout.redact = hides ? 1 : 0;
    for (const bool is_marked : {false, true}) {
      is_marked ? job.edit->block.Set(job.edit->cursor, end) : job.edit->block.Clear();
      EXPECT_EQ(std::ranges::count(job.Labels(), "Google: quetzl"), hides ? 0 : 1) << is_marked;
    }
  }
}

TEST(Suggestions, TypedWordsGetNoTextsOfTheirNeighboursStrokes) {
  Scopist job("TKOG KAT");
  job.GoTo(u"cat");
  InsertTypedText(job.edit->cursor, u"big ", kTypedText);
  const CDocHandle end(job.edit->cursor);
  job.GoTo(u"big");
  job.edit->block.Set(job.edit->cursor, end);
  EXPECT_EQ(job.Labels().front(), "Copy");
}

TEST(Suggestions, AnEntryTakesTheStrokesThatItExplains) {
  Scopist job("TKOG TES TEUF PHOEPB KAT");
  job.GoTo(u"test");
  const auto entry = ReplaceByEntry(*job.edit, job.Offered("testimony   (3)").entry);
  EXPECT_THAT(job.MarkedParagraphs(), ElementsAre("Dog testimony cat"));
  ASSERT_TRUE(entry);
  EXPECT_EQ(entry->FormatListLine(), "TES TEUF PHOEPB  =  testimony");
  EXPECT_EQ(job.StrokesInTranscript(), job.StrokesInNotes());
  job.Labels();
  EXPECT_EQ(job.list.items().at(9).command, cmd::kBlockMark);
}

TEST(Suggestions, APickThatBecomesAGlobalCanBeTakenBackEverywhere) {
  Scopist job("STKPWHR TEBGS KAT TEBGS", "{U:claim}");
  const std::vector<std::string> before = job.MarkedParagraphs();
  job.GoTo(u"Claim");
  const auto entry =
      ReplaceByEntry(*job.edit, {.key = EncodeStenoText(kStandardLayout, "TEBGS"), .text = "snow"});
  ASSERT_TRUE(entry);
  DefineGlobal(*job.edit, {.entry = *entry}, {.dictionary = job.dictionary().GetPathName()});
  EXPECT_EQ(job.Text(), "Q Snow cat snow");
  Unglobal(*job.edit, 0);
  EXPECT_EQ(job.MarkedParagraphs(), before);
}

TEST(Suggestions, ALabelOffersOtherSpeakersAndABlankItsCommands) {
  Scopist job("STKPWHR KAT TEBGS", "{S:THE COURT}one{S:MR. LEE}two{S:MS. ROE}three");
  job.GoTo(u"Three");
  ApplySuggestion(*job.edit, job.Offered("MR. LEE"));
  EXPECT_EQ(job.edit->cursor.GetLabelText().substr(0, 7), u"MR. LEE");
  EXPECT_EQ(job.edit->cursor.GetParagraphText(), u"Three");

  InsertTypedText(job.edit->cursor, u"{name}", kFieldText);
  job.GoTo(u"{name");
  EXPECT_THAT(job.Labels(), ElementsAre("Fill in this field", "Fill in all blanks", "Modify field",
                                        "Delete form field", "Job variables"));
}

TEST(Suggestions, ACorrectionOfDictatedTextIsRecordedBesideTheTranscript) {
  Scopist job("TKOG KAT TKOG");
  job.document().SetInfoInt(DocInfoKey::kVoice, 1);
  job.GoTo(u"cat");
  ReplaceByEntry(*job.edit, {.text = "hat"});
  std::ifstream lines(std::filesystem::path(job.document().GetPath()).replace_extension(".cor"));
  std::string line;
  std::getline(lines, line);
  EXPECT_THAT(line, testing::ContainsRegex("\that\t[0-9]+\t[0-9]+$"));
}

TEST(Suggestions, ContinuationDashesPassOverALongInterruption) {
  Scopist job("STKPWHR KAT -FRPBLGTS TEBGS STKPWHR TKOG", std::string(70, 'o') + " and so on");
  job.GoTo(u"Dog");
  ApplySuggestion(*job.edit, job.Offered("Continuation dashes"));
  EXPECT_THAT(job.Paragraphs(), ElementsAre("Q Cat --", testing::EndsWith("so on."), "Q -- dog"));
}

}  // namespace
}  // namespace quorvex
