#include "windows/layout/print/print_dialog.h"

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/print.h"
#include "string_ids/jobs.h"
#include "windows/frame/services/settings_editor.h"
#include "windows/layout/print/multi_page_dialog.h"
#include "windows/layout/print/print_setup_dialog.h"
#include "windows/layout/print/watermark_dialog.h"

namespace quorvex {

using namespace dlg::print;

CPrintDlg::CPrintDlg(PrintSettings& settings, Use use, const std::string& current_page,
                     QWidget* parent)
    : CDialogExt(dlg::kPrint, parent),
      settings_(settings),
      use_(use),
      setup_(GetDefaultPrinterInfo(use == Use::kTask ? ToQt(settings.print_device) : QString())),
      first_printer_(setup_.printer) {
  SetCaptionIcon(cmd::kPrint);
  PrinterControls{kPrinter, kPaperSize, kTwoSided}.Bind(*this, setup_);
  std::vector<QString> kinds;
  for (int id = str::kPrintFullSized; id <= str::kPrintIndexOnly; ++id) {
    kinds.push_back(ResourceText(id));
  }
  SetItems(kKind, kinds);
  BindChoice(kKind, settings.multi_print,
             {kPrintFullSized, kPrintFullSizedWithIndex, kPrintMultiPage, kPrintMultiPageWithIndex,
              kPrintIndexOnly});
  Bind(kPages, pages);
  Bind(kVolumes, volumes);
  Bind(kExcerpt, settings.excerpt);
  Bind(kCopies, settings.copies);
  Bind(kTimecodes, settings.print_timecodes);
  Bind(kDraft, settings.draft_mode);

  OnClick(kCurrent, [this, current_page] { SetText(kPages, current_page); });
  OnClick(kOptions, [this] { EditMultiPageOptions(); });
  OnClick(kWatermark, [this] { RunDialog(CWMarkDlg(settings_, this)); });
  OnClick(kUser, [this] {
    if (auto* editor = FindService<SettingsEditor>()) {
      editor->EditUserSettings(SettingsPage::kDocument, this);
    }
  });

  if (use == Use::kPdf) {
    for (const int id : {kCopies, kPrinter, kPaperSize, kTwoSided}) EnableControl(id, false);
  } else if (use == Use::kTask) {
    for (const int id : {kPages, kVolumes, kExcerpt, kCurrent, kUser, kPaperSize, kTwoSided}) {
      EnableControl(id, false);
    }
  }
  FocusControl(use == Use::kTask ? kKind : kPages);
}

/// A preset in the other dialog may switch drafts and timecodes off, so the check boxes are
/// updated.
void CPrintDlg::EditMultiPageOptions() {
  PrintSettings edited = settings_;
  edited.print_timecodes = IsChecked(kTimecodes);
  edited.draft_mode = IsChecked(kDraft);
  if (!RunDialog(CMultiOptDlg(edited, this))) return;
  SetChecked(kTimecodes, edited.print_timecodes != 0);
  SetChecked(kDraft, edited.draft_mode != 0);
  settings_ = std::move(edited);
}

void CPrintDlg::accept() {
  CDialogExt::accept();
  if (use_ == Use::kPrinter) GetPrinterSetup() = setup_;
  if (use_ == Use::kTask && setup_.printer != first_printer_) {
    settings_.print_device = FromQtWide(setup_.printer);
  }
}

}  // namespace quorvex
