#include "realtime/captions/caption_panel.h"
#include "realtime/cart_lines.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/scripts/script_list.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using E = OutputEvent;
using testing::ElementsAre;
using Signs = Outputs;

TEST_F(Signs, LedDisplayGetsItsOwnLettersAndCodes) {
  const auto display =
      Add(kOutLC, [](auto& s) { s.total_rows = 2, s.foreground = kCaptionYellow; });
  Say(E::kDocument);
  EXPECT_TRUE(display->Take().starts_with("\x1A\x36\x1C\x38"));
  Text("\xB6\tC\x9Cur caf\xE9s");
  Say(E::kBackspace);
  Say(E::kAttributes, std::string{0, kCaptionMagenta});
  Say(E::kEndOfLine);
  for (const int mode : {kRollUp, kPopOn, kBlockMode, kRollUp})
    Say(E::kCaptionMode, CaptionModeText(mode));
  Say(E::kEncoderPing);
  Say(E::kClearScreen);
  PassTime(3000ms);
  EXPECT_EQ(display->Take(),
            "\x9E"
            "Ceur caf\x82s\b\x1C\x42\r\t\t\x1B\f");
}

TEST_F(Signs, LedDisplayBeginsARowBehindAWordThatItCantErase) {
  const auto display = Add(kOutLC, [](auto& s) {
    s.allow_backspaces = 0;
    s.force_margins = 1;
    s.right_margin = 12;
  });
  const auto write = [&](const char* text) {
    Text(text);
    PassTime(3000ms);
  };
  for (const char* word : {"Red", " cat"}) write(word);
  for (int i = 0; i < 3; ++i) Say(E::kBackspace);
  for (const char* word : {"dog", " sleeps"}) write(word);
  EXPECT_EQ(display->Take(), "Red cat dog\rsleeps");
}

TEST_F(Signs, CharacterGeneratorRewritesTheLinesAbove) {
  const auto generator = Add(kOutCO);
  Say(E::kDocument);
  EXPECT_EQ(generator->Take(), "") << "somebody else may write there until there is text";
  Text(R"(A\PB\\x)");
  Say(E::kBackspace);
  Say(E::kEndOfLine);
  Say(E::kEndOfLine);
  Say(E::kBackspace);
  EXPECT_EQ(generator->Take(), R"(\PB\\\TU\13\ \\\TU\14\ \\\TP\15\\)"
                               R"(A/PB//x\LB\\\TU\13\ \\\TU\14\A/PB//\\\TP\15\\)");
}

TEST_F(Signs, CharacterGeneratorWritesWhereItsWindowIsNow) {
  for (const int mode : {kRollUp, kPopOn}) {
    while (!outputs.empty()) outputs.Remove(0);
    const auto generator = Add(kOutCO, [mode](auto& s) { s.caption_mode = mode; });
    Say(E::kDocument);
    Text("one");
    PassTime(5s);
    Say(E::kClearScreen);
    generator->Take();
    Say(E::kCaptionRows, CaptionRowsText(2, 2));
    Text("two");
    PassTime(5s);
    EXPECT_EQ(generator->Take(), R"(\PB\\\TU\3\ \\\TP\4\\two)") << mode;
  }
}

TEST_F(Signs, CharacterGeneratorGoesBackOverALineEnd) {
  const auto generator = Add(kOutCO);
  Say(E::kDocument);
  for (const char* line : {"one", "two", ""}) {
    Text(line);
    Say(E::kEndOfLine);
  }
  Text("x");
  generator->Take();
  Say(E::kBackspace);
  Say(E::kTakeBackLineEnd);  // the empty line's end, which the generator never showed
  EXPECT_EQ(generator->Take(), R"(\LB\\)");
  Say(E::kTakeBackLineEnd);
  EXPECT_EQ(generator->Take(), R"(\TU\13\ \\\TU\14\one\\\TP\15\\two)");
  Say(E::kBackspace);
  Text("p");
  EXPECT_EQ(generator->Take(), R"(\LB\\p)");
  const CaptionScreen& preview = outputs[0].screen();
  EXPECT_EQ(preview.RowText(preview.current_row() - 1), "one");
  EXPECT_EQ(preview.RowText(preview.current_row()), "twp");
}

