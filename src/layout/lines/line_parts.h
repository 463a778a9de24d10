#pragma once

#include <string>
#include <string_view>

#include "layout/pages/layout_context.h"

namespace quorvex {

// The parts of a line, in the order in which they are added. The line's place on the page and its
// page position are known by then.

/// The line's number, where lines have one.
void AddLineNumber(const LayoutContext& context, PageLine& line, const PghFormatData& format);
/// Where every line is numbered, double spacing leaves out a line before a paragraph. It has a
/// number all the same.
void AddSkippedNumber(const LayoutContext& context, PageLine& line);
/// What a layout prints on lines that a conditional page break leaves empty.
void AddEmptyLineText(const LayoutContext& context, PageLine& line, std::string_view text);
void AddParagraphNumber(const LayoutContext& context, PageLine& line, const PghFormatData& format);

/// The leader that a label asks for, such as dots up to a tab stop. It is added behind the text.
struct Leader {
  std::u16string pattern;
  int end = 0;  ///< x
};

/// Adds the label of a paragraph's first line. Returns where the text begins.
int AddLabel(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
             const PghFormatData& format, Leader& leader);
/// Adds a caption's label, which stands behind its text.
void AddCaptionLabel(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
                     const PghFormatData& format);
void AddLeader(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
               const PghFormatData& format, const Leader& leader, int x);

/// What codes in headers and footers stand for.
struct PageFields {
  std::u16string time;     ///< {T
  std::u16string speaker;  ///< {C, and {M with small letters
  int page = 0;            ///< {P
  int line = 0;            ///< {L
  int volume = 0;          ///< {V

  void Fill(std::u16string& text) const;
};

/// Adds the text from `x` on, aligned as the format asks. Headers and footers have fields. Returns
/// where it ends.
int AddText(const LayoutContext& context, PageLine& line, const CParagraph& paragraph,
            const PghFormatData& format, int x, const PageFields* fields);

/// When the line was written, where times are shown.
void AddTime(const LayoutContext& context, PageLine& line, CParagraph& paragraph,
             const PghFormatData& format);
/// How many characters a line's time has; 0 where the transcript shows none.
int GetTimeLength(const CEngDoc& document);
/// The time behind an index of the paragraph, moved by the transcript's time offset.
ParagraphTime GetShownTime(const LayoutContext& context, CParagraph& paragraph, int index);

}  // namespace quorvex
