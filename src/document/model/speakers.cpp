#include "document/model/speakers.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "document/model/former_speakers.h"
#include "document/pages/header_text.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

std::u16string Wide(const std::string& name) { return StdStringToWString(name); }

/// The name as the list of speakers has it, which is in the code page. Names are compared in this
/// form.
std::u16string AsListed(std::u16string_view name) { return Wide(WStringToStdString(name)); }

bool HasName(const std::vector<std::string>& names, std::string_view name) {
  return std::ranges::any_of(names,
                             [name](const std::string& each) { return IsSameName(each, name); });
}

bool HasEntryName(const SpeakerEntry& speaker, std::string_view name) {
  return HasName(GetEntryNames(speaker), name);
}

/// The speaker who is meant by the name in an entry; null if nobody has had another name yet.
const SpeakerEntry* FindByEntryName(const std::vector<SpeakerEntry>& speakers,
                                    std::string_view name) {
  const auto found = std::ranges::find_if(speakers, [name](const SpeakerEntry& speaker) {
    return !speaker.current.empty() && HasEntryName(speaker, name);
  });
  return found == speakers.end() ? nullptr : &*found;
}

/// All whom entries can mean. While notes are translated again, those who have left the list come
/// first until the place where they left.
std::vector<SpeakerEntry> ListWithFormer(const CEngDoc& document) {
  std::vector<SpeakerEntry> speakers = document.header().former_speakers;
  const std::vector<SpeakerEntry>& present = document.header().speakers;
  speakers.insert(speakers.end(), present.begin(), present.end());
  return speakers;
}

std::string GetShownName(const std::vector<SpeakerEntry>& speakers, std::string_view name) {
  const SpeakerEntry* const speaker = FindByEntryName(speakers, name);
  return speaker ? speaker->current : std::string(name);
}

/// Puts what `get_shown` returns for a name in its place, for all names in an entry's commands.
void ReplaceNames(std::string& text,
                  const std::function<std::string(std::string_view)>& get_shown) {
  // Dictionaries may have the command in small letters.
  if (text.starts_with("{s:")) text[1] = 'S';
  std::size_t from = 0;
  while ((from = text.find(kSpeakerCommand, from)) != std::string::npos) {
    from += kSpeakerCommand.size();
    const std::size_t end = text.find('}', from);
    if (end == std::string::npos) return;
    const std::string shown = get_shown(std::string_view(text).substr(from, end - from));
    text.replace(from, end - from, shown);
    from += shown.size();
  }
}

void ReplaceSpeakerLabels(const std::vector<SpeakerEntry>& speakers, std::string& text) {
  ReplaceNames(text, [&](std::string_view name) { return GetShownName(speakers, name); });
}

SpeakerEntry& AddSpeaker(std::vector<SpeakerEntry>& speakers) {
  const auto free_entry = std::ranges::find_if(speakers, [](const SpeakerEntry& speaker) {
    return speaker.master.empty() && speaker.current.empty();
  });
  return free_entry == speakers.end() ? speakers.emplace_back() : *free_entry;
}

std::u16string AsLabel(std::u16string_view name) {
  std::u16string label(name);
  std::ranges::replace_if(
      label, [](char16_t c) { return c < u' '; }, u' ');
  std::erase(label, u'_');
  return label;
}

bool IsWholeNameInLabel(std::u16string_view label, std::size_t at, std::u16string_view name) {
  if (name.empty() || !label.substr(at).starts_with(name)) return false;
  if (at > 0 && IsWordChar(label[at - 1])) return false;
  const std::size_t next = label.find_first_not_of(u' ', at + name.size());
  return next == label.npos || !IsWordChar(label[next]);
}

