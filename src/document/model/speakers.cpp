#include "document/model/speakers.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/job/job_dictionaries.h"
#include "document/model/entry_names.h"
#include "document/model/name_places.h"
#include "document/model/name_times.h"
#include "document/model/names_in_labels.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

std::u16string Wide(const std::string& name) { return StdStringToWString(name); }

bool IsFree(const SpeakerEntry& row) { return row.master.empty() && row.current.empty(); }

SpeakerEntry& AddSpeaker(std::vector<SpeakerEntry>& speakers) {
  const auto free_entry = std::ranges::find_if(speakers, IsFree);
  return free_entry == speakers.end() ? speakers.emplace_back() : *free_entry;
}

/// Somebody else takes a speaker's place. Entries with his own names go on meaning him, so that he
/// needs a row, unless there are none.
std::optional<SpeakerEntry> LeavePlace(SpeakerEntry& place) {
  if (place.own.empty()) return std::nullopt;
  SpeakerEntry person{.current = place.current, .group = place.group};
  for (const std::string& name : SplitString(place.own, '}')) {
    if (!name.empty()) AddEntryName(person, name);
  }
  person.past = place.past;
  person.later = place.later;
  place.own.clear();
  return person;
}

void AddPeople(std::vector<SpeakerEntry>& speakers,
               const std::vector<std::optional<SpeakerEntry>>& people) {
  for (const auto& person : people) {
    if (person) CopyPerson(*person, AddSpeaker(speakers));
  }
}

/// Undoes that, and gives everybody the names that were his own.
void ReturnToPlace(std::vector<SpeakerEntry>& speakers, const std::vector<SpeakerEntry>& before) {
  for (std::size_t i = 0; i < std::min(speakers.size(), before.size()); ++i) {
    if (before[i].own.empty() || !speakers[i].own.empty()) continue;
    const std::string own = before[i].own.substr(0, before[i].own.find('}'));
    speakers[i].own = before[i].own;
    const auto person = std::ranges::find(speakers, own, &SpeakerEntry::master);
    if (person == speakers.end() || person->current != speakers[i].current) continue;
    *person = {.color = person->color, .hotkey = person->hotkey, .x = person->x, .y = person->y};
  }
}

/// Whether two lists mean the same person.
bool ShareName(const SpeakerEntry& one, const SpeakerEntry& other) {
  const std::vector<std::string> names = GetKnownNames(one);
  return std::ranges::any_of(GetKnownNames(other),
                             [&](const std::string& name) { return HasName(names, name); });
}

/// Finds the entry of a speaker in the list; null if there is none yet.
SpeakerEntry* FindSpeaker(std::vector<SpeakerEntry>& speakers, const std::string& master,
                          const std::string& current) {
  const bool by_current = master.empty() || master == current;
  for (SpeakerEntry& speaker : speakers) {
    if (by_current && IsSameName(speaker.current, current)) return &speaker;
    if (!master.empty() && speaker.master == master) return &speaker;
  }
  // Nobody has given him a name yet, so he is called by his master name.
  const auto unnamed = std::ranges::find_if(speakers, [&](const SpeakerEntry& speaker) {
    return master.empty() && speaker.current.empty() && IsSameName(speaker.master, current);
  });
  return unnamed == speakers.end() ? nullptr : &*unnamed;
}

}  // namespace

void CopyPerson(const SpeakerEntry& from, SpeakerEntry& to) {
  to.master = from.master;
  to.current = from.current;
  to.group = from.group;
  to.earlier = from.earlier;
  to.own = from.own;
  to.past = from.past;
  to.later = from.later;
}

void KeepSpeakers(CEngDoc& document) {
  if (document.user().settings.edit.save_speakers) AddSpeakersToJobDictionary(document);
  document.SyncSession();
}

void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current) {
  if (master.empty() && current.empty()) return;
  KeepNameForLabels(document, std::u16string(current));
  const std::string name = WStringToStdString(current);
  // Who is only called so until he leaves the list isn't put into it again.
  const std::vector<SpeakerEntry>& former = document.header().former_speakers;
  if (!name.empty() && std::ranges::count(former, name, &SpeakerEntry::current) > 0) return;
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  const std::string master_name = WStringToStdString(master);
  if (SpeakerEntry* const known = FindSpeaker(speakers, master_name, name)) {
    // A command that only has the master name must not undo a name that the speaker was given
    // since.
    const bool keeps_name = master.empty() || master == current;
    if (!keeps_name || known->current.empty()) known->current = name;
    return;
  }
  SpeakerEntry& added = AddSpeaker(speakers);
  added.master = master_name;
  added.current = name;
  AddSpeakersToJobDictionary(document);
}

