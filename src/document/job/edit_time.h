#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Begins to count the edit time.
void StartEditTime(CEngDoc& document);
/// Adds the time since the last call to the transcript's edit time and returns that, in seconds.
int UpdateTimeEdited(CEngDoc& document);

inline int GetInfoLines(const CEngDoc& document) { return document.GetInfoInt(DocInfoKey::kLines); }
inline bool HasVoiceData(const CEngDoc& document) {
  return document.GetInfoInt(DocInfoKey::kVoice) != 0;
}

}  // namespace quorvex
