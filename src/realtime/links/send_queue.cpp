#include "realtime/links/send_queue.h"

#include <algorithm>
#include <cstddef>
#include <functional>
#include <iterator>
#include <ranges>
#include <utility>

#include "realtime/redacted_word.h"

namespace quorvex {

using namespace std::chrono_literals;

namespace {

/// How many of the sent bytes are kept: more than systems hold for a connection that may break.
constexpr std::size_t kKept = 4 << 20;

/// Longer text is sent in pieces, since links take a piece whole or not at all.
constexpr std::size_t kLargePiece = 256 * 1024;

// What readers need before text is erased: a moment to notice it, and time for each letter. That is
// quicker than anybody speaks, so long text doesn't pile up behind.
constexpr auto kToNotice = 1s;
constexpr auto kForLetter = 50ms;
constexpr auto kForScreen = 3s;

/// Nobody has read what left so shortly before, nor blanks the screen because of it.
constexpr auto kUnread = 500ms;

/// When more rows or captions wait, each has less time to be noticed.
constexpr std::ptrdiff_t kFew = 8;
constexpr std::ptrdiff_t kFewToBeBlanked = 3;

/// More than any screen has.
constexpr std::size_t kRowsInMind = 32;

}  // namespace

void SendQueue::Add(std::string_view bytes, int word) {
  if (bytes.empty()) return;
  const std::size_t begin = sent_end_ + size_;
  if (word != 0) words_.push_back({begin, begin + bytes.size(), word});
  size_ += bytes.size();
  const bool joins = !steps_.empty() && steps_.back().IsText() && !steps_.back().is_complete &&
                     steps_.back().is_ending == is_ending_ && steps_.back().is_picked == is_picked_;
  if (joins && steps_.back().bytes.size() < kLargePiece) {
    steps_.back().bytes += bytes;
  } else {
    AddStep().bytes = bytes;
  }
}

void SendQueue::AddSetting(std::string_view bytes) {
  Step& step = AddStep();
  step.bytes = bytes;
  step.is_setting = step.is_complete = true;
  size_ += bytes.size();
}

void SendQueue::NoteLetters(std::size_t letters) {
  if (letters == 0) return;
  const bool has_bytes = !steps_.empty() && steps_.back().IsText();
  (has_bytes ? steps_.back() : AddStep()).letters += letters;
}

SendQueue::Step& SendQueue::AddStep() {
  Step& step = steps_.emplace_back();
  step.is_ending = is_ending_;
  step.is_picked = is_picked_;
  return step;
}

void SendQueue::AddPause(Duration pause) { AddStep().pause = pause; }

void SendQueue::AddExchange(std::unique_ptr<Exchange> exchange) {
  AddStep().exchange = std::move(exchange);
}

void SendQueue::BeginEnding(Duration reading_time) {
  is_ending_ = true;
  ending_begins_ = sent_end_ + size_;
  AddStep().reading_time = reading_time;
}

bool SendQueue::DropEnding() {
  if (!std::exchange(is_ending_, false)) return false;
  if (HasSaidAll()) pause_end_.reset();
  const bool has_just_begun = !steps_.empty() && steps_.back().reading_time > Duration::zero();
  const std::size_t dropped = std::erase_if(steps_, [this](const Step& step) {
    if (step.is_ending) size_ -= step.bytes.size();
    return step.is_ending;
  });
  rows_end_ = std::min(rows_end_, sent_end_ + size_);
  while (!record_ends_.empty() && record_ends_.back() > sent_end_ + size_) record_ends_.pop_back();
  return dropped > 0 && !has_just_begun;
}

void SendQueue::SetEndingAside(const std::function<void()>& work) {
  const auto first = std::ranges::find_if(steps_, &Step::is_ending);
  std::deque<Step> ending(std::make_move_iterator(first), std::make_move_iterator(steps_.end()));
  steps_.erase(first, steps_.end());
  std::size_t size = 0;
  for (const Step& step : ending) size += step.bytes.size();
  size_ -= size;
  is_ending_ = false;
  work();
  is_ending_ = true;
  if (!HasBegunEnding()) ending_begins_ = sent_end_ + size_;
  size_ += size;
  std::ranges::move(ending, std::back_inserter(steps_));
}

void SendQueue::SendAgain(std::size_t count) {
  count = std::min(count, sent_.size());
  if (count == 0) return;
  Step& lost = steps_.emplace_front();
  lost.bytes = sent_.substr(sent_.size() - count);
  lost.is_complete = true;
  sent_.resize(sent_.size() - count);
  sent_end_ -= count;
  size_ += count;
  if (shown_end_ > sent_end_) lost.letters = shown_end_ - std::exchange(shown_end_, sent_end_);
  LeaveOutDropped();
}

void SendQueue::AddInFront(const std::function<void()>& add) {
  std::deque<Step> waiting = std::exchange(steps_, {});
  const std::size_t size = size_;
  const bool was_ending = std::exchange(is_ending_, false);
  add();
  is_ending_ = was_ending;
  for (Word& word : words_) {
    if (word.begin < sent_end_) continue;
    word.begin += size_ - size;
    word.end += size_ - size;
  }
  for (std::size_t& end : record_ends_) end += end > sent_end_ ? size_ - size : 0;
  if (once_sent_ > sent_end_) once_sent_ += size_ - size;
  std::ranges::move(waiting, std::back_inserter(steps_));
}

void SendQueue::TakeWaiting(SendQueue& earlier) {
  const std::size_t from = earlier.sent_end_;
  const std::size_t to = sent_end_ + size_;
  for (Word word : earlier.words_) {
    if (word.end <= from) continue;
    word.begin = std::max(word.begin, from) - from + to;
    word.end = word.end - from + to;
    words_.push_back(word);
  }
  for (const std::size_t end : earlier.record_ends_) {
    if (end > from) record_ends_.push_back(end - from + to);
  }
  // What the receiver answers concerns the earlier output only.
  std::erase_if(earlier.steps_, [](const Step& step) { return step.exchange != nullptr; });
  std::ranges::move(earlier.steps_, std::back_inserter(steps_));
  size_ += earlier.size_;
  earlier.Clear();
}

void SendQueue::GoOnWithRecord(const BegunRecord& record) {
  const std::size_t length = record.rest.size();
  if (length == 0) return;
  goes_on_ = sent_end_ == 0;
  AddInFront([&] { Add(record.rest); });
  const auto next = std::ranges::upper_bound(record_ends_, sent_end_);
  record_ends_.insert(next, sent_end_ + length);
  auto later = std::ranges::lower_bound(words_, sent_end_ + length, {}, &Word::begin);
  for (Word word : record.words) {
    word.begin += sent_end_;
    word.end += sent_end_;
    later = std::next(words_.insert(later, word));
  }
}

template <typename Change>
void SendQueue::ChangeBytes(const Word& word, Change change) {
  std::size_t place = sent_end_ - sent_.size();
  const auto change_in = [&](std::string& bytes) {
    const std::size_t end = place + bytes.size();
    const std::size_t from = std::clamp(word.begin, place, end) - place;
    const std::size_t to = std::clamp(word.end, place, end) - place;
    if (from < to) change(bytes, from, to);
    place = end;
  };
  change_in(sent_);
  for (Step& step : steps_) change_in(step.bytes);
}

void SendQueue::Blank(const Word& word) {
  ChangeBytes(word, [](std::string& bytes, std::size_t from, std::size_t to) {
    std::fill(bytes.data() + from, bytes.data() + to, ' ');
  });
}

void SendQueue::Hide(int word, OutputLink& link) {
  for (auto at = std::ranges::lower_bound(words_, word, {}, &Word::number);
       at != words_.end() && at->number == word; ++at) {
    Blank(*at);
    const std::size_t sent_to = std::min(at->end, sent_end_);
    if (at->begin < sent_to) link.Replace(at->begin, std::string(sent_to - at->begin, ' '));
  }
}

void SendQueue::Drop(int record, OutputLink& link, const MakeBytes& make_empty) {
  const auto at = std::ranges::lower_bound(words_, record, {}, &Word::number);
  if (at == words_.end() || at->number != record) return;
  at->is_dropped = true;
  if (at->end <= sent_end_) link.Replace(at->begin, make_empty(at->end - at->begin));
  LeaveOutDropped();
}

/// Takes dropped records out of what is still to leave. The rest of one that was cut off in its
/// midst is blanked, but for its last byte, at which the receiver finds its end.
void SendQueue::LeaveOutDropped() {
  for (std::size_t i = 0; i < words_.size(); ++i) {
    const Word record = words_[i];
    if (!record.is_dropped || record.end <= sent_end_) continue;
    if (record.begin < sent_end_) {
      Blank({sent_end_, record.end - 1});
      continue;
    }
    ChangeBytes(record, [](std::string& bytes, std::size_t from, std::size_t to) {
      bytes.erase(from, to - from);
    });
    std::erase_if(steps_, [](const Step& step) { return step.IsEmpty(); });
    words_.erase(words_.begin() + static_cast<std::ptrdiff_t>(i--));
    MoveBehind(record.end, -static_cast<std::ptrdiff_t>(record.end - record.begin));
  }
}

/// To be called when the bytes in front of a place have become more or fewer.
void SendQueue::MoveBehind(std::size_t end, std::ptrdiff_t by) {
  size_ += by;
  if (rows_end_ >= end) rows_end_ += by;
  if (ending_begins_ >= end) ending_begins_ += by;
  for (std::size_t& record : record_ends_) record += record >= end ? by : 0;
  for (Word& word : words_ | std::views::reverse) {
    if (word.begin < end) break;
    word.begin += by;
    word.end += by;
  }
}

/// The same when those between two places have gone, or all but a few.
void SendQueue::ForgetBetween(std::size_t from, std::size_t to, std::ptrdiff_t by) {
  const auto is_between = [&](std::size_t end) { return end > from && end <= to; };
  std::erase_if(words_, [&](const Word& word) { return is_between(word.end); });
  std::erase_if(record_ends_, is_between);
  once_sent_ = std::min(once_sent_, from);
  MoveBehind(to, by);
}

void SendQueue::ReadLeaving(bool keeps_length, const ReadWord& read) {
  std::string& bytes = steps_.front().bytes;
  for (std::size_t i = 0; i < words_.size(); ++i) {
    const Word word = words_[i];
    if (word.begin >= sent_end_ + bytes.size()) break;
    if (word.end <= sent_end_ || word.begin == word.end) continue;
    const bool keeps = keeps_length || word.begin < once_sent_;
    std::optional<std::string> now = read(word.number, keeps);
    const std::size_t length = word.end - word.begin;
    const bool leaves_whole = word.begin >= sent_end_ && word.end <= sent_end_ + bytes.size();
    if (now && !leaves_whole) Blank({std::max(word.begin, sent_end_), word.end});
    if (!now || !leaves_whole || (keeps && now->size() > length)) continue;
    if (keeps) now->resize(length, ' ');
    bytes.replace(word.begin - sent_end_, length, *now);
    words_[i].end = word.begin + now->size();
    if (now->size() != length)
      MoveBehind(word.end, std::ssize(*now) - static_cast<std::ptrdiff_t>(length));
  }
  leaving_ = bytes.size();
}

void SendQueue::HideInSentRows(std::u16string_view word) { HideWord(sent_, word); }

std::optional<int> SendQueue::GetWordBehind(std::size_t bytes) const {
  const auto next = std::ranges::upper_bound(words_, bytes, {}, &Word::end);
  return next == words_.end() ? std::nullopt : std::optional(next->number);
}

void SendQueue::EndRecord() {
  const std::size_t end = sent_end_ + size_;
  if (record_ends_.empty() || record_ends_.back() < end) record_ends_.push_back(end);
}

std::optional<int> SendQueue::FindCutWord() const {
  const auto next = std::ranges::upper_bound(words_, sent_end_, {}, &Word::end);
  const bool is_cut = next != words_.end() && next->begin < sent_end_;
  return is_cut ? std::optional(next->number) : std::nullopt;
}

/// How many bytes are still to leave of a record of which the receiver has got a part.
std::size_t SendQueue::CountBegunRecord() const {
  if (sent_end_ == 0 && !goes_on_) return 0;
  const auto end = std::ranges::lower_bound(record_ends_, sent_end_);
  return end == record_ends_.end() ? size_ : *end - sent_end_;
}

SendQueue::BegunRecord SendQueue::TakeBegunRecord() {
  std::size_t left = CountBegunRecord();
  BegunRecord record;
  for (Word word : words_) {
    if (word.end <= sent_end_ || word.begin >= sent_end_ + left) continue;
    word.begin = std::max(word.begin, sent_end_) - sent_end_;
    word.end -= sent_end_;
    record.words.push_back(word);
  }
  while (left > 0) {
    std::string& bytes = steps_.front().bytes;
    const std::string taken = bytes.substr(0, left);
    bytes.erase(0, taken.size());
    left -= taken.size();
    record.rest += taken;
    NoteSent(taken);
    if (bytes.empty()) steps_.pop_front();
  }
  return record;
}

std::optional<SendQueue::LastRows> SendQueue::KeepLastRows(int rows) {
  LastRows last;
  auto first = steps_.end();
  while (first != steps_.begin() && last.count < rows) {
    --first;
    if (first->erases) break;
    first->comes_late = true;
    if (first->rows > 0) ++last.count;
  }
  const std::size_t begun = CountBegunRecord();  // nothing can follow on half a command
  std::size_t earlier = 0;
  std::size_t kept_bytes = 0;
  std::deque<Step> kept;
  for (auto step = steps_.begin(); step != first; ++step) {
    const std::size_t rest = begun - std::min(begun, earlier);
    earlier += step->bytes.size();
    if (!step->is_setting) step->bytes.resize(std::min(step->bytes.size(), rest));
    if (!step->IsText() && !step->exchange && step->pause == Duration()) continue;
    kept_bytes += step->bytes.size();
    step->is_complete = true;
    kept.push_back(std::move(*step));
  }
  steps_.erase(steps_.begin(), first);

  const std::size_t from = sent_end_ + begun;
  const std::size_t to = sent_end_ + earlier;
  const std::size_t row = sent_end_ + kept_bytes;
  if (row < to) {
    ForgetBetween(from, to, static_cast<std::ptrdiff_t>(row) - static_cast<std::ptrdiff_t>(to));
    const auto word = std::ranges::lower_bound(words_, row, {}, &Word::begin);
    if (word != words_.end()) {
      last.word = word->number;
      for (const Step& step : steps_) last.head += step.bytes;
      last.head.resize(word->begin - row);
    }
  }
  std::ranges::move(kept | std::views::reverse, std::front_inserter(steps_));
  return row < to ? std::optional(last) : std::nullopt;
}

/// What clears the screen between them goes, too. Live text may stand behind them.
bool SendQueue::LeaveOutPicked() {
  bool is_picked = false;
  bool had_letters = false;
  std::size_t place = sent_end_;
  for (auto step = steps_.begin(); step != steps_.end();) {
    const bool is_live = step->rows > 0 || step->hurries || step->letters > 0 || step->is_ending;
    if (step->is_picked || is_live) is_picked = step->is_picked;
    const std::size_t end = place + step->bytes.size();
    if (!is_picked || step->is_setting || step->exchange || step->pause > Duration()) {
      place = end;
      ++step;
      continue;
    }
    had_letters |= step->letters > 0;
    if (place < end) ForgetBetween(place, end, -std::ssize(step->bytes));
    step = steps_.erase(step);
  }
  return had_letters;
}

void SendQueue::AddRowAbove(std::string_view row) {
  auto first = std::ranges::find_if(steps_, [](const Step& s) { return s.rows > 0; });
  std::size_t place = sent_end_;
  for (auto step = steps_.begin(); step != first; ++step) place += step->bytes.size();
  Step above;
  above.rows = first->rows;
  above.comes_late = true;
  first = steps_.insert(first, std::move(above));
  Step text;
  text.bytes = row;
  text.is_complete = true;
  steps_.insert(std::next(first), std::move(text));
  MoveBehind(place, std::ssize(row));
}

void SendQueue::NoteSent(std::string_view bytes) {
  size_ -= bytes.size();
  sent_end_ += bytes.size();
  once_sent_ = std::max(once_sent_, sent_end_);
  sent_ += bytes;
  if (sent_.size() > 2 * kKept) sent_.erase(0, sent_.size() - kKept);
  const std::size_t first = sent_end_ - sent_.size();
  while (!words_.empty() && words_.front().end <= first) words_.pop_front();
  while (!record_ends_.empty() && record_ends_.front() < first) record_ends_.pop_front();
}

void SendQueue::Clear() {
  steps_.clear();
  size_ = rows_end_ = 0;
  while (!words_.empty() && words_.back().end > sent_end_) words_.pop_back();
  while (!record_ends_.empty() && record_ends_.back() > sent_end_) record_ends_.pop_back();
  pause_end_.reset();
}

/// Whether a step that only takes time has to last longer.
bool SendQueue::IsTooEarly(const Step& step, const OutputLink& link, Time now) {
  if (waits_for_nobody_) return false;
  if (step.pause > Duration::zero()) {
    if (!pause_end_) pause_end_ = now + step.pause;
    if (now < *pause_end_) return true;
    pause_end_.reset();
    return false;
  }
  if (hurry_) return false;
  const bool is_to_be_blanked = IsToBeBlanked();
  // The last words may have been moved before the blank, which already erases them on some screens.
  const bool is_unread = now < letters_left_at_ + kUnread;
  if (step.erases && is_to_be_blanked && is_unread) late_words_read_at_ = read_at_;
  if (step.hurries) return now < late_words_read_at_;
  if (is_to_be_blanked && step.rows == 0 && !step.erases) return false;
  // Whoever speaks too quickly to be read isn't left behind, and a screen is blanked soon.
  const auto pushes_text_out = [](const Step& s) { return s.rows > 0 || s.erases; };
  const auto few = is_to_be_blanked ? kFewToBeBlanked : kFew;
  const auto waiting = std::max(std::ranges::count_if(steps_, pushes_text_out), few);
  const Duration time_to_notice = Duration(kToNotice) * few / waiting;
  if (step.rows > 0) {
    if (std::ssize(rows_) < step.rows) return false;
    const Row& leaving = rows_[rows_.size() - static_cast<std::size_t>(step.rows)];
    const bool is_to_be_read = leaving.is_of_script || leaving.comes_late || step.is_of_script;
    return now < (is_to_be_read && !is_to_be_blanked ? leaving.read_at
                                                     : leaving.shown_at + time_to_notice);
  }
  // The last row may only name somebody yet.
  const Time shown_at = std::ranges::max(rows_, {}, &Row::shown_at).shown_at;
  if (step.erases && is_to_be_blanked) {
    // A caption that had to wait is read like the last one, unless many do.
    return now < shown_at + (late_words_read_at_ - shown_at) * few / waiting;
  }
  if (step.erases) {
    const bool has_arrived = shown_end_ + link.CountUnconfirmed() <= sent_end_;
    if (!has_arrived) read_at_ = std::max(read_at_, now + kToNotice);
    // Short captions of a script come faster than that. When the next but one waits, too, they
    // mustn't pile up.
    const auto next = std::ranges::find_if(steps_, [](const Step& s) { return s.letters > 0; });
    const bool is_behind =
        rows_.back().is_of_script && std::any_of(next, steps_.end(), std::mem_fn(&Step::erases));
    const Time noticed_at = shown_at + time_to_notice;
    return !has_arrived ||
           now < (is_behind ? std::max(read_at_ - kToNotice, noticed_at) : read_at_);
  }
  if (step.reading_time > Duration::zero()) {
    if (!last_sent_ || !link.HasDelivered()) last_sent_ = now;
    return now < *last_sent_ + step.reading_time;
  }
  return step.begins_word && last_word_ && now < *last_word_ + word_distance_;
}

void SendQueue::NoteShown(std::size_t letters, Time now) {
  if (letters == 0) return;
  shown_end_ = sent_end_;
  letters_left_at_ = now;
  const Duration time = letters * kForLetter;
  read_at_ = std::min(std::max(read_at_, now + kToNotice) + time, now + kForScreen);
  Row& row = rows_.back();
  const Time above_read_at = rows_.size() > 1 ? rows_[rows_.size() - 2].read_at : Time();
  row.read_at =
      row.comes_late ? std::max({row.read_at, above_read_at, now + kToNotice}) + time : read_at_;
  row.shown_at = now;
}

/// Nobody can read them all in the moment in which they come.
void SendQueue::NoteShownAgain(const std::vector<std::size_t>& letters, Time now) {
  if (letters.empty()) return;
  rows_.clear();
  for (const std::size_t row : letters) {
    rows_.push_back({.comes_late = true, .shown_at = now});
    NoteShown(row, now);
  }
}

bool SendQueue::Pump(OutputLink& link, Time now, const std::function<void()>& leaving) {
  const bool is_late = std::exchange(gives_time_, false);
  for (; !steps_.empty(); steps_.pop_front()) {
    Step& step = steps_.front();
    if (step.IsText()) {
      if (!link.TakesBytes()) return false;
      leaving_ = step.bytes.size();
      leaving();
      leaving_ = 0;
      if (!step.bytes.empty() && !link.Send(step.bytes)) return false;
      NoteSent(step.bytes);
      last_sent_ = now;
    } else if (step.exchange) {
      if (!step.exchange->Advance(link, now) && !waits_for_nobody_) return true;
    } else if (IsTooEarly(step, link, now)) {
      gives_time_ = link.HasDelivered();
      return true;
    } else if (step.begins_word) {
      last_word_ = now;
    } else if (step.erases) {
      rows_.assign(1, {.is_of_script = step.is_of_script});
    } else if (step.rows > 0) {
      rows_.push_back({.is_of_script = step.is_of_script, .comes_late = step.comes_late});
      if (rows_.size() > kRowsInMind) rows_.pop_front();
    }
    NoteShownAgain(step.shown_again, now);
    NoteShown(step.letters, now);
    if (step.letters > 0 && (is_late || IsToBeBlanked())) late_words_read_at_ = read_at_;
  }
  return true;
}

}  // namespace quorvex
