#include "translation/strokes/entry_history.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "core/text/chars.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "translation/globals/translations.h"

namespace quorvex {

namespace {

/// More than anybody deletes stroke by stroke.
constexpr std::size_t kMostEntries = 500;
/// How many entries are kept in the transcript for the session that follows a crash.
constexpr std::ptrdiff_t kMostKept = 50;
/// Before all paragraphs: somebody has joined the one that is meant to another.
constexpr int kNowhere = std::numeric_limits<int>::max();

bool IsLabelUsed(const CEngDoc& document, int label) {
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (!paragraph->IsPrintCommand() && paragraph->GetLabel() == label) return true;
  }
  return false;
}

std::uint32_t HashText(std::u16string_view text) {
  return HashBytes({reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)});
}

/// The text with its codes, from an index of a paragraph to the end of the transcript.
std::u16string ReadFrom(const CParagraph& paragraph, int index) {
  std::u16string all = paragraph.GetText().substr(static_cast<std::size_t>(index));
  for (const CParagraph* at = paragraph.Next(); at != nullptr; at = at->Next()) {
    all += u'\n' + at->GetText();
  }
  return all;
}

/// Where the last translation of the paragraph begins; in front of all text when none does there.
int FindLastTranslation(const CParagraph& paragraph) {
  return std::max(static_cast<int>(paragraph.GetText().rfind(kStrokesCode)), 0);
}

int CountBehind(const CParagraph* paragraph) {
  int count = 0;
  while (paragraph && (paragraph = paragraph->Next())) ++count;
  return count;
}

/// The last code in front of an index that counts strokes, without text in between; -1 if there is
/// none.
int FindStrokesCodeBefore(const CodedText& text, int index) {
  int last = -1;
  for (int code = text.FindCode(std::max(text.BackOverCodes(index), 0), kStrokesCode);
       code != -1 && code < index; code = text.FindCode(code + 1, kStrokesCode)) {
    last = code;
  }
  return last;
}

/// Takes so many strokes out of the codes in front of an index.
void UncountStrokesBefore(CParagraph& paragraph, int index, int strokes) {
  while (strokes > 0) {
    const int code = FindStrokesCodeBefore(paragraph.text(), index);
    if (code == -1) return;
    const TextCode counted = ReadCode(paragraph.GetText(), static_cast<std::size_t>(code));
    const int left = std::max(counted.value, 1) - strokes;
    paragraph.EraseText(code, counted.length);
    if (left > 0) paragraph.InsertText(EncodeCode(kStrokesCode, left > 1 ? left : 0), code);
    index = code;
    strokes = -left;
  }
}

/// The text without the mark with which the program has closed the paragraph.
std::u16string WithoutClosingMark(const CParagraph& paragraph) {
  static const std::u16string kAuto = EncodeCode(kTypeCode, kAutoText);
  std::u16string text = paragraph.GetText();
  if (text.empty() || !IsOneOf(text.back(), u".?")) return text;
  const std::size_t length = text.size() - 1;
  if (text.substr(0, length).ends_with(kAuto)) text.resize(length - kAuto.size());
  return text;
}

}  // namespace

bool LooksLike(ParagraphAttributes one, const ParagraphAttributes& other) {
  one.time = other.time;
  one.strokes = other.strokes;
  return one == other;
}

void EntryHistory::Begin(const TranState& state, int strokes) {
  is_open_ = true;
  if (std::exchange(goes_on_, false) && !entries_.empty()) {
    WrittenEntry& entry = entries_.back();
    entry.strokes += strokes;
    from_ = entry.start.GetCharIndex();
    entry.start.SetBeforeParagraphStart();
    return;
  }
  WrittenEntry entry{{.number = next_number_++, .strokes = strokes, .before = state},
                     CDocHandle(writing_)};
  // While the entry is being written, its start waits in front of the paragraph: new text would
  // push it along anywhere else.
  entry.start.SetBeforeParagraphStart();
  from_ = writing_.GetParagraphLength();
  entries_.push_back(std::move(entry));
  if (entries_.size() > kMostEntries) entries_.pop_front();
}

