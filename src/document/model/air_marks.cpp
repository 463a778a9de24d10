#include "document/model/air_marks.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// Stands in files between the length of a run and the number of switchings before it.
constexpr char16_t kSwitchings = u':';
/// Stands in files for a label off air that has no text.
constexpr std::u16string_view kLabelOffAir = u"0 0";

bool HoldsKnownWord(const CodedText& text, const std::vector<AirMark>& marks) {
  for (int i = text.SkipCodes(0); i < text.size(); i = text.NextText(i)) {
    const bool is_of_word = IsLetter(text.At(i)) || IsDigitChar(text.At(i));
    if (is_of_word && GetMarkAt(marks, i) >= AirMark::kOnAir) return true;
  }
  return false;
}

/// What stood between two places that hold an edit, before anybody has changed it.
MarkedLetters ReadFormer(const CodedText& text, const std::vector<AirMark>& marks,
                         const AirEdit& edit, int from, int to) {
  MarkedLetters former = ReadLetters(text, marks, from, edit.start);
  former.insert(former.end(), edit.old.begin(), edit.old.end());
  std::ranges::copy(ReadLetters(text, marks, edit.end, to), std::back_inserter(former));
  return former;
}

bool IsOfLiveWord(char16_t c) { return IsLetter(c) || IsDigitChar(c) || c > 0xFF; }

/// The end of what gets one mark in live text: codes, or a word with the blanks before it.
std::size_t FindPieceEnd(std::u16string_view text) {
  std::size_t end = 1;
  const auto ends_word = [&] {
    return IsSpaceOrLockspace(text[end]) && !IsSpaceOrLockspace(text[end - 1]);
  };
  while (end < text.size() && IsText(text[end]) == IsText(text[0]) && !ends_word()) ++end;
  return end;
}

/// Whether marks belong to the word behind them, as a bracket, a quotation mark or a dash does
/// behind a blank. In French, a closing one has a tied space.
bool OpensText(char16_t before, std::u16string_view marks) {
  const auto mark = std::ranges::find_if_not(marks, IsSpaceOrLockspace);
  if (mark == marks.end() || EndsText(*mark)) return false;
  if (mark != marks.begin()) before = *std::prev(mark);
  return before == u' ' || (before == kLockSpace && !IsClosingQuote(*mark));
}

/// The last letter of a text. Two hyphens are a dash, which is of no word.
char16_t ReadLast(char16_t before, char16_t last) {
  return last == u'-' && IsOneOf(before, u"-—") ? u'—' : last;
}

/// The mark of live text behind a letter: other marks end the text before them, and a word that
/// goes on there is for nobody who lacks its beginning.
AirMark JudgeLivePiece(const MarkedLetter& before, std::u16string_view piece, AirMark mark) {
  if (before.mark == AirMark::kUnknown) return mark;
  const AirMark on_air = AirMark::kOnAir.After(before.mark.switchings);
  if (std::ranges::none_of(piece, IsOfLiveWord)) {
    if (OpensText(before.character, piece)) return mark;
    // Behind an earlier session's text, no live line begins with a blank that is written off air,
    // nor with what returns of that text.
    const bool begins_none =
        mark == AirMark::kOnAirBefore ||
        (mark == AirMark::kOffAir && std::ranges::all_of(piece, IsSpaceOrLockspace));
    return begins_none ? before.mark : std::min(before.mark, on_air);
  }
  if (!AreOfOneWord(before.character, piece.front()) || piece.starts_with(u"--")) return mark;
  return before.mark == AirMark::kOffAir ? before.mark : mark;
}

}  // namespace

AirMarks::AirMarks(std::u16string_view lengths, std::u16string_view text)
    : marks_(text.size(), AirMark::kOffAir) {
  if (lengths.empty()) {
    FindBeginning();
    return;
  }
  std::size_t at = 0;
  AirMark mark = AirMark::kOnAirBefore;
  for (const std::u16string& run : SplitString(lengths, u' ')) {
    const std::size_t number = std::min(run.find(kSwitchings), run.size() - 1) + 1;
    const int switchings = WStringToInt(std::u16string_view(run).substr(number));
    for (int left = WStringToInt(run); left > 0 && at < text.size(); ++at) {
      marks_[at] = AirMark::kUnknown;  // codes are for nobody
      if (!IsText(text[at])) continue;
      marks_[at] = mark.After(static_cast<std::uint16_t>(switchings));
      --left;
    }
    mark = mark == AirMark::kOffAir ? AirMark::kOnAirBefore : AirMark::kOffAir;
  }
  FindBeginning();
  // Nothing but the label.
  if (!IsKnown()) TakeLabel(lengths == kLabelOffAir ? AirMark::kOffAir : AirMark::kOnAirBefore);
  if (Describe(text) != lengths) *this = AirMarks({}, text);
}

