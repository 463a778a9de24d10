#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/out_real.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;

constexpr char kHardSpace = 0x10;
constexpr char kPlainCaseOn = 0x15;
constexpr char kPlainCaseOff = 0x16;

void TrimStart(std::string& text) { text.erase(0, text.find_first_not_of(LineState::kBlanks)); }

bool IsMarker(char c) { return c == kPlainCaseOn || c == kPlainCaseOff; }

int CountCharacters(std::string_view text) {
  return static_cast<int>(std::ranges::count_if(text, [](char c) { return !IsMarker(c); }));
}

/// Takes the last number off the list, if it is this one.
bool TakeLast(std::vector<int>& numbers, int number) {
  if (numbers.empty() || numbers.back() != number) return false;
  numbers.pop_back();
  return true;
}

/// The character that the user wants in place of a space that breaks no line.
char HardSpaceCharacter(const CUserSet& user) {
  const auto value = user.FindValue(SettingsList::kAutoReplace, "~");
  return value && !value->empty() ? value->front() : ' ';
}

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

void COutReal::WriteRunningText(std::string text) {
  line_.last_output = Clock::Get().Steady();
  std::optional<CDocHandle> place = std::exchange(next_place_, std::nullopt);
  if (!text.empty() && std::exchange(line_.taken_up_in, 0) != 0) {
    const bool follows_blank = place && place->GetPreviousChar() == u' ';
    if (follows_blank && text.front() != ' ') text.insert(0, 1, ' ');
  }
  if (line_.held && !ShowsWholeCaptions() && caption_.mode == kBlockMode) {
    ResumeLiveText();
    // This mark only ends the sentence that the script has interrupted.
    if (text == "." || text == "?") return;
  }
  if (line_.drop_space && !text.empty()) {
    if (text.front() == ' ') {
      text.erase(0, 1);
      said_.EndWord();
    }
    line_.drop_space = false;
  }
  std::string shown_above;
  if (IsTextAbove(text)) {
    line_.left_above.erase(0, text.size());
    line_.characters += CountCharacters(text);
    shown_above.swap(text);
  }
  if (!text.empty()) TakeBackTextAbove();
  while (line_.backspaces_owed > 0 && !text.empty()) {
    const int repeated = text.front() == ' ' ? 1 : CountStillAbove(text);
    shown_above += text.substr(0, static_cast<std::size_t>(repeated));
    text.erase(0, static_cast<std::size_t>(repeated));
    line_.backspaces_owed -= std::clamp(repeated, 1, line_.backspaces_owed);
    line_.letters_owed = std::max(line_.letters_owed - repeated, 0);
  }
  if (!shown_above.empty()) said_.Add(shown_above, place);  // it may still be redacted

  if (!text.empty()) line_.letters_owed = 0;
  if (KeepsTakenBackText()) SpareShownText(text, place);
  // On another row, or on the screen of another receiver, nobody could read the end of a word.
  const bool begins_row = ShowsCaptions() && !line_.has_words && line_.word.empty();
  if (begins_row && !text.empty() && text.front() != ' ' && said_.GoesOnAt(place)) {
    RepeatWordStart(text, place);
  }

  for (const char c : text) {
    if (c == ' ') FlushWord();
    if (line_.word.find_first_not_of(' ') == line_.word.npos) waiting_place_ = place;
    const char shown = c == kHardSpace ? HardSpaceCharacter(user()) : c;
    if (!IsMarker(c)) ++line_.characters;
    const bool at_margin =
        line_.word.empty() && !line_.has_words && line_.column == settings_.left_margin;
    if (shown == ' ' && at_margin && text.size() > 1) {
      line_.skipped_space = true;
      line_.skipped_blanks.push_back(line_.characters);
      said_.EndWord();
    } else {
      line_.word += shown;
    }
    if (shown != ' ') line_.hard_join = false;
  }
  // The blank at which a line breaks waits: its next word may stand above already.
  if (!text.empty() && FlushDelay() == 0ms && !KeepsTakenBackText()) FlushWord();
}

