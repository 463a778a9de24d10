#include "document/model/speakers.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_actions.h"
#include "document/job/job_dictionaries.h"
#include "document/pages/header_text.h"

namespace quorvex {

namespace {

std::u16string Wide(const std::string& name) { return StdStringToWString(name); }

/// The name as the list of speakers has it, which is in the code page. Names are compared in this
/// form.
std::u16string AsListed(std::u16string_view name) { return Wide(WStringToStdString(name)); }

bool IsShownAs(const SpeakerEntry& speaker, const std::string& name) {
  return speaker.current == name || PlainSpeakerName(speaker.current) == PlainSpeakerName(name);
}

/// Finds the entry of a speaker in the list; null if there is none yet.
SpeakerEntry* FindSpeaker(std::vector<SpeakerEntry>& speakers, std::u16string_view master,
                          std::u16string_view current) {
  const bool by_current = master.empty() || master == current;
  for (SpeakerEntry& speaker : speakers) {
    if (by_current && IsShownAs(speaker, WStringToStdString(current))) return &speaker;
    if (!master.empty() && speaker.master == WStringToStdString(master)) return &speaker;
  }
  return nullptr;
}

}  // namespace

void UpdateSpeaker(CEngDoc& document, std::u16string_view master, std::u16string_view current) {
  if (master.empty() && current.empty()) return;
  std::vector<SpeakerEntry>& speakers = document.EditHeaderKeepingLayout().speakers;
  if (SpeakerEntry* const known = FindSpeaker(speakers, master, current)) {
    // A command that only has the master name must not undo a name that the speaker was given
    // since.
    const bool keeps_name = master.empty() || (master == current && !known->current.empty());
    if (!keeps_name) known->current = WStringToStdString(current);
    return;
  }
  const auto free_entry =
      std::find_if(speakers.begin(), speakers.end(), [](const SpeakerEntry& speaker) {
        return speaker.master.empty() && speaker.current.empty();
      });
  SpeakerEntry& added = free_entry == speakers.end() ? speakers.emplace_back() : *free_entry;
  added.master = WStringToStdString(master);
  added.current = WStringToStdString(current);
  AddSpeakersToJobDictionary(document);
}

void ReplaceSpeakerLabels(const CEngDoc& document, std::string& text) {
  // Dictionaries may have the command in small letters.
  if (text.starts_with("{s:")) text[1] = 'S';
  std::size_t from = 0;
  while ((from = text.find(kSpeakerCommand, from)) != std::string::npos) {
    from += kSpeakerCommand.size();
    const std::size_t end = text.find('}', from);
    if (end == std::string::npos) return;
    const std::string_view master = std::string_view(text).substr(from, end - from);
    for (const SpeakerEntry& speaker : document.header().speakers) {
      if (speaker.current.empty() || PlainSpeakerName(speaker.master) != PlainSpeakerName(master))
        continue;
      text.replace(from, master.size(), speaker.current);
      from += speaker.current.size();
      break;
    }
  }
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

void KeepEntriesOf(SpeakerEntry& speaker, const std::string& old_name) {
  if (speaker.master.empty() && speaker.current != old_name) speaker.master = old_name;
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
