#include "windows/editor/speakers/speaker_list_dialog.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QTreeWidget>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "dialog_ids/editor_bars.h"
#include "document/job/job_dictionaries.h"
#include "document/model/entry_names.h"
#include "document/model/former_speakers.h"
#include "document/model/name_places.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "editor/speakers/renaming.h"
#include "editor/table_steps.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "windows/editor/speakers/speaker_data_dialog.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/qt_color.h"

namespace quorvex {
namespace {

using namespace dlg::speaker_list;

enum Column { kShortcutColumn, kCurrentColumn, kMasterColumn, kGroupColumn, kColumns };
constexpr int kDefaultWidths[kColumns] = {80, 150, 150, 50};
constexpr int kRowsAPage = 10;
constexpr int kLookMs = 250;

EditSettings& Settings() { return GetUserSet().settings.edit; }

QString GroupText(int group) {
  const std::vector<std::string>& names = Settings().speaker_groups;
  const bool has_name = group >= 0 && group < std::ssize(names) && !names[group].empty();
  return has_name ? ToQt(names[group]) : QString::number(group);
}

/// A square in the speaker's colour, or an empty frame for a speaker without one.
QIcon Swatch(Color color) {
  constexpr int kSize = 16;
  QPixmap picture(kSize, kSize);
  picture.fill(color == 0 ? QColor(Qt::transparent) : ToQColor(color));
  if (color == 0) {
    QPainter painter(&picture);
    painter.setPen(QGuiApplication::palette().color(QPalette::PlaceholderText));
    painter.drawRect(0, 0, kSize - 1, kSize - 1);
  }
  QIcon icon(picture);
  icon.addPixmap(picture, QIcon::Selected);
  return icon;
}

}  // namespace

CSpeakerListDlg::CSpeakerListDlg(Mode mode, QWidget* parent, CEngDoc* document, EditSession* edit)
    : CDialogExt(dlg::kSpeakerList, parent), mode_(mode), document_(document), edit_(edit) {
  SetCaptionIcon(cmd::kSpeakerStyle);
  if (document_) {
    SpeakerList completed = list();
    BorrowSlots(Settings().speakers, completed);
    if (completed != list()) {
      ChangeList([&](SpeakerList& speakers) { speakers = std::move(completed); });
      has_changed_ = false;
      is_picked_ = true;
    }
  }
  for (int column = 0; column < kColumns; ++column) {
    const int saved = Settings().speaker_columns[column];
    Control<QTreeWidget>(kList).setColumnWidth(column, saved > 0 ? saved : kDefaultWidths[column]);
  }
  Bind(kSaveIn, Settings().save_speakers);
  Bind(kLoadFrom, Settings().load_speakers);
  AddButtons();
  AddSeatingSwitch();
  OnUserChange(kTyped, [this] {
    is_picked_ = true;
    OnTyped();
    if (mode_ == kPick && match_.by_shortcut && !match_.has_longer) OnOK();
  });
  const auto on_pick = [this] {
    is_picked_ = true;
    FillList();
  };
  OnUserChange(kList, on_pick);
  connect(&Control<QTreeWidget>(kList), &QTreeWidget::itemPressed, this, on_pick);
  Control(kTyped).installEventFilter(this);
  Control(kList).setFocusProxy(&Control(kTyped));
  SelectRow(0);
  if (mode_ == kFillInNames) {
    SelectRow(
        static_cast<int>(std::ranges::find(list(), "", &SpeakerEntry::current) - list().begin()));
  }
  FocusControl(kTyped);
  startTimer(kLookMs);
}

void CSpeakerListDlg::AddButtons() {
  const auto add = [this](int id, std::function<void()> action) {
    OnClick(id, [this, action] {
      action();
      FocusControl(kTyped);
    });
  };
  add(kInsert, [this] { OnInsert(); });
  add(kDelete, [this] { OnDelete(); });
  add(kChange, [this] { OnChange(); });
  add(kMoveUp, [this] { OnMove(-1); });
  add(kMoveDown, [this] { OnMove(1); });
  OnDoubleClick(kList, [this] { OnChange(); });
}

void CSpeakerListDlg::AddSeatingSwitch() {
  CMainFrame* frame = GetMainFrame();
  if (!frame) return EnableControl(kSeating, false);
  SetChecked(kSeating, frame->router().GetState(cmd::kSeating).is_on.value_or(false));
  OnUserChange(kSeating, [this, frame] {
    if (auto* chart = dynamic_cast<CDialogExt*>(frame->GetUtilityWindow(cmd::kSeating, true))) {
      chart->KeepClearOf(frameGeometry());
    }
    frame->router().Run(cmd::kSeating);
    activateWindow();
    FocusControl(kTyped);
  });
}

// The list ----------------------------------------------------------------------------------------

const SpeakerList& CSpeakerListDlg::list() const {
  return document_ ? document_->header().speakers : Settings().speakers;
}

void CSpeakerListDlg::ChangeList(const std::function<void(SpeakerList&)>& change) {
  has_changed_ = true;
  is_picked_ = false;
  if (!document_) return change(Settings().speakers);
  const SpeakerList before = list();
  change(document_->EditHeaderKeepingLayout().speakers);
  KeepFormerSpeakers(*document_, before);
}

std::u16string CSpeakerListDlg::GetLabelName(const std::string& name) const {
  return document_ ? WithNamesOfLabels(*document_, name) : StdStringToWString(name);
}

int CSpeakerListDlg::row() const { return GetNumber(kList); }

const SpeakerEntry* CSpeakerListDlg::selected() const {
  return row() >= 0 && row() < std::ssize(list()) ? &list()[row()] : nullptr;
}

bool CSpeakerListDlg::TakesTypedName() const {
  return selected() && selected()->current.empty() && !match_.by_shortcut;
}

void CSpeakerListDlg::FillList() {
  shown_ = list();
  auto& table = Control<QTreeWidget>(kList);
  const int blank_row = static_cast<int>(shown_.size());
  while (table.topLevelItemCount() <= blank_row) new QTreeWidgetItem(&table);
  while (table.topLevelItemCount() > blank_row + 1) {
    const QSignalBlocker quiet(table);
    delete table.topLevelItem(blank_row + 1);
  }
  for (int i = 0; i < blank_row; ++i) {
    const SpeakerEntry& speaker = shown_[i];
    QTreeWidgetItem& item = *table.topLevelItem(i);
    item.setIcon(kShortcutColumn, Swatch(speaker.color));
    item.setText(kShortcutColumn, ToQt(speaker.hotkey));
    item.setText(kCurrentColumn,
                 ToQt(i == row() && TakesTypedName() ? GetText(kTyped) : speaker.current));
    item.setText(kMasterColumn, ToQt(speaker.master));
    item.setText(kGroupColumn, GroupText(speaker.group));
  }
  QTreeWidgetItem& blank = *table.topLevelItem(blank_row);
  blank.setIcon(kShortcutColumn, {});
  for (int column = 0; column < kColumns; ++column) blank.setText(column, {});
}

void CSpeakerListDlg::SelectRow(int wanted) {
  FillList();
  SetNumber(kList, std::clamp(wanted, 0, static_cast<int>(list().size())));
  FillList();
}

void CSpeakerListDlg::SelectSpeakerOf(std::u16string_view label) {
  const int row = FindSpeakerOfLabel(list(), label);
  // Somebody who has another name in the list by now is none of the others.
  const bool is_unknown = row < 0 && !label.empty();
  SelectRow(is_unknown ? static_cast<int>(list().size()) : row);
}

void CSpeakerListDlg::timerEvent(QTimerEvent*) {
  if (shown_ != list()) FillList();
}

// Typing ------------------------------------------------------------------------------------------

void CSpeakerListDlg::SetTypedText(const std::string& text) {
  SetText(kTyped, text);
  OnTyped();
}

void CSpeakerListDlg::OnTyped() {
  match_ = MatchSpeaker(list(), GetText(kTyped));
  // While names are being filled in, typing doesn't select another speaker if the selected row is
  // waiting for a name.
  if (mode_ == kFillInNames && TakesTypedName()) return FillList();
  SelectRow(match_.slot);
}

void CSpeakerListDlg::ClearTyped() {
  SetText(kTyped, "");
  match_ = {};
}

bool CSpeakerListDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress && OnKey(static_cast<QKeyEvent*>(event)->key()))
    return true;
  return CDialogExt::eventFilter(watched, event);
}

