#include "document/model/names_in_labels.h"

#include <algorithm>
#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/entry_names.h"
#include "document/pages/header_text.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

std::u16string Wide(const std::string& name) { return StdStringToWString(name); }

/// The name as the list of speakers has it, which is in the code page. Names are compared in this
/// form.
std::u16string AsListed(std::u16string_view name) { return Wide(WStringToStdString(name)); }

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

/// The name that a pattern such as "BY {C:" has got in this by-line; empty if it has another form.
std::string FindNameByPattern(std::u16string_view by_line, const std::string& pattern) {
  const std::size_t place = std::min(pattern.find("{M"), pattern.find("{C"));
  if (place == pattern.npos) return {};
  const std::u16string before = StdStringToWString(pattern.substr(0, place));
  const std::u16string behind = StdStringToWString(TrimBlanks(pattern.substr(place + 2)));
  if (!by_line.starts_with(before)) return {};
  by_line.remove_prefix(before.size());
  by_line = by_line.substr(0, behind.empty() ? by_line.npos : by_line.find(behind));
  return TrimBlanks(WStringToStdString(std::u16string(by_line)));
}

}  // namespace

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

std::string FindUnlistedInByLine(const CEngDoc& document, std::u16string_view by_line) {
  const DocumentSettings& settings = document.user().settings.document;
  const std::string name = FindNameByPattern(by_line, settings.sq_by_template);
  return name.empty() ? FindNameByPattern(by_line, settings.qs_by_template) : name;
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
