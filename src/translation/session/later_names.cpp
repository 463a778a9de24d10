#include "translation/session/later_names.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "core/time/clock.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "document/model/entry_names.h"
#include "document/model/name_places.h"
#include "document/model/name_times.h"
#include "document/model/stroke_order.h"
#include "translation/tran_thread.h"
#include "writers/notes/gaps.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {

namespace {

/// How many strokes were written before a name that was given behind the first `count`. Those that
/// have been read in since were missed then.
int CountWithMissed(const std::vector<TimedStroke>& notes, const NotesInOrder& in_order, int count,
                    std::optional<int> given) {
  if (!given || count < 1) return count;
  std::vector<bool> is_read_in(notes.size());
  for (std::size_t i = 0; i < notes.size(); ++i) {
    is_read_in[in_order.places[i]] = notes[i].stroke.flags & kReadIn;
  }
  const int last = TimeBytesToMs(in_order.strokes[count - 1].time);
  const auto is_before = [&](const TimedStroke& stroke) {
    return (TimeBytesToMs(stroke.time) - last + kDayMs) % kDayMs <=
           (*given - last + kDayMs) % kDayMs;
  };
  while (count < std::ssize(notes) && is_read_in[count] && is_before(in_order.strokes[count]))
    ++count;
  return count;
}

/// The place behind all strokes.
std::string DescribeEnd(const CEngDoc& document) {
  const CParagraph& last = document.GetLastParagraph();
  return StrokeOrder(document).Describe(CountStrokesBefore(last) + last.GetUnitCount());
}

}  // namespace

bool IsMachineHeard(const CEngDoc& document) {
  // A machine that is heard is asked more often.
  constexpr std::chrono::seconds kLongest{2};
  const CTranThread* const session = GetTranslationSession(document);
  const CWriter* const writer = session ? session->writer() : nullptr;
  return !writer ||
         (writer->state() == CWriter::State::kReady && writer->GetUnheardTime() < kLongest);
}

void LaterNames::FindIn(const CNoteDoc& notes) {
  places_.clear();
  order_.clear();
  kept_.reset();
  std::vector<SpeakerEntry> renamed = document_.header().speakers;
  const std::vector<SpeakerEntry>& former = document_.header().former_speakers;
  renamed.insert(renamed.end(), former.begin(), former.end());
  std::erase_if(renamed, [](const SpeakerEntry& speaker) {
    return speaker.past.empty() && speaker.later.empty();
  });
  if (renamed.empty()) return;
  const std::vector<TimedStroke> noted = notes.ReadStrokes(0, notes.GetStrokeCount());
  const NotesInOrder all = PutIntoGaps(noted);
  order_ = all.places;
  const StrokeOrder order({all.strokes.begin(), all.strokes.end()});
  for (SpeakerEntry& speaker : renamed) {
    GoToFirstName(speaker);
    for (; !speaker.later.empty(); GoToNextName(speaker)) {
      const std::string place = GetPlaceOfNextName(speaker);
      const int exact = order.Find(place);
      const int count = CountWithMissed(noted, all, exact, FindNameTime(document_, place));
      places_[place] = exact == -1 ? order.FindByTime(place) : count;
      if (count == exact) continue;
      const std::string moved = order.Describe(count);
      MoveNames(document_, place, moved);
      places_[moved] = count;
    }
  }
  // A crash may have come before the words that the machine has kept were written.
  const auto unheard = places_.find(GetUnheardNames(document_));
  const int end = static_cast<int>(std::ssize(noted));
  if (unheard == places_.end() || unheard->second >= end) return;
  // What was read from its memory has been placed by its times.
  if (noted[unheard->second].stroke.flags & kReadIn) return;
  kept_ = {unheard->first, unheard->second, end, noted.back()};
  unheard->second = end;
}

void LaterNames::Hear(std::string_view entry) {
  const std::optional<std::string> name = ReadSpeakerName(entry);
  if (name) last_[GetShownName(document_, *name)] = *name;
}

/// Names that were given meanwhile hold behind all that the machine has kept.
void LaterNames::AddStroke(const TimedStroke& stroke, int note, bool was_kept) {
  const bool goes_on = kept_ && kept_->end == note;
  const std::string names = kept_ ? kept_->names : GetUnheardNames(document_);
  if (names.empty() || (kept_ && !was_kept)) return;
  if (!goes_on && (!was_kept || names != DescribeEnd(document_))) return MarkAsHeard(document_);
  if (!goes_on) kept_ = {.names = names, .begin = note};
  kept_->last = stroke;
  places_[names] = kept_->end = note + 1;
}

void LaterNames::PassStrokes(int count) {
  GiveNames(count);
  if (kept_ && count >= kept_->end) EndKept();
}

void LaterNames::EndKept() {
  const KeptStrokes kept = *std::exchange(kept_, {});
  MarkAsHeard(document_);
  const StrokeOrder order(document_);
  const std::string last = order.Describe(order.FindStroke(ParagraphUnit(kept.last)) + 1);
  if (last.empty()) return;
  MoveNames(document_, kept.names, last);
  places_[last] = kept.end;
  unheard_words_ = {kept.names, last};
}

void LaterNames::GiveNames(int count) {
  const int passed = count < std::ssize(order_) ? order_[count] : count;
  const bool was_read_in = passed < count;
  const bool is_missed = was_read_in || IsKept(count);
  struct Renamed {
    std::string old_name;
    std::string new_name;
    bool was_last;
  };
  const auto is_passed = [&](const SpeakerEntry& speaker) {
    if (speaker.later.empty()) return false;
    const auto place = places_.find(GetPlaceOfNextName(speaker));
    return place == places_.end() || place->second <= passed;
  };
  if (!is_missed && std::ranges::none_of(document_.header().speakers, is_passed) &&
      std::ranges::none_of(document_.header().former_speakers, is_passed)) {
    return;
  }
  std::vector<Renamed> renamed;
  TranscriptHeader& header = document_.EditHeaderKeepingLayout();
  for (auto* const list : {&header.speakers, &header.former_speakers}) {
    for (SpeakerEntry& speaker : *list) {
      const std::string name = speaker.current;
      if (is_missed) GoToFirstName(speaker);
      while (is_passed(speaker)) GoToNextName(speaker);
      // Who has left the list has no other name.
      if (speaker.current == name || speaker.current.empty()) continue;
      const auto is_last = [&](const std::string& each) { return IsSameName(each, last_[name]); };
      renamed.push_back(
          {name, speaker.current, std::ranges::any_of(GetEntryNames(speaker), is_last)});
    }
  }
  if (is_missed && renamed.empty()) return;
  // If somebody else keeps the old name, it means who has spoken last with it.
  std::erase_if(renamed, [&header](const Renamed& each) {
    return !each.was_last &&
           std::ranges::count(header.speakers, each.old_name, &SpeakerEntry::current) > 0;
  });
  for (const Renamed& each : renamed) last_[each.new_name] = last_[each.old_name];
  AddSpeakersToJobDictionary(document_);  // which may have got the earlier names meanwhile
  if (!document_.translation()) return;
  // Two speakers may get each other's name, so all old names go before the first new one comes.
  const auto between = [](std::size_t i) { return '}' + std::to_string(i) + '}'; };
  for (std::size_t i = 0; i < renamed.size(); ++i) {
    document_.translation()->OnSpeakerRenamed(renamed[i].old_name, between(i));
  }
  for (std::size_t i = 0; i < renamed.size(); ++i) {
    document_.translation()->OnSpeakerRenamed(between(i), renamed[i].new_name);
  }
}

}  // namespace quorvex
