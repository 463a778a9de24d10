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
    kAllowMultiSelect = 0x200,  ///< for kOpen: several files can be chosen
    kFileMustExist = 0x1000,    ///< for kOpen: only names of existing files are accepted
    kCreatePrompt = 0x2000,     ///< for kOpen: asks before a new name is accepted
    /// For kOpen: no file is selected at first, so that Enter alone does nothing. For choices that
    /// have lasting effects.
    kNothingSelected = 0x20000000,
    /// For kSave: existing files are accepted without a question, since the caller asks itself, for
    /// example whether to append.
    kCallerAsksAboutExisting = 0x10000000,
  };

  /// `filter` consists of pairs "description|pattern|" with another "|" at the end: "Dictionary
  /// (*.dix)|*.dix||". A pattern can have several parts: "*.qvx;*.txt".
  CFilePicker(Mode mode, std::string_view default_extension, std::string_view initial_name = {},
              unsigned flags = 0, std::string_view filter = {}, QWidget* parent = nullptr);

  /// Sets the folder to start in: a named folder such as "JOB", or a path.
  void SetFolder(std::string_view folder);
  void SetTitle(std::string_view title);
  /// Sets the string id, such as that of the filter, whose help page F1 opens. By default it is the
  /// page of the dialog that has opened the picker.
  void SetHelpTopic(int string_id) { help_topic_ = string_id; }
  int help_topic() const { return help_topic_; }

  // The chosen files. After OK there is at least one.
  const std::vector<std::filesystem::path>& GetFilePaths() const { return chosen_; }
  std::filesystem::path GetFilePath() const;  ///< the first of them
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
  QString filter_;              ///< the typed text that limits the list
  bool name_is_typed_ = false;  ///< false if the name was copied from the list
  std::vector<std::filesystem::path> chosen_;
};

}  // namespace quorvex
