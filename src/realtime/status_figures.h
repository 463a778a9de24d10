#pragma once

#include <cstdint>
#include <string>

namespace quorvex {

class CEngDoc;

/// The bits of the setting "RTCfg".
enum StatusRow {
  kEntriesRow = 1,
  kUntranslatesRow = 2,
  kConflictsRow = 4,
  kSelectedRow = 8,
  kSpeedRow = 16,
  kAudio1Row = 32,  ///< without it neither level is measured
  kAudio2Row = 64,
  kRowsSideBySide = 128,
};

/// How a translation is going, in words.
class StatusFigures {
 public:
  /// `last_text_time` is the time of day of a running translation's last text, or 0. The time spent
  /// writing is added up in the transcript.
  void Update(CEngDoc& document, std::int32_t last_text_time);
  /// The lines for the information bar. `rows` are bits of `StatusRow`.
  std::string GetLines(int rows) const;

  std::string entries;
  std::string untranslates;
  std::string untranslates_share;
  std::string conflicts;
  std::string conflicts_share;
  std::string selected;
  std::string selected_share;
  std::string current_rate = "0";
  std::string total_rate = "T:0";

 private:
  void MeasureSpeed(CEngDoc& document, std::int64_t entry_count, std::int32_t time);

  std::int64_t sampled_entries_ = 0;
  std::int32_t sampled_time_ = 0;
};

}  // namespace quorvex
