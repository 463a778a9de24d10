#include "windows/translation/globals/global_dialog.h"

#include <QComboBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QToolButton>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dialog_ids/globals.h"
#include "settings/user_set.h"
#include "spelling/field_words.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/editor.h"
#include "string_ids/globals.h"
#include "string_ids/translation.h"
#include "translation/globals/entry_text.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictation.h"
#include "windows/frame/services/entry_reviewer.h"
#include "windows/frame/services/entry_suggester.h"
#include "windows/frame/services/speaker_picker.h"
#include "windows/frame/services/word_corrector.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"
#include "windows/kit/storable_text.h"
#include "windows/spelling/web_search.h"
#include "windows/translation/pop_window.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

namespace {

using namespace dlg::global;
using Edge = MarkedStrokes::Edge;

constexpr std::size_t kMostSuggestions = 10;
constexpr std::size_t kDigitKeys = 10;

char DigitOfLine(std::size_t line) {
  return static_cast<char>('0' + (std::min(line, kDigitKeys - 1) + 1) % kDigitKeys);
}

/// A text such as "a=b" may be meant as an automatic replacement for typing. If the user agrees,
/// one is added.
void OfferAutoreplacement(std::string& text) {
  const std::optional<std::string> replacement = ReadAutoreplacement(text);
  if (!replacement) return;
  if (ShowAlert(str::kMakeAutoreplacement, Buttons::kYesNo, text) != Answer::kYes) return;
  CUserSet& user = GetUserSet();
  StringList& lines = user.List(SettingsList::kAutoReplace);
  const std::string key = text.substr(0, text.find('=') + 1);
  std::erase_if(lines, [&key](const std::string& line) { return line.starts_with(key); });
  lines.push_back(text);
  user.SetListText(SettingsList::kAutoReplace, user.ListText(SettingsList::kAutoReplace));
  if (CMainFrame* const frame = GetMainFrame()) frame->ApplySettings();
  text = *replacement;
}

}  // namespace

CGlobalDlg::CGlobalDlg(QWidget* parent, EntryDefinition preset, const GlobalDialogUse& use)
    : CDialogExt(dlg::kGlobal, parent),
      definition(std::move(preset)),
      use_(use),
      in_transcript_(use.marked && use.marked->GetPlace()),
      job_dictionaries_(GetJobDictionaryNames(use.document)),
      pop_up_(new CPopWnd(this)) {
  SetCaptionIcon(use_.marked ? cmd::kGlobal : cmd::kAddDictionaryEntry);
  AddEdgeButtons(kStartEdge, Edge::kStart);
  AddEdgeButtons(kEndEdge, Edge::kEnd);
  FillDestinations();
  FillSpecialEntries();
  Bind(kAll, definition.all);
  Bind(kPrompt, definition.prompt);
  SetChecked(kSuggestions, GetUserSet().session.global_suggestions);
  SetChecked(kTextGlobal, definition.IsTextGlobal());
  SetText(kText, definition.entry.text);
  RequireStorableText(*this, kText);
  edit().selectAll();
  ConnectButtons();
  HideWhatHasNoUse();
  for (QWidget* widget : findChildren<QWidget*>()) {
    if (widget->window() == this) widget->installEventFilter(this);
  }
  Refresh();
  SuggestDestination();
  edit().setFocus();
}

QLineEdit& CGlobalDlg::edit() const { return Control<QLineEdit>(kText); }

bool CGlobalDlg::IsTextGlobal() const { return in_transcript_ && IsChecked(kTextGlobal); }

// Building ----------------------------------------------------------------------------------------

void CGlobalDlg::AddEdgeButtons(int control, Edge edge) {
  auto* pair = new QWidget;
  auto* row = new QHBoxLayout(pair);
  row->setContentsMargins({});
  row->setSpacing(0);
  for (const bool later : {false, true}) {
    auto* button = new QToolButton;
    button->setArrowType(later ? Qt::RightArrow : Qt::LeftArrow);
    button->setFocusPolicy(Qt::NoFocus);
    const QString tip = edge == Edge::kStart
                            ? (later ? tr("Begin later (Down)") : tr("Begin earlier (Up)"))
                            : (later ? tr("End later (Ctrl+Down)") : tr("End earlier (Ctrl+Up)"));
    button->setToolTip(tip);
    button->setAccessibleName(tip);
    connect(button, &QToolButton::clicked, this, [this, edge, later] { MoveEdge(edge, later); });
    row->addWidget(button);
  }
  SetCustomControl(control, pair);
}

