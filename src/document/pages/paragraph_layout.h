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

/// Where a display line stands and what print commands before it have set.
struct PagePosition {
  int abs_page = 1;  ///< pages from the start of the document
  int page = 1;      ///< the number printed
  int line = 0;      ///< on the page, in half lines: a double-spaced line takes two
  int abs_line = 0;  ///< display lines from the start of the document
  int volume = 1;
  int paragraph_number = 1;
  int omitted = 0;  ///< OmitElementFlags
  bool in_excerpt = false;

  bool operator==(const PagePosition&) const = default;
};

/// Where the display lines of a text begin. After an edit only the lines it touches are broken
/// anew.
class DisplayLines {
 public:
  struct Line {
    int start = 0;
    int looked_at = 0;  ///< breaking this line depended on the text up to here
  };

  const std::vector<Line>& lines() const { return lines_; }
  bool complete() const { return complete_; }

 private:
  friend class LineBreaker;
  friend class CParagraph;

  /// The text has changed from the index on.
  void ForgetFrom(int index);

  std::vector<Line> lines_;
  bool complete_ = false;
};

/// What pagination remembers of a paragraph.
struct ParagraphLayout {
  DisplayLines lines;
  PagePosition first_line;
  unsigned lines_epoch = 0;  ///< of the layout options that the values were made with
  unsigned page_epoch = 0;
};

}  // namespace quorvex
