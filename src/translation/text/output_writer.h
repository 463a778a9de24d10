#pragma once

#include <string>
#include <string_view>

#include "document/model/doc_handle.h"
#include "translation/strokes/entry_history.h"
#include "translation/text/output_lines.h"

namespace quorvex {

class RealtimeOutputs;
class TranslationHost;

/// The mark for one number or name of which output was switched in the midst. It would tell all of
/// it to whoever has missed a part, so it's for nobody who has.
AirMark JoinAirMarks(AirMark before, AirMark since, RealtimeOutputs* outputs);

/// Changes the transcript where the output stage writes. The history of entries and the lines that
/// receivers show learn of every change before it is made.
class OutputWriter {
 public:
  /// `at_end`: writes at the end of the position's paragraph, as sessions do, wherever it stands.
  OutputWriter(CDocHandle& at, TranslationHost& host, bool at_end, OutputLines::Sender send);

  CDocHandle& at() { return at_; }
  CEngDoc& document() const { return at_.GetDocument(); }
  bool writes_at_end() const { return at_end_; }
  EntryHistory& history() { return history_; }
  OutputLines& lines() { return lines_; }

  /// Moves the position to where the next text goes: in a session to the end of its paragraph.
  void MoveToWritingPlace();

  /// The character before the position; a period at a paragraph's start.
  char GetPreviousChar() const;
  /// The one before that; a blank when there is none.
  char GetCharBeforePrevious() const;
  std::string GetWordBefore() const;
  std::string GetWordAhead() const;
  /// The last words of the paragraph's text before the position.
  std::string GetTextBefore() const;
  bool IsAtTextStart() const { return at_.IsAtParagraphTextStart(); }
  /// Whether the paragraph has no words, at most a mark that the program put there.
  bool IsParagraphEmpty() const;

  void Write(std::string_view text, int type);
  void Write(std::u16string text, int type);
  void WriteStrokeCount(int strokes);
  /// Lets the paragraph, which is empty, begin with the strokes that have left no text in it.
  void GiveStrokesToParagraph();
  void WriteFont(int font);
  void EraseChar();
  /// Replaces the letter so many characters before the position. It stays on its stroke.
  void ReplaceLetter(int characters_before, char16_t letter);
  /// Replaces some letters in the same way, unless somebody has typed them.
  bool ReplaceText(int characters_before, int count, std::string_view text);
  /// Erases letters behind the position.
  void EraseAhead(int count);
  /// Erases the blanks before the position.
  void EraseBlanks();

  /// To be set when what stands there was said, and read, before a break or a crash.
  void SetFollowsBreak(bool follows) { follows_break_ = follows; }
  /// Begins a new paragraph at the position.
  void BreakParagraph();
  /// To be called before the paragraph's format, label or strokes are changed.
  void BeforeAttributeChange();
  /// To be called before something else changes the text from an index on, or at the position.
  void BeforeChange(int index);
  void BeforeOtherChange() { BeforeChange(at_.GetParagraph().text().BackOverCodes(at_.index())); }

 private:
  void TellLanguageModule(std::string_view text);

  CDocHandle& at_;
  TranslationHost& host_;
  const bool at_end_;
  bool follows_break_ = false;
  EntryHistory history_;
  OutputLines lines_;
};

}  // namespace quorvex
