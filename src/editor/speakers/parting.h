#pragma once

#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {

/// Several speakers had one name, and now some of them have another. Labels are texts, so the
/// strokes have to tell whom each one means.
class Parting {
 public:
  /// `before` was the list of speakers when all of them had that name.
  Parting(CEngDoc& document, const std::string& name, const std::vector<SpeakerEntry>& before);

  enum class Who { kUnknown, kRenamed, kOther };

  bool HasRenamed() const;
  /// Whether there are such and somebody else still has the name.
  bool IsNeeded() const;
  /// Whom the label of the paragraph means.
  Who FindNamed(const CParagraph& paragraph) const;
  /// Whether one of them has spoken last, counting words that wait to be written.
  bool HasSpokenLast() const;

 private:
  Who FindSpeaker(const CParagraph& paragraph, bool last) const;
  Who FindSpeakerBefore(const CParagraph* paragraph) const;

  CEngDoc& document_;
  DictionarySearch search_;
  std::vector<Who> speakers_;  ///< as the list has them
};

}  // namespace quorvex