bool CSpeakerListDlg::TakeTypedName() {
  if (!TakesTypedName() || GetText(kTyped).empty()) return false;
  ChangeList([this](SpeakerList& speakers) {
    speakers[row()].current = GetText(kTyped);
    if (document_) UseNameOfRow(*document_, row(), true);
  });
  KeepLetters(GetWideText(kTyped));
  is_picked_ = true;
  return true;
}

/// Stores the full name for labels, since the list can't hold all of its letters.
void CSpeakerListDlg::KeepLetters(const std::u16string& name) {
  if (document_) KeepNameForLabels(*document_, name);
}

bool CSpeakerListDlg::OnKey(int key) {
  if (key == Qt::Key_Right) {
    if (TakeTypedName()) ClearTyped();
    OnChange();
    return true;
  }
  const std::pair<int, int> targets[] = {{Qt::Key_Up, row() - 1},
                                         {Qt::Key_Down, row() + 1},
                                         {Qt::Key_PageUp, row() - kRowsAPage},
                                         {Qt::Key_PageDown, row() + kRowsAPage},
                                         {Qt::Key_Home, 0},
                                         {Qt::Key_End, static_cast<int>(list().size())}};
  for (const auto& [code, target] : targets) {
    if (key != code) continue;
    is_picked_ = true;
    SelectRow(target);
  }
  return false;
}

