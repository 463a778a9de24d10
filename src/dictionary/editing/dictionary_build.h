#pragma once

#include <array>
#include <string>
#include <string_view>

#include "dictionary/dix_doc.h"

namespace quorvex {

/// Walks through a list of words to define, with one on each line: "word|outline|outline".
class BuildList {
 public:
  static constexpr std::size_t kSuggestions = 4;
  struct Word {
    std::string text;
    std::array<std::string, kSuggestions> outlines;
  };

  /// Begins at the line in which `place` lies, or at the first when the list was finished.
  explicit BuildList(std::string lines = {}, std::size_t place = 0);

  bool IsDone() const { return place_ >= lines_.size(); }
  Word word() const;
  /// Where to begin next time.
  std::size_t place() const { return place_; }

  void ReadNextWord();
  void StepBack();
  void Restart() { GoToLineOf(0); }

 private:
  void GoToLineOf(std::size_t place);

  std::string lines_;
  std::size_t place_ = 0;
};

/// Stores a word of such a list. If the strokes have another text already, the two become a
/// conflict, unless the other one is a number.
void StoreBuiltWord(CDixDoc& dictionary, std::string_view word, LayoutId layout, std::string key);

}  // namespace quorvex
