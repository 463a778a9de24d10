#include "windows/kit/folder_browser.h"

#include <QFileDialog>

#include "string_ids/pickers.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {

bool BrowseForFolder(QWidget* parent, std::filesystem::path& folder) {
  QFileDialog dialog(parent, ResourceText(str::kChooseFolderTitle), PathToQt(folder));
  dialog.setFileMode(QFileDialog::Directory);
  dialog.setOption(QFileDialog::ShowDirsOnly);
  if (!RunDialog(dialog) || dialog.selectedFiles().isEmpty()) return false;
  folder = PathFromQt(dialog.selectedFiles().front());
  return true;
}

}  // namespace quorvex
