#pragma once

#include <string>

#include "document/eng_doc.h"

namespace quorvex {

// Paragraphs that come from another transcript refer to its fonts, formats and labels by number.
// Here they get the numbers of the transcript they go to, which learns what it lacks.

/// The number of the target's format of that name, which is added if there is none.
int CopyFormat(const CEngDoc& source, CEngDoc& target, int number);

/// Gives the position's paragraph the look of another document's.
void CopyAttributes(const CEngDoc& source, const CParagraph& copied, CDocHandle& at,
                    bool with_strokes);

class TextCopier {
 public:
  /// Leaves out the first `skip` printable characters, over as many paragraphs as they take.
  TextCopier(const CEngDoc& source, CEngDoc& target, bool with_strokes, int skip)
      : source_(source), target_(target), with_strokes_(with_strokes), skip_(skip) {}

  /// `as_typed`: for typed text, in which only redactions stay what they are.
  std::u16string Copy(const CParagraph& paragraph, bool as_typed);

 private:
  const CEngDoc& source_;
  CEngDoc& target_;
  bool with_strokes_;
  int skip_;
};

}  // namespace quorvex
