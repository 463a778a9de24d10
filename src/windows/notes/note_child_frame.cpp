#include "windows/notes/note_child_frame.h"

#include <QMenu>
#include <QTimer>
#include <utility>

#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/frame/window_place.h"

namespace quorvex {
namespace {

constexpr int kNotesMenu = 187;
constexpr std::chrono::milliseconds kLookAtNotesEvery{50};

}  // namespace

CNoteChildFrame::CNoteChildFrame(DocumentLease document)
    : ChildFrame(std::move(document)), views_(new SplitNotes(*notes())) {
  setWidget(views_);
  CMainFrame* const frame = GetMainFrame();
  for (CNoteView* view : views_->views()) {
    connect(view, &CNoteView::PlaceChanged, this, &CNoteChildFrame::ShowPlace);
    connect(view, &CNoteView::CommandWanted, &frame->router(), &CommandRouter::Post);
    connect(view, &CNoteView::MenuWanted, frame, [frame, view](const QPoint& place) {
      frame->router().MakeContextMenu(kNotesMenu, view)->popup(place);
    });
  }
  connect(views_, &SplitNotes::ActiveChanged, this, &CNoteChildFrame::ShowPlace);
  connect(frame, &CMainFrame::SettingsChanged, this, &CNoteChildFrame::Refresh);
  auto* timer = new QTimer(this);
  connect(timer, &QTimer::timeout, this, &CNoteChildFrame::FollowNotes);
  timer->start(kLookAtNotesEvery);
}

DixEntry CNoteChildFrame::BuildMarkedEntry() const {
  const StenoOutline marked = view().tape().GetMarkedOutline();
  DixEntry entry;
  entry.key = marked.keys;
  entry.SetLayout(marked.layout);
  return entry;
}

void CNoteChildFrame::Refresh() {
  for (CNoteView* view : views_->views()) view->Refresh();
}

void CNoteChildFrame::FollowNotes() {
  if (!notes() || std::exchange(shown_revision_, notes()->revision()) == notes()->revision())
    return;
  Refresh();
}

void CNoteChildFrame::ShowPlace() {
  if (!notes()) return;
  const int cursor = view().tape().cursor;
  const int fold = FoldOf(cursor, GetUserSet().settings.display.steno_fold_size);
  SetStatusPane(StatusPane::kPlace, tr("Stroke: %1    Fold: %2").arg(cursor + 1).arg(fold));
  if (std::exchange(stroke_in_dictionaries_, cursor) != cursor) ShowStrokeInDictionaries();
  emit PlaceChanged();
}

void CNoteChildFrame::ShowStrokeInDictionaries() {
  TimedStroke stroke;
  auto* const dictionary = FindService<MainDictionary>();
  if (dictionary == nullptr || !notes()->ReadStroke(view().tape().cursor, stroke)) return;
  DixEntry entry;
  entry.AppendStroke(stroke.stroke);
  dictionary->PropagateDictionaryEntry(entry);
}

void CNoteChildFrame::showEvent(QShowEvent* event) {
  ChildFrame::showEvent(event);
  if (std::exchange(was_shown_, true)) return;
  TakePlace(*this, GetUserSet().settings.display.notes_window);
}

bool CNoteChildFrame::MayClose() {
  KeepPlace(*this, GetUserSet().settings.display.notes_window);
  return true;
}

void CNoteChildFrame::ReleaseDocument() {
  for (CNoteView* view : views_->views()) view->ReleaseDocument();
}

}  // namespace quorvex
