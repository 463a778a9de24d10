#include "windows/dictionary/options/display_dialog.h"

#include <QHeaderView>
#include <ctime>

#include "command_ids.h"
#include "dialog_ids/dictionary.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "windows/dictionary/dix_view.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/choosers/time_date_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::dictionary_display;

enum SortChoice { kUnchanged, kForward, kBackward };

DisplaySettings& Display() { return GetUserSet().settings.display; }

}  // namespace

CDixDspDlg::CDixDspDlg(CDixView& view) : CDialogExt(dlg::kDictionaryDisplay, &view), view_(view) {
  SetCaptionIcon(cmd::kDisplay);
  ConnectColumns();
  ConnectOptions();
  FillColumns(0);
  SetDateFormat(Display().dix_date);
}

void CDixDspDlg::ConnectColumns() {
  OnChange(kColumns, [this] { SetNumber(kWidth, view_.columnWidth(ChosenColumn())); });
  OnUserChange(kWidth, [this] { view_.setColumnWidth(ChosenColumn(), GetNumber(kWidth)); });
  OnClick(kHide, [this] {
    view_.setColumnWidth(ChosenColumn(), 0);
    SetNumber(kWidth, 0);
  });
  OnClick(kMoveUp, [this] { MoveColumn(-1); });
  OnClick(kMoveDown, [this] { MoveColumn(1); });
  Bind([this] { SetNumber(kSort, kUnchanged); },
       [this] {
         if (GetNumber(kSort) == kUnchanged) return;
         sort = {.kind = KindOfColumn(ChosenColumn()), .ascending = GetNumber(kSort) == kForward};
       });
}

void CDixDspDlg::ConnectOptions() {
  Bind(kSync, GetUserSet().settings.edit.follow_in_dictionary);
  SetChecked(kNumbered, Display().dix_numbers);
  OnUserChange(kNumbered, [this] {
    Display().dix_numbers = IsChecked(kNumbered);
    view_.Refresh();
  });
  OnClick(kDateFormat, [this] {
    CTimeDateDlg dialog(std::time(nullptr), this);
    if (RunDialog(dialog)) SetDateFormat(dialog.GetFormat());
  });
  OnClick(kDateOffset, [this] { SetDateFormat({}); });
  const auto* dialogs = FindService<SettingsDialogs>();
  EnableControl(kNoteBar, dialogs && dialogs->note_bar_options);
  OnClick(kNoteBar, [this, dialogs] { dialogs->note_bar_options(this, Display().scheme); });
}

int CDixDspDlg::ChosenColumn() const {
  return view_.horizontalHeader()->logicalIndex(std::max(0, GetNumber(kColumns)));
}

void CDixDspDlg::FillColumns(int chosen) {
  std::vector<std::string> names;
  for (const int column : view_.GetColumnOrder()) {
    names.push_back(LoadResString(str::kColumnSteno + column));
  }
  SetItems(kColumns, names);
  SetNumber(kColumns, chosen);
}

void CDixDspDlg::MoveColumn(int step) {
  const int from = GetNumber(kColumns);
  const int to = from + step;
  if (from < 0 || to < 0 || to >= kDixColumns) return;
  view_.horizontalHeader()->moveSection(from, to);
  FillColumns(to);
}

void CDixDspDlg::SetDateFormat(std::string format) {
  SetText(kDateSample, format.empty() ? "27 (days)" : FormatDateCell(std::time(nullptr), format));
  Display().dix_date = std::move(format);
  view_.Refresh();
}

}  // namespace quorvex
