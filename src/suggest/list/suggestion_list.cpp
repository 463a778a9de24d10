#include "suggest/list/suggestion_list.h"

#include <algorithm>

#include "core/resources.h"
#include "core/text/chars.h"
#include "string_ids/suggest.h"

namespace quorvex {

void SuggestionList::Clear() {
  items_.clear();
  title = LoadResStringW(str::kSuggestTitle);
}

bool SuggestionList::AddCommand(int command, int label_id, std::u16string label) {
  return Add({.command = command, .label_id = label_id, .label = std::move(label)});
}

bool SuggestionList::AddWord(int code, std::u16string text, const DixEntry& entry) {
  return Add({.code = code, .label = text, .value = text, .entry = entry});
}

bool SuggestionList::Add(SuggestionItem item) {
  // Items with different codes are the same if they look the same to the user. "Google: cat" isn't
  // the same as "cat", nor "Job: Smith" the same as "Main: Smith".
  const auto is_same = [&item](const SuggestionItem& other) {
    if (item.IsCommand()) return other.command == item.command;
    return item.code == other.code ? other.label == item.label
                                   : !item.label.empty() && other.label == item.label &&
                                         FindString(item.code) == FindString(other.code);
  };
  if (GetCount() == kMostItems || std::ranges::any_of(items_, is_same)) return false;
  items_.push_back(std::move(item));
  return true;
}

void SuggestionList::KeepFirst(int count) { items_.resize(std::min(count, GetCount())); }

int SuggestionList::KeyToIndex(char digit) {
  return IsDigitChar(digit) ? (digit - '1' + kMostItems) % kMostItems : 0;
}

char SuggestionList::IndexToKey(int index) {
  return static_cast<char>('0' + (index + 1) % kMostItems);
}

}  // namespace quorvex