std::u16string AirMarks::Describe(std::u16string_view text) const {
  if (!IsKnown()) {
    const bool is_lone_label = label_ == AirMark::kOffAir && std::ranges::none_of(text, IsText);
    return std::u16string(is_lone_label ? kLabelOffAir : u"");
  }
  std::u16string lengths;
  int length = 0;
  int switchings = 0;
  bool is_on = true;
  const auto end_run = [&] {
    lengths += IntToWideText(length);
    if (length > 0 && switchings > 0) lengths += kSwitchings + IntToWideText(switchings);
    length = 0;
  };
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (!IsText(text[i])) continue;
    const AirMark mark = At(static_cast<int>(i));
    const bool goes_on = (mark >= AirMark::kOnAir) == is_on;
    const bool was_switched = length > 0 && mark.switchings != switchings;
    if (!goes_on || was_switched) {
      end_run();
      lengths += goes_on ? u" 0 " : u" ";
      is_on ^= !goes_on;
    }
    switchings = mark.switchings;
    ++length;
  }
  end_run();
  return lengths;
}

bool AirMarks::PutOnAir(std::u16string_view text, const std::function<bool(int index)>& is_sent) {
  EndEdit();
  marks_.resize(text.size());
  bool is_new = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool is_missing = IsText(text[i]) && marks_[i] < AirMark::kOnAir;
    if (!is_missing || !is_sent(static_cast<int>(i))) continue;
    marks_[i] = AirMark::kOnAirBefore.After(marks_[i].switchings);
    is_new = true;
  }
  // Live text has one blank where such text stands between its words.
  const auto take_blanks = [&](auto indexes) {
    AirMark beside = AirMark::kUnknown;
    for (const std::size_t i : indexes) {
      if (!IsText(text[i])) continue;
      const bool is_live_blank = marks_[i] == AirMark::kOnAir && IsSpaceOrLockspace(text[i]);
      if (is_live_blank && beside == AirMark::kOnAirBefore) marks_[i] = beside;
      beside = marks_[i];
    }
  };
  const auto indexes = std::views::iota(std::size_t{0}, text.size());
  take_blanks(indexes);
  take_blanks(indexes | std::views::reverse);
  if (label_ < AirMark::kOnAir && (is_new || text.empty())) {
    label_ = AirMark::kOnAirBefore;
    is_new = true;
  }
  FindBeginning();
  return is_new;
}

void AirMarks::EndLines(int from, int end) {
  for (int i = from; i < std::min(end, static_cast<int>(marks_.size())); ++i) {
    AirMark& mark = marks_[static_cast<std::size_t>(i)];
    if (mark == AirMark::kOnAir) mark = AirMark::kOnAirBefore.After(mark.switchings);
  }
  if (label_ == AirMark::kOnAir) label_ = AirMark::kOnAirBefore;
  FindBeginning();
}

void AirMarks::TakeLabel(AirMark label) {
  label_ = label;
  FindBeginning();
}

void AirMarks::FindBeginning() {
  const auto is_text = [](AirMark mark) { return mark != AirMark::kUnknown; };
  const auto first = std::ranges::find_if(marks_, is_text);
  // The label belongs to the first text behind it, also when that is deleted.
  if (first != marks_.end() && label_ == AirMark::kUnknown) label_ = *first;
  const auto holds = [this](AirMark mark) {
    return label_ == mark || std::ranges::find(marks_, mark) != marks_.end();
  };
  has_begun_ = holds(AirMark::kOnAir);
  was_begun_ = holds(AirMark::kOnAirBefore);
}

bool AirMarks::HoldsEarlierText(int from) const {
  const auto start = marks_.begin() + std::min(from, static_cast<int>(marks_.size()));
  return std::find(start, marks_.end(), AirMark::kOnAirBefore) != marks_.end();
}

void AirMarks::Replace(int index, int erased, std::u16string_view inserted, AirMark mark) {
  if (std::ranges::none_of(inserted, IsText)) mark = AirMark::kUnknown;
  const auto at = static_cast<std::size_t>(index);
  if (at >= marks_.size()) {
    if (mark == AirMark::kUnknown) return;
    marks_.resize(at, AirMark::kUnknown);
  }
  const auto from = marks_.begin() + index;
  const auto rest = marks_.end() - from;
  const auto at_text = marks_.insert(
      marks_.erase(from, from + std::min<std::ptrdiff_t>(erased, rest)), inserted.size(), mark);
  std::ranges::transform(inserted, at_text,
                         [mark](char16_t unit) { return IsText(unit) ? mark : AirMark::kUnknown; });
}