void EntryHistory::End(const TranState& state) {
  WrittenEntry& entry = entries_.back();
  KeepCodesBefore(entry);
  // A paragraph that it has changed is its own from the start on, also behind codes.
  if (entry.attributes && entry.start.GetParagraph().text().PreviousText(from_) == -1) {
    BeforeChange(0);
  }
  is_open_ = false;
  PlaceStart(entry, from_);
  entry.text = DescribeText(entry);
  if (entry.attributes) {
    entry.paragraph_strokes = entry.start.GetParagraph().GetStrokes() - entry.attributes->strokes;
  }
  entry.last_paragraph = writing_.GetParagraphId();
  const bool has_begun_it = entry.attributes || entry.start.paragraph() != writing_.paragraph();
  if (has_begun_it) entry.begun = writing_.GetParagraph().attributes();
  if (entry.speakers) entry.speakers_after = writing_.GetDocument().header().speakers;
  if (goes_on_) return;
  if (entry.strokes == 0 && !entry.has_text && entry.before == state) entries_.pop_back();
}

/// In front of a paragraph that the entry has begun, or has made another one's: whatever somebody
/// types there, or puts behind it, would push the start along anywhere else.
void EntryHistory::PlaceStart(WrittenEntry& entry, int index) {
  entry.start.SetCharIndex(index == 0 && entry.attributes ? -1 : index);
}

/// Takes codes that still stand before the text out of what was erased. They are others' codes, and
/// Undo may put their word behind them again.
void EntryHistory::KeepCodesBefore(WrittenEntry& entry) {
  const std::u16string& text = entry.start.GetParagraph().GetText();
  std::size_t kept = 0;
  while (kept < entry.erased.size() && IsCodeStart(entry.erased[kept])) {
    const std::size_t next = kept + ReadCode(entry.erased, kept).length;
    if (text.compare(from_ + kept, next - kept, entry.erased, kept, next - kept) != 0) break;
    kept = next;
  }
  if (kept == 0) return;
  entry.erased.erase(0, kept);
  for (auto& [number, start] : entry.starts) start -= static_cast<int>(kept);
  AirMarks air;
  air.Take(entry.erased_air, static_cast<int>(kept), static_cast<int>(entry.erased.size()), 0);
  entry.erased_air = std::move(air);
  from_ += static_cast<int>(kept);
}

void EntryHistory::BeforeChange(int index) {
  if (!is_open_) return;
  WrittenEntry& entry = entries_.back();
  entry.has_text = true;
  // Paragraphs that the entry itself has begun are removed as a whole: nothing in them has to be
  // kept.
  if (writing_.paragraph() != entry.start.paragraph() || index >= from_) return;
  for (auto& [number, start] : entry.starts) start += from_ - index;
  for (const WrittenEntry& earlier : entries_) {
    const int start = earlier.start.GetCharIndex();
    const bool is_touched = earlier.start.paragraph() == entry.start.paragraph() &&
                            start >= index && start < from_ && &earlier != &entry;
    if (is_touched) entry.starts.emplace_back(earlier.number, start - index);
  }
  const std::u16string& text = writing_.GetParagraph().GetText();
  AirMarks air;
  air.Take(writing_.GetParagraph().air(), index, from_ - index, 0);
  air.Take(entry.erased_air, 0, static_cast<int>(entry.erased.size()), from_ - index);
  entry.erased_air = std::move(air);
  entry.erased.insert(0, text, static_cast<std::size_t>(index),
                      static_cast<std::size_t>(from_ - index));
  from_ = index;
}

void EntryHistory::BeforeAttributeChange() {
  if (!is_open_) return;
  WrittenEntry& entry = entries_.back();
  entry.has_text = true;
  if (writing_.paragraph() != entry.start.paragraph() || entry.attributes) return;
  entry.attributes = writing_.GetParagraph().attributes();
}

