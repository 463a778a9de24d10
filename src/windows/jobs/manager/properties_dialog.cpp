#include "windows/jobs/manager/properties_dialog.h"

#include <QLocale>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/file_version.h"
#include "core/files/files.h"
#include "dialog_ids/jobs.h"
#include "jobs/manager/job_texts.h"

namespace quorvex {

namespace fs = std::filesystem;
using namespace dlg::file_properties;

FilePropertiesDialog::FilePropertiesDialog(const JobFolder& folder, const CJobFileInfo& file,
                                           QWidget* parent)
    : CDialogExt(dlg::kFileProperties, parent), path_(folder.GetJobFilePath(file)) {
  SetCaptionIcon(cmd::kFileManagement);
  SetText(kName, path_.filename());
  SetText(kType, folder.types.entries()[file.type].description);
  SetText(kFolder, folder.path());
  SetText(kSize, tr("%1 bytes").arg(QLocale().toString(static_cast<qulonglong>(file.size))));
  SetText(kCreated, FormatFileTime(file.created));
  SetText(kEdited, FormatFileTime(file.written));
  SetText(kRead, FormatFileTime(file.accessed));
  SetChecked(kReadOnly, IsReadOnly(path_));
  FocusControl(kReadOnly);
}

void FilePropertiesDialog::accept() {
  using enum fs::perms;
  const bool protects = IsChecked(kReadOnly);
  std::error_code error;
  if (protects != IsReadOnly(path_)) {
    fs::permissions(path_, protects ? owner_write | group_write | others_write : owner_write,
                    protects ? fs::perm_options::remove : fs::perm_options::add, error);
  }
  if (error) return ShowExceptionMessage("", FailureAt(path_, "changed", error.value()));
  CDialogExt::accept();
}

}  // namespace quorvex
