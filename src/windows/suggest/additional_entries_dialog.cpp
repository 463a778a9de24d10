#include "windows/suggest/additional_entries_dialog.h"

#include "command_ids.h"
#include "dialog_ids/suggest.h"
#include "settings/user_set.h"
#include "suggest/more_entries.h"

namespace quorvex {

using namespace dlg::additional_entries;

COthEntDlg::COthEntDlg(const DixEntry& entry, CDixDoc& dictionary, QWidget* parent)
    : CDialogExt(dlg::kAdditionalEntries, parent), entry_(entry), dictionary_(dictionary) {
  SetCaptionIcon(cmd::kOpenDictionary);
  EditSettings& settings = GetUserSet().settings.edit;
  Bind(kMisstrokes, settings.suggest_misstrokes);
  Bind(kNormalize, settings.normalize);
  Bind(kIntegral, settings.tag_endings);
  for (const int box : {kMisstrokes, kNormalize, kIntegral}) {
    OnUserChange(box, [this] { ShowSuggestions(); });
  }
  OnClick(kAcceptAll, [this] { AddAndClose(suggestions_); });
  ShowSuggestions();
}

void COthEntDlg::ShowSuggestions() {
  const MoreEntries wanted{.misstrokes = IsChecked(kMisstrokes),
                           .normalize = IsChecked(kNormalize),
                           .integral = IsChecked(kIntegral)};
  suggestions_ = BuildSuggestions(entry_, wanted, GetUserSet());
  std::vector<std::string> rows;
  for (const DixEntry& suggestion : suggestions_) rows.push_back(suggestion.FormatListLine());
  SetItems(kEntries, rows);
}

void COthEntDlg::accept() {
  std::vector<DixEntry> chosen;
  for (const int row : GetSelectedRows(kEntries)) chosen.push_back(suggestions_[row]);
  AddAndClose(chosen);
}

void COthEntDlg::AddAndClose(const std::vector<DixEntry>& entries) {
  added_ = AddSuggestedEntries(entries, dictionary_);
  CDialogExt::accept();
}

}  // namespace quorvex
