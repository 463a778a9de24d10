#include "editor/edit_session.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/frame/document_windows.h"
#include "windows/notes/note_child_frame.h"

namespace quorvex {
namespace {

std::vector<TimedStroke> StrokesAtCursor(const DocumentWindows& windows) {
  std::vector<TimedStroke> strokes;
  for (ChildFrame* window : windows.all()) {
    const auto* text = qobject_cast<CEngChildFrame*>(window);
    if (text == nullptr || !text->HasDocument()) continue;
    const CDocHandle& cursor = text->edit().cursor;
    for (int i = 0; i < cursor.GetStrokeCount(); ++i) {
      strokes.push_back(cursor.GetStrokeUnit(i).ToStroke());
    }
    break;
  }
  return strokes;
}

}  // namespace

void OpenNotesAtEditedParagraph(DocumentWindows& windows) {
  QObject::connect(&windows, &DocumentWindows::Opened, [&windows](ChildFrame& window) {
    if (auto* notes = qobject_cast<CNoteChildFrame*>(&window)) {
      notes->view().tape().FindParagraph(StrokesAtCursor(windows));
    }
  });
}

}  // namespace quorvex
