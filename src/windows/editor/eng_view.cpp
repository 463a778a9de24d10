#include "windows/editor/eng_view.h"

#include <QApplication>
#include <QScrollBar>
#include <algorithm>
#include <utility>

#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/recent_strokes.h"
#include "document/files/job_files.h"
#include "document/job/job_dictionaries.h"
#include "document/model/text_codes.h"
#include "document/model/word_moves.h"
#include "document/pages/line_numbers.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/typing_modes.h"
#include "layout/lay_out_page.h"
#include "layout/pages/page_places.h"
#include "layout/pages/running_paragraphs.h"
#include "layout/pages/screen_zoom.h"
#include "string_ids/editor.h"
#include "string_ids/jobs.h"
#include "translation/tran_thread.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/desktop_programs.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

/// While somebody works in the transcript, live text doesn't move the view until so much time has
/// passed since the last action.
constexpr std::chrono::seconds kRest{5};

std::optional<CDocHandle> FindLine(CEngDoc& document, const std::optional<TextPosition>& line) {
  CDocHandle at(document);
  if (!line || !MoveTo(at, *line)) return std::nullopt;
  return at;
}

}  // namespace

CEngView::CEngView(CEngDoc& document, QWidget* parent)
    : QAbstractScrollArea(parent),
      screen_(std::make_unique<TextScreen>(document)),
      pictures_([&document](const std::string& name) {
        return FindNamedFile(document.GetPath(), name);
      }) {
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::StrongFocus);
  setAttribute(Qt::WA_InputMethodEnabled);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  viewport()->setCursor(Qt::IBeamCursor);
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
  screen_->SetScheme(document.user().settings.display.scheme);
  edit_ = std::make_unique<EditSession>(document, static_cast<EditWindow&>(*this));
  screen_->SetSize(viewport()->size());
  screen_->ShowCommands(screen_->IsHidden(edit_->cursor));
  screen_->ScrollTo(edit_->cursor);
  document.AddObserver(*this);
  AskForRefresh();
  QMetaObject::invokeMethod(
      this, [this] { OpenJobWords(); }, Qt::QueuedConnection);
}

CEngView::~CEngView() { ReleaseDocument(); }

void CEngView::ReleaseDocument() {
  if (!edit_) return;
  edit_->document().RemoveObserver(*this);
  edit_.reset();
  scrolled_from_.reset();
  screen_.reset();
  slide_picture_ = {};
}

void CEngView::SetScheme(const ColorScheme& scheme) {
  screen_->SetScheme(scheme);
  has_new_size_ |= follows_ || is_new_;
  screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
  Refresh();
}

// What the document and the session tell ----------------------------------------------------------

void CEngView::OnDocumentChanged(UpdateHint hint, const CDocHandle*) {
  if (hint == UpdateHint::kFonts) screen_->ForgetLooks();
  if (hint == UpdateHint::kFollow && MayFollow()) follows_ = true;
  live_text_came_ |= hint == UpdateHint::kFollow;
  AskForRefresh();
}

void CEngView::ShowCursor(ScrollWish scroll) {
  if (!edit_) return;  // the EditSession is still being constructed
  follows_ = scroll == ScrollWish::kFollowEnd;
  is_new_ = false;
  message_.clear();
  reads_until_ = {};
  last_use_ = Clock::Get().Steady();
  screen_->ShowCommands(screen_->IsHidden(edit_->cursor));
  Scroll([&] { ScrollToCursor(scroll); });
  ShowCaret();
  Refresh();
  ShowCaretColumn();
}

/// If the page is wider than the window, scrolls sideways until the caret is in sight.
void CEngView::ShowCaretColumn() {
  constexpr int kMargin = 50;
  QScrollBar& bar = *horizontalScrollBar();
  const int width = viewport()->width();
  if (bar.maximum() == 0 || caret_.isEmpty()) return;
  if (follows_) return ShowLiveColumn();
  const int place = bar.value() + caret_.left();
  if (caret_.right() >= width) bar.setValue(place + kMargin - width);
  if (caret_.left() < 0) bar.setValue(place + kMargin < width ? 0 : place - kMargin);
}

