// Commands that move entries between a dictionary window and other files.

#include "command_ids.h"
#include "core/files/paths.h"
#include "dictionary/dix_merge.h"
#include "dictionary/editing/dix_transfer.h"
#include "dictionary/editing/entry_edits.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "windows/dictionary/dix_commands.h"
#include "windows/dictionary/options/export_dialog.h"
#include "windows/frame/services/dictionary_links.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

DixRegistry& Dictionaries() { return DocumentRegistry::Get().dictionaries; }

std::optional<fs::path> PickDictionary(CDixView& view, const fs::path& offered, unsigned flags,
                                       std::string_view title = {}) {
  CFilePicker picker(CFilePicker::kOpen, "dix", PathText(offered),
                     flags | CFilePicker::kNothingSelected, "Dictionary (*.dix)|*.dix||", &view);
  picker.SetFolder("DIX");
  picker.SetHelpTopic(str::kDictionaryImportFilter);
  if (!title.empty()) picker.SetTitle(title);
  if (!RunDialog(picker)) return {};
  return picker.GetFilePath();
}

void OnReadDictionary(CDixView& view) {
  CFilePicker picker(
      CFilePicker::kOpen, "dix", {},
      CFilePicker::kAllowMultiSelect | CFilePicker::kFileMustExist | CFilePicker::kNothingSelected,
      FindString(str::kDictionaryImportFilter), &view);
  picker.SetFolder("DIX");
  picker.SetHelpTopic(str::kDictionaryImportFilter);
  if (!RunDialog(picker)) return;
  CDixDoc& dictionary = view.dictionary();
  for (const fs::path& file : picker.GetFilePaths()) {
    if (RefuseOwnFile(dictionary, file)) break;
    const UndoGroup group(dictionary);
    DictionaryHelp().import_file(dictionary, file);
  }
  dictionary.UpdateAllViews();
}

void OnWriteDictionary(CDixView& view, Transfer transfer) {
  const auto file = PickDictionary(view, view.transfer_file, CFilePicker::kCreatePrompt);
  if (!file) return;
  view.transfer_file = KindOfFile(*file) == DocumentKind::kDictionary
                           ? *file
                           : StoredPath(SetFileExtension(PathText(*file), "dix"));
  WriteSelection(view.list(), view.transfer_file, transfer, Dictionaries());
}

void OnEditPaste(CDixView& view) {
  view.list().NoteEditPoint();
  const UndoGroup group(view.dictionary());
  MergeDictionary(view.dictionary(), ClipboardDictionary(), Dictionaries());
  view.dictionary().UpdateAllViews();
}

void OnUnmerge(CDixView& view) {
  const std::string title = LoadResString(str::kPickToUnmerge);
  if (const auto file = PickDictionary(view, {}, CFilePicker::kFileMustExist, title)) {
    UnmergeDictionary(view.dictionary(), *file, Dictionaries());
  }
}

std::optional<fs::path> ChooseExportFile(CDixView& view, CDixExportDlg::Format format) {
  CUserSet& user = GetUserSet();
  if (format == CDixExportDlg::kStentura) return user.ResolveFolder("EXPORT", "Stentura.RTF");
  const char* extension = format == CDixExportDlg::kRtf             ? "RTF"
                          : format == CDixExportDlg::kExtendedSteno ? "DIX"
                                                                    : "TXT";
  CFilePicker picker(CFilePicker::kSave, extension,
                     PathText(view.dictionary().GetPathName().stem()), 0, {}, &view);
  picker.SetFolder("EXPORT");
  picker.SetHelpTopic(str::kDictionaryImportFilter);
  if (!RunDialog(picker) || RefuseOwnFile(view.dictionary(), picker.GetFilePath())) return {};
  user.SetNamedFolder("EXPORT", picker.GetFilePath().parent_path());
  return picker.GetFilePath();
}

void OnExport(CDixView& view) {
  CDixExportDlg dialog(&view);
  if (!RunDialog(dialog)) return;
  if (const std::optional<fs::path> file = ChooseExportFile(view, dialog.format)) {
    DictionaryHelp().export_rows(view.dictionary(), view.list().index(), *file, dialog.format,
                                 dialog.start_key);
  }
}

}  // namespace

void AddTransferCommands(DixCommands& commands) {
  for (const int id : {cmd::kReadBlock, cmd::kImportFile}) commands.On(id, OnReadDictionary);
  commands.OnMarked(cmd::kWriteBlock,
                    [](CDixView& view) { OnWriteDictionary(view, Transfer::kCopy); });
  commands.OnMarked(cmd::kSeparateBlock,
                    [](CDixView& view) { OnWriteDictionary(view, Transfer::kMove); });
  commands.OnMarked(
      cmd::kCopy, [](CDixView& view) { WriteSelectionToClipboard(view.list(), Transfer::kCopy); });
  commands.OnMarked(
      cmd::kCut, [](CDixView& view) { WriteSelectionToClipboard(view.list(), Transfer::kMove); });
  commands.On(cmd::kPaste, OnEditPaste).WhyNot([](CDixChildFrame&) {
    return PathExists(ClipboardDictionary()) ? QString()
                                             : CDixView::tr("No entries have been copied.");
  });
  commands.On(cmd::kUnglobal, OnUnmerge).Called(CDixView::tr("Un&merge.."));
  for (const int id : {cmd::kExportFile, cmd::kCreateAscii}) commands.On(id, OnExport);
}

}  // namespace quorvex