void EntryHistory::BeforeSpeakerChange() {
  if (!is_open_ || entries_.back().speakers) return;
  const TranscriptHeader& header = writing_.GetDocument().header();
  entries_.back().speakers = header.speakers;
  entries_.back().labels = header.labels.size();
}

void EntryHistory::CountFor(DocInfoKey key, int delta) {
  if (is_open_) entries_.back().counts.emplace_back(key, delta);
}

bool EntryHistory::IsParagraphChanged(const WrittenEntry& entry) const {
  if (!entry.begun) return false;
  // An empty question becomes an answer by a later entry, which knows what it has found there.
  const auto next = std::ranges::find_if(entries_, [&entry](const WrittenEntry& other) {
    return other.number > entry.number && other.attributes &&
           other.start.GetParagraphId() == entry.last_paragraph;
  });
  if (next != entries_.end()) return !LooksLike(*next->attributes, *entry.begun);
  const CParagraph* const paragraph = writing_.GetDocument().GetParagraphById(entry.last_paragraph);
  return paragraph && !LooksLike(paragraph->attributes(), *entry.begun);
}

bool EntryHistory::HoldsChangedParagraph(int entries) const {
  return std::any_of(entries_.end() - entries, entries_.end(),
                     [this](const WrittenEntry& entry) { return IsParagraphChanged(entry); });
}

int EntryHistory::CountUpToStrokes() const {
  for (std::size_t i = entries_.size(); i-- > 0;) {
    if (entries_[i].strokes > 0) return static_cast<int>(entries_.size() - i);
  }
  return 0;
}

int EntryHistory::GetLastStrokes() const {
  const int entries = CountUpToStrokes();
  return entries == 0 ? 0 : entries_[entries_.size() - static_cast<std::size_t>(entries)].strokes;
}

std::vector<EntryHistory::KeptEntry> EntryHistory::GetLast(int count) const {
  auto first = entries_.end();
  for (auto entry = first; entry != entries_.begin() && count > 0;) {
    if (IsParagraphChanged(*--entry)) break;
    if (entry->strokes == 0) continue;
    first = entry;
    --count;
  }
  // There may be many entries without strokes, so their number is limited, too.
  const std::ptrdiff_t most = std::max<std::ptrdiff_t>(kMostKept, count);
  first = std::max(first, entries_.end() - std::min(std::ssize(entries_), most));
  std::vector<KeptEntry> last;
  const int behind_end = CountBehind(&FindLiveEnd());
  for (; first != entries_.end(); ++first) {
    const CParagraph* const paragraph = first->start.paragraph();
    const int start = std::clamp(first->start.GetCharIndex(), 0, paragraph->GetTextLength());
    const CParagraph* const end = writing_.GetDocument().GetParagraphById(first->last_paragraph);
    const std::u16string text = ReadFrom(*paragraph, start);
    last.push_back({.entry = *first,
                    .paragraphs = CountBehind(paragraph) - behind_end,
                    .last_paragraphs = end ? CountBehind(end) - behind_end : kNowhere,
                    .start = FindLastTranslation(*paragraph) - start,
                    .length = static_cast<int>(text.size()),
                    .text = HashText(text)});
  }
  return last;
}

/// The paragraph in which strokes have written last.
CParagraph& EntryHistory::FindLiveEnd() const {
  CParagraph& last = writing_.GetDocument().GetLastParagraph();
  for (CParagraph* paragraph = &last; paragraph; paragraph = paragraph->Previous()) {
    const bool has_strokes = paragraph->GetText().find(kStrokesCode) != std::u16string::npos;
    if (has_strokes || paragraph->GetStrokes() > 0) return *paragraph;
  }
  return last;
}

/// The paragraph that stands so many before that one.
CParagraph* EntryHistory::FindBeforeEnd(int paragraphs) const {
  CParagraph* paragraph = &FindLiveEnd();
  for (; paragraph && paragraphs > 0; --paragraphs) paragraph = paragraph->Previous();
  for (; paragraph && paragraphs < 0; ++paragraphs) paragraph = paragraph->Next();
  return paragraph;
}

