#pragma once

#include <filesystem>

#include "interchange/text/speech_text.h"
#include "interchange/transcripts/exported_text.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"

namespace quorvex {

struct TranscriptExport {
  std::filesystem::path file;                ///< its ending chooses the format
  const RealtimeOutputs* outputs = nullptr;  ///< SCC takes the settings of the one for captions
  PickFormats pick_formats = {};             ///< asked when dictated text goes out as spoken
  std::u16string* lost_letters = nullptr;    ///< gets those that a text file has as "?"
};

/// Changes nothing in the transcript. False when nothing was written; the user knows why, and an
/// earlier file is as it was.
bool ExportTranscript(const ExportRange& range, const TranscriptExport& job, CUserSet& user);

}  // namespace quorvex
