#include "layout/print/index_sheets.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/nearest_letters.h"
#include "core/text/strings.h"
#include "layout/print/multi_page_options.h"

namespace quorvex {
namespace {

constexpr int kGap = 50;  // between rules and text
constexpr int kRule = 10;
constexpr int kMostColumns = 9;

std::u16string_view WithoutLeadingBlanks(std::u16string_view text) {
  return text.substr(std::min(text.find_first_not_of(u' '), text.size()));
}

PageRect PlaceFrame(const SheetStyle& style, int header_height, int footer_height) {
  constexpr int kFarIndent = 5000;
  constexpr int kBelowFooter = 720;
  const PageLayout& layout = style.layout;
  const int width = layout.page_width;
  const int length = layout.page_length;
  PageRect frame;
  frame.left =
      layout.left_offset + (layout.left_offset > kFarIndent ? layout.line_number_margin : 0);
  frame.left = std::clamp(frame.left, kPaperEdge, width * 2 / 3);
  frame.width = width - std::clamp(style.settings.mp_right_margin / 2, 0, width / 4) - frame.left;
  if (style.is_mirrored) {
    frame.left = std::max(frame.left / (IsMultiPage(style.settings) ? 2 : 4), kPaperEdge);
  }
  frame.top = std::max(header_height + 2 * kGap, kPaperEdge);
  const int end = length + style.settings.mp_footer_offset / 2 - kBelowFooter + 2 * kGap;
  frame.height = std::max(std::min(end, length - kPaperEdge) - footer_height - frame.top, 0);
  return frame;
}

/// Writes entries down the columns of one sheet.
class Columns {
 public:
  Columns(SheetWriter& writer, const PageRect& frame, int count)
      : writer_(writer),
        frame_(frame),
        count_(count),
        width_(frame.width / count),
        letter_height_(writer.LineHeight(kIndexLetterFont)),
        line_height_(writer.LineHeight(kIndexWordFont)) {
    frame_.width = count * width_;
    writer_.AddRule({frame_.left, frame_.top, frame_.width + kRule, kRule});
    writer_.AddRule({frame_.left, frame_.bottom(), frame_.width + kRule, kRule});
    for (int i = 0; i <= count; ++i) {
      writer_.AddRule({frame_.left + i * width_, frame_.top, kRule, frame_.height});
    }
  }

  int right() const { return frame_.right(); }
  bool IsFull() const { return column_ == count_; }

  /// Adds the letter above its entries, unless the entry before stands under the same one. Without
  /// room for it, the sheet is full afterwards.
  void AddLetter(char16_t letter) {
    if (letter == letter_) return;
    const int needed = 2 * (letter_height_ + line_height_) - 4 * kRule;
    if (y_ != Top() && frame_.bottom() - y_ <= needed) NextColumn();
    if (IsFull()) return;
    if (y_ != Top()) y_ += 2 * kGap;
    writer_.AddRule({Left(), y_ - kGap, width_ - 2 * kGap, kRule});
    if (letter != u' ') writer_.AddText({&letter, 1}, kIndexLetterFont, Left(), y_);
    y_ += letter_height_;
    writer_.AddRule({Left(), y_ + 2 * kRule, width_ - 2 * kGap, kRule});
    y_ += kGap;
    letter_ = letter;
  }

  /// Adds an entry. Returns for how many of its citations the sheet had room.
  std::size_t AddEntry(std::u16string_view title, const std::vector<std::u16string>& citations) {
    int x = AddTitle(title);
    std::u16string pending;
    int end = x;
    for (std::size_t i = 0; i < citations.size(); ++i) {
      const std::u16string citation = u' ' + citations[i];
      const int width = writer_.Width(citation, kIndexReferenceFont);
      if (end + width > Left() + width_ - 2 * kGap) {
        writer_.AddText(pending, kIndexReferenceFont, x, y_);
        NextLine();
        if (IsFull()) return i;
        pending.clear();
        x = end = Left();
      }
      pending += citation;
      end += width;
      has_advanced_ = true;
    }
    writer_.AddText(pending, kIndexReferenceFont, x, y_);
    has_advanced_ = true;
    NextLine();
    return citations.size();
  }

 private:
  int Left() const { return frame_.left + column_ * width_ + kGap; }
  int Top() const { return frame_.top + kGap; }

  void NextColumn() {
    ++column_;
    y_ = Top();
  }

