#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "document/pages/paragraph_layout.h"
#include "settings/values/color_scheme.h"

namespace quorvex {

// A page as it is seen: on the screen, on paper, in a PDF and as plain text. Everything has its
// place in twips from the page's top left corner, to the right and down.

/// A place in a document as a value. Unlike a CDocHandle it doesn't follow edits.
struct TextPosition {
  int paragraph = 0;  ///< id
  int index = 0;      ///< into the text, codes included; -1 before the paragraph's start

  bool operator==(const TextPosition&) const = default;
};

struct PageRect {
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;

  int right() const { return left + width; }
  int bottom() const { return top + height; }
  bool Contains(int x, int y) const { return x >= left && x < right() && y >= top && y < bottom(); }
  bool operator==(const PageRect&) const = default;
};

/// What a text unit is, beside the kinds of running text (TextRunType).
enum TextUnitKind : int {
  kNumberUnit = 128,  ///< number of a line or paragraph, text of an empty line
  kQuestionLabelUnit = 129,
  kAnswerLabelUnit = 130,
  kSpeakerLabelUnit = 131,
  kOtherLabelUnit = 132,  ///< also leaders and labels behind the text
  kTimeUnit = 133,
  kPageNumberUnit = 134,
  kSheetUnit = 135,  ///< belongs to a printed sheet and to no page; its font is a SheetFont
};

/// A piece of a line with one look.
struct CTextUnit {
  std::u16string text;
  int kind = 0;   ///< TextRunType or TextUnitKind
  int index = 0;  ///< of its first character in the paragraph; -1 for labels and numbers
  int x = 0;
  int y = 0;  ///< what the letters stand on
  int width = 0;
  int advance = 0;        ///< from character to character; 0: as the font has them
  std::vector<int> ends;  ///< then: where each character ends, from the left edge
  int squeeze = 100;      ///< letters are narrowed to this percentage; `advance` already is

  int font = 0;  ///< of the document's fonts
  bool label_font = false;
  int format = 0;   ///< of the paragraph
  int spacing = 2;  ///< of the paragraph
  Color color = 0;  ///< its font's or speaker's own; 0: what its kind has

  bool pending = false;     ///< behind the place where a translation is writing
  bool form_field = false;  ///< a blank of a form
  bool concealed = false;   ///< redacted: the text isn't here, blanks or marks stand for it

  int right() const { return x + width; }
  /// Where a character begins, or where the text of this length ends.
  int PlaceOf(std::size_t character) const {
    if (advance != 0) return x + static_cast<int>(character) * advance;
    return character == 0 || ends.empty() ? x : x + ends[character - 1];
  }
  /// Where the last letter ends. What stands for redacted text counts as letters.
  int EndOfLetters() const {
    return concealed ? right() : PlaceOf(text.find_last_not_of(u' ') + 1);
  }
  bool IsLabel() const { return kind >= kQuestionLabelUnit && kind <= kOtherLabelUnit; }
  bool IsRunningText() const { return kind < kNumberUnit; }
  bool operator==(const CTextUnit&) const = default;
};

struct CharPlace {
  int index = 0;  ///< in the paragraph
  int x = 0;

  bool operator==(const CharPlace&) const = default;
};

enum class LineKind {
  kText,
  kHeader,
  kFooter,
  kPrintCommand,
  kEmpty,    ///< a numbered line without text, at the end of a page
  kPending,  ///< strokes that aren't translated yet
};

struct PageLine {
  LineKind kind = LineKind::kText;
  TextPosition start;  ///< no paragraph: the line shows no text of the document
  int end = 0;         ///< where the paragraph's next line begins
  bool first = false;  ///< of its paragraph
  bool last = false;   ///< of its paragraph
  PagePosition position;
  int number = 0;  ///< the line's number as it is printed and cited
  int top = 0;
  int height = 0;       ///< letters stand on the lower edge
  int space_above = 0;  ///< part of the height that double spacing adds
  int text_left = 0;    ///< where column 0 of the text is
  bool has_tab = false;
  std::vector<CTextUnit> units;
  /// Where each character of the paragraph's text on this line begins, and then the line's end.
  std::vector<CharPlace> places;

  int bottom() const { return top + height; }
  /// The part of the page that belongs to the line: letters hang below what they stand on.
  int area_top() const { return top + (height - space_above) / 4; }
  int area_bottom() const { return bottom() + (height - space_above) / 4; }
  bool operator==(const PageLine&) const = default;
};

struct PageRule {
  PageRect area;
  int box_line = -1;  ///< which line of the text box it belongs to; -1: a page's edge on the screen

  bool operator==(const PageRule&) const = default;
};

/// A picture keeps its proportions: its height follows from its width, `extra_height` comes on top.
struct PagePicture {
  int paragraph = 0;  ///< id of the "Graphic" command
  std::string file;   ///< as the transcript names it
  int x = 0;
  int y = 0;
  int width = 0;
  int extra_height = 0;

  bool operator==(const PagePicture&) const = default;
};

struct Page {
  PagePosition position;  ///< of its first line
  std::u16string name;    ///< its number as it is cited: "12" or "xii"
  int top = 0;            ///< where a window that shows several pages has this one; 0 on paper
  int width = 0;
  int height = 0;  ///< more than the paper has when the layout puts far too many lines on a page
  int line_height = 0;  ///< less than the layout asks for where its lines wouldn't fit on the paper
  int footer_top = 0;
  std::vector<PageLine> lines;
  std::optional<CTextUnit> page_number;
  std::vector<PageRule> rules;
  std::vector<PagePicture> pictures;
  TextPosition next;          ///< where the next page begins
  bool document_end = false;  ///< there is no next page

  bool operator==(const Page&) const = default;
};

}  // namespace quorvex
