#include "windows/editor/eng_view.h"

#include <QApplication>
#include <QScrollBar>
#include <QWheelEvent>
#include <random>
#include <set>

#include <gtest/gtest.h>

#include "command_ids.h"
#include "document/editing/text_edit.h"
#include "editor/blocks/marking.h"
#include "editor/edit_commands.h"
#include "editor/typing/typed_text.h"
#include "layout/lay_out_page.h"
#include "layout/pages/page_places.h"
#include "layout/scripted_transcript.h"
#include "support/fake_clock.h"
#include "windows/editor/split_text.h"
#include "windows/editor/text_screen.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

/// Plays a translation that writes at the end of the document.
class LiveText : public TranslationSink {
 public:
  explicit LiveText(CEngDoc& document) : document_(document) { document.SetTranslation(this); }
  ~LiveText() { document_.SetTranslation(nullptr); }

  void Write(std::u16string_view text) {
    CDocHandle end(document_);
    end.MoveToDocumentEnd();
    InsertTypedText(end, text, kPlainText);
    document_.UpdateAllViews(UpdateHint::kFollow, &end);
    QApplication::processEvents();
  }

  bool IsRunning() const override { return true; }
  bool HasStopped() const override { return false; }
  void Finish() override {}
  bool IsSendingOutput() const override { return false; }
  const CDocHandle* GetWritingPosition() const override { return nullptr; }
  void ResendParagraph(const CDocHandle&) override {}

 private:
  CEngDoc& document_;
};

