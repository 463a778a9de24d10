// What is taken back. The same words mostly come again at once, perhaps parted into other lines, so
// a receiver may show them already: one that can't erase has kept them, and others have them on the
// row above as long as nothing else follows.

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/eng_doc.h"
#include "realtime/out_real.h"

namespace quorvex {

namespace {

/// Takes the last number off the list, if it is this one.
bool TakeLast(std::vector<int>& numbers, int number) {
  if (numbers.empty() || numbers.back() != number) return false;
  numbers.pop_back();
  return true;
}

bool HasText(std::u16string_view line) { return line.find_first_not_of(u' ') != line.npos; }

/// Whether the paragraph has no text for receivers yet, or only punctuation that the program put
/// there.
bool IsAtEmptyStart(const CDocHandle& at) {
  CDocHandle start = at;
  if (start.IsBeforeParagraphStart()) start.MoveToParagraphStart();
  start.SkipToTextChar();
  const CParagraph& paragraph = start.GetParagraph();
  int index = start.GetCharIndex();
  while (index < paragraph.GetTextLength() && paragraph.air().At(index) == AirMark::kOffAir) {
    index = paragraph.text().NextText(index);
  }
  if (index >= paragraph.GetTextLength()) return true;
  return start.IsAtParagraphTextStart() && start.GetTextType() == kAutoText;
}

}  // namespace

void COutReal::TakeBackRunningText() {
  if (line_.characters == left_at_) {
    has_line_ = false;  // the words since are gone
    --*left_at_;
  }
  if (TakeLast(line_.skipped_blanks, line_.characters--)) {
    line_.skipped_space = false;
  } else {
    int erased = 1;
    const char16_t last = line_.word.empty() ? said_.TakeBackCharacter(erased) : u'\0';
    if (IsLowSurrogate(last)) erased = 0;  // it leaves with the first half
    const bool was_sent = last != u'\0' && erased > 0 && CanErase();
    if (!was_sent || !line_.is_row_free) {
      for (; erased > 0; --erased) TakeBackCharacter();
    }
    if (was_sent && line_.is_row_free) line_.left_above.insert(0, 1, last);
  }
  if (!ShowsCaptions() && line_.characters == line_.row_begins_at) {  // captions know their rows
    line_.is_row_free = true;
    line_.left_above = line_.left_above_row;
  }
  if (!line_.wraps.empty() && line_.wraps.back().characters == line_.characters) TakeBackWrap();
}

void COutReal::TakeBackWrap() {
  const int column = line_.wraps.back().column;
  line_.wraps.pop_back();
  line_.is_row_free = false;
  // The next row is that of a name which stands below all this and waits for another word.
  if (!settings_.allow_backspaces && line_.characters < named_again_at_) return;
  // A row that was begun stays where nothing can be taken back.
  if (!std::exchange(line_.row_pending, false)) {
    if (!CanErase()) return;
    TakeBackNewLine();
  }
  said_.GoOnWithWord();
  const bool stays_on_row = line_.is_row_free;
  line_.column = stays_on_row ? settings_.left_margin : column;
  line_.has_words = !stays_on_row;
}

void COutReal::TakeBackCharacter() {
  if (line_.word.empty()) {
    if (!CanErase() || line_.skipped_space || !HasScreen()) return;
    if (line_.column > settings_.left_margin) --line_.column;
    return Backspace();
  }
  const char16_t last = line_.word.back();
  line_.word.pop_back();
  if (LineState::IsMarker(last)) {
    RestoreCaps();
    TakeBackCharacter();
  }
  if (settings_.force_margins || !line_.word.empty()) return;
  if (position_ && !IsAtEmptyStart(*position_)) line_.row_pending = false;
}

void COutReal::TakeBackLineText(std::u16string_view text) {
  if (settings_.force_margins) return;
  for (std::size_t i = 0; i < text.size(); ++i) TakeBackCharacter();
}

void COutReal::TakeBackLineEnd() {
  if (line_.line_ends.empty()) return;
  const int blanks = line_.line_ends.back();
  line_.line_ends.pop_back();
  said_.GoOnWithWord();
  if (blanks == LineState::kSameLine) {
    line_.has_gone_on = false;
    return;
  }
  if (blanks == LineState::kLeftOut) {  // by a name that only this output was told
    --line_.characters;
  } else if (blanks < 0) {
    TakeBackRunningText();
  }
  if (settings_.force_margins) return;
  if (CanErase()) TakeBackNewLine();
  line_.at_start = line_.is_row_due = false;
  // Blanks at the line's end never went out, so the receiver must not get their backspaces either.
  line_.word.append(blanks, u' ');
}

void COutReal::TakeBackParagraph(std::u16string_view text) {
  if (line_.IsLineGoingOn()) return;  // it was begun before the crash
  const std::u16string head = MakeHead(text);
  const bool is_waiting = IsHeadWaiting(ToBytes(head));
  if (is_waiting) TakeBackWaitingHead();
  // The one that waits may have come again below text that has been taken back since.
  const bool has_gone_out = !is_waiting || line_.characters < named_again_at_;
  if (has_gone_out && HasText(text) && (!CanErase() || IsRowEmpty())) {
    shows_wrong_name_ = true;  // it stays, and whoever goes on would speak under it
    switch_.ForgetSpeaker();
  }
  said_.TakeBackHead(has_gone_out);
  for (int i = has_gone_out ? CountCharacters(head) : 0; i > 0; --i) TakeBackCharacter();
  if (!settings_.force_margins) return;
  // The line is as it was before the paragraph began, with the blank that stands for its end.
  line_.word = u" ";
  if (!line_.line_ends.empty() && line_.line_ends.back() == LineState::kLeftOut) {
    line_.line_ends.back() = -1;
  }
  if (has_gone_out && !CanErase()) return;
  if (has_gone_out) TakeBackNewLine();
  line_.column = line_.column_before_paragraph;
  line_.has_words = line_.had_words_before_paragraph;
}

/// Whether all that was on the last row has been taken back. More may stand on those that have
/// rolled up.
bool COutReal::IsRowEmpty() const {
  return ShowsCaptions() ? !HasText(StdStringToWString(screen_.RowText(screen_.current_row())))
                         : line_.is_row_free;
}

/// Text goes from above a name that only this output has: that goes first, with its line.
void COutReal::TakeBackNameAbove() {
  if (named_again_.empty() || line_.characters > named_again_at_) return;
  const auto told = std::exchange(named_again_, {});
  if (!CanErase() || ShowsCaptions() || TakesRefreshes() || named_again_at_ == 0) return;
  for (const auto& [event, text, at] : told | std::views::reverse) {
    if (event == OutputEvent::kParagraph) TakeBackParagraph(FindLetters(text));
    if (event == OutputEvent::kEndOfLine) TakeBackLineEnd();
  }
}

/// The name that is read now may be one that was taken back when it couldn't be erased any more.
void COutReal::CheckNameAbove() {
  if (!settings_.allow_backspaces || TakesRefreshes()) return;
  const bool is_behind_name = line_.characters >= named_again_at_;
  if (!is_behind_name) named_again_at_ = 0;  // its letters were taken for those of the text
  if (!is_behind_name || (shows_wrong_name_ && IsRowEmpty())) switch_.ForgetSpeaker();
}

// What the receiver shows already -----------------------------------------------------------------

void COutReal::LeaveOutShownText(std::u16string& text, std::optional<CDocHandle>& place) {
  const bool is_above = IsTextAbove(text);
  // Where a line breaks, the blank comes before the word that may still stand above.
  const bool is_break = text == u" " && line_.is_row_free && !line_.left_above.empty();
  if (is_above || is_break || IsMarkAbove(text)) {
    line_.left_above.erase(0, is_above ? text.size() : is_break ? 0 : std::u16string::npos);
    line_.characters += LineState::CountCharacters(text);
    said_.Add(std::exchange(text, {}), place);  // it may still be redacted
    return;
  }
  if (line_.is_row_free && !line_.left_above.empty()) line_.left_above_row = line_.left_above;
  line_.left_above.clear();
  if (KeepsTakenBackText()) SpareShownText(text, place);
  if (text.empty()) return;
  const bool begins_word = text.front() == u' ' || !(said_.IsInWord() || said_.GoesOnAt(place));
  const bool lacks_start = line_.is_row_free || (!has_line_ && said_.EndsInTakenBack());
  if (begins_word || !IsOfWord(text.front())) {
    if (RepeatHalfWord() && begins_word && text.front() != u' ') text.insert(0, 1, u' ');
  } else if (lacks_start && line_.word.empty()) {
    RepeatWordStart(text, place);
  }
}

/// Whether the text still stands on the row above: whole words, or the mark behind them. One that
/// is new there is left out, as in `IsMarkAbove`.
bool COutReal::IsTextAbove(std::u16string_view text) const {
  const std::u16string_view above = line_.left_above;
  const bool has_new_mark =
      !above.empty() && text.starts_with(above) && LineState::IsLoneMark(text.substr(above.size()));
  if (has_new_mark && IsOfWord(above.back()) && !TakesRefreshes()) return true;
  if (!above.starts_with(text)) return false;
  return above.size() == text.size() || !IsOfWord(above[text.size()]) || !IsOfWord(text.back());
}

/// Whether the text is a mark that would stand alone: the words that were taken back in front of it
/// are still to be read, and have theirs, or its word is on the row above, which no backspace
/// reaches.
bool COutReal::IsMarkAbove(std::u16string_view text) const {
  if (!LineState::IsLoneMark(text) || LacksHalfWord()) return false;
  if (!CanErase() && !line_.HoldsLetters() && said_.TakesNoMark()) return true;
  if (!settings_.allow_backspaces) return false;
  if (line_.is_row_free && line_.word.empty() && !ShowsCaptions() && !TakesRefreshes()) return true;
  return !line_.left_above.empty() && IsMarkOfWord(line_.left_above.back());
}

/// Whether the receiver still shows the last word with an ending that was taken back.
bool COutReal::LacksHalfWord() const {
  const bool is_kept = line_.is_row_free || !settings_.allow_backspaces;
  return is_kept && line_.word.empty() && !TakesRefreshes() && said_.EndsInHalfWord();
}

/// Has the receiver get such a word whole before anything else follows. Returns whether there was
/// one.
bool COutReal::RepeatHalfWord() {
  if (!LacksHalfWord()) return false;
  const bool begins_line = !said_.IsInWord();
  std::optional<CDocHandle> place;
  std::u16string word = said_.TakeBackHalfWord(place);
  line_.characters -= LineState::CountCharacters(word);
  word.erase(0, word.find_first_not_of(u' '));
  if (!begins_line) word.insert(0, 1, u' ');
  AddToWord(word, place);
  return true;
}

/// Whether the receiver still shows text that was taken back: its output can't erase, and another
/// one has moved words or broken lines otherwise.
bool COutReal::KeepsTakenBackText() const {
  return !settings_.allow_backspaces && !line_.HoldsLetters() && said_.EndsInTakenBack();
}

/// Leaves away what the receiver shows already. A word that has become another one is sent whole.
void COutReal::SpareShownText(std::u16string& text, std::optional<CDocHandle>& place) {
  if (text.find_first_not_of(u' ') == text.npos) return;
  // The blank before what was taken back is that of the next word.
  if (text.front() != u' ' &&
      (TakeLast(line_.skipped_blanks, line_.characters) || said_.TakeBackBlank())) {
    text.insert(0, 1, u' ');
    --line_.characters;
  }
  const bool is_row_due = std::exchange(line_.is_row_due, false);
  std::size_t shown = said_.TakeUp(text, place);
  if (shown == 0) shown = said_.TakeUpRewritten(text, place);
  if (shown > 0) {
    const int characters = LineState::CountCharacters(text.substr(0, shown));
    line_.characters += characters;
    if (place) place->MoveChars(characters);
    text.erase(0, shown);
    line_.word.clear();
  } else if (is_row_due) {
    line_.word.clear();
    NewLine();
    line_.column = settings_.left_margin;
    line_.has_words = line_.in_word = false;
  } else if (line_.word.empty() && IsOfWord(text.front())) {
    RepeatWordStart(text, place);
  }
}

}  // namespace quorvex
