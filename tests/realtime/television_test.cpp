#include "realtime/caption_recorder.h"
#include "realtime/output_fixture.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using E = OutputEvent;
using testing::ElementsAre;

/// Two encoders at once, for CC1 and for CC3, and the captions that viewers see.
class Television : public Outputs {
 protected:
  void Start(int caption_mode) {
    for (const char* channel : {"CC1", "CC3"}) {
      Add(kOutCC, [&](auto& s) {
        s.caption_channel = channel;
        s.caption_mode = caption_mode;
      });
    }
    Say(E::kDocument);
    Wait(2s);
  }
  void Wait(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 100ms) {
      PassTime(100ms);
      now += 100ms;
      first.Take(now.count(), receivers[0]->Take());
      second.Take(now.count(), receivers[1]->Take());
    }
  }
  void Write(std::string_view text) {
    Text(text);
    Wait(1s);
  }
  void ExpectScreens(const testing::Matcher<std::vector<std::string>>& screens) {
    EXPECT_THAT(first.Watch(folder.path()), screens);
    EXPECT_THAT(second.Watch(folder.path()), screens);
  }

  TempFolder folder;
  CaptionRecorder first{CaptionRecorder::Field::kFirst};
  CaptionRecorder second{CaptionRecorder::Field::kSecond};
  std::chrono::milliseconds now{};
};

TEST_F(Television, ShowsRollUpCaptions) {
  Start(kRollUp);
  Write("The");
  Write(" cafe");
  Say(E::kBackspace);
  Write("\xE9 \x93Luna\x94 closed");
  Say(E::kEndOfLine);
  Say(E::kLineText, "     ");
  Write("at twice");
  Say(E::kTakeBack, "ice");
  Write("o. \xBFQu\xE9?");
  Say(E::kEndOfLine);
  Write("This row has as many as it takes");  // 32 characters
  Write("n");
  Say(E::kTakeBack, "takesn");
  Write("can");
  Say(E::kEndOfLine);
  Write("End.");
  Say(E::kClearScreen);
  Wait(1s);
  const std::string one = "The caf\u00E9 \u201CLuna\u201D closed", two = "at two. \u00BFQu\u00E9?",
                    three = "This row has as many as it can";
  ExpectScreens(ElementsAre(one, one + '|' + two, one + '|' + two + '|' + three,
                            two + '|' + three + "|End."));
}

TEST_F(Television, ShowsPopOnCaptions) {
  Start(kPopOn);
  for (const char* number : {"one", "two", "three"}) {
    Say(E::kBeginCaption);
    Say(E::kLineText, "    ");
    Write("Caption");
    Say(E::kEndOfLine);
    Write("nummer");
    Say(E::kTakeBack, "mer");
    Write("ber ");
    Write(number);
    Say(E::kFlushCaption);
    Wait(1s);
  }
  Say(E::kClearScreen);
  Wait(1s);
  ExpectScreens(ElementsAre("Caption|number one", "Caption|number two", "Caption|number three"));
}

/// Also one that begins far above the screen's end: televisions show four rows of it.
TEST_F(Television, ShowsALongPopOnCaptionInParts) {
  Start(kPopOn);
  const auto show = [this](std::initializer_list<const char*> rows) {
    Say(E::kEndOfLine);
    Say(E::kBeginCaption);
    Say(E::kCaptionMode, CaptionModeText(kPopOn));
    for (const char* row : rows) {
      if (row != *rows.begin()) Say(E::kEndOfLine);
      Text(row);
    }
    Say(E::kFlushCaption);
  };
  show({"one", "two", "three", "four"});
  show({"five", "six", "seven"});
  Wait(15s);
  Say(E::kCaptionRows, CaptionRowsText(2, 3));
  show({"a", "b", "c", "d", "e"});
  Wait(15s);
  ExpectScreens(ElementsAre("one|two|three", "four", "five|six|seven", "a|b|c|d", "e"));
}

}  // namespace
}  // namespace quorvex
