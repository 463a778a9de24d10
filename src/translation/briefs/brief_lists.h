#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

struct TranslationSettings;

enum class BriefList {
  kPending = 0,    ///< offered to the reporter
  kAccepted = 1,   ///< asked for, or accepted by him
  kReminders = 2,  ///< his dictionaries have them already
};

/// The briefs that the reporter is shown, the newest last.
class BriefLists {
 public:
  /// Adds a brief, in the place of one with the same strokes. A list that is over its limit loses
  /// its oldest.
  void AddToBriefList(const DixEntry& entry, BriefList list, const TranslationSettings& settings);

  std::optional<DixEntry> TakeByKey(BriefList list, std::string_view key);
  std::optional<DixEntry> TakeByText(BriefList list, std::string_view text);

  const std::vector<DixEntry>& operator[](BriefList list) const {
    return lists_[static_cast<std::size_t>(list)];
  }
  /// A number that is another one after every change.
  int revision() const { return revision_; }

  struct Shown {
    std::string text;  ///< a line for each; "{1}" begins those of reminders, "{2}" accepted ones
    std::vector<std::string> keys;  ///< the strokes, line by line
  };
  Shown Format(bool phonetic) const;

 private:
  std::optional<DixEntry> Take(BriefList list, std::string DixEntry::*part, std::string_view value);

  std::array<std::vector<DixEntry>, 3> lists_;
  int revision_ = 0;
};

}  // namespace quorvex
