#pragma once

#include "windows/kit/dialog_ext.h"
#include "writers/notes/notes_export.h"

namespace quorvex {

class CNoteChildFrame;
class Paper;

/// Asks what the lines of exported or printed notes are to hold.
class CNotExp : public CDialogExt {
 public:
  explicit CNotExp(QWidget* parent = nullptr);

  NotesColumns columns;
};

// The commands, with their questions.

void ExportNotes(CNoteChildFrame& window);
void PrintNotes(CNoteChildFrame& window);
void CreateNotesPdf(CNoteChildFrame& window);

/// Fills pages with the lines, under the name of the notes. False when the user has cancelled or
/// has been told why not.
bool DrawNotesPages(Paper& paper, NoteLines lines, const QString& name);

}  // namespace quorvex
