#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "document/notes/begun_paragraphs.h"

namespace quorvex {

struct TranslationChoice;

/// What a paragraph was, and what the dictionaries have for its strokes now.
struct OtherBeginning {
  BeginningEntry before;
  std::string name;       ///< who speaks there, or "Question"
  std::string now;        ///< the same, or what else they write

  auto operator<=>(const OtherBeginning&) const = default;
};

/// Whom the dictionaries of a new translation name for the strokes of an earlier transcript.
class DictionarySpeakers {
 public:
  DictionarySpeakers(const CEngDoc& transcript, const TranslationChoice& choice);

  /// Nothing when the same one would speak in the paragraph, or when no dictionary but somebody's
  /// hand has said who does. But where its strokes now begin nothing, that counts in any case.
  std::optional<OtherBeginning> FindOther(const BegunParagraph& paragraph) const;
  /// Whether they still name whoever speaks there. Then the list of speakers knows how he is called
  /// at which place.
  bool NameSpeaker(const BegunParagraph& paragraph) const;

 private:
  /// What an entry begins. A speaker may have had several names.
  struct Meaning {
    int format = 0;
    std::string name;
    std::set<std::string> all_names;
    std::string entry;

    bool Fits(const BegunParagraph& paragraph) const;
  };
  struct Outline {
    std::vector<Meaning> before;
    std::optional<Meaning> now;  ///< none when it begins no such paragraph any more
    std::string now_writes;
  };

  static std::optional<Meaning> Read(const CEngDoc& transcript, const std::string& entry);

  std::map<std::string, Outline> outlines_;   ///< by their keys
  std::set<std::string> have_written_words_;  ///< such keys, at some time of the day
};

}  // namespace quorvex