// Buttons -----------------------------------------------------------------------------------------

void CSpeakerListDlg::OnInsert(const SpeakerEntry& preset) {
  const int slot = selected() ? row() : -1;
  CSpeakerDataDlg dialog(preset, mode_ == kMasterList, this);
  if (!RunDialog(dialog)) return;
  ClearTyped();
  KeepLetters(dialog.GetCurrentName());
  int added = 0;
  ChangeList([&](SpeakerList& speakers) {
    added = InsertSpeaker(speakers, slot, dialog.speaker);
    if (document_) UseNameOfRow(*document_, added, false);
  });
  SelectRow(added);
}

void CSpeakerListDlg::OnDelete() {
  if (!selected()) return;
  ChangeList([this](SpeakerList& speakers) { DeleteSpeaker(speakers, row()); });
  SelectRow(std::min(row(), static_cast<int>(list().size()) - 1));
}

void CSpeakerListDlg::OnMove(int by) {
  bool has_moved = false;
  ChangeList([&](SpeakerList& speakers) { has_moved = SwapSpeakers(speakers, row(), row() + by); });
  if (has_moved) SelectRow(row() + by);
}

void CSpeakerListDlg::OnChange() {
  if (!selected()) return OnInsert({.current = GetText(kTyped)});
  const int slot = row();
  const SpeakerEntry before = *selected();
  CSpeakerDataDlg dialog(before, mode_ == kMasterList, this);
  if (!RunDialog(dialog)) return;
  KeepLetters(dialog.GetCurrentName());
  // While the dialog was open, a translation may have put a new speaker into the free slot.
  if (slot >= std::ssize(list()) || (IsEmpty(before) && !IsEmpty(list()[slot]))) {
    ChangeList([&](SpeakerList& speakers) { InsertSpeaker(speakers, -1, dialog.speaker); });
    return SelectRow(static_cast<int>(list().size()) - 1);
  }
  // A colleague may have renamed him meanwhile.
  const std::string present = list()[slot].current;
  const std::u16string old_name = GetLabelName(present);
  const std::u16string new_name = dialog.GetCurrentName();
  // The dialog shows the listed form, which may lack letters that labels have.
  const bool is_renamed = document_ && old_name != new_name && !old_name.empty() &&
                          !new_name.empty() && new_name != StdStringToWString(before.current);
  if (is_renamed || dialog.speaker.current == before.current) dialog.speaker.current = present;
  ChangeList([&](SpeakerList& speakers) {
    SpeakerEntry& changed = speakers[slot];
    changed.master = dialog.speaker.master;
    changed.current = dialog.speaker.current;
    changed.hotkey = dialog.speaker.hotkey;
    changed.color = dialog.speaker.color;
    changed.group = dialog.speaker.group;
    if (document_ && before.current.empty()) UseNameOfRow(*document_, slot, true);
  });
  if (document_) CopySlotLooks(list(), Settings().speakers);
  ClearTyped();
  if (is_renamed) Rename(slot, old_name, new_name);
  SelectRow(mode_ == kPick ? slot : slot + 1);
}

