#include "document/pages/line_breaker.h"

#include <algorithm>

#include "settings/values/paragraph_format.h"

namespace quorvex {

namespace {
constexpr int kUsualWidth = 60;
}

void DisplayLines::ForgetFrom(int index) {
  const auto touched = std::find_if(lines_.begin(), lines_.end(),
                                    [&](const Line& line) { return line.looked_at > index; });
  if (touched == lines_.end()) return;
  lines_.erase(touched + 1, lines_.end());
  complete_ = false;
}

int GetColumnBehindTab(const CodedText& text, int tab, int column, const PghFormatData& format,
                       int* looked_at) {
  const int stop = CPghFormat(format).GetNextTabStop(column);
  const char16_t kind = text.At(tab);
  if (kind == kTab || stop == column) return stop;
  int length = 0;
  int before_point = -1;
  int at = text.NextText(tab);
  for (; at < text.size() && !IsTab(text.At(at)); at = text.NextText(at)) {
    if (text.At(at) == u'.' && before_point == -1) before_point = length;
    ++length;
  }
  if (looked_at) *looked_at = at + 1;
  if (kind == kNunTab && before_point != -1) length = before_point;
  if (kind == kCenterTab) length /= 2;
  return std::max(stop - length, column + 1);  // long text keeps a blank before it
}

void LineBreaker::Complete(const CodedText& text, DisplayLines& lines) const {
  if (lines.complete_) return;
  const CPghFormat format(format_);
  std::vector<DisplayLines::Line>& known = lines.lines_;
  for (;;) {
    const bool is_first = known.size() < 2;
    if (is_first) known = {{}};
    const int column = format.GetWrapColumn(is_first, static_cast<int>(label_.size()));
    LineEnd end = FindEnd(text, known.back().start, column);
    if (is_first && GoesBelowLabel(text, column, end)) end.next = 0;
    known.back().looked_at = end.looked_at;
    if (end.next >= text.size()) break;
    known.push_back({end.next});
  }
  lines.complete_ = true;
}

bool LineBreaker::GoesBelowLabel(const CodedText& text, int column, LineEnd& behind_label) const {
  const CPghFormat format(format_);
  const bool has_width = format.GetMargin2() > format.GetMargin1();
  const bool has_room = !behind_label.cuts_word && (column < format.GetMargin2() || !has_width);
  // A label that no blank parts from the text is one word with it.
  const bool may_end_behind = !label_.empty() && MayBreakBehind(label_.back()) &&
                              format_.indent >= 0 && format_.base != kPghCaption;
  if (has_room || !may_end_behind || text.SkipCodes(0) >= text.size()) return false;
  const LineEnd below = FindEnd(text, 0, format.GetMargin1());
  behind_label.looked_at = std::max(behind_label.looked_at, below.looked_at);
  return !below.cuts_word;
}

LineBreaker::LineEnd LineBreaker::FindEnd(const CodedText& text, int start,
                                          int first_column) const {
  const CPghFormat format(format_);
  // A right edge that isn't right of the left one comes from a damaged or foreign file.
  const bool has_width = format.GetMargin2() > format.GetMargin1();
  const int room = has_width ? format.GetLeftIndent(first_column) : kUsualWidth;
  const int first = text.SkipCodes(start);

  int at = first;
  int break_at = -1;
  int column = 0;
  int looked_at = 0;
  for (; column <= room && at < text.size(); ++column) {
    const char16_t character = text.At(at);
    if (IsTab(character)) {
      column = GetColumnBehindTab(text, at, first_column + column, format_, &looked_at) -
               first_column - 1;
    }
    if (MayBreakBehind(character)) break_at = at;
    // A character beyond the last column belongs to the next line. Only blanks may stand there.
    const bool overflows = column >= room && break_at != -1 && character != u' ';
    if (!overflows) at = text.NextText(at);
  }

  looked_at = std::max(at + 1, looked_at);
  if (column > room && break_at == -1) {
    // A word longer than the line is cut.
    return {std::max(text.PreviousText(at), text.NextText(first)), looked_at, true};
  }
  if (at >= text.size()) return {text.size(), looked_at};
  int next = break_at + 1;
  while (next < text.size() && MayBreakBehind(text.At(next))) next = text.NextText(next);
  return {next, std::max(looked_at, next + 1)};
}

}  // namespace quorvex
