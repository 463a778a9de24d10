#include "realtime/output_fixture.h"

namespace quorvex {
namespace {

using E = OutputEvent;

/// An output type without a class of its own, which shows what all types have in common.
constexpr int kPlain = 99;

using LineHandling = Outputs;

TEST_F(LineHandling, TurnsEventsIntoLines) {
  struct {
    const char* name;
    std::function<void(OutputSettings&)> settings;
    std::vector<std::pair<E, std::string>> events;
    std::string received;
  } const cases[] = {
      {"words leave one by one",
       {},
       {{E::kText, " Good morning"}, {E::kText, ","}, {E::kText, " sir"}, {E::kEndOfLine, ""}},
       "Good morning, sir\r\n"},
      {"what is taken back is sent as backspaces",
       {},
       {{E::kText, "cat"}, {E::kBackspace, ""}, {E::kTakeBack, "ca"}, {E::kText, "dog"}},
       "cat\b\b\bdog"},
      {"a word that goes to the next line stays where nothing can be erased",
       [](auto& s) { s.allow_backspaces = 0; },
       {{E::kText, "no"},
        {E::kText, " go"},
        {E::kBackspace, "w"},
        {E::kBackspace, "w"},
        {E::kBackspace, "w"},
        {E::kText, " "},
        {E::kEndOfLine, " "},
        {E::kText, "go"},
        {E::kText, "."},
        {E::kText, " Red"}},
       "no go. Red"},
      {"the next line begins with a word that was struck above",
       [](auto& s) { s.allow_backspaces = 0; },
       {{E::kText, "go"},
        {E::kBackspace, ""},
        {E::kBackspace, ""},
        {E::kEndOfLine, "\n"},
        {E::kLineText, "  "},
        {E::kText, "go"}},
       "go\r\n  go"},
      {"another word in its place goes there",
       [](auto& s) { s.allow_backspaces = 0; },
       {{E::kText, "go"},
        {E::kBackspace, "w"},
        {E::kBackspace, "w"},
        {E::kText, " "},
        {E::kEndOfLine, " "},
        {E::kText, "went"}},
       "go\r\nwent"},
      {"a word that is held back is changed without a trace",
       [](auto& s) { s.flush_word_delay = 2000; },
       {{E::kText, "the cat"}, {E::kTakeBack, "cat"}, {E::kText, "dog"}, {E::kEndOfLine, ""}},
       "the dog\r\n"},
      {"a line of one closing mark is none",
       [](auto& s) { s.flush_word_delay = 2000; },
       {{E::kText, "Yes"}, {E::kEndOfLine, ""}, {E::kText, "."}, {E::kEndOfLine, ""}},
       "Yes\r\n\r\n"},
      {"capitals, but not where letters are kept",
       [](auto& s) { s.all_caps = 1; },
       {{E::kText, "at \x15McCoy\x16's"},
        {E::kSuspendCaps, ""},
        {E::kSuspendCaps, ""},
        {E::kText, " home"},
        {E::kRestoreCaps, ""},
        {E::kText, " now"}},
       "AT McCoy'S home NOW"},
      {"lines broken at the right margin, not where the transcript has them",
       [](auto& s) {
         s.force_margins = 1;
         s.right_margin = 12;
         s.indentation = 2;
       },
       {{E::kParagraph, "    Q. "},
        {E::kText, "Where were"},
        {E::kEndOfLine, ""},
        {E::kLineText, "     "},
        {E::kText, "you then?"},
        {E::kFlush, ""},
        {E::kPass, ""}},
       "\r\n  Q. Where\r\nwere you\r\nthen?"},
      {"a full stop finds room on a full row",
       [](auto& s) {
         s.force_margins = 1;
         s.right_margin = 12;
       },
       {{E::kText, "It was"},
        {E::kText, " easy"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, "."},
        {E::kText, " No"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, " never"},
        {E::kFlush, ""},
        {E::kPass, ""}},
       "It was easy.\r\nNo never"},
      {"a mark behind a tied space stays on the row of its word",
       [](auto& s) {
         s.force_margins = 1;
         s.right_margin = 12;
       },
       {{E::kText, "Is"},
        {E::kText, " it easy"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, "\x10?"},
        {E::kText, " Was it"},
        {E::kText, " easy"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, "\x10?"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kBackspace, ""},
        {E::kBackspace, ""},
        {E::kText, "."},
        {E::kText, " See p."},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText,
         "\x10"
         "21034"},
        {E::kFlush, ""},
        {E::kPass, ""}},
       "Is it easy ?\r\nWas it easy?\b.\r\nSee p.\b\b\b\r\np. 21034"},
      {"what joins a word late stays on its row, unless it would be cut off there",
       [](auto& s) {
         s.force_margins = 1;
         s.right_margin = 12;
       },
       {{E::kText, "It was"},
        {E::kText, " easy"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, ","},
        {E::kText, " so sleep"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, "walking"},
        {E::kFlush, ""},
        {E::kPass, ""}},
       "It was easy,\r\nso sleep\r\nwalking"},
      {"an ending that has no room takes its word along",
       [](auto& s) {
         s.force_margins = 1;
         s.right_margin = 12;
       },
       {{E::kText, "Go"},
        {E::kText, " on walk"},
        {E::kFlush, ""},
        {E::kPass, ""},
        {E::kText, "ing"},
        {E::kFlush, ""},
        {E::kPass, ""}},
       "Go on walk\b\b\b\b\b\r\nwalking"},
      {"an address that is too long for any row goes on in the next ones",
       [](auto& s) {
         s.force_margins = 1;
         s.right_margin = 12;
       },
       {{E::kText, "See"},
        {E::kText, " www.roads-and-rails.gov/help"},
        {E::kText, " now"},
        {E::kFlush, ""},
        {E::kPass, ""}},
       "See\r\nwww.roads-a\r\nnd-rails.go\r\nv/help now"},
      {"a pop-on caption has its last word, also where captions aren't shown whole",
       [](auto& s) { s.flush_word_delay = 2000; },
       {{E::kBeginCaption, ""}, {E::kText, "Good night."}, {E::kFlushCaption, ""}},
       "Good night."},
      {"the last live word keeps its capitals when a script follows",
       [](auto& s) {
         s.all_caps = 1;
         s.flush_word_delay = 2000;
       },
       {{E::kText, "the dog."}, {E::kFlush, ""}, {E::kSuspendCaps, ""}, {E::kText, " News "}},
       "THE DOG. News"},
      {"a word that ends at the left margin's column keeps the blank behind it",
       [](auto& s) {
         s.force_margins = 1;
         s.left_margin = 3;
       },
       {{E::kText, "Yes"}, {E::kText, " it"}, {E::kText, " was"}, {E::kFlush, ""}, {E::kPass, ""}},
       "Yes it was"},
      {"a hard space is none of the places where words end",
       [](auto& s) { s.flush_word_delay = 2000; },
       {{E::kText,
         "10\x10"
         "feet high"}},
       "10 feet"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const auto receiver = Add(kPlain, c.settings);
    for (const auto& [event, text] : c.events) Say(event, text);
    EXPECT_EQ(receiver->received, c.received);
    outputs.Remove(0);
  }
}

/// Words before it were struck where nothing can be erased, and what somebody has typed behind them
/// comes again each time.
TEST_F(LineHandling, AWordIsReadOnceThoughOthersGoBeforeIt) {
  const auto receiver = Add(kPlain, [](auto& s) { s.allow_backspaces = 0; });
  for (const char* const word : {"Go", " on", " up", " now"}) Text(word);
  for (int strokes = 0; strokes < 2; ++strokes) {
    for (int i = 0; i < 6; ++i) Say(E::kBackspace);
    Text("now");
  }
  Text(" then");
  EXPECT_EQ(receiver->Take(), "Go on up now then");
}

TEST_F(LineHandling, HeldWordsGoOutInTime) {
  const auto receiver = Add(kPlain, [](auto& s) { s.flush_word_delay = 500; });
  Text("one two");
  EXPECT_EQ(receiver->Take(), "one");
  PassTime(490ms);
  EXPECT_EQ(receiver->Take(), "");
  PassTime(30ms);
  EXPECT_EQ(receiver->Take(), " two");

  Text(" three");
  Say(E::kFlush);
  PassTime(10ms);
  EXPECT_EQ(receiver->Take(), " three");
  EXPECT_TRUE(outputs[0].TakeReleaseRequest());
  EXPECT_FALSE(outputs[0].TakeReleaseRequest());

  Text(" four");
  outputs.Close();
  EXPECT_EQ(receiver->Take(), " four");
  PassTime(10ms);
  EXPECT_TRUE(outputs.IsClosed());
}

TEST_F(LineHandling, WordsKeepTheirDistance) {
  const auto receiver = Add(kPlain, [](auto& s) { s.maximum_wpm = 60; });
  Text("one two three");
  Say(E::kEndOfLine);
  EXPECT_EQ(receiver->Take(), "one");
  PassTime(990ms);
  EXPECT_EQ(receiver->Take(), "");
  clock.SetTimeOfDay(0, 0);  // a change of the time of day delays nothing
  PassTime(10ms);
  EXPECT_EQ(receiver->Take(), " two");
  PassTime(1000ms);
  EXPECT_EQ(receiver->Take(), " three\r\n");

  Text("four five six");
  outputs.Close();
  PassTime(1000ms);
  EXPECT_EQ(receiver->Take(), "four") << "the last words are no faster than the others";
  outputs.HoldNothingBack();
  outputs.Pump();
  EXPECT_EQ(receiver->Take(), " five six") << "unless the program ends";
}

TEST_F(LineHandling, SilenceBeginsWhenTheLastWordHasLeft) {
  const auto viewer = Add(kOutCC, [](auto& s) {
    s.maximum_wpm = 60;
    s.timeout_to_blank = 3000;
  });
  const std::string blank = "\x14\x2C";
  PassTime(1000ms);
  Text("one two three four five six");
  PassTime(6000ms);
  EXPECT_THAT(viewer->Take(),
              testing::AllOf(testing::EndsWith(" six"), testing::Not(testing::HasSubstr(blank))));
  PassTime(4000ms);
  EXPECT_THAT(viewer->Take(), testing::HasSubstr(blank));
}

TEST_F(LineHandling, ClearingHoldsUpNoWords) {
  for (const int type : {kOutCC, kOutTT, kOutSR, kOutCO}) {
    for (const int flush_delay : {0, 2000}) {
      const auto receiver = Add(type, [&](auto& s) {
        s.timeout_to_blank = 4;
        s.flush_word_delay = flush_delay;
      });
      Say(E::kDocument);
      for (int i = 0; i < 200; ++i) {
        Text(" words");
        PassTime(300ms);
      }
      PassTime(6000ms);
      receiver->Take();
      Text(" last");
      PassTime(6000ms);
      std::string shown = receiver->Take();
      for (char& c : shown) c &= 0x7F;  // teletext has a parity bit
      EXPECT_THAT(shown, testing::HasSubstr("last")) << type << ' ' << flush_delay;
      outputs.Remove(0);
    }
  }
}

TEST_F(LineHandling, TheMarkOfASentenceBeforeAPauseNeverStandsAlone) {
  for (const int type : {kOutCC, kOutTT, kOutLC, kOutCO}) {
    const auto receiver = Add(type, [](auto& s) { s.timeout_to_blank = 3000; });
    Say(E::kDocument);
    Text("Is it");
    PassTime(4000ms);
    receiver->Take();
    Text("?");
    Text("  Yes");
    PassTime(500ms);
    std::string shown = receiver->Take();
    for (char& c : shown) c &= 0x7F;  // teletext has a parity bit
    EXPECT_THAT(shown, testing::HasSubstr("Yes")) << type;
    EXPECT_THAT(shown, testing::Not(testing::ContainsRegex("[?]|  Yes"))) << type;
    outputs.Remove(0);
  }
}

TEST_F(LineHandling, OnlyWordsCountForTheSpeed) {
  const auto receiver = Add(kPlain, [](auto& s) { s.maximum_wpm = 60; });
  for (const char* text : {"Walk", "ing", ",", " --", ".", "  Then", ".", " 5"}) Text(text);
  EXPECT_EQ(receiver->Take(), "Walking, --. ");
  PassTime(1000ms);
  EXPECT_EQ(receiver->Take(), " Then.");
}

TEST_F(LineHandling, NothingIsLostWhileTheReceiverIsAway) {
  const auto receiver = Add(kPlain);
  const auto other = Add(kPlain);
  Text("one");
  receiver->reachable = false;
  receiver->lost = "ne";
  PassTime(10ms);
  receiver->received = "o";
  Text(" two");
  EXPECT_EQ(outputs.GetStates()[0].trouble, "Connection lost");
  PassTime(5000ms);
  EXPECT_EQ(outputs.GetStates()[0].state, OutputStatus::State::kConnecting);
  EXPECT_EQ(outputs.GetStates()[0].trouble, "Can't be reached for 5 seconds");
  EXPECT_EQ(outputs.GetStates()[1].trouble, "");
  receiver->reachable = true;
  PassTime(10ms);
  EXPECT_EQ(receiver->received, "one two");
  EXPECT_EQ(outputs.GetStates()[0].trouble, "");
  EXPECT_EQ(outputs.GetStates()[0].interruptions, 1);

  receiver->takes_text = false;
  Text(" three");
  PassTime(4000ms);
  EXPECT_EQ(outputs.GetStates()[0].trouble, "Text is late by 4 seconds");
  EXPECT_EQ(other->received, "one two three");

  // A receiver that takes nothing holds up the program's end for ten seconds at most.
  outputs.Close();
  PassTime(9000ms);
  EXPECT_FALSE(outputs.IsClosed());
  PassTime(2000ms);
  EXPECT_TRUE(outputs.IsClosed());
}

TEST_F(LineHandling, ClosedAndDisabledOutputsTakeNothing) {
  const auto receiver = Add(kPlain);
  outputs[0].SetEnabled(false);
  Text("one");
  outputs[0].SetEnabled(true);
  outputs.Close();
  Text("two");
  Say(E::kOpen, "job");
  Text("three");
  EXPECT_EQ(receiver->received, "three");
}

/// Somebody else may use the encoder meanwhile, and nobody who is left out is to read a name.
TEST_F(LineHandling, AnOutputThatIsOffHearsOfTheNextJobWhenItIsOnAgain) {
  for (const int type : {kOutCC, kOutTT, kOutSR, kOutCO}) {
    const auto receiver = Add(type);
    Say(E::kDocument);
    Text("One");
    PassTime(5000ms);
    receiver->Take();
    outputs[0].SetEnabled(false);
    Say(E::kDocument);
    Text(" two");
    PassTime(5000ms);
    EXPECT_EQ(receiver->Take(), "") << type;
    outputs[0].SetEnabled(true);
    Text(" three");
    PassTime(5000ms);
    EXPECT_NE(receiver->Take(), "") << type;
    outputs.Remove(0);
  }
}

class CollectingSink : public LessonSink {
 public:
  void OnText(std::string_view text) override { received += text; }
  void OnStroke(std::string_view) override {}
  std::string received;
};

TEST_F(LineHandling, LessonsTakeTheTextInstead) {
  CollectingSink lesson;
  RealtimeOutputs own(user);
  COutReal& output = own.CreateOutput({.output_type = kOutAnsi});
  output.SetLessonSink(&lesson);
  output.Output(E::kText, "one");
  output.Output(E::kBackspace);
  EXPECT_EQ(lesson.received, "one\b \b");
}

}  // namespace
}  // namespace quorvex
