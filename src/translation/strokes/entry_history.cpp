#include "translation/strokes/entry_history.h"

#include <algorithm>

#include "document/editing/split_join.h"
#include "translation/globals/translations.h"

namespace quorvex {

namespace {

/// More than anybody deletes stroke by stroke.
constexpr std::size_t kMostEntries = 500;

bool IsLabelUsed(const CEngDoc& document, int label) {
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (!paragraph->IsPrintCommand() && paragraph->GetLabel() == label) return true;
  }
  return false;
}

}  // namespace

void EntryHistory::Begin(const TranState& state, int strokes) {
  is_open_ = true;
  if (std::exchange(goes_on_, false) && !entries_.empty()) {
    Entry& entry = entries_.back();
    entry.strokes += strokes;
    from_ = entry.start.GetCharIndex();
    entry.start.SetBeforeParagraphStart();
    return;
  }
  Entry entry{next_number_++, strokes, state, CDocHandle(writing_)};
  // Text can't push it along there.
  entry.start.SetBeforeParagraphStart();
  from_ = writing_.GetParagraphLength();
  entries_.push_back(std::move(entry));
  if (entries_.size() > kMostEntries) entries_.pop_front();
}

void EntryHistory::End(const TranState& state) {
  is_open_ = false;
  Entry& entry = entries_.back();
  entry.start.SetCharIndex(from_);
  if (entry.speakers) entry.speakers_after = writing_.GetDocument().header().speakers;
  if (goes_on_) return;
  if (entry.strokes == 0 && !entry.has_text && entry.before == state) entries_.pop_back();
}

void EntryHistory::BeforeChange(int index) {
  if (!is_open_) return;
  Entry& entry = entries_.back();
  entry.has_text = true;
  // Paragraphs that the entry itself has begun go as a whole.
  if (writing_.paragraph() != entry.start.paragraph() || index >= from_) return;
  for (const Entry& earlier : entries_) {
    const int start = earlier.start.GetCharIndex();
    const bool is_touched = earlier.start.paragraph() == entry.start.paragraph() &&
                            start >= index && start < from_ && &earlier != &entry;
    if (is_touched) entry.starts.emplace_back(earlier.number, start);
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
  Entry& entry = entries_.back();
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
  if (is_open_) entries_.back().counts[key] += delta;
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

std::vector<TranState> EntryHistory::GetLastStates() const {
  constexpr std::size_t kMost = 3;
  std::vector<TranState> states;
  for (auto entry = entries_.rbegin(); entry != entries_.rend() && states.size() < kMost; ++entry) {
    if (entry->strokes > 0) states.push_back(entry->before);
  }
  const std::size_t missing = std::min(kMost - states.size(), earlier_.size());
  states.insert(states.end(), earlier_.rbegin(), earlier_.rbegin() + missing);
  std::ranges::reverse(states);
  return states;
}

std::optional<TranState> EntryHistory::TakeEarlierState() {
  if (earlier_.empty()) return {};
  TranState state = std::move(earlier_.back());
  earlier_.pop_back();
  return state;
}

bool EntryHistory::HasText(int entries) const {
  return std::any_of(entries_.end() - entries, entries_.end(),
                     [](const Entry& entry) { return entry.has_text; });
}

bool EntryHistory::HoldsTypedText(int entries) const {
  const auto written = std::find_if(entries_.end() - entries, entries_.end(),
                                    [](const Entry& entry) { return entry.has_text; });
  const bool is_own = std::any_of(entries_.end() - entries, entries_.end(),
                                  [](const Entry& entry) { return entry.owns_typed_text; });
  if (written == entries_.end() || is_own || !written->start.IsAtOrBefore(writing_)) return false;
  Stretch stretch{written->start, writing_};
  stretch.start.SetCharIndex(std::max(stretch.start.GetCharIndex(), 0));
  return HoldsTextType(stretch, kTypedText) || HoldsTextType(stretch, kEditedText);
}

int EntryHistory::TakeBack(TranState& state) {
  Entry& entry = entries_.back();
  CEngDoc& document = writing_.GetDocument();
  if (entry.has_text && entry.start.IsAtOrBefore(writing_)) {
    JoinParagraphs(entry);
    CParagraph& paragraph = writing_.GetParagraph();
    const int from = std::max(entry.start.GetCharIndex(), 0);
    paragraph.EraseText(from, CParagraph::kEverything);
    paragraph.InsertText(entry.erased, from);
    paragraph.TakeAirMarks(entry.erased_air, static_cast<int>(entry.erased.size()), from);
    writing_.MoveToParagraphEnd();
    for (const auto& [number, index] : entry.starts) {
      for (Entry& earlier : entries_) {
        if (earlier.number == number) earlier.start.SetCharIndex(index);
      }
    }
    if (entry.attributes) paragraph.SetAttributes(*entry.attributes);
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
void EntryHistory::JoinParagraphs(const Entry& entry) {
  while (writing_.paragraph() != entry.start.paragraph()) {
    CParagraph& paragraph = writing_.GetParagraph();
    paragraph.EraseText(0, CParagraph::kEverything);
    paragraph.SetStrokes(0);
    JoinWithPreviousParagraph(writing_);
  }
}

/// Whoever was named for the first time is unknown again, unless somebody has used the name since.
void EntryHistory::RestoreHeader(const Entry& entry) {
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
