#include "editor/table_steps.h"

#include <algorithm>
#include <utility>

#include "document/editing/undo_recorder.h"
#include "editor/edit_undo.h"

namespace quorvex {
namespace {

void ShowTables(CEngDoc& document) {
  document.SyncSession();
  document.UpdateAllViews(UpdateHint::kLayout);
}

void SetTable(CEngDoc& document, std::vector<std::u16string> labels) {
  document.SetLabels(std::move(labels));
}
void SetTable(CEngDoc& document, std::vector<PghFormatData> formats) {
  document.EditHeader().formats = std::move(formats);
}

template <typename Entry>
void ChangeTable(CEngDoc& document, std::vector<Entry> TranscriptHeader::*table,
                 std::vector<Entry> after) {
  const std::vector<Entry> before = document.header().*table;
  if (before == after) return;
  AsOneStep(document, [&] {
    SetTable(document, after);
    UndoRecorder::OnUndo(document, [&document, table, before, after] {
      std::vector<Entry> now = document.header().*table;
      for (std::size_t i = 0; i < std::min({now.size(), before.size(), after.size()}); ++i) {
        if (now[i] == after[i]) now[i] = before[i];
      }
      SetTable(document, std::move(now));
      ShowTables(document);
    });
  });
  ShowTables(document);
}

}  // namespace

void AsOneStep(CEngDoc& document, const std::function<void()>& work) {
  const CDocHandle& at = document.cursor() ? *document.cursor() : document.edit_position();
  const auto recording = document.Get<UndoHistory>().Record(at, UndoHistory::Step::kNew);
  work();
}

void ChangeLabels(CEngDoc& document, std::vector<std::u16string> labels) {
  ChangeTable(document, &TranscriptHeader::labels, std::move(labels));
}

void ChangeFormat(CEngDoc& document, int number, const PghFormatData& format) {
  std::vector<PghFormatData> formats = document.header().formats;
  if (number < 0 || number >= std::ssize(formats)) return;
  formats[number] = format;
  ChangeTable(document, &TranscriptHeader::formats, std::move(formats));
}

void ChangeBoxLines(CEngDoc& document, const PageLayout& layout) {
  const auto before = document.header().layout.box_lines;
  const auto after = layout.box_lines;
  if (before == after) return;
  AsOneStep(document, [&] {
    document.EditHeaderKeepingLayout().layout.box_lines = after;
    UndoRecorder::OnUndo(document, [&document, before, after] {
      if (document.header().layout.box_lines != after) return;
      document.EditHeaderKeepingLayout().layout.box_lines = before;
      ShowTables(document);
    });
  });
  ShowTables(document);
}

}  // namespace quorvex
