#include "windows/editor/spelling/analyze_dialog.h"

#include <QListWidget>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/spelling.h"
#include "document/document_registry.h"
#include "editor/spelling/vocabulary_analysis.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "string_ids/spelling.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/desktop_programs.h"
#include "windows/kit/file_picker.h"

namespace quorvex {

using namespace dlg::vocabulary_analysis;

namespace {

namespace fs = std::filesystem;

fs::path MainDictionaryPath() {
  if (const CDixDoc* open = GetMainDictionary()) return open->GetPathName();
  return GetUserSet().ResolveFolder("DIXMAIN", GetUserSet().settings.general.main_dictionary);
}

bool Holds(const CAnalyzeDlg::Paths& paths, const fs::path& path) {
  return std::ranges::find(paths, WholePath(path), WholePath) != paths.end();
}

std::string Filter(std::string_view pattern) {
  return "(" + std::string(pattern) + ")|" + std::string(pattern) + "||";
}

void ShowConflicts(const fs::path& path, const VocabularyAnalysis& analysis,
                   const CAnalyzeDlg::Paths& dictionaries) {
  auto& transcripts = DocumentRegistry::Get().transcripts;
  if (transcripts.FindOpen(path) || (PathExists(path) && !DeleteFileForced(path))) {
    ShowAlert(str::kAnalysisFileInUse, Buttons::kOk, PathText(path));
    return;
  }
  DeleteFileForced(fs::path(path).replace_extension(".elg"));
  auto transcript = transcripts.Open(path);
  if (!transcript) return;
  WriteConflicts(*transcript, analysis, dictionaries);
  GetMainFrame()->windows().Open(path);
  transcripts.Close(transcript);
}

void ShowWordList(const fs::path& path, const std::string& list) {
  if (const Result written = ReplaceFile(path, list); !written) {
    Prompts::Get().ShowText(written.reason(), Buttons::kOk);
  } else {
    ShowOnDesktop(path, str::kAnalysisWordsAreIn);
  }
}

}  // namespace

CAnalyzeDlg::CAnalyzeDlg(QWidget* parent)
    : CDialogExt(dlg::kVocabularyAnalysis, parent),
      conflicts(GetUserSet().ResolveFolder("JOB", "ANALYSIS.QVX")),
      new_words(GetUserSet().ResolveFolder("JOB", "ANALYSIS.TXT")) {
  SetCaptionIcon(cmd::kAnalyzeDocuments);
  OnClick(kAddDictionaries, [this] { AddFiles(kDictionaries, dictionaries, "dix", "*.dix"); });
  OnClick(kAddDocuments, [this] { AddFiles(kDocuments, documents, "", "*.qvx;*.txt"); });
  OnClick(kRemoveDictionary, [this] { RemoveFile(kDictionaries, dictionaries); });
  OnClick(kRemoveDocument, [this] { RemoveFile(kDocuments, documents); });
  OnClick(kChooseConflicts, [this] { ChooseOutput(conflicts, "qvx"); });
  OnClick(kChooseNewWords, [this] { ChooseOutput(new_words, "txt"); });
  Require(kChooseConflicts, [this] { return dictionaries.empty() || MayWrite(conflicts); });
  Require(kChooseNewWords, [this] { return MayWrite(new_words); });
  ShowPaths();
}

void CAnalyzeDlg::ShowPaths() {
  SetText(kConflicts, conflicts);
  SetText(kNewWords, new_words);
}

void CAnalyzeDlg::AddFiles(int list, Paths& paths, std::string_view extension,
                           std::string_view pattern) {
  CFilePicker picker(CFilePicker::kOpen, extension, {},
                     CFilePicker::kAllowMultiSelect | CFilePicker::kFileMustExist, Filter(pattern),
                     this);
  picker.SetFolder("JOB");
  if (!RunDialog(picker)) return;
  for (const fs::path& path : picker.GetFilePaths()) {
    if (Holds({MainDictionaryPath()}, path)) {
      ShowAlert(str::kMainDictionaryNotAllowed);
    } else if (!Holds(paths, path)) {
      paths.push_back(path);
      Control<QListWidget>(list).addItem(PathToQt(path.filename()));
    }
  }
}

void CAnalyzeDlg::RemoveFile(int list, Paths& paths) {
  const std::vector<int> rows = GetSelectedRows(list);
  if (rows.empty()) return;
  paths.erase(paths.begin() + rows.front());
  delete Control<QListWidget>(list).takeItem(rows.front());
}

void CAnalyzeDlg::ChooseOutput(fs::path& path, std::string_view extension) {
  CFilePicker picker(CFilePicker::kSave, extension, {}, CFilePicker::kCallerAsksAboutExisting,
                     Filter("*." + std::string(extension)), this);
  picker.SetFolder("JOB");
  if (!RunDialog(picker) || !MayWrite(picker.GetFilePath())) return;
  if (PathExists(picker.GetFilePath()) &&
      ShowAlert(str::kAnalysisReplacesFile, Buttons::kYesNoSafe, PathText(picker.GetFilePath())) !=
          Answer::kYes) {
    return;
  }
  path = picker.GetFilePath();
  ShowPaths();
}

bool CAnalyzeDlg::MayWrite(const fs::path& path) const {
  const DocumentRegistry& open = DocumentRegistry::Get();
  const bool is_in_use = Holds(documents, path) || Holds(dictionaries, path) ||
                         open.transcripts.FindOpen(path) || open.notes.FindOpen(path) ||
                         open.dictionaries.FindOpen(path);
  if (is_in_use) ShowAlert(str::kAnalysisFileInUse, Buttons::kOk, PathText(path));
  return !is_in_use;
}

void CAnalyzeDlg::RunAnalysis() const {
  Paths all = dictionaries;
  all.insert(all.begin(), MainDictionaryPath());
  const VocabularyAnalysis analysis = AnalyzeVocabulary(documents, all);
  std::string unread;
  for (const fs::path& path : analysis.unread) unread += PathText(path.filename()) + "\n";
  if (!unread.empty()) ShowAlert(str::kAnalysisSkippedFiles, Buttons::kOk, unread);
  if (!dictionaries.empty()) ShowConflicts(conflicts, analysis, all);
  if (!analysis.word_list.empty()) {
    ShowWordList(new_words, analysis.word_list);
  } else if (dictionaries.empty()) {
    SendTextToMainFrame(LoadResString(str::kAnalysisFoundNothing));
  }
}

}  // namespace quorvex