/// Where the text of an entry begins here; nothing when there is no such place.
std::optional<CDocHandle> EntryHistory::FindStart(const KeptEntry& kept) const {
  CParagraph* const paragraph = FindBeforeEnd(kept.paragraphs);
  if (!paragraph) return {};
  const int start = FindLastTranslation(*paragraph) - kept.start;
  if (start < 0 || start > paragraph->GetTextLength()) return {};
  return CDocHandle(writing_.GetDocument(), *paragraph, start);
}

/// Whether the text from there on is that of the entry and those behind it.
bool EntryHistory::HasTextOf(const KeptEntry& kept, const CDocHandle& start) {
  const std::u16string text = ReadFrom(start.GetParagraph(), start.GetCharIndex());
  return HashText(text.substr(0, static_cast<std::size_t>(kept.length))) == kept.text;
}

EntryHistory::WrittenEntry EntryHistory::Restore(KeptEntry kept, const CDocHandle& start) const {
  const CParagraph* const last = FindBeforeEnd(kept.last_paragraphs);
  WrittenEntry entry{std::move(kept.entry), start};
  entry.last_paragraph = last ? last->GetId() : 0;
  PlaceStart(entry, start.GetCharIndex());
  return entry;
}

bool EntryHistory::Recall(std::vector<KeptEntry> last) {
  Forget();
  bool is_unchanged = true;
  for (KeptEntry& kept : std::views::reverse(last)) {
    const std::optional<CDocHandle> start = FindStart(kept);
    is_unchanged &= start && HasTextOf(kept, *start);
    if (!start) break;
    next_number_ = std::max(next_number_, kept.entry.number + 1);
    entries_.push_front(Restore(std::move(kept), *start));
  }
  // Entries without strokes are taken back together with the one before them. When that is missing,
  // the text itself tells what they did.
  while (!entries_.empty() && entries_.front().strokes == 0) entries_.pop_front();
  const int count = static_cast<int>(std::ssize(entries_));
  return is_unchanged && count == std::ssize(last) && !HoldsChangedParagraph(count);
}

/// The first of the entries that have written the last strokes, or the end when none began there.
std::deque<EntryHistory::WrittenEntry>::const_iterator EntryHistory::FindFirstOf(
    int strokes) const {
  for (auto entry = entries_.end(); entry != entries_.begin() && strokes > 0;) {
    strokes -= (--entry)->strokes;
    if (strokes == 0) return entry;
  }
  return entries_.end();
}

const TranState* EntryHistory::FindStateBefore(int strokes) const {
  const auto entry = FindFirstOf(strokes);
  const bool stands_alone =
      entry != entries_.end() && entry->erased.empty() && !entry->before.LastWaiting();
  return stands_alone ? &entry->before : nullptr;
}

int EntryHistory::CountStrokesBehind(const CDocHandle& place) const {
  int strokes = 0;
  for (const WrittenEntry& entry : std::views::reverse(entries_)) {
    if (!entry.start.IsAfter(place)) break;
    strokes += entry.strokes;
  }
  return strokes;
}

void EntryHistory::KeepLast(int strokes) {
  auto first = entries_.end();
  while (first != entries_.begin() && std::prev(first)->strokes <= strokes) {
    strokes -= (--first)->strokes;
  }
  entries_.erase(entries_.begin(), first);
  while (!entries_.empty() && entries_.front().strokes == 0) entries_.pop_front();
}

