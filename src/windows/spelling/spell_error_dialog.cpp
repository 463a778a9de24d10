#include "windows/spelling/spell_error_dialog.h"

#include <QKeyEvent>
#include <QListWidget>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dialog_ids/spelling.h"
#include "settings/rules/spelling_exceptions.h"
#include "settings/user_set.h"
#include "spelling/alternatives.h"
#include "spelling/definitions/definition_text.h"
#include "spelling/speller.h"
#include "string_ids/core.h"
#include "windows/kit/style.h"
#include "windows/spelling/definitions_dialog.h"
#include "windows/spelling/web_search.h"

namespace quorvex {

using namespace dlg::document_error;

namespace {

constexpr std::size_t kNumberedLines = 9;
constexpr std::string_view kPunctuationLines[] = {
    ", (comma)",  ".  (period)", "?  (question mark)", "-- (dash)", "; (semi-colon)",
    ":  (colon)", " (space)"};

void SaveGrammarData(LanguageRules rules) {
  CUserSet& user = GetUserSet();
  const std::string& name = user.settings.general.grammar_data;
  const auto file = name.empty() ? user.program_folder() / "WORDPART.DAT" : StoredPath(name);
  if (ReplaceFile(file, rules.grammar_data)) return user.ConfigureSpeller();
  SetLanguageRules(std::move(rules));
  ShowAlert(str::kGrammarDataNotSaved);
}

void EditWordClass(const std::string& word) {
  std::string digits = ClassToDigits(GuessWordClass(word));
  if (digits.empty() || !AskForText(str::kEnterText, digits, "PoS for " + word + ":")) return;
  LanguageRules rules = GetLanguageRules();
  const int word_class = DigitsToClass(digits);
  if (word_class != 0 && SetWordClass(rules.grammar_data, word, word_class)) {
    SaveGrammarData(std::move(rules));
  }
}

}  // namespace

CSpellErrorDlg::CSpellErrorDlg(FaultKind kind, const std::u16string& text, QWidget* parent)
    : CDialogExt(dlg::kDocumentError, parent), kind_(kind), text_(text) {
  const bool is_spelling = kind == FaultKind::kSpelling;
  setWindowTitle(ResourceText(static_cast<int>(kind)));
  SetCaptionIcon(cmd::kCheckSpelling);
  SetText(kReplacement, text);
  OfferLines();
  ConnectControls();
  EnableControl(kChangeAll, is_spelling);
  EnableControl(kIgnoreAll, is_spelling);
  MakeDefault(is_spelling ? kIgnoreAll : dlg::kOk);
  FocusControl(is_spelling ? kReplacement : kSuggestions);
}

void CSpellErrorDlg::AskWeb() {
  if (kind_ != FaultKind::kSpelling) return;
  AskWebForSpellings(text_, *this, [this](const auto& words) { AddWebSuggestions(words); });
}

void CSpellErrorDlg::OfferNoCheckActions() {
  EnableControl(kGlobal, false);
  EnableControl(kPause, false);
}

void CSpellErrorDlg::ConnectControls() {
  // The selection is followed and not the current row: the list gets a current row as soon as it
  // has the keyboard, which isn't a choice yet.
  connect(&Control<QListWidget>(kSuggestions), &QListWidget::itemSelectionChanged, this,
          [this] { OnSelectSuggestion(); });
  Control(kSuggestions).installEventFilter(this);
  OnDoubleClick(kSuggestions, [this] { Change(); });
  OnUserChange(kReplacement, [this] { OnReplaceEdited(); });
  OnClick(kIgnoreAll, [this] {
    AddWordToSpellDictionary("ignore", WStringToStdString(TextToAccept()));
    Finish(SpellAction::kIgnoreAll);
  });
  OnClick(kChange, [this] { Change(); });
  OnClick(kChangeAll, [this] {
    if (!is_edited_ && GetSelectedRows(kSuggestions).empty()) SelectLine(0);
    Finish(SpellAction::kChangeAll);
  });
  OnClick(kAdd, [this] { Add(); });
  OnClick(kDelete, [this] { Delete(); });
  OnClick(kDefinition, [this] { ShowDefinition(); });
  OnClick(kGlobal, [this] { Finish(SpellAction::kGlobal); });
  OnClick(kPause, [this] { Finish(SpellAction::kPause); });
}

// The list ----------------------------------------------------------------------------------------

void CSpellErrorDlg::OfferLines() {
  if (kind_ == FaultKind::kSpelling) {
    for (const std::string& word : SuggestSpellings(WStringToStdString(text_))) AddSuggestion(word);
  } else if (kind_ == FaultKind::kPunctuation) {
    for (const std::string_view line : kPunctuationLines) {
      AddLine({std::string(line), std::string(line.substr(0, line.find('(')))});
    }
  } else if (IsParagraphFault(kind_)) {
    OfferParagraphChanges();
  }
}

void CSpellErrorDlg::OfferParagraphChanges() {
  const auto offer = [this](const char* text, ParagraphChoice paragraph) {
    AddLine({text, text, SpellAction::kParagraph, paragraph});
  };
  if (kind_ != FaultKind::kEmptyParagraph) {
    offer("New paragraph  ", ParagraphChoice::kNewParagraph);
    if (kind_ == FaultKind::kDoubleQuestion) offer("Answer  ", ParagraphChoice::kAnswer);
    if (kind_ == FaultKind::kDoubleAnswer) offer("Question  ", ParagraphChoice::kQuestion);
    offer("Speaker  ", ParagraphChoice::kSpeaker);
  }
  offer("Change paragraph type  ", ParagraphChoice::kAskForType);
  AddLine({"Join paragraphs  ", "Join paragraphs  ", SpellAction::kDelete});
}

void CSpellErrorDlg::AddSuggestion(const std::string& word, bool is_from_web) {
  const bool has_number = lines_.size() < kNumberedLines;
  AddLine({.shown = has_number ? IntToString(std::ssize(lines_) + 1) + ": " + word : word,
           .replacement = word,
           .is_from_web = is_from_web});
}

void CSpellErrorDlg::AddWebSuggestions(const std::vector<std::string>& words) {
  for (std::string word : words) {
    if (!text_.empty() && IsUpperLetter(text_.front())) word.front() = ToUpperChar(word.front());
    if (std::ranges::find(lines_, word, &Line::replacement) != lines_.end()) continue;
    if (lines_.empty() || !lines_.back().is_from_web) {
      AddLine({.shown = "  from Google:", .replacement = word, .is_from_web = true});
    }
    AddSuggestion(word, true);
  }
}

void CSpellErrorDlg::AddLine(Line line) {
  Control<QListWidget>(kSuggestions).addItem(ToQt(line.shown));
  lines_.push_back(std::move(line));
}

void CSpellErrorDlg::SelectLine(int row) {
  if (row < 0 || row >= std::ssize(lines_)) return;
  Control<QListWidget>(kSuggestions).setCurrentRow(row, QItemSelectionModel::ClearAndSelect);
  OnSelectSuggestion();
}

void CSpellErrorDlg::OnSelectSuggestion() {
  const std::vector<int> rows = GetSelectedRows(kSuggestions);
  if (rows.empty()) return;
  const Line& line = lines_[rows.front()];
  SetText(kReplacement, line.replacement);
  is_edited_ = false;
  EnableControl(kDelete, !line.is_from_web);
  MakeDefault(kChange);
}

void CSpellErrorDlg::OnReplaceEdited() {
  is_edited_ = true;
  MakeDefault(kChange);
  const std::string typed = GetText(kReplacement);
  const int number = typed.size() == 1 ? StringToInt(typed) : 0;
  if (number < 1 || number > std::ssize(lines_)) return;
  SelectLine(number - 1);
  Change();
}

void CSpellErrorDlg::MakeDefault(int button) { quorvex::MakeDefault(Control<QPushButton>(button)); }

/// When no line is selected, the first arrow key selects the first line. The list itself would move
/// on from there and skip it.
bool CSpellErrorDlg::eventFilter(QObject* watched, QEvent* event) {
  const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
  const bool moves = key == Qt::Key_Home || key == Qt::Key_Up || key == Qt::Key_Down;
  if (!moves || !GetSelectedRows(kSuggestions).empty()) {
    return CDialogExt::eventFilter(watched, event);
  }
  SelectLine(0);
  return true;
}

void CSpellErrorDlg::keyPressEvent(QKeyEvent* event) {
  const int step = event->key() == Qt::Key_Down ? 1 : event->key() == Qt::Key_Up ? -1 : 0;
  if (step == 0) return CDialogExt::keyPressEvent(event);
  const std::vector<int> rows = GetSelectedRows(kSuggestions);
  SelectLine(rows.empty() ? 0 : rows.front() + step);
  if (Control(kReplacement).hasFocus()) FocusControl(kReplacement);
}

// The buttons -------------------------------------------------------------------------------------

void CSpellErrorDlg::accept() { Finish(SpellAction::kIgnore); }

/// The word that is ignored or added to a list. That is the word of the text, not a suggestion that
/// the user has only looked at, unless the user has edited it.
std::u16string CSpellErrorDlg::TextToAccept() const {
  return is_edited_ ? GetWideText(kReplacement) : text_;
}

void CSpellErrorDlg::Finish(SpellAction action) {
  const bool takes_suggestion = action == SpellAction::kChange || action == SpellAction::kChangeAll;
  choice.action = action;
  choice.replacement = takes_suggestion ? GetWideText(kReplacement) : TextToAccept();
  CDialogExt::accept();
}

void CSpellErrorDlg::Change() {
  const bool needs_line = IsParagraphFault(kind_) || !is_edited_;
  if (needs_line && GetSelectedRows(kSuggestions).empty()) SelectLine(0);
  if (!IsParagraphFault(kind_)) return Finish(SpellAction::kChange);
  const Line& line = lines_[GetSelectedRows(kSuggestions).front()];
  choice.paragraph = line.paragraph;
  Finish(line.action);
}

void CSpellErrorDlg::Add() {
  const std::string text = WStringToStdString(TextToAccept());
  if (kind_ == FaultKind::kSpelling) {
    AddWordToSpellDictionary("personal", text);
  } else if (!IsParagraphFault(kind_)) {
    AcceptAsException(text);
  }
  Finish(SpellAction::kAdd);
}

void CSpellErrorDlg::Delete() {
  if (kind_ != FaultKind::kSpelling) return Finish(SpellAction::kDelete);
  const std::string word = GetText(kReplacement);
  if (word.empty()) return;
  if (ShowAlert(str::kDeleteFromSpelling, Buttons::kYesNo, word) != Answer::kYes) return;
  RemoveWordFromSpellDictionary(word);
}

void CSpellErrorDlg::ShowDefinition() {
  if (GetUserSet().settings.translation.language == kFrench) {
    return EditWordClass(GetText(kReplacement));
  }
  RunDialog(CDefDlg(GetWideText(kReplacement), this));
}

std::optional<SpellChoice> AskAboutWord(const std::u16string& word, QWidget* parent) {
  CSpellErrorDlg dialog(FaultKind::kSpelling, word, parent);
  dialog.AskWeb();
  dialog.OfferNoCheckActions();
  return RunDialog(dialog) ? std::optional(dialog.choice) : std::nullopt;
}

void AcceptAsException(const std::string& text) {
  CUserSet& user = GetUserSet();
  AddSpellingException(user, text);
  // If this fails, the settings are saved again at the end of the program, and then a failure is
  // reported.
  if (user.UserLoaded()) static_cast<void>(user.Save());
}

}  // namespace quorvex