void CGlobalDlg::FillDestinations() {
  if (!use_.job_dictionary.empty()) job_dictionaries_.front() = use_.job_dictionary;
  auto& list = Control<QComboBox>(kDestination);
  list.addItem("Job: " + ToQt(job_dictionaries_.front()) + " Ctrl+J");
  list.addItems({"Trash global Ctrl+T", "Local replace Ctrl+L", "Browse... Ctrl+B"});
  for (std::size_t n = 1; n < job_dictionaries_.size(); ++n) {
    const QString number = QString::number(n);
    list.addItem(number + ": " + ToQt(job_dictionaries_[n]) +
                 (n < kDigitKeys ? " Ctrl+" + number : QString()));
  }
  list.setMaxVisibleItems(list.count());
  list.setSizeAdjustPolicy(QComboBox::AdjustToContents);
  connect(&list, &QComboBox::activated, this, [this] {
    suggests_destination_ = false;
    if (std::exchange(waits_for_destination_, false)) accept();
  });
}

void CGlobalDlg::FillSpecialEntries() {
  auto& list = Control<QComboBox>(kSpecial);
  for (const SpecialEntry& special : SpecialEntries()) {
    list.addItem(ToQt(special.name) + " = " + ToQt(special.command));
  }
  list.setSizeAdjustPolicy(QComboBox::AdjustToContents);
  connect(&list, &QComboBox::activated, this, [this](int row) { InsertSpecialEntry(row); });
}

void CGlobalDlg::ConnectButtons() {
  const auto change_text = [this](auto change) {
    if (CheckStorableText(GetWideText(kText))) SetText(kText, change(GetText(kText)));
    edit().setFocus();
  };
  OnClick(kCapitalize, [=, this] {
    change_text([&](std::string_view text) { return CycleCapitals(text, capitalize_presses_++); });
  });
  OnClick(kLock, [=, this] {
    change_text([&](const std::string& text) { return lock_spaces_.Press(text); });
  });
  OnClick(kSpelling, [this] { CorrectWord(); });
  OnClick(kReview, [this] { Review(); });
  OnClick(kPlay, [this] { PlayDictation(); });
  OnClick(kDelete, [this] { done(kDeleteMarked); });
  for (const int box : {kAll, kPrompt, kSuggestions}) {
    OnUserChange(box, [this] { edit().setFocus(); });
  }
  OnUserChange(kTextGlobal, [this] {
    if (IsTextGlobal()) SetNumber(kDestination, kGlobalTrash);
    Refresh();
    SuggestDestination();
    edit().setFocus();
  });
  connect(&edit(), &QLineEdit::textChanged, this, [this] { OnTextChanged(); });
  connect(&edit(), &QLineEdit::textEdited, this, [this] { PickByDigit(); });
  connect(&edit(), &QLineEdit::selectionChanged, this, [this] { picking_digit_.clear(); });
  connect(pop_up_, &CPopWnd::LineClicked, this, [this](int line) {
    digit_picks_ = false;
    pop_up_->hide();
    PickSuggestion(static_cast<std::size_t>(line));
  });
}

void CGlobalDlg::HideWhatHasNoUse() {
  for (const int control : {kAll, kPrompt, kTextGlobal, kDelete}) {
    ShowControl(control, in_transcript_);
  }
  ShowControl(kPlay, FindDictation());
  ShowControl(kDestination, use_.chooses_destination);
  EnableControl(kSpelling, FindService<WordCorrector>());
  EnableControl(kReview, FindService<EntryReviewer>());
}

// The marked strokes ------------------------------------------------------------------------------

