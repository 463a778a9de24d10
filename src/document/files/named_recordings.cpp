#include "document/files/named_recordings.h"

#include <algorithm>
#include <iterator>

#include "core/text/strings.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

constexpr char16_t kSeparator = u'|';

}  // namespace

std::vector<std::u16string> ListNamedRecordings(const TranscriptHeader& header,
                                                std::u16string_view where) {
  const auto named = header.user_data.find(std::u16string(where));
  if (named == header.user_data.end() || named->second.empty()) return {};
  return SplitString(named->second, kSeparator);
}

std::vector<std::u16string> ListNamedRecordings(const TranscriptHeader& header) {
  std::vector<std::u16string> names = ListNamedRecordings(header, kOthersRecording);
  std::ranges::move(ListNamedRecordings(header, kEarlierRecordings), std::back_inserter(names));
  return names;
}

void NameRecordings(CEngDoc& document, std::u16string_view where,
                    const std::vector<std::u16string>& names) {
  std::u16string all;
  for (const std::u16string& name : names) {
    if (!all.empty()) all += kSeparator;
    all += name;
  }
  if (document.GetUserData(where) != all) document.SetUserData(where, all);
}

void AddEarlierRecording(CEngDoc& document, const std::u16string& name) {
  std::vector<std::u16string> names = ListNamedRecordings(document.header(), kEarlierRecordings);
  if (std::ranges::count(names, name) > 0) return;
  names.insert(names.begin(), name);
  NameRecordings(document, kEarlierRecordings, names);
}

}  // namespace quorvex
