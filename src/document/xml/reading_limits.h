#pragma once

#include <cstddef>
#include <string_view>

#include "document/files/transcript_data.h"

namespace quorvex::xml {

// Limits for reading a transcript's XML, since a few compressed kilobytes can stand for any amount
// of memory and time. They are far above weeks of testimony in one file, and far below what would
// stop a computer.

inline constexpr std::size_t kMaxXmlSize = std::size_t{256} << 20;
inline constexpr std::size_t kMaxCharacters = 32'000'000;
inline constexpr std::size_t kMaxElements = 10'000'000;
/// For the paragraphs, and for the entries of all lists in the header.
inline constexpr std::size_t kMaxItems = 500'000;
inline constexpr int kMaxDepth = 32;

/// Whether an element has more attributes than may be read. To be asked before parsing: the parser
/// compares each attribute with all others before anybody hears of the element.
bool HasTooManyAttributes(std::string_view xml);

/// Sets counts to 0 that are so large that the program couldn't add to them.
void CorrectCounts(TranscriptData& data);

/// Limits the strokes that a file's text claims to have. Text may claim more strokes than its
/// paragraph has, and copying it adds empty strokes for the rest. One object is used for all
/// paragraphs of a file.
class StrokeClaims {
 public:
  void Limit(ParagraphContent& paragraph);

 private:
  int spare_ = 500'000;
};

}  // namespace quorvex::xml
