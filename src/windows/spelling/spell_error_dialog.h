#pragma once

#include <optional>
#include <string>
#include <vector>

#include "spelling/spell_choice.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows one fault and lets the user decide. It changes the word lists and the exceptions itself;
/// the text is the caller's to change.
class CSpellErrorDlg : public CDialogExt {
 public:
  CSpellErrorDlg(FaultKind kind, const std::u16string& text, QWidget* parent = nullptr);

  /// Once the dialog was accepted.
  SpellChoice choice;

  /// Asks a search site for more spellings, which come in while the dialog is open.
  void AskWeb();
  /// For callers that have no check to pause and no strokes to define.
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
  bool is_edited_ = false;  ///< the user has typed since a line was chosen
};

/// Lets the user choose the spelling of one word. Nothing when cancelled.
std::optional<SpellChoice> AskAboutWord(const std::u16string& word, QWidget* parent);

/// Makes punctuation or a double word an exception, for good.
void AcceptAsException(const std::string& text);

}  // namespace quorvex
