#pragma once

#include <array>
#include <string>
#include <string_view>

#include "dictionary/dix_doc.h"

namespace quorvex {

/// Goes through a list of words, a line each: "word|outline|outline".
class BuildList {
 public:
  static constexpr std::size_t kSuggestions = 4;
  struct Word {
    std::string text;
    std::array<std::string, kSuggestions> outlines;
  };

  /// Begins with the line that holds the place, or anew when the list was done.
  explicit BuildList(std::string lines = {}, std::size_t place = 0);

  bool IsDone() const { return place_ >= lines_.size(); }
  Word word() const;
  /// Where to go on next time.
  std::size_t place() const { return place_; }

  void ReadNextWord();
  void StepBack();
  void Restart() { GoToLineOf(0); }

 private:
  void GoToLineOf(std::size_t place);

  std::string lines_;
  std::size_t place_ = 0;
};

/// Stores a word of such a list. Where the strokes mean something else they become a conflict,
/// unless that is a number.
void StoreBuiltWord(CDixDoc& dictionary, std::string_view word, LayoutId layout, std::string key);

}  // namespace quorvex
