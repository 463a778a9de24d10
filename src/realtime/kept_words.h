#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <vector>

#include "realtime/held_words_file.h"
#include "realtime/said_words.h"

namespace quorvex {

/// What `HeldWordsFile` knows of an output. Its receiver may be away all day, so each change is
/// looked for where it can be.
class KeptWords {
 public:
  /// Adds what has changed since the last call. `now` tells the output, what stands in front of its
  /// words, and the first one that it holds. They stand in `document`; it is null when there are
  /// none. `waiting` is where a word stands that the output hasn't sent on yet, if there is one.
  /// Paragraphs further up are only looked at with `looks_at_all`.
  void FindChanges(const SaidWords& said, HeldChange now, const CEngDoc* document,
                   const CDocHandle* waiting, bool looks_at_all, std::vector<HeldChange>& changes);

 private:
  struct Known {
    StayingPosition place;  ///< in the paragraph, as long as that is there
    int first;              ///< the numbers of its words
    int last;
    std::uint64_t revision = 0;
    HeldParagraph held{};
  };

  const CParagraph* FindParagraph(int id) const;
  void Note(const SaidWords::Word& word);

  const CEngDoc* document_ = nullptr;
  std::filesystem::path transcript_;
  std::map<int, Known> paragraphs_;  ///< by id
  std::set<int> changed_;
  int from_ = 0;
  int next_ = 0;  ///< the first word that may be new
  int waits_in_ = 0;  ///< the paragraph of the last `waiting`
  bool has_head_ = false;
};

}  // namespace quorvex
