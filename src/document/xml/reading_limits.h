#pragma once

#include <cstddef>
#include <string_view>

#include "document/files/transcript_data.h"

namespace quorvex::xml {

// A few kilobytes of compressed XML can ask for any amount of memory and time. The limits lie far
// above weeks of testimony in one file, and far below what would stop a computer.

inline constexpr std::size_t kMaxXmlSize = std::size_t{256} << 20;
inline constexpr std::size_t kMaxCharacters = 32'000'000;
inline constexpr std::size_t kMaxElements = 10'000'000;
/// Paragraphs, and the entries of all lists of the header.
inline constexpr std::size_t kMaxItems = 500'000;
inline constexpr int kMaxDepth = 32;

/// Whether an element has more attributes than may be read. To be asked before parsing: the parser
/// compares each attribute with all others before anybody hears of the element.
bool HasTooManyAttributes(std::string_view xml);

/// Counts that the program adds to begin at 0 again when they leave no room for that.
void CorrectCounts(TranscriptData& data);

/// Text may claim strokes that its paragraph lacks, and copying it makes up for them with empty
/// ones. One of these watches over the claims of a whole file.
class StrokeClaims {
 public:
  void Limit(ParagraphContent& paragraph);

 private:
  int spare_ = 500'000;
};

}  // namespace quorvex::xml