TEST_F(Signs, CharacterGeneratorShowsPopOnLinesWholeAndTheLastOneInAPause) {
  const auto generator = Add(kOutCO, [](auto& s) { s.caption_mode = kPopOn; });
  Say(E::kDocument);
  Text("one dog");
  for (int i = 0; i < 3; ++i) Say(E::kBackspace);
  Text("cat");
  generator->Take();
  Say(E::kEndOfLine);
  EXPECT_EQ(generator->Take(), R"(\PB\\\TU\13\ \\\TU\14\one cat\\\TP\15\\)");
  Text("two");
  PassTime(1s);
  EXPECT_EQ(generator->Take(), "");
  PassTime(2s);
  EXPECT_EQ(generator->Take(), "two");
  Text(" pigs");
  Say(E::kAwaitReaders);
  EXPECT_EQ(generator->Take(), " pigs");
}

/// Nobody could read all that was said while the cable was out.
TEST_F(Signs, ThatComeBackShowThePresent) {
  using testing::HasSubstr, testing::Not;
  for (const int type : {kOutCO, kOutLC, kOutSR, kOutDW}) {
    SCOPED_TRACE(type);
    while (!outputs.empty()) outputs.Remove(0);
    const auto sign = Add(type);
    const auto write = [&](int from, int to) {
      for (int row = from; row < to; ++row) {
        Say(E::kEndOfLine);
        Text("row" + std::to_string(row));
        PassTime(1s);
      }
    };
    Say(E::kDocument);
    Text("Start");
    PassTime(3s);
    sign->reachable = false;
    sign->lost = "t";
    Say(E::kAttributes, std::string{0, kCaptionMagenta});
    write(10, 50);
    for (int i = 0; i < 2; ++i) Say(E::kBackspace);
    Text("fifty");
    write(51, 53);
    sign->Take();
    sign->reachable = true;
    PassTime(100ms);
    const std::string present = sign->Take();
    EXPECT_THAT(present, Not(HasSubstr("row47")));
    for (const char* row : {"fifty", "row51", "row52"}) EXPECT_THAT(present, HasSubstr(row));
    if (type == kOutLC) {
      EXPECT_TRUE(present.starts_with("t\x1C\x42\r")) << present;
    }
    write(53, 54);
    PassTime(500ms);
    EXPECT_THAT(sign->Take(), HasSubstr("row53"));

    sign->reachable = false;
    write(54, 56);
    Say(E::kClearScreen);
    write(56, 58);
    sign->reachable = true;
    PassTime(5s);
    const std::string behind = sign->Take();
    EXPECT_THAT(behind, HasSubstr("row56"));
    if (type != kOutDW) {
      EXPECT_THAT(behind, Not(HasSubstr("row55"))) << "it was cleared";
    }
  }
}

/// Whoever looks up then reads one row after the other, while somebody speaks on.
TEST_F(Signs, RowsThatAreShownAgainCanAllBeRead) {
  for (const int type : {kOutCC, kOutTT, kOutCO, kOutLC, kOutSR, kOutDW}) {
    SCOPED_TRACE(type);
    while (!outputs.empty()) outputs.Remove(0);
    const auto receiver = Add(type, [](auto& s) { s.total_rows = 3; });
    const auto write = [&](int row) {
      Say(E::kEndOfLine);
      Text("twenty letters in row" + std::to_string(row));
    };
    Say(E::kDocument);
    PassTime(3s);
    receiver->reachable = false;
    for (int row = 10; row < 20; ++row) {
      write(row);
      PassTime(1s);
    }
    receiver->reachable = true;
    PassTime(200ms);
    receiver->Take();
    std::string received;
    std::vector<std::size_t> rows_after;
    for (int i = 0; i < 70; ++i) {
      if (i % 10 == 0 && i < 40) write(20 + i / 10);
      PassTime(100ms);
      received += receiver->Take();
      for (char& c : received) c &= 0x7F;
      if (received.find("row" + std::to_string(20 + rows_after.size())) != received.npos) {
        rows_after.push_back(i);
      }
    }
    ASSERT_EQ(rows_after.size(), 4u);
    const std::size_t shown_before = type == kOutSR ? 1 : 0;  // it has four rows
    for (std::size_t row = 0; row < 2; ++row) {
      EXPECT_GT(rows_after[shown_before + row], 16 + 10 * row) << row;
    }
    EXPECT_LT(rows_after.back(), 60u);
  }
}

/// A colleague may have the screen then.
TEST_F(Signs, CaptionsThatComeBackWhileTheyAreOffGetNoBacklog) {
  for (const int type : {kOutCC, kOutCO}) {
    const auto receiver = Add(type);
    Say(E::kDocument);
    PassTime(1s);
    receiver->reachable = false;
    for (int row = 10; row < 20; ++row) {
      Say(E::kEndOfLine);
      Text("row" + std::to_string(row));
      PassTime(1s);
    }
    outputs[0].SetEnabled(false);
    receiver->Take();
    receiver->reachable = true;
    PassTime(5s);
    const std::string received = receiver->Take();
    EXPECT_THAT(received, testing::HasSubstr("row19")) << type;
    EXPECT_THAT(received, testing::Not(testing::HasSubstr("row14"))) << type;
    outputs.Remove(0);
  }
}

