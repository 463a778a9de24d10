#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// What the student is to write next: one translated unit of a lesson's transcript, or one word of
/// it where the lesson has no dictionary.
struct LessonItem {
  std::string dixText = {};  ///< the text that the lesson's dictionary has for the first outline
  /// The text to show; at the start of a paragraph with its line break and label.
  std::string text = {};
  /// All that count as correct; the first is the transcript's.
  std::vector<std::string> outlines = {};
  bool optional = false;

  bool Accepts(std::string_view keys) const {
    return std::find(outlines.begin(), outlines.end(), keys) != outlines.end();
  }
};

/// The items of a lesson, and how many of them have been presented.
class LessonScript {
 public:
  void Add(LessonItem item);

  /// Goes on with the item at `index`; an index outside the lesson leads to its end.
  void Seek(int index);
  /// Fetches the next item. False at the end of the lesson, where `item` stays as it is.
  bool Next(LessonItem& item);

  const std::vector<LessonItem>& items() const { return items_; }
  std::span<const LessonItem> Presented() const { return std::span(items_).first(cursor_); }
  std::size_t cursor() const { return cursor_; }
  bool IsAllPresented() const { return cursor_ == items_.size(); }
  int totalWords() const { return total_words_; }

 private:
  std::vector<LessonItem> items_;
  std::size_t cursor_ = 0;
  int total_words_ = 0;
};

/// Splits the text at blanks, tabs and line breaks.
std::vector<std::string> SplitAtWhiteSpace(std::string_view text);

}  // namespace quorvex
