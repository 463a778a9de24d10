#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/model/air_marks.h"

namespace quorvex {

/// What the words did that were dictated since the last pause. The recogniser may still take them
/// back, the last one first, and each is to leave the text as it was before.
class SpokenPhrase {
 public:
  struct Word {
    bool is_void = false;  ///< it has done nothing that could be taken back
    std::string command;   ///< that it has run
    /// If it has deleted another one: the places of the strokes that wait again without it, how
    /// many of the words before it they have, and who had the text.
    std::vector<int> replaced;
    int others = 0;
    AirMark air_mark = AirMark::kUnknown;
  };

  void OnPause() {
    words_.clear();
    withdrawn_commands_.clear();
    has_begun_ = true;
  }
  void Add() { words_.emplace_back(); }
  /// The last word but for so many; null when it isn't remembered.
  Word* Find(int behind) {
    const auto count = std::ssize(words_);
    return behind < count ? &words_[static_cast<std::size_t>(count - 1 - behind)] : nullptr;
  }
  /// Lets nothing be taken back for some words, the last of which has so many behind it.
  void MakeVoid(int count, int behind) {
    for (; count > 0; --count, ++behind) {
      if (Word* const word = Find(behind)) *word = {.is_void = true};
    }
  }
  /// The word that is taken back. What was said before the pause stays.
  Word Withdraw() {
    if (words_.empty()) return {.is_void = has_begun_};
    Word word = std::move(words_.back());
    words_.pop_back();
    if (!word.command.empty()) withdrawn_commands_.push_back(word.command);
    return word;
  }
  /// Whether the command has run before its words were taken back, and comes again with others.
  bool HasRun(std::string_view command) {
    const auto found = std::ranges::find(withdrawn_commands_, command);
    if (found == withdrawn_commands_.end()) return false;
    withdrawn_commands_.erase(found);
    return true;
  }

 private:
  std::vector<Word> words_;
  std::vector<std::string> withdrawn_commands_;
  bool has_begun_ = false;  ///< with a pause, and not with words of which nothing is known
};

}  // namespace quorvex
