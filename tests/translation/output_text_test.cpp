#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/speakers.h"
#include "translation/output_stage.h"

namespace quorvex {
namespace {

struct Case {
  std::vector<std::string> entries;
  std::string text;
};

void Check(const std::vector<Case>& cases, const std::function<void(UserSettings&)>& change = {}) {
  for (const Case& c : cases) {
    OutputStage stage;
    if (change) change(stage.settings());
    stage.Write(c.entries);
    EXPECT_EQ(stage.Text(), c.text) << testing::PrintToString(c.entries) << "\n"
                                    << testing::PrintToString(stage.trace);
  }
}

TEST(OutputText, SpacesCapitalsAndMarks) {
  Check({
      {{"the", "cat", "{.}", "it", "sat", "{.}"}, "The cat.  It sat."},
      {{"is", "it", "{?}", "yes", "{,}", "it", "is", "{;}", "so", "{:}", "go"},
       "Is it?  Yes, it is; so:  go"},
      {{"it", "{--}", "well"}, "It~-- well"},
      {{"2|it is", "{.}", "2|The Judge knows"}, "It is.  The Judge knows"},
      // Soft commas, which only stand where no other mark does.
      {{"well", "{,?}", "no", "{.}", "{,?}", "but", "why", "{,}", "{,?}", "who"},
       "Well, no.  But why, who"},
      // How a dictionary entry says where spaces go.
      {{"a", "{~}", "b", "{^}", "c", "New{~}York"}, "A~bc New~York"},
      {{"{&a}", "{&b}", "word", "{&c}", "{&-d}", "{&-e}"}, "Ab word c-d-e"},
      {{"at", "3", "{#T}p.m.", "{.}", "so"}, "At 3:00~p.m.  So"},
      {{"in_{brace_}", "a_\\b"}, "In{brace} a\\b"},
      {{"{unknown}", "word"}, "Unknown word"},
      {{"one", "{NULL}", "word"}, "One word"},
  });
}

TEST(OutputText, PrefixesAndSuffixes) {
  Check({
      {{"make", "{^ing}", "it"}, "Making it"},
      {{"we", "stop", "{^ed}"}, "We stopped"},
      {{"the", "Dr.", "{^s}", "smith", "left"}, "The Drs.~Smith left"},
      {{"a", "city", "{^s}", "and", "witness", "{^s}"}, "A cities and witnesses"},
      {{"so", "{re^}", "write", "it"}, "So rewrite it"},
      {{"so", "{re^}", "make", "{.}"}, "So remake."},
      {{"a", "{^-^}", "b", "{^'s}"}, "A-b's"},
      {{"{Q}", "go", "{^ing}", "on"}, "[Q]Going on"},
  });
}

TEST(OutputText, QuotationMarksOpenAndClose) {
  Check({
      {{"he", "said", "{\"}", "go", "on", "{\"}", "and", "left"}, "He said \"go on\" and left"},
      {{"{\"}", "go", "{\"}", "he", "said"}, "\"Go\" he said"},
      {{"he", "said", "{,}", "{\"}", "go", "{.\"}", "then"}, "He said, \"go.\"  Then"},
      {{"go", "{.}", "{\"}", "the", "man", "went", "{.}", "{\"}", "the", "end"},
       "Go.  \"The man went.\"  The end"},
      {{"{Q}", "did", "he", "say", "{\"}", "go", "{.}", "{\"}", "{A}", "{(}", "the", "man", "{)}"},
       "[Q]Did he say \"go.\"\n[A](The man)"},
      {{"see", "{(}", "page", "2", "{)}", "there"}, "See (page~2) there"},
      {{"go", "{.}", "{(}", "he", "left", "{.}", "{)}", "now"}, "Go.  (He left.)  Now"},
  });
}

TEST(OutputText, QuotationMarksOfOneDirectionMixWithTheTogglingOne) {
  Check({
      {{"say", "{\"^}", "go", "{\"}", "or", "{\"}", "stay", "{\" }", "or", "{\"}", "so"},
       "Say \"go\" or \"stay\" or \"so"},
      {{"go", "{.}", "{ \"}", "the", "end", "{!}", "{^\"}", "the", "cat"},
       "Go.  \"The end!\"  The cat"},
      {{"{Q}", "say", "{, \"}", "go", "{?\"}", "{A}", "no"}, "[Q]Say, \"go?\"\n[A]No"},
  });
}

TEST(OutputText, CurlyQuotationMarksLeaveTheSentenceAsItIs) {
  Check({{{"so", "{.}", "{\x93^}", "go", "{.}", "{^\x94}", "why"}, "So.  \x93Go.\x94  Why"},
         {{"so", "{.}", "{\xAB^}", "go", "{.}", "{^\xBB}", "why"}, "So.  \xABGo.\xBB  Why"},
         {{"\xAB{^}", "go", "{.}", "{^}\xBB", "why"}, "\xABGo.\xBB  Why"},
         {{"so", "{.}", "{\xAB^}{~}", "go", "{~}{?}", "why"}, "So.  \xAB~Go~?  Why"},
         {{"{\xBF^}", "go", "{?}"}, "\xBFGo?"},
         {{"a", "{\x91^}", "go", "{^\x92}", "sign"}, "A \x91go\x92 sign"}});
}

TEST(OutputText, LettersInAnotherFontFollowTheSameWord) {
  Check({{{"{m^}{superon}2{n}", "away"}, "M2 away"},
         {{"{CO^}{subon}2{n}level"}, "CO2 level"},
         {{"{10^}{superon}6{n}", "cells"}, "106 cells"},
         {{"{i}Roe{n}", "{^'s}", "{i}", "will"}, "Roe's will"},
         {{"{&F}", "{i}", "{&B}", "{n}", "{&I}"}, "FBI"},
         {{"No.{~}5", "and", "5{~}mg"}, "No.~5 and 5~mg"}});
}

TEST(OutputText, SoftMarksGiveWay) {
  Check({
      {{"go", "{,?}", "{,?}", "{,?}", "on"}, "Go, on"},
      {{"go", "{;?}", "{.}", "on", "{,?}", "{;}", "so", "{,?}", "{:}"}, "Go.  On; so:"},
      {{"Acme Inc.", "{,?}", "{.}"}, "Acme Inc."},
      {{"yes,", "{.}", "no", "{,}", "{?}"}, "Yes.  No,?"},
      {{"{A}yes{,}", "{.}", "no"}, "[A]Yes.  No"},
      {{"yes,", "{,}", "he", "left", "{?}", "{.}", "(He nods.)", "{.}"},
       "Yes, he left?  (He nods.)"},
      {{"was", "No.", "{.}"}, "Was No."},
      {{"{(}", "for", "Acme Inc.", "{.)}", "{(}", "for", "it", "{.)}"},
       "(For Acme Inc.)  (For it.)"},
      {{"with", "Acme Inc.", "{,?}sir{,?}", "{.}"}, "With Acme Inc., sir."},
      {{"go", "{--}", "{,?}sir{,?}", "{(}", "{,?}now{,?}", "{)}"}, "Go~-- sir, (now)"},
      {{"go", "{,?}", "{DECIMAL}", "5"}, "Go, .5"},
      {{"go", "{,}", "{?}"}, "Go,?"},
      {{"say", "{\"}", "go", "{,?}sir{,?}", "{\"}", "he", "said"}, "Say \"go, sir,\" he said"},
      {{"say", "{\"}", "go", "{,?}sir{,?}", "{\"}", "{?}", "so"}, "Say \"go, sir\"?  So"},
      {{"{A}", "\x93Go", "{,?}sir{,?}", "{^\x94}", "{Q}", "so"}, "[A]\x93Go, sir\x94.\n[Q]So"},
      {{"say", "{\"}", "go", "{,}", "{\"}", "{.}"}, "Say \"go,\"."},
  });
}

/// Quotation marks and brackets may stand behind the mark, whatever entries have written them.
TEST(OutputText, SentencesHaveOneMark) {
  Check({
      {{"{Q}", "with", "Acme Inc.", "{,}", "{Q}", "so"}, "[Q]With Acme Inc.\n[Q]So"},
      {{"{Q}", "with", "Acme Inc.", "{,}", "{A}", "so"}, "[Q]With Acme Inc.?\n[A]So"},
      {{"{Q}", "so", "{?}", "{,}", "{Q}", "so"}, "[Q]So?\n[Q]So"},
      {{"{P}(Exhibit{#N}", "9", "marked for identification.)", "{.}{Q}", "so"},
       "(Exhibit~9 marked for identification.)\n[Q]So"},
      {{"{P}(Exhibit", "1", "was marked.)"}, "(Exhibit~1 was marked.)"},
      {{"{P}(Whereupon, Exhibit", "1", "was marked.)"}, "(Whereupon, Exhibit~1 was marked.)"},
      {{"{Q}See Plaintiff's Exhibit", "2", "{,}", "page", "3"},
       "[Q]See Plaintiff's Exhibit~2, page~3"},
      {{"{P}", "{(}", "recess", "taken", "{)}", "{.}{Q}", "so"}, "(Recess taken)\n[Q]So"},
      {{"{A}", "he", "(for Acme", "Inc.)", "{.}", "so"}, "[A]He (for Acme Inc.)  So"},
      {{"{A}", "yes", "{.}", "[LAUGHTER]", "{Q}", "so"}, "[A]Yes.  [LAUGHTER]\n[Q]So"},
      {{"{A}", "yes", "[LAUGHTER]", "{Q}", "so"}, "[A]Yes [LAUGHTER].\n[Q]So"},
      {{"{Q}", "is", "he", "(with Acme", "Inc.)", "{A}", "no"},
       "[Q]Is he (with Acme Inc.)?\n[A]No"},
      {{"{A}", "he", "seen", "[sic]", "{Q}", "so"}, "[A]He seen [sic].\n[Q]So"},
      {{"{Q}", "What?", "{?}", "{A}", "no"}, "[Q]What?\n[A]No"},
      {{"{Q}", "say", "{\"}", "go", "{?}", "{\"}", "{?}", "so"}, "[Q]Say \"go?\"  So"},
      {{"{A}", "say", "\"go", "on.\"", "{.}", "so", "{!}"}, "[A]Say \"go on.\"  So!"},
      {{"so", "{!}", "{?}", "so", "{?}", "{?}"}, "So!?  So??"},  // as the reporter means it
  });
}

TEST(OutputText, NoCommandOfAnImportedDictionaryIsWrittenAsAWord) {
  std::vector<std::string> commands = SplitString(
      "{NULL};{$};{l1};{l0};{#M};{#T};{#D};{DELETE};{BLANK};{FLUSH};{M:Make untran};{&};{&-};"
      "{DECIMAL};{^};{--};{~};{-|};{|-};{|};{u};{b};{i};{n};{superon};{subon};{};{N};{C};{F};{P};"
      "{Q};{A};{S:};{ALLCAPS};{CAPON};{CAPOFF};{A:bold};{A:normal};{<none};{PRT:Page break}",
      ';');
  for (int i = 1; i <= 9; ++i) commands.push_back("{CMD" + std::to_string(i) + "}");
  for (int i = 0; i <= 32; ++i) commands.push_back("{PGH" + std::to_string(i) + "}");
  for (const std::string& command : commands) {
    OutputStage stage;
    stage.Write({"%", command, "%"});
    stage.Text();
    for (const CParagraph* p = &stage.document().GetFirstParagraph(); p; p = p->Next()) {
      for (const char16_t c : p->GetPlainText()) {
        EXPECT_FALSE(IsLetter(c) || c == u'|') << command;
      }
    }
  }
}

TEST(OutputText, Paragraphs) {
  Check({
      {{"{Q}", "who", "{A}", "me"}, "[Q]Who?\n[A]Me"},
      {{"{Q}", "who", "{?}", "{A}", "me", "{.}", "{Q}", "why"}, "[Q]Who?\n[A]Me.\n[Q]Why"},
      {{"{S:THE COURT}", "quiet", "{S:MR. SMITH}", "yes"},
       "[THE COURT:  ]Quiet.\n[MR. SMITH:  ]Yes"},
      {{"{S:[MALE VOICE]}", "so", "{U:[sic]}", "yes"}, "[[MALE VOICE]:  ]So [sic] yes"},
      {{"{Q}", "so", "{N}", "look", "{P}", "(Recess)", "{Q}", "now"},
       "[Q]So.\nLook.\n(Recess)\n[Q]Now"},
      {{"{Q}", "{A}", "me"}, "[A]Me"},
      {{"{Q}", "where", "did", "he", "go", "{N}", "he", "left", "{N}", "so"},
       "[Q]Where did he go?\nHe left.\nSo"},
      {{"{Q}", "so", "{U1}", "why"}, "[Q]So.\n[\"Q]Why"},
      {{"{Q}", "did", "he", "{,}", "{A}", "me"}, "[Q]Did he?\n[A]Me"},
      {{"{S:MR. SMITH}", "did", "he", "{?}{A}", "yes", "{--}", "{?}{A}", "no"},
       "[MR. SMITH:  ]Did he?\n[A]Yes~--\n[A]No"},
      {{"{S:MR. SMITH}", "ready", "{?}{A}", "{S:THE COURT}", "yes"},
       "[MR. SMITH:  ]Ready?\n[THE COURT:  ]Yes"},
      {{"{Q}Did you", "see", "the", "car", "{A}", "no"}, "[Q]Did you see the car?\n[A]No"},
      {{"{Q}", "you", "saw", "the", "car", "{?}{A}", "no"}, "[Q]You saw the car?\n[A]No"},
      {{"{Q}", "so", "{PRT:page break}", "look", "{PRT:Comment}", "note"},
       "[Q]So.\n[Page break]\nLook.\n[Co: ]note"},
  });
}

TEST(OutputText, FollowsTheRulesToTheEndOfALongEntry) {
  std::string stipulation;
  for (int i = 0; i < 60; ++i) stipulation += "cat{,}";
  EXPECT_TRUE(Written({stipulation + "sat"}).ends_with("cat, cat, sat"));
}

TEST(OutputText, Capitals) {
  Check({
      {{"{CAPON}", "the", "cat", "{CAPOFF}", "sat"}, "The Cat sat"},
      {{"so", "{ALLCAPS}", "the", "cat", "{CAPOFF}", "sat"}, "So THE CAT sat"},
      {{"{ALLCAPS}", "at", "nine", "o'clock", "{,}", "or", "nine", "fifteen", "so"},
       "AT NINE O'CLOCK, OR 9:15 SO"},
      {{"so", "{-|}", "cat", "sat"}, "So Cat sat"},
      {{"so", "cat", "{|-}", "sat"}, "So Cat sat"},
      {{"see", "{-|}", "the", "end", "{?}{-|}", "{b}", "a", "Dr.", "of", "law"},
       "See The end?  A Dr.~of law"},
      {{"{ALLCAPS}", "Kennedy", "{^s}", "city", "{^s}"}, "KENNEDYS CITIES"},
  });
}

// Captioners write in the fixed format and end lines in the middle of a sentence.
TEST(OutputText, FixedLinesGoOnWithTheSentence) {
  Check(
      {
          {{"so", "{N}", "look", "{.}", "{N}", "yes", "{?}", "{F}", "he", "{F}", "left"},
           "So\nlook.\nYes?\nHe\nleft"},
          {{"so", "{P}(Recess.){F}", "he", "left"}, "So\n(Recess.)\nHe left"},
          {{"{N}", "look"}, "Look"},
          {{"so", "{,}", "{N}", "{\"}", "look", "{.}", "{\"}", "{N}", "yes"},
           "So,\n\"look.\"\nYes"},
      },
      [](UserSettings& settings) { settings.document.default_pgh = kFixedFormat; });
}

TEST(OutputText, Numbers) {
  Check({
      {{"he", "had", "five", "hundred", "twenty", "cows"}, "He had 520 cows"},
      {{"he", "had", "five", "hundred", "and", "twenty", "cows"}, "He had 520 cows"},
      {{"five", "hundred", "and", "more", "cows"}, "500 and more cows"},
      {{"from", "one", "hundred", "and", "two", "hundred", "cows"}, "From 100 and 200 cows"},
      {{"for", "15", "dollars", "and", "12", "people"}, "For $15 and 12 people"},
      {{"for", "15", "dollars", "and", "50", "cents"}, "For $15.50"},
      {{"it", "cost", "fifteen", "dollars", "{.}", "so"}, "It cost $15.  So"},
      {{"it", "cost", "2|five thousand", "two", "hundred", "dollars"}, "It cost $5,200"},
      {{"the", "twenty", "fifth", "one"}, "The 25th one"},
      {{"he", "was", "six", "feet", "tall"}, "He was 6~feet tall"},
      {{"a", "six", "foot", "man"}, "A 6-foot man"},
      {{"it", "was", "three", "{DECIMAL}", "five"}, "It was 3.5"},
      {{"{#R}", "nine"}, "IX"},
      {{"on", "12", "may"}, "On 12 may"},
      {{"twelve", "people"}, "Twelve people"},
      {{"one", "of", "us"}, "One of us"},
      {{"he", "was", "one", "hundred", "{.}"}, "He was 100."},
      {{"section", "5", "5"}, "Section 55"},
      {{"about", "two", "third", "{^s}", "of", "it"}, "About two thirds of it"},
      {{"at", "505", "fifth", "street"}, "At 505 fifth street"},
      {{"agent", "007", "in", "5000000", "or", "{#Q}", "25", "000"},
       "Agent 007 in 5000000 or~25,000"},
      {{"so", "five", "thousand", "six", "thousand", "cows"}, "So 5,000, 6,000 cows"},
      {{"for", "fifty", "dollars", "twenty", "fifth"}, "For $50 25th"},
      {{"for", "fifty", "dollars", "1600", "people"}, "For $50 1600 people"},
      {{"by", "a", "thousand", "two", "miles", "or", "twenty"}, "By a thousand two~miles or 20"},
      {{"by", "two", "inches", "by", "one", "inch"}, "By 2~inches by 1 inch"},
      {{"a", "ten", "point", "lead", "of", "twenty", "point", "{^s}"},
       "A ten point lead of 20 points"},
      {{"at", "that", "point", "five", "men", "{.}", "first", "point", "two"},
       "At that point five men.  First point two"},
      {{"in", "{#DY}", "20", "19", "{.}", "on", "{#DY}", "5", "20", "19"}, "In~2019.  On~5, 2019"},
      {{"on", "{#DY}", "3", "1", "20", "18", "{.}", "on", "{#DY}", "2", "2"},
       "On~31, 2018.  On~22"},
      {{"in", "{#DY}", "19", "7", "6", "{.}", "in", "{#DY}", "2", "0", "2", "1"},
       "In~1976.  In~2021"},
      {{"on", "{#DY}", "14", "two", "of", "us"}, "On~14, two of us"},
      {{"on", "{#DY}", "2", "5", "twenty", "nineteen"}, "On~25, 2019"},
      {{"on", "June{#DY}", "2", "1", "two", "men"}, "On June~21 two men"},
      {{"on", "June{#DY}", "20", "twelve", "men"}, "On June~20, 12 men"},
      {{"on", "June{#DY}", "2", "1", "2019", "two", "men"}, "On June~21, 2019, two men"},
      {{"on", "June{#DY}", "twenty", "2", "0", "19"}, "On June~20, 2019"},
      {{"in", "June{#DY}", "twelve", "thousand", "nineteen", "men"}, "In June~12,019 men"},
      {{"on", "June{#DY}", "14", "9", "{#T}a.m."}, "On June~14, 9:00~a.m."},
      {{"on", "June", "fourteen", "nine", "thirty", "{#T}a.m."}, "On June 14, 9:30~a.m."},
      {{"on", "June", "2", "2", "30", "{#T}p.m."}, "On June 2, 2:30~p.m."},
      {{"on", "June", "14", "nine", "thirty", "he", "left"}, "On June 14, nine thirty he left"},
      {{"on", "June", "5", "to", "12", "20", "20"}, "On June 5 to 12, 2020"},
      {{"Bates", "2", "1", "15", "through", "2", "1", "18"}, "Bates 2115 through 2118"},
      {{"3", "thousand", "4", "12", "people", "or", "1", "hundred", "2", "0"},
       "3,412 people or 120"},
      {{"in", "19", "93", "3", "of", "them"}, "In 1993 three of them"},
      {{"in", "2013", "{,}", "he", "went"}, "In 2013, he went"},
      {{"on", "page{#N}", "9", "30", "two", "men"}, "On page~930 two men"},
      {{"{Q}", "what", "page{#N}", "{?}{A}", "so"}, "[Q]What page?\n[A]So"},
      {{"the", "June{#DY}", "{#DY}", "{Q}", "so"}, "The June\n[Q]So"},
      {{"it", "was", "5", "{DECIMAL}", "5", "0", "two", "weeks"}, "It was 5.50 two weeks"},
      {{"I", "paid", "5", "thousand", "two", "years", "ago"}, "I paid 5,000 two years ago"},
      {{"for", "a", "hundred", "and", "{,}", "fifty", "dollars"},
       "For a hundred and, fifty dollars"},
      {{"on", "{#D}", "6", "18", "98"}, "On~June 18, '98"},
  });
  Check({{{"five", "hundred", "and", "twenty", "cows"}, "500 and 20 cows"}},
        [](UserSettings& settings) { settings.numbers.process_group_word = false; });
  Check({{{"five", "hundred", "point", "21st"}, "Five hundred point 21st"},
         {{"at", "5", "{#T}", "or", "{.}", "a.m.", "{?}", "{#D}", "so"}, "At 5 or.  A.m.?  So"},
         {{"on", "{pre^}", "{#D}", "test", "and", "{pre^}", "a.m."}, "On pretest and prea.m."},
         {{"half", "{-^}", "{#D}", "{^s}"}, "Half -s"}},
        [](UserSettings& settings) { settings.numbers.use_number_rules = false; });
}

TEST(OutputText, Conflicts) {
  Check({
      {{"it", "is", "\\a\\an", "apple", "or", "\\a\\an", "pear"}, "It is an apple or a pear"},
      {{"\\a\\an", "\xD8re"}, "An \xD8re"},
      {{"to", "\\two\\too", "much"}, "To \\two\\too much"},
      {{"\\a\\an", "{-|}", "English", "man"}, "An English man"},
      {{"\\a\\an", "{\"}", "apple", "{\"}", "or", "\\a\\an", "{\"}", "pear", "{\"}"},
       "An \"apple\" or a \"pear\""},
      {{"\\a\\an", "{\x93^}", "old", "{^\x94}", "man"}, "An \x93old\x94 man"},
      {{"it", "is", "\\a\\an", "{b}", "{CAPON}", "apple", "{CAPOFF}"}, "It is an Apple"},
      {{"\\a\\an", "{(}", "old", "{)}", "man"}, "An (old) man"},
      {{"\\a\\an", "{,}", "apple"}, "A, apple"},
      {{"\\a\\an", "{,}", "{-|}", "apple"}, "A, Apple"},
      {{"the", "\\a\\an", "{A}", "apple"}, "The a\n[A]Apple"},
  });
  Check({{{"to", "\\two\\too", "much"}, "To two much"}},
        [](UserSettings& settings) { settings.translation.first_conflict = true; });
}

TEST(OutputText, ByLines) {
  Check({
      {{"{S:MR. SMITH}", "{Q}", "who", "{A}", "me"}, "[BY MR. SMITH:]\n[Q]Who?\n[A]Me"},
      {{"{S:BY MR. SMITH}", "{Q}", "who", "{A}", "me"}, "[BY MR. SMITH:]\n[Q]Who?\n[A]Me"},
      {{"{S:MR. SMITH}", "{.}{Q}", "who"}, "[BY MR. SMITH:]\n[Q]Who"},
      {{"{S:MR. SMITH}", "{?}{Q}", "who"}, "[BY MR. SMITH:]\n[Q]Who"},
      {{"{S:MR. SMITH}", "{.}", "{Q}", "who"}, "[BY MR. SMITH:]\n[Q]Who"},
      {{"{S:MR. SMITH}", "{?}", "{Q}", "who"}, "[MR. SMITH:  ]?\n[Q]Who"},
      {{"{S:MR. SMITH}", "{Q}", "{S:THE COURT}", "wait"}, "[BY MR. SMITH:]\n[THE COURT:  ]Wait"},
      {{"{A}", "me", "{Q}", "{S:MR. SMITH}", "who"}, "[A]Me.\n[Q     (By Mr. Smith:) ]Who"},
      {{"{A}", "me", "{Q}", "{S:By Mr. Smith}", "who"}, "[A]Me.\n[Q     (By Mr. Smith:) ]Who"},
  });
  const std::vector<std::string> interrupted = {"{S:MR. SMITH}", "{Q}", "who", "{S:THE COURT}",
                                                "quiet",         "{Q}", "me"};
  Check({{interrupted, "[BY MR. SMITH:]\n[Q]Who?\n[THE COURT:  ]Quiet.\n[Q]Me"}});
  std::vector<std::string> named_with_by = interrupted;
  named_with_by[0] = "{S:BY MR. SMITH}";
  for (const auto& entries : {interrupted, named_with_by}) {
    Check({{entries, "[BY MR. SMITH:]\n[Q]Who?\n[THE COURT:  ]Quiet.\n[Q     (By Mr. Smith:) ]Me"}},
          [](UserSettings& settings) { settings.translation.auto_by = true; });
  }
}

TEST(OutputText, NamesHaveTheLettersOfTheirLabels) {
  OutputStage stage;
  stage.stage();
  stage.document().EditHeader().speakers = {{.master = "DEFENDANT"}};
  UpdateSpeaker(stage.document(), u"DEFENDANT", u"MR. DVO\u0158\u00C1K");
  KeepNameForLabels(stage.document(), u"MR. DVO\u0158\u00C1K");
  const std::string name = stage.document().header().speakers[0].current;
  stage.Write({"{S:" + name + "}", "so", "{S:" + name + "}", "{Q}", "who", "{A}", "me", "{Q}",
               "{S:" + name + "}", "why"});
  stage.stage().Flush();
  std::u16string labels;
  for (const CParagraph* at = &stage.document().GetFirstParagraph(); at; at = at->Next()) {
    labels += GetLabelText(stage.document(), *at) + u'|';
  }
  EXPECT_EQ(labels,
            u"MR. DVO\u0158\u00C1K:  |BY MR. DVO\u0158\u00C1K:|Q|A|Q     (By Mr. "
            u"Dvo\u0159\u00E1k:) |");
}

TEST(OutputText, FollowsTheSettings) {
  Check({{{"{Q}", "so", "{Q}", "who", "{A}", "me"}, "[Q]So.\nWho?\n[A]Me"},
         {{"{S:THE COURT}", "so", "{S:THE COURT}", "go"}, "[THE COURT:  ]So.\nGo"}},
        [](UserSettings& settings) { settings.translation.join_same_speaker = true; });
  Check({{{"{Q}", "who", "{S:THE COURT}", "go", "{A}", "me", "{Q}", "why", "{A}", "so"},
          "[Q]Who?\n[THE COURT:  ]Go.\n[THE WITNESS:  ]Me.\n[Q]Why?\n[A]So"}},
        [](UserSettings& settings) { settings.translation.answer_to_witness = true; });
  Check({{{"he", "said", "{\"}", "no", "{\"}", "{.}", "{Q}", "{\"}", "why", "{\"}", "{Q}", "so"},
          "He said \"no.\"\n[Q]\"Why.\"\n[Q]So"},
         {{"{A}", "he", "said", "{\"}", "no", "{,}", "{\"}", "{Q}", "so"},
          "[A]He said \"no.\"\n[Q]So"}},
        [](UserSettings& settings) { settings.translation.quote_tuck = true; });
  Check({{{"{Q}", "where", "did", "he", "go", "{N}", "he", "left", "{N}", "so"},
          "[Q]Where did he go.\nHe left.\nSo"}},
        [](UserSettings& settings) {
          for (PghFormatData& format : settings.document.pgh_formats) format.flags = 0;
        });
  Check({{{"{U:STPH}", "word"}, "<STPH> word"}},
        [](UserSettings& settings) { settings.translation.untran_borders = "<>"; });
}

TEST(OutputText, IsCountedAndMarkedForWhatItIs) {
  OutputStage stage;
  StringList& rules = stage.user.List(SettingsList::kEntryFormat);
  rules.insert(rules.end(), {"{RED}={/?RDO}", "{OPEN}={/?RDF}"});
  SortSettingsLines(rules);
  stage.Write(
      {"a", "{U:STPH}", "\\two\\too", "\\a\\an", "word", "{RED}", "secret", "plan", "{OPEN}"});
  stage.WriteEntry({.text = "TKPW", .strokes = 1, .text_type = kUntranslated});
  stage.Text();
  std::string marked;
  const CParagraph& paragraph = stage.document().GetFirstParagraph();
  int type = kPlainText;
  for (int i = 0; i < paragraph.GetTextLength(); ++i) {
    if (!paragraph.text().IsTextAt(i)) continue;
    const int now = paragraph.GetRunAttributesAt(i).type;
    if (std::exchange(type, now) != now) marked += '[' + std::to_string(now) + ']';
    marked += static_cast<char>(paragraph.GetCharAt(i));
  }
  EXPECT_EQ(marked, "A [1]STPH[0] [2]\\two\\too[0] [4]a[0] word [9]secret plan[0] [1]TKPW");
  const auto count = [&](DocInfoKey key) { return stage.document().GetInfoInt(key); };
  EXPECT_EQ(count(DocInfoKey::kUntranslated), 1);
  EXPECT_EQ(count(DocInfoKey::kConflicts), 2);
  EXPECT_EQ(count(DocInfoKey::kConflictsSelected), 1);
}

}  // namespace
}  // namespace quorvex
