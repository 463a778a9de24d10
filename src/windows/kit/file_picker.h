#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "windows/kit/dialog_ext.h"
#include "windows/kit/file_icons.h"
#include "windows/kit/folder_listing.h"

class QTreeWidgetItem;

namespace quorvex {

/// The program's dialog to open and save files: the user's named folders on the left, the files of
/// one of them on the right.
///
///   CFilePicker picker(CFilePicker::kOpen, "dix", {}, CFilePicker::kFileMustExist,
///                      FindString(str::kDictionaryFilter), this);
///   picker.SetFolder("DIX");
///   if (RunDialog(picker)) OpenDictionary(picker.GetFilePath());
class CFilePicker : public CDialogExt {
 public:
  enum Mode { kSave = 0, kOpen = 1 };
  enum Flag : unsigned {
    kAllowMultiSelect = 0x200,  ///< open: several files
    kFileMustExist = 0x1000,    ///< open: no other names than those of files
    kCreatePrompt = 0x2000,     ///< open: ask before a new name is taken
    /// Open: Enter alone takes no file, for a choice that has lasting effects.
    kNothingSelected = 0x20000000,
    /// Save: the caller asks itself what to do with an existing file, such as to append to it.
    kCallerAsksAboutExisting = 0x10000000,
  };

  /// The filter is made of pairs "description|pattern|" with a "|" behind the last:
  /// "Dictionary (*.dix)|*.dix||"; a pattern may be several: "*.qvx;*.txt".
  CFilePicker(Mode mode, std::string_view default_extension, std::string_view initial_name = {},
              unsigned flags = 0, std::string_view filter = {}, QWidget* parent = nullptr);

  /// Where to start: the name of a folder, such as "JOB", or a path.
  void SetFolder(std::string_view folder);
  void SetTitle(std::string_view title);
  /// The guide's page is that of this string, such as the filter; unless set, that of the dialog
  /// which has opened the picker.
  void SetHelpTopic(int string_id) { help_topic_ = string_id; }
  int help_topic() const { return help_topic_; }

  // Once the dialog was accepted there is at least one path.
  const std::vector<std::filesystem::path>& GetFilePaths() const { return chosen_; }
  std::filesystem::path GetFilePath() const;  ///< the first
  std::string GetFileName() const;
  std::string GetFileExtension() const;
  std::string GetBaseName() const;

  void accept() override;
  void setVisible(bool visible) override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  enum class Choice { kFile, kFolder, kNothing };

  void FillLocations();
  void EditLocations();
  void GoToLocation();
  void EnterFolder(const std::filesystem::path& folder);
  void LoadFolder();
  void FillFileList();
  void SortBy(int column);
  void ShowWhatEnterTakes();
  void SelectFirstFile();
  void CopyNameFromList();
  void PlaceBorder();
  void KeepBorder();
  void Browse();

  const std::string& Pattern() const;
  QString TypedName() const;
  const FileEntry& EntryOf(const QTreeWidgetItem& row) const;
  Choice Choose(const FileEntry& entry);
  std::optional<QString> FollowTypedPath(QString typed);
  Choice TakeTypedName();
  Choice TakeSelection();
  bool MayTake(const std::filesystem::path& path) const;

  int help_topic_ = 0;
  Mode mode_;
  unsigned flags_;
  std::string default_extension_;
  std::vector<FileType> types_;
  std::string start_folder_;
  std::filesystem::path folder_;
  std::vector<FileEntry> entries_;
  FileIcons icons_;
  QString filter_;              ///< what the list is held against
  bool name_is_typed_ = false;  ///< or copied from the list
  std::vector<std::filesystem::path> chosen_;
};

}  // namespace quorvex
