#pragma once

#include "settings/files/settings_parts.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "User settings transfer": which parts of the settings are exported to a portable file, or
/// imported from one.
class CUsrIODlg : public CDialogExt {
 public:
  enum Mode { kExport, kImport };

  CUsrIODlg(Mode mode, PartSet offered, QWidget* parent = nullptr);

  PartSet parts;  ///< the parts to begin with; after OK the chosen ones
  bool merge = false;

 private:
  void TickAll(bool on);
  PartSet TickedParts() const;

  const PartSet offered_;
};

}  // namespace quorvex
