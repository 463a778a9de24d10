#pragma once

#include "windows/kit/dialog_ext.h"
#include "writers/notes/notes_export.h"

namespace quorvex {

class CNoteChildFrame;
class Paper;

/// Asks what the lines of exported or printed notes should contain.
class CNotExp : public CDialogExt {
 public:
  explicit CNotExp(QWidget* parent = nullptr);

  NotesColumns columns;
};

// The commands that export and print notes. They ask the user what they need to know.

void ExportNotes(CNoteChildFrame& window);
void PrintNotes(CNoteChildFrame& window);
void CreateNotesPdf(CNoteChildFrame& window);

/// Draws the lines on as many pages as needed, each headed by the name of the notes. False when the
/// user has cancelled, or has been told what went wrong.
bool DrawNotesPages(Paper& paper, NoteLines lines, const QString& name);

}  // namespace quorvex
