#pragma once

#include "editor/job/dictionary_list.h"
#include "windows/kit/dialog_ext.h"

class QKeyEvent;

namespace quorvex {

/// The dictionaries that translate a job. The dialog edits its own copy of the list, which is valid
/// even after Cancel. A different main dictionary takes effect at once.
class CJobDixDlg : public CDialogExt {
 public:
  enum Mode { kChoose = 0, kChooseAndOpen = 1 };
  /// Values of `result()` besides Accepted and Rejected.
  enum Ending { kBrowseWanted = 20, kOpenAllWanted = 1447 };

  /// The list can also be filled after the constructor, until the dialog is shown.
  CJobDixDlg(Mode mode, QWidget* parent, DictionaryList entries = {});

  DictionaryList entries;
  bool changed = false;

  /// The row that is selected: 0 is the main dictionary, 1 the first entry of the list.
  int selected_row() const;

  void setVisible(bool visible) override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void Fill(int selected);
  void ShowChange(int selected);
  void ShowSelected();
  void AddRowKeys();
  std::vector<std::filesystem::path> PickFiles(const std::filesystem::path& folder, bool several);
  void Add();
  void Change();
  void MoveTo(int row);
  bool MoveByKey(const QKeyEvent& key);
};

}  // namespace quorvex
