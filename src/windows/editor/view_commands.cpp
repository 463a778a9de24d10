#include "windows/editor/view_commands.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>

#include "command_ids.h"
#include "core/resources.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/edit_commands.h"
#include "editor/typing/typing_modes.h"
#include "string_ids/core.h"
#include "windows/editor/eng_view.h"
#include "windows/editor/go_to_dialog.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

QString Tr(const char* text) { return QApplication::translate("CEngView", text); }

QString MimeType() { return QString::fromLatin1(ClipboardBlock::kMimeType.data()); }

bool PutOnClipboard(const ClipboardBlock& block) {
  auto* data = new QMimeData;
  data->setData(MimeType(), QByteArray(block.transcript.data(),
                                       static_cast<qsizetype>(block.transcript.size())));
  data->setText(ToQt(block.text));
  QApplication::clipboard()->setMimeData(data);
  return true;
}

ClipboardBlock TakeFromClipboard() {
  const QMimeData* data = QApplication::clipboard()->mimeData();
  if (data == nullptr) return {};
  return {data->data(MimeType()).toStdString(), FromQtWide(data->text())};
}

QString WhyNotPaste() {
  const QMimeData* data = QApplication::clipboard()->mimeData();
  const bool has_text = data != nullptr && (data->hasFormat(MimeType()) || data->hasText());
  return has_text ? QString() : Tr("There is no text on the clipboard.");
}

/// Runs a command while Shift may be held: it keeps the block where it is.
void Run(EditSession& edit, const std::function<void()>& command) {
  edit.keeps_block = QApplication::keyboardModifiers() & Qt::ShiftModifier;
  command();
  edit.keeps_block = false;
}

std::optional<std::filesystem::path> PickBlockFile(CEngView& view, CFilePicker::Mode mode,
                                                   const char* folder, unsigned flags) {
  CFilePicker picker(mode, "qvx", {}, flags, LoadResString(str::kTranscriptFilter), view.window());
  picker.SetFolder(folder);
  if (!picker.exec()) return std::nullopt;
  return picker.GetFilePath();
}

void AddClipboardCommands(CEngView& view) {
  CommandTable& commands = view.commands();
  const auto needs_block = [&view] {
    return view.edit().block.Exists() ? QString() : Tr("No text is marked.");
  };
  commands.On(cmd::kCopy, [&view] { CopyBlock(view.edit(), PutOnClipboard); }).WhyNot(needs_block);
  commands.On(cmd::kCut, [&view] { CutBlock(view.edit(), PutOnClipboard); }).WhyNot(needs_block);
  commands.On(cmd::kPaste, [&view] { PasteBlock(view.edit(), TakeFromClipboard()); })
      .WhyNot(WhyNotPaste);

  commands
      .On(cmd::kWriteBlock,
          [&view] {
            const auto file = PickBlockFile(view, CFilePicker::kSave, "BLOCKWRITE",
                                            CFilePicker::kCallerAsksAboutExisting);
            if (file) WriteBlock(view.edit(), *file, true);
          })
      .WhyNot(needs_block);
  commands
      .On(cmd::kSeparateBlock,
          [&view] {
            const auto file =
                PickBlockFile(view, CFilePicker::kOpen, "BLOCKWRITE", CFilePicker::kCreatePrompt);
            if (file) SeparateBlock(view.edit(), *file);
          })
      .WhyNot(needs_block);
  commands.On(cmd::kReadBlock, [&view] {
    const auto file =
        PickBlockFile(view, CFilePicker::kOpen, "BLOCKREAD", CFilePicker::kFileMustExist);
    if (file) ReadBlock(view.edit(), *file);
  });
}

constexpr int kSmallest = 10;  // percent

void AddZoomCommands(CEngView& view) {
  const auto zoom_by = [&view](int percent) {
    ColorScheme scheme = view.screen().scheme();
    scheme.zoom = std::max(view.screen().GetZoom() + percent, kSmallest);
    scheme.zoom_type = 0;
    view.SetScheme(scheme);
  };
  view.commands().On(cmd::kZoomIn, [zoom_by] { zoom_by(10); });
  view.commands().On(cmd::kZoomOut, [zoom_by] { zoom_by(-10); }).WhyNot([&view] {
    return view.screen().GetZoom() > kSmallest ? QString()
                                               : Tr("Smaller letters couldn't be read.");
  });
}

}  // namespace

void AddViewCommands(CEngView& view) {
  CommandTable& commands = view.commands();
  for (const EditCommand& command : GetEditCommands()) {
    commands.On(command.id,
                [&view, run = command.run] { Run(view.edit(), [&] { run(view.edit()); }); });
  }
  AddClipboardCommands(view);
  AddZoomCommands(view);
  commands.On(cmd::kGoTo, [&view] {
    const QRect caret = view.GetCaretArea().value_or(QRect());
    GoToAskedPlace(view.edit(), view.window(),
                   {view.viewport()->mapToGlobal(caret.topLeft()), caret.size()});
  });

  if (Command* undo = commands.Find(cmd::kUndo)) {
    undo->WhyNot([&view] {
      const bool empty = view.edit().document().Get<UndoHistory>().IsEmpty();
      return empty ? Tr("There is nothing to undo.") : QString();
    });
  }
  const auto add_switch = [&](int id, std::function<bool()> is_on) {
    if (Command* command = commands.Find(id)) command->CheckedIf(std::move(is_on));
  };
  add_switch(cmd::kBlockMark, [&view] { return view.edit().marking; });
  add_switch(cmd::kTypeText, [&view] { return view.edit().typing.plain; });
  add_switch(cmd::kInsertMode, [&view] { return view.edit().settings().insert_mode; });
  add_switch(cmd::kLetterkeys, [&view] { return AreLetterkeysOn(view.edit()); });
}

}  // namespace quorvex
