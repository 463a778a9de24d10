#include <libzvbi.h>

#include "realtime/output_fixture.h"

namespace quorvex {
namespace {

using E = OutputEvent;
using testing::ElementsAre;
using testing::Pair;

/// A teletext inserter that checks every protected byte with libzvbi and keeps what its page shows.
class Teletext : public Outputs {
 protected:
  void Start(const std::function<void(OutputSettings&)>& change = {}) {
    inserter = Add(kOutTT, [&](OutputSettings& s) {
      s.caption_channel = "801";
      if (change) change(s);
    });
    Say(E::kDocument);
  }
  void Write(std::string_view text) {
    Text(text);
    PassTime(200ms);
  }
  int Number() {
    const auto byte = static_cast<unsigned char>(Next());
    EXPECT_EQ(vbi_ham8(vbi_unham8(byte)), byte);
    return vbi_unham8(byte);
  }
  char Next() {
    if (rest.empty()) throw std::runtime_error("a packet is cut short");
    const char byte = rest.front();
    rest.erase(0, 1);
    return byte;
  }
  /// Reads a row as text. Colour codes become their numbers in brackets.
  std::string ReadRow() {
    std::string row;
    for (int column = 0; column < 40; ++column) {
      const int c = vbi_unpar8(static_cast<unsigned char>(Next()));
      EXPECT_GE(c, 0) << "parity";
      if (c >= ' ') row += static_cast<char>(c);
      if (c <= 8) row += "[" + std::to_string(c) + "]";
    }
    return row.erase(row.find_last_not_of(' ') + 1);
  }
  const std::map<int, std::string>& Page(int low_bits = 4) {
    for (rest = inserter->Take(); !rest.empty();) {
      const char kind = Next();
      if (kind == '\x98') {
        page.clear();
      } else if (kind == '\x0E') {
        Next();
        page_number = 0;
        for (int digit = 0; digit < 3; ++digit) page_number = page_number << 4 | Number();
      } else {
        EXPECT_EQ(kind, '\x8F');
        for (int count = Number(); count > 0; --count) {
          const int high = Number();
          const int row = high << low_bits | Number();
          page[row] = ReadRow();
        }
        EXPECT_EQ(Next(), '\x10');
      }
    }
    std::erase_if(page, [](const auto& row) { return row.second.empty(); });
    return page;
  }

