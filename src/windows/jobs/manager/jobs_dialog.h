#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "jobs/manager/destinations.h"
#include "jobs/manager/job_folder.h"
#include "windows/kit/dialog_ext.h"

class QShortcut;
class QTabBar;

namespace quorvex {

class CJobList;
class CMainFrame;

/// The file manager: the jobs of one folder, with a tab for each of the user's folders. Closing the
/// window only hides it.
class CJobsDlg : public CDialogExt {
  Q_OBJECT

 public:
  explicit CJobsDlg(CMainFrame& frame);

  /// Opens the file manager on the folder JOB. The job of `file` becomes the current one.
  void ShowFileManager(const std::filesystem::path& file = {});
  void SelectFolderTab(int index);

  /// An action of the file manager, and the ways in which the user can start it.
  struct Action {
    void (CJobsDlg::*run)();
    int button;
    int command;       ///< its command in the list's menu; 0 for none
    const char* keys;  ///< letters that start it together with Ctrl or Shift
    bool needs_jobs = true;
  };
  static std::span<const Action> Actions();
  void Run(const Action& action);

  JobFolder& folder() { return folder_; }
  CJobList& list() { return *list_; }

  void done(int result) override;

 private:
  void AddList();
  void FillTabs();
  void ScanJobs() { ListFolder(folder_.path()); }
  void ListFolder(const std::filesystem::path& folder);
  void ShowInformation();
  void RestoreRectangle();
  void KeepRectangle();
  bool OnKeyCommand(const QKeyEvent& event);
  std::optional<int> FindTabOfKey(int key) const;
  int browse_tab() const { return static_cast<int>(tab_folders_.size()); }

  // These are in jobs_dialog_files.cpp.
  std::optional<Destination> ChooseDestination();
  void CopyMoveFiles(bool move);
  void OnCopyTo() { CopyMoveFiles(false); }
  void OnMoveTo() { CopyMoveFiles(true); }
  void OnRename();
  void OnDelete();
  void OnZip();
  void OnUnzip();
  void OnBackup();
  void OnRestore();
  void OnRevert();

  // These are in jobs_dialog_opening.cpp.
  std::vector<std::filesystem::path> ChooseFilesToOpen();
  void OnOpen();
  void OnPrint();
  void OnTranslate();
  void OnAscii();
  void OnProperties();
  void OnSearch();
  void OnSummary();
  void OnExplore();
  void OnUser();
  void OnSettings();

  CMainFrame& frame_;
  JobFolder folder_;
  std::vector<std::string> tab_folders_;  ///< one for each tab except the last
  int tab_index_ = 0;
  std::string search_text_;
  bool is_busy_ = false;  ///< strokes and macros can give commands even while a question is open
  /// Whether the running command was started by a key that the user may have typed to find a job:
  /// Shift+D may begin "Depo A". Its question then has No as the default, since the blank that
  /// follows would press Yes.
  bool may_be_typed_ = false;
  QTabBar* tabs_;
  QShortcut* browse_key_;
  CJobList* list_;
};

}  // namespace quorvex