void CGlobalDlg::MoveEdge(Edge edge, bool later) {
  if (!use_.marked || IsTextGlobal()) return;
  use_.marked->MoveEdge(edge, later);
  Refresh();
}

void CGlobalDlg::Refresh() {
  if (use_.marked) {
    definition.entry = use_.marked->GetEntry();
    marked_text_ = definition.entry.text;
    // A text that the user has typed isn't replaced.
    if (edit().text().isEmpty() || edit().hasSelectedText()) ShowMarkedText();
    // Words without strokes have no entry, so they can only be replaced as text.
    if (in_transcript_ && definition.entry.key.empty() && !marked_text_.empty()) {
      SetChecked(kTextGlobal);
    }
  }
  for (const int edge : {kStartEdge, kEndEdge}) ShowControl(edge, use_.marked && !IsTextGlobal());
  ShowControl(kSpecial, !IsTextGlobal());
  setWindowTitle(ToQt(IsTextGlobal() ? marked_text_ : DixEntryStenoText(definition.entry)) + " =");
  edit().selectAll();
  if (GetUserSet().settings.edit.play_dictation_in_globals) PlayDictation();
  RefreshSuggestions();
}

void CGlobalDlg::ShowMarkedText() {
  const std::u16string text = GetMarkedText();
  // If the text has letters that an entry can't store, it is shown with them. The user is told at
  // OK, instead of getting an entry with other letters.
  const bool fits = StdStringToWString(WStringToStdString(text)) == text;
  SetText(kText, fits ? AnyText(marked_text_) : AnyText(text));
}

Dictation* CGlobalDlg::FindDictation() const {
  Dictation* const dictation = FindService<Dictation>();
  const bool is_dictated =
      dictation && in_transcript_ && use_.document && dictation->HasSpeechOf(*use_.document);
  return is_dictated ? dictation : nullptr;
}

void CGlobalDlg::PlayDictation() {
  Dictation* const dictation = FindDictation();
  if (!dictation) return;
  if (const auto place = use_.marked->GetPlace())
    dictation->PlayDictation(place->start, place->end);
}

// Suggestions -------------------------------------------------------------------------------------

void CGlobalDlg::RefreshSuggestions() {
  suggestions_.clear();
  ++suggestion_round_;
  digit_picks_ = true;
  picking_digit_.clear();
  const Dictation* const dictation = FindService<Dictation>();
  const bool is_wanted =
      GetUserSet().settings.edit.global_wizard && !definition.entry.key.empty() && !IsTextGlobal();
  const std::optional<Stretch> place = use_.marked ? use_.marked->GetPlace() : std::nullopt;
  if (is_wanted && place && FindDictation()) {
    suggestions_ = FindDictation()->GetChoices(place->start, place->end);
  } else if (is_wanted && !(dictation && dictation->IsInUse())) {
    if (EntrySuggester* const suggester = FindService<EntrySuggester>()) {
      suggestions_ = suggester->SuggestTexts(definition.entry, place ? &place->start : nullptr,
                                             place ? &place->end : nullptr, other_analysis_);
      if (suggestions_.size() > kMostSuggestions) suggestions_.resize(kMostSuggestions);
    }
    AskSearchSite();
  }
  ShowSuggestions();
}

void CGlobalDlg::AskSearchSite() {
  const auto add = [this, round = suggestion_round_](const std::vector<std::string>& words) {
    if (suggestion_round_ != round || !digit_picks_ || words.empty()) return;
    if (std::ranges::find(suggestions_, words.front()) != suggestions_.end()) return;
    if (suggestions_.size() == kMostSuggestions) suggestions_.pop_back();
    suggestions_.push_back(words.front());
    ShowSuggestions();
  };
  AskWebForSpellings(StdStringToWString(SoundsOf(definition.entry)), *this, add);
}

