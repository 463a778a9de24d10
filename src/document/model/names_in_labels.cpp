#include "document/model/names_in_labels.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/entry_names.h"
#include "document/model/name_places.h"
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

/// As by-lines write it. A letter that the list lacks is a part of its word all the same.
std::u16string AsInByLine(const std::u16string& name) {
  std::u16string letters = name;
  std::ranges::replace(letters, u'?', u'X');
  letters = CapitalizeWordStarts(letters);
  for (std::size_t i = 0; i < name.size(); ++i) {
    if (name[i] == u'?') letters[i] = u'?';
  }
  return letters;
}

/// A name from the list has a "?" for each letter that this lacks.
bool IsLetterOfName(char16_t letter, char16_t listed) {
  return letter == listed || (listed == u'?' && WideToByte(letter) == '?');
}

bool IsWholeNameInLabel(std::u16string_view label, std::size_t at, std::u16string_view name) {
  if (name.empty() || !std::ranges::equal(label.substr(at, name.size()), name, IsLetterOfName)) {
    return false;
  }
  if (at > 0 && IsWordChar(label[at - 1])) return false;
  const std::size_t next = label.find_first_not_of(u' ', at + name.size());
  return next == label.npos || !IsWordChar(label[next]);
}

bool HasWholeName(std::u16string_view text, std::u16string_view name) {
  for (std::size_t at = 0; at + name.size() <= text.size(); ++at) {
    if (IsWholeNameInLabel(text, at, name)) return true;
  }
  return false;
}

/// The name that a pattern such as "BY {C:" has got in this by-line; empty if it has another form.
std::u16string FindNameByPattern(std::u16string_view by_line, const std::string& pattern) {
  const std::size_t place = std::min(pattern.find("{M"), pattern.find("{C"));
  if (place == pattern.npos) return {};
  const std::u16string before = StdStringToWString(pattern.substr(0, place));
  const std::u16string behind = StdStringToWString(TrimBlanks(pattern.substr(place + 2)));
  if (!by_line.starts_with(before)) return {};
  by_line.remove_prefix(before.size());
  by_line = by_line.substr(0, behind.empty() ? by_line.npos : by_line.find(behind));
  const std::size_t first = by_line.find_first_not_of(u' ');
  if (first == by_line.npos) return {};
  return std::u16string(by_line.substr(first, by_line.find_last_not_of(u' ') + 1 - first));
}

/// How labels and by-lines write a name.
std::vector<std::u16string> SpellName(std::u16string_view name) {
  const std::u16string label = AsLabel(name);
  // The third are by-lines that are still in the code page.
  return {label, AsInByLine(label), CapitalizeWordStarts(label), std::u16string(name)};
}

/// The length of one of the names that stands there whole; 0 if there is none.
std::size_t MeasureNameAt(std::u16string_view label, std::size_t at,
                          const std::vector<std::u16string>& names) {
  std::size_t longest = 0;
  for (const std::u16string& name : names) {
    if (name.size() > longest && IsWholeNameInLabel(label, at, name)) longest = name.size();
  }
  return longest;
}

/// The text isn't searched again after a replacement, since the new name may contain the old one.
std::u16string Rename(std::u16string_view label, std::u16string_view old_name,
                      std::u16string_view new_name, const std::vector<std::u16string>& longer) {
  const std::vector<std::u16string> from = SpellName(old_name);
  const std::u16string to = AsLabel(new_name);
  const std::u16string in_by_line = AsInByLine(to);
  std::u16string renamed;
  for (std::size_t at = 0; at < label.size();) {
    std::size_t length = std::max<std::size_t>(MeasureNameAt(label, at, longer), 1);
    const auto found = std::ranges::find_if(from, [&](const std::u16string& spelling) {
      return spelling.size() >= length && IsWholeNameInLabel(label, at, spelling);
    });
    if (found == from.end()) {
      renamed += label.substr(at, length);
    } else {
      renamed += found == from.begin() || found + 1 == from.end() ? to : in_by_line;
      length = found->size();
    }
    at += length;
  }
  return renamed;
}

}  // namespace

std::u16string RenameInLabel(std::u16string_view label, std::u16string_view old_name,
                             std::u16string_view new_name) {
  return Rename(label, old_name, new_name, {});
}

std::u16string RenameInLabel(const TranscriptHeader& header, std::u16string_view label,
                             std::u16string_view old_name, std::u16string_view new_name) {
  std::vector<std::u16string> longer;
  for (const std::string& listed : ListShownNames(header)) {
    const std::u16string name = Wide(listed);
    if (name.size() > old_name.size() && HasWholeName(name, old_name)) {
      std::ranges::move(SpellName(name), std::back_inserter(longer));
    }
  }
  return Rename(label, old_name, new_name, longer);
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
  const std::u16string name = FindNameByPattern(by_line, settings.sq_by_template);
  return WStringToStdString(name.empty() ? FindNameByPattern(by_line, settings.qs_by_template)
                                         : name);
}

Spellings ReadSpellings(const TranscriptHeader& header, const CUserSet& user) {
  const DocumentSettings& settings = user.settings.document;
  Spellings spellings;
  for (const std::u16string& label : header.labels) {
    if (AsListed(label) == label) continue;
    for (const std::u16string& name : {label, FindNameByPattern(label, settings.sq_by_template),
                                       FindNameByPattern(label, settings.qs_by_template)}) {
      const auto [known, is_new] = spellings.try_emplace(AsListed(name), name);
      if (!is_new && known->second != name) known->second.clear();
    }
  }
  std::erase_if(spellings, [](const auto& spelling) { return spelling.second.empty(); });
  return spellings;
}

std::u16string WithNamesOfLabels(const CEngDoc& document, std::u16string text) {
  if (text.find(u'?') == text.npos) return text;
  const TranscriptHeader& header = document.header();
  const Spellings spellings = ReadSpellings(header, document.user());
  for (const auto& [listed, name] : spellings | std::views::reverse) {
    const auto is_his = [&](const SpeakerEntry& speaker) {
      return Wide(speaker.current) == listed;
    };
    if (std::ranges::count_if(header.speakers, is_his) > 1) continue;
    text = RenameInLabel(text, listed, name);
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
