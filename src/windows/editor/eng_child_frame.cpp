#include "windows/editor/eng_child_frame.h"

#include <QApplication>
#include <QClipboard>
#include <QMenu>
#include <QShowEvent>

#include "core/resources.h"
#include "realtime/links/modem_link.h"
#include "settings/user_set.h"
#include "translation/tran_thread.h"
#include "windows/editor/context_menu.h"
#include "windows/editor/split_text.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/window_place.h"

namespace quorvex {
namespace {

/// The letters that the status bar shows for what the program is doing: I realtime, T translating,
/// O with outputs, M over a modem, E editing.
QString DescribeWork(const CMainFrame& frame) {
  QString letters;
  if (const CEngDoc* document = frame.FindTranslatingDocument()) {
    const CTranThread* session = GetTranslationSession(*document);
    if (session && session->mode() == TranslationMode::kRealtime) letters += 'I';
    letters += 'T';
    if (document->translation()->IsSendingOutput()) letters += 'O';
    if (ModemLink::HasCarrier()) letters += 'M';
  }
  return letters + 'E';
}

/// The name of a character at the cursor that can't be told from its look, such as a lockspace, a
/// tab or literal text; otherwise empty.
std::string DescribeCharacter(const CDocHandle& at) {
  constexpr char16_t kFirst = 16;
  constexpr char16_t kLast = 22;
  const char16_t character = at.GetChar();
  return character >= kFirst && character <= kLast ? LoadResString(character) : std::string();
}

}  // namespace

CEngChildFrame::CEngChildFrame(DocumentLease document)
    : ChildFrame(std::move(document)), text_(new SplitText(*transcript())) {
  setWidget(text_);
  connect(text_, &SplitText::PlaceChanged, this, &CEngChildFrame::ShowPlace);
  // The command Paste is grey while there is nothing to paste.
  connect(QApplication::clipboard(), &QClipboard::dataChanged, this, &ChildFrame::StatusChanged);
  connect(text_, &SplitText::MenuWanted, this,
          [this](CEngView* view, const QPoint& place, int box_line) {
            ShowMenu(*view, place, box_line);
          });
}

CEngChildFrame::~CEngChildFrame() = default;

CEngView& CEngChildFrame::active_view() const { return text_->active(); }

EditSession& CEngChildFrame::edit() const { return active_view().edit(); }

QRect CEngChildFrame::GetFreeArea() const { return active_view().GetFreeArea(); }

bool CEngChildFrame::IsTypingText() const { return transcript() && edit().typing.plain; }

// Translation -------------------------------------------------------------------------------------

void CEngChildFrame::FollowTranslation() { text_->views().back()->FollowEnd(); }

void CEngChildFrame::SplitForRealtime(int percent) {
  text_->Split(percent);
  FollowTranslation();
}

// Window ------------------------------------------------------------------------------------------

void CEngChildFrame::ShowMenu(CEngView& view, const QPoint& screen_place, int box_line) {
  constexpr int kBoxMenu = 158;
  CMainFrame* frame = GetMainFrame();
  if (!frame) return;
  box_line_ = box_line;
  if (box_line < 0) {
    ShowContextMenu(view, frame->router(), screen_place);
  } else {
    frame->router().MakeContextMenu(kBoxMenu, &view)->popup(screen_place);
  }
}

void CEngChildFrame::ShowPlace() {
  if (!transcript()) return;
  SetStatusPane(StatusPane::kPlace, active_view().DescribePlace());
  SetStatusPane(StatusPane::kKeys, IsTypingText() ? "TYP" : "");
  if (const CMainFrame* frame = GetMainFrame()) {
    SetStatusPane(StatusPane::kScan, DescribeWork(*frame));
    const std::string& message = active_view().message();
    if (active_view().hasFocus()) {
      SendTextToMainFrame(message.empty() ? DescribeCharacter(edit().cursor) : message);
    }
  }
  emit PlaceChanged();
}

WindowPlacement& CEngChildFrame::saved_place() const {
  DisplaySettings& display = GetUserSet().settings.display;
  return is_translation_ ? display.realtime_window : display.transcript_window;
}

void CEngChildFrame::showEvent(QShowEvent* event) {
  ChildFrame::showEvent(event);
  if (!std::exchange(was_shown_, true)) TakePlace(*this, saved_place());
}

bool CEngChildFrame::MayClose() {
  KeepPlace(*this, saved_place());
  return true;
}

void CEngChildFrame::ShowScrollBars(bool shown) {
  for (CEngView* view : text_->views()) {
    view->setVerticalScrollBarPolicy(shown ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
    view->setHorizontalScrollBarPolicy(shown ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
  }
}

void CEngChildFrame::ReleaseDocument() { text_->ReleaseDocument(); }

}  // namespace quorvex