void CSpeakerListDlg::Rename(int slot, std::u16string old_name, const std::u16string& new_name) {
  enum Answer { kAll, kBlock, kForward };
  if (mode_ != kPick) {
    return SpeakerRenaming(old_name, new_name, slot).RenameWhatFollows(*document_);
  }
  const int answer =
      ShowAlert(str::kChangeWhichPart, Buttons::kOwnLabels, old_name + u" = " + new_name);
  // Joined takes have a row for each reporter's strokes.
  const auto is_called_so = [&](const SpeakerEntry& each) {
    return IsSameName(each.current, list()[slot].current);
  };
  const bool has_namesakes = std::ranges::count_if(list(), is_called_so) > 1;
  const bool are_one =
      (answer == kAll || answer == kForward) && has_namesakes &&
      ShowAlert(str::kOnePersonInAllRows, Buttons::kYesNoSafe, old_name) == quorvex::Answer::kYes;
  old_name = GetLabelName(list()[slot].current);  // as above
  const SpeakerRenaming renaming(old_name, new_name, are_one ? -1 : slot);
  if (answer == kAll) {
    renaming.RenameAll(*document_);
  } else if (answer == kForward) {
    const CDocHandle* const cursor = edit_ ? &edit_->cursor : document_->cursor();
    const CDocHandle from(cursor ? *cursor : document_->edit_position());
    // Whose are the last words? Another one's until now, or his first, which only the user knows.
    const bool is_open = document_->TakesLiveStrokes() && from.IsAtDocumentEnd() &&
                         !from.GetParagraphText().empty() &&
                         quorvex::GetLabelName(*document_, from.GetParagraph()) == old_name;
    const bool are_his = is_open && ShowAlert(str::kSpeaksAlready, Buttons::kYesNoSafe, new_name) ==
                                        quorvex::Answer::kYes;
    AsOneStep(*document_, [&] {
      if (are_his) return renaming.RenameFrom(from);
      is_open ? renaming.RenameWhatFollows(*document_) : renaming.RenameForward(from);
    });
    if (edit_) edit_->Show();
  } else if (answer == kBlock && edit_ && edit_->block.Exists()) {
    edit_->Change([&] {
      CDocHandle end(edit_->block.end());
      if (edit_->block.EndsBeforeParagraph()) end.SetBeforeParagraphStart();
      renaming.CorrectLabels(edit_->block.start(), end);
    });
  } else if (answer == kBlock) {
    ShowAlert(str::kNothingSelected);
  }
}

void CSpeakerListDlg::OnOK() {
  StoreValues();
  const std::string typed = GetText(kTyped);
  TakeTypedName();
  const bool is_typed = !selected() || selected()->current == typed;
  chosen_ = is_typed ? GetWideText(kTyped) : GetLabelName(selected()->current);
  const bool lacks_name = match_.by_shortcut && (!selected() || chosen_.empty());
  if (mode_ == kFillInNames && !typed.empty()) {
    ClearTyped();
    return SelectRow(lacks_name ? row() : row() + 1);
  }
  if (!lacks_name) CDialogExt::accept();
}

void CSpeakerListDlg::done(int result) {
  for (int column = 0; column < kGroupColumn; ++column) {  // the last column takes what is left
    Settings().speaker_columns[column] = Control<QTreeWidget>(kList).columnWidth(column);
  }
  if (document_ && result == Accepted) CopySlotLooks(list(), Settings().speakers);
  if (document_ && has_changed_) {
    document_->SyncSession();
    document_->UpdateAllViews(UpdateHint::kFonts);  // labels have the colours of their speakers
  }
  CDialogExt::done(result);
}

std::optional<std::u16string> RunSpeakerList(CSpeakerListDlg& dialog, CEngDoc& document) {
  const bool accepted = RunDialog(dialog);
  if (dialog.has_changed() && Settings().save_speakers) AddSpeakersToJobDictionary(document);
  return accepted ? std::optional(dialog.chosen()) : std::nullopt;
}

std::optional<std::u16string> PickSpeaker(EditSession& edit, QWidget* parent,
                                          const std::string& typed) {
  CSpeakerListDlg dialog(CSpeakerListDlg::kPick, parent, &edit.document(), &edit);
  if (!typed.empty()) dialog.SetTypedText(typed);
  return RunSpeakerList(dialog, edit.document());
}

}  // namespace quorvex
