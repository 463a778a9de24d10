#pragma once

#include <optional>
#include <string>
#include <vector>

#include "spelling/spell_choice.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows one fault and asks what to do about it. Word lists and exceptions are changed by the
/// dialog itself, the text has to be changed by the caller.
class CSpellErrorDlg : public CDialogExt {
 public:
  CSpellErrorDlg(FaultKind kind, const std::u16string& text, QWidget* parent = nullptr);

  /// The user's decision, valid after OK.
  SpellChoice choice;

  /// Asks a search site for more spellings, which are added to the list while the dialog is open.
  void AskWeb();
  /// Hides the buttons for pausing a check and for defining strokes. For callers that have neither.
  void OfferNoCheckActions();

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  struct Line {
    std::string shown;
    std::string replacement;
    SpellAction action = SpellAction::kChange;
    ParagraphChoice paragraph = ParagraphChoice::kAskForType;
    bool is_from_web = false;
  };

  void ConnectControls();
  void OfferLines();
  void OfferParagraphChanges();
  void AddSuggestion(const std::string& word, bool is_from_web = false);
  void AddWebSuggestions(const std::vector<std::string>& words);
  void AddLine(Line line);
  void SelectLine(int row);
  void OnSelectSuggestion();
  void OnReplaceEdited();
  void MakeDefault(int button);

  std::u16string TextToAccept() const;
  void Finish(SpellAction action);
  void Change();
  void Add();
  void Delete();
  void ShowDefinition();

  const FaultKind kind_;
  const std::u16string text_;
  std::vector<Line> lines_;
  bool is_edited_ = false;  ///< the user has typed since choosing a line of the list
};

/// Lets the user choose the spelling of one word. Nothing when cancelled.
std::optional<SpellChoice> AskAboutWord(const std::u16string& word, QWidget* parent);

/// Stores punctuation or a double word as a permanent exception.
void AcceptAsException(const std::string& text);

}  // namespace quorvex