/// How many characters of the text still stand on the row above, where nothing can be taken back.
/// Whoever takes back the first word behind a sentence takes its mark along, and the word before
/// that too when the mark had moved it to another row.
int COutReal::CountStillAbove(std::string_view text) const {
  const std::string_view word = text.substr(0, text.find(' '));
  std::string above = ' ' + screen_.RowText(std::max(screen_.current_row() - 1, 0));
  above.erase(above.find_last_not_of(' ') + 1);
  if (above.empty()) return 0;
  if (IsClosingPunctuation(word.front())) return above.back() == word.front() ? 1 : 0;
  if (std::ssize(word) > line_.letters_owed) return 0;
  const std::string whole = ' ' + std::string(word);
  const bool ends_above = above.ends_with(whole) ||
                          (IsClosingPunctuation(above.back()) &&
                           std::string_view(above).substr(0, above.size() - 1).ends_with(whole));
  return ends_above ? static_cast<int>(word.size()) : 0;
}

/// Whether the receiver still shows text that was taken back: its output can't erase, and another
/// one has moved words or broken lines otherwise.
bool COutReal::KeepsTakenBackText() const {
  return !settings_.allow_backspaces && line_.word.find_first_not_of(' ') == line_.word.npos &&
         said_.EndsInTakenBack();
}