class EngViewTest : public testing::Test {
 protected:
  void Show(std::unique_ptr<CEngDoc> shown) {
    document = std::move(shown);
    view = std::make_unique<CEngView>(*document);
    view->resize(900, 600);
    view->show();
    view->setFocus();
    QApplication::processEvents();
  }
  void Run(int command) {
    RunEditCommand(view->edit(), command);
    QApplication::processEvents();
  }
  void TurnWheel(int angle) {
    QWheelEvent turn({50, 50}, view->mapToGlobal(QPointF(50, 50)), {}, {0, angle}, Qt::NoButton,
                     Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(view->viewport(), &turn);
  }
  bool IsAtEnd() { return view->edit().cursor.IsAtDocumentEnd() && view->GetCaretArea(); }

  FreshUser user;
  std::unique_ptr<CEngDoc> document;
  std::unique_ptr<CEngView> view;
};

TEST_F(EngViewTest, WordsThatWaitStandWhereTheyWillStay) {
  constexpr int kRoomBelow = 5;
  const std::u16string words = u"Twelve words or so that take a line of the page to stand on ";
  CEngDoc text;
  TextScreen screen(text);
  screen.SetSize({900, 600});
  int place = 0;
  for (int line = 0; line < 120; ++line) {
    SCOPED_TRACE(line);
    screen.SetPendingText({.words = words}, {});
    screen.ScrollToPendingText(kRoomBelow);
    const std::optional<PageRect> waiting = screen.FindPendingWords();
    ASSERT_TRUE(waiting);
    EXPECT_TRUE(QRect(0, 0, 900, 600).contains(screen.ToPixels(*waiting)));
    EXPECT_GE(waiting->top, place - screen.top().GetLineHeight()) << "also where a page ends";
    place = waiting->top;
    const int top = screen.top().GetAbsLine();

    CDocHandle end(text);
    end.MoveToDocumentEnd();
    InsertTypedText(end, words, kPlainText);
    screen.SetPendingText({}, {});
    screen.ScrollIntoView(end, kRoomBelow);
    EXPECT_EQ(screen.top().GetAbsLine(), top);
  }
}

TEST_F(EngViewTest, AnOfferedCorrectionIsSeenInFrontOfItsWord) {
  GetUserSet().RecordTrackedCorrection("katt", "cat");
  Show(std::make_unique<CEngDoc>());
  EditSession& edit = view->edit();
  InsertTextAtCursor(edit, "the katt sat");
  edit.Move([&] { edit.cursor.MoveChars(-8); });
  QApplication::processEvents();
  const QRect word = view->GetCaretArea().value();
  Run(cmd::kTypeText);
  const std::vector<PageRect> offered = view->screen().FindOfferedText();
  ASSERT_EQ(offered.size(), 1U);
  const QRect area = view->screen().ToPixels(offered[0]);
  EXPECT_NEAR(area.left(), word.left(), 1);
  EXPECT_NEAR(area.right(), view->GetCaretArea().value().left(), 2) << "the word gives way";
  EXPECT_EQ(edit.cursor.GetParagraphText(), u"the katt sat");
  Run(cmd::kAbort);
  EXPECT_TRUE(view->screen().FindOfferedText().empty());
}

TEST_F(EngViewTest, FirstLineStaysInSightWhenSeveralComeAtOnce) {
  Show(std::make_unique<CEngDoc>());
  LiveText live(*document);
  view->FollowEnd();
  live.Write(std::u16string(70, u'a') + u" and a second line");
  EXPECT_GT(view->edit().cursor.GetAbsLine(), 0);
  EXPECT_EQ(view->screen().top().GetAbsLine(), 0);
}

TEST_F(EngViewTest, CursorIsSeenWithRoomBelowWhereverItGoes) {
  Show(MakeLongTranscript(400));
  TextScreen& screen = view->screen();
  CDocHandle end(*document);
  end.MoveToDocumentEnd();
  std::mt19937 random(7);
  CDocHandle at(*document);
  for (int i = 0; i < 200; ++i) {
    // Mixes short and long jumps.
    const int line = i % 3 == 0 ? static_cast<int>(random() % end.GetAbsLine())
                                : at.GetAbsLine() + static_cast<int>(random() % 9) - 4;
    at.GoToAbsLine(std::clamp(line, 0, end.GetAbsLine()));
    SCOPED_TRACE(at.GetAbsLine());
    screen.ScrollIntoView(at, 5);
    const CDocHandle shown(at);
    const auto caret = CaretAt(screen.pages(), {at.GetParagraphId(), at.GetCharIndex()}, {});
    ASSERT_TRUE(caret);
    const int room = view->viewport()->height() - screen.ToPixels(caret->area).bottom();
    const bool is_first = screen.top().GetAbsLine() == at.GetAbsLine();
    EXPECT_TRUE(is_first || room >= 5 * document->header().layout.line_height * screen.scale() - 2);
    const CDocHandle top = screen.top();
    screen.ScrollIntoView(at, 5);
    EXPECT_TRUE(screen.top() == top) << "the text moves although the cursor doesn't";
  }
}

TEST_F(EngViewTest, TextThatGrowsAboveTheWindowHidesNoneOfIt) {
  for (int line = 30; line < 90; ++line) {
    for (const std::size_t growth : {70, 140, 280}) {
      SCOPED_TRACE(testing::Message() << line << ", " << growth);
      const auto text = MakeLongTranscript(60);
      TextScreen screen(*text);
      screen.SetSize({900, 600});
      CDocHandle at(*text);
      at.GoToAbsLine(line);
      screen.ScrollIntoView(at, 5);
      CDocHandle first(*text);
      ASSERT_TRUE(MoveTo(first, *screen.GetFirstLine()));
      at.GoToAbsLine(4);
      InsertTypedText(at, std::u16string(growth, u'x'), kPlainText);
      EXPECT_EQ(*screen.GetFirstLine(), PlaceOf(first));
      for (const Page& page : screen.pages()) {
        for (const PageLine& shown : page.lines) {
          const int top = page.top + shown.top + shown.space_above;
          const int bottom = page.top + shown.area_bottom();
          EXPECT_FALSE(!shown.places.empty() && top < 0 && bottom > 0) << top;
        }
      }
    }
  }
}

TEST_F(EngViewTest, ALetterPaintsItsLineAndNotThePage) {
  Show(MakeLongTranscript(40));
  TextScreen& screen = view->screen();
  screen.TakeOutdated();
  CDocHandle at(screen.top());
  at.MoveLine(true);
  at.MoveToLineEnd();
  InsertTypedText(at, u"x", kPlainText);
  const QRegion letter = screen.TakeOutdated();
  EXPECT_FALSE(letter.isEmpty());
  EXPECT_LT(letter.boundingRect().height(), view->viewport()->height() / 2);
  screen.ScrollLines(1);
  EXPECT_GT(screen.TakeOutdated().boundingRect().height(), view->viewport()->height() / 2);
}

TEST_F(EngViewTest, LiveTextIsFollowedUntilTheUserGoesElsewhere) {
  Show(MakeLongTranscript(60));
  LiveText live(*document);
  live.Write(u" One.");
  EXPECT_FALSE(IsAtEnd()) << "who reads at the start isn't torn away";

  Run(cmd::kBottomOfText);
  live.Write(u" Two. And a text that is long enough to need another line or two of its page.");
  EXPECT_TRUE(IsAtEnd());

  Run(cmd::kPageUp);
  const CDocHandle cursor = view->edit().cursor;
  const CDocHandle top = view->screen().top();
  live.Write(u" Three.");
  EXPECT_TRUE(view->edit().cursor == cursor && view->screen().top() == top);

  Run(cmd::kBottomOfText);
  for (int i = 0; i < 20; ++i) {
    TurnWheel(360);
    const CDocHandle read = view->screen().top();
    live.Write(u" Four.");
    EXPECT_TRUE(view->screen().top() == read) << "reading back isn't disturbed either: " << i;
  }
  for (int i = 0; i < 20; ++i) TurnWheel(-360);
  live.Write(std::u16string(2000, u'x'));
  EXPECT_TRUE(view->GetCaretArea()) << "who has come back to the end follows it again";
}

TEST_F(EngViewTest, ATouchOfTheWheelStopsTheTextOnlyForAMoment) {
  FakeClock clock;
  Show(MakeLongTranscript(60));
  LiveText live(*document);
  Run(cmd::kBottomOfText);
  for (int notch = 0; notch < 2; ++notch) {
    TurnWheel(120);
    clock.Advance(std::chrono::seconds(4));
  }
  ASSERT_TRUE(view->GetCaretArea());
  const CDocHandle top = view->screen().top();
  live.Write(std::u16string(2000, u'x'));
  EXPECT_TRUE(view->screen().top() == top) << "the rest begins with the last notch";
  EXPECT_FALSE(view->GetCaretArea());
  clock.Advance(std::chrono::seconds(2));
  live.Write(u" One.");
  EXPECT_TRUE(IsAtEnd()) << "although the end has gone out of sight by itself";

  while (view->GetCaretArea()) TurnWheel(120);
  clock.Advance(std::chrono::hours(1));
  live.Write(u" Two.");
  EXPECT_FALSE(view->GetCaretArea()) << "whoever reads elsewhere is left alone";
}

TEST_F(EngViewTest, AWheelThatMovesNothingLeavesTheEndFollowed) {
  Show(std::make_unique<CEngDoc>());
  LiveText live(*document);
  view->FollowEnd();
  live.Write(u"One.");
  TurnWheel(360);
  live.Write(std::u16string(2000, u'x'));
  EXPECT_TRUE(view->GetCaretArea());
}

TEST_F(EngViewTest, ThePageStandsStillWhileSomebodyWrites) {
  // The first width has room for whole lines but not for the page. The second is too narrow even
  // for the lines.
  for (const auto& [width, most_places] : {std::pair(700, 1), std::pair(450, 3)}) {
    SCOPED_TRACE(width);
    view.reset();
    Show(MakeTranscript("A Yes"));
    view->resize(width, 600);
    LiveText live(*document);
    view->FollowEnd();
    std::set<int> places;
    for (int i = 0; i < 60; ++i) {
      live.Write(u"word ");
      places.insert(view->horizontalScrollBar()->value());
      const std::optional<QRect> caret = view->GetCaretArea();
      ASSERT_TRUE(caret);
      EXPECT_TRUE(view->viewport()->rect().contains(caret->center())) << i;
    }
    EXPECT_LE(places.size(), most_places) << testing::PrintToString(places);
  }
}

TEST_F(EngViewTest, FollowingAlwaysWaitsForWhoeverIsCorrecting) {
  FakeClock clock;
  Show(MakeLongTranscript(60));
  user.user.settings.translation.follow_realtime = true;
  LiveText live(*document);
  Run(cmd::kTopOfText);
  const std::u16string first = document->GetFirstParagraph().GetPlainText();
  for (const char16_t letter : std::u16string(u"well ")) {
    TypeChar(view->edit(), letter);
    live.Write(u" more");
    clock.Advance(std::chrono::seconds(1));
  }
  EXPECT_EQ(document->GetFirstParagraph().GetPlainText().size(), first.size() + 5);
  clock.Advance(std::chrono::seconds(5));
  live.Write(u" text");
  EXPECT_TRUE(IsAtEnd());
}

TEST_F(EngViewTest, WhoeverHasTypedAtTheEndFollowsItAgain) {
  FakeClock clock;
  Show(MakeLongTranscript(60));
  LiveText live(*document);
  Run(cmd::kBottomOfText);
  for (const char16_t letter : std::u16string(u" well")) {
    TypeChar(view->edit(), letter);
    live.Write(u" more");
  }
  CDocHandle end(*document);
  end.MoveToDocumentEnd();
  EXPECT_NE(end.GetParagraph().GetPlainText().find(u" well more"), std::u16string::npos);
  clock.Advance(std::chrono::seconds(6));
  live.Write(u" text");
  EXPECT_TRUE(IsAtEnd());

  TypeChar(view->edit(), u'x');
  live.Write(u" more");
  TypeChar(view->edit(), u'y');
  Run(cmd::kPageUp);
  clock.Advance(std::chrono::seconds(6));
  live.Write(u" text");
  EXPECT_FALSE(IsAtEnd()) << "who has gone elsewhere since stays there";
}

TEST_F(EngViewTest, LiveTextWaitsForWhoeverHasJustClickedAtItsEnd) {
  FakeClock clock;
  Show(MakeLongTranscript(60));
  LiveText live(*document);
  const auto click = [this] {
    CDocHandle end(*document);
    end.MoveToDocumentEnd();
    ClickAt(view->edit(), end, false);
    return end.GetCharIndex();
  };
  Run(cmd::kBottomOfText);
  const int clicked = click();
  for (int second = 0; second < 4; ++second) {
    live.Write(u" more");
    EXPECT_EQ(view->edit().cursor.GetCharIndex(), clicked);
    clock.Advance(std::chrono::seconds(1));
  }
  clock.Advance(std::chrono::seconds(2));
  for (int i = 0; i < 2; ++i) {
    live.Write(u" text");
    EXPECT_TRUE(IsAtEnd()) << "who does nothing there follows the text";
  }

  click();
  live.Write(u" more");
  Run(cmd::kBackspace);
  EXPECT_TRUE(document->GetLastParagraph().GetPlainText().ends_with(u"text tex more"));
  clock.Advance(std::chrono::seconds(6));
  live.Write(u" text");
  EXPECT_TRUE(IsAtEnd()) << "who has mended a word there follows the text";
}

TEST_F(EngViewTest, AClickMeansWhatStoodThereAMomentAgo) {
  FakeClock clock;
  Show(MakeLongTranscript(60));
  LiveText live(*document);
  for (const auto& [pause, means_it] : {std::pair(200, true), std::pair(600, false)}) {
    Run(cmd::kBottomOfText);
    clock.Advance(std::chrono::seconds(6));
    CDocHandle top(view->screen().top());
    std::optional<StayingPosition> last;
    QPointF aim;
    do {
      last.emplace(view->edit().cursor);
      aim = QPointF(view->GetCaretArea()->center());
      top = view->screen().top();
      live.Write(u" more");
    } while (view->screen().top() == top);
    clock.Advance(std::chrono::milliseconds(pause));
    QMouseEvent press(QEvent::MouseButtonPress, aim, view->viewport()->mapToGlobal(aim),
                      Qt::LeftButton, Qt::LeftButton, {});
    QApplication::sendEvent(view->viewport(), &press);
    EXPECT_EQ(view->edit().cursor == *last, means_it) << pause;
  }
}

TEST_F(EngViewTest, StopsBehindAnUntranslateWhenAskedTo) {
  Show(MakeTranscript("Q Did you see it?\nA Yes [un]STPHEUFL"));
  user.user.settings.translation.stop_on_error = true;
  LiveText live(*document);
  Run(cmd::kBottomOfText);
  document->UpdateAllViews(UpdateHint::kFollow);
  QApplication::processEvents();
  EXPECT_EQ(view->edit().cursor.GetTextType(), kUntranslated);
  const CDocHandle error = view->edit().cursor;
  live.Write(u" more");
  EXPECT_TRUE(view->edit().cursor == error);
}

TEST_F(EngViewTest, PagesThatShowTheirCommandsHaveNoBox) {
  auto boxed = MakeLongTranscript(40);
  boxed->EditHeader().layout.box_lines = DefaultSettings().document.page_layout.box_lines;
  Show(std::move(boxed));
  const auto has_box = [this] { return !view->screen().pages().front().rules.empty(); };
  view->edit().Move([&] { view->edit().cursor.MoveToDocumentStart(); });  // on the header
  EXPECT_FALSE(has_box());
  Run(cmd::kBottomOfText);
  EXPECT_TRUE(has_box());
}

TEST_F(EngViewTest, TwoPlacesOfOneTranscript) {
  document = MakeLongTranscript(60);
  SplitText split(*document);
  split.resize(900, 800);
  split.show();
  split.Split(30);
  QApplication::processEvents();
  ASSERT_EQ(split.views().size(), 2U);
  EXPECT_GT(split.views()[0]->height(), split.views()[1]->height());
  CEngView& lower = *split.views()[1];
  RunEditCommand(lower.edit(), cmd::kBottomOfText);
  EXPECT_FALSE(split.views()[0]->edit().cursor.IsAtDocumentEnd());

  lower.setFocus();
  emit lower.GotKeyboard();
  split.Unsplit();
  QApplication::processEvents();
  ASSERT_EQ(split.views().size(), 1U);
  EXPECT_TRUE(split.active().edit().cursor.IsAtDocumentEnd()) << "the place in use stays";
  split.ReleaseDocument();
}

}  // namespace
}  // namespace quorvex
