#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/model/text_codes.h"
#include "realtime/air_lines.h"
#include "realtime/out_real.h"
#include "realtime/output_types.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;

void TrimStart(std::u16string& text) { text.erase(0, text.find_first_not_of(LineState::kBlanks)); }

/// The character that the user wants in place of a space that breaks no line.
char16_t TieSpaceCharacter(const CUserSet& user) {
  const auto value = user.FindValue(SettingsList::kAutoReplace, "~");
  return value && !value->empty() ? ByteToWide(static_cast<unsigned char>(value->front())) : u' ';
}

}  // namespace

// Running text ------------------------------------------------------------------------------------

void COutReal::WriteRunningText(std::u16string text) {
  line_.last_output = Clock::Get().Steady();
  std::optional<CDocHandle> place = std::exchange(next_place_, std::nullopt);
  if (line_.held && !ShowsWholeCaptions() && caption_.mode == kBlockMode) {
    ResumeLiveText();
    // This mark only ends the sentence that the script has interrupted.
    if (text == u"." || text == u"?") return;
  }
  if (text.empty()) return;
  GoOnBehindTakenUpWord(text, place);
  if (std::exchange(line_.drop_space, false) && text.front() == u' ') {
    text.erase(0, 1);
    said_.EndWord();
  }
  LeaveOutShownText(text, place);
  if (text.empty()) return;
  // On another row, or on the screen of another receiver, nobody could read the end of a word.
  const bool is_below_others = !has_line_ || line_.characters == left_at_;
  const bool begins_row =
      line_.word.empty() && (ShowsCaptions() ? !line_.has_words : is_below_others);
  if (begins_row && text.front() != u' ' && said_.GoesOnAt(place)) {
    const std::u16string_view mark = std::u16string_view(text).substr(text.front() == kLockSpace);
    const bool is_mark = std::ranges::all_of(mark, [](char16_t c) { return IsMarkOfWord(c); });
    if (is_mark && !mark.empty()) return LeaveOutMark(text);
    RepeatWordStart(text, place);
  }
  AddToWord(text, place);
  // The blank at which a line breaks waits: its next word may stand above already.
  if (FlushDelay() == 0ms && !KeepsTakenBackText()) FlushWord();
}

/// Nobody is to read a word twice for its mark, as if it had been said again.
void COutReal::LeaveOutMark(std::u16string_view mark) {
  for (std::size_t i = 0; i < mark.size(); ++i) line_.skipped_blanks.push_back(++line_.characters);
  line_.skipped_space = true;
}

/// Has what comes before the text's last word go out.
void COutReal::AddToWord(std::u16string_view text, const std::optional<CDocHandle>& place) {
  TakeLine();
  for (const char16_t c : text) {
    if (c == u' ') FlushWord();
    if (!line_.HoldsLetters()) waiting_place_ = std::optional<LetterPlace>(place);
    if (line_.is_row_free && line_.word.empty()) line_.row_begins_at = line_.characters;
    if (!LineState::IsMarker(c)) ++line_.characters;
    const bool at_margin =
        line_.word.empty() && !line_.has_words && line_.column == settings_.left_margin;
    const bool is_blank = IsSpaceOrLockspace(c);
    if (is_blank && at_margin && text.size() > 1) {
      line_.skipped_space = true;
      line_.skipped_blanks.push_back(line_.characters);
      said_.EndWord();
    } else {
      line_.word += c;
    }
    if (!is_blank) line_.is_row_free = false;
  }
}

/// Has the word go out as a whole.
void COutReal::RepeatWordStart(std::u16string& text, std::optional<CDocHandle>& place) {
  std::u16string start = said_.TakeBackWordStart(GetRightMargin(), place);
  TrimStart(start);
  line_.characters -= LineState::CountCharacters(start) + 1;
  text.insert(0, u' ' + start);
}

/// Has words go out no faster than the user allows. Marks, blanks and endings that join a word are
/// no words.
void COutReal::KeepWordDistance() {
  bool begins_word = false;
  for (const char16_t c : line_.word) {
    if (IsSpaceOrLockspace(c)) line_.in_word = false;
    if (IsLetter(c) || IsDigitChar(c)) begins_word |= !std::exchange(line_.in_word, true);
  }
  if (begins_word && wire_) wire_->queue().BeginWord();
}

/// Sends of a word that no row has room for, such as an address, all but what fits on its last one.
void COutReal::FillRows() {
  const int room = GetRightMargin() - settings_.left_margin;
  while (room > 1) {
    const auto blanks = std::min(line_.word.find_first_not_of(u' '), line_.word.size());
    const std::size_t length = blanks + static_cast<std::size_t>(room);
    if (line_.word.size() <= length) return;
    const std::u16string rest = line_.word.substr(length - 1);  // a row keeps a column for a mark
    line_.word.resize(length - 1);
    const int sent = LineState::CountCharacters(line_.word),
              left = LineState::CountCharacters(rest);
    line_.characters -= left;
    FlushWord();
    line_.characters += left;
    line_.word = rest;
    if (std::optional<CDocHandle> place = waiting_place_) {
      place->MoveChars(sent);
      waiting_place_.emplace(*place);
    }
  }
}