/// Scrolls sideways to live text. To keep the text still while somebody writes, the page only moves
/// when the live words are out of sight, and then either to the beginnings of the lines or to their
/// ends.
void CEngView::ShowLiveColumn() {
  QScrollBar& bar = *horizontalScrollBar();
  const int width = viewport()->width();
  const std::optional<PageRect> words = screen_->FindPendingWords();
  const QRect live = words ? screen_->ToPixels(*words) : caret_;
  const auto is_seen = [&](int move) { return live.left() >= move && live.right() < move + width; };
  if (is_seen(0)) return;
  const QRect text = screen_->GetTextColumn(edit_->cursor);
  const int wanted = live.left() < 0 ? text.left() : text.right() + 1 - width;
  // If even that doesn't show the words, the lines are very long, and the words go to the middle.
  const int move = is_seen(wanted) ? wanted : live.left() - width / 2;
  bar.setValue(bar.value() + move);
}

/// If the ends of the lines are hidden, scrolls sideways until they are in sight, but only where
/// that doesn't hide the beginnings.
void CEngView::ShowWholeLines() {
  const QRect text = screen_->GetTextColumn(edit_->cursor);
  const int hidden = text.right() + 1 - viewport()->width();
  if (hidden <= 0 || hidden > text.left()) return;
  horizontalScrollBar()->setValue(horizontalScrollBar()->value() + hidden);
}

void CEngView::ScrollToCursor(ScrollWish scroll) {
  switch (scroll) {
    case ScrollWish::kNearTop:
      screen_->ScrollTo(edit_->cursor);
      screen_->ScrollLines(-1);
      break;
    case ScrollWish::kToTop:
      screen_->ScrollTo(edit_->cursor);
      break;
    case ScrollWish::kKeepInSight:
      // After a click, the text under the mouse must stay where it is.
      if (uses_mouse_ && IsCaretVisible()) break;
      [[fallthrough]];
    case ScrollWish::kFollowEnd:
      screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
      break;
  }
}

std::optional<CDocHandle> CEngView::GetFirstLine() {
  return FindLine(edit_->document(), screen_->GetFirstLine());
}

std::optional<CDocHandle> CEngView::GetLastLine() {
  return FindLine(edit_->document(), screen_->GetLastLine());
}

void CEngView::Beep() { QApplication::beep(); }

void CEngView::ShowMessage(std::string_view text) {
  message_ = text;
  SendTextToMainFrame(text);
}

void CEngView::PostCommand(int id) {
  if (CMainFrame* const frame = GetMainFrame()) frame->router().Post(id);
}

void CEngView::OpenFile(const std::filesystem::path& file) {
  ShowOnDesktop(file, str::kNoProgramForFile);
}

// Live text ---------------------------------------------------------------------------------------

bool CEngView::MayFollow() const {
  const bool is_at_end = edit_->IsResting() ? !IsAtWork() : was_at_end_;
  const bool stays_at_end = is_at_end && Clock::Get().Steady() >= reads_until_;
  if (edit_->document().IsSessionGuest()) return stays_at_end;
  if (!edit_->document().IsRealtimeAttached()) return false;
  if (stays_at_end) return true;
  return edit_->user().settings.translation.follow_realtime && !IsAtWork();
}

/// Whether somebody is correcting text. If live text took the cursor to the end then, parts of the
/// correction would be typed into the testimony there.
bool CEngView::IsAtWork() const {
  const bool is_asked = QApplication::activeModalWidget() || QApplication::activePopupWidget();
  return is_asked || edit_->typing.plain || Clock::Get().Steady() - last_use_ < kRest;
}

void CEngView::FollowEnd() {
  follows_ = true;
  reads_until_ = {};
  AskForRefresh();
}

/// If the user wants to stop at errors and the last word is an untranslate, a conflict or a blank,
/// puts the cursor there and returns true.
bool CEngView::StopOnError() {
  if (!edit_->user().settings.translation.stop_on_error || !hasFocus()) return false;
  if (!edit_->cursor.IsAtDocumentEnd()) return false;
  CDocHandle word(edit_->cursor);
  MoveWord(word, false);
  const int type = word.GetTextType();
  if (type != kUntranslated && type != kConflict && type != kFieldText) return false;
  edit_->PlaceCursor(word);
  return true;
}

