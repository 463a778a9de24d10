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

/// A dictionary of the job. They are searched in the order of their list.
struct JobDictionaryRef {
  int use = 1;       ///< 0: it is listed but not used
  std::string name;  ///< without ".dix", with or without folder; empty for a free place

  bool operator==(const JobDictionaryRef&) const = default;
};

/// What a transcript has besides its paragraphs. These refer to the records here by their numbers.
struct TranscriptHeader {
  PageLayout layout;
  std::vector<std::u16string> labels;
  std::vector<FontEntry> fonts;
  std::vector<PghFormatData> formats;
  std::vector<SpeakerEntry> speakers;
  /// Whom dictionary entries have meant until the list of speakers was changed. They have no
  /// present name. See `document/model/former_speakers.h`.
  std::vector<SpeakerEntry> former_speakers;
  std::vector<JobDictionaryRef> dictionaries;
  std::vector<TimePosition> time_positions;
  std::map<std::u16string, std::u16string> user_data;

  bool operator==(const TranscriptHeader&) const = default;
};

}  // namespace quorvex