void EntryHistory::ReplaceLast(int strokes, std::vector<KeptEntry> by) {
  const auto first = FindFirstOf(strokes);
  int replaced = 0;
  for (const KeptEntry& kept : by) replaced += kept.entry.strokes;
  if (first == entries_.end() || replaced != strokes) return Forget();
  const std::uint64_t number = next_number_;
  std::deque<WrittenEntry> entries;
  for (KeptEntry& kept : by) {
    const std::optional<CDocHandle> start = FindStart(kept);
    const auto old = FindFirstOf(strokes);
    strokes -= kept.entry.strokes;
    if (!start || !HasTextOf(kept, *start)) {
      entries.clear();
      continue;
    }
    kept.entry.number += number;
    for (auto& [earlier, index] : kept.entry.starts) earlier += number;
    next_number_ = kept.entry.number + 1;
    WrittenEntry& entry = entries.emplace_back(Restore(std::move(kept), *start));
    if (old == entries_.end() || entry.strokes == 0) continue;
    // It may also have replaced a mark that somebody had typed, of which the text tells nothing.
    if (old->start == entry.start && old->erased.starts_with(entry.erased)) {
      entry.erased = old->erased;
    }
    if (old->erased == entry.erased) entry.erased_air = old->erased_air;
    entry.speakers = old->speakers;
    entry.speakers_after = old->speakers_after;
    entry.labels = old->labels;
  }
  if (entries.size() == by.size()) {
    entries_.erase(first, entries_.end());
  } else {
    Forget();
  }
  std::ranges::move(entries, std::back_inserter(entries_));
  while (!entries_.empty() && entries_.front().strokes == 0) entries_.pop_front();
}

bool EntryHistory::HasText(int entries) const {
  return std::any_of(entries_.end() - entries, entries_.end(),
                     [](const WrittenEntry& entry) { return entry.has_text; });
}

/// A hash of all that stands from the start of an entry on.
std::uint32_t EntryHistory::DescribeText(const WrittenEntry& entry, bool with_marks) const {
  std::u16string all;
  int from = std::max(entry.start.GetCharIndex(), 0);
  const CParagraph* at = entry.start.paragraph();
  for (; at != writing_.paragraph(); at = at->Next(), from = 0) {
    if (!at) return 0;  // behind the end of the live text
    const std::u16string text = with_marks ? at->GetText() : WithoutClosingMark(*at);
    all += text.substr(std::min(static_cast<std::size_t>(from), text.size())) + u'\n';
  }
  all += at->GetText().substr(static_cast<std::size_t>(from));
  return HashText(all);
}

/// Whatever ended the text behind it without a stroke, as a stop does, has written nothing.
EntryHistory::WrittenEntry& EntryHistory::FindLastWritten() {
  auto last = entries_.rbegin();
  while (last->strokes == 0 && !last->has_text && std::next(last) != entries_.rend()) ++last;
  return *last;
}

void EntryHistory::KeepThrough(const std::function<void()>& mend) {
  if (entries_.empty()) return mend();
  WrittenEntry& last = FindLastWritten();
  const bool is_unchanged = last.text == DescribeText(last);
  const std::uint32_t words = DescribeText(last, false);
  mend();
  if (is_unchanged && words == DescribeText(last, false)) last.text = DescribeText(last);
}

bool EntryHistory::IsLastChanged() {
  WrittenEntry& entry = FindLastWritten();
  // Written anew, it would take the place of a speaker whose words somebody has deleted since.
  const bool has_begun_paragraph = entry.start.paragraph() != writing_.paragraph();
  if (has_begun_paragraph && HoldsOnlyClosingMark(entry.start.GetParagraph())) return true;
  if (!entry.has_text || entry.text == DescribeText(entry)) return false;
  // Whoever deletes the letter before it pushes its start behind its codes.
  const std::u16string& text = entry.start.GetParagraph().GetText();
  const int start = entry.start.GetCharIndex();
  int at = entry.start.GetParagraph().text().BackOverCodes(std::max(start, 0));
  for (; at < start; at += ReadCode(text, static_cast<std::size_t>(at)).length) {
    entry.start.SetCharIndex(at);
    if (entry.text == DescribeText(entry)) return false;
  }
  entry.start.SetCharIndex(start);
  return true;
}

