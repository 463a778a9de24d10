#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "settings/values/font_entry.h"
#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"
#include "settings/values/speaker_entry.h"

namespace quorvex {

/// A time of a recording and the place in the transcript that belongs to it.
struct TimePosition {
  std::int32_t time = 0;
  std::int32_t position = 0;

  bool operator==(const TimePosition&) const = default;
};

/// A dictionary that belongs to the job. Earlier ones are searched first.
struct JobDictionaryRef {
  int use = 1;       ///< 0: listed, but switched off
  std::string name;  ///< without ".dix", with or without folder; empty for a free place

  bool operator==(const JobDictionaryRef&) const = default;
};

/// What a transcript keeps besides its paragraphs, which refer to these records by number.
struct TranscriptHeader {
  PageLayout layout;
  std::vector<std::u16string> labels;
  std::vector<FontEntry> fonts;
  std::vector<PghFormatData> formats;
  std::vector<SpeakerEntry> speakers;
  std::vector<JobDictionaryRef> dictionaries;
  std::vector<TimePosition> time_positions;
  std::map<std::u16string, std::u16string> user_data;

  bool operator==(const TranscriptHeader&) const = default;
};

}  // namespace quorvex
