#pragma once

#include <string_view>

#include "core/prompts.h"
#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

struct TextImportOptions {
  static constexpr int kTrimAll = -1;

  bool fixed_paragraphs = false;  ///< every line stays a line
  bool numbered_only = false;
  int start_line = 1;  ///< lines with lower numbers are the page's header
  int trim_count = kTrimAll;
};

/// Makes paragraphs of a transcript in plain text: pages with line numbers and times, questions
/// and answers, or text with backslash codes. When the user cancels, there is what came before.
void ReadPlainText(std::u16string_view text, const TextImportOptions& options,
                   ImportedTranscript& into, Progress& progress);

}  // namespace quorvex
