#include <QPointer>

#include "command_ids.h"
#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "editor/spelling/lang_tran.h"
#include "editor/spelling/spelling_check.h"
#include "settings/user_set.h"
#include "translation/tran_thread.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/spelling/analyze_dialog.h"
#include "windows/editor/spelling/list_errors_dialog.h"
#include "windows/editor/spelling/spell_dialog.h"
#include "windows/frame/services/written_text_listener.h"

namespace quorvex {
namespace {

void OnSpellCheck(CEngChildFrame& window) {
  auto* dialog = window.active_view().findChild<CSpellDlg*>();
  if (!dialog) dialog = new CSpellDlg(window);
  dialog->isVisible() ? dialog->TogglePause() : dialog->Start();
}

void OnSpellWord(CEngChildFrame& window) {
  const QPointer view(&window.active_view());
  const SpellingCheck::WordVerdict verdict = view->edit().Get<SpellingCheck>().CheckWord();
  if (!verdict.fault) {
    if (verdict.text.empty()) return;
    return SendTextToMainFrame(WStringToStdString(verdict.text) +
                               LoadResString(str::kIsCorrectSuffix));
  }
  const std::optional<SpellChoice> choice = AskAboutFault(window, *verdict.fault);
  if (view && choice && ChangesText(choice->action))
    CarryOut(view->edit(), *verdict.fault, *choice);
  if (view) view->edit().Move([&] { view->edit().ClearBlock(); });
}

void OnListErrors(CEngChildFrame& window) {
  for (auto* old : window.active_view().findChildren<CListSpellDlg*>()) old->close();
  (new CListSpellDlg(window))->show();
}

class FrenchText final : public QObject, public WrittenTextListener {
 public:
  explicit FrenchText(ProgramHost& host) {
    connect(&host, &ProgramHost::SessionStarted, this, [this](const CTranThread& session) {
      if (GetUserSet().settings.translation.language != kFrench) return;
      if (auto* module = FindService<LanguageModule>()) binding_.Initialize(*module);
      binding_.AddDocument(session.document());
    });
    connect(&host, &ProgramHost::SessionEnded, this,
            [this](const CTranThread& session) { binding_.RemoveDocument(session.document()); });
  }

  void OnCharacterWritten(char character, int following) override {
    binding_.Register(character, following);
  }

 private:
  CLangTran binding_;
};

}  // namespace

void AddSpellingCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.On(cmd::kCheckSpelling, OnSpellCheck);
  editor.On(cmd::kCheckWord, OnSpellWord);
  editor.On(cmd::kListErrors, OnListErrors);
  frame.commands().On(cmd::kAnalyzeDocuments, [&frame] {
    // Users who dictate get the same analysis, since the speech recogniser has no window of its own
    // for it.
    CAnalyzeDlg dialog(&frame);
    if (RunDialog(dialog)) dialog.RunAnalysis();
  });
  frame.services().Offer<WrittenTextListener>(frame.services().Keep<FrenchText>(frame.host()));
}

}  // namespace quorvex
