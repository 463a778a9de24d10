#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "document/job/list_file.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The path of the list file with this name, whether it exists or not. Folders and extensions in
/// the name are ignored.
std::filesystem::path ListFilePath(std::string_view name);

/// Lets the user pick an entry of a list file for a blank, or type one and add it to the file. The
/// file is open without a window as long as this object lives, and is made with its first entry.
class CListDlg : public CDialogExt {
 public:
  /// Values of `result()` besides Accepted and Rejected.
  enum Ending { kBack = 1064, kNext = 1181, kEditList = 1233 };

  explicit CListDlg(std::string_view list_name, const AnyText& description = {},
                    QWidget* parent = nullptr);
  ~CListDlg() override;

  /// After OK: the whole of the chosen entry, or what was typed.
  std::u16string Text;

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool OpenFile();
  void FillList();
  /// Selects the first entry that begins with the typed text. False when there is none.
  bool SelectTyped();
  const std::u16string* selected() const;
  void Add();

  const std::filesystem::path path_;
  std::shared_ptr<CEngDoc> file_;
  ListEntries entries_;
};

}  // namespace quorvex
