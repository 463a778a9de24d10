#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "document/notes/begun_paragraphs.h"

namespace quorvex {

class DictionarySearch;
struct TranslationChoice;

/// What a paragraph was, and what the dictionaries have for its strokes now.
struct OtherBeginning {
  BeginningEntry before;
  std::string name;  ///< who speaks there, or "Question"
  std::string now;   ///< the same, or what else they write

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
  /// A paragraph that an entry begins. A speaker may have had several names.
  struct Beginning {
    int format = 0;
    std::string name;
    std::set<std::string> all_names;

    bool Fits(const BegunParagraph& paragraph) const;
    bool operator==(const Beginning&) const = default;
  };
  struct Meaning {
    std::string entry;
    std::vector<Beginning> begins;

    /// Whether it may have begun the paragraph, and how many people it names who speak there or in
    /// the others that the same strokes have begun. 0 if it can't have.
    std::ptrdiff_t Rate(const BegunParagraph& paragraph) const;
  };
  struct Outline {
    std::vector<Meaning> before;
    std::vector<Beginning> now;  ///< none when it begins no such paragraph any more
    std::string now_writes;
    LayoutId layout = kStandardLayout;

    const Meaning& FindMeaning(const BegunParagraph& paragraph) const;
  };

  void ReadPhrases(const CEngDoc& transcript, const DictionarySearch& search);
  static std::vector<Beginning> Read(const CEngDoc& transcript, const std::string& entry);
  std::optional<OtherBeginning> Compare(const std::string& keys, const Outline& outline,
                                        const BegunParagraph& paragraph) const;

  std::map<std::string, Outline> outlines_;   ///< by their keys
  std::set<std::string> have_written_words_;  ///< such keys, at some time of the day
};

}  // namespace quorvex
