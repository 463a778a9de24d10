#include "document/model/entry_names.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/model/former_speakers.h"
#include "document/model/name_places.h"
#include "document/model/speakers.h"

namespace quorvex {
namespace {

bool HasEntryName(const SpeakerEntry& speaker, std::string_view name) {
  return HasName(GetEntryNames(speaker), name);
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

bool HasName(const std::vector<std::string>& names, std::string_view name) {
  return std::ranges::any_of(names,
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

/// Entries with the first name of a speaker mean him, and not who is given the same one later.
void KeepFirstName(std::vector<SpeakerEntry>& speakers, const std::string& name) {
  if (FindByEntryName(speakers, name)) return;
  const auto is_his_first = [&](const SpeakerEntry& each) {
    return IsSameName(each.current, name) && GetEntryNames(each).empty();
  };
  const auto found = std::ranges::find_if(speakers, is_his_first);
  if (found != speakers.end()) AddEntryName(*found, name);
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
    UpdateSpeaker(document, StdStringToWString(name), StdStringToWString(name));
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

}  // namespace quorvex
