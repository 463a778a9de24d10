#include "windows/dictionary/find/find_dialog.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "dialog_ids/dictionary.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "windows/dictionary/find/regex_dialog.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

using namespace dlg::find_entries;

CDixFindDlg::CDixFindDlg(QWidget* parent)
    : CDialogExt(dlg::kFindEntries, parent),
      steno_{kSteno, kStenoShortcuts, ReadShortcuts(GetUserSet().List(SettingsList::kStenoRegex))},
      text_{kText, kTextShortcuts, ReadShortcuts(GetUserSet().List(SettingsList::kTextRegex))} {
  SetCaptionIcon(cmd::kFind);
  Fill(steno_);
  Fill(text_);
  Bind(kNewSteno, search.new_steno);
  Bind(kNewText, search.new_text);
  OnClick(kGoToSteno, [this] { done(kToSteno); });
  OnClick(kEntryNumber, [this] { done(kToEntryNumber); });
  FocusControl(kText);
}

void CDixFindDlg::Fill(const Side& side) {
  std::vector<std::string> names;
  for (const SearchShortcut& shortcut : side.shortcuts) names.push_back(shortcut.name);
  SetItems(side.list, names);
  SetNumber(side.list, 0);
  OnDoubleClick(side.list, [this] { accept(); });
}

SearchShortcut CDixFindDlg::Chosen(const Side& side) const {
  const auto row = static_cast<std::size_t>(GetNumber(side.list));
  return row < side.shortcuts.size() ? side.shortcuts[row] : SearchShortcut();
}

CDixFindDlg::Step CDixFindDlg::MakePattern(const Side& side, std::string& pattern) {
  const SearchShortcut shortcut = Chosen(side);
  std::string typed = GetText(side.field);
  if (shortcut.Has(SearchShortcut::kBuilt)) {
    pattern = typed;
    return typed.empty() ? BuildPattern(side, shortcut.pattern) : Step::kDone;
  }
  if (typed.empty() && shortcut.Has(SearchShortcut::kTyped) && !AskForTyped(side, typed)) {
    return Step::kCancelled;
  }
  pattern = shortcut.PatternFor(typed, GetUserSet().settings.numbers.words);
  return Step::kDone;
}

/// The dialog stays open, so that the user sees the pattern that was built and confirms it.
CDixFindDlg::Step CDixFindDlg::BuildPattern(const Side& side, std::string pattern) {
  CRegexDlg builder(this);
  if (RunDialog(builder)) {
    ReplaceAll(pattern, SearchShortcut::kBuilt, builder.pattern);
    SetText(side.field, pattern);
  }
  return Step::kStayOpen;
}

bool CDixFindDlg::AskForTyped(const Side& side, std::string& typed) {
  if (&side == &text_) return AskForText(str::kEnterText, typed);
  const std::optional<StenoOutline> strokes = AskForStrokes(this);
  if (!strokes) return false;
  typed = KeysToStenoText(strokes->layout, strokes->keys, ' ');
  // Patterns for whole strokes keep their hyphens. Others are looked for inside strokes, where a
  // vowel may stand in place of the hyphen, so the hyphen is left out.
  if (!Chosen(side).Has(" ")) std::erase(typed, '-');
  return true;
}

void CDixFindDlg::accept() {
  const Step steno = MakePattern(steno_, search.steno_pattern);
  if (steno == Step::kCancelled) return reject();
  const Step text = MakePattern(text_, search.text_pattern);
  if (text == Step::kCancelled) return reject();
  if (steno == Step::kStayOpen || text == Step::kStayOpen) return;
  search.name = Chosen(steno_).name + '/' + Chosen(text_).name;
  CDialogExt::accept();
}

}  // namespace quorvex
