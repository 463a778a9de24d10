#include "windows/editor/editor_commands.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <utility>

namespace quorvex {

EditorCommands::Added EditorCommands::OnEdit(int id, std::function<void(EditSession&)> run) {
  return On(id, [run = std::move(run)](CEngChildFrame& window) {
    EditSession& edit = window.edit();
    const bool is_shift_held = QApplication::keyboardModifiers() & Qt::ShiftModifier;
    const QScopedValueRollback keeping(edit.keeps_block, is_shift_held);
    run(edit);
  });
}

EditorCommands::Added EditorCommands::OnView(int id, std::function<void(CEngView&)> run) {
  return On(id, [run = std::move(run)](CEngChildFrame& window) { run(window.active_view()); });
}

QString WhyNoBlock(CEngChildFrame& window) {
  return window.edit().block.Exists() ? QString() : CEngView::tr("No text is marked.");
}

}  // namespace quorvex
