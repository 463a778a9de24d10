#include "windows/jobs/job_options_dialog.h"

#include "command_ids.h"
#include "core/text/chars.h"
#include "dialog_ids/job_options.h"
#include "settings/user_set.h"

namespace quorvex {

using namespace dlg::job_options;

CJobOpDlg::CJobOpDlg(QWidget* parent) : CDialogExt(dlg::kJobOptions, parent) {
  SetCaptionIcon(cmd::kFileManagement);
  EditSettings& settings = GetUserSet().settings.edit;
  Bind([this, &settings] { SetText(kZipExcluded, settings.zip_ext); },
       [this, &settings] { settings.zip_ext = ToUpperCase(GetText(kZipExcluded)); });
  Bind(kSubject, settings.mail_subject);
  Bind(kBody, settings.mail_body);
  Bind(kNeverWarn, settings.delete_warnings);
}

}  // namespace quorvex
