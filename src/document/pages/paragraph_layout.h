#pragma once

#include <vector>

namespace quorvex {

/// Elements of a page that print commands leave out.
enum OmitElementFlags : int {
  kOmitFooter = 1,
  kOmitHeader = 2,
  kOmitPageNumber = 4,
  kOmitLineNumbers = 8,
  kOmitTextBox = 0x10,
  kOmitTimecodes = 0x20,
};

/// The place of a display line, and the effects of the print commands before it.
struct PagePosition {
  int abs_page = 1;  ///< counted from the start of the document
  int page = 1;      ///< as it is printed
  int line = 0;      ///< on its page, in half lines; a double-spaced line takes two of them
  int abs_line = 0;  ///< counted in display lines from the start of the document
  int volume = 1;
  int paragraph_number = 1;
  int omitted = 0;  ///< a combination of OmitElementFlags
  bool in_excerpt = false;

  bool operator==(const PagePosition&) const = default;
};

/// The indexes at which a text's display lines begin. After an edit, only the lines that it affects
/// are broken again. A label that leaves the first word no room has the first line for itself; then
/// the second one begins at the text's start, too.
class DisplayLines {
 public:
  struct Line {
    int start = 0;
    int looked_at = 0;  ///< the end of this line depends on the text up to here
  };

  const std::vector<Line>& lines() const { return lines_; }
  bool complete() const { return complete_; }
  bool HasLabelLine() const { return lines_.size() > 1 && lines_[1].start == 0; }

 private:
  friend class LineBreaker;
  friend class CParagraph;

  /// To be called when the text has changed from the index on.
  void ForgetFrom(int index);

  std::vector<Line> lines_;
  bool complete_ = false;
};

/// What Pagination remembers about a paragraph.
struct ParagraphLayout {
  DisplayLines lines;
  PagePosition first_line;
  unsigned lines_epoch = 0;  ///< the state of the layout options for which the lines were made
  unsigned page_epoch = 0;
};

}  // namespace quorvex