void RenameSpeaker(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                   int strokes) {
  const bool is_renamed = RenameInSpeakerList(document, old_name, new_name, strokes);
  if (is_renamed) RenameInLiveText(document, old_name, new_name);
}

void RenameInLiveText(CEngDoc& document, const std::string& old_name, const std::string& new_name) {
  if (document.translation()) return document.translation()->OnSpeakerRenamed(old_name, new_name);
  const std::u16string state = document.GetInfoString(DocInfoKey::kLiveState);
  if (state.empty()) return;
  document.SetInfoString(DocInfoKey::kLiveState, state + Wide('}' + old_name + '}' + new_name));
}

std::vector<std::pair<std::string, std::string>> ListRenamedSince(const CEngDoc& document) {
  const std::vector<std::string> kept =
      SplitString(WStringToStdString(document.GetInfoString(DocInfoKey::kLiveState)), '}');
  std::vector<std::pair<std::string, std::string>> names;
  for (std::size_t i = 2; i < kept.size(); i += 2) names.emplace_back(kept[i - 1], kept[i]);
  return names;
}

bool RenameInSpeakerList(CEngDoc& document, const std::string& old_name,
                         const std::string& new_name, int strokes, int row) {
  if (old_name.empty() || new_name.empty() || old_name == new_name) return false;
  const bool is_listed = std::ranges::any_of(
      document.header().speakers,
      [&](const SpeakerEntry& speaker) { return IsSameName(speaker.current, old_name); });
  // If two speakers were mixed up, the entries with this name may be the other one's.
  const bool is_new = !is_listed && !FindByEntryName(document.header().speakers, old_name);
  if (is_new) UpdateSpeaker(document, Wide(old_name), Wide(old_name));
  std::vector<SpeakerEntry> speakers = document.header().speakers;
  for (const std::string& name : {old_name, new_name}) KeepFirstName(speakers, name);
  const StrokeOrder order(document);
  bool are_renamed = false;
  const auto is_called_so = [&](const SpeakerEntry& each) {
    return IsSameName(each.current, old_name);
  };
  const bool are_several = std::ranges::count_if(speakers, is_called_so) > 1;
  const bool is_chosen = are_several && row >= 0 && row < std::ssize(speakers) &&
                         is_called_so(speakers[static_cast<std::size_t>(row)]);
  // Each of several names may have been spoken under before the machine is heard again.
  const std::string unheard = GetUnheardNames(document);
  const bool is_unheard = !unheard.empty() && unheard == order.Describe(strokes);
  std::vector<std::optional<SpeakerEntry>> people;
  for (SpeakerEntry& speaker : speakers) {
    if (is_chosen && &speaker != &speakers[static_cast<std::size_t>(row)]) continue;
    if (strokes > 0 && is_called_so(speaker)) people.push_back(LeavePlace(speaker));
    if (is_unheard && is_called_so(speaker) && speaker.past.ends_with('}' + unheard + '}')) {
      speaker.past = WithNamesUntil(speaker, unheard);
    }
    are_renamed |= RenameIn({strokes}, speaker, old_name, new_name, order);
  }
  AddPeople(speakers, people);
  std::vector<SpeakerEntry> former = document.header().former_speakers;
  for (SpeakerEntry& speaker : former) {
    if (!is_chosen) are_renamed |= RenameIn({strokes}, speaker, old_name, new_name, order);
  }
  if (speakers == document.header().speakers && former == document.header().former_speakers) {
    return false;
  }
  document.EditHeaderKeepingLayout().speakers = std::move(speakers);
  document.EditHeaderKeepingLayout().former_speakers = std::move(former);
  if (is_new) AddSpeakersToJobDictionary(document);
  KeepSpeakers(document);
  return are_renamed;
}

void CorrectSpeakerList(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                        StrokeStretch stretch) {
  TranscriptHeader& header = document.EditHeaderKeepingLayout();
  KeepFirstName(header.speakers, old_name);
  const StrokeOrder order(document);
  for (auto* const list : {&header.speakers, &header.former_speakers}) {
    for (SpeakerEntry& speaker : *list) RenameIn(stretch, speaker, old_name, new_name, order);
  }
}

