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
  if (lines.lines_.empty()) lines.lines_.emplace_back();
  for (;;) {
    const int next = FindNextStart(text, lines.lines_.back());
    if (next >= text.size()) break;
    lines.lines_.push_back({next});
  }
  lines.complete_ = true;
}

int LineBreaker::FindNextStart(const CodedText& text, DisplayLines::Line& line) const {
  const CPghFormat format(format_);
  const int first_column = format.GetWrapColumn(line.start == 0, label_length_);
  // A right edge that isn't right of the left one comes from a damaged or foreign file.
  const bool has_width = format.GetMargin2() > format.GetMargin1();
  const int room = has_width ? format.GetLeftIndent(first_column) : kUsualWidth;
  const int first = text.SkipCodes(line.start);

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

  line.looked_at = std::max(at + 1, looked_at);
  if (column > room && break_at == -1) {
    // A word longer than the line is cut.
    return std::max(text.PreviousText(at), text.NextText(first));
  }
  if (at >= text.size()) return text.size();
  int next = break_at + 1;
  while (next < text.size() && MayBreakBehind(text.At(next))) next = text.NextText(next);
  line.looked_at = std::max(line.looked_at, next + 1);
  return next;
}

}  // namespace quorvex