  /// Leaves a column only once something is written; otherwise a sheet too small for anything would
  /// repeat for ever.
  void NextLine() {
    y_ += line_height_;
    if (has_advanced_ && y_ >= frame_.bottom() - 2 * letter_height_) NextColumn();
  }

  /// How much of a text goes on a line: whole words if it can be, and at least a character.
  std::size_t CountFitting(std::u16string_view text) const {
    const std::vector<int> ends = writer_.Measure(text, kIndexWordFont);
    const auto fitting =
        static_cast<std::size_t>(std::ranges::lower_bound(ends, width_ - kGap) - ends.begin());
    if (fitting == text.size()) return fitting;
    const std::size_t blank = text.substr(0, fitting + 1).rfind(u' ');
    return blank != text.npos ? blank + 1 : std::max<std::size_t>(fitting, 1);
  }

  /// Writes the title of an entry, and returns where its last line ends.
  int AddTitle(std::u16string_view title) {
    for (;;) {
      const std::u16string_view line = title.substr(0, CountFitting(title));
      writer_.AddText(line, kIndexWordFont, Left(), y_);
      title.remove_prefix(line.size());
      if (title.empty()) return Left() + writer_.Width(line, kIndexWordFont);
      y_ += line_height_;
      // Only a title of many lines gets this far down.
      if (y_ + line_height_ > frame_.bottom() && column_ + 1 < count_) NextColumn();
    }
  }

  SheetWriter& writer_;
  PageRect frame_;
  int count_;
  int width_;
  int letter_height_;
  int line_height_;
  int column_ = 0;
  int y_ = Top();
  char16_t letter_ = 0;  ///< 0: none yet
  bool has_advanced_ = false;
};

std::vector<std::u16string> Cite(const IndexEntry& entry, const CWordIndex& index, int limit) {
  std::vector<std::u16string> citations;
  if (index.IsTooCommon(entry, limit)) return citations;
  for (const WordReference& at : entry.references) {
    citations.push_back((index.several_volumes ? IntToWideText(at.volume) + u':' : u"") +
                        index.page_names.at(at.abs_page) + u'/' + IntToWideText(at.line));
  }
  return citations;
}

std::u16string MakeTitle(const IndexEntry& entry, std::u16string_view behind_word) {
  return std::u16string(WithoutLeadingBlanks(entry.word)).append(behind_word) + u" [" +
         IntToWideText(std::ssize(entry.references)) + u']';
}

}  // namespace

char16_t GetIndexLetter(const IndexEntry& entry) {
  return ToAlphabet(ToUpperW(entry.word.substr(0, 1)))[0];
}

std::u16string GetIndexTitle(const IndexEntry& entry) { return MakeTitle(entry, {}); }

Sheet IndexSheets::PrintWordIndex(SheetFields fields, const SheetStyle& style) {
  const PrintSettings& settings = style.settings;
  Sheet sheet;
  sheet.width = style.layout.page_width;
  sheet.height = style.layout.page_length;
  SheetWriter writer(sheet, style.measurer);
  const SheetHeading header(settings.multi_hdr_ftr, u"HI:", kIndexHeaderFont);
  const SheetHeading footer(settings.multi_hdr_ftr, u"FI:", kIndexFooterFont);
  const PageRect frame = PlaceFrame(style, header.Height(writer), footer.Height(writer));
  Columns columns(writer, frame, std::clamp(settings.multi_ix_col, 1, kMostColumns));

  while (!columns.IsFull() && !index_.IsEmpty()) {
    IndexEntry entry = *index_.NextEntry();
    columns.AddLetter(GetIndexLetter(entry));
    if (columns.IsFull()) {
      index_.PutBack(std::move(entry));
      break;
    }
    fields.last_word = WithoutLeadingBlanks(entry.word);
    if (fields.first_word.empty()) fields.first_word = fields.last_word;
    const std::vector<std::u16string> citations = Cite(entry, index_, settings.multi_ix_limit);
    if (!continues_) sheet.words.push_back({entry, citations});
    const std::size_t done =
        columns.AddEntry(MakeTitle(entry, continues_ ? u"..." : u""), citations);
    continues_ = done < citations.size();
    if (continues_) {
      entry.references.erase(entry.references.begin(),
                             entry.references.begin() + static_cast<std::ptrdiff_t>(done));
      index_.PutBack(std::move(entry));
    }
  }
  header.Write(writer, fields, frame.left, columns.right(), 0);
  footer.Write(writer, fields, frame.left, columns.right(), frame.bottom() + 2 * kRule);
  return sheet;
}

}  // namespace quorvex
