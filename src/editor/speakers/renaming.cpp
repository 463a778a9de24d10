#include "editor/speakers/renaming.h"

#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/undo_recorder.h"
#include "document/model/name_places.h"
#include "document/model/speakers.h"
#include "editor/table_steps.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

/// A crash must not undo what the user has just changed.
void SaveNow(const CEngDoc& document) {
  if (CTranThread* const session = GetTranslationSession(document)) session->KeepStateNow();
}

}  // namespace

SpeakerRenaming::SpeakerRenaming(std::string_view old_name, std::string_view new_name)
    : SpeakerRenaming(StdStringToWString(old_name), StdStringToWString(new_name)) {}

SpeakerRenaming::SpeakerRenaming(std::u16string_view old_name, std::u16string_view new_name)
    : old_name_(old_name), new_name_(new_name) {}

void SpeakerRenaming::RenameAll(CEngDoc& document) const {
  std::vector<std::u16string> labels = document.header().labels;
  for (std::u16string& label : labels) label = RenameInLabel(label, old_name_, new_name_);
  AsOneStep(document, [&] {
    RenameInList(document, 0);
    ChangeLabels(document, std::move(labels));
  });
  SaveNow(document);
}

void SpeakerRenaming::RenameFrom(CDocHandle at) const {
  RenameInList(at.GetDocument(), CountStrokesBefore(at.GetParagraph()));
  CorrectLabels(at, nullptr);
}

void SpeakerRenaming::RenameWhatFollows(CEngDoc& document) const {
  RenameInList(document, CountWrittenStrokes(document));
  SaveNow(document);
}

/// Makes Undo restore the name in the speaker list, too. Otherwise the speaker's next stroke would
/// bring the new name back.
void SpeakerRenaming::RenameInList(CEngDoc& document, int strokes) const {
  const std::string old_name = WStringToStdString(old_name_);
  const std::string new_name = WStringToStdString(new_name_);
  UndoRecorder::OnUndo(document, [&document, new_name, was = document.header().speakers] {
    TakeBackRenaming(document, was, new_name);
    SaveNow(document);
  });
  RenameSpeaker(document, old_name, new_name, strokes);
}

void SpeakerRenaming::CorrectLabels(CDocHandle at, const CDocHandle* end) const {
  do {
    at.SetBeforeParagraphStart();
    if (end && !at.IsBefore(*end)) break;
    if (at.IsPrintCommand()) continue;
    const std::u16string label = at.GetDocument().GetPghLabel(at.GetParagraphLabel());
    const std::u16string renamed = RenameInLabel(label, old_name_, new_name_);
    if (renamed == label) continue;
    SetSpeakerLabel(at, renamed);
    LeaveParagraph(at);
  } while (at.StepParagraph(true));
  at.GetDocument().UpdateAllViews(UpdateHint::kLayout);
  SaveNow(at.GetDocument());
}

}  // namespace quorvex
