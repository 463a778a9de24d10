#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The words that strokes have put into a transcript from stored texts, such as the form of a plea.
/// These may have been changed since, and notes that are translated again are to give what was read
/// out then.
class IncludedTexts {
 public:
  explicit IncludedTexts(const CEngDoc& transcript) : header_(transcript.header()) {}

  /// Adds what stands in front of this stroke of the paragraph, which has put it in.
  void Add(const CParagraph& paragraph, int stroke);
  /// What the stroke of that time has put in, for one that would put in the text `now`. `written`
  /// are the words with which its paragraph begins already, if it goes on there. Null when there is
  /// none, or it can't be told from what stood before it.
  std::shared_ptr<CEngDoc> Find(const StrokeTime& time, const CEngDoc& now,
                                std::u16string_view written) const;

 private:
  struct Text {
    StrokeTime time;
    /// The first one has the strokes before it.
    std::vector<ParagraphContent> paragraphs;
  };

  const TranscriptHeader header_;  ///< for their labels, formats and fonts
  std::vector<Text> all_;
};

}  // namespace quorvex