void AirMarks::ReplaceLive(const CodedText& text, int index, int erased,
                           std::u16string_view inserted, AirMark mark) {
  // Whoever has deleted the last word may still replace it, though a period has come since, which
  // takes the blank away.
  const MarkedLetters gone = ReadLetters(text, marks_, index, index + erased);
  const bool takes_gap = !gone.empty() && inserted.empty() && index + erased == edit_.start &&
                         std::ranges::all_of(gone, IsSpaceOrLockspace, &MarkedLetter::character);
  const bool begins_text =
      text.PreviousText(text.size()) == -1 && std::ranges::any_of(inserted, IsOfLiveWord);
  if (takes_gap) {
    edit_.old.insert(edit_.old.begin(), gone.begin(), gone.end());
    MoveEdit(index, erased, 0);
  } else if (index < edit_.end || begins_text) {
    EndEdit();  // also where somebody has deleted all: what is said there now replaces it
  }
  const int last = text.PreviousText(index);
  MarkedLetter before{last, ReadLast(text.At(text.PreviousText(last)), text.At(last)), At(last)};
  Replace(index, erased, {}, mark);
  for (int at = index; !inserted.empty();) {
    const std::u16string_view piece = inserted.substr(0, FindPieceEnd(inserted));
    const AirMark its = JudgeLivePiece(before, piece, mark);
    Replace(at, 0, piece, its);
    at += static_cast<int>(piece.size());
    const char16_t next_to_last = piece.size() > 1 ? piece[piece.size() - 2] : before.character;
    if (IsText(piece.back())) before = {at - 1, ReadLast(next_to_last, piece.back()), its};
    inserted.remove_prefix(piece.size());
  }
  FindBeginning();
}

/// Codes between two letters don't keep changes there apart.
bool AirMarks::IsInEdit(const CodedText& text, int from, int to) const {
  return edit_.start != -1 && text.BackOverCodes(edit_.start) <= text.BackOverCodes(from) &&
         text.BackOverCodes(to) <= text.BackOverCodes(edit_.end);
}

void AirMarks::ReplaceEdited(const CodedText& text, int index, int erased,
                             std::u16string_view inserted, AirMark mark, bool among_hidden) {
  if (mark == AirMark::kUnknown && marks_.empty()) return;
  const int size = static_cast<int>(inserted.size());
  const int end = index + erased;
  const bool changes_text = text.SkipCodes(index) < end || std::ranges::any_of(inserted, IsText);
  if (!changes_text) {
    MoveEdit(index, erased, size);
    return Replace(index, erased, inserted, mark);
  }
  const auto place = [&text](int at) { return text.BackOverCodes(at); };
  if (erased == 0) TakeInGap(text, index);
  if (!edit_.mark.IsSameAs(mark)) SwitchEdit(text, place(index), place(end), mark);
  const bool goes_on = IsInEdit(text, index, end);
  const bool grows =
      edit_.start != -1 && place(index) <= place(edit_.start) && place(edit_.end) <= place(end);
  if (goes_on) {
    edit_.start = std::min(edit_.start, index);
    edit_.end = std::max(edit_.end, end);
  } else {
    MarkedLetters old =
        grows ? ReadFormer(text, marks_, edit_, index, end) : ReadLetters(text, marks_, index, end);
    const AirEdit before = grows ? std::move(edit_) : AirEdit();
    edit_ = {index, end, std::move(old), mark};
    edit_.hidden_words = before.hidden_words;
    edit_.free = before.free;
  }
  edit_.end += size - erased;
  Replace(index, erased, inserted, mark);
  if (!inserted.empty() && !edit_.moves_words) {
    // Live text never goes on in front of an earlier session's lines.
    const bool is_earlier = mark == AirMark::kOnAir && HoldsEarlierText(index + size);
    const AirMark on_air = is_earlier ? AirMark::kOnAirBefore.After(mark.switchings) : mark;
    edit_.mark_for_more = among_hidden ? AirMark::kOffAir : on_air;
  }
  CodedText changed(text);
  changed.Replace(index, erased, inserted);
  if (edit_.moves_words) {
    MarkNewWords(changed, edit_.start, edit_.end);
  } else if (size > 0) {
    MarkNewWords(changed, index, index + size);
  }
  FindBeginning();
}

void AirMarks::TakeInGap(const CodedText& text, int index) {
  if (edit_.start == -1 || text.SkipCodes(edit_.start) < edit_.end) return;
  const bool is_before = index < edit_.start;
  const MarkedLetters gap =
      ReadLetters(text, marks_, is_before ? index : edit_.end, is_before ? edit_.start : index);
  if (!std::ranges::all_of(gap, IsSpaceOrLockspace, &MarkedLetter::character)) return;
  edit_.old.insert(is_before ? edit_.old.begin() : edit_.old.end(), gap.begin(), gap.end());
  edit_.start = std::min(edit_.start, index);
  edit_.end = std::max(edit_.end, index);
}

