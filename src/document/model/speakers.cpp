#include "document/model/speakers.h"

#include <algorithm>
#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "document/model/name_places.h"
#include "document/pages/header_text.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

std::u16string Wide(const std::string& name) { return StdStringToWString(name); }

/// The name as the list of speakers has it, which is in the code page. Names are compared in this
/// form.
std::u16string AsListed(std::u16string_view name) { return Wide(WStringToStdString(name)); }

bool IsSameName(std::string_view one, std::string_view other) {
  return one == other || PlainSpeakerName(one) == PlainSpeakerName(other);
}

bool HasEntryName(const SpeakerEntry& speaker, std::string_view name) {
  return std::ranges::any_of(GetEntryNames(speaker),
                             [name](const std::string& each) { return IsSameName(each, name); });
}

/// The speaker who is meant by the name in an entry; null if nobody has had another name yet.
const SpeakerEntry* FindByEntryName(const std::vector<SpeakerEntry>& speakers,
                                    std::string_view name) {
  const auto found = std::ranges::find_if(speakers, [name](const SpeakerEntry& speaker) {
    return !speaker.current.empty() && HasEntryName(speaker, name);
  });
  return found == speakers.end() ? nullptr : &*found;
}

std::string GetShownName(const std::vector<SpeakerEntry>& speakers, std::string_view name) {
  const SpeakerEntry* const speaker = FindByEntryName(speakers, name);
  return speaker ? speaker->current : std::string(name);
}

void ReplaceSpeakerLabels(const std::vector<SpeakerEntry>& speakers, std::string& text) {
  // Dictionaries may have the command in small letters.
  if (text.starts_with("{s:")) text[1] = 'S';
  std::size_t from = 0;
  while ((from = text.find(kSpeakerCommand, from)) != std::string::npos) {
    from += kSpeakerCommand.size();
    const std::size_t end = text.find('}', from);
    if (end == std::string::npos) return;
    const std::string shown =
        GetShownName(speakers, std::string_view(text).substr(from, end - from));
    text.replace(from, end - from, shown);
    from += shown.size();
  }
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

/// Entries with a name mean who has it, and not who is given the same one later.
void ClaimEntryName(std::vector<SpeakerEntry>& speakers, const std::string& name) {
  if (FindByEntryName(speakers, name)) return;
  const auto called_so = std::ranges::find_if(
      speakers, [&](const SpeakerEntry& each) { return IsSameName(each.current, name); });
  if (called_so != speakers.end()) AddEntryName(*called_so, name);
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
  std::vector<std::string> names = SplitString(speaker.earlier, '}');
  names.insert(names.begin(), speaker.master);
  std::erase(names, "");
  return names;
}

void AddEntryName(SpeakerEntry& speaker, const std::string& name) {
  speaker.master.empty() ? speaker.master = name : speaker.earlier += name + '}';
}

void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current) {
  if (master.empty() && current.empty()) return;
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  const std::string master_name = WStringToStdString(master);
  const std::string name = WStringToStdString(current);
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
  return GetShownName(document.header().speakers, name);
}

void ReplaceSpeakerLabels(const CEngDoc& document, std::string& text) {
  ReplaceSpeakerLabels(document.header().speakers, text);
}

void ReplaceSpeakerLabelsAt(const CEngDoc& document, const ParagraphUnit& stroke,
                            std::string& text) {
  std::vector<SpeakerEntry> speakers = document.header().speakers;
  const bool names_speaker = text.starts_with("{s:") || text.find(kSpeakerCommand) != text.npos;
  const auto has_past = [](const SpeakerEntry& speaker) { return !speaker.past.empty(); };
  if (names_speaker && std::ranges::any_of(speakers, has_past)) {
    const StrokeOrder order(document);
    const int number = order.FindStroke(stroke);
    for (SpeakerEntry& speaker : speakers) {
      if (number != -1) speaker.current = GetNameAt(speaker, number, order);
    }
  }
  ReplaceSpeakerLabels(speakers, text);
}

void RenameSpeaker(CEngDoc& document, const std::string& old_name, const std::string& new_name,
                   int strokes) {
  if (old_name.empty() || new_name.empty() || old_name == new_name) return;
  const bool is_listed = std::ranges::any_of(
      document.header().speakers,
      [&](const SpeakerEntry& speaker) { return IsSameName(speaker.current, old_name); });
  // If two speakers were mixed up, the entries with this name may be the other one's.
  const bool is_new = !is_listed && !FindByEntryName(document.header().speakers, old_name);
  if (is_new) UpdateSpeaker(document, Wide(old_name), Wide(old_name));
  std::vector<SpeakerEntry> speakers = document.header().speakers;
  for (const std::string& name : {old_name, new_name}) ClaimEntryName(speakers, name);
  const StrokeOrder order(document);
  bool are_renamed = false;
  for (SpeakerEntry& speaker : speakers) {
    are_renamed |= RenameFrom(speaker, old_name, new_name, strokes, order);
  }
  if (speakers == document.header().speakers) return;
  document.EditHeaderKeepingLayout().speakers = std::move(speakers);
  if (is_new) AddSpeakersToJobDictionary(document);
  KeepSpeakers(document);
  if (are_renamed && document.translation()) {
    document.translation()->OnSpeakerRenamed(old_name, new_name);
  }
}

void TakeBackRenaming(CEngDoc& document, const std::vector<SpeakerEntry>& before,
                      const std::string& new_name) {
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  std::string old_name;
  for (std::size_t i = 0; i < speakers.size(); ++i) {
    const SpeakerEntry former = i < before.size() ? before[i] : SpeakerEntry();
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
    speakers[i].current = old_name = name;
  }
  KeepSpeakers(document);
  const bool is_used = std::ranges::count(speakers, new_name, &SpeakerEntry::current) > 0;
  if (document.translation() && !is_used && !old_name.empty()) {
    document.translation()->OnSpeakerRenamed(new_name, old_name);
  }
}

void TakeSpeakers(CEngDoc& document, const TranscriptHeader& replaced) {
  for (const std::u16string& label : replaced.labels) {
    const std::string listed = WStringToStdString(label);
    if (std::ranges::count(replaced.speakers, listed, &SpeakerEntry::current) > 0) {
      KeepNameForLabels(document, label);
    }
  }
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  speakers = replaced.speakers;
  std::ranges::for_each(speakers, GoToFirstName);
}

void UseNameInEntries(CEngDoc& document, const std::string& name, const std::string& general) {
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
  if (meant == speakers.end() || FindByEntryName(speakers, name) == &*meant) return;
  for (SpeakerEntry& speaker : speakers) {
    if (!HasEntryName(speaker, name)) continue;
    std::vector<std::string> names = GetEntryNames(speaker);
    std::erase_if(names, [&](const std::string& each) { return IsSameName(each, name); });
    speaker.master.clear();
    speaker.earlier.clear();
    for (const std::string& each : names) AddEntryName(speaker, each);
  }
  AddEntryName(*meant, name);
  KeepSpeakers(document);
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
