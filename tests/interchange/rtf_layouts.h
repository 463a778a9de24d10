#pragma once

#include <random>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// Writes the same RTF/CRE as a dozen different systems would: letters, line breaks, groups and the
/// order of things differ, and there are control words that don't matter for the text.
class RtfLayout {
 public:
  explicit RtfLayout(unsigned seed);

  /// Puts the start and end of a file around the entries of a dictionary or the paragraphs of a
  /// transcript.
  std::string File(const std::vector<std::string>& entries, const char* kind = "cxdict");
  /// A paragraph of a transcript with this text, its strokes, and things that nobody has said, such
  /// as comments.
  std::string Paragraph(int style, const std::string& label, std::u16string_view words);
  /// A dictionary entry. `text` is made with the functions below.
  std::string Entry(const std::string& steno, const std::string& text);

  std::string Text(std::u16string_view text);
  /// A control word, ended in such a way that text may follow it.
  std::string Word(std::string_view word);
  /// The control word for a paragraph style. 0 is "Normal", 1 "Question" and so on, by their usual
  /// names.
  std::string Style(int style);
  std::string Group(const std::string& inside);

 private:
  enum Letters { kAnsi, kRawAnsi, kMac, kDos, kFont, kUnicode, kLongUnicode, kNamed, kCount };

  int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
  std::string Letter(char16_t letter);
  /// Breaks lines at random, but not within a token.
  std::string Wrap(const std::string& rtf);

  std::mt19937 random_;
  Letters letters_;
  std::string line_end_;
  int width_;  ///< 0 if each entry has a line of its own
  int first_style_;
  bool in_groups_;
  bool ends_paragraphs_;
  bool formats_text_;
};

}  // namespace quorvex