void CEngView::StayAtEnd() {
  edit_->GoOnToLiveEnd();
  const bool live_text_came = std::exchange(live_text_came_, false);
  if (live_text_came && StopOnError()) {
    follows_ = false;
    return;
  }
  if (edit_->block.Exists()) return;
  // Raises the window above other programs, but not when one of our own windows is active, in which
  // the user may be typing.
  const bool is_behind = QApplication::activeWindow() == nullptr;
  if (live_text_came && edit_->user().settings.translation.on_top && is_behind) {
    window()->raise();
    window()->activateWindow();
  }
  if (!edit_->cursor.IsAtDocumentEnd()) edit_->cursor.MoveToDocumentEnd();
  const TextScreen::Scroll before = screen_->GetScroll();
  // In an empty transcript, live text is written at the window's first position and pushes that
  // along, so the first line has to be found anew.
  CDocHandle line(edit_->cursor);
  line.MoveToLineStart();
  if (line.IsAtOrBefore(screen_->top())) {
    screen_->ScrollToBottom(edit_->cursor, GetRoomBelow());
  } else {
    screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
  }
  screen_->ScrollToPendingText(GetRoomBelow());
  if (screen_->GetScroll() == before) return;
  scrolled_from_ = before;
  scroll_time_ = Clock::Get().Steady();
}

/// To be called before a click. If live text has moved the page just before it, the user has aimed
/// at what stood there then, so that comes back under his mouse.
void CEngView::TakeBackLastScroll() {
  const auto from = std::exchange(scrolled_from_, std::nullopt);
  const auto since = Clock::Get().Steady() - scroll_time_;
  if (!from || !follows_ || since >= RecentStrokes::kAim) return;
  screen_->SetScroll(*from);
  AskForRefresh();
}

/// The area in which marked text is highlighted. In a line with extra spacing, the text stands at
/// the lower edge, so the highlight is moved down to lie evenly around it.
QRegion CEngView::FindMarkedArea() {
  QRegion marked;
  for (const PageRect& area : screen_->FindOfferedText()) marked += screen_->ToPixels(area);
  const TextBlock& block = edit_->block;
  if (block.IsEmpty()) return marked;
  // A block of whole paragraphs is highlighted with the paragraphs' labels.
  CDocHandle start(block.start());
  CDocHandle end(block.end());
  if (block.TakesFirstLabel()) start.SetBeforeParagraphStart();
  if (block.EndsBeforeParagraph()) end.SetBeforeParagraphStart();
  const int single = edit_->cursor.GetLineHeight();
  for (PageRect area : BlockAreas(screen_->pages(), start, end)) {
    area.top += std::max(area.height - single, 0) / 2;
    marked += screen_->ToPixels(area);
  }
  return marked;
}

void CEngView::ShowPendingText() {
  CTranThread* const session = GetTranslationSession(edit_->document());
  const CDocHandle* const writing = session ? session->GetWritingPosition() : nullptr;
  std::optional<TextPosition> live_from;
  if (writing) live_from = PlaceOf(*writing);
  const bool is_shown = session && edit_->user().settings.translation.pending_tran;
  screen_->SetPendingText(is_shown ? session->GetPendingText() : PendingText(), live_from);
  screen_->SetOfferedText({PlaceOf(edit_->cursor), edit_->typing.offered});
}

// Showing -----------------------------------------------------------------------------------------

void CEngView::AskForRefresh() {
  if (std::exchange(refresh_asked_, true)) return;
  QMetaObject::invokeMethod(
      this, [this] { Refresh(); }, Qt::QueuedConnection);
}

/// Opens the job's dictionary, whose words count as spelled right. It isn't left to the painting,
/// during which the user couldn't be told of a damaged dictionary.
void CEngView::OpenJobWords() {
  if (!edit_ || !edit_->settings().show_spell_errors || !edit_->settings().use_job_dic) return;
  if (OpenJobDictionary(edit_->document(), 0, 0) != nullptr) viewport()->update();
}

/// Brings the view up to date and repaints only what has changed.
void CEngView::Refresh() {
  refresh_asked_ = false;
  if (!edit_) return;
  ShowPendingText();
  if (follows_) StayAtEnd();
  QRegion outdated = screen_->TakeOutdated();

  const QRect caret = GetCaretArea().value_or(QRect());
  if (caret != caret_) outdated += QRegion(caret_) + caret;
  caret_ = caret;
  QRegion marked = FindMarkedArea();
  outdated += marked ^ marked_;
  marked_ = std::move(marked);
  // The names of other users reach into the lines above them, so everything is painted anew when
  // one moves.
  std::vector<ScreenMarks::User> users = FindOtherUsers();
  if (users != users_) outdated = viewport()->rect();
  users_ = std::move(users);

  if (!outdated.isEmpty()) viewport()->update(outdated);
  UpdateScrollBars();
  was_at_end_ = edit_->cursor.IsAtDocumentEnd();
  emit PlaceChanged();
  if (std::exchange(has_new_size_, false)) ShowWholeLines();
  if (follows_) ShowCaretColumn();
}

