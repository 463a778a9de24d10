#include "editor/speakers/parting.h"

#include <algorithm>

#include "dictionary/entry_actions.h"
#include "document/model/entry_names.h"
#include "document/model/translation_moves.h"
#include "translation/globals/written_words.h"

namespace quorvex {
namespace {

constexpr int kLongestOutline = 10;
/// A speaker's stroke begins a paragraph, but strokes that write nothing may stand before it.
constexpr int kFirstEntries = 3;

}  // namespace

Parting::Parting(CEngDoc& document, const std::string& name,
                 const std::vector<SpeakerEntry>& before)
    : document_(document), search_(document, FindMainDictionary) {
  const std::vector<SpeakerEntry>& now = document.header().speakers;
  for (std::size_t i = 0; i < now.size(); ++i) {
    const bool is_renamed =
        i < before.size() && (before[i].current != now[i].current || before[i].past != now[i].past);
    const Who changed = is_renamed ? Who::kRenamed : Who::kUnknown;
    speakers_.push_back(now[i].current == name ? Who::kOther : changed);
  }
}

bool Parting::HasRenamed() const { return std::ranges::count(speakers_, Who::kRenamed) > 0; }

bool Parting::IsNeeded() const {
  return HasRenamed() && std::ranges::count(speakers_, Who::kOther) > 0;
}

Parting::Who Parting::FindNamed(const CParagraph& paragraph) const {
  const Who who = FindSpeaker(paragraph, false);
  const bool is_his_own = paragraph.GetFormat() == kSpeakerFormat;
  // A by-line may name who has spoken before it.
  return is_his_own || who != Who::kUnknown ? who : FindSpeakerBefore(&paragraph);
}

bool Parting::HasSpokenLast() const {
  if (!IsNeeded()) return true;
  const CParagraph* last = &document_.GetFirstParagraph();
  while (last->Next()) last = last->Next();
  const Who who = FindSpeaker(*last, true);
  return (who == Who::kUnknown ? FindSpeakerBefore(last) : who) == Who::kRenamed;
}

Parting::Who Parting::FindSpeakerBefore(const CParagraph* paragraph) const {
  while ((paragraph = paragraph->Previous())) {
    if (const Who who = FindSpeaker(*paragraph, false); who != Who::kUnknown) return who;
  }
  return Who::kUnknown;
}

/// Whom the first or the last speaker's stroke in a paragraph means.
Parting::Who Parting::FindSpeaker(const CParagraph& paragraph, bool last) const {
  Who found = Who::kUnknown;
  int entries = 0;
  for (int i = 0; i < paragraph.CountEntries() && (last || entries < kFirstEntries); ++entries) {
    const DictionaryMatch match = search_.FindLongest(ReadKeys(paragraph, {i, kLongestOutline}),
                                                      paragraph.GetStrokeUnit(i).layout, false);
    i += std::max(match.strokes, 1);
    const std::optional<std::string> name = ReadSpeakerName(match.text);
    if (!name) continue;
    const int row = FindSpeakerOfEntry(document_, *name);
    found = row == -1 ? Who::kUnknown : speakers_[static_cast<std::size_t>(row)];
    if (!last) break;
  }
  return found;
}

}  // namespace quorvex