/// Entries with the first name of a speaker mean him, and not who is given the same one later.
void KeepFirstName(std::vector<SpeakerEntry>& speakers, const std::string& name) {
  if (FindByEntryName(speakers, name)) return;
  const auto is_his_first = [&](const SpeakerEntry& each) {
    return IsSameName(each.current, name) && GetEntryNames(each).empty();
  };
  const auto found = std::ranges::find_if(speakers, is_his_first);
  if (found != speakers.end()) AddEntryName(*found, name);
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
    if (!person) continue;
    SpeakerEntry& added = AddSpeaker(speakers);
    added.master = person->master;
    added.current = person->current;
    added.group = person->group;
    added.earlier = person->earlier;
    added.past = person->past;
    added.later = person->later;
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

void TakeNameFromOthers(std::vector<SpeakerEntry>& speakers, const std::string& name,
                        bool only_own) {
  const auto is_it = [&](const std::string& each) { return IsSameName(each, name); };
  for (SpeakerEntry& speaker : speakers) {
    if (!HasEntryName(speaker, name)) continue;
    std::vector<std::string> own = SplitString(speaker.own, '}');
    std::erase_if(own, is_it);
    speaker.own = JoinStrings(own, '}');
    if (only_own) continue;
    std::vector<std::string> names = SplitString(speaker.earlier, '}');
    names.insert(names.begin(), speaker.master);
    std::erase_if(names, is_it);
    std::erase(names, "");
    speaker.master.clear();
    speaker.earlier.clear();
    for (const std::string& each : names) AddEntryName(speaker, each);
  }
}

/// Strokes that have got a new name in the dictionary wrote the general one until now.
void UseNameForFormer(CEngDoc& document, const std::string& name, const std::string& general) {
  std::vector<SpeakerEntry> former = document.header().former_speakers;
  const auto knows_it = [&](const SpeakerEntry& each) { return HasEntryName(each, name); };
  if (std::ranges::any_of(former, knows_it)) return;
  for (SpeakerEntry& speaker : former) {
    if (HasEntryName(speaker, general)) AddEntryName(speaker, name);
  }
  if (former == document.header().former_speakers) return;
  document.EditHeaderKeepingLayout().former_speakers = std::move(former);
}

void KeepSpeakers(CEngDoc& document) {
  if (document.user().settings.edit.save_speakers) AddSpeakersToJobDictionary(document);
  document.SyncSession();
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

std::vector<std::string> GetEntryNames(const SpeakerEntry& speaker) {
  std::vector<std::string> names = SplitString(speaker.earlier + speaker.own, '}');
  names.insert(names.begin(), speaker.master);
  std::erase(names, "");
  return names;
}

std::vector<std::string> GetKnownNames(const SpeakerEntry& speaker) {
  std::vector<std::string> names = GetEntryNames(speaker);
  if (names.empty() && !speaker.current.empty()) names.push_back(speaker.current);
  return names;
}

void AddEntryName(SpeakerEntry& speaker, const std::string& name) {
  speaker.master.empty() ? speaker.master = name : speaker.earlier += name + '}';
}

void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current) {
  if (master.empty() && current.empty()) return;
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

std::string GetShownName(const CEngDoc& document, std::string_view name) {
  return GetShownName(ListWithFormer(document), name);
}

std::set<std::string> ListShownNames(const CEngDoc& document, std::string_view name) {
  std::set<std::string> names = {PlainSpeakerName(name)};
  for (const SpeakerEntry& speaker : ListWithFormer(document)) {
    if (HasEntryName(speaker, name)) names.merge(ListShownNames(speaker));
  }
  return names;
}

void ReplaceSpeakerLabels(const CEngDoc& document, std::string& text) {
  if (text.starts_with("{s:") || text.find(kSpeakerCommand) != text.npos) {
    ReplaceSpeakerLabels(ListWithFormer(document), text);
  }
}

void ReplaceSpeakerLabelsAt(const CEngDoc& document, const ParagraphUnit& stroke,
                            std::string& text) {
  if (!text.starts_with("{s:") && text.find(kSpeakerCommand) == text.npos) return;
  std::vector<SpeakerEntry> speakers = ListWithFormer(document);
  const auto has_past = [](const SpeakerEntry& speaker) { return !speaker.past.empty(); };
  if (std::ranges::any_of(speakers, has_past)) {
    const StrokeOrder order(document);
    const int number = order.FindStroke(stroke);
    for (SpeakerEntry& speaker : speakers) {
      if (number != -1) speaker.current = GetNameAt(speaker, number, order);
    }
  }
  ReplaceSpeakerLabels(speakers, text);
}

int FindSpeakerOfEntry(const CEngDoc& document, std::string_view name) {
  const std::vector<SpeakerEntry>& speakers = document.header().speakers;
  const SpeakerEntry* const speaker = FindByEntryName(speakers, name);
  return speaker ? static_cast<int>(speaker - speakers.data()) : -1;
}

void KeepWrittenNames(CEngDoc& document, std::string_view text) {
  std::string names(text);
  ReplaceNames(names, [&](std::string_view name) {
    if (FindByEntryName(document.header().former_speakers, name)) return std::string(name);
    std::vector<SpeakerEntry> speakers = document.header().speakers;
    KeepFirstName(speakers, std::string(name));
    const auto called_so = std::ranges::find_if(
        speakers, [&](const SpeakerEntry& each) { return IsSameName(each.current, name); });
    // Who has no other name yet keeps this one when he is renamed.
    if (called_so != speakers.end() && !FindByEntryName(speakers, name)) {
      called_so->own += std::string(name) + '}';
      document.EditHeaderKeepingLayout().speakers = std::move(speakers);
    }
    return std::string(name);
  });
}

void RenameSpeaker(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                   int strokes) {
  const bool is_renamed = RenameInSpeakerList(document, old_name, new_name, strokes);
  if (is_renamed && document.translation()) {
    document.translation()->OnSpeakerRenamed(old_name, new_name);
  }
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
  std::vector<std::optional<SpeakerEntry>> people;
  for (SpeakerEntry& speaker : speakers) {
    if (is_chosen && &speaker != &speakers[static_cast<std::size_t>(row)]) continue;
    if (strokes > 0 && is_called_so(speaker)) people.push_back(LeavePlace(speaker));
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
    const std::vector<std::string> names = GetKnownNames(places[to]);
    const auto is_his = [&](const std::string& name) { return HasName(names, name); };
    if (std::ranges::none_of(GetKnownNames(speakers[from]), is_his)) return;
    placed[to] = speakers[from];
    is_placed[from] = true;
  };
  for (std::size_t i = 0; i < std::min(places.size(), speakers.size()); ++i) place(i, i);
  for (std::size_t to = 0; to < places.size(); ++to) {
    for (std::size_t from = 0; from < speakers.size(); ++from) place(from, to);
  }
  return placed;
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
  if (document.translation() && !is_used && !old_name.empty()) {
    document.translation()->OnSpeakerRenamed(new_name, old_name);
  }
}

void TakeSpellings(CEngDoc& document, const TranscriptHeader& earlier) {
  const std::set<std::string> names = ListShownNames(earlier);
  for (const std::u16string& label : earlier.labels) {
    if (names.contains(WStringToStdString(label))) KeepNameForLabels(document, label);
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

void UseNameInEntries(CEngDoc& document, const std::string& name, const std::string& general) {
  if (!general.empty()) UseNameForFormer(document, name, general);
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  const auto is_called_so = [&](const SpeakerEntry& each) {
    return IsSameName(each.current, name);
  };
  auto meant = std::ranges::find_if(speakers, [&](const SpeakerEntry& each) {
    return is_called_so(each) && HasEntryName(each, general);
  });
  if (meant == speakers.end()) {
    const SpeakerEntry* const owner = FindByEntryName(speakers, name);
    if (owner && is_called_so(*owner)) return;
    meant = std::ranges::find_if(speakers, is_called_so);
  }
  if (meant == speakers.end()) {
    const auto is_own = [&](const SpeakerEntry& each) {
      return HasName(SplitString(each.own, '}'), name);
    };
    if (std::ranges::none_of(speakers, is_own)) return;
    // Somebody who comes only now
    const std::vector<SpeakerEntry> before = speakers;
    TakeNameFromOthers(speakers, name, true);
    UpdateSpeaker(document, Wide(name), Wide(name));
    KeepFormerSpeakers(document, before);
    return KeepSpeakers(document);
  }
  const bool has_name = FindByEntryName(speakers, name) == &*meant;
  if (has_name && (general.empty() || !HasName(SplitString(meant->own, '}'), name))) return;
  TakeNameFromOthers(speakers, name, false);
  const bool is_own = general.empty() && !GetEntryNames(*meant).empty();
  is_own ? void(meant->own += name + '}') : AddEntryName(*meant, name);
  KeepSpeakers(document);
}

void UseNameOfRow(CEngDoc& document, int row, bool only_own) {
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  SpeakerEntry& added = speakers[static_cast<std::size_t>(row)];
  const std::string name = added.current;
  const SpeakerEntry* const owner = FindByEntryName(speakers, name);
  if (name.empty() || !owner || owner == &added) return;
  TakeNameFromOthers(speakers, name, only_own);
  if (!FindByEntryName(speakers, name)) AddEntryName(added, name);
}

std::u16string RenameInLabel(std::u16string_view label, std::u16string_view old_name,
                             std::u16string_view new_name) {
  const std::u16string from = AsLabel(old_name);
  const std::u16string to = AsLabel(new_name);
  const std::pair<std::u16string, std::u16string> spellings[] = {
      {from, to},
      {CapitalizeWordStarts(from), CapitalizeWordStarts(to)},
      {std::u16string(old_name), to}};
  // The text isn't searched again after a replacement, since the new name may contain the old one.
  std::u16string renamed;
  for (std::size_t at = 0; at < label.size();) {
    const auto found = std::ranges::find_if(spellings, [&](const auto& spelling) {
      return IsWholeNameInLabel(label, at, spelling.first);
    });
    if (found == std::end(spellings)) {
      renamed += label[at++];
    } else {
      renamed += found->second;
      at += found->first.size();
    }
  }
  return renamed;
}

std::string FindSpeakerInByLine(const CEngDoc& document, std::u16string_view by_line) {
  const std::u16string text = ToUpperW(AsListed(by_line));
  std::string found;
  std::size_t longest = 0;
  const auto look = [&](const std::string& name, const SpeakerEntry& speaker) {
    if (name.size() <= longest || text.find(ToUpperW(Wide(name))) == text.npos) return;
    longest = name.size();
    found = speaker.current.empty() ? speaker.master : speaker.current;
  };
  const std::vector<SpeakerEntry>& speakers = document.header().speakers;
  for (const SpeakerEntry& speaker : speakers) look(speaker.current, speaker);
  for (const SpeakerEntry& speaker : speakers) {
    for (const std::string& name : GetEntryNames(speaker)) look(name, speaker);
  }
  return found;
}

std::u16string NameInLabels(const CEngDoc& document, const std::string& name) {
  const std::u16string listed = Wide(name);
  const TranscriptHeader& header = document.header();
  if (name.find('?') == std::string::npos ||
      std::ranges::count(header.speakers, name, &SpeakerEntry::current) != 1) {
    return listed;
  }
  std::u16string found = listed;
  for (const std::u16string& label : header.labels) {
    if (label == listed || label == found || AsListed(label) != listed) continue;
    if (found != listed) return listed;
    found = label;
  }
  return found;
}

std::u16string WithNamesOfLabels(const CEngDoc& document, std::string_view label) {
  std::u16string text = Wide(std::string(label));
  if (label.find('?') == label.npos) return text;
  for (const SpeakerEntry& speaker : document.header().speakers) {
    const std::u16string listed = Wide(speaker.current);
    const std::u16string name = NameInLabels(document, speaker.current);
    if (name == listed) continue;
    ReplaceAllW(text, listed, name);
    ReplaceAllW(text, CapitalizeWordStarts(listed), CapitalizeWordStarts(name));
  }
  return text;
}

void KeepNameForLabels(CEngDoc& document, const std::u16string& name) {
  if (AsListed(name) != name) FindOrAddLabel(document, name);
}

int FindSpeakerGroupInText(const CEngDoc& document, std::u16string_view text) {
  const std::u16string upper = ToUpperW(AsListed(text));
  for (const SpeakerEntry& speaker : document.header().speakers) {
    if (speaker.current.empty()) continue;
    if (upper.find(ToUpperW(Wide(speaker.current))) != std::u16string::npos) return speaker.group;
  }
  return 0;
}

int GetSpeakerGroup(const CEngDoc& document, std::u16string_view name) {
  for (const SpeakerEntry& speaker : document.header().speakers) {
    if (!speaker.current.empty() && Wide(speaker.current) == AsListed(name)) return speaker.group;
  }
  return 0;
}

}  // namespace quorvex