TEST_F(Signs, ControlPanelKeepsTheBottomRowAndMovesOnlyOurCaptions) {
  const auto encoder = Add(kOutCC, [](auto& s) { s.maximum_wpm = 200; });
  Say(E::kDocument);
  CaptionPanel panel = CaptionPanel::Of(outputs);
  panel.SetRows(4);
  EXPECT_EQ(panel.starting_row, 12);
  panel.ToggleTopAndBottom();
  panel.Apply(outputs);
  EXPECT_EQ(outputs[0].caption().top_row, 13) << "it lets other captions through";
  panel.mode = kBlockMode;
  panel.Apply(outputs);
  EXPECT_EQ(outputs[0].screen().current_row(), 4);
  EXPECT_EQ(GetTransmitTestPeriod(outputs), 1200ms);
}

TEST_F(Signs, ControlPanelLeavesAWindowAloneThatItDoesNotMove) {
  for (const int type : {kOutTT, kOutCC}) Add(type);
  Say(E::kDocument);
  Say(E::kCaptionMode, CaptionModeText(kBlockMode));
  Text("Stop");
  PassTime(5s);
  for (const auto& receiver : receivers) receiver->Take();
  CaptionPanel panel = CaptionPanel::Of(outputs);
  panel.pre_send = true;
  panel.Apply(outputs);
  PassTime(5s);
  for (const auto& receiver : receivers) EXPECT_EQ(receiver->Take(), "");
  Text("!");
  const CaptionScreen& screen = outputs[1].screen();
  EXPECT_EQ(screen.RowText(screen.current_row()), "Stop!");
  EXPECT_TRUE(outputs[0].caption().pre_send);
}

TEST_F(Signs, AnOutputWithoutAPortTakesNobodysAway) {
  for (const int type : {kOutLaw, kOutCART, kOutGoogle, kOutInc})
    AddOutput(outputs, {.output_type = type});
  EXPECT_EQ(outputs.size(), 4);
}

TEST(CartLines, ShowsTheLastLines) {
  CartLines lines;
  const auto fits = [](const std::u16string& row) { return row.size() <= 8; };
  lines.SetVisibleRows(2);
  for (const char16_t* text : {u"one", u"two", u"three"}) {
    lines.AddText(text);
    EXPECT_TRUE(lines.EndLine());
  }
  lines.EraseChar();
  lines.EraseChar();
  EXPECT_THAT(lines.GetRows(fits), ElementsAre(u"two", u"thre", u""));
  for (int i = 0; i < 6; ++i) lines.EraseChar();
  EXPECT_THAT(lines.GetRows(fits), ElementsAre(u"one", u"tw", u""));
  lines.SetVisibleRows(3);
  EXPECT_THAT(lines.GetRows(fits), ElementsAre(u"", u"", u"one", u"tw"));
  lines.Clear();
  lines.AddText(u"new");
  EXPECT_FALSE(lines.EndLine());
  EXPECT_THAT(lines.GetRows(fits), ElementsAre(u"", u"new", u"", u""));
  lines.AddText(u"  Q. where is it ");
  EXPECT_THAT(lines.GetRows(fits), ElementsAre(u"new", u"  Q.", u"where is", u"it"));
  lines.EndLine();
  lines.AddText(u"internationally");
  EXPECT_THAT(lines.GetRows(fits), ElementsAre(u"where is", u"it", u"internat", u"ionally"));
}

TEST(ScriptList, ReadsOnlyItsOwnFiles) {
  const TempFolder folder;
  ScriptList list;
  ASSERT_TRUE(list.Load(
      folder.Write("a.scl", "[QuorvexNT Script List]\r\nA <File: x>\r\n\r\na <File: y>\r\n")));
  EXPECT_FALSE(list.Load(folder.Write("b.scl", "[Other]\r\nB <File: x>\r\n")));
  list.Select({"A", "x"});
  EXPECT_EQ(list.selected(), 0);
  list.Select({"A", "elsewhere"});
  list.SwapSelectedWith(0);
  ASSERT_TRUE(list.Save(folder / "c.scl"));
  EXPECT_EQ(folder.Read("c.scl"), "[Quorvex Script List]\r\na <File: y>\r\n\r\nA <File: x>\r\n");
}

}  // namespace
}  // namespace quorvex
