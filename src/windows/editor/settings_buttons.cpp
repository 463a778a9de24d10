#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "windows/editor/bars/view_toggles_dialog.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/page_box/text_box_dialog.h"
#include "windows/editor/paragraphs/by_line_dialog.h"
#include "windows/editor/paragraphs/labels_dialog.h"
#include "windows/editor/paragraphs/tabs_dialog.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/settings_dialogs.h"

namespace quorvex {
namespace {

std::optional<int> ChooseLabel(QWidget* parent, CEngDoc* document, const std::string& format_name,
                               int label) {
  if (document) return ChooseDocumentLabel(parent, *document, format_name, label);
  DocumentSettings& master = GetUserSet().settings.document;
  CLabelsDlg dialog(master.pgh_labels, format_name, label, parent);
  dialog.AllowDeleting(master.pgh_formats);
  if (!RunDialog(dialog)) return std::nullopt;
  return dialog.Apply(master.pgh_labels, &master.pgh_formats);
}

std::optional<TextBoxLines> ChooseTextBox(QWidget* parent) {
  CTextBoxDlg dialog(parent);
  if (!RunDialog(dialog)) return std::nullopt;
  return dialog.lines();
}

}  // namespace

void AddSettingsButtons(CMainFrame& frame) {
  SettingsDialogs& dialogs = GetSettingsDialogs(frame.services());
  dialogs.labels = ChooseLabel;
  dialogs.text_box = ChooseTextBox;
  dialogs.by_lines = [](QWidget* parent) { RunDialog(CByDlg(parent)); };
  dialogs.tab_stops = [](QWidget* parent, PghFormatData& format) {
    RunDialog(CTabsDlg(format, parent));
  };
  dialogs.view_toggles = [&frame](QWidget* parent) { RunDialog(CToggleViewDlg(frame, parent)); };
}

}  // namespace quorvex
