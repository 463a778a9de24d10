#include "document/model/former_speakers.h"

#include <algorithm>
#include <string>
#include <utility>

#include "document/model/entry_names.h"
#include "document/model/name_places.h"
#include "document/model/stroke_order.h"

namespace quorvex {
namespace {

using Speakers = std::vector<SpeakerEntry>;

/// Who is meant by the name in an entry; null if it only means itself.
const SpeakerEntry* FindMeant(const Speakers& speakers, const std::string& name) {
  const auto is_it = [&](const std::string& known) { return IsSameName(known, name); };
  for (const auto get_names : {GetEntryNames, GetKnownNames}) {
    const auto found = std::ranges::find_if(speakers, [&](const SpeakerEntry& each) {
      return !each.current.empty() && std::ranges::any_of(get_names(each), is_it);
    });
    if (found != speakers.end()) return &*found;
  }
  return nullptr;
}

}  // namespace

void KeepFormerSpeakers(CEngDoc& document, const Speakers& before) {
  if (document.header().speakers == before) return;
  Speakers now = document.header().speakers;
  Speakers left;
  const std::string here = StrokeOrder(document).Describe(CountWrittenStrokes(document));
  for (const SpeakerEntry& speaker : before) {
    for (const std::string& name :
         here.empty() ? std::vector<std::string>() : GetKnownNames(speaker)) {
      const SpeakerEntry* const was = FindMeant(before, name);
      const SpeakerEntry* const is = FindMeant(now, name);
      if (was != &speaker) continue;
      const std::string names = WithNamesUntil(*was, here);
      const bool is_same = is && is->past == was->past && is->current == was->current;
      if (is_same || (is && is->past.starts_with(names))) continue;
      const auto known = std::ranges::find(left, names, &SpeakerEntry::past);
      AddEntryName(known == left.end() ? left.emplace_back(SpeakerEntry{.past = names}) : *known,
                   name);
    }
  }
  // Who gets a cleared row has none of its past.
  for (SpeakerEntry& speaker : now) {
    if (speaker.current.empty()) speaker.past = speaker.later = "";
  }
  TranscriptHeader& header = document.EditHeaderKeepingLayout();
  header.speakers = std::move(now);
  std::ranges::move(left, std::back_inserter(header.former_speakers));
}

}  // namespace quorvex
