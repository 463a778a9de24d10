#include "windows/dictionary/entry/review_dialog.h"

#include "command_ids.h"
#include "core/files/paths.h"
#include "dialog_ids/dictionary.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"

namespace quorvex {
namespace {

using namespace dlg::review_dictionaries;

CDixDoc* SessionDictionary(const CEngDoc* document) {
  const CTranThread* session = document ? GetTranslationSession(*document) : nullptr;
  return session ? session->session_dictionary() : nullptr;
}

bool IsMainDictionary(const std::filesystem::path& file) {
  const CDixDoc* main = GetMainDictionary();
  std::error_code error;
  return main && std::filesystem::equivalent(main->GetPathName(), file, error);
}

}  // namespace

CReviewDlg::CReviewDlg(CEngDoc* document, const DixEntry& entry, QWidget* parent)
    : CDialogExt(dlg::kReviewDictionaries, parent),
      review_(entry, DocumentRegistry::Get().dictionaries,
              [document] { return SessionDictionary(document); }) {
  SetCaptionIcon(cmd::kOpenDictionary);
  document ? LookIntoJob(*document) : OnSearchAll();
  for (const int button : {kDeleteCurrent, kDeleteOthers}) {
    EnableWhen(button, [this] { return GetNumber(kLines) >= 0; });
  }
  OnClick(kSearchAll, [this] { OnSearchAll(); });
  OnClick(kDeleteCurrent, [this] {
    review_.DeleteLine(ChosenLine());
    FillList();
  });
  OnClick(kDeleteOthers, [this] {
    review_.DeleteAllExcept(ChosenLine());
    reject();
  });
  OnClick(kDeleteAll, [this] {
    review_.DeleteAllExcept(review_.lines().size());
    reject();
  });
}

std::size_t CReviewDlg::ChosenLine() const { return static_cast<std::size_t>(GetNumber(kLines)); }

std::optional<std::string> CReviewDlg::GetChosenText() const {
  if (ChosenLine() >= review_.lines().size()) return {};
  return review_.lines()[ChosenLine()].text;
}

void CReviewDlg::LookIntoMain() {
  review_.LookIntoMain(GetFileBaseName(GetUserSet().settings.general.main_dictionary),
                       GetMainDictionary);
}

void CReviewDlg::LookIntoJob(CEngDoc& document) {
  LookIntoMain();
  review_.LookIntoSession();
  const std::vector<JobDictionaryRef> listed = document.header().dictionaries;
  for (std::size_t i = 0; i < listed.size(); ++i) {
    if (listed[i].name.empty()) continue;
    const std::filesystem::path file = GetJobDictionaryPath(document, static_cast<int>(i), 0);
    if (!IsMainDictionary(file)) review_.LookIntoFile(listed[i].name, file);
  }
  FillList();
}

void CReviewDlg::OnSearchAll() {
  review_.Clear();
  LookIntoMain();
  for (const std::filesystem::path& file : FindFiles(GetUserSet().ResolveFolder("DIX"), "*.dix")) {
    // The dictionary of a running translation must not be opened here, since that would empty it.
    const bool is_session = file.native().find(CDixDoc::kSessionMark) != std::string::npos;
    if (!is_session && !IsMainDictionary(file)) review_.LookIntoFile(PathText(file.stem()), file);
  }
  FillList();
}

void CReviewDlg::FillList() {
  std::vector<std::string> lines;
  for (const KeyReview::Line& line : review_.lines()) lines.push_back(line.prefix + line.text);
  SetItems(kLines, lines);
  SetNumber(kLines, lines.empty() ? -1 : 0);
}

std::optional<std::string> DialogReviewer::ReviewEntry(QWidget* parent, const DixEntry& entry,
                                                       CEngDoc* document) {
  CReviewDlg dialog(document, entry, parent);
  if (document && dialog.IsEmpty()) {
    SendTextToMainFrame("No dictionary of this job has these strokes.");
    return {};
  }
  return RunDialog(dialog) ? dialog.GetChosenText() : std::nullopt;
}

}  // namespace quorvex
