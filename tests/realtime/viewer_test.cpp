#include <gmock/gmock.h>

#include "core/text/code_page.h"
#include "document/editing/change_scope.h"
#include "document/eng_doc.h"
#include "document/model/document_links.h"
#include "realtime/air_lines.h"
#include "realtime/output_fixture.h"
#include "realtime/paragraph_refresh.h"

namespace quorvex {
namespace {

using E = OutputEvent;

/// Stands in for the translator that writes into the transcript.
class WritingTranslator : public TranslationSink {
 public:
  bool IsRunning() const override { return true; }
  bool HasStopped() const override { return false; }
  void Finish() override {}
  bool IsSendingOutput() const override { return true; }
  const CDocHandle* GetWritingPosition() const override { return nullptr; }
  void ResendParagraph(const CDocHandle&) override {}
};

class Viewers : public Outputs {
 protected:
  Viewers() {
    document.SetPath("/jobs/ab.qvx");
    document.SetParagraphs({Paragraph(1, kQuestionFormat, {10, 31, 5, 50}, u"Where\x10were you?"),
                            Paragraph(2, kSpeakerFormat, {10, 31, 6, 0}, u"At \x15McCoy\x16's."),
                            Paragraph(3, kCenteredFormat, {10, 32, 0, 0}, u"(Recess)")});
    document.SetTranslation(&translator);
    document.SetAirMark(AirMark::kOnAir);
    for (CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
      const ChangeScope live(document, ChangeOrigin::kTranslator);
      const std::u16string text = each->GetText();
      each->SetText(u"");
      each->SetText(text);
    }
  }
  ~Viewers() override { document.SetTranslation(nullptr); }

  static ParagraphContent Paragraph(int id, int format, StrokeTime time, std::u16string text) {
    ParagraphContent content;
    content.id = id;
    content.attributes.format = format;
    content.attributes.spacing = 2;
    content.attributes.time.time = time;
    content.text = std::move(text);
    return content;
  }

  CDocHandle At(int paragraph, int index = 0) {
    return {document, *document.GetParagraphById(paragraph), index};
  }

  void Correct(int paragraph) { document.GetParagraphById(paragraph)->SetStrokes(++edits); }

