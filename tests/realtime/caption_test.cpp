#include <set>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "realtime/captions/line21.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"

namespace quorvex {
namespace {

using E = OutputEvent;

TEST(CaptionScreen, FollowsTheEvents) {
  CaptionScreen screen;
  EXPECT_FALSE(screen.Erase());
  screen.SetLine("    ");
  EXPECT_FALSE(screen.Erase()) << "only blanks";
  EXPECT_EQ(screen.indent(), 4);

  screen.SetLine(std::string(30, 'x'));
  screen.Mark(kAttrItalic, kCaptionRed);
  EXPECT_FALSE(screen.IsLineFull());
  screen.Append("y");
  EXPECT_TRUE(screen.IsLineFull());
  EXPECT_TRUE(screen.Erase());
  EXPECT_TRUE(screen.Erase());  // the attribute mark goes in one step
  EXPECT_EQ(screen.RowText(15), std::string(30, 'x'));

  screen.RollUp();
  screen.Append("below");
  EXPECT_EQ(screen.RowText(14), std::string(30, 'x'));

  // The window is moved so that it fits on the screen, and the text is moved into the window.
  screen.SetWindow(14, 4);
  EXPECT_EQ(screen.top_row(), 12);
  EXPECT_EQ(screen.requested_top_row(), 14);
  screen.SetWindow(1, 2);
  EXPECT_EQ(screen.RowText(2), "below");
  EXPECT_EQ(screen.RowText(1), std::string(30, 'x'));
  screen.SetMaximumRow(100);
  for (const int rows : {0, 1, 50, 255}) {
    for (const int top : {0, 1, 49, 255}) {
      screen.SetWindow(top, rows);
      screen.Append("x");
      screen.RollUp();
    }
  }
}

TEST(CaptionText, UsesTheCharactersOfTelevisions) {
  const std::pair<std::string, std::string> cases[] = {
      {"Plain text, 100%.", "Plain text, 100%."},
      {"\t\r\n\x81\x9D", ""},
      {"\x8E\x9E", "Zz"},
      {"*\xE1", " \x12\x28*"},
      {"caf\xE9 \xBD", "caf\\ \x11\x32"},
      {"\x93no\x94", "\"\x12\x2Eno\"\x12\x2F"},
      {"\x8A\x80\xBC", "SC1/4"},
      {"\xB6\xA0", "\x11\x37\x11\x39"},
  };
  for (const auto& [text, bytes] : cases) EXPECT_EQ(TranslateCaptionText(text), bytes);
  EXPECT_EQ(TranslateCaptionText("\xB6\xE0", true), "\x11\x37\x11\x37\x11\x38");
}

class Captions : public Outputs {
 protected:
  /// Adds an encoder that needs no commands of its own, and takes the bytes of the first reset, so
  /// that tests see only captions.
  std::shared_ptr<TestReceiver> AddCaptions(const std::function<void(OutputSettings&)>& c = {}) {
    const auto receiver = Add(kOutCC, [&c](OutputSettings& s) {
      s.encoder = 9;
      s.mode_reiteration = 0;
      if (c) c(s);
    });
    Say(E::kDocument);
    Text("a");
    PassTime(2000ms);
    receiver->Take();
    return receiver;
  }
};

const std::string kRow15 = "\x14\x60";
const std::string kNewRow = "\x14\x26\x14\x2D" + kRow15;

TEST_F(Captions, RowsBeginWhenTextFollows) {
  const auto viewer = AddCaptions();
  Say(E::kEndOfLine);
  Say(E::kEndOfLine);
  EXPECT_EQ(viewer->Take(), "");
  Text("one");
  Text(" two");
  EXPECT_EQ(viewer->Take(), kNewRow + "one two");

  // The nine spaces are sent as an indent of eight columns and one transparent space.
  Say(E::kEndOfLine);
  Say(E::kLineText, "         Q. ");
  Text("Why");
  EXPECT_EQ(viewer->Take(), kNewRow + "\x14\x74\x11\x39Q. Why");

  Say(E::kCaptionRows, CaptionRowsText(1, 2));
  EXPECT_EQ(viewer->Take(), "\x11\x60\x14\x25");
  Say(E::kClearScreen);
  Text("new");
  PassTime(3000ms);
  EXPECT_EQ(viewer->Take(), "\x14\x2C\x14\x25\x14\x2D\x11\x60new");
}

TEST_F(Captions, ASpeakerStaysWhenTheFirstWordGoesToTheNextRow) {
  const auto viewer = AddCaptions([](auto& s) { s.force_margins = 1; });
  Say(E::kParagraph, "THE VIDEOGRAPHER:  ");
  Text("Notwithstanding");
  PassTime(2000ms);
  EXPECT_EQ(viewer->Take(), kNewRow + "\x14\x70THE VIDEOGRAPHER:  " + kNewRow + "Notwithstanding");
}

/// Nobody can read half a word, or tell which sentence a mark ends that stands alone.
TEST_F(Captions, WhatJoinsAWordOfAnotherRowBringsItAlong) {
  for (const bool erases : {false, true}) {
    const auto viewer = AddCaptions([&](auto& s) {
      s.force_margins = 1;
      s.allow_backspaces = erases;
    });
    const auto write = [&](const char* text) {
      Text(text);
      PassTime(2000ms);
    };
    Say(E::kParagraph, "");
    for (const char* word : {"Nobody", " ever", " knows", " who", " will", " walk"}) write(word);
    viewer->Take();
    write("ing");
    std::string erased;
    for (int i = 0; erases && i < 5; ++i) erased += "\x14\x21";
    EXPECT_EQ(viewer->Take(), erased + kNewRow + "walking");
    Say(E::kCaptionRows, CaptionRowsText(12, 3));
    viewer->Take();
    write(".");
    EXPECT_EQ(viewer->Take(), "") << "nobody said the word again";
    Say(E::kTakeBack, ".");
    write("ly");
    EXPECT_THAT(viewer->Take(), testing::EndsWith("walkingly"));
    Say(E::kClearScreen);
    viewer->Take();
    write("?");
    EXPECT_EQ(viewer->Take(), "") << "what was blanked doesn't come again";
    write("  Next");
    EXPECT_THAT(viewer->Take(), testing::EndsWith("Next"));
    outputs.Remove(0);
  }
}

TEST_F(Captions, EveryEncoderErasesByItsOwnScreen) {
  const auto first = AddCaptions();
  const auto second = AddCaptions([](auto& s) { s.caption_channel = "CC3"; });
  Say(E::kEndOfLine);
  Text("cats");
  for (const auto& viewer : receivers) viewer->Take();
  Say(E::kBackspace);
  EXPECT_EQ(first->Take(), "\x14\x21");
  EXPECT_EQ(second->Take(), "\x15\x21");

  // In a full row the cursor stands on the last character, not behind it.
  Text(std::string(29, 'x'));
  first->Take();
  Say(E::kTakeBack, "xx");
  EXPECT_EQ(first->Take(), "\x11\x39\x14\x21");

  // The backspace would take back the end of the row above, which captions can't do. So the line
  // end that comes again isn't sent either.
  Say(E::kEndOfLine);
  Text("y");
  first->Take();
  Say(E::kTakeBack, "y");
  Say(E::kBackspace);
  Say(E::kEndOfLine);
  first->Take();
  Text("x");
  EXPECT_EQ(first->Take(), "x");
}

TEST_F(Captions, ShowAttributes) {
  const auto viewer = AddCaptions();
  Say(E::kEndOfLine);
  Text("so");
  viewer->Take();
  FontEntry font;
  font.color = 0x0000FF;
  Say(E::kAttributes, AttributesText(font, user));
  Text(" red");
  EXPECT_EQ(viewer->Take(), "\x11\x28red");
  font.weight = 700;
  font.underline = 1;
  Say(E::kAttributes, AttributesText(font, user));
  EXPECT_EQ(viewer->Take(), "\x14\x28") << "underlined it would be another command";
  font.vertical = 100;
  Say(E::kAttributes, AttributesText(font, user));
  EXPECT_EQ(viewer->Take(), "");
  EXPECT_EQ(outputs[0].screen().RowText(15), "so red ");
}

/// An encoder writes what is behind the last column into that one. Each row begins in white, so the
/// code comes again there.
TEST_F(Captions, CodesForAStyleTakeColumnsOfTheRow) {
  AddCaptions([](auto& s) { s.force_margins = 1; });
  FontEntry plain, italic;
  italic.italic = 1;
  struct Case {
    const char *before, *styled, *behind, *row, *next_row;
  };
  const Case cases[] = {
      {"We read", " The Times", " every other day.", "We read The Times every other", "day."},
      {"Now how did you get there", " again", "?", "Now how did you get there ", " again ?"},
      {"Nobody ever knows who will walk.", " Never", ".", "Nobody ever knows who will walk.",
       " Never ."},
  };
  for (const Case& each : cases) {
    Say(E::kParagraph, "");
    Text(each.before);
    Say(E::kAttributes, AttributesText(italic, user));
    Text(each.styled);
    Say(E::kAttributes, AttributesText(plain, user));
    Text(each.behind);
    PassTime(3000ms);
    EXPECT_EQ(outputs[0].screen().RowText(14), each.row);
    EXPECT_EQ(outputs[0].screen().RowText(15), each.next_row);
  }
}

TEST_F(Captions, RowsInColorsKeepTheirLastLetters) {
  for (const int background : {kCaptionBlack, kCaptionBlue}) {
    for (const char color : {kCaptionWhite, kCaptionRed}) {
      SCOPED_TRACE(testing::Message() << background << ' ' << int{color});
      const auto viewer = AddCaptions([background](auto& s) {
        s.force_margins = 1;
        s.background = background;
      });
      Say(E::kAttributes, std::string{0, color});
      std::string said;
      for (int number = 0; number < 200; ++number) {
        const std::string word(number * 7 % 9 + 1, static_cast<char>('a' + number % 26));
        Text(' ' + word + '.');
        PassTime(1s);
        said += word + '.';
      }
      const auto rows = ReadShownLines(outputs[0].settings(), viewer->Take());
      std::string shown = JoinStrings(rows, ' ');
      std::erase(shown, ' ');
      EXPECT_EQ(shown, said);
      outputs.Remove(0);
    }
  }
}

TEST_F(Captions, EveryRowHasItsBackground) {
  const auto viewer = AddCaptions([](auto& s) {
    s.background = kCaptionBlue;
    s.semi_transparent = 1;
  });
  const std::string blue = " \x10\x25";
  Say(E::kEndOfLine);
  Text("one");
  EXPECT_EQ(viewer->Take(), kNewRow + blue + "one");
  Say(E::kEndOfLine);
  Say(E::kLineText, "         Q. ");
  Text("Why");
  EXPECT_EQ(viewer->Take(), kNewRow + blue + "\x14\x74\x11\x39" + blue + "Q. Why");
}

TEST_F(Captions, TheFirstWordsAfterAResetHaveTheirColor) {
  const auto viewer = Add(kOutCC);
  Say(E::kDocument);
  PassTime(3000ms);
  viewer->Take();
  FontEntry font;
  font.color = 0x0000FF;
  Say(E::kAttributes, AttributesText(font, user));
  Text(" red");
  PassTime(3000ms);
  EXPECT_TRUE(viewer->Take().ends_with("\x11\x28red"));
}

TEST_F(Captions, PopOnCaptionsAreShownWhole) {
  const auto viewer = AddCaptions([](auto& s) { s.caption_mode = kPopOn; });
  PassTime(3000ms);
  Say(E::kBeginCaption);
  Say(E::kCaptionMode, CaptionModeText(kPopOn));
  Say(E::kLineText, "One");
  Text(" line");
  Say(E::kEndOfLine);
  Text("and another");
  Say(E::kFlushCaption);
  EXPECT_EQ(viewer->Take(),
            "\x14\x29\x14\x2E\x14\x20\x13\x60\x13\x70One line\x14\x40"
            "and another\x14\x2F");
  Text("Live");
  EXPECT_EQ(viewer->Take(), "") << "the caption can't have been read yet";
  PassTime(3000ms);
  EXPECT_THAT(viewer->Take(), testing::EndsWith(kNewRow + "Live")) << "with no caption to wait for";
}

TEST_F(Captions, ACaptionThatWasSentBeforeItsCueIsShownBeforeRowsRollUp) {
  const auto viewer = AddCaptions([](auto& s) {
    s.caption_mode = kPopOn;
    s.pre_send = 1;
  });
  const auto send = [&](const char* text) {
    Say(E::kBeginCaption);
    Say(E::kCaptionMode, CaptionModeText(kPopOn));
    Text(text);
    Say(E::kFlushCaption);
    PassTime(4000ms);
  };
  const CaptionScreen& screen = outputs[0].screen();
  const auto seen = [&] {
    std::string text;
    for (const auto& cell : screen.seen_row(screen.current_row())) text += cell.character;
    return text;
  };
  send("First");
  EXPECT_EQ(seen(), "");
  send("Second");
  EXPECT_EQ(seen(), "First");
  viewer->Take();
  Say(E::kCaptionMode, CaptionModeText(kRollUp));
  Text("Rolled");
  EXPECT_EQ(viewer->Take(), "\x14\x2F") << "can't have been read yet";
  PassTime(4000ms);
  EXPECT_EQ(viewer->Take(), kRow15 + "\x14\x26" + kNewRow + "Rolled");
  EXPECT_EQ(seen(), "Rolled");

  // Other rows for what comes next clear the screen, but not the caption that waits.
  send("Third");
  Say(E::kHold);
  Say(E::kCaptionRows, CaptionRowsText(2, 2));
  PassTime(4000ms);
  EXPECT_EQ(seen(), "");
  Say(E::kRelease);
  viewer->Take();
  Text(" Live");
  PassTime(1000ms);
  EXPECT_EQ(viewer->Take(), "\x14\x2F") << "can't have been read yet";
  PassTime(1000ms);
  EXPECT_THAT(viewer->Take(), testing::EndsWith("Live"));

  // The last caption of a broadcast waits for no other one, and live words can follow it.
  send("Fourth");
  Say(E::kAwaitReaders);
  PassTime(1000ms);
  EXPECT_THAT(viewer->Take(), testing::ContainsRegex("Fourth\x14\x2F"));
  PassTime(9000ms);
  Text(" Later");
  PassTime(4000ms);
  EXPECT_THAT(viewer->Take(), testing::EndsWith("Later"));
  EXPECT_EQ(seen(), "Later");
}

TEST_F(Captions, EachPartOfALongCaptionThatWasSentBeforeItsCueCanBeRead) {
  const auto viewer = AddCaptions([](auto& s) {
    s.caption_mode = kPopOn;
    s.pre_send = 1;
  });
  Say(E::kRelease);
  Say(E::kBeginCaption);
  Say(E::kCaptionMode, CaptionModeText(kPopOn));
  for (const char* row : {"Today the committee will", "examine the contract for",
                          "the bridge, and it will", "report in September."}) {
    Text(row);
    Say(E::kEndOfLine);
  }
  Say(E::kFlushCaption);
  Say(E::kHold);
  Say(E::kCaptionMode, CaptionModeText(kRollUp));
  Text("Live");
  PassTime(100ms);
  viewer->Take();            // the empty screen before them
  std::vector<int> changes;  // of the screen, in tenths of a second
  for (int i = 0; i < 100; ++i) {
    PassTime(100ms);
    const std::string bytes = viewer->Take();
    if (bytes.find("\x14\x2F") != bytes.npos || bytes.ends_with("Live")) changes.push_back(i);
  }
  ASSERT_EQ(changes.size(), 3U);
  EXPECT_GE(changes[1] - changes[0], 10);
  EXPECT_GE(changes[2] - changes[1], 10);
}

/// Six words at a time, as fast as they are read aloud.
TEST_F(Captions, LiveWordsFollowShortPopOnCaptionsSoon) {
  const auto viewer = AddCaptions();
  for (int i = 0; i < 20; ++i) {
    Say(E::kRelease);
    Say(E::kBeginCaption);
    Say(E::kCaptionMode, CaptionModeText(kPopOn));
    Text("The house where they lived before");
    Say(E::kFlushCaption);
    Say(E::kHold);
    PassTime(2100ms);
  }
  Say(E::kCaptionMode, CaptionModeText(kRollUp));
  Text("Live");
  PassTime(4500ms);
  EXPECT_THAT(viewer->Take(), testing::EndsWith("Live"));
}

/// Its own second part waits, too, but that's no hurry.
TEST_F(Captions, ALongPopOnCaptionLeavesTimeForTheLastLiveWords) {
  for (const char* words : {"Every", "All that the people there had wanted Every"}) {
    SCOPED_TRACE(words);  // the last one begins a row
    const auto viewer = AddCaptions([](auto& s) { s.pre_send = s.force_margins = 1; });
    for (const std::string& word : SplitString(words, ' ')) Text(' ' + word);
    Say(E::kRelease);
    Say(E::kBeginCaption);
    Say(E::kCaptionMode, CaptionModeText(kPopOn));
    for (const char* row : {"one", "two", "three", "four", "five", "six"}) {
      Text(row);
      Say(E::kEndOfLine);
    }
    Say(E::kFlushCaption);
    Say(E::kHold);
    EXPECT_THAT(viewer->Take(), testing::HasSubstr("Every"));
    PassTime(1000ms);
    EXPECT_EQ(viewer->Take(), "");
    PassTime(3000ms);
    EXPECT_THAT(viewer->Take(), testing::HasSubstr("one"));
  }
}

TEST_F(Captions, ALongPopOnCaptionGoesOnWhenItsFirstRowsHaveBeenRead) {
  const auto viewer = AddCaptions([](auto& s) { s.caption_mode = kPopOn; });
  PassTime(3000ms);
  Say(E::kBeginCaption);
  Say(E::kCaptionMode, CaptionModeText(kPopOn));
  for (const char* row : {"one", "two", "three"}) {
    Text(row);
    Say(E::kEndOfLine);
  }
  Text("four");
  Say(E::kFlushCaption);
  EXPECT_THAT(viewer->Take(), testing::EndsWith("\x14\x2F"));
  PassTime(2500ms);
  EXPECT_EQ(viewer->Take(), "") << "line 21 is slow";
  PassTime(1000ms);
  EXPECT_THAT(viewer->Take(), testing::EndsWith("four\x14\x2F"));
}

/// A script has its lines at once, as has somebody who types, and people can't read them as fast.
TEST_F(Captions, NoRowPushesOneOutThatCannotHaveBeenRead) {
  for (const int type : {kOutCC, kOutTT, kOutCO, kOutLC}) {
    SCOPED_TRACE(type);
    while (!outputs.empty()) outputs.Remove(0);
    const auto viewer = Add(type, [](auto& s) {
      s.encoder = 9;
      s.total_rows = 2;
    });
    Say(E::kDocument);
    Text("fox");
    PassTime(2000ms);
    const auto write = [&](std::u16string_view end, std::initializer_list<const char*> rows) {
      for (const char* row : rows) {
        Say(E::kEndOfLine, end);
        Text(row);
        if (type == kOutTT) PassTime(200ms);
      }
    };
    const auto see = [&](const char* row) {
      std::string text = viewer->Take();
      for (char& c : text) c = static_cast<char>(c & 0x7F);  // without parity
      return text.find(row) != text.npos;
    };
    // Three rows come at once when somebody has typed a heading with its by-line.
    write(line_end::kParagraph, {"yesterday afternoon", "cat", "dog"});
    EXPECT_FALSE(see("dog"));
    PassTime(1200ms);
    EXPECT_TRUE(see("dog"));
    Say(E::kRelease);
    write(line_end::kScript, {"Good", "evening"});
    Say(E::kHold);
    EXPECT_FALSE(see("evening")) << "it pushes out the last live words";
    PassTime(3000ms);
    EXPECT_TRUE(see("evening"));
    write(line_end::kParagraph, {"car", "bus"});
    EXPECT_TRUE(see("car"));
    PassTime(3000ms);

    write(line_end::kParagraph, {"1",  "2",  "3",  "4",  "5",  "6",  "7",  "8",  "9",  "10",
                                 "11", "12", "13", "14", "15", "16", "17", "18", "19", "20"});
    PassTime(1700ms);
    EXPECT_TRUE(see("8")) << "whoever speaks too quickly to be read isn't left behind";

    Say(E::kClearScreen);
    write(line_end::kParagraph, {"one", "two"});
    EXPECT_FALSE(see("12")) << "what waits is to be read before the screen is blanked";
    PassTime(7000ms);
    EXPECT_TRUE(see("two")) << "nobody waits for long";
  }
}

/// A word is sent when the next one comes, when nothing joins it for a while, or by what erases it.
TEST_F(Captions, TheLastWordsCanBeReadBeforeTheyAreErased) {
  constexpr struct {
    int type;
    E event;
    const char* erased;
  } kCases[] = {
      {kOutCC, E::kClearScreen, "\x14\x2C"},       {kOutCC, E::kBeginCaption, "\x14\x29"},
      {kOutTT, E::kClearScreen, "\x98"},           {kOutTT, E::kCaptionRows, "\x98"},
      {kOutCO, E::kCaptionRows, "\\PB\\\\"},       {kOutLC, E::kClearScreen, "\f"},
      {kOutSR, E::kClearScreen, "\x1BS2\r\n\x1B"},
  };
  for (const auto& c : kCases) {
    for (const bool has_stood : {false, true}) {
      SCOPED_TRACE(std::to_string(c.type) + (has_stood ? " has stood" : " is new"));
      while (!outputs.empty()) outputs.Remove(0);
      const auto viewer = Add(c.type, [](auto& s) {
        s.encoder = 9;
        s.flush_word_delay = 2000;
      });
      Say(E::kDocument);
      Text(" red");
      PassTime(5000ms);
      Text(" car");
      PassTime(has_stood ? 4000ms : 1000ms);
      if (!has_stood) viewer->Take();
      const std::string rows = CaptionRowsText(3, 2);
      Say(E::kEndOfLine);
      Say(c.event, c.event == E::kCaptionRows ? EventText(rows) : EventText(kWhenRead));
      if (has_stood) {
        EXPECT_THAT(viewer->Take(), testing::HasSubstr(c.erased));
        continue;
      }
      PassTime(1000ms);
      const std::string shown = viewer->Take();
      EXPECT_NE(shown, "");
      EXPECT_THAT(shown, testing::Not(testing::HasSubstr(c.erased)));
      PassTime(500ms);
      EXPECT_THAT(viewer->Take(), testing::HasSubstr(c.erased));
    }
  }
}

TEST_F(Captions, WhatTheCaptionerBlanksGoesAtOnce) {
  const auto viewer = AddCaptions();
  PassTime(1000ms);
  Text("A wrong word");
  viewer->Take();
  PassTime(600ms);
  Say(E::kClearScreen);
  EXPECT_EQ(viewer->Take(), "\x14\x2C");
}

/// The next speaker was named, or the captions were moved, and then the captioner blanks the
/// screen.
TEST_F(Captions, AWordThatHasJustComeCanBeReadBeforeABlank) {
  const std::string rows = CaptionRowsText(3, 2);
  for (const auto& [type, erased] :
       {std::pair(kOutCC, "\x14\x2C"), {kOutTT, "\x98"}, {kOutCO, "\\PB\\\\"}, {kOutLC, "\f"}}) {
    for (const E between : {E::kParagraph, E::kCaptionRows}) {
      SCOPED_TRACE(testing::Message() << type << ' ' << static_cast<int>(between));
      while (!outputs.empty()) outputs.Remove(0);
      const auto viewer = Add(type, [](auto& s) { s.flush_word_delay = 2000; });
      Say(E::kDocument);
      Text("We see");
      PassTime(5000ms);
      viewer->Take();
      Text(" the river");
      PassTime(400ms);
      Say(between, between == E::kParagraph ? "DEAN:  " : rows);
      Say(E::kClearScreen);
      PassTime(900ms);
      const std::string shown = viewer->Take();
      EXPECT_THAT(shown, testing::Not(testing::AnyOf("", testing::HasSubstr(erased))));
      PassTime(2500ms);
      EXPECT_THAT(viewer->Take(), testing::HasSubstr(erased));
    }
  }
}

/// A name has come behind them, and more captions wait.
TEST_F(Captions, WordsCanBeReadBeforeABlankThoughManyWait) {
  const auto viewer = Add(kOutLC);
  Say(E::kDocument);
  Text("We see the river");
  for (const char* word : {"red", "green", "blue", "white", "black"}) {
    Say(E::kClearScreen, kWhenRead);
    Text(word);
    Say(E::kEndOfLine);
    Say(E::kParagraph, "DEAN:  ");
  }
  Say(E::kClearScreen);
  viewer->Take();
  for (int i = 0; i < 40; ++i) {
    PassTime(100ms);
    EXPECT_THAT(viewer->Take(), testing::Not(testing::ContainsRegex("[a-z].*\f")));
  }
}

/// Whoever blanks the screen can't see what outputs still hold back.
TEST_F(Captions, WordsThatWaitedCanBeReadThoughTheScreenIsBlanked) {
  constexpr const char* kErased = "\x14\x2C";
  const auto viewer = AddCaptions([](auto& s) {
    s.force_margins = 1;
    s.total_rows = 2;
    s.flush_word_delay = 1500;
  });
  const auto blank_behind = [&](const char* last_word, std::chrono::milliseconds after) {
    PassTime(after);
    Say(E::kClearScreen);
    std::string shown = viewer->Take();
    PassTime(900ms);
    shown += viewer->Take();
    EXPECT_THAT(shown, testing::EndsWith(last_word));
    PassTime(2000ms);
    EXPECT_THAT(viewer->Take(), testing::HasSubstr(kErased));
  };
  Text(" Good");
  blank_behind("Good", 100ms);  // an ending might have joined it

  for (const auto after : {100ms, 1900ms}) {
    SCOPED_TRACE(after.count());  // the live row waits for the script's, or has only just come
    Say(E::kRelease);
    for (const char* row : {"Yesterday evening", "in the old harbour"}) {
      Say(E::kParagraph, "");
      Text(row);
    }
    Say(E::kHold);
    Say(E::kParagraph, "");
    Text("Cat.");
    Say(E::kFlush);
    blank_behind("Cat.", after);
  }
}

TEST_F(Captions, AnEncoderThatIsSwitchedOffIsMissed) {
  const auto encoder = Add(kOutCC);
  encoder->can_answer = true;
  const auto write_row = [&](bool answers) {
    Say(E::kEndOfLine);
    Text("word");
    for (int i = 0; i < 40; ++i) {
      if (answers) encoder->answers = "*";
      PassTime(100ms);
    }
    return outputs[0].screen().is_responding() && outputs.GetStates()[0].trouble.empty();
  };
  Say(E::kDocument);
  write_row(true);
  EXPECT_TRUE(write_row(true));
  EXPECT_TRUE(write_row(true));
  encoder->Take();
  EXPECT_FALSE(write_row(false));
  EXPECT_THAT(encoder->Take(), testing::Not(testing::HasSubstr("\x14\x2C")));
  EXPECT_TRUE(write_row(true));
  const std::string row = kNewRow + "word";
  EXPECT_THAT(encoder->Take(), testing::EndsWith("\x14\x2C" + row + row + row));

  // It is asked nothing when it has missed the rows that ask.
  encoder->reachable = false;
  write_row(false);
  write_row(false);
  encoder->reachable = true;
  PassTime(50ms);
  encoder->answers = "*";  // to the mode that it is told again
  PassTime(6s);
  EXPECT_EQ(outputs.GetStates()[0].trouble, "");
}

TEST_F(Captions, EncodersAreGivenTimeButNobodyWaits) {
  const std::string block =
      "\x03\x01"
      "3\r\x03\x01"
      "3\r";
  const auto encoder = Add(kOutCC);
  encoder->can_answer = true;
  Say(E::kDocument);
  const std::string pass = encoder->Take();
  EXPECT_EQ(pass,
            "\x03\x01"
            "7 C1\r");
  PassTime(90ms);
  EXPECT_EQ(encoder->Take(), "");
  PassTime(10ms);
  EXPECT_EQ(encoder->Take(), pass);
  encoder->answers = "ok *";
  PassTime(10ms);
  EXPECT_TRUE(outputs[0].screen().is_responding());
  PassTime(510ms);
  EXPECT_EQ(encoder->Take(), "") << "somebody else may write in a row until there is text for one";

  // If the encoder never answers, captions go on after a while, and the user can see the reason.
  Text("Hello");
  std::string received;
  PassTime(1200ms);
  received = encoder->Take();
  std::string commands;
  for (int i = 0; i < 12; ++i) commands += block;
  EXPECT_EQ(received, commands);
  PassTime(600ms);
  EXPECT_TRUE(encoder->Take().ends_with(block + kNewRow + "Hello"));
  EXPECT_EQ(outputs.GetStates()[0].trouble, "The encoder doesn't answer");
}

TEST_F(Captions, SomeEncodersWantToEchoTheFirstCharacter) {
  const auto encoder = Add(kOutCC, [](auto& s) { s.encoder = 5; });
  encoder->can_answer = true;
  Say(E::kDocument);
  EXPECT_EQ(encoder->Take(),
            "\x03\x01"
            "7 C1\r");
  PassTime(100ms);
  EXPECT_EQ(encoder->Take(), "\x03");
  encoder->answers = "\x03";
  PassTime(10ms);
  EXPECT_EQ(encoder->Take(),
            "\x01"
            "7 C1\r");
  encoder->answers = "*";
  PassTime(10ms);
  EXPECT_TRUE(outputs[0].screen().is_responding());
}

TEST_F(Captions, AReturningEncoderShowsThePresent) {
  const auto encoder = AddCaptions();
  encoder->reachable = false;
  for (int i = 0; i < 50; ++i) {
    Say(E::kEndOfLine);
    Text("line " + std::to_string(i));
    PassTime(100ms);
  }
  encoder->reachable = true;
  PassTime(600ms);
  EXPECT_TRUE(encoder->Take().ends_with("\x14\x2C" + kNewRow + "line 47" + kNewRow + "line 48" +
                                        kNewRow + "line 49"));
  Text("!");
  EXPECT_EQ(encoder->Take(), "!");
  Say(E::kEndOfLine);
  Text("line 50");
  PassTime(300ms);
  EXPECT_EQ(encoder->Take(), "") << "nobody has read the first row yet";
  PassTime(1s);
  EXPECT_EQ(encoder->Take(), kNewRow + "line 50");
}

/// A script's lines may wait for their readers then.
TEST_F(Captions, AnEncoderThatWasAwayForAMomentMissesNoRow) {
  for (const int type : {kOutCC, kOutTT}) {
    const auto encoder = Add(type);
    Say(E::kDocument);
    Say(E::kRelease);
    for (int i = 0; i < 8; ++i) {
      Say(E::kEndOfLine);
      Text("line " + std::to_string(i));
    }
    PassTime(1500ms);
    encoder->reachable = false;
    PassTime(300ms);
    encoder->reachable = true;
    PassTime(60s);
    std::string received = encoder->Take();
    for (char& c : received) c &= 0x7F;
    for (int i = 0; i < 8; ++i) {
      EXPECT_THAT(received, testing::HasSubstr("line " + std::to_string(i))) << type;
    }
    outputs.Remove(0);
  }
}

TEST_F(Captions, AReturningEncoderGetsThePopOnCaptionThatItMissed) {
  const auto encoder = AddCaptions([](auto& s) { s.caption_mode = kPopOn; });
  Say(E::kBeginCaption);
  Say(E::kCaptionMode, CaptionModeText(kPopOn));
  Text("One line");
  Say(E::kEndOfLine);
  encoder->reachable = false;
  PassTime(5000ms);
  Text("and an");
  encoder->reachable = true;
  PassTime(600ms);
  const std::string again =
      "\x14\x2E\x14\x20\x13\x60One line\x14\x40"
      "and an";
  EXPECT_TRUE(encoder->Take().ends_with(again));
  Text("other");
  Say(E::kFlushCaption);
  EXPECT_EQ(encoder->Take(), "other\x14\x2F");
  // A caption that was due while the encoder was away is shown once it's back.
  encoder->reachable = false;
  PassTime(5000ms);
  encoder->reachable = true;
  PassTime(600ms);
  EXPECT_TRUE(encoder->Take().ends_with(again + "other\x14\x2F"));
}

/// If the encoder weren't told, it would go on blocking the captions of other stations. One that
/// was started anew lets no text in before it is told to, and has lost its rows.
TEST_F(Captions, AReturningEncoderIsStillToldThatAllIsOver) {
  const auto encoder = Add(kOutCC);
  Say(E::kDocument);
  Text("Good night");
  PassTime(3000ms);
  encoder->reachable = false;
  PassTime(5000ms);
  encoder->Take();
  Text(" all");
  outputs.Close();
  PassTime(1000ms);
  encoder->reachable = true;
  PassTime(3000ms);
  const std::string block =
      "\x03\x01"
      "3\r";
  EXPECT_EQ(encoder->Take(), block + block + kRow15 + "\x14\x26\x14\x2C" + kNewRow +
                                 "Good night all\x03\x01"
                                 "7 C1\r");
  EXPECT_TRUE(outputs.IsClosed());
}

/// The user deletes the output while it is on air.
TEST_F(Captions, ReadersGetTheirTimeAlsoBehindAStall) {
  const auto encoder = AddCaptions();
  encoder->is_silent = true;
  Text(" all");
  outputs.Remove(0);
  PassTime(5000ms);
  EXPECT_EQ(encoder->Take(), " all");
  encoder->is_silent = false;
  PassTime(2900ms);
  EXPECT_EQ(encoder->Take(), "");
  PassTime(200ms);
  EXPECT_EQ(encoder->Take(), "\x14\x2C");
}

/// The first word takes the encoder out of pass mode, which clears the screen.
TEST_F(Captions, TeletextKeepsTheWordsBehindAChangeOfModeApart) {
  const auto inserter = Add(kOutTT, [](auto& s) { s.force_margins = 1; });
  inserter->can_answer = true;
  Say(E::kDocument);
  PassTime(2000ms);
  for (int i = 0; i < 2; ++i) {
    for (const char* word : {" Ice", " today", " again"}) {
      Text(word);
      PassTime(300ms);
    }
    PassTime(4000ms);
    std::string shown = inserter->Take();
    for (char& c : shown) c &= 0x7F;
    EXPECT_THAT(shown, testing::HasSubstr("Ice today again"));
    Say(E::kCaptionMode, CaptionModeText(kPassMode));
  }
}

TEST_F(Captions, LiveTextAfterAScriptBeginsARow) {
  const auto viewer = AddCaptions();
  Say(E::kEndOfLine);
  Text("scripted");
  Say(E::kHold);
  viewer->Take();
  Text(".");
  EXPECT_EQ(viewer->Take(), "") << "the end of the sentence that the script has cut off";
  Text(" Live");
  EXPECT_THAT(viewer->Take(), testing::EndsWith("\x14\x2D" + Line21Row(15) + "Live"));
}

TEST_F(Captions, SilenceBlanksTheScreen) {
  const auto viewer = AddCaptions([](auto& s) { s.timeout_to_blank = 5000; });
  PassTime(2990ms);
  EXPECT_EQ(viewer->Take(), "");
  PassTime(30ms);
  EXPECT_EQ(viewer->Take(), "\x14\x2C");
  Text(".");
  EXPECT_EQ(viewer->Take(), "");
  Text(" Next");
  EXPECT_THAT(viewer->Take(), testing::EndsWith(kNewRow + "Next"));
  // A colleague may have the encoder from then on.
  outputs[0].SetEnabled(false);
  PassTime(20s);
  EXPECT_EQ(viewer->Take(), "");
}

TEST_F(Captions, AnEncoderThatComesBackWhileItIsOffIsLeftAlone) {
  const auto encoder = AddCaptions();
  Text("Before");
  encoder->Take();
  outputs[0].SetEnabled(false);
  encoder->reachable = false;
  PassTime(10s);
  encoder->reachable = true;
  PassTime(5s);
  EXPECT_EQ(encoder->Take(), "") << "a colleague may have it";
  outputs[0].SetEnabled(true);
  Text(" after");
  PassTime(1s);
  EXPECT_THAT(encoder->Take(), testing::HasSubstr("after"));
}

TEST_F(Captions, TeletextRowsAreFullHoweverWideTheyAreSetUp) {
  std::set<std::string> received;
  for (const int right_margin : {35, 40}) {
    const auto viewer = Add(kOutTT, [&](auto& s) {
      s.force_margins = 1;
      s.right_margin = right_margin;
    });
    for (int i = 0; i < 20; ++i) Text(" river" + std::to_string(i % 3));
    PassTime(60s);
    received.insert(viewer->Take());
    outputs.Remove(0);
  }
  EXPECT_EQ(received.size(), 1U);
}

}  // namespace
}  // namespace quorvex
