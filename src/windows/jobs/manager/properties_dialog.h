#pragma once

#include <filesystem>

#include "jobs/manager/job_folder.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// What the disk knows about a file. OK sets or removes its write protection.
class FilePropertiesDialog : public CDialogExt {
 public:
  FilePropertiesDialog(const JobFolder& folder, const CJobFileInfo& file, QWidget* parent);

  void accept() override;

 private:
  std::filesystem::path path_;
};

}  // namespace quorvex
