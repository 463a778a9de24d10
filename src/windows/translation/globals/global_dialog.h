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

/// Strokes that are marked in a window, whose edges the dialog moves.
class MarkedStrokes {
 public:
  enum class Edge { kStart, kEnd };

  /// The strokes, and their present text if they have one.
  virtual DixEntry GetEntry() = 0;
  /// By one translation or stroke. The last one stays marked.
  virtual void MoveEdge(Edge edge, bool later) = 0;
  /// Their place in a transcript, where the entry can be applied as a global.
  virtual std::optional<Stretch> GetPlace() { return {}; }

 protected:
  ~MarkedStrokes() = default;
};

/// What the dialog is opened for.
struct GlobalDialogUse {
  bool chooses_destination = true;  ///< else it is the main dictionary, or the caller's own
  CEngDoc* document = nullptr;      ///< whose job dictionaries are offered; none: the user's
  MarkedStrokes* marked = nullptr;  ///< none: the strokes are those of the preset entry
  bool checks_text = true;          ///< braces and spelling at OK, if the user wants that
  std::string job_dictionary = {};  ///< its name, where the caller has one of its own
};

/// Takes the text of a global or of a new dictionary entry, and where it is to go.
///
///   CGlobalDlg dialog(window, {.entry = outline});
///   if (RunDialog(dialog)) AddDefinedEntry(window, dialog.definition, nullptr);
class CGlobalDlg : public CDialogExt {
 public:
  static constexpr int kDeleteMarked = 7;  ///< the `result()` of "Delete"

  /// A `find_text` in the preset makes it begin as a text global.
  CGlobalDlg(QWidget* parent, EntryDefinition preset, const GlobalDialogUse& use = {});

  EntryDefinition definition;  ///< after OK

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
  /// None unless the marked words were dictated.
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
  int suggestion_round_ = 0;  ///< tells an answer of the search site that comes too late
  int capitalize_presses_ = 0;
  LockSpaceCycle lock_spaces_;
  bool digit_picks_ = false;  ///< nothing has been typed since the suggestions came
  QString picking_digit_;     ///< while the suggestion that it picked stands untouched
  bool other_analysis_ = false;
  bool suggests_destination_ = true;
  bool has_warned_ = false;  ///< of this very text: the next OK takes it
  bool waits_for_destination_ = false;
};

}  // namespace quorvex
