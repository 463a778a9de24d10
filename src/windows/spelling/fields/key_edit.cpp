#include "windows/spelling/fields/key_edit.h"

#include <QKeyEvent>
#include <QMenu>
#include <ctime>

#include "command_ids.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "dialog_ids/edit_commands.h"
#include "settings/user_set.h"
#include "windows/frame/auto_replace.h"
#include "windows/frame/services/affix_chooser.h"
#include "windows/kit/choosers/chars_dialog.h"
#include "windows/kit/choosers/time_date_dialog.h"
#include "windows/kit/word_fields.h"
#include "windows/spelling/fields/field_marks.h"
#include "windows/spelling/spell_error_dialog.h"
#include "windows/spelling/web_search.h"

namespace quorvex {
namespace {

constexpr int kFieldMenu = 549;
constexpr int kProgrammingEditor = 506;  ///< template id of the editor for rules
constexpr int kWhole = 10000;            ///< 100 % of zoom and opacity
constexpr int kZoomStep = 1000;

constexpr std::pair<int, int> kControlKeys[] = {{Qt::Key_D, cmd::kFieldDate},
                                                {Qt::Key_F, cmd::kFieldFixSpelling},
                                                {Qt::Key_I, cmd::kFieldInternationalize},
                                                {Qt::Key_K, cmd::kFieldCapitalize},
                                                {Qt::Key_N, cmd::kFieldBraces},
                                                {Qt::Key_S, cmd::kFieldPrefixSuffix},
                                                {Qt::Key_W, cmd::kFieldSpecialCharacter},
                                                {Qt::Key_O, cmd::kFieldOpacity},
                                                {Qt::Key_Plus, cmd::kZoomIn},
                                                {Qt::Key_Equal, cmd::kZoomIn},
                                                {Qt::Key_Minus, cmd::kZoomOut},
                                                {Qt::Key_BracketLeft, cmd::kFieldShowLess},
                                                {Qt::Key_BracketRight, cmd::kFieldShowMore}};

int CommandOf(const QKeyEvent& event) {
  if (event.key() == Qt::Key_F5) return cmd::kFieldSearchWeb;
  if ((event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) != Qt::ControlModifier) {
    return 0;
  }
  for (const auto& [key, command] : kControlKeys) {
    if (key == event.key()) return command;
  }
  return 0;
}

const char* SlotOf(int command) {
  constexpr std::pair<int, const char*> kSlots[] = {{cmd::kFieldUndo, "undo"},
                                                    {cmd::kFieldCut, "cut"},
                                                    {cmd::kFieldCopy, "copy"},
                                                    {cmd::kFieldPaste, "paste"},
                                                    {cmd::kFieldSelectAll, "selectAll"}};
  for (const auto& [id, slot] : kSlots) {
    if (id == command) return slot;
  }
  return nullptr;
}

/// Changes the look of the dialog by a command. False if the command isn't about that.
bool ChangeLook(DialogLayout& look, int command) {
  switch (command) {
    case cmd::kFieldOpacity:
      look.transparent = look.opacity == kWhole || !look.transparent;
      if (look.opacity == kWhole) look.opacity = kWhole / 2;
      return true;
    case cmd::kFieldShowMore:
    case cmd::kFieldShowLess:
      look.show_all = command == cmd::kFieldShowMore;
      return true;
    case cmd::kZoomIn:
      look.zoom += kZoomStep;
      return true;
    case cmd::kZoomOut:
      if (look.zoom > kZoomStep) look.zoom -= kZoomStep;
      return true;
    default:
      return false;
  }
}

bool IsAboutLook(int command) {
  DialogLayout any;
  return ChangeLook(any, command);
}

bool WouldRewriteAllRules(int command, const TextField& field) {
  const bool takes_whole_text = command == cmd::kFieldBraces || command == cmd::kFieldCapitalize ||
                                command == cmd::kFieldInternationalize ||
                                command == cmd::kFieldPrefixSuffix;
  return takes_whole_text && !field.IsOneLine() && HoldsRules(field.widget());
}

/// Whether a key only prepares the next character, as Shift or an accent does. Such a key doesn't
/// end a word.
bool PreparesCharacter(int key) {
  return key == Qt::Key_Shift || key == Qt::Key_CapsLock || key == Qt::Key_AltGr ||
         key == Qt::Key_Multi_key || (key >= Qt::Key_Dead_Grave && key <= Qt::Key_Dead_Horn);
}

void FillMenu(QMenu& menu, std::span<const MenuNode> items,
              const std::function<bool(int)>& can_run) {
  for (const MenuNode& item : items) {
    if (item.kind == MenuNode::Kind::kSeparator) {
      menu.addSeparator();
    } else if (item.kind == MenuNode::Kind::kSubmenu) {
      FillMenu(*menu.addMenu(Utf8ToQt(item.text)), item.items, can_run);
    } else {
      QAction* action = menu.addAction(Utf8ToQt(item.text));
      action->setData(item.command);
      action->setEnabled(can_run(item.command));
    }
  }
}

}  // namespace

CKeyEdit::CKeyEdit(QWidget& field) : QObject(&field), field_(field) {
  field.installEventFilter(this);
  field_.surface().installEventFilter(this);
  if (GetUserSet().settings.edit.show_spell_errors) new FieldMarks(field_);
}

bool CKeyEdit::eventFilter(QObject* watched, QEvent* event) {
  switch (event->type()) {
    case QEvent::KeyPress:
      return watched == parent() && OnKey(*static_cast<QKeyEvent*>(event));
    case QEvent::FocusOut:
      FinishPendingWord();
      return false;
    case QEvent::ContextMenu:
      ShowMenu(static_cast<QContextMenuEvent*>(event)->globalPos());
      return true;
    default:
      return false;
  }
}

// Typing ------------------------------------------------------------------------------------------

bool CKeyEdit::OnKey(const QKeyEvent& event) {
  FollowWord(event);
  const int command = CommandOf(event);
  // The command isn't possible here, but the key is still used up: the field would take Ctrl+K to
  // delete the rest of the line.
  if (WouldRewriteAllRules(command, field_)) return true;
  if (command != 0 && CanRun(command)) {
    OnCommand(command);
    return true;
  }
  const QString typed = event.text();
  const bool is_exchanged = GetUserSet().settings.edit.swap_question_and_slash &&
                            !field_.IsReadOnly() && (typed == "/" || typed == "?") &&
                            !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
  if (is_exchanged) field_.Insert(typed == "/" ? "?" : "/");
  return is_exchanged;
}

void CKeyEdit::FollowWord(const QKeyEvent& event) {
  if (!field_.IsOneLine() || field_.IsReadOnly() || PreparesCharacter(event.key())) return;
  const QString typed = event.text();
  if (event.key() == Qt::Key_Backspace) {
    pending_word_.chop(1);
  } else if (typed.size() == 1 && typed[0].isPrint() && IsWordChar(typed[0].unicode()) &&
             !(event.modifiers() & Qt::AltModifier)) {
    pending_word_ += typed;
  } else {
    FinishPendingWord();
  }
}

void CKeyEdit::FinishPendingWord() {
  const QString typed = std::exchange(pending_word_, {});
  if (typed.isEmpty() || HoldsRules(field_.widget())) return;
  // After a click or a change by the dialog, the caret may no longer be behind the typed word, or
  // that may now be part of a longer one.
  const WordRange caret = field_.selection();
  const QString before = field_.text().left(caret.start);
  if (caret.length > 0 || !before.endsWith(typed)) return;
  const int length = static_cast<int>(typed.size());
  const int start = caret.start - length;
  if (start > 0 && IsLetter(before[start - 1].unicode())) return;
  std::u16string word = FromQtWide(typed);
  if (AutoReplaceWord(word)) field_.Replace({start, length}, ToQt(word));
}

// Commands ----------------------------------------------------------------------------------------

void CKeyEdit::ShowMenu(const QPoint& place) {
  field_.widget().setFocus();
  auto* menu = new QMenu(&field_.widget());
  menu->setAttribute(Qt::WA_DeleteOnClose);
  FillMenu(*menu, FindMenu(kFieldMenu)->items, [this](int command) { return CanRun(command); });
  connect(menu, &QMenu::triggered, this,
          [this](const QAction* action) { OnCommand(action->data().toInt()); });
  menu->popup(place);
}

CDialogExt* CKeyEdit::dialog() const { return dynamic_cast<CDialogExt*>(field_.widget().window()); }

bool CKeyEdit::CanRun(int command) const {
  if (IsAboutLook(command)) return dialog() != nullptr;
  const int shown = dialog() ? dialog()->template_id() : 0;
  // In the rules editor and in "Fill in blank", the keys of these commands do something else.
  if (command == cmd::kFieldSearchWeb) return shown != kProgrammingEditor;
  if (command == cmd::kFieldDate && shown == dlg::kFillInBlank) return false;
  if (command == cmd::kFieldCopy || command == cmd::kFieldSelectAll) return true;
  if (command == cmd::kFieldSpecialCharacter && dynamic_cast<CCharsDlg*>(dialog())) return false;
  if (command == cmd::kFieldPrefixSuffix && !FindService<AffixChooser>()) return false;
  if (WouldRewriteAllRules(command, field_)) return false;
  return !field_.IsReadOnly();
}

void CKeyEdit::OnCommand(int command) {
  if (!CanRun(command)) return;
  if (const char* slot = SlotOf(command)) return field_.Call(slot);
  if (IsAboutLook(command)) {
    ChangeLook(dialog()->saved_layout(), command);
    return dialog()->ApplySavedLayout();
  }
  if (command != cmd::kFieldSearchWeb) return ChangeText(command);
  const WordRange marked = field_.selection();
  SearchWeb(FromQtWide(marked.length > 0 ? field_.text().mid(marked.start, marked.length)
                                         : field_.text()));
}

void CKeyEdit::ChangeText(int command) {
  QWidget* const window = field_.widget().window();
  switch (command) {
    case cmd::kFieldSpecialCharacter:
      if (const auto chosen = AskForSpecialChar("Courier New", window)) {
        field_.Insert(QChar(*chosen));
      }
      break;
    case cmd::kFieldDate:
      if (const auto date = AskForTimeDate(std::time(nullptr), window)) field_.Insert(ToQt(*date));
      break;
    case cmd::kFieldBraces:
      return field_.ReplaceAll('{' + field_.text() + '}');
    case cmd::kFieldCapitalize:
      return Capitalize();
    case cmd::kFieldInternationalize:
      return AddAccents();
    case cmd::kFieldPrefixSuffix:
      return AttachAffix();
    case cmd::kFieldFixSpelling:
      return FixSpelling();
    default:
      break;
  }
}

void CKeyEdit::Capitalize() {
  using CaseChange = std::u16string (*)(std::u16string_view);
  constexpr CaseChange kSteps[] = {CapitalizeWords, ToUpperW, ToLowerW};
  const CaseChange change = kSteps[capitalization_step_];
  capitalization_step_ = (capitalization_step_ + 1) % static_cast<int>(std::size(kSteps));
  field_.ReplaceAll(ToQt(change(FromQtWide(field_.text()))));
}

void CKeyEdit::AddAccents() {
  const WordRange marked = field_.selection();
  field_.ReplaceAll(ToQt(Internationalize(FromQtWide(field_.text()))));
  field_.Select(marked);
}

void CKeyEdit::AttachAffix() {
  const std::string affix = FindService<AffixChooser>()->ChooseAffix(field_.widget().window());
  if (!affix.empty()) field_.ReplaceAll(ToQt(AddAffix(FromQtWide(field_.text()), affix)));
}

void CKeyEdit::FixSpelling() {
  const std::u16string text = FromQtWide(field_.text());
  const WordRange word = FindWordAt(text, field_.selection().start);
  if (word.length == 0) return;
  const auto choice = AskAboutWord(text.substr(word.start, word.length), field_.widget().window());
  if (choice) field_.Replace(word, ToQt(choice->replacement));
}

}  // namespace quorvex
