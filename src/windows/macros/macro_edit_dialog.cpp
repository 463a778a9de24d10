#include "windows/macros/macro_edit_dialog.h"

#include <QKeyEvent>
#include <algorithm>

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/macros.h"
#include "dictionary/dix_doc.h"
#include "settings/keys/key_assignment.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "string_ids/macros.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/virtual_keys.h"
#include "windows/macros/key_command_dialog.h"
#include "windows/macros/playback/key_events.h"
#include "windows/translation/globals/global_dialog.h"
#include "windows/translation/globals/storing_entries.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

namespace id = dlg::macro_editor;

namespace {

/// The strokes that write this text according to the main dictionary; none if it lacks the text.
StenoOutline FindStrokes(const std::string& text) {
  const StenoOutline none{GetUserSet().settings.translation.writer_language, {}};
  CDixDoc* dictionary = GetMainDictionary();
  if (dictionary == nullptr) return none;
  DixEntry entry;
  entry.text = text;
  DixSortIndex& index = dictionary->GetTextIndex();
  const int row = index.Find(entry, DixSortIndex::kExactMatch);
  if (row < 0) return none;
  index.GetEntryAt(row, entry);
  return {entry.GetLayout(), entry.key};
}

}  // namespace

CMacroEditDlg::CMacroEditDlg(CMacro edited, QWidget* parent)
    : CDialogExt(dlg::kMacroEditor, parent), macro(std::move(edited)) {
  SetCaptionIcon(cmd::kUserSettings);
  Bind([this] { SetText(id::kName, macro.name); }, [this] { macro.name = TypedName(); });
  Require(
      id::kName, [this] { return !TypedName().empty(); }, str::kMacroNeedsName);
  ShowKeystrokes(static_cast<int>(macro.keys.size()));
  ShowShortcuts();
  Control(id::kKeystrokes).installEventFilter(this);
  OnClick(id::kDelete, [this] { DeleteKeystroke(); });
  OnClick(id::kAddCommand, [this] { AddCommand(); });
  OnClick(id::kSpeedKeys, [this] { AssignShortcut(); });
  OnClick(id::kDictEntry, [this] { DefineEntry(); });
  FocusControl(id::kName);
}

std::string CMacroEditDlg::TypedName() const { return StorableMacroName(GetText(id::kName)); }

void CMacroEditDlg::ShowKeystrokes(int selected) {
  std::vector<AnyText> lines;
  for (const MacroKey& key : macro.keys) lines.emplace_back(FormatShortcutKey(key.flags, key.key));
  lines.emplace_back(" ");  // the place behind the last keystroke
  SetItems(id::kKeystrokes, lines);
  SetNumber(id::kKeystrokes, selected);
}

void CMacroEditDlg::ShowShortcuts() {
  QStringList lines;
  for (const KeyTable table : {KeyTable::kStandard, KeyTable::kLetterkeys}) {
    for (const Accelerator& entry : GetUserSet().Keys(table)) {
      if (entry.command != macro.command) continue;
      lines += (table == KeyTable::kStandard ? "STD:" : "HYP:") +
               FormatShortcutKey(entry.flags, entry.key);
    }
  }
  SetText(id::kShortcuts, lines.join('\n'));
}

void CMacroEditDlg::Insert(const MacroKey& key) {
  const int line = std::max(GetNumber(id::kKeystrokes), 0);
  macro.keys.insert(macro.keys.begin() + line, key);
  ShowKeystrokes(line + 1);
}

void CMacroEditDlg::DeleteKeystroke() {
  const int line = GetNumber(id::kKeystrokes);
  if (line < 0 || line >= std::ssize(macro.keys)) return;
  macro.keys.erase(macro.keys.begin() + line);
  ShowKeystrokes(line);
}

void CMacroEditDlg::AddCommand() {
  CKeyCmdDlg dialog(CKeyCmdDlg::kTableFixed | CKeyCmdDlg::kCommandOnly | CKeyCmdDlg::kNoMacros,
                    {.command = last_command_}, KeyTable::kStandard, this);
  if (!RunDialog(dialog)) return;
  // In files, the highest bit of a keystroke tells a command from a key. A command without that bit
  // couldn't be told from one.
  if ((dialog.entry.command >> 8 & MacroKey::kCommand) == 0) {
    ShowAlert(str::kCommandNotForMacros);
    return;
  }
  last_command_ = dialog.entry.command;
  Insert({last_command_, MacroKey::kCommand});
}

void CMacroEditDlg::AssignShortcut() {
  CKeyCmdDlg dialog(CKeyCmdDlg::kKeystrokeOnly,
                    {.command = static_cast<std::uint16_t>(macro.command)}, KeyTable::kStandard,
                    this);
  if (!RunDialog(dialog)) return;
  ReplaceShortcutOfCommand(GetUserSet(), dialog.table, dialog.entry);
  ShowShortcuts();
}

void CMacroEditDlg::DefineEntry() {
  if (!CheckValues()) return;
  DixEntry entry;
  entry.text = MacroReference(TypedName());
  const std::optional<StenoOutline> strokes = AskForStrokes(this, FindStrokes(entry.text));
  if (!strokes || strokes->keys.empty()) return;
  entry.key = strokes->keys;
  entry.SetLayout(strokes->layout);
  CGlobalDlg dialog(this, {.entry = entry}, {.checks_text = false});
  if (RunDialog(dialog)) AddDefinedEntry(this, dialog.definition, nullptr);
}

bool CMacroEditDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::ShortcutOverride) {
    event->accept();
    return true;
  }
  if (event->type() != QEvent::KeyPress) return CDialogExt::eventFilter(watched, event);
  if (const std::optional<MacroKey> key = RecordKey(*static_cast<QKeyEvent*>(event))) Insert(*key);
  return true;
}

}  // namespace quorvex
