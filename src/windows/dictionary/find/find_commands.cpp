// Commands that search a dictionary window: Find, Go to, spelling and statistics.

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/language/words.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "windows/dictionary/dix_commands.h"
#include "windows/dictionary/find/find_dialog.h"
#include "windows/dictionary/find/statistics_dialog.h"
#include "windows/frame/services/dictionary_links.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {
namespace {

void OnGoTo(CDixView& view) {
  if (view.list().index().GetSort().kind == DixSortKind::kText) {
    std::string text;
    if (AskForText(str::kEnterText, text)) view.SelectEntryByText(text);
    return;
  }
  const DixEntry current = view.list().CurrentEntry().value_or(DixEntry());
  const LayoutId layout = current.GetLayout();
  const std::optional<StenoOutline> strokes =
      current.IsRedirect()
          ? StenoOutline{layout, StenoTextToKeys(current.GetRedirectTarget(), layout)}
          : AskForStrokes(&view);
  if (!strokes) return;
  DixEntry target;
  target.key = strokes->keys;
  target.SetLayout(strokes->layout);
  view.SelectEntry(target);
}

void GoToEntryNumber(DixList& list) {
  std::string number = IntToString(list.CurrentRow() + 1);
  if (AskForText(str::kEntryNumber, number)) list.SelectRow(std::max(StringToInt(number), 1) - 1);
}

void OnFind(CDixView& view) {
  CDixFindDlg dialog(&view);
  if (RunDialog(dialog)) {
    FindEntries(view.list(), dialog.search);
  } else if (dialog.result() == CDixFindDlg::kToSteno) {
    OnGoTo(view);
  } else if (dialog.result() == CDixFindDlg::kToEntryNumber) {
    GoToEntryNumber(view.list());
  }
}

EntrySpelling SpellingOf(CDixView& view) {
  return {view.list(), [](std::string_view word) { return SpellCheckWord(word); },
          [&view](const std::string& word) {
            view.ShowCurrentRow();
            SendTextToMainFrame(view.list().CurrentEntry().value_or(DixEntry()).text + "...");
            const SpellingVerdict verdict = DictionaryHelp().ask_about_word(&view, word);
            SendTextToMainFrame("");
            return verdict;
          }};
}

void OnCheckSpelling(CDixView& view) { SpellingOf(view).CheckToEnd(); }

void OnSpellWord(CDixView& view) {
  if (SpellingOf(view).CheckCurrentEntry() != EntrySpelling::Outcome::kCorrect) return;
  SendTextToMainFrame('"' + view.list().CurrentEntry()->text + "\" is correctly spelled.");
}

void OnStatistics(CDixView& view) {
  if (const auto statistics = CountEntries(view.dictionary(), GetUserSet().settings)) {
    RunDialog(CDixStatDlg(PathToQt(view.dictionary().GetPathName().stem()), *statistics, &view));
  }
}

}  // namespace

void AddFindCommands(DixCommands& commands) {
  commands.On(cmd::kFind, OnFind);
  commands.On(cmd::kGoTo, OnGoTo);
  commands.On(cmd::kCheckSpelling, OnCheckSpelling);
  commands.On(cmd::kDictionarySpelling, OnCheckSpelling);
  commands.On(cmd::kCheckWord, OnSpellWord);
  commands.On(cmd::kJobReport, OnStatistics);
}

}  // namespace quorvex
