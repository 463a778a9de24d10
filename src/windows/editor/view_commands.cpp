#include <QApplication>
#include <QClipboard>
#include <QMimeData>

#include "command_ids.h"
#include "core/resources.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/edit_commands.h"
#include "string_ids/core.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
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

QString WhyNotPaste(CEngChildFrame&) {
  const QMimeData* data = QApplication::clipboard()->mimeData();
  const bool has_text = data != nullptr && (data->hasFormat(MimeType()) || data->hasText());
  return has_text ? QString() : Tr("There is no text on the clipboard.");
}

std::optional<std::filesystem::path> PickBlockFile(CEngView& view, CFilePicker::Mode mode,
                                                   const char* folder, unsigned flags) {
  CFilePicker picker(mode, "qvx", {}, flags, LoadResString(str::kTranscriptFilter), view.window());
  picker.SetFolder(folder);
  if (!RunDialog(picker)) return std::nullopt;
  return picker.GetFilePath();
}

void AskAndWriteBlock(CEngView& view) {
  const auto file =
      PickBlockFile(view, CFilePicker::kSave, "BLOCKWRITE", CFilePicker::kCallerAsksAboutExisting);
  if (file) WriteBlock(view.edit(), *file, true);
}

void AskAndSeparateBlock(CEngView& view) {
  const auto file =
      PickBlockFile(view, CFilePicker::kOpen, "BLOCKWRITE", CFilePicker::kCreatePrompt);
  if (file) SeparateBlock(view.edit(), *file);
}

void AskAndReadBlock(CEngView& view) {
  const auto file =
      PickBlockFile(view, CFilePicker::kOpen, "BLOCKREAD", CFilePicker::kFileMustExist);
  if (file) ReadBlock(view.edit(), *file);
}

void AddBlockCommands(EditorCommands& editor) {
  editor.OnEdit(cmd::kCopy, [](EditSession& edit) { CopyBlock(edit, PutOnClipboard); })
      .WhyNot(WhyNoBlock);
  editor.OnEdit(cmd::kCut, [](EditSession& edit) { CutBlock(edit, PutOnClipboard); })
      .WhyNot(WhyNoBlock);
  editor.OnEdit(cmd::kPaste, [](EditSession& edit) { PasteBlock(edit, TakeFromClipboard()); })
      .WhyNot(WhyNotPaste);
  editor.OnView(cmd::kWriteBlock, AskAndWriteBlock).WhyNot(WhyNoBlock);
  editor.OnView(cmd::kSeparateBlock, AskAndSeparateBlock).WhyNot(WhyNoBlock);
  editor.OnView(cmd::kReadBlock, AskAndReadBlock);
}

constexpr int kSmallestZoom = 10;  // percent
constexpr int kZoomStep = 10;

void ZoomBy(CEngView& view, int percent) {
  ColorScheme scheme = view.screen().scheme();
  scheme.zoom = std::max(view.screen().GetZoom() + percent, kSmallestZoom);
  scheme.zoom_type = 0;
  view.SetScheme(scheme);
}

QString WhyNotSmaller(CEngChildFrame& window) {
  const bool can_shrink = window.active_view().screen().GetZoom() > kSmallestZoom;
  return can_shrink ? QString() : Tr("Smaller letters couldn't be read.");
}

QString WhyNoUndo(CEngChildFrame& window) {
  const bool is_empty = window.transcript()->Get<UndoHistory>().IsEmpty();
  return is_empty ? Tr("There is nothing to undo.") : QString();
}

QString WhyNoOutput(CEngChildFrame& window) {
  const CTranThread* const session = GetTranslationSession(*window.transcript());
  const bool is_sending = session && session->IsSendingOutput();
  return is_sending ? QString() : Tr("Nothing is being sent to a realtime output.");
}

void AddEditCommand(EditorCommands& editor, const EditCommand& command) {
  auto added = editor.OnEdit(command.id, command.run);
  if (command.needs == EditCommand::kBlock) added.WhyNot(WhyNoBlock);
  if (command.needs == EditCommand::kStepToUndo) added.WhyNot(WhyNoUndo);
  if (command.needs == EditCommand::kOutput) added.WhyNot(WhyNoOutput);
  if (!command.is_on) return;
  added.CheckedIf([is_on = command.is_on](CEngChildFrame& window) { return is_on(window.edit()); });
}

}  // namespace

void AddViewCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  for (const EditCommand& command : GetEditCommands()) AddEditCommand(editor, command);
  AddBlockCommands(editor);
  editor.OnView(cmd::kZoomIn, [](CEngView& view) { ZoomBy(view, kZoomStep); });
  editor.OnView(cmd::kZoomOut, [](CEngView& view) { ZoomBy(view, -kZoomStep); })
      .WhyNot(WhyNotSmaller);
  editor.On(cmd::kGoTo, [](CEngChildFrame& window) {
    GoToAskedPlace(window.edit(), window.window(), window.GetCaretLine());
  });
}

}  // namespace quorvex
