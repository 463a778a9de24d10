#include "windows/writers/strokes/enter_steno_dialog.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QListWidget>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>
#include <QTimer>

#include "core/prompts.h"
#include "dialog_ids/strokes.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"
#include "string_ids/settings.h"
#include "windows/frame/help_pages.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"
#include "windows/writers/strokes/steno_key_layout_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::enter_steno;

constexpr struct {
  int name;
  LayoutId id;
} kLayoutChoices[] = {
    {str::kKeyboardStandard, kStandardLayout},
    {str::kKeyboardSpeech, kTextLayout},
    {str::kKeyboardSpanish, 13},
    {str::kKeyboardContinental, 1},
    {str::kKeyboardGerman, 2},
    {str::kKeyboardMichela, 5},
    {str::kKeyboardItalian, 3},
    {str::kKeyboardRussian, 16},
    {str::kKeyboardPortuguese, 4},
    {str::kKeyboardPalantypeA, 8},
    {str::kKeyboardPalantypeB, 7},
    {str::kKeyboardExtStandard, kExtendedLayout},
};

/// The text of a stroke in the list: as on paper tape, unless the stroke has keys that the tape
/// doesn't show.
std::string EntryLine(const StenoStroke& stroke) {
  StenoKeys shown;
  constexpr int kNumberBar = 1;
  const int last_column = kNumberBar + GetLayoutInfo(stroke.layout).key_count;
  for (int bit = kNumberBar; bit <= last_column; ++bit) shown.Set(bit, stroke.keys.Test(bit));
  return StrokeToStenoText(stroke, shown == stroke.keys ? StenoForm::kTape : StenoForm::kCompact);
}

/// Paints the current stroke as a line with a caret, so that it is clear that the user can type
/// there.
class TypingLine : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override {
    QStyleOptionViewItem plain = option;
    plain.state &= ~(QStyle::State_Selected | QStyle::State_HasFocus);
    QStyledItemDelegate::paint(painter, plain, index);
    if (!(option.state & QStyle::State_Active)) return;
    const int margin = option.widget->style()->pixelMetric(QStyle::PM_FocusFrameHMargin) + 1;
    const QString text = index.data().toString();
    const int x = margin + option.fontMetrics.horizontalAdvance(text);
    constexpr int kCaretWidth = 2;
    painter->fillRect(option.rect.x() + x, option.rect.y() + 1, kCaretWidth,
                      option.rect.height() - 2, option.palette.text());
  }
};

/// In the text layout, strokes hold words and not keys, so the user types words.
std::optional<StenoOutline> AskForSpokenWords(std::string_view preset) {
  std::string words = KeysToStenoText(kTextLayout, preset, ' ');
  if (!AskForText(str::kTypeSpokenWords, words)) return {};
  return StenoOutline{kTextLayout, EncodeStenoText(kTextLayout, words)};
}

}  // namespace

std::optional<StenoOutline> AskForStrokes(QWidget* parent, const StenoOutline& preset,
                                          StrokesWanted wanted) {
  // Tells the translator that a machine in key mode has to type steno now, instead of what the
  // steno sounds like.
  const QScopedValueRollback entering(GetUserSet().session.stroke_entry_open, true);
  if (preset.layout == kTextLayout) return AskForSpokenWords(preset.keys);
  CEnterStenoDlg dialog(preset, wanted, parent);
  if (!RunDialog(dialog)) return {};
  return dialog.GetOutline();
}

std::optional<StenoOutline> AskForStrokes(QWidget* parent, StrokesWanted wanted) {
  return AskForStrokes(parent, {GetUserSet().settings.translation.writer_language, {}}, wanted);
}

CEnterStenoDlg::CEnterStenoDlg(const StenoOutline& preset, StrokesWanted wanted, QWidget* parent)
    : CDialogExt(dlg::kEnterSteno, parent),
      sequence_(preset),
      single_stroke_(wanted == StrokesWanted::kOne),
      keyboard_(new CStenoKeyLayoutDlg(this)) {
  FillLayouts();
  ConnectButtons();
  auto& current = Control<QListWidget>(kCurrent);
  current.installEventFilter(this);
  current.setItemDelegate(new TypingLine(this));
  auto& strokes = Control<QListWidget>(kStrokes);
  strokes.setFocusPolicy(Qt::NoFocus);
  connect(&strokes, &QListWidget::clicked, this, [this](const QModelIndex& row) {
    sequence_.MoveTo(row.row());
    ShowCurrentStroke();
  });
  connect(keyboard_, &CStenoKeyLayoutDlg::KeyClicked, this, &CEnterStenoDlg::OnKeyboardKey);
  ShowCurrentStroke();
}

void CEnterStenoDlg::FillLayouts() {
  auto& layouts = Control<QComboBox>(kLayout);
  for (const auto& choice : kLayoutChoices) {
    layouts.addItem(ResourceText(choice.name), int{choice.id});
  }
  connect(&layouts, &QComboBox::activated, this, &CEnterStenoDlg::OnLayoutChanged);
}

