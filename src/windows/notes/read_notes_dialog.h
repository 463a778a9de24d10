#pragma once

#include <QTimer>
#include <memory>
#include <optional>

#include "windows/frame/child_frame.h"
#include "windows/kit/dialog_ext.h"
#include "writers/notes/stored_notes_preview.h"
#include "writers/notes/stored_notes_reader.h"

namespace quorvex {

/// Lists the notes that are stored in a writer, shows how they begin, and copies them into a notes
/// file. The writer is slow, so a timer runs the work in small steps.
class CReadNotesDlg : public CDialogExt {
 public:
  explicit CReadNotesDlg(std::unique_ptr<CWriter> writer, QWidget* parent = nullptr);
  ~CReadNotesDlg() override;

  /// While notes are being read, this stops the reading and doesn't close the dialog.
  void reject() override;

 private:
  void Step();
  void FollowWriter();
  void ListFiles();
  void OnFileChosen();
  void Browse();
  void ChooseSource();
  bool CanRead() const;
  std::optional<std::filesystem::path> AskForTarget();
  void BeginReading();
  void ReadOn();
  void EndReading(bool is_whole);
  void SetDefaultButton(int id);
  void EnableControls();

  std::unique_ptr<CWriter> writer_;
  CWriter::State writer_state_ = CWriter::State::kClosed;  ///< the state that the dialog shows
  std::optional<StoredNotesPreview> preview_;
  NotesLease notes_;  ///< open from "Read" until the reading ends
  std::optional<StoredNotesReader> reader_;
  QTimer timer_;
};

/// The command: runs the dialog with the user's writer.
void ReadNotesFromWriter(QWidget* parent);

}  // namespace quorvex
