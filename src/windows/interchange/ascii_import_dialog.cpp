#include "windows/interchange/ascii_import_dialog.h"

#include "command_ids.h"
#include "dialog_ids/interchange.h"

namespace quorvex {

using namespace dlg::ascii_import;

CAscInDlg::CAscInDlg(TextImportOptions& options, QWidget* parent)
    : CDialogExt(dlg::kAsciiImport, parent) {
  SetCaptionIcon(cmd::kImportFile);
  Bind(kFixed, options.fixed_paragraphs);
  Bind(kNumberedOnly, options.numbered_only);
  Bind(kStartLine, options.start_line);
  Bind(kTrim, options.trim_count);
}

}  // namespace quorvex
