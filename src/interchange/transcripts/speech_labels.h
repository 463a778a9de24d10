#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "document/model/transcript_header.h"

namespace quorvex {

/// How questions and answers begin: "Q" and "A", or the transcript's own labels without their
/// marks.
class SpeechLabels {
 public:
  explicit SpeechLabels(const TranscriptHeader& header);

  /// The length of a question's or an answer's label at the start of the text; 0 if there is none.
  std::size_t MeasureQuestion(std::u16string_view text) const;
  std::size_t MeasureAnswer(std::u16string_view text) const;

 private:
  std::u16string question_;
  std::u16string answer_;
};

/// The speaker with whose name the text begins: "THE COURT" of "THE COURT:  Go on."; empty when
/// there is none.
std::u16string_view FindSpeaker(std::u16string_view text);
bool IsByLine(std::u16string_view speaker);

}  // namespace quorvex
