#include "document/sharing/letter_ids.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// Takes the first run off a list: its first letter, and how many there are.
std::pair<LetterId, std::uint64_t> TakeRun(std::u16string_view& list) {
  std::uint64_t numbers[3] = {};
  for (std::uint64_t& number : numbers) {
    while (!list.empty() && IsDigitChar(list.front())) {
      number = number * 10 + (list.front() - u'0');
      list.remove_prefix(1);
    }
    if (!list.empty()) list.remove_prefix(1);
  }
  const auto [writer, first, length] = numbers;
  return {(writer << kWriterShift) + first, length};
}

}  // namespace

void LetterSet::Add(LetterId id) {
  if (Holds(id)) return;
  const auto next = runs_.lower_bound(id);
  const bool joins_next = next != runs_.end() && next->first == id + 1;
  const LetterId end = joins_next ? next->second : id + 1;
  const auto behind = joins_next ? runs_.erase(next) : next;
  if (behind != runs_.begin() && std::prev(behind)->second == id) {
    std::prev(behind)->second = end;
  } else {
    runs_.emplace_hint(behind, id, end);
  }
}

bool LetterSet::Holds(LetterId id) const {
  const auto next = runs_.upper_bound(id);
  return next != runs_.begin() && id < std::prev(next)->second;
}

int CountLetters(std::u16string_view text) {
  return static_cast<int>(std::ranges::count_if(text, IsText));
}

bool HaveOneWriter(LetterId one, LetterId other) {
  return (one & kWritten) != 0 && one >> kWriterShift == other >> kWriterShift;
}

std::u16string WriteLetterIds(const LetterIds& ids) {
  std::u16string list;
  const auto put = [&list](std::uint64_t number, char16_t mark) {
    list += IntToWideText(static_cast<std::int64_t>(number)) + mark;
  };
  for (std::size_t i = 0; i < ids.size();) {
    std::size_t end = i + 1;
    while (end < ids.size() && ids[end] == ids[i] + (end - i)) ++end;
    put(ids[i] >> kWriterShift, u'.');
    put(ids[i] & 0xFFFFFFFF, u'.');
    put(end - i, u'/');
    i = end;
  }
  return list;
}

LetterIds ReadLetterIds(std::u16string_view list, std::size_t count) {
  LetterIds ids;
  while (!list.empty()) {
    const auto [first, length] = TakeRun(list);
    if (length == 0 || length > count - ids.size()) return {};
    for (std::uint64_t i = 0; i < length; ++i) ids.push_back(first + i);
  }
  return ids.size() == count ? ids : LetterIds();
}

std::map<LetterId, LetterId> ReadLetterRuns(std::u16string_view list) {
  std::map<LetterId, LetterId> runs;
  while (!list.empty()) {
    const auto [first, length] = TakeRun(list);
    runs[first] = first + length;
  }
  return runs;
}

}  // namespace quorvex