/// Leaves away what the receiver shows already. A word that has become another one is sent whole.
void COutReal::SpareShownText(std::string& text, std::optional<CDocHandle>& place) {
  if (text.find_first_not_of(' ') == text.npos) return;
  const bool is_row_due = std::exchange(line_.is_row_due, false);
  if (const std::size_t shown = said_.TakeUp(text, place); shown > 0) {
    line_.characters += CountCharacters(text.substr(0, shown));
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

/// Has the word go out as a whole.
void COutReal::RepeatWordStart(std::string& text, std::optional<CDocHandle>& place) {
  std::string start = said_.TakeBackWordStart(settings_.right_margin, place);
  TrimStart(start);
  line_.characters -= CountCharacters(start) + 1;
  text.insert(0, ' ' + start);
}

/// Has words go out no faster than the user allows. Marks, blanks and endings that join a word are
/// no words.
void COutReal::KeepWordDistance() {
  bool begins_word = false;
  for (const char c : line_.word) {
    if (c == ' ') line_.in_word = false;
    if (IsLetter(c) || IsDigitChar(c)) begins_word |= !std::exchange(line_.in_word, true);
  }
  if (begins_word && wire_) wire_->queue().BeginWord();
}

/// Sends of a word that no row has room for, such as an address, all but what fits on its last one.
void COutReal::FillRows() {
  const int room = settings_.right_margin - settings_.left_margin;
  while (room > 1) {
    const auto blanks = std::min(line_.word.find_first_not_of(' '), line_.word.size());
    const std::size_t length = blanks + static_cast<std::size_t>(room);
    if (line_.word.size() <= length) return;
    const std::string rest = line_.word.substr(length - 1);  // a row keeps a column for a mark
    line_.word.resize(length - 1);
    const int sent = CountCharacters(line_.word), left = CountCharacters(rest);
    line_.characters -= left;
    FlushWord();
    line_.characters += left;
    line_.word = rest;
    if (waiting_place_) waiting_place_->MoveChars(sent);
  }
}

void COutReal::FlushWord() {
  if (line_.word.find_first_not_of(' ') != line_.word.npos) GoOnWithBroadcast();
  if (settings_.force_margins) FillRows();
  if (settings_.force_margins && !line_.word.empty()) WrapLine();
  if (settings_.maximum_wpm > 0) KeepWordDistance();
  const bool is_gone = waiting_place_ && waiting_place_->paragraph() == nullptr;
  if (is_gone) waiting_place_.reset();
  // A change of the encoder's mode that the word brings with it may clear the line.
  const std::string word = std::exchange(line_.word, {});
  SendWord(word, waiting_place_);
  line_.has_words |= !word.empty();
  line_.skipped_space = false;
  line_.column += static_cast<int>(word.size());
  line_.at_start = false;
  line_.last_output = Clock::Get().Steady();
}

void COutReal::EndLineBehindText() {
  const CDocHandle* const waiting = GetWaitingPlace();
  if (const CDocHandle* const empty = waiting ? nullptr : said_.FindEmptyParagraph()) {
    const CDocHandle start(*empty);
    return Output(OutputEvent::kEndOfLine, {}, &start);
  }
  const CDocHandle* const last = waiting ? waiting : said_.FindLastPlace();
  if (!last) return;  // this job's first words begin a line anyway
  CDocHandle at(*last);
  at.MoveChars(1);
  Output(OutputEvent::kEndOfLine, {}, &at);
  if (line_.is_row_due) Output(OutputEvent::kEndOfLine, line_end::kScript, &at);  // no text comes
}

const CDocHandle* COutReal::GetWaitingPlace() const {
  // A mark alone would stand on a line of its own after a crash.
  const bool is_word = std::ranges::any_of(line_.word, IsOfWord);
  return is_word && waiting_place_ && waiting_place_->paragraph() ? &*waiting_place_ : nullptr;
}

COutReal::HeldState COutReal::GetHeldState() const {
  if (!wire_ || ShowsWholeCaptions()) return {};
  // Rather a viewer gets a line twice than never, but nobody reads captions twice: these have gone
  // once a line has taken them, unless it has stopped or the program waits for it to the end.
  const bool may_lose = CatchesUp() || awaits_return_ || wire_->IsStuck(Clock::Get().Steady());
  const auto waiting = may_lose ? wire_->GetNextUnconfirmedWord() : wire_->queue().GetNextWord();
  const int next = waiting.value_or(0);
  if (!open_) return {.next = awaits_return_ ? next : 0};
  const CDocHandle* const place = GetWaitingPlace();
  const CDocHandle* const at = place ? place : DocumentPosition();
  if (!at || (next == 0 && !place)) return {};
  const CEngDoc& document = at->GetDocument();
  return {next, said_.last_number(), place ? line_.word : std::string(), &document,
          document.revision()};
}

bool COutReal::FindHeldWords(int index, bool all, std::vector<HeldChange>& changes) {
  const bool has_given_up = awaits_return_ && !open_ && !wire_;
  const HeldState state = has_given_up ? kept_state_ : GetHeldState();
  const bool holds_words = state != HeldState();
  if (has_given_up) {
    if (all && holds_words) {
      changes.push_back({.output = index, .type = type(), .from = kept_state_.next});
    }
    return holds_words;
  }
  if (all) kept_words_ = {};
  if (all && !holds_words) return false;
  const Time now = Clock::Get().Steady();
  const bool is_due = now >= next_look_at_kept_;
  if (!all && !is_due && state == kept_state_) return holds_words;
  if (is_due) next_look_at_kept_ = now + 1s;
  kept_state_ = state;

  int from = state.next == 0 ? said_.last_number() + 1 : state.next;
  // An encoder that comes back is shown the present screen.
  if (state.next != 0 && CountColumns() > 0 && !wire_->IsConnected()) {
    from = std::max(from, said_.FindLastLetters(CountColumns() * caption_.rows));
  }
  if (open_) from = said_.FindNextWord(from);  // the transcript may have been closed since
  // Captions begin on an empty screen after a crash.
  const bool has_head = from > said_.last_number() && !ShowsCaptions();
  const CDocHandle* const waiting = state.word.empty() ? nullptr : GetWaitingPlace();
  const HeldChange now_held{.output = index, .type = type(), .has_head = has_head, .from = from};
  kept_words_.FindChanges(said_, now_held, state.document, waiting, is_due, changes);
  return holds_words;
}

void COutReal::TakeUpText(const std::function<int()>& give) {
  is_taking_up_ = true;
  line_.taken_up_in = give();
  is_taking_up_ = false;
  SendOn(Clock::Get().Steady());
}

/// Live text that goes on after a crash begins a line in the midst of its paragraph. Behind a word
/// that was taken up it belongs to the line of that.
bool COutReal::GoesOnWithTakenUpWord(OutputEvent event, std::string_view text) {
  const bool begins_line = event == OutputEvent::kEndOfLine && text == line_end::kParagraph;
  if (line_.taken_up_in == 0 || line_before_refresh_) return false;
  if (event == OutputEvent::kTakeBackParagraph) return true;  // that one was begun before the crash
  if (!begins_line && event != OutputEvent::kParagraph) return false;
  const bool is_there = position_ && position_->GetParagraphId() == line_.taken_up_in;
  const bool has_label = !begins_line && text.find_first_not_of(' ') != text.npos;
  if (is_there && !has_label) return true;
  line_.taken_up_in = 0;
  if (has_label && is_there) EndLine();  // the paragraph was begun anew
  return false;
}

void COutReal::SendWord(const std::string& text, const std::optional<CDocHandle>& place) {
  EndRecord();
  if (!lesson_ && !text.empty()) {
    saying_ = line_before_refresh_ ? said_.AddAgain(text, place) : said_.Add(text, place);
  }
  SendLetters(text);
  saying_ = 0;
}

void COutReal::SendLetters(std::string_view text) {
  const bool all_caps = settings_.all_caps && !line_.caps_suspended;
  std::string shown;
  for (const char c : text) {
    if (IsMarker(c)) {
      line_.plain_case = c == kPlainCaseOn;
    } else {
      shown += all_caps && !line_.plain_case ? ToUpperChar(c) : c;
    }
  }
  if (shown.empty()) return;
  SendText(shown);
  if (wire_) wire_->queue().NoteLetters(std::ranges::count_if(shown, IsOfWord));
}

void COutReal::EndLine(std::string_view end) {
  TakeBackTextAbove();
  // A refresh has the lines of the page, which viewers look for by their records.
  if (settings_.force_margins && !line_before_refresh_ && end != line_end::kScript) {
    line_.is_broken_here = end == line_end::kInside;
    const bool needs_blank = !line_.is_broken_here && !line_.word.ends_with(' ');
    if (needs_blank) {
      line_.word += ' ';
      ++line_.characters;
    }
    line_.line_ends.push_back(needs_blank ? -1 : 0);
    return;
  }
  // The words that come next may stand above already.
  line_.is_row_due =
      end != line_end::kScript && !line_.at_start && !line_before_refresh_ && KeepsTakenBackText();
  if (line_.is_row_due) return line_.line_ends.push_back(0);
  const std::size_t with_blanks = line_.word.size();
  // Viewers and terminals get back to a line by erasing the blank at its end.
  if (end != line_end::kInside || ShowsCaptions()) line_.TrimWord();
  line_.line_ends.push_back(static_cast<signed char>(with_blanks - line_.word.size()));
  if (line_.at_start && line_.word.size() == 1 && IsClosingPunctuation(line_.word.front())) {
    line_.word.clear();
  }
  FlushWord();
  line_.in_word = false;
  said_.EndWord();
  // What was taken back stays above, and the next line has all of its words.
  if (KeepsTakenBackText()) said_.AddHead({}, position_);

  const bool joined = line_.hard_join || (line_.backspaces_owed > 0 && line_.backspace_join);
  if (!joined) NewLine();
  line_.hard_join = line_.backspace_join = false;
  if (joined) return;
  line_.at_start = true;
  if (settings_.force_margins) {
    line_.column = settings_.left_margin;
    line_.has_words = false;
  }
  if (settings_.header.empty() || !SendsHeader()) return;
  if (settings_.connection_type == kTcp) {
    SendText(settings_.header);
  } else if (position_ && position_->IsAtPageTop()) {
    SendText(settings_.header);
    NewLine();
  }
}

void COutReal::TakeBackRunningText(std::string_view reason) {
  if (TakeLast(line_.skipped_blanks, line_.characters--)) {
    line_.skipped_space = false;
  } else {
    const char last = line_.word.empty() ? said_.TakeBackCharacter() : '\0';
    const bool is_above = line_.hard_join && settings_.allow_backspaces && !ShowsCaptions();
    const int owed = line_.backspaces_owed;
    last != '\0' && is_above ? void(line_.left_above.insert(0, 1, last))
                             : TakeBackCharacter(reason);
    line_.letters_owed += line_.backspaces_owed - owed;
  }
  if (!line_.wraps.empty() && line_.wraps.back().characters == line_.characters) TakeBackWrap();
}

/// Whether the text still stands on the row above: whole words, or the mark behind them.
bool COutReal::IsTextAbove(std::string_view text) const {
  const std::string_view above = line_.left_above;
  if (text.empty() || !above.starts_with(text)) return false;
  return above.size() == text.size() || !IsOfWord(above[text.size()]) || !IsOfWord(text.back());
}

void COutReal::TakeBackTextAbove() {
  for (std::size_t i = std::exchange(line_.left_above, {}).size(); i > 0; --i) Backspace();
}

void COutReal::TakeBackWrap() {
  TakeBackTextAbove();
  const int column = line_.wraps.back().column;
  line_.wraps.pop_back();
  line_.hard_join = false;
  // A row that was begun stays where nothing can be taken back.
  if (!std::exchange(line_.row_pending, false)) {
    if (!settings_.allow_backspaces) return;
    TakeBackNewLine();
  }
  const bool stays_on_row = line_.hard_join;
  line_.column = stays_on_row ? settings_.left_margin : column;
  line_.has_words = !stays_on_row;
}

void COutReal::TakeBackCharacter(std::string_view reason) {
  if (line_.word.empty()) {
    if (settings_.allow_backspaces && !line_.skipped_space) {
      if (line_.column > settings_.left_margin) --line_.column;
      Backspace();
    } else if (reason != "w") {
      line_.backspace_join = true;
    }
    return;
  }
  const char last = line_.word.back();
  line_.word.pop_back();
  if (IsMarker(last)) {
    RestoreCaps();
    TakeBackCharacter(reason);
  }
  if (settings_.force_margins) return;
  if (line_.word.empty() && position_ && !IsAtEmptyStart(*position_)) {
    line_.row_pending = line_.backspace_join = false;
  }
}

void COutReal::TakeBackLineText(std::string_view text) {
  if (settings_.force_margins) return;
  for (std::size_t i = 0; i < text.size(); ++i) TakeBackCharacter({});
}

void COutReal::TakeBackLineEnd() {
  TakeBackTextAbove();
  if (line_.line_ends.empty()) return;
  const int blanks = line_.line_ends.back();
  line_.line_ends.pop_back();
  if (blanks < 0) TakeBackRunningText({});
  if (settings_.force_margins) return;
  if (settings_.allow_backspaces) TakeBackNewLine();
  line_.at_start = line_.is_row_due = false;
  // Blanks at the line's end never went out, so the receiver must not get their backspaces either.
  line_.word.append(blanks, ' ');
}

void COutReal::TakeBackParagraph(std::string_view text) {
  const std::string head = MakeHead(text);
  TakeBackTextAbove();
  const bool has_gone_out = !IsHeadWaiting(head);
  if (!has_gone_out) TakeBackWaitingHead();
  said_.TakeBackHead(has_gone_out);
  for (std::size_t i = 0; has_gone_out && i < head.size(); ++i) TakeBackCharacter({});
  if (!settings_.force_margins) return;
  // The line is as it was before the paragraph began, with the blank that stands for its end.
  line_.word = " ";
  if (has_gone_out && !settings_.allow_backspaces) return;
  if (has_gone_out) TakeBackNewLine();
  line_.column = line_.column_before_paragraph;
  line_.has_words = true;
}

void COutReal::WriteLineText(std::string_view text) {
  if (std::exchange(line_.is_broken_here, false) || line_.is_row_due) return;
  if (!text.empty()) {
    line_.backspaces_owed = std::max(0, line_.backspaces_owed - static_cast<int>(text.size()));
    line_.drop_space = false;
  }
  if (line_.at_start || (line_.backspaces_owed == 0 && !line_.drop_space)) WriteText(text, false);
  line_.at_start = false;  // it goes on with a paragraph
  if (settings_.force_margins) line_.column += static_cast<int>(text.size());
}

void COutReal::BeginParagraph(std::string_view text) {
  if (!line_.held) RestoreCaps();
  line_.letters_owed = 0;
  if (settings_.force_margins) line_.TrimWord();
  const bool has_label = text.find_first_not_of(' ') != text.npos;
  const bool was_row_due = std::exchange(line_.is_row_due, !has_label && KeepsTakenBackText());
  if (line_.is_row_due) return said_.EndWord();
  if (!settings_.force_margins) {
    if (was_row_due) EndLine(line_end::kScript);
    said_.AddHead(std::string(text), position_);
    return WriteText(text, true);
  }
  FlushWord();
  said_.AddHead(std::string(text), position_);
  // The row of a paragraph that was taken back is still there, and empty.
  if (!std::exchange(line_.hard_join, false)) NewLine();
  const std::string indented = MakeHead(text);
  line_.column_before_paragraph = std::exchange(line_.column, static_cast<int>(indented.size()));
  line_.has_words = line_.in_word = false;
  WriteText(indented, true);
}

/// What the output puts in front of a paragraph.
std::string COutReal::MakeHead(std::string_view text) const {
  std::string indented(text);
  if (!settings_.force_margins) return indented;
  TrimStart(indented);
  return indented.insert(0, std::max(0, settings_.indentation), ' ');
}

void COutReal::WriteText(std::string_view text, bool always) {
  if (always || !settings_.force_margins) SendText(text);
}

void COutReal::WrapLine() {
  // What joins a word that has gone out stays on its row, if there is room.
  const bool joins_word = line_.has_words && !line_.word.starts_with(' ');
  // The mark that ends a sentence comes later, and needs a column too.
  const char last = line_.word.back();
  const bool may_get_mark = joins_word ? IsOfWord(last) : !IsClosingPunctuation(last);
  const int length = static_cast<int>(line_.word.size()) + (may_get_mark ? 1 : 0);
  if (line_.column + length <= settings_.right_margin) return;
  if (joins_word) TakeWordAlong();
  SendWaitingHead();
  // The line is that of the word, though the next paragraph may have begun meanwhile.
  const CDocHandle* const position = position_;
  if (waiting_place_ && waiting_place_->paragraph()) position_ = &*waiting_place_;
  NewLine();
  position_ = position;
  said_.EndWord();
  int number = line_.characters - CountCharacters(line_.word);
  line_.wraps.push_back({number, line_.column});
  for (std::size_t i = 0; i < line_.word.size() && line_.word[i] == ' '; ++i) {
    line_.skipped_blanks.push_back(++number);
  }
  line_.column = settings_.left_margin;
  line_.has_words = line_.in_word = false;
  TrimStart(line_.word);
}

/// Puts the start of the word in front of its end, which has no room on the row.
void COutReal::TakeWordAlong() {
  // Elsewhere the end can still be taken back, and its row with it.
  if (!ShowsCaptions() || !said_.GoesOnAt(waiting_place_)) return;
  const int room = settings_.right_margin - settings_.left_margin - 1;
  const std::string start =
      said_.TakeBackWordStart(room - static_cast<int>(line_.word.size()), waiting_place_);
  for (int i = settings_.allow_backspaces ? CountCharacters(start) : 0; i > 0; --i) {
    --line_.column;
    Backspace();
  }
  line_.word.insert(0, start);
}

void COutReal::RestoreCaps() { line_.caps_suspended = line_.plain_case = false; }

void COutReal::OweBackspace() {
  ++line_.backspaces_owed;
  line_.backspace_join = line_.hard_join = true;
}

}  // namespace quorvex