void CGlobalDlg::ShowSuggestions() {
  std::string lines;
  for (std::size_t i = 0; isVisible() && i < suggestions_.size(); ++i) {
    std::string text = suggestions_[i];
    ReplaceAll(text, "&", "&&");
    lines += std::string(i == 0 ? "&" : "\r\n&") + DigitOfLine(i) + ": " + text;
  }
  pop_up_->setFont(font());
  // The list opens beside the dialog, where it covers neither the text field nor the marked words,
  // which are above or below the dialog.
  const int gap = pop_up_->GetLineHeight() / 2;
  pop_up_->ShowText(lines, geometry().topRight() + QPoint(gap, gap));
  if (pop_up_->isVisible() && pop_up_->geometry().intersects(geometry())) {
    pop_up_->ShowText(lines, geometry().topLeft() + QPoint(-pop_up_->width(), gap));
  }
}

void CGlobalDlg::PickByDigit() {
  const QString typed = edit().text();
  if (!std::exchange(digit_picks_, false) || typed.size() != 1 || !typed[0].isDigit()) return;
  PickSuggestion((typed[0].digitValue() + kDigitKeys - 1) % kDigitKeys);
  if (edit().hasSelectedText()) picking_digit_ = typed;
}

/// If the user types on after a digit, that was the start of a text such as "2004" or "3rd", and
/// not a choice. This puts the digit back into the field.
void CGlobalDlg::TakeBackPick() {
  const QString digit = std::exchange(picking_digit_, {});
  if (!digit.isEmpty()) edit().setText(digit);
}

void CGlobalDlg::PickSuggestion(std::size_t line) {
  if (line >= suggestions_.size()) return;
  std::string text = suggestions_[line];
  // A suggestion that refers to other strokes is shown as "{=strokes} (text)". Only the part in
  // braces belongs to the entry.
  const std::size_t brace = text.find('}');
  if (text.starts_with("{=") && brace != std::string::npos) text.resize(brace + 1);
  SetText(kText, text);
  edit().selectAll();
}

void CGlobalDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  QMetaObject::invokeMethod(
      this, [this] { ShowSuggestions(); }, Qt::QueuedConnection);
  connect(this, &QDialog::finished, pop_up_, &QWidget::hide, Qt::UniqueConnection);
}

void CGlobalDlg::moveEvent(QMoveEvent* event) {
  CDialogExt::moveEvent(event);
  if (pop_up_->isVisible()) ShowSuggestions();
}

// The text ----------------------------------------------------------------------------------------

void CGlobalDlg::OnTextChanged() {
  has_warned_ = false;
  SuggestDestination();
}

void CGlobalDlg::SuggestDestination() {
  if (!suggests_destination_) return;
  const int wanted =
      quorvex::SuggestDestination(GetText(kText), IsTextGlobal(), GetUserSet().settings.edit);
  const bool is_listed = wanted >= 0 && wanted < Control<QComboBox>(kDestination).count();
  SetNumber(kDestination, is_listed ? wanted : kGlobalMain);
}

void CGlobalDlg::Insert(std::string_view text) {
  TakeBackPick();
  edit().insert(ToQt(text));
  edit().setFocus();
}

void CGlobalDlg::InsertSpecialEntry(int row) {
  SetNumber(kSpecial, 0);
  edit().setFocus();
  if (row <= 0) return;
  const SpecialEntry& special = SpecialEntries()[static_cast<std::size_t>(row - 1)];
  auto [text, argument] = special.Insertion();
  if (special.command == kSlopCommand) {
    const auto outline = AskForStrokes(this);
    if (!outline || outline->keys.empty()) return;
    Insert(text.insert(argument, KeysToStenoText(outline->layout, outline->keys)));
  } else if (special.command == kIncludeCommand) {
    CFilePicker picker(CFilePicker::kOpen, "qvx", {}, CFilePicker::kFileMustExist,
                       FindString(str::kTranscriptFilter), this);
    picker.SetFolder("INCLUDE");
    if (RunDialog(picker)) Insert(text.insert(argument, picker.GetBaseName()));
  } else {
    Insert(text);
    edit().cursorBackward(false, static_cast<int>(text.size()) - argument);
  }
}

