#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "interchange/other_systems/english_keys.h"

namespace quorvex {

/// The RTF/CRE that another system's transcript becomes. Whatever is written, its groups are whole.
class CreOutput {
 public:
  enum Style { kNormal = 0, kQuestion = 1, kAnswer = 2, kColloquy = 3, kContin = 4, kParen = 7 };

  /// Writes RTF as it is. Lines end in a line feed alone.
  void WriteString(std::string_view rtf);
  /// Writes text of the DOS code page, and escapes what would be a code in RTF.
  void WriteText(std::string_view text);
  void WriteText(char character) { WriteText({&character, 1}); }
  /// Ends a line inside a paragraph. To RTF a line end is nothing, so two words need a blank.
  void WrapLine();
  /// The strokes of the text that follows.
  void WriteSteno(const std::vector<EnglishKeys>& strokes);

  /// Begins a paragraph. A header, a footer or a conflict that is still open ends.
  void OpenParagraph(Style style, std::string_view in_front = "\\par\n");
  /// The same, with the usual label of a question or an answer.
  void OpenLabelled(Style style);
  /// Keeps spacing and page commands for the next paragraph. Written between two paragraphs, they
  /// would change the first one.
  void WriteForNextParagraph(std::string_view rtf) { for_next_paragraph_ += rtf; }
  void WriteLabel(std::string_view label, std::string_view group = "{\\cxa ");

  /// Begins text that was never translated. In RTF/CRE it lasts up to the next blank or group.
  void BeginUntranslate() { WriteString("\\cxun "); }
  void EndUntranslate() { untranslate_ended_ = true; }
  void WriteUntranslate(std::string_view steno);

  bool IsInConflict() const { return in_conflict_; }
  void BeginConflict();
  void NextChoice();
  void EndConflict();
  /// Writes text that stood between brackets: "STENO/" is an untranslate, "one|other" a conflict.
  /// Anything else, such as "sic", has been said so, and keeps its brackets.
  void WriteBracketed(std::string_view text, std::string_view brackets);

  /// `word` is "header" or "footer".
  void BeginMarginal(std::string_view word);
  void EndMarginal();
  void SetUnderline(bool on) { WriteString(on ? "\\ul1 " : "\\ul0 "); }

  std::string Finish();

 private:
  std::string rtf_;
  std::string for_next_paragraph_;
  char16_t last_character_ = u' ';
  bool in_conflict_ = false;
  bool in_marginal_ = false;
  bool untranslate_ended_ = false;
};

/// Whether what stands before a colon names somebody who speaks: a title, a juror, a number.
bool PassesSpeakerTest(std::string_view label);
std::string_view WithoutLeadingBlanks(std::string_view text);
/// Takes a label such as "Q.  " off the front of the text: blanks, the letter, a period and blanks,
/// as far as they are there. Returns what it has taken.
std::string_view TakeLetterLabel(std::string_view& text, char letter);

/// How a line that has its label in its text begins: "Q.  Did you", "THE COURT:  Go on".
struct LineLabel {
  enum Kind { kNone, kQuestion, kAnswer, kSpeaker, kByLine, kOtherColon };
  Kind kind = kNone;
  std::size_t length = 0;  ///< up to the blanks behind it
};
LineLabel ReadLineLabel(std::string_view line);

}  // namespace quorvex