  std::shared_ptr<TestReceiver> inserter;
  std::string rest;
  std::map<int, std::string> page;
  int page_number = 0;
};

TEST_F(Teletext, RollsUpAndBackDown) {
  Start([](auto& s) { s.starting_row = 20, s.total_rows = 4; });
  Say(E::kParagraph, "  Q. ");
  Write(
      "Caf\xE9 #1 c\x9Cur \xA3"
      "5");
  EXPECT_THAT(Page(), ElementsAre(Pair(23, "[7]  Q. Cafe _1 ceur #5")));
  EXPECT_EQ(page_number, 0x801);

  Write(" ");
  Say(E::kEndOfLine);
  Say(E::kAttributes, std::string{0, kCaptionRed});
  Say(E::kAttributes, std::string{0, kCaptionYellow});
  Write("no");
  EXPECT_THAT(Page(), ElementsAre(Pair(21, "[7]  Q. Cafe _1 ceur #5"), Pair(23, "[3]no")));

  Say(E::kTakeBack, "no");
  Say(E::kTakeBackLineEnd);
  Say(E::kTakeBack, "5 ");
  Say(E::kAttributes, std::string{0, kCaptionWhite});
  Write("6");
  EXPECT_THAT(Page(), ElementsAre(Pair(23, "[7]  Q. Cafe _1 ceur #6")));
  outputs.Close();
  PassTime(3000ms);
  EXPECT_THAT(Page(), ElementsAre());
  EXPECT_EQ(page_number, 0x999);
}

TEST_F(Teletext, LosesNoWordOfALongLine) {
  Start([](auto& s) { s.caption_channel = "CC1"; });
  Write("This line is a good deal longer than a row of teletext");
  EXPECT_THAT(Page(), ElementsAre(Pair(15, "[7]This line is a good deal longer"),
                                  Pair(17, "[7]than a row of teletext")));
  EXPECT_EQ(page_number, 0x888);
  Say(E::kTakeBack, " than a row of teletext");
  Write(".");
  EXPECT_THAT(Page(), ElementsAre(Pair(17, "[7]This line is a good deal longer.")));
}

TEST_F(Teletext, TextKeepsItsColorWhenRowsMove) {
  Start();
  const auto choose = [this](char color) { Say(E::kAttributes, std::string{0, color}); };
  Write("white");
  choose(kCaptionRed);
  Write(" red");
  Say(E::kEndOfLine);
  choose(kCaptionWhite);
  Write("white");
  Say(E::kTakeBack, "white");
  Say(E::kTakeBackLineEnd);
  Say(E::kTakeBack, " red");
  Write(" and a line that is");
  choose(kCaptionYellow);
  Write(" yellow");
  choose(kCaptionWhite);
  Write("...");
  EXPECT_THAT(Page(), ElementsAre(Pair(15, "[7]white[7] and a line that is[3]"),
                                  Pair(17, "[3]yellow[7]...")));
}

TEST_F(Teletext, ShowsPopOnCaptionsWhole) {
  for (const bool pre_send : {false, true}) {
    SCOPED_TRACE(pre_send);
    Start([&](auto& s) { s.caption_mode = kPopOn, s.pre_send = pre_send; });
    Say(E::kBeginCaption);
    Write("One");
    Say(E::kEndOfLine);
    Write("two");
    Say(E::kEndOfLine);
    EXPECT_THAT(Page(3), ElementsAre());
    Say(E::kFlushCaption);
    Write(" live text");
    if (pre_send) {
      EXPECT_THAT(Page(3), ElementsAre());
      Say(E::kBeginCaption);
    }
    PassTime(3000ms);
    EXPECT_THAT(Page(3), ElementsAre(Pair(13, "One"), Pair(15, "two")));
  }
}

TEST_F(Teletext, APopOnCaptionOutgrowsItsWindow) {
  Start([](auto& s) { s.caption_mode = kPopOn, s.total_rows = 1; });
  const auto show = [this](std::string_view text) {
    Say(E::kAttributes, std::string{0, kCaptionRed});  // colour of the live text behind the caption
    Say(E::kBeginCaption);
    Text(text);
    Say(E::kFlushCaption);
    PassTime(3000ms);
    return Page(3);
  };
  EXPECT_THAT(show("This caption is longer than a single row"),
              ElementsAre(Pair(11, "This caption is longer than a"), Pair(13, "[7]single row")));
  EXPECT_THAT(show("Short"), ElementsAre(Pair(13, "Short")));

  Say(E::kCaptionRows, CaptionRowsText(2, 1));
  EXPECT_THAT(show("Short"), ElementsAre(Pair(2, "Short")));
  EXPECT_THAT(show("This caption is longer than a single row"),
              ElementsAre(Pair(1, "This caption is longer than a"), Pair(3, "[7]single row")));
}

TEST_F(Teletext, PopOnCaptionsThatWaitCanBeReadThoughTheScreenIsBlanked) {
  Start([](auto& s) { s.caption_mode = kPopOn; });
  for (const char* const caption : {"On the air", "Waiting for its readers", "Waiting, too"}) {
    Say(E::kBeginCaption);
    Text(caption);
    Say(E::kFlushCaption);
    if (*caption == 'O') PassTime(500ms);
  }
  Page(3);
  Say(E::kClearScreen);
  EXPECT_THAT(Page(3), ElementsAre(Pair(17, "Waiting for its readers")));
  PassTime(1500ms);
  EXPECT_THAT(Page(3), ElementsAre(Pair(17, "Waiting for its readers")));
  PassTime(1500ms);
  EXPECT_THAT(Page(3), ElementsAre(Pair(17, "Waiting, too")));
  PassTime(3000ms);
  EXPECT_THAT(Page(3), ElementsAre());
}

TEST_F(Teletext, RowsThatRollUpLeaveNothingOfATallerPopOnCaption) {
  Start([](auto& s) { s.total_rows = 1; });
  Say(E::kBeginCaption);
  Text("This caption is longer than a single row");
  Say(E::kFlushCaption);
  PassTime(4000ms);
  inserter->Take();
  page = {{11, "This caption is longer than a"}, {13, "single row"}};
  Say(E::kEndOfLine);
  Write("Live");
  EXPECT_THAT(Page(), ElementsAre(Pair(13, testing::EndsWith("Live"))));
}

TEST_F(Teletext, WaitsForTheInserterButNotForEver) {
  inserter = Add(kOutTT, [](auto& s) { s.caption_channel = "888", s.mode = kBlockMode; });
  inserter->can_answer = true;
  Say(E::kDocument);
  Text("Hi");
  PassTime(1200ms);
  EXPECT_EQ(inserter->Take().size(), 11 * 6u);
  PassTime(600ms);
  EXPECT_THAT(inserter->Take(),
              testing::EndsWith("\x02\x02\x0D\x07\x0B\x0B\xC8\xE9\x8A\x8A" +
                                std::string(32, ' ') + "\x10"));
  EXPECT_FALSE(outputs[0].screen().is_responding());
}

}  // namespace
}  // namespace quorvex
