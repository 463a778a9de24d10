#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/transcript_header.h"

namespace quorvex {

class CEngDoc;

/// Where the header of a transcript names another job's recording: that of a separated volume or an
/// excerpt.
inline constexpr std::u16string_view kOthersRecording = u"WAV";
/// The same for earlier words once the transcript has a recording of its own. A copy of a copy has
/// several there, the latest first.
inline constexpr std::u16string_view kEarlierRecordings = u"WAVBEFORE";

std::vector<std::u16string> ListNamedRecordings(const TranscriptHeader& header,
                                                std::u16string_view where);
/// Those in both places.
std::vector<std::u16string> ListNamedRecordings(const TranscriptHeader& header);
void NameRecordings(CEngDoc& document, std::u16string_view where,
                    const std::vector<std::u16string>& names);
void AddEarlierRecording(CEngDoc& document, const std::u16string& name);

}  // namespace quorvex
