#pragma once

#include <set>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The text of some paragraphs, behind each other, and what viewers have of it. Undo brings back
/// paragraphs as they were before the reporter sent them by hand, so it has to say anew what is on
/// air there.
class SentText {
 public:
  SentText(CEngDoc& document, const std::set<int>& paragraphs);

  /// Puts what was on air before on air in this text, which has taken its place. What comes back
  /// beside it, such as words that were deleted before the rest was sent, isn't on air.
  void TakeOver(const SentText& before) const;

 private:
  struct Part {
    CParagraph* paragraph;
    int start;
  };

  std::vector<Part> parts_;
  CodedText text_;
  std::vector<AirMark> marks_;
};

}  // namespace quorvex