void CEngView::UpdateScrollBars() {
  sets_scroll_bars_ = true;
  CDocHandle end(edit_->document());
  end.MoveToDocumentEnd();
  QScrollBar& lines = *verticalScrollBar();
  lines.setRange(0, end.GetAbsLine());
  lines.setPageStep(screen_->CountLines());
  lines.setValue(screen_->top().GetAbsLine());

  const int hidden = std::max(screen_->GetPageWidth() - viewport()->width(), 0);
  horizontalScrollBar()->setRange(0, hidden);
  horizontalScrollBar()->setPageStep(viewport()->width());
  horizontalScrollBar()->setSingleStep(20);
  sets_scroll_bars_ = false;
}

void CEngView::scrollContentsBy(int dx, int dy) {
  if (sets_scroll_bars_ || !edit_) return;
  if (dx != 0) screen_->SetLeft(horizontalScrollBar()->value());
  if (dy != 0) {
    Scroll([this] { screen_->ScrollToLine(verticalScrollBar()->value()); });
    NoteScrolling(dy > 0);
  }
  Refresh();
}

void CEngView::ScrollByUser(int lines) {
  bool moved = false;
  Scroll([&] { moved = screen_->ScrollLines(lines); });
  NoteScrolling(moved && lines < 0);
  Refresh();
}

/// Keeps live text from moving the view while the user is reading elsewhere. If the caret is out of
/// sight, that lasts until the user comes back to it. If it is still in sight after scrolling up,
/// the user may be about to scroll on, or has touched the wheel by accident: a few seconds are
/// enough to find out.
void CEngView::NoteScrolling(bool up) {
  last_use_ = Clock::Get().Steady();
  follows_ = is_new_ = false;
  if (!IsCaretVisible()) {
    reads_until_ = std::chrono::steady_clock::time_point::max();
  } else {
    reads_until_ = up ? last_use_ + kRest : last_use_;
  }
}

QSize CEngView::sizeHint() const {
  constexpr int kHeight = 520;
  const int width = screen_ ? screen_->GetPageWidth() : 0;
  return {width + verticalScrollBar()->sizeHint().width() + 2, kHeight};
}

void CEngView::resizeEvent(QResizeEvent*) {
  if (!edit_) return;
  const bool was_visible = IsCaretVisible();
  screen_->SetSize(viewport()->size());
  has_new_size_ |= follows_ || is_new_;
  if (follows_ || is_new_) {
    screen_->ScrollToBottom(edit_->cursor, GetRoomBelow());
  } else if (was_visible) {
    screen_->ScrollIntoView(edit_->cursor, GetRoomBelow());
  }
  AskForRefresh();
}

/// Calls `scroll` and lets the text slide to its new place, if the user wants that and some of the
/// text stays in sight.
void CEngView::Scroll(const std::function<void()>& scroll) {
  if (!screen_->scheme().smooth_scroll || !isVisible()) {
    scroll();
    return;
  }
  const CDocHandle old_top = screen_->top();
  const std::vector<Page> before = screen_->pages();
  const QPixmap picture = viewport()->grab();
  scroll();
  const CDocHandle& top = screen_->top();
  const TextPosition common = PlaceOf(old_top.IsBefore(top) ? top : old_top);
  const std::optional<Caret> from = CaretAt(before, common, {});
  const std::optional<Caret> to = CaretAt(screen_->pages(), common, {});
  if (top == old_top || !from || !to) return;
  slide_picture_ = picture;
  slide_distance_ = static_cast<int>((from->area.bottom() - to->area.bottom()) * screen_->scale());
  slide_frame_ = 0;
  slide_.start(kScrollFrameMs, Qt::PreciseTimer, this);
}

