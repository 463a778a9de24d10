#include <QApplication>
#include <QClipboard>
#include <QMimeData>

#include "command_ids.h"
#include "core/resources.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/last_cut.h"
#include "editor/edit_commands.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/go_to_dialog.h"
#include "windows/frame/notices.h"
#include "windows/frame/pump.h"
#include "windows/kit/alert_text.h"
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

void Cut(EditSession& edit, LastCut& last_cut) {
  ClipboardBlock cut;
  const bool is_gone = CutBlock(edit, [&cut](const ClipboardBlock& block) {
    cut = block;
    return PutOnClipboard(block);
  });
  if (is_gone) last_cut.NoteCut(edit.document(), cut);
}

void Paste(EditSession& edit, LastCut& last_cut) {
  const ClipboardBlock block = TakeFromClipboard();
  const std::uint64_t revision = edit.document().revision();
  PasteBlock(edit, block);
  if (edit.document().revision() != revision) last_cut.NotePaste(edit.document(), block);
}

/// The clipboard has gone with the program when that was killed, and with it what was cut out and
/// not pasted yet.
void BringBackCut(CMainFrame& frame, LastCut& last_cut) {
  const auto left = last_cut.KeepIn(GetUserSet().ResolveFolder("LOG") / ".last-cut");
  if (!left) return;
  PutOnClipboard(*left);
  constexpr int kFirstWords = 80;
  const std::string words = NameFromQt(ToQt(left->text).simplified().left(kFirstWords));
  Notices(frame).Show(str::kCutIsOnClipboard,
                      ReadAlert(LoadResString(str::kCutIsOnClipboard), words));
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

void AddBlockCommands(CMainFrame& frame, EditorCommands& editor) {
  LastCut& last_cut = frame.services().Keep<LastCut>();
  frame.AddStage({"Bring back what was cut", Doing([&] { BringBackCut(frame, last_cut); }), {}});
  frame.pump().AddStep("Cutting and pasting", [&last_cut] { last_cut.Pump(); });
  QObject::connect(&frame, &CMainFrame::CloseRequested, &frame, [&last_cut] { last_cut.Drop(); });

  editor.OnEdit(cmd::kCopy, [](EditSession& edit) { CopyBlock(edit, PutOnClipboard); })
      .WhyNot(WhyNoBlock);
  editor.OnEdit(cmd::kCut, [&last_cut](EditSession& edit) { Cut(edit, last_cut); })
      .WhyNot(WhyNoBlock);
  editor.OnEdit(cmd::kPaste, [&last_cut](EditSession& edit) { Paste(edit, last_cut); })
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
  AddBlockCommands(frame, editor);
  editor.OnView(cmd::kZoomIn, [](CEngView& view) { ZoomBy(view, kZoomStep); });
  editor.OnView(cmd::kZoomOut, [](CEngView& view) { ZoomBy(view, -kZoomStep); })
      .WhyNot(WhyNotSmaller);
  editor.On(cmd::kGoTo, [](CEngChildFrame& window) {
    GoToAskedPlace(window.edit(), window.window(), window.GetCaretLine());
  });
}

}  // namespace quorvex
