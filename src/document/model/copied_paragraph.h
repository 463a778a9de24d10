#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "document/eng_doc.h"

namespace quorvex {

// Functions for paragraphs that are copied from another transcript. Their fonts, formats and labels
// are numbers in that transcript's lists. They get the numbers that the target has for the same
// items; what the target lacks is added to its lists.

/// The number in the target of the format with the same name, which is added if necessary.
int CopyFormat(const CEngDoc& source, CEngDoc& target, int number);

/// Gives the position's paragraph the look of another document's.
void CopyAttributes(const CEngDoc& source, const CParagraph& copied, CDocHandle& at,
                    bool with_strokes);

/// Copies strokes, each with its place in the recording. Those that come from a job with another
/// recording have none here, unless the target has the same stroke: then they come back to where
/// they were said.
class StrokeCopier {
 public:
  /// To be made before the target's strokes change.
  StrokeCopier(const CEngDoc& target, bool has_other_sound);

  ParagraphUnit Copy(ParagraphUnit stroke) const;
  ParagraphTime Copy(const ParagraphTime& begin) const;
  void CopyAll(const CParagraph& from, CParagraph& to) const;

 private:
  const bool has_other_sound_;
  std::unordered_map<std::string, std::int32_t> places_;  ///< of the target's strokes
};

class TextCopier {
 public:
  /// The first `skip` printable characters are left out, in as many paragraphs as they take.
  TextCopier(const CEngDoc& source, CEngDoc& target, bool with_strokes, int skip);

  /// The paragraph's text with the target's numbers. With `as_typed` it is to become typed text, so
  /// only redactions keep their kind.
  std::u16string Copy(const CParagraph& paragraph, bool as_typed);

 private:
  const CEngDoc& source_;
  CEngDoc& target_;
  bool with_strokes_;
  int skip_;
};

}  // namespace quorvex
