#pragma once

#include <optional>
#include <string_view>

#include "core/prompts.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/other_transcripts/cre_output.h"

namespace quorvex {

/// A transcript of another system on its way into RTF/CRE, whose header has been written.
struct ForeignTranscript {
  std::string_view file;
  std::optional<std::string_view> companion;
  Progress& progress;
  CreOutput out = {};

  void Step(std::size_t place) { progress.Advance(static_cast<std::int64_t>(place)); }
};

/// Stands in a file for a word that its own system has lost.
inline constexpr std::string_view kCorrectionNeeded = "**CORRECTION NEEDED**";

inline constexpr std::string_view kCapitalLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr bool IsCapitalByte(int byte) { return byte >= 'A' && byte <= 'Z'; }

// Each of these stands in the source that is named after its system. None stops before the file's
// end.
void ConvertAdvoCat(ForeignTranscript& job);
void ConvertAristoCat(ForeignTranscript& job);
void ConvertCimarron(ForeignTranscript& job);
void ConvertMaestro(ForeignTranscript& job);
void ConvertOmniCat(ForeignTranscript& job);
void ConvertPremierPower(ForeignTranscript& job);
void ConvertProCat(ForeignTranscript& job);
void ConvertStenoCat(ForeignTranscript& job);
void ConvertTomCat(ForeignTranscript& job);
void ConvertXec2001(ForeignTranscript& job);

}  // namespace quorvex