  int edits = 0;
  CEngDoc document{user};
  WritingTranslator translator;
};

TEST_F(Viewers, ReadAnIndexLineAsItIsPrinted) {
  document.EditHeader().labels.push_back(u"Exhibit 1{TR:3}{P6}");
  CParagraph& line = *document.GetParagraphById(3);
  line.SetLabel(static_cast<int>(document.header().labels.size()) - 1);
  const auto lines = ReadAirLines(document, line, AirScope::kEverything);
  EXPECT_THAT(WStringToStdString(lines.at(0).margin), testing::MatchesRegex(" *Exhibit 1 +6 *"));
}

/// On paper the words stand below such a name.
TEST_F(Viewers, HaveTheFirstWordWholeBesideALongName) {
  document.EditHeader().labels.push_back(u"THE COURT-APPOINTED GUARDIAN AD LITEM");
  CParagraph& line = *document.GetParagraphById(3);
  line.SetFormat(kSpeakerFormat);
  line.SetLabel(static_cast<int>(document.header().labels.size()) - 1);
  line.SetText(u"Yesterday we met.");
  EXPECT_EQ(CDocHandle(document, line).CountLines(), 2);
  EXPECT_EQ(GetAirLineStarts(document, line), (std::vector{0, 10}));
}

/// Undo may bring a question back in front of an answer that a delete stroke has just taken.
TEST_F(Viewers, HaveTheirLinesInTheOrderOfTimeThoughOneWasEmptied) {
  const auto viewer = Add(kOutLaw);
  const CDocHandle question = At(1), answer = At(2);
  Say(E::kDocument, "", &question);
  Say(E::kEndOfLine, "", &answer);
  Say(E::kText, "a");
  Say(E::kBackspace);
  Say(E::kTakeBackLineEnd);
  viewer->Take();
  Say(E::kEndOfLine, "", &question);
  EXPECT_THAT(viewer->Take(), testing::StartsWith("\x02T\x0A\x1F\x05\x0F\x03"));
}

TEST_F(Viewers, HearEverythingInTheirOwnTerms) {
  const CDocHandle second = At(2), inside = At(2, 4), third = At(3);
  struct {
    int type;
    E event;
    std::string text;
    const CDocHandle* at;
    std::string received;
  } const cases[] = {
      {kOutLaw, E::kDocument, "", &second,
       "\x02G\n{FILENAME}\x02"
       "ab\x03"},
      {kOutLaw, E::kEndOfLine, "", &second,
       "\x02"
       "F\x03\x03\x02P\x01\0\x03\x02G\n{FILENAME}\x02"
       "ab\x03\x02N\x02\x03"
       "\x02T\x0A\x1F\x06\0\x03"s},
      {kOutLaw, E::kEndOfLine, "", &inside, "\x02N\x02\x03\x02T\x0A\x1F\x06\0\x03"s},
      {kOutLaw, E::kEndOfLine, "", &third,
       "\x02"
       "F\x05\x03\x02N\x03\x03\x02T\x0A\x20\0\0\x03"s},
      {kOutLaw, E::kText,
       "a\x03"
       "b",
       nullptr,
       "a\x03"
       "b"},
      {kOutLaw, E::kBackspace, "", nullptr,
       "\x02"
       "D\x03"},
      {kOutLaw, E::kMark, "", nullptr, "\x02K\x03"},
      {kOutLaw, E::kNewEntry, "STKPWHR=x", nullptr, "\x02GSTKPWHR=x\x03"},
      {kOutLaw, E::kBlock, std::string(300, 'x'), nullptr,
       "\x02"
       "C\x2C\x01" +
           std::string(300, 'x') + "\x03"},
      {kOutLaw, E::kTimecode, TimecodeText({10, 31, 5, 50}), nullptr, "\x02T\x0A\x1F\x05\x0F\x03"},

      {kOutLA, E::kEndOfLine, "", &second, "\r\n\x0BT10:31:06:00\x0C"},
      {kOutLA, E::kBackspace, "", nullptr, "^"},

      {kOutCaseView, E::kDocument, "", &second,
       "\x0F"
       "ab\0\0\0\0\0\0\x0C"
       "0001"s},
      {kOutCaseView, E::kEndOfLine, "", &second,
       "\xF9"
       "E353\xFA"},
      {kOutCaseView, E::kText, "na\xEFve \xF9\xFB", nullptr, "na\xEFve uu"},
  };
  int type = -1;
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "type " << c.type << ", event " << int(c.event));
    if (std::exchange(type, c.type) != c.type) {
      if (!outputs.empty()) outputs.Remove(0);
      Add(c.type);
    }
    Say(c.event, c.text, c.at);
    EXPECT_EQ(receivers.back()->Take(), c.received);
  }
  // The output doesn't know yet where the text stands, so it sends no line end.
  outputs.Remove(0);
  const auto viewer = Add(kOutLA);
  Say(E::kEndOfLine);
  EXPECT_EQ(viewer->received, "");
}

