#pragma once

#include <random>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// The same RTF/CRE as a dozen systems would write it: other letters, lines, groups and orders, and
/// control words that say nothing about the words.
class RtfLayout {
 public:
  explicit RtfLayout(unsigned seed);

  /// Head and end of a dictionary around its entries, or of a transcript around its paragraphs.
  std::string File(const std::vector<std::string>& entries, const char* kind = "cxdict");
  /// A paragraph of a transcript with this text, its strokes, and what nobody said.
  std::string Paragraph(int style, const std::string& label, std::u16string_view words);
  /// The steno and, behind it, text made of the pieces below.
  std::string Entry(const std::string& steno, const std::string& text);

  std::string Text(std::u16string_view text);
  /// A control word; text may follow.
  std::string Word(std::string_view word);
  /// A paragraph of a style by its usual name: 0 is "Normal", 1 "Question" and so on.
  std::string Style(int style);
  std::string Group(const std::string& inside);

 private:
  enum Letters { kAnsi, kRawAnsi, kMac, kDos, kFont, kUnicode, kLongUnicode, kNamed, kCount };

  int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
  std::string Letter(char16_t letter);
  /// Breaks lines between any two characters that aren't part of one token.
  std::string Wrap(const std::string& rtf);

  std::mt19937 random_;
  Letters letters_;
  std::string line_end_;
  int width_;  ///< 0: an entry on each line
  int first_style_;
  bool in_groups_;
  bool ends_paragraphs_;
  bool formats_text_;
};

}  // namespace quorvex