CParagraph* EntryHistory::FindLeftParagraph() const {
  if (entries_.empty()) return nullptr;
  // Undo, or a cut in front of it, may have moved its text and strokes into another paragraph.
  const CParagraph& here = writing_.GetParagraph();
  if (here.GetStrokeNumberAt(here.GetTextLength()).end() > 0) return nullptr;
  const WrittenEntry& last = entries_.back();
  CParagraph* paragraph = writing_.GetDocument().GetParagraphById(last.last_paragraph);
  if (!paragraph) paragraph = last.start.paragraph();  // somebody has joined it to the one before
  return paragraph == writing_.paragraph() ? nullptr : paragraph;
}

bool EntryHistory::HasBegunParagraph() const {
  return std::ranges::any_of(entries_, [this](const WrittenEntry& entry) {
    return entry.begun && entry.last_paragraph == writing_.GetParagraphId();
  });
}

int EntryHistory::TakeBack(TranState& state) {
  WrittenEntry& entry = entries_.back();
  CEngDoc& document = writing_.GetDocument();
  if (entry.has_text && entry.start.IsAtOrBefore(writing_)) {
    JoinParagraphs(entry);
    CParagraph& paragraph = writing_.GetParagraph();
    const int from = std::max(entry.start.GetCharIndex(), 0);
    paragraph.EraseText(from, CParagraph::kEverything);
    paragraph.InsertText(entry.erased, from);
    paragraph.TakeAirMarks(entry.erased_air, 0, static_cast<int>(entry.erased.size()), from);
    writing_.MoveToParagraphEnd();
    for (const auto& [number, start] : entry.starts) {
      for (WrittenEntry& earlier : entries_) {
        if (earlier.number == number) earlier.start.SetCharIndex(from + start);
      }
    }
    // Somebody may have joined it to the paragraph before, which keeps its own, and cut it off
    // again.
    const auto is_joined = [&] {
      const ParagraphAttributes& before = *entry.attributes;
      return paragraph.GetStrokes() < before.strokes + entry.paragraph_strokes ||
             (paragraph.text().PreviousText(from) != -1 && paragraph.GetTimeStamp() != before.time);
    };
    if (entry.attributes && is_joined()) {
      UncountStrokesBefore(paragraph, from, entry.paragraph_strokes);
      writing_.MoveToParagraphEnd();
    } else if (entry.attributes) {
      paragraph.SetAttributes(*entry.attributes);
    }
  }
  RestoreHeader(entry);
  for (const auto& [key, count] : entry.counts) {
    if (count != 0) document.SetInfoInt(key, document.GetInfoInt(key) - count);
  }
  goes_on_ = false;
  state = std::move(entry.before);
  const int strokes = entry.strokes;
  entries_.pop_back();
  return strokes;
}

/// Paragraphs that the entry has begun become part of the one it began in; their strokes with them.
void EntryHistory::JoinParagraphs(const WrittenEntry& entry) {
  while (writing_.paragraph() != entry.start.paragraph()) {
    CParagraph& paragraph = writing_.GetParagraph();
    paragraph.EraseText(0, CParagraph::kEverything);
    paragraph.SetStrokes(0);
    // Whoever stands above may have been named off the record.
    const AirMark label = paragraph.Previous()->air().label();
    JoinWithPreviousParagraph(writing_);
    writing_.GetParagraph().SetLabelAirMark(label);
  }
}

/// Whoever was named for the first time is unknown again, unless somebody has used the name since.
void EntryHistory::RestoreHeader(const WrittenEntry& entry) {
  if (!entry.speakers) return;
  CEngDoc& document = writing_.GetDocument();
  const TranscriptHeader& now = document.header();
  for (std::size_t label = entry.labels; label < now.labels.size(); ++label) {
    if (IsLabelUsed(document, static_cast<int>(label))) return;
  }
  const bool has_changed = now.labels.size() != entry.labels || now.speakers != *entry.speakers;
  if (!has_changed || now.speakers != entry.speakers_after) return;
  TranscriptHeader& header = document.EditHeaderKeepingLayout();
  header.labels.resize(std::min(entry.labels, header.labels.size()));
  header.speakers = *entry.speakers;
}

}  // namespace quorvex