TEST_F(Viewers, GetACorrectedParagraphAsOneRefresh) {
  const auto viewer = Add(kOutLaw, [](auto& s) { s.all_caps = 1; });
  const auto stubborn = Add(kOutLaw, [](auto& s) { s.apply_edits = 0; });
  const auto terminal = Add(kOutAnsi);
  Say(E::kLineText, "   ");
  Text("half a li");
  for (const auto& receiver : receivers) receiver->Take();

  const CDocHandle at = At(2, 3);
  EXPECT_TRUE(ResendParagraph(outputs, at, nullptr).empty()) << "it has not changed";
  Correct(2);
  const CDocHandle earlier = At(1), same = At(2, 1), later = At(3);
  EXPECT_TRUE(ResendParagraph(outputs, at, &earlier).empty()) << "it has not gone out yet";
  Correct(2);
  EXPECT_TRUE(ResendParagraph(outputs, at, &same).empty()) << "it is just going out";
  EXPECT_EQ(viewer->Take(), "");

  EXPECT_FALSE(ResendParagraph(outputs, at, &later).empty());
  const std::string refresh = viewer->Take();
  EXPECT_TRUE(refresh.starts_with("\x02R\x0A\x1F\x06\0\x0A\x20\0\0\x03"s)) << refresh;
  EXPECT_TRUE(refresh.ends_with("\x03" + std::string(10, ' ') +
                                "     AT McCoy'S.\x02"
                                "E\x03"))
      << refresh;
  EXPECT_EQ(stubborn->Take() + terminal->Take(), "");

  // After the refresh, the line that was being written goes on where it was.
  Text("ne");
  EXPECT_EQ(viewer->Take(), "NE");
}

TEST_F(Viewers, GetNeitherHiddenWordsNorThoseThatWereWrittenOffTheRecord) {
  const auto viewer = Add(kOutLaw);
  const auto take_text = [&] {
    const std::string refresh = viewer->Take();
    const std::size_t end = refresh.rfind(
        "\x02"
        "E\x03");
    return refresh.substr(refresh.rfind('\x03', end) + 1, end - refresh.rfind('\x03', end) - 1);
  };
  {
    const ChangeScope live(document, ChangeOrigin::kTranslator);
    document.SetAirMark(AirMark::kOffAir);
    document.GetParagraphById(1)->InsertText(u" Secretly.", 15);
    document.SetAirMark(AirMark::kOnAir);
    document.GetParagraphById(1)->InsertText(u" Then?", 25);
  }
  document.EditHeader().layout.number_qs = 1;
  document.EditHeader().formats[kQuestionFormat].flags |= kPghNumbered;
  Correct(1);
  EXPECT_FALSE(ResendParagraph(outputs, At(1), nullptr).empty());
  EXPECT_EQ(take_text(), "1         Where were you? Then?");

  CParagraph& second = *document.GetParagraphById(2);
  document.EditHeader().layout.redact = 1;
  for (const auto& [mark, shown] : {std::pair('\0', "At        ."), {'#', "At #######."}}) {
    document.EditHeader().layout.redact_char = static_cast<std::int8_t>(mark);
    second.SetText(u"At " + EncodeCode(kTypeCode, kRedactedText) + u"\x15McCoy\x16's" +
                   EncodeCode(kTypeCode, kPlainText) + u".");
    Correct(2);
    EXPECT_FALSE(ResendParagraph(outputs, At(2), nullptr).empty());
    EXPECT_THAT(take_text(), testing::EndsWith(shown));
    EXPECT_FALSE(RetransmitParagraph(outputs, At(2), nullptr).empty());
    EXPECT_THAT(take_text(), testing::EndsWith(shown));
  }
}

TEST_F(Viewers, WhoComeLateReadNothingThatWasRedactedMeanwhile) {
  const auto viewer = Add(kOutLaw);
  viewer->reachable = false;
  const auto say_word = [this](const CDocHandle& at, std::string_view text) {
    Say(E::kWord, {}, &at);
    Text(text);
    PassTime(1s);
  };
  const auto say_paragraph = [&](int id, std::string_view text) {
    const CDocHandle at = At(id);
    Say(E::kEndOfLine, {}, &at);
    say_word(at, text);
  };
  say_paragraph(1, "Where were you?");
  say_paragraph(2, "At");
  say_word(At(2, 2), " Mc");
  Say(E::kBackspace, "c");
  say_word(At(2, 5), "cCoy's.");
  say_paragraph(3, "(Recess)");
  document.EditHeader().layout.redact = 1;
  document.EditHeader().layout.redact_char = '*';
  document.GetParagraphById(2)->SetText(u"At " + EncodeCode(kTypeCode, kRedactedText) +
                                        u"McCoy's.");
  Correct(2);
  EXPECT_FALSE(ResendParagraph(outputs, At(2), nullptr).empty());
  viewer->reachable = true;
  PassTime(1s);
  const std::string all = viewer->Take();
  for (const char* text : {"Where were you?", "At ********", "(Recess)"}) {
    EXPECT_THAT(all, testing::HasSubstr(text));
  }
  EXPECT_EQ(all.find("Coy"), all.npos) << all;
}

