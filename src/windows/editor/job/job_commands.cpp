#include <QApplication>

#include "command_ids.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/job/job_dictionaries_dialog.h"
#include "windows/editor/job/job_variables_dialog.h"
#include "windows/frame/services/job_dictionary_editor.h"

namespace quorvex {
namespace {

class DictionaryListEditor final : public JobDictionaryEditor {
 public:
  bool EditJobDictionaries(DictionaryList& dictionaries) override {
    CJobDixDlg dialog(CJobDixDlg::kChoose, QApplication::activeWindow(), dictionaries);
    if (!RunDialog(dialog)) return false;
    dictionaries = dialog.entries;
    return true;
  }

  Wish ChooseDictionaryToOpen(DictionaryList& dictionaries) override {
    CJobDixDlg dialog(CJobDixDlg::kChooseAndOpen, QApplication::activeWindow(), dictionaries);
    RunDialog(dialog);
    if (dialog.result() == QDialog::Rejected) return {};
    dictionaries = dialog.entries;
    if (dialog.result() == CJobDixDlg::kBrowseWanted) return {Wish::kBrowse};
    if (dialog.result() == CJobDixDlg::kOpenAllWanted) return {Wish::kOpenAll};
    return {Wish::kOpenOne, dialog.selected_row() - 1};
  }
};

}  // namespace

void AddJobCommands(CMainFrame& frame) {
  frame.services().Offer<JobDictionaryEditor>(frame.services().Keep<DictionaryListEditor>());
  EditorCommands(frame).OnView(cmd::kJobVariables, [](CEngView& view) {
    RunDialog(CJobInfoDlg(view.edit().document(), &view));
  });
}

}  // namespace quorvex
