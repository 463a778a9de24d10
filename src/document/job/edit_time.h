#pragma once

#include <cstdint>

#include "document/eng_doc.h"

namespace quorvex {

/// Edit time counts from now on.
void StartEditTime(CEngDoc& document);
/// Adds the time since the last call to the transcript's edit time and answers that, in seconds.
int UpdateTimeEdited(CEngDoc& document);

inline int GetInfoLines(const CEngDoc& document) { return document.GetInfoInt(DocInfoKey::kLines); }
/// When the transcript was created, in seconds since 1970.
std::int64_t GetInfoDateTime(const CEngDoc& document);
inline bool HasVoiceData(const CEngDoc& document) {
  return document.GetInfoInt(DocInfoKey::kVoice) != 0;
}

}  // namespace quorvex