TEST_F(Viewers, FindParagraphsByTheirTimes) {
  const auto viewer = Add(kOutLaw);
  Correct(3);
  EXPECT_FALSE(ResendParagraph(outputs, At(3), nullptr).empty());
  EXPECT_TRUE(viewer->Take().starts_with("\x02R\x0A\x20\0\0\x54\x1F\x17\x13\x03"s));

  // The next paragraph may have an earlier time: it was begun after midnight, or after somebody had
  // set the clock back.
  document.GetParagraphById(2)->SetTimeStamp({{23, 59, 0, 0}, 0});
  document.GetParagraphById(3)->SetTimeStamp({{0, 1, 0, 0}, 0});
  Correct(2);
  EXPECT_FALSE(ResendParagraph(outputs, At(2), nullptr).empty());
  EXPECT_THAT(viewer->Take(), testing::HasSubstr("\x02R\x17\x3B\0\0\x54\x1F\x17\x13\x03"s));
  document.GetParagraphById(3)->SetTimeStamp({{22, 59, 0, 0}, 0});
  Correct(2);
  EXPECT_EQ(ResendParagraph(outputs, At(2), nullptr).size(), 2);
  EXPECT_TRUE(viewer->Take().starts_with("\x02R\x16\x3B\0\0\x54\x1F\x17\x13\x03"s));

  document.GetParagraphById(3)->SetTimeStamp({});
  Correct(2);
  EXPECT_TRUE(ResendParagraph(outputs, At(2), nullptr).empty());
  EXPECT_EQ(viewer->Take(), "");
}

TEST_F(Viewers, SurviveTheirTranscript) {
  const auto viewer = Add(kOutCaseView, [](auto& s) { s.flush_word_delay = 100; });
  auto other = std::make_unique<CEngDoc>(user);
  const CDocHandle at(*other);
  Say(E::kDocument, "", &at);
  Say(E::kWord, "", &at);
  Text("gone");
  // The outputs must have a copy of the place, since `at` ends with this test's document.
  EXPECT_NE(viewer->Take(), "");
  other.reset();
  Say(E::kEndOfLine);
  EXPECT_EQ(viewer->Take(), "gone");
}

/// Its line may break off within a correction: the next job would be read as a part of that.
TEST(SendQueue, WhatAReceiverHasGotAPartOfGoesToItsEndFirst) {
  const auto receiver = std::make_shared<TestReceiver>();
  TestLink link(receiver);
  SendQueue earlier;
  for (const char* const record : {"one", "two and three", "four"}) {
    earlier.Add(record);
    earlier.EndRecord();
  }
  earlier.Pump(link, {}, [] {});
  ASSERT_EQ(receiver->Take(), "onetwo and threefour");
  earlier.SendAgain(12);
  const SendQueue::BegunRecord begun = earlier.TakeBegunRecord();
  EXPECT_EQ(begun.rest, "nd three");
  EXPECT_EQ(earlier.TakeBegunRecord().rest, "");

  SendQueue next;
  next.Add("five");
  next.EndRecord();
  next.GoOnWithRecord(begun);
  EXPECT_EQ(next.TakeBegunRecord().rest, begun.rest) << "it may break off again";
  next.Pump(link, {}, [] {});
  EXPECT_EQ(receiver->Take(), "five");
}

}  // namespace
}  // namespace quorvex
