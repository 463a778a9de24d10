#pragma once

#include <QTimer>
#include <memory>
#include <optional>

#include "windows/frame/child_frame.h"
#include "windows/kit/dialog_ext.h"
#include "writers/notes/stored_notes_preview.h"
#include "writers/notes/stored_notes_reader.h"

namespace quorvex {

/// Lists the notes that a writer has stored, shows how they begin, and copies them into a notes
/// file. The writer takes its time, so a timer moves everything on.
class CReadNotesDlg : public CDialogExt {
 public:
  explicit CReadNotesDlg(std::unique_ptr<CWriter> writer, QWidget* parent = nullptr);
  ~CReadNotesDlg() override;

  /// While notes are being read, this only stops that.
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
  CWriter::State writer_state_ = CWriter::State::kClosed;  ///< as it is shown
  std::optional<StoredNotesPreview> preview_;
  NotesLease notes_;  ///< from "Read" until the reading ends
  std::optional<StoredNotesReader> reader_;
  QTimer timer_;
};

/// The command, with the user's writer.
void ReadNotesFromWriter(QWidget* parent);

}  // namespace quorvex