void CGlobalDlg::InsertSpeaker() {
  SpeakerPicker* const picker = FindService<SpeakerPicker>();
  if (!picker || !use_.document) return;
  if (const auto name = picker->PickSpeaker(this, *use_.document)) Insert("{S:" + *name + "}");
}

void CGlobalDlg::CorrectWord() {
  WordCorrector* const corrector = FindService<WordCorrector>();
  if (!CheckStorableText(GetWideText(kText))) return;
  std::string text = GetText(kText);
  const auto [start, length] = FindWordAt(StdStringToWString(text), edit().cursorPosition());
  if (!corrector || length == 0) return;
  const std::optional<std::string> word = corrector->CorrectWord(this, text.substr(start, length));
  if (word) SetText(kText, text.replace(start, length, *word));
  edit().setFocus();
  word ? edit().setCursorPosition(start + static_cast<int>(word->size())) : edit().selectAll();
}

void CGlobalDlg::Review() {
  EntryReviewer* const reviewer = FindService<EntryReviewer>();
  if (!reviewer) return;
  pop_up_->hide();  // the list would cover the buttons
  if (const auto text = reviewer->ReviewEntry(this, definition.entry, use_.document)) {
    SetText(kText, *text);
  }
  edit().setFocus();
}

// Keys --------------------------------------------------------------------------------------------

