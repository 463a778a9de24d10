#include "windows/macros/key_command_dialog.h"

#include <QComboBox>
#include <QKeyEvent>
#include <algorithm>

#include "command_ids.h"
#include "dialog_ids/macros.h"
#include "settings/keys/assignable_commands.h"
#include "settings/user_set.h"
#include "string_ids/macros.h"
#include "windows/frame/command_router.h"
#include "windows/frame/virtual_keys.h"

namespace quorvex {

namespace id = dlg::key_command;

namespace {

constexpr struct {
  std::uint16_t key;
  const char* name;
} kOtherKeys[] = {{0x1B, "Esc"},       {0x0D, "Enter"}, {0x09, "Tab"},   {0x2E, "Del"},
                  {0x08, "Backspace"}, {0x20, "Space"}, {0x6E, "NumDel"}};

constexpr struct {
  int flags;
  const char* name;
} kModifiers[] = {
    {0, ""},
    {Accelerator::kShift, "Shift+"},
    {Accelerator::kCtrl, "Ctrl+"},
    {Accelerator::kAlt, "Alt+"},
    {Accelerator::kShift | Accelerator::kCtrl, "Shift+Ctrl+"},
    {Accelerator::kShift | Accelerator::kAlt, "Shift+Alt+"},
    {Accelerator::kCtrl | Accelerator::kAlt, "Ctrl+Alt+"},
    {Accelerator::kShift | Accelerator::kCtrl | Accelerator::kAlt, "Shift+Ctrl+Alt+"},
};

Accelerator OtherKey(std::size_t line) {
  const int flags = Accelerator::kVirtualKey | kModifiers[line % std::size(kModifiers)].flags;
  return {static_cast<std::uint8_t>(flags), kOtherKeys[line / std::size(kModifiers)].key};
}

}  // namespace

CKeyCmdDlg::CKeyCmdDlg(unsigned options, const Accelerator& preset, KeyTable preset_table,
                       QWidget* parent)
    : CDialogExt(dlg::kKeyCommand, parent), entry(preset), table(preset_table) {
  SetCaptionIcon(cmd::kUserSettings);
  Bind(id::kStandard, table);
  for (const int radio : {id::kStandard, id::kLetterkeys}) {
    EnableControl(radio, (options & kTableFixed) == 0);
  }
  FillOtherKeys();
  SetKeystroke(preset);
  QWidget& field = Control(id::kKeystroke);
  field.installEventFilter(this);
  field.setAttribute(Qt::WA_InputMethodEnabled, false);
  field.setContextMenuPolicy(Qt::NoContextMenu);

  if (options & kKeystrokeOnly) {
    ShowControl(id::kCommand, false);
    FocusControl(id::kKeystroke);
    return;
  }
  FillCommands((options & kNoMacros) == 0);
  FocusControl(id::kCommand);
  Require(
      id::kCommand, [this] { return GetNumber(id::kCommand) >= 0; }, str::kChooseCommand);
  if (options & kCommandOnly) {
    ShowControl(id::kKeys, false);
    ShowControl(id::kKeyLabel, false);
  } else {
    Require(
        id::kKeystroke, [this] { return entry.key != 0; }, str::kPressKeystroke);
  }
}

void CKeyCmdDlg::FillCommands(bool with_macros) {
  commands_ = AssignableCommands();
  std::vector<AnyText> names;
  for (const int command : commands_) {
    names.emplace_back(command == 0 ? "----------" : CommandName(command));
  }
  if (with_macros) {
    for (const CMacro& macro : GetUserSet().settings.keyboard.macros) {
      commands_.push_back(macro.command);
      names.emplace_back("Macro: " + macro.name);
    }
  }
  SetItems(id::kCommand, names);
  const auto preset = std::ranges::find(commands_, entry.command);
  const bool is_listed = entry.command != 0 && preset != commands_.end();
  SetNumber(id::kCommand, is_listed ? static_cast<int>(preset - commands_.begin()) : -1);
}

void CKeyCmdDlg::FillOtherKeys() {
  auto& choice = Control<QComboBox>(id::kOtherKeys);
  choice.setPlaceholderText(tr("Other keys"));
  for (const auto& key : kOtherKeys) {
    for (const auto& modifiers : kModifiers) choice.addItem(QString(modifiers.name) + key.name);
  }
  SetNumber(id::kOtherKeys, -1);
  OnUserChange(id::kOtherKeys, [this] {
    const int line = GetNumber(id::kOtherKeys);
    if (line >= 0) SetKeystroke(OtherKey(static_cast<std::size_t>(line)));
  });
}

void CKeyCmdDlg::SetKeystroke(const Accelerator& key) {
  entry.flags = key.flags;
  entry.key = key.key;
  SetText(id::kKeystroke, key.key == 0 ? QString() : FormatShortcutKey(key.flags, key.key));
}

bool CKeyCmdDlg::TakeKey(const QKeyEvent& event) {
  Accelerator key = AcceleratorOf(event);
  if (key.key == 0 || (key.key >= vk::kShift && key.key <= vk::kAlt)) return true;
  if ((key.flags & (Accelerator::kCtrl | Accelerator::kAlt)) == 0) {
    switch (event.key()) {
      case Qt::Key_Escape:
      case Qt::Key_Return:
      case Qt::Key_Enter:
      case Qt::Key_Tab:
      case Qt::Key_Backtab:
        return false;
      case Qt::Key_Backspace:
      case Qt::Key_Delete:
        key = {};
    }
  }
  SetKeystroke(key);
  SetNumber(id::kOtherKeys, -1);
  return true;
}

bool CKeyCmdDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::ShortcutOverride) {
    event->accept();
    return true;
  }
  if (event->type() == QEvent::KeyPress) return TakeKey(*static_cast<QKeyEvent*>(event));
  return CDialogExt::eventFilter(watched, event);
}

void CKeyCmdDlg::accept() {
  if (const auto line = static_cast<std::size_t>(GetNumber(id::kCommand));
      line < commands_.size()) {
    if (commands_[line] == 0) return reject();
    entry.command = static_cast<std::uint16_t>(commands_[line]);
  }
  CDialogExt::accept();
}

}  // namespace quorvex