void COutReal::FlushWord() {
  if (line_.HoldsLetters()) GoOnWithBroadcast();
  if (settings_.force_margins) FillRows();
  if (settings_.force_margins && !line_.word.empty()) WrapLine();
  if (settings_.maximum_wpm > 0) KeepWordDistance();
  said_.FindReturned(waiting_place_);
  const bool is_gone = waiting_place_ && waiting_place_->paragraph() == nullptr;
  if (is_gone) waiting_place_.reset();
  // A change of the encoder's mode that the word brings with it may clear the line.
  const std::u16string word = std::exchange(line_.word, {});
  SendWord(word, waiting_place_);
  line_.has_words |= !word.empty();
  line_.skipped_space = false;
  line_.column += static_cast<int>(word.size());
  line_.at_start = false;
  line_.last_output = Clock::Get().Steady();
}

void COutReal::SendWord(const std::u16string& text, const std::optional<CDocHandle>& place) {
  EndRecord();
  if (!lesson_ && !text.empty()) {
    saying_ = line_before_refresh_ ? said_.AddAgain(text, place) : said_.Add(text, place);
  }
  SendLetters(text);
  saying_ = 0;
}

void COutReal::SendLetters(std::u16string_view text) {
  const bool all_caps = settings_.all_caps && !line_.caps_suspended;
  std::u16string shown;
  for (const char16_t c : text) {
    if (LineState::IsMarker(c)) {
      line_.plain_case = c == LineState::kPlainCaseOn;
    } else {
      const char16_t letter = c == kLockSpace ? TieSpaceCharacter(user()) : c;
      shown += all_caps && !line_.plain_case ? ToCapital(letter) : letter;
    }
  }
  if (shown.empty()) return;
  is_cleared_ = false;
  SendText(ToBytes(shown));
  if (wire_) wire_->queue().NoteLetters(std::ranges::count_if(shown, IsOfWord));
}

// Lines and paragraphs ----------------------------------------------------------------------------

void COutReal::EndLine(std::u16string_view end) {
  if (end == line_end::kParagraph && GoesOnInLine()) {
    return line_.line_ends.push_back(LineState::kSameLine);
  }
  const bool is_earlier = std::exchange(line_.is_row_earlier, false);
  // A refresh has the lines of the page, which viewers look for by their records.
  if (settings_.force_margins && !is_earlier && !line_before_refresh_ && end != line_end::kScript) {
    line_.is_broken_here = end == line_end::kInside;
    const bool needs_blank = !line_.is_broken_here && !line_.word.ends_with(u' ');
    if (needs_blank) {
      line_.word += u' ';
      ++line_.characters;
    }
    line_.line_ends.push_back(needs_blank ? -1 : 0);
    return;
  }
  // The words that come next may stand above already.
  line_.is_row_due =
      end != line_end::kScript && !line_.at_start && !line_before_refresh_ && KeepsTakenBackText();
  if (line_.is_row_due) return line_.line_ends.push_back(0);
  // Viewers and terminals get back to a line by erasing the blank at its end.
  const bool is_trimmed = end != line_end::kInside || ShowsCaptions();
  line_.line_ends.push_back(static_cast<signed char>(is_trimmed ? line_.TrimWord() : 0));
  if (line_.at_start && line_.word.size() == 1 && IsClosingPunctuation(line_.word.front())) {
    line_.word.clear();
  }
  FlushWord();
  line_.in_word = false;
  said_.EndWord();
  // What was taken back stays above, and the next line has all of its words.
  if (KeepsTakenBackText()) said_.AddHead({}, position_);

  if (line_.TakeFreeRow()) {
    if (settings_.force_margins) {
      line_.column = settings_.left_margin;
      line_.has_words = false;
    }
    return;
  }
  line_.left_above.clear();
  // Whoever goes on there may have begun with words that this output has missed.
  if (end == line_end::kInside) SendWaitingHead();
  NewLine();
  line_.at_start = true;
  if (settings_.force_margins) {
    line_.column = settings_.left_margin;
    line_.has_words = false;
    line_.is_row_free = is_earlier;
  }
  if (settings_.header.empty() || !SendsHeader()) return;
  if (settings_.connection_type == kTcp) {
    SendText(ToBytes(StdStringToWString(settings_.header)));
  } else if (position_ && position_->IsAtPageTop()) {
    SendText(ToBytes(StdStringToWString(settings_.header)));
    NewLine();
  }
}

/// What comes next can be erased again.
void COutReal::TakeLine() {
  if (!std::exchange(has_line_, true)) left_at_ = line_.characters;
}

void COutReal::WriteLineText(std::u16string_view text) {
  if (std::exchange(line_.is_broken_here, false) || line_.is_row_due) return;
  if (!text.empty()) line_.drop_space = false;
  if (line_.at_start || !line_.drop_space) WriteText(ToBytes(text), false);
  line_.at_start = false;  // it goes on with a paragraph
  if (settings_.force_margins) line_.column += static_cast<int>(text.size());
}

