#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Which texts somebody has chosen for conflicts in a transcript, by a digit or by typing one.
/// When its notes are translated again, they are the same. What the program has chosen is up to the
/// dictionaries of that day.
class ChosenTexts {
 public:
  static constexpr int kAnywhere = -1;

  ChosenTexts() = default;
  explicit ChosenTexts(const CEngDoc& transcript);

  /// Neither redacted text nor a number tells who has chosen a part of it: by hand it was what the
  /// notes alone have given otherwise. Until this is called, `Find` doesn't know such places.
  void CompareWith(const CEngDoc& given);

  /// Which alternative of a conflict somebody has chosen for its first stroke, from 1; 0 if nobody
  /// has, or the conflict lacks it. `number` is that of the stroke in the new transcript, from 0.
  int Find(const ParagraphUnit& stroke, int number, std::string_view conflict) const;

  /// How a text has come into its place.
  enum class Choice {
    kOfProgram,
    kUnclear,  ///< or by hand
    kByDigit,
    kTyped
  };

 private:
  struct Place {
    int number = 0;  ///< of the stroke in the transcript, from 0
    Choice choice = Choice::kOfProgram;
    /// What is shown there, as it may be read: with typed letters at its ends and without.
    std::vector<std::string> texts = {};
  };

  const Place* FindPlace(const ParagraphUnit& stroke, int number) const;

  std::map<std::string, std::vector<Place>> places_;  ///< by the strokes' identities
};

}  // namespace quorvex
