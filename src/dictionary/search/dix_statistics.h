#pragma once

#include <optional>
#include <string>
#include <vector>

#include "dictionary/dix_doc.h"
#include "settings/user_settings.h"

namespace quorvex {

struct DixStatistics {
  struct Row {
    std::string name;
    int count = 0;
  };
  std::vector<Row> steno;
  std::vector<Row> text;
};
/// Counts the entries that each search shortcut finds, for those that need no input. Nothing when
/// cancelled.
std::optional<DixStatistics> CountEntries(CDixDoc& dictionary, const UserSettings& settings);

}  // namespace quorvex
