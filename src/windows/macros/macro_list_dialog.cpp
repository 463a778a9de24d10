#include "windows/macros/macro_list_dialog.h"

#include <QListWidget>
#include <algorithm>
#include <numeric>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dialog_ids/macros.h"
#include "settings/keys/macro_list.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/macros.h"
#include "windows/frame/services/services.h"
#include "windows/kit/file_picker.h"
#include "windows/macros/macro_edit_dialog.h"
#include "windows/macros/playback/macro_batch.h"
#include "windows/macros/printed_lists.h"

namespace quorvex {

namespace id = dlg::macros;

namespace {

constexpr unsigned kExistingFiles = CFilePicker::kAllowMultiSelect | CFilePicker::kFileMustExist;

}  // namespace

CMacroListDlg::CMacroListDlg(QWidget* parent)
    : CDialogExt(dlg::kMacros, parent), macros_(GetUserSet().settings.keyboard.macros) {
  SetCaptionIcon(cmd::kUserSettings);
  FillList();
  OnClick(id::kNew, [this] { New(); });
  OnClick(id::kEdit, [this] { Edit(); });
  OnDoubleClick(id::kNames, [this] { Edit(); });
  OnClick(id::kDelete, [this] { Delete(); });
  OnClick(id::kImport, [this] { Import(); });
  OnClick(id::kExport, [this] { Export(); });
  OnClick(id::kPrint, [this] { Print(); });
  OnClick(id::kApplyTo, [this] { ApplyToTranscripts(); });
  EnableWhen(id::kApplyTo, [this] { return GetSelectedRows(id::kNames).size() == 1; });
}

void CMacroListDlg::FillList(std::size_t marked) {
  places_.resize(macros_.size());
  std::iota(places_.begin(), places_.end(), 0);
  std::ranges::stable_sort(places_, {},
                           [this](std::size_t place) { return ToUpperCase(macros_[place].name); });
  std::vector<AnyText> names;
  for (const std::size_t place : places_) names.emplace_back(macros_[place].name);
  SetItems(id::kNames, names);
  if (const auto line = std::ranges::find(places_, marked); line != places_.end()) {
    SetNumber(id::kNames, static_cast<int>(line - places_.begin()));
  }
  FocusControl(id::kNames);
}

std::vector<std::size_t> CMacroListDlg::MarkedPlaces() const {
  std::vector<std::size_t> places;
  for (const int row : GetSelectedRows(id::kNames)) {
    places.push_back(places_[static_cast<std::size_t>(row)]);
  }
  return places;
}

std::vector<CMacro> CMacroListDlg::MacrosAt(const std::vector<std::size_t>& places) const {
  std::vector<CMacro> macros;
  for (const std::size_t place : places) macros.push_back(macros_[place]);
  return macros;
}

bool CMacroListDlg::EditAt(std::size_t place) {
  CMacroEditDlg editor(macros_[place], this);
  if (!RunDialog(editor)) return false;
  macros_[place] = editor.macro;
  changed_ = true;
  FillList(place);
  return true;
}

void CMacroListDlg::New() {
  CMacro macro;
  const auto line = static_cast<std::size_t>(GetNumber(id::kNames));
  if (!MarkedPlaces().empty() && line < places_.size()) macro = macros_[places_[line]];
  macro.name.clear();
  const std::size_t place = macros_.size();
  if (!AddWithNewCommand(macros_, macro)) {
    ShowAlert(str::kNoRoomForMacros);
  } else if (!EditAt(place)) {
    DeleteMacros(GetUserSet().settings.keyboard, {place});
  }
}

void CMacroListDlg::Edit() {
  const auto line = static_cast<std::size_t>(GetNumber(id::kNames));
  if (line < places_.size()) EditAt(places_[line]);
}

void CMacroListDlg::Delete() {
  const std::vector<std::size_t> marked = MarkedPlaces();
  if (marked.empty()) return void(ShowAlert(str::kNothingSelected));
  if (ShowAlert(str::kDeleteMarkedMacros, Buttons::kYesNo) != Answer::kYes) return;
  const int line = GetNumber(id::kNames);
  DeleteMacros(GetUserSet().settings.keyboard, marked);
  FillList();
  SetNumber(id::kNames, std::min(line, static_cast<int>(places_.size()) - 1));
}

void CMacroListDlg::Import() {
  CFilePicker picker(CFilePicker::kOpen, "mac", {}, kExistingFiles, FindString(str::kMacrosFilter),
                     this);
  if (!RunDialog(picker)) return;
  for (const auto& file : picker.GetFilePaths()) {
    ShowExceptionMessage("", ImportMacros(file, macros_));
  }
  changed_ = true;
  FillList();
}

void CMacroListDlg::Export() {
  const std::vector<CMacro> marked = MacrosAt(MarkedPlaces());
  if (marked.empty()) return void(ShowAlert(str::kNothingSelected));
  CFilePicker picker(CFilePicker::kSave, "mac", {}, 0, FindString(str::kMacrosFilter), this);
  if (RunDialog(picker)) ShowExceptionMessage("", ExportMacros(marked, picker.GetFilePath()));
}

/// Prints the marked macros with their keystrokes or, if none is marked, the names of all.
void CMacroListDlg::Print() {
  const std::vector<std::size_t> marked = MarkedPlaces();
  const std::vector<CMacro> printed = MacrosAt(marked.empty() ? places_ : marked);
  PrintList(
      "Macros", [&](PrintRoom room) { return LayOutMacros(printed, !marked.empty(), room); }, this);
}

void CMacroListDlg::ApplyToTranscripts() {
  const std::vector<std::size_t> marked = MarkedPlaces();
  auto* batch = FindService<MacroBatch>();
  if (marked.size() != 1 || batch == nullptr) return;
  CFilePicker picker(CFilePicker::kOpen, "qvx", {}, kExistingFiles,
                     FindString(str::kTranscriptFilter), this);
  picker.SetFolder("JOB");
  if (!RunDialog(picker)) return;
  batch->Start(macros_[marked.front()].command, picker.GetFilePaths());
  has_started_batch_ = true;
  accept();
}

void CMacroListDlg::accept() {
  if (changed_) SortMacros(macros_);
  CDialogExt::accept();
}

}  // namespace quorvex
