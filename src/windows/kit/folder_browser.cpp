#include "windows/kit/folder_browser.h"

#include <QFileDialog>

#include "core/files/paths.h"
#include "string_ids/pickers.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {

bool BrowseForFolder(QWidget* parent, std::filesystem::path& folder) {
  // The name of one that is missing would stay typed in the dialog, which then takes no other.
  std::filesystem::path start = folder;
  while (start.has_relative_path() && !IsFolder(start)) start = start.parent_path();
  QFileDialog dialog(parent, ResourceText(str::kChooseFolderTitle), PathToQt(start));
  dialog.setFileMode(QFileDialog::Directory);
  dialog.setOption(QFileDialog::ShowDirsOnly);
  if (!RunDialog(dialog) || dialog.selectedFiles().isEmpty()) return false;
  folder = PathFromQt(dialog.selectedFiles().front());
  return true;
}

}  // namespace quorvex
