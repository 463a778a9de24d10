#include "windows/macros/key_def_dialog.h"

#include <algorithm>
#include <numeric>

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/macros.h"
#include "settings/keys/key_assignment.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/settings.h"
#include "windows/frame/virtual_keys.h"
#include "windows/macros/key_command_dialog.h"
#include "windows/macros/macro_edit_dialog.h"
#include "windows/macros/printed_lists.h"

namespace quorvex {

namespace id = dlg::key_definitions;

namespace {

/// The lines of a key table, sorted by their texts, with the index that each entry has in the
/// table.
struct Listing {
  QStringList lines;
  std::vector<std::size_t> places;
};

Listing ListTable(KeyTable table) {
  CUserSet& user = GetUserSet();
  std::vector<std::pair<QString, QString>> texts;
  for (const Accelerator& entry : user.Keys(table)) {
    texts.emplace_back(FormatShortcutKey(entry.flags, entry.key),
                       ToQt(user.GetCommandDescription(entry)));
  }
  Listing listing{{}, std::vector<std::size_t>(texts.size())};
  std::iota(listing.places.begin(), listing.places.end(), 0);
  std::ranges::stable_sort(listing.places, {},
                           [&](std::size_t place) { return texts[place].first.toUpper(); });
  for (const std::size_t place : listing.places) {
    listing.lines += texts[place].first + ":  " + texts[place].second;
  }
  return listing;
}

}  // namespace

CKeyDefDlg::CKeyDefDlg(QWidget* parent) : CDialogExt(dlg::kKeyDefinitions, parent) {
  SetCaptionIcon(cmd::kUserSettings);
  SetChecked(GetUserSet().settings.keyboard.letterkeys ? id::kLetterkeys : id::kStandard);
  FillList();
  OnUserChange(id::kStandard, [this] { FillList(); });
  OnClick(id::kAdd, [this] { Add(); });
  OnClick(id::kDelete, [this] { Delete(); });
  OnClick(id::kModify, [this] { Modify(); });
  OnDoubleClick(id::kShortcuts, [this] { Modify(); });
  OnClick(id::kFind, [this] { Find(); });
  OnClick(id::kEditMacro, [this] { EditMacro(); });
  OnClick(id::kPrint, [this] { Print(); });
  EnableWhen(id::kEditMacro, [this] { return CurrentMacro() != nullptr; });
  FocusControl(id::kShortcuts);
}

KeyTable CKeyDefDlg::table() const {
  return IsChecked(id::kLetterkeys) ? KeyTable::kLetterkeys : KeyTable::kStandard;
}

std::vector<Accelerator>& CKeyDefDlg::keys() const { return GetUserSet().Keys(table()); }

void CKeyDefDlg::FillList() {
  const int line = std::max(GetNumber(id::kShortcuts), 0);
  Listing listing = ListTable(table());
  places_ = std::move(listing.places);
  SetItems(id::kShortcuts, listing.lines);
  SetNumber(id::kShortcuts, std::min(line, static_cast<int>(places_.size()) - 1));
}

void CKeyDefDlg::Select(const Accelerator& entry) {
  const auto line =
      std::ranges::find(places_, entry, [this](std::size_t place) { return keys()[place]; });
  if (line == places_.end()) return;
  const auto row = static_cast<int>(line - places_.begin());
  SetNumber(id::kShortcuts, row);
  SetSelectedRows(id::kShortcuts, {row});
  FocusControl(id::kShortcuts);
}

std::optional<std::size_t> CKeyDefDlg::CurrentPlace() const {
  const auto line = static_cast<std::size_t>(GetNumber(id::kShortcuts));
  if (line >= places_.size() || places_[line] >= keys().size()) return std::nullopt;
  return places_[line];
}

CMacro* CKeyDefDlg::CurrentMacro() const {
  const std::optional<std::size_t> place = CurrentPlace();
  if (!place || !IsMacroCommand(keys()[*place].command)) return nullptr;
  std::vector<CMacro>& macros = GetUserSet().settings.keyboard.macros;
  const auto macro = std::ranges::find(macros, keys()[*place].command, &CMacro::command);
  return macro == macros.end() ? nullptr : &*macro;
}

void CKeyDefDlg::Add() {
  CKeyCmdDlg dialog(0, {.command = last_command_}, table(), this);
  if (!RunDialog(dialog)) return;
  last_command_ = dialog.entry.command;
  GetUserSet().SetAccelerator(dialog.entry, dialog.table, true);
  FillList();
  Select(dialog.entry);
}

void CKeyDefDlg::Delete() {
  for (const int row : GetSelectedRows(id::kShortcuts)) {
    keys()[places_[static_cast<std::size_t>(row)]].command = 0;
  }
  std::erase_if(keys(), [](const Accelerator& entry) { return entry.command == 0; });
  FillList();
}

void CKeyDefDlg::Modify() {
  const std::optional<std::size_t> place = CurrentPlace();
  if (!place) return;
  CKeyCmdDlg dialog(CKeyCmdDlg::kTableFixed, keys()[*place], table(), this);
  if (!RunDialog(dialog)) return;
  last_command_ = dialog.entry.command;
  ModifyShortcut(GetUserSet(), table(), *place, dialog.entry);
  FillList();
  Select(dialog.entry);
}

void CKeyDefDlg::Find() {
  CKeyCmdDlg dialog(CKeyCmdDlg::kTableFixed | CKeyCmdDlg::kCommandOnly, {}, table(), this);
  if (!RunDialog(dialog)) return;
  const auto found = std::ranges::find(keys(), dialog.entry.command, &Accelerator::command);
  if (found != keys().end()) return Select(*found);
  ShowAlert(str::kNotFound, Buttons::kOk, GetUserSet().GetCommandDescription(dialog.entry));
}

void CKeyDefDlg::EditMacro() {
  if (CurrentMacro() == nullptr) return;
  CMacroEditDlg editor(*CurrentMacro(), this);
  if (RunDialog(editor)) {
    auto& macros = GetUserSet().settings.keyboard.macros;
    const auto macro = std::ranges::find(macros, editor.macro.command, &CMacro::command);
    if (macro != macros.end()) *macro = editor.macro;
  }
  // The editor may have changed keys even if it was cancelled.
  FillList();
}

void CKeyDefDlg::Print() {
  const auto lay_out = [](PrintRoom room) {
    PrintedPages pages;
    LayOutKeyTable(ResourceText(str::kStandardKeystrokes), ListTable(KeyTable::kStandard).lines,
                   room, pages);
    LayOutKeyTable(ResourceText(str::kLetterkeyKeystrokes), ListTable(KeyTable::kLetterkeys).lines,
                   room, pages);
    return pages;
  };
  PrintList("Keyboard Layout", lay_out, this);
}

}  // namespace quorvex
