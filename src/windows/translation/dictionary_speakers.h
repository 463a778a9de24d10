#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "document/notes/begun_paragraphs.h"

namespace quorvex {

struct TranslationChoice;

/// Whom the dictionaries of a new translation name for the strokes of an earlier transcript.
class DictionarySpeakers {
 public:
  DictionarySpeakers(const CEngDoc& transcript, const TranslationChoice& choice);

  /// Who would speak in the paragraph now: a name, or "Question". Nothing when it's the same, or
  /// when no dictionary but somebody's hand has made it what it is.
  std::optional<std::string> FindOther(const BegunParagraph& paragraph) const;
  /// Whether they still name whoever speaks there. Then the list of speakers knows how he is called
  /// at which place.
  bool NameSpeaker(const BegunParagraph& paragraph) const;

 private:
  /// What an entry begins. A speaker may have had several names.
  struct Meaning {
    int format = 0;
    std::string name;
    std::set<std::string> all_names;

    bool Fits(const BegunParagraph& paragraph) const;
  };
  struct Outline {
    std::vector<Meaning> before;
    Meaning now;
  };

  static std::optional<Meaning> Read(const CEngDoc& transcript, const std::string& entry);

  std::map<std::string, Outline> outlines_;  ///< by their keys
};

}  // namespace quorvex
