#pragma once

#include <functional>
#include <optional>

#include "editor/speakers/speaker_slots.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CEngDoc;
class EditSession;

/// The speakers of a transcript, or the user's master list. Changes go into the list at once: a
/// translation may be using it, and adding to it, while the dialog is open.
class CSpeakerListDlg : public CDialogExt {
 public:
  enum Mode { kMasterList = 0, kFillInNames = 1, kPick = 2 };

  /// With an edit session, the user can also rename the speaker only in the block or from the
  /// cursor on.
  CSpeakerListDlg(Mode mode, QWidget* parent, CEngDoc* document = nullptr,
                  EditSession* edit = nullptr);

  /// Puts a text into the field as if the user had typed it, except that a speaker's shortcut
  /// doesn't close the dialog.
  void SetTypedText(const std::string& text);
  void SelectSpeakerOf(std::u16string_view label);

  /// The chosen name as it goes into a label, with letters that the list can't store.
  const std::u16string& chosen() const { return chosen_; }
  /// False when the user has changed the list and picked nobody since. The row that is selected
  /// then is only the one that was changed.
  bool is_picked() const { return is_picked_; }
  bool has_changed() const { return has_changed_; }

  void accept() override { OnOK(); }
  void done(int result) override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  const SpeakerList& list() const;
  /// Changes the list at once. What a transcript has keeps the names that it was written with.
  void ChangeList(const std::function<void(SpeakerList&)>& change);
  std::u16string GetLabelName(const std::string& name) const;
  int row() const;
  /// The selected speaker; null on the blank row.
  const SpeakerEntry* selected() const;
  /// Whether the text in the field would become the name of the selected row.
  bool TakesTypedName() const;

  void AddButtons();
  void AddSeatingSwitch();
  void FillList();
  void SelectRow(int row);
  void OnTyped();
  /// Puts the typed text into the selected row if that is waiting for a name.
  bool TakeTypedName();
  void KeepLetters(const std::u16string& name);
  bool OnKey(int key);
  void ClearTyped();

  void OnInsert(const SpeakerEntry& preset = {});
  void OnDelete();
  void OnMove(int by);
  void OnChange();
  /// Gives a speaker of the transcript another name, as far as the user wants it.
  void Rename(int slot, std::u16string old_name, const std::u16string& new_name);
  void OnOK();

  const Mode mode_;
  CEngDoc* const document_;
  EditSession* const edit_;
  SpeakerList shown_;
  SpeakerMatch match_;
  std::u16string chosen_;
  bool has_changed_ = false;
  bool is_picked_ = true;
};

/// Runs a list of a transcript's speakers. If the user wants that, changed names are also stored in
/// the job's dictionary. Returns the chosen name; nothing when cancelled.
std::optional<std::u16string> RunSpeakerList(CSpeakerListDlg& dialog, CEngDoc& document);

/// Lets the user choose one of the transcript's speakers. The field begins with `typed`.
std::optional<std::u16string> PickSpeaker(EditSession& edit, QWidget* parent,
                                          const std::string& typed = {});

}  // namespace quorvex
