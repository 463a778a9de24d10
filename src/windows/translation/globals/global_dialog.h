#pragma once

#include <optional>
#include <string>
#include <vector>

#include "translation/globals/entry_destination.h"
#include "translation/globals/entry_text.h"
#include "translation/globals/translations.h"
#include "windows/kit/dialog_ext.h"

class QLineEdit;

namespace quorvex {

class CPopWnd;
class Dictation;

/// The strokes that are marked in a window. The dialog can move the edges of the mark.
class MarkedStrokes {
 public:
  enum class Edge { kStart, kEnd };

  /// The strokes, and their present text if they have one.
  virtual DixEntry GetEntry() = 0;
  /// Moves an edge by one translation or stroke. At least one always stays marked.
  virtual void MoveEdge(Edge edge, bool later) = 0;
  /// The place of the strokes in a transcript, if they are in one. Then the entry can be applied as
  /// a global.
  virtual std::optional<Stretch> GetPlace() { return {}; }

 protected:
  ~MarkedStrokes() = default;
};

/// How the dialog is used by its caller.
struct GlobalDialogUse {
  bool chooses_destination = true;  ///< if not, it is the main dictionary or the caller's own
  CEngDoc* document = nullptr;      ///< offers its job dictionaries; null: the user's
  MarkedStrokes* marked = nullptr;  ///< null: uses the strokes of the preset entry
  bool checks_text = true;          ///< checks braces and spelling at OK, if the user wants that
  std::string job_dictionary = {};  ///< name of the caller's own job dictionary, if it has one
};

/// Asks for the text of a global or a new dictionary entry, and where to store it.
///
///   CGlobalDlg dialog(window, {.entry = outline});
///   if (RunDialog(dialog)) AddDefinedEntry(window, dialog.definition, nullptr);
class CGlobalDlg : public CDialogExt {
 public:
  static constexpr int kDeleteMarked = 7;  ///< the value of `result()` for "Delete"

  /// If the preset has a `find_text`, the dialog begins as a text global.
  CGlobalDlg(QWidget* parent, EntryDefinition preset, const GlobalDialogUse& use = {});

  EntryDefinition definition;  ///< the entry as defined, valid after OK

  const std::vector<std::string>& suggestions() const { return suggestions_; }

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void moveEvent(QMoveEvent* event) override;

 private:
  QLineEdit& edit() const;
  bool IsTextGlobal() const;

  // Building
  void AddEdgeButtons(int control, MarkedStrokes::Edge edge);
  void FillDestinations();
  void FillSpecialEntries();
  void ConnectButtons();
  void HideWhatHasNoUse();

  // The marked strokes
  void MoveEdge(MarkedStrokes::Edge edge, bool later);
  void Refresh();
  /// The service for dictation if the marked words were dictated; otherwise null.
  Dictation* FindDictation() const;
  void PlayDictation();

  // Suggestions
  void RefreshSuggestions();
  void AskSearchSite();
  void ShowSuggestions();
  void PickByDigit();
  void TakeBackPick();
  void PickSuggestion(std::size_t line);

  // The text
  void OnTextChanged();
  void SuggestDestination();
  void Insert(std::string_view text);
  void InsertSpecialEntry(int row);
  void InsertSpeaker();
  void CorrectWord();
  void Review();

  // Keys
  bool OnKey(const QKeyEvent& event, bool in_text);
  bool OnControlKey(const QKeyEvent& event);
  bool OnDestinationKey(int key);

  // OK
  std::u16string GetMarkedText() const;
  void ShowMarkedText();
  bool CheckText(const std::string& text);
  bool CheckDestination(int destination);

  const GlobalDialogUse use_;
  const bool in_transcript_;
  std::vector<std::string> job_dictionaries_;
  std::string marked_text_;
  CPopWnd* pop_up_;
  std::vector<std::string> suggestions_;
  int suggestion_round_ = 0;  ///< recognises answers of the search site that come too late
  int capitalize_presses_ = 0;
  LockSpaceCycle lock_spaces_;
  bool digit_picks_ = false;  ///< nothing was typed since the suggestions came
  QString picking_digit_;     ///< the digit that has picked the text, until that is changed
  bool other_analysis_ = false;
  bool suggests_destination_ = true;
  bool has_warned_ = false;  ///< the user was warned about this text; the next OK accepts it
  bool waits_for_destination_ = false;
};

}  // namespace quorvex
