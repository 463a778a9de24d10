#include "windows/frame/tool_bar_dialog.h"

#include <QKeyEvent>
#include <QLabel>
#include <QScrollBar>
#include <QTimer>
#include <algorithm>

#include "command_ids.h"
#include "dialog_ids/toolbars.h"
#include "settings/keys/assignable_commands.h"
#include "string_ids/settings.h"
#include "windows/frame/command_router.h"
#include "windows/frame/tool_bars.h"
#include "windows/kit/icon_list_box.h"
#include "windows/kit/style.h"

namespace quorvex {

namespace id = dlg::customize_toolbars;

namespace {

constexpr QSize kPictureSize{48, 48};

/// Draws a blinking frame around a toolbar, to show which one is being edited.
void Flash(QWidget& bar) {
  constexpr int kBlinks = 5;
  constexpr std::chrono::milliseconds kPhase{50};
  auto* outline = new QFrame(&bar);
  outline->setAttribute(Qt::WA_TransparentForMouseEvents);
  outline->setStyleSheet("border: 3px solid red");
  outline->setGeometry(bar.rect());
  auto* timer = new QTimer(outline);
  timer->callOnTimeout(outline, [outline, phases = 2 * kBlinks]() mutable {
    outline->setVisible(--phases % 2 == 1);
    if (phases == 0) outline->deleteLater();
  });
  timer->start(kPhase);
}

/// Fills a list anew without changing how far it is scrolled.
void Refill(CIconListBox& list, int row, const std::function<void()>& fill) {
  const QSignalBlocker quiet(list);
  const int top = list.verticalScrollBar()->value();
  list.clear();
  fill();
  list.doItemsLayout();
  list.verticalScrollBar()->setValue(top);
  list.setCurrentRow(row);
}

}  // namespace

CTBCustDlg::CTBCustDlg(ToolBars& bars, int preselected, QWidget* parent)
    : CDialogExt(dlg::kCustomizeToolbars, parent),
      bars_(bars),
      commands_(new CIconListBox),
      buttons_(new CIconListBox) {
  SetCaptionIcon(cmd::kCustomizeToolbars);
  SetCustomControl(id::kCommands, commands_);
  SetCustomControl(id::kButtons, buttons_);
  Control(id::kPicture).setFixedSize(kPictureSize);
  for (CIconListBox* list : {commands_, buttons_}) {
    list->installEventFilter(this);
    connect(list, &QListWidget::currentRowChanged, this, [this] { OnSelectionChanged(); });
  }
  SetNumber(id::kToolBar, preselected);
  ChooseToolBar();

  OnUserChange(id::kToolBar, [this] { ChooseToolBar(); });
  for (const int box : {id::kVisible, id::kLarge, id::kLabels}) {
    OnUserChange(box, [this] { ChangeLook(); });
  }
  OnClick(id::kAdd, [this] { Add(); });
  OnClick(id::kRemove, [this] { Remove(); });
  OnClick(id::kUp, [this] { Move(-1); });
  OnClick(id::kDown, [this] { Move(1); });
}

void CTBCustDlg::ChooseToolBar() {
  if (bar_) RemoveLeadingSeparators();
  bar_ = &bars_[GetNumber(id::kToolBar)];
  edited_ = bar_->GetLayout();
  SetChecked(id::kVisible, edited_.visible);
  SetChecked(id::kLarge, edited_.large);
  SetChecked(id::kLabels, edited_.labels);
  Flash(*bar_);
  Apply(-1, 0);
}

void CTBCustDlg::RemoveLeadingSeparators() {
  std::vector<int>& commands = edited_.commands;
  commands.erase(commands.begin(), std::ranges::find_if(commands, std::identity()));
  bar_->SetLayout(edited_);
}

void CTBCustDlg::ChangeLook() {
  edited_.visible = IsChecked(id::kVisible);
  edited_.large = IsChecked(id::kLarge);
  edited_.labels = IsChecked(id::kLabels);
  bar_->SetLayout(edited_);
}

void CTBCustDlg::Add() {
  const int from = commands_->currentRow();
  const int to = buttons_->currentRow();
  edited_.commands.insert(edited_.commands.begin() + to, commands_->GetCommand(from));
  Apply(from + 1, to + 1);
}

void CTBCustDlg::Remove() {
  const int row = buttons_->currentRow();
  edited_.commands.erase(edited_.commands.begin() + row);
  Apply(commands_->currentRow(), row);
}

void CTBCustDlg::Move(int step) {
  const int row = buttons_->currentRow();
  std::iter_swap(edited_.commands.begin() + row, edited_.commands.begin() + row + step);
  Apply(commands_->currentRow(), row + step);
}

void CTBCustDlg::Apply(int command_row, int button_row) {
  bar_->SetLayout(edited_);
  Refill(*commands_, command_row, [this] {
    for (const int command : AssignableCommands()) {
      if (!IsMacroVariable(command)) commands_->AddCommand(command, IsOnToolBar(command));
    }
  });
  Refill(*buttons_, button_row, [this] {
    for (const int command : edited_.commands) buttons_->AddCommand(command);
    buttons_->AddCommand(0);
  });
  OnSelectionChanged();
}

bool CTBCustDlg::IsOnToolBar(int command) const {
  return command != 0 && std::ranges::count(edited_.commands, command) > 0;
}

void CTBCustDlg::OnSelectionChanged() {
  const bool has_command = commands_->currentRow() >= 0;
  const int command = commands_->GetCommand(commands_->currentRow());
  const int row = buttons_->currentRow();
  const auto count = static_cast<int>(edited_.commands.size());
  EnableControl(id::kAdd, has_command && row >= 0 && !IsOnToolBar(command));
  EnableControl(id::kRemove, row >= 0 && row < count);
  EnableControl(id::kUp, row > 0 && row < count);
  EnableControl(id::kDown, row >= 0 && row < count - 1);

  const QString description = ResourceText(command == 0 ? str::kSeparator : command);
  SetText(id::kDescription, has_command ? description : QString());
  Control<QLabel>(id::kPicture).setPixmap(CommandIcon(command).pixmap(kPictureSize));
}

/// Selects the next command that begins with this letter and isn't on the toolbar yet.
void CTBCustDlg::JumpToLetter(CIconListBox& list, QChar letter) {
  for (int row = list.currentRow() + 1; row < list.count(); ++row) {
    const int command = list.GetCommand(row);
    if (&list == commands_ && IsOnToolBar(command)) continue;
    if (CommandName(command).startsWith(letter, Qt::CaseInsensitive)) {
      return list.setCurrentRow(row);
    }
  }
}

bool CTBCustDlg::eventFilter(QObject* watched, QEvent* event) {
  auto* list = dynamic_cast<CIconListBox*>(watched);
  if (list && event->type() == QEvent::KeyPress) {
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key >= Qt::Key_A && key <= Qt::Key_Z) {
      JumpToLetter(*list, QChar(key));
      return true;
    }
  }
  return CDialogExt::eventFilter(watched, event);
}

void CTBCustDlg::closeEvent(QCloseEvent* event) {
  RemoveLeadingSeparators();
  CDialogExt::closeEvent(event);
}

}  // namespace quorvex