bool CGlobalDlg::eventFilter(QObject* watched, QEvent* event) {
  // The selection means that the text hasn't been typed by the user. A field usually loses it
  // together with the keyboard; this reason for the event makes it stay.
  if (watched == &edit() && event->type() == QEvent::FocusOut && edit().hasSelectedText()) {
    QFocusEvent keeps_selection(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
    return watched->event(&keeps_selection);
  }
  if (event->type() == QEvent::KeyPress &&
      OnKey(*static_cast<QKeyEvent*>(event), watched == &edit())) {
    return true;
  }
  return CDialogExt::eventFilter(watched, event);
}

bool CGlobalDlg::OnKey(const QKeyEvent& event, bool in_text) {
  const int key = event.key();
  if (key == Qt::Key_Control || key == Qt::Key_Shift || key == Qt::Key_Alt) return false;
  pop_up_->hide();
  if (event.modifiers() & Qt::AltModifier) return false;
  if (event.modifiers() & Qt::ControlModifier) return OnControlKey(event);
  switch (key) {
    case Qt::Key_Up:
    case Qt::Key_Down:
      if (in_text) MoveEdge(Edge::kStart, key == Qt::Key_Down);
      return in_text;
    case Qt::Key_F2:
      InsertSpeaker();
      return true;
    case Qt::Key_F3:
      Insert("{Q}");
      return true;
    case Qt::Key_F4:
      Insert("{A}");
      return true;
    case Qt::Key_F9:
      other_analysis_ = !other_analysis_;
      RefreshSuggestions();
      return true;
    default:
      if (in_text && !event.text().isEmpty() && event.text().front().isPrint()) TakeBackPick();
      return false;
  }
}

bool CGlobalDlg::OnControlKey(const QKeyEvent& event) {
  static constexpr std::pair<int, std::string_view> kMarks[] = {
      {Qt::Key_Semicolon, "{;}"}, {Qt::Key_Colon, "{:}"},  {Qt::Key_Comma, "{,}"},
      {Qt::Key_Less, "{,?}"},     {Qt::Key_Period, "{.}"}, {Qt::Key_Slash, "{?}"},
      {Qt::Key_QuoteLeft, "{~}"}};
  const int key = event.key();
  for (const auto& [mark_key, command] : kMarks) {
    if (key != mark_key) continue;
    Insert(command);
    return true;
  }
  switch (key) {
    case Qt::Key_E:
      if (IsTextGlobal()) return true;
      Control(kSpecial).setFocus();
      Control<QComboBox>(kSpecial).showPopup();
      return true;
    case Qt::Key_S:
      CorrectWord();
      return true;
    case Qt::Key_A:
      if (in_transcript_) SetChecked(kAll);
      return in_transcript_;
    case Qt::Key_R:
      Review();
      return true;
    case Qt::Key_P:
      PlayDictation();
      return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_G:
      MoveEdge(Edge::kEnd, key != Qt::Key_Up);
      return true;
    default:
      return OnDestinationKey(key);
  }
}

bool CGlobalDlg::OnDestinationKey(int key) {
  // The key for each destination, in their order.
  constexpr std::string_view kKeys = " MJTLB123456789";
  if (key <= Qt::Key_Space || key > Qt::Key_Z) return false;
  const std::size_t row = kKeys.find(key == Qt::Key_0 ? 'B' : static_cast<char>(key));
  if (row == std::string_view::npos) return false;
  const int destination = static_cast<int>(row);
  if (use_.chooses_destination && destination < Control<QComboBox>(kDestination).count()) {
    suggests_destination_ = false;
    SetNumber(kDestination, destination);
    accept();
  }
  return true;
}

// OK ----------------------------------------------------------------------------------------------

std::u16string CGlobalDlg::GetMarkedText() const {
  const std::optional<Stretch> place = use_.marked->GetPlace();
  if (!place) return {};
  return place->start.GetParagraph().GetPlainText(place->start.index(), place->end.index());
}

bool CGlobalDlg::CheckText(const std::string& text) {
  if (IsTextGlobal()) {
    if (text.find_first_of("{}") == std::string::npos) return true;
    ShowAlert(str::kOnlyTextInTextGlobal);
    return false;
  }
  if (has_warned_ || !use_.checks_text || !GetUserSet().settings.edit.auto_spell) return true;
  int alert = str::kMismatchedBraces;
  std::string findings = BalanceBraces(text);
  if (findings == text) {
    alert = str::kEntryIsMisspelled;
    findings.clear();
    for (const std::string& word : FindMisspellings(text.substr(0, text.find("~~")))) {
      findings += word + "? ";
    }
  }
  SetText(kFindings, findings);
  if (findings.empty()) return true;
  has_warned_ = true;
  ShowAlert(alert);
  return false;
}

bool CGlobalDlg::CheckDestination(int destination) {
  if (destination == kGlobalPrompt) {
    auto& list = Control<QComboBox>(kDestination);
    SetNumber(kDestination, kGlobalMain);
    list.setFocus();
    list.showPopup();
    waits_for_destination_ = true;
    return false;
  }
  const int index = JobDictionaryIndex(destination);
  if (index < 0 || !job_dictionaries_[static_cast<std::size_t>(index)].empty()) return true;
  if (index == 0) {
    ShowAlert(str::kSelectJobDictionary);
  } else {
    ShowAlert(str::kSelectUserDictionary, Buttons::kOk, IntToString(index));
  }
  return false;
}

void CGlobalDlg::accept() {
  pop_up_->hide();
  std::string text = GetText(kText);
  // The stroke would write nothing from then on.
  const bool is_blank = text.find_first_not_of(" {}") == text.npos;
  if (IsTextGlobal() ? text.empty() : is_blank || definition.entry.key.empty()) return;
  if (!CheckValues()) return;
  GetUserSet().session.global_suggestions = IsChecked(kSuggestions);
  suggests_destination_ = false;
  if (IsTextGlobal()) text = WithLockSpaces(std::move(text));
  if (!CheckText(text)) return edit().setFocus();
  const int destination = use_.chooses_destination ? GetNumber(kDestination) : kGlobalMain;
  if (!CheckDestination(destination)) return;
  // The search has to be for the exact text. With "?" for letters that can't be stored, it would
  // find nothing.
  const bool searches_text = IsTextGlobal() && destination != kGlobalLocal;
  if (searches_text && !CheckStorableText(GetMarkedText())) return;

  if (const auto comment = TakeComment(text)) definition.entry.SetComment(*comment);
  OfferAutoreplacement(text);
  definition.entry.text = IsTextGlobal() ? std::move(text) : KeepUnderscores(text);
  definition.destination = destination;
  definition.find_text = IsTextGlobal() ? WithLockSpaces(marked_text_) : std::string();
  definition.more_suggestions = IsChecked(kSuggestions);
  CDialogExt::accept();
}

}  // namespace quorvex
