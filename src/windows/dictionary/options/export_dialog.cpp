#include "windows/dictionary/options/export_dialog.h"

#include "command_ids.h"
#include "dialog_ids/dictionary.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

using namespace dlg::dictionary_export;

CDixExportDlg::CDixExportDlg(QWidget* parent) : CDialogExt(dlg::kDictionaryExport, parent) {
  SetCaptionIcon(cmd::kExportFile);
  Bind(kFormats, format);
  OnDoubleClick(kFormats, [this] { accept(); });
  OnClick(kStartAt, [this] {
    const StenoOutline strokes = AskForStrokes(this).value_or(StenoOutline());
    start_key = strokes.keys;
    SetText(kStart, KeysToStenoText(strokes.layout, strokes.keys, ' '));
  });
}

}  // namespace quorvex