void COutReal::BeginParagraph(std::u16string_view text) {
  if (!text.empty()) TakeLine();
  const bool has_label = text.find_first_not_of(u' ') != text.npos;
  const bool is_by_line =
      has_label && position_ && IsByLine(position_->GetDocument(), position_->GetParagraph());
  if (GoesOnInLine()) {
    if (!has_label) return;
    line_.taken_up_in = 0;
    if (line_.IsLineGoingOn()) line_.line_ends.pop_back();
    EndLine();  // the paragraph was begun anew
  }
  if (!line_.held) RestoreCaps();
  line_.left_above.clear();
  const int blanks = settings_.force_margins ? line_.TrimWord() : 0;
  const bool was_row_due = std::exchange(line_.is_row_due, !has_label && KeepsTakenBackText());
  if (line_.is_row_due) return said_.EndWord();
  if (!settings_.force_margins) {
    if (was_row_due) EndLine(line_end::kScript);
    said_.AddHead(std::u16string(text), position_);
    line_.is_by_line = is_by_line;
    return WriteText(ToBytes(text), true);
  }
  if (blanks > 0 && !line_.line_ends.empty() && line_.line_ends.back() == -1) {
    line_.line_ends.back() = LineState::kLeftOut;
  }
  line_.characters -= blanks;  // they count behind the word, which may begin a row
  FlushWord();
  line_.characters += blanks;
  said_.AddHead(std::u16string(text), position_);
  // The row of a paragraph that was taken back is still there, and empty.
  if (!line_.TakeFreeRow()) NewLine();
  const std::u16string indented = MakeHead(text);
  line_.column_before_paragraph = std::exchange(line_.column, static_cast<int>(indented.size()));
  line_.had_words_before_paragraph = std::exchange(line_.has_words, false);
  line_.in_word = false;
  line_.is_by_line = is_by_line;
  WriteText(ToBytes(indented), true);
}

/// What the output puts in front of a paragraph.
std::u16string COutReal::MakeHead(std::u16string_view text) const {
  std::u16string indented(text);
  if (!settings_.force_margins) return indented;
  TrimStart(indented);
  return indented.insert(0, std::max(0, settings_.indentation), u' ');
}

void COutReal::WriteText(std::string_view text, bool always) {
  if (always || !settings_.force_margins) SendText(text);
}

void COutReal::WrapLine() {
  // What joins a word that has gone out stays on its row, if there is room.
  const bool joins_word = line_.has_words && !line_.word.starts_with(u' ');
  // The mark that ends a sentence comes later, and needs a column too, as does the end of a style
  // in front of it.
  const char16_t last = line_.word.back();
  const bool may_get_mark = joins_word ? IsOfWord(last) : !IsClosingPunctuation(last);
  const int room_for_mark = line_.is_styled ? 2 : 1;
  const int length = static_cast<int>(line_.word.size()) + (may_get_mark ? room_for_mark : 0);
  if (line_.column + length <= GetRightMargin()) return;
  // Its mark has a column there, but a tied space in front of that has none.
  if (joins_word && line_.word.size() > 1 && LineState::IsLoneMark(line_.word)) {
    line_.skipped_blanks.push_back(line_.characters - 1);
    line_.word.erase(0, 1);
    return;
  }
  if (joins_word) TakeWordAlong();
  SendWaitingHead();
  // The line is that of the word, though the next paragraph may have begun meanwhile.
  const CDocHandle* const position = position_;
  if (waiting_place_ && waiting_place_->paragraph()) position_ = &*waiting_place_;
  NewLine();
  position_ = position;
  said_.EndWord();
  int number = line_.characters - LineState::CountCharacters(line_.word);
  line_.wraps.push_back({number, line_.column});
  for (std::size_t i = 0; i < line_.word.size() && IsSpaceOrLockspace(line_.word[i]); ++i) {
    line_.skipped_blanks.push_back(++number);
  }
  line_.column = settings_.left_margin;
  line_.has_words = line_.in_word = false;
  TrimStart(line_.word);
}

/// Puts the start of the word in front of its end, which has no room on the row.
void COutReal::TakeWordAlong() {
  // On this computer the end can still be taken back, and its row with it.
  const bool goes_back = !ShowsCaptions() && !GetOutputType(type()).has_connection;
  if (goes_back || !said_.GoesOnAt(waiting_place_)) return;
  const int room = GetRightMargin() - settings_.left_margin - 1;
  std::optional<CDocHandle> place = waiting_place_;
  const std::u16string start =
      said_.TakeBackWordStart(room - static_cast<int>(line_.word.size()), place);
  waiting_place_ = std::optional<LetterPlace>(place);
  for (int i = settings_.allow_backspaces ? LineState::CountCharacters(start) : 0; i > 0; --i) {
    --line_.column;
    Backspace();
  }
  line_.word.insert(0, start);
}

void COutReal::RestoreCaps() { line_.caps_suspended = line_.plain_case = false; }

}  // namespace quorvex