void CEngView::timerEvent(QTimerEvent* event) {
  if (!edit_) return;
  if (event->timerId() == blink_.timerId()) {
    caret_on_ = !caret_on_;
    viewport()->update(caret_);
    // Behind a word that was typed among live ones, the caret goes back to the end after a while.
    if (GetCaretArea().value_or(QRect()) != caret_) Refresh();
  } else if (event->timerId() == slide_.timerId()) {
    if (++slide_frame_ >= kScrollFrames) {
      slide_.stop();
      slide_picture_ = {};
    }
    viewport()->update();
  } else if (event->timerId() == drag_scroll_.timerId()) {
    const QPoint mouse = viewport()->mapFromGlobal(QCursor::pos());
    if (mouse.y() < 0) screen_->ScrollLines(-1);
    if (mouse.y() >= viewport()->height()) screen_->ScrollLines(1);
    DragTo(mouse);
  }
}

// Caret -------------------------------------------------------------------------------------------

int CEngView::GetRoomBelow() const {
  constexpr int kMany = 15;
  const int lines = screen_->scheme().lines_below;
  return lines >= kMany && edit_->cursor.IsLastParagraph() ? 3 : lines;
}

QRect CEngView::GetFreeArea() const {
  int right = 0;
  const Page& page = screen_->pages().front();
  for (const PageRule& rule : page.rules) {
    if (rule.box_line >= 0) right = std::max(right, rule.area.left + rule.area.width);
  }
  const QRect text = screen_->ToPixels({0, 0, right > 0 ? right : page.width, page.height});
  QRect free = viewport()->rect();
  free.setLeft(std::max(text.right() + 1, 0));
  return free.translated(viewport()->mapToGlobal(QPoint()));
}

std::optional<QRect> CEngView::GetCaretArea() {
  const CaretSize size = GetCaretSize(screen_->scheme(), AreLetterkeysOn(*edit_));
  CDocHandle at = GetCaretPlace(*edit_);
  std::optional<Caret> caret = CaretAt(screen_->pages(), PlaceOf(at), size);
  if (!caret) return std::nullopt;
  if (edit_->typing.begins_line && !TakesTestimony(at)) {
    // The line comes with its first letter.
    at.SetBeforeParagraphStart();
    const std::optional<Caret> start = CaretAt(screen_->pages(), PlaceOf(at), size);
    if (start) caret->area.left = start->area.left;
    caret->area.top += caret->area.top + caret->area.height - caret->line_top;
  }
  constexpr int kLeastWidth = 2;
  QRect area = screen_->ToPixels(caret->area);
  area.setWidth(std::max(area.width(), kLeastWidth));
  return area;
}

bool CEngView::IsCaretVisible() const {
  const auto caret = const_cast<CEngView*>(this)->GetCaretArea();
  return caret && viewport()->rect().intersects(*caret);
}

/// Shows the caret without blinking while the cursor moves. The blinking starts anew when the
/// cursor rests.
void CEngView::ShowCaret() {
  caret_on_ = true;
  const int flash = QApplication::cursorFlashTime();
  if (hasFocus() && flash > 0) blink_.start(flash / 2, this);
}

void CEngView::focusInEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusInEvent(event);
  // The document keeps the cursor of one window. If that window has closed, this one takes its
  // place.
  if (edit_ && !edit_->document().cursor()) edit_->document().SetCursor(&edit_->cursor);
  ShowCaret();
  viewport()->update(caret_);
  emit GotKeyboard();
}

void CEngView::focusOutEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusOutEvent(event);
  blink_.stop();
  viewport()->update(caret_);
}

// Status bar --------------------------------------------------------------------------------------

QString CEngView::DescribePlace() {
  const CDocHandle& cursor = edit_->cursor;
  const PagePosition position = GetPositionOnPage(cursor);
  CDocHandle end(edit_->document());
  end.MoveToDocumentEnd();
  const auto caret = CaretAt(screen_->pages(), PlaceOf(cursor), {});
  const QString numbers = "%1%2%3%4(%5)%6%7%8%9";
  return numbers.arg(ResourceText(str::kStatusVolume))
             .arg(position.volume)
             .arg(ResourceText(str::kStatusPage))
             .arg(ToQt(CitePage(cursor)))
             .arg(position.abs_page)
             .arg(ResourceText(str::kStatusOf))
             .arg(end.GetAbsPage())
             .arg(ResourceText(str::kStatusLine))
             .arg(GetLineNumber(cursor)) +
         ResourceText(str::kStatusColumn) + QString::number(caret ? caret->column : 0) +
         ResourceText(str::kStatusTimecode) + ToQt(FormatClockTime(cursor.GetTime().time, 4));
}

}  // namespace quorvex