std::vector<SpeakerEntry> PlaceAsIn(const std::vector<SpeakerEntry>& places,
                                    const std::vector<SpeakerEntry>& speakers) {
  std::vector<SpeakerEntry> placed(places.size());
  std::vector<bool> is_placed(speakers.size());
  const auto place = [&](std::size_t from, std::size_t to) {
    if (is_placed[from] || placed[to] != SpeakerEntry()) return;
    if (!ShareName(places[to], speakers[from])) return;
    placed[to] = speakers[from];
    is_placed[from] = true;
  };
  for (std::size_t i = 0; i < std::min(places.size(), speakers.size()); ++i) place(i, i);
  for (std::size_t to = 0; to < places.size(); ++to) {
    for (std::size_t from = 0; from < speakers.size(); ++from) place(from, to);
  }
  return placed;
}

void PlaceAdded(std::vector<SpeakerEntry>& speakers, const std::vector<SpeakerEntry>& before,
                const std::vector<std::vector<SpeakerEntry>>& others) {
  std::vector<SpeakerEntry> added;
  for (std::size_t row = 0; row < speakers.size(); ++row) {
    if (IsFree(speakers[row]) || (row < before.size() && !IsFree(before[row]))) continue;
    added.push_back(speakers[row]);
    CopyPerson({}, speakers[row]);
  }
  speakers.resize(before.size());
  for (const std::vector<SpeakerEntry>& other : others) {
    std::erase_if(added, [&](const SpeakerEntry& person) {
      const auto is_he = [&](const SpeakerEntry& each) { return ShareName(each, person); };
      const std::size_t row = std::ranges::find_if(other, is_he) - other.begin();
      const bool is_free = row < speakers.size() && IsFree(speakers[row]);
      if (is_free) CopyPerson(person, speakers[row]);
      return is_free;
    });
  }
  for (const SpeakerEntry& person : added) CopyPerson(person, AddSpeaker(speakers));
}

void TakeBackRenaming(CEngDoc& document, const std::vector<SpeakerEntry>& list,
                      const std::string& new_name) {
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  const std::vector<SpeakerEntry> before = PlaceAsIn(speakers, list);
  std::string old_name;
  std::vector<std::optional<SpeakerEntry>> people;
  for (std::size_t i = 0; i < speakers.size(); ++i) {
    const SpeakerEntry& former = before[i];
    const std::string& was = former.current;
    const bool is_renamed = speakers[i].current == new_name && was != new_name;
    if (is_renamed || speakers[i].current == was) {
      speakers[i].past = former.past;
      speakers[i].later = former.later;
    }
    if (!is_renamed) continue;
    // Who wasn't listed then had no other name.
    const std::string& name = was.empty() ? speakers[i].master : was;
    if (name.empty()) continue;
    // Entries that have written the new name since mean somebody else.
    if (speakers[i].own.starts_with(former.own)) speakers[i].own.erase(0, former.own.size());
    people.push_back(LeavePlace(speakers[i]));
    speakers[i].current = old_name = name;
  }
  ReturnToPlace(speakers, before);
  AddPeople(speakers, people);
  KeepSpeakers(document);
  const bool is_used = std::ranges::count(speakers, new_name, &SpeakerEntry::current) > 0;
  if (!is_used && !old_name.empty()) RenameInLiveText(document, new_name, old_name);
}

void TakeSpellings(CEngDoc& document, const TranscriptHeader& earlier) {
  const std::set<std::string> names = ListShownNames(earlier);
  for (const auto& [listed, name] : ReadSpellings(earlier, document.user())) {
    if (names.contains(WStringToStdString(listed))) KeepNameForLabels(document, name);
  }
}

void TakeSpeakers(CEngDoc& document, const TranscriptHeader& replaced) {
  TakeSpellings(document, replaced);
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  speakers = replaced.speakers;
  std::ranges::for_each(speakers, GoToFirstName);
  std::vector<SpeakerEntry>& former = document.EditHeaderKeepingLayout().former_speakers;
  former = replaced.former_speakers;
  std::ranges::for_each(former, GoToFirstName);
}

}  // namespace quorvex