void AirMarks::SwitchEdit(const CodedText& text, int index, int end, AirMark mark) {
  const auto place = [&text](int at) { return text.BackOverCodes(at); };
  const bool touches = edit_.start != -1 && index <= place(edit_.end) && place(edit_.start) <= end;
  if (!touches) return EndEdit();
  const MarkedLetters written = ReadLetters(text, marks_, edit_.start, edit_.end);
  if (!written.empty()) {
    std::vector<MarkedLetters> free = FindFreePlaces(edit_, text, marks_);
    edit_ = {.start = index, .end = index, .free = std::move(free)};
  }
  edit_.mark = mark;
}

void AirMarks::BeginMoves(const CodedText& text, int from, int to, AirMark mark) {
  const MarkedLetters moved = ReadLetters(text, marks_, from, to);
  edit_ = {from, to, moved, mark, LeastOf(moved, mark), true};
}

void AirMarks::Take(const AirMarks& from, int index, int count, int to) {
  if (to < edit_.end) EndEdit();
  if ((from.marks_.empty() && marks_.empty()) || count <= 0) return;
  marks_.resize(std::max(marks_.size(), static_cast<std::size_t>(to + count)));
  for (int i = 0; i < count; ++i) {
    marks_[static_cast<std::size_t>(to + i)] = from.At(index + i);
  }
  FindBeginning();
}

void AirMarks::Keep(const std::map<int, AirMark>& marks) {
  const auto has_other = [this](const auto& each) { return !At(each.first).IsSameAs(each.second); };
  if (std::ranges::none_of(marks, has_other)) return;
  if (marks.begin()->first < edit_.end) EndEdit();
  const auto size = static_cast<std::size_t>(marks.rbegin()->first) + 1;
  marks_.resize(std::max(marks_.size(), size));
  for (const auto& [index, mark] : marks) marks_[static_cast<std::size_t>(index)] = mark;
  FindBeginning();
}

void AirMarks::Cut(int length) {
  marks_.resize(std::min(marks_.size(), static_cast<std::size_t>(length)));
  FindBeginning();
}

void AirMarks::PassOn(const CodedText& text, int old, int old_end, int by, int by_end,
                      AirMark mark) {
  const bool is_known = mark != AirMark::kUnknown || !marks_.empty();
  if (!is_known || text.SkipCodes(old) >= old_end || text.SkipCodes(by) >= by_end) return;
  const int start = std::min(old, by);
  const int end = std::max(old_end, by_end);
  if (edit_.moves_words && IsInEdit(text, start, end)) return;
  // What he has just typed there himself is none of the words that are replaced.
  const int last = text.PreviousText(edit_.end);
  const bool holds_edit = edit_.mark.IsSameAs(mark) && old <= edit_.start &&
                          edit_.start < old_end &&
                          (last < end || IsSpaceOrLockspace(text.At(last)));
  const MarkedLetters replaced = holds_edit ? ReadFormer(text, marks_, edit_, old, old_end)
                                            : ReadLetters(text, marks_, old, old_end);
  // Hidden punctuation hides no word that is written for it.
  MarkedLetters words;
  std::ranges::copy_if(replaced, std::back_inserter(words), [](const MarkedLetter& letter) {
    return IsLetter(letter.character) || IsDigitChar(letter.character);
  });
  const AirMark least = LeastOf(words, mark);
  // The new words are judged as they will stand there once the old ones are gone.
  const int length = old_end - old;
  const int back = old < by ? length : 0;
  CodedText left(text);
  left.Replace(old, length, {});
  AirMarks marks(*this);
  marks.Replace(old, length, {}, mark);
  marks.edit_ = {by - back, by_end - back, replaced, mark, least};
  marks.MarkNewWords(left, by - back, by_end - back);
  Take(marks, by - back, by_end - by, by);
  edit_ = {start, end, replaced, mark, least, false, marks.edit_.hidden_words};
}

void AirMarks::MoveEdit(int index, int erased, int inserted) {
  for (int* const place : {&edit_.start, &edit_.end}) {
    if (index < *place) *place = std::max(*place - erased, index) + inserted;
  }
}

void AirMarks::MarkNewWords(const CodedText& text, int from, int to) {
  marks_.resize(std::max(marks_.size(), static_cast<std::size_t>(edit_.end)));
  const MarkedLetters judged = JudgeNewWords(edit_, text, marks_, from, to);
  for (const auto& [index, character, mark] : judged) {
    marks_[static_cast<std::size_t>(index)] = mark;
  }
  if (label_ != AirMark::kOffAir || HoldsKnownWord(text, marks_)) return;
  // A full stop or a dash would show nothing but who has spoken off the record, whatever it
  // replaces.
  for (const auto& [index, character, mark] : judged) {
    marks_[static_cast<std::size_t>(index)] = AirMark::kOffAir.After(mark.switchings);
  }
}

}  // namespace quorvex