void CEnterStenoDlg::ConnectButtons() {
  const auto edit = [this](int button, std::function<void()> change) {
    OnClick(button, [this, change] {
      change();
      ShowCurrentStroke();
    });
  };
  const TranslationSettings& settings = GetUserSet().settings.translation;
  edit(kNext, [this] { OnNextStroke(); });
  edit(kInsert, [this] { OnInsertStroke(); });
  edit(kCopy, [this] { sequence_.AppendCopyOfLast(); });
  edit(kDelete, [this] { sequence_.Delete(); });
  edit(kAutomark, [this, &settings] { sequence_.Replace(settings.automark_stroke); });
  edit(kDivision, [this, &settings] { sequence_.Replace(settings.partition_stroke); });
  edit(kDeleteStroke, [this, &settings] { sequence_.Replace(settings.delete_stroke); });

  const std::filesystem::path help = FindHelpPage(dlg::kEnterSteno);
  EnableControl(kHelp, !help.empty());
  OnClick(kHelp, [help] { OpenInBrowser(help); });
}

// --- Showing

void CEnterStenoDlg::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  if (std::exchange(keyboard_opened_, true)) return;
  if (!saved_layout().anchored) keyboard_->CenterWithOwner();
  QTimer::singleShot(0, this, &CEnterStenoDlg::OpenKeyboard);
}

void CEnterStenoDlg::OpenKeyboard() {
  if (!isVisible()) return;
  const WindowRect& last = GetUserSet().session.stroke_entry;
  keyboard_->Create({last.left, last.top, last.right - last.left, last.bottom - last.top});
}

void CEnterStenoDlg::ShowCurrentStroke() {
  keyboard_->GetLayoutKeyNames(sequence_.layout());
  keyboard_->SetPressedStroke({0, sequence_.layout(), sequence_.current()});
  keyboard_->UpdateKeyButtons();
  auto& layouts = Control<QComboBox>(kLayout);
  layouts.setCurrentIndex(layouts.findData(int{sequence_.layout()}));
  RefreshStrokeList();
}

void CEnterStenoDlg::RefreshStrokeList() {
  std::vector<std::string> lines;
  for (const StenoKeys& keys : sequence_.strokes()) {
    lines.push_back(EntryLine({0, sequence_.layout(), keys}));
  }
  SetItems(kStrokes, lines);
  SetNumber(kStrokes, static_cast<int>(sequence_.place()));
  if (sequence_.current().IsEmpty()) Control<QListWidget>(kStrokes).clearSelection();
  SetItems(kCurrent, std::vector{lines[sequence_.place()]});
  SetNumber(kCurrent, 0);

  const bool last_is_empty = sequence_.strokes().back().IsEmpty();
  EnableControl(kNext);
  EnableControl(kInsert, !single_stroke_ || last_is_empty);
  EnableControl(kCopy, !single_stroke_ && !last_is_empty);
  Control(kCurrent).setFocus();
}

// --- Editing

bool CEnterStenoDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::KeyPress || watched != FindControl(kCurrent)) {
    return CDialogExt::eventFilter(watched, event);
  }
  if (!OnKey(static_cast<QKeyEvent&>(*event))) return false;
  ShowCurrentStroke();
  return true;
}

bool CEnterStenoDlg::OnKey(const QKeyEvent& event) {
  const auto place = static_cast<std::ptrdiff_t>(sequence_.place());
  switch (event.key()) {
    case Qt::Key_Space:
    case Qt::Key_Slash:  // between the strokes of a written outline
      OnNextStroke();
      return true;
    case Qt::Key_Insert:
      if (Control(kInsert).isEnabled()) OnInsertStroke();
      return true;
    case Qt::Key_Delete:
      sequence_.Delete();
      return true;
    case Qt::Key_Up:
      sequence_.MoveTo(place - 1);
      return true;
    case Qt::Key_Down:
      sequence_.MoveTo(place + 1);
      return true;
    case Qt::Key_Backspace:
      event.modifiers() & Qt::ControlModifier ? sequence_.TakeBackKey()
                                              : sequence_.TakeBackStroke();
      return true;
    default:
      break;
  }
  const QString typed = event.text();
  if (typed.isEmpty() || !typed[0].isPrint() || event.modifiers() & Qt::AltModifier) return false;
  for (const char character : FromQt(typed)) sequence_.Type(character);
  return true;
}

void CEnterStenoDlg::OnNextStroke() { single_stroke_ ? accept() : sequence_.Append(); }

void CEnterStenoDlg::OnInsertStroke() { single_stroke_ ? accept() : sequence_.Insert(); }

void CEnterStenoDlg::OnLayoutChanged() {
  const auto layout = static_cast<LayoutId>(Control<QComboBox>(kLayout).currentData().toInt());
  if (layout != kTextLayout) {
    sequence_.SetLayout(layout);
  } else if (const std::optional<StenoOutline> words = AskForSpokenWords({})) {
    sequence_ = StrokeSequence(*words);
    return accept();
  }
  ShowCurrentStroke();
}

void CEnterStenoDlg::OnKeyboardKey() {
  sequence_.SetKeys(keyboard_->pressed_keys());
  RefreshStrokeList();
}

void CEnterStenoDlg::accept() {
  if (keyboard_->isVisible()) {
    const QRect place = keyboard_->geometry();
    GetUserSet().session.stroke_entry = {place.x(), place.y(), place.x() + place.width(),
                                         place.y() + place.height()};
  }
  CDialogExt::accept();
}

void CEnterStenoDlg::done(int result) {
  keyboard_->hide();
  CDialogExt::done(result);
}

}  // namespace quorvex
