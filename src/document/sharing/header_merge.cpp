#include "document/sharing/header_merge.h"

#include <algorithm>
#include <optional>
#include <set>

#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/model/names_in_labels.h"
#include "document/sharing/speaker_merge.h"
#include "document/xml/transcript_xml_fields.h"

namespace quorvex {
namespace {

/// Nobody's lists are longer. Each change of a peer could add as much again, and comparing them
/// must not hold up a stroke.
constexpr std::size_t kLongestList = 2000;

template <typename Record, std::size_t kCount>
bool TakeFields(const ChangeTaker& take, const Record& base, const Record& theirs, Record& own,
                const xml::Field<Record> (&fields)[kCount]) {
  bool is_taken = true;
  for (const auto& field : fields) {
    std::visit([&](auto member) { is_taken &= take(base.*member, theirs.*member, own.*member); },
               field.member);
  }
  return is_taken;
}

bool TakeEntry(const ChangeTaker& take, const std::u16string& base, const std::u16string& theirs,
               std::u16string& own) {
  return take(base, theirs, own);
}

bool TakeEntry(const ChangeTaker& take, const FontEntry& base, const FontEntry& theirs,
               FontEntry& own) {
  return TakeFields(take, base, theirs, own, xml::kFontFields);
}

bool TakeEntry(const ChangeTaker& take, const PghFormatData& base, const PghFormatData& theirs,
               PghFormatData& own) {
  const bool is_taken = TakeFields(take, base, theirs, own, xml::kFormatFields);
  return take(base.tab_stops, theirs.tab_stops, own.tab_stops) && is_taken;
}

std::u16string Describe(const std::u16string& label) { return u"the name " + label; }
std::u16string Describe(const FontEntry& font) {
  return u"the font " + StdStringToWString(font.face);
}
std::u16string Describe(const PghFormatData& format) {
  return u"the format " + StdStringToWString(format.name);
}

using Refused = std::vector<std::u16string>;

/// Merges a list whose entries paragraphs know by their numbers.
template <typename Entry>
void MergeTable(const ChangeTaker& take, const std::vector<Entry>& base,
                const std::vector<Entry>& theirs, std::vector<Entry>& own, Refused& refused) {
  // An entry that was taken out has given its number to the next one.
  if (theirs.size() < base.size()) {
    if (!take(base, theirs, own)) refused.push_back(u"what was deleted from a list");
    return;
  }
  for (std::size_t i = 0; i < base.size(); ++i) {
    const bool is_taken =
        i < own.size() ? TakeEntry(take, base[i], theirs[i], own[i]) : theirs[i] == base[i];
    if (!is_taken) refused.push_back(Describe(theirs[i]));
  }
  for (std::size_t i = base.size(); i < theirs.size(); ++i) {
    if (std::ranges::find(own, theirs[i]) == own.end()) own.push_back(theirs[i]);
  }
}

void MergeLayout(const ChangeTaker& take, const PageLayout& base, const PageLayout& theirs,
                 PageLayout& own, Refused& refused) {
  bool is_taken = TakeFields(take, base, theirs, own, xml::kLayoutFields);
  is_taken &= TakeFields(take, base, theirs, own, xml::kLayoutTexts);
  is_taken &= take(base.box_lines, theirs.box_lines, own.box_lines);
  if (!is_taken) refused.push_back(u"the page layout");
}

/// They never leave this list, and new ones come behind the others.
void MergeFormerSpeakers(const ChangeTaker& take, const std::vector<SpeakerEntry>& base,
                         const std::vector<SpeakerEntry>& theirs, std::vector<SpeakerEntry>& own) {
  for (std::size_t i = 0; i < theirs.size(); ++i) {
    if (i < std::min(base.size(), own.size())) {
      take(base[i], theirs[i], own[i]);
    } else if (std::ranges::find(own, theirs[i]) == own.end()) {
      own.push_back(theirs[i]);
    }
  }
}

using UserData = std::map<std::u16string, std::u16string>;

void MergeUserData(const ChangeTaker& take, const UserData& base, const UserData& theirs,
                   UserData& own, Refused& refused) {
  const auto find = [](const UserData& data, const std::u16string& key) {
    const auto found = data.find(key);
    return found == data.end() ? std::nullopt : std::optional(found->second);
  };
  std::set<std::u16string> keys;
  for (const UserData* const data : {&base, &theirs}) {
    for (const auto& [key, value] : *data) keys.insert(key);
  }
  for (const std::u16string& key : keys) {
    const std::optional<std::u16string> wanted = find(theirs, key);
    std::optional<std::u16string> value = find(own, key);
    if (!take(find(base, key), wanted, value)) {
      refused.push_back(key + u" = " + wanted.value_or(u""));
    }
    own.erase(key);
    if (value) own[key] = std::move(*value);
  }
}

/// Text that is written moves markers on both sides, so a difference is nothing to tell of.
void MergeMarkers(const ChangeTaker& take, const std::vector<StoredMarker>& base,
                  const std::vector<StoredMarker>& theirs, std::vector<StoredMarker>& own) {
  const auto find = [](auto& markers, const std::string& label) {
    return std::ranges::find(markers, label, &StoredMarker::label);
  };
  std::erase_if(own, [&](const StoredMarker& marker) {
    return find(base, marker.label) != base.end() && find(theirs, marker.label) == theirs.end();
  });
  for (const StoredMarker& marker : theirs) {
    const auto before = find(base, marker.label);
    const auto here = find(own, marker.label);
    if (here != own.end() && before != base.end()) take(*before, marker, *here);
    if (here == own.end() && before == base.end()) own.push_back(marker);
  }
}

/// Leaves out labels with a name that a speaker doesn't have: pages must not call him otherwise
/// than what is written next.
std::vector<std::u16string> WithoutNames(const std::vector<std::string>& names,
                                         const std::vector<std::u16string>& before,
                                         std::vector<std::u16string> labels) {
  const auto has = [](const std::u16string& label, const std::string& name) {
    return RenameInLabel(label, StdStringToWString(name), u"") != label;
  };
  const std::size_t kept = std::min(before.size(), labels.size());
  for (const std::string& name : names) {
    for (std::size_t i = 0; i < kept; ++i) {
      if (has(labels[i], name) && !has(before[i], name)) labels[i] = before[i];
    }
    const auto is_new = [&](const std::u16string& label) { return has(label, name); };
    labels.erase(std::remove_if(labels.begin() + kept, labels.end(), is_new), labels.end());
  }
  return labels;
}

bool IsTooLong(const TranscriptData& data) {
  const TranscriptHeader& header = data.header;
  return std::max({header.labels.size(), header.fonts.size(), header.formats.size(),
                   header.speakers.size(), header.former_speakers.size(), header.user_data.size(),
                   data.markers.size()}) > kLongestList;
}

}  // namespace

std::vector<std::u16string> MergeHeader(const TranscriptData& base, const TranscriptData& theirs,
                                        TranscriptData& own, Precedence precedence) {
  if (IsTooLong(base) || IsTooLong(theirs) || IsTooLong(own)) return {u"a very long list"};
  Refused refused;
  const ChangeTaker take{precedence};
  const TranscriptHeader& before = base.header;
  const TranscriptHeader& now = theirs.header;
  TranscriptHeader& header = own.header;
  MergeLayout(take, before.layout, now.layout, header.layout, refused);
  const MergedNames names = MergeSpeakers(take, before.speakers, now.speakers, header.speakers);
  MergeFormerSpeakers(take, before.former_speakers, now.former_speakers, header.former_speakers);
  for (const std::string& name : names.refused) {
    refused.push_back(Describe(StdStringToWString(name)));
  }
  MergeTable(take, before.labels, WithoutNames(names.different, before.labels, now.labels),
             header.labels, refused);
  MergeTable(take, before.fonts, now.fonts, header.fonts, refused);
  MergeTable(take, before.formats, now.formats, header.formats, refused);
  MergeUserData(take, before.user_data, now.user_data, header.user_data, refused);
  MergeMarkers(take, base.markers, theirs.markers, own.markers);
  return refused;
}

void RenumberNewLabels(CEngDoc& document, const std::vector<std::u16string>& labels,
                       std::size_t first) {
  const std::vector<std::u16string>& now = document.header().labels;
  for (CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    const auto number = static_cast<std::size_t>(each->GetLabel());
    if (number < first || number >= labels.size()) continue;
    const auto found = std::ranges::find(now, labels[number]);
    if (found != now.end()) each->SetLabel(static_cast<int>(found - now.begin()));
  }
}

}  // namespace quorvex
