#include "windows/interchange/interchange_part.h"

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "editor/blocks/inserted_transcript.h"
#include "editor/edit_session.h"
#include "interchange/dictionaries/dictionary_export.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/older/older_transcript_reader.h"
#include "interchange/transcripts/transcript_export.h"
#include "interchange/transcripts/transcript_import.h"
#include "jobs/delivery/export_notice.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"
#include "windows/dictionary/starter_dictionary.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/program_host.h"
#include "windows/frame/services/dictionary_links.h"
#include "windows/interchange/ascii_import_dialog.h"
#include "windows/interchange/job_report_dialog.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/pick_lists.h"
#include "windows/kit/run_dialog.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

void OnImportFile(CEngView& view) {
  CFilePicker picker(CFilePicker::kOpen, "rtf", {}, CFilePicker::kFileMustExist,
                     FindString(str::kTextImportFilter), &view);
  picker.SetFolder("IMPORT");
  picker.SetHelpTopic(str::kTextImportFilter);
  if (!RunDialog(picker)) return;
  const fs::path file = picker.GetFilePath();
  EditSession& edit = view.edit();
  const auto imported = ReadTranscriptFile(file, edit.document(), [&](TextImportOptions& options) {
    return RunDialog(CAscInDlg(options, &view));
  });
  if (!imported) return;
  InsertTranscript(edit, nullptr, [&](CDocHandle& at, const InsertOptions& options) {
    const bool is_in_front = at.IsBeforeParagraphStart() || at.IsAtParagraphTextStart();
    if (IsRtfFile(file) && !is_in_front) at.MoveToParagraphEnd();
    if (IsVersion8Transcript(file)) at.MoveToDocumentEnd();
    imported->InsertAt(at, options);
    return false;
  });
  if (IsVersion8Transcript(file)) edit.Move([&] { edit.cursor.MoveToDocumentStart(); });
  if (imported->stopped_short) ShowAlert(str::kImportStoppedShort, Buttons::kOk, PathText(file));
}

void OnExportFile(CEngView& view, const RealtimeOutputs* outputs) {
  EditSession& edit = view.edit();
  CFilePicker picker(CFilePicker::kSave, "rtf", PathText(edit.document().GetPath().stem()), 0,
                     FindString(str::kTextExportFilter), &view);
  const fs::path offered = GetFolderFor(edit.document().GetPath(), "EXPORT");
  picker.SetFolder(PathText(offered));
  picker.SetHelpTopic(str::kTextExportFilter);
  if (!RunDialog(picker)) return;
  const fs::path chosen = picker.GetFilePath().parent_path();
  if (chosen != offered) edit.user().SetNamedFolder("EXPORT", chosen);

  const ExportRange range = edit.block.IsEmpty()
                                ? ExportRange(edit.document())
                                : ExportRange(edit.block.start(), edit.block.end());
  ExportNotice notice;
  if (ExportTranscript(
          range, {picker.GetFilePath(), outputs, MakeFormatPicker(&view), &notice.lost_letters},
          edit.user())) {
    notice.Add(range.start, range.end);
    edit.Move([&] { edit.ClearBlock(); });
    notice.Tell();
  }
}

void LinkDictionaries(DictionaryLinks& links) {
  links.import_file = [](CDixDoc& dictionary, const fs::path& file) {
    const LayoutId layout = GetUserSet().settings.translation.writer_language;
    ImportDictionary(dictionary, file, DocumentRegistry::Get().dictionaries,
                     {.layout = layout, .first_entries = StarterEntries()});
  };
  links.export_rows = [](CDixDoc& dictionary, DixSortIndex& rows, const fs::path& file, int format,
                         const std::string& start_key) {
    ExportDictionary(dictionary, {file, static_cast<DixExportFormat>(format), &rows, start_key},
                     GetUserSet(), DocumentRegistry::Get().dictionaries);
  };
}

}  // namespace

PickFormats MakeFormatPicker(QWidget* parent) {
  return [parent](const std::vector<std::string>& names, std::vector<unsigned>& rows) {
    CPickMultiDlg dialog(names, rows, FindString(str::kWhichParagraphsToExport), parent);
    if (!RunDialog(dialog)) return false;
    rows = dialog.selected;
    return true;
  };
}

void AddInterchangePart(CMainFrame& frame) {
  DocumentRegistry::Get().hooks.read_older_transcript = ReadOlderTranscript;
  LinkDictionaries(GetDictionaryLinks(frame.services()));
  EditorCommands editor(frame);
  editor.OnView(cmd::kImportFile, OnImportFile);
  editor.OnView(cmd::kExportFile,
                [&frame](CEngView& view) { OnExportFile(view, frame.host().outputs()); });
  editor.On(cmd::kJobReport, CStatsDlg::ShowFor);
}

}  // namespace quorvex
