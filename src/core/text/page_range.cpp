#include <limits>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

/// Reads a range text piece by piece.
class RangeReader {
 public:
  explicit RangeReader(std::string_view text) : text_(text) {}

  /// The next single number or range; false at the end.
  bool Next(int& first, int& last) {
    while (at_ < text_.size() && !IsDigitChar(text_[at_]) && text_[at_] != '-') ++at_;
    if (at_ == text_.size()) return false;
    first = IsDigitChar(text_[at_]) ? Number() : 0;
    last = first;
    SkipBlanks();
    if (at_ == text_.size() || !IsRangeMark(text_[at_])) return true;
    // One mark, or a word that begins with one: TO, THRU.
    while (at_ < text_.size() && (IsRangeMark(text_[at_]) || IsUpperLetter(text_[at_]))) ++at_;
    SkipBlanks();
    const bool ends = at_ < text_.size() && IsDigitChar(text_[at_]);
    last = ends ? Number() : std::numeric_limits<int>::max();
    return true;
  }

 private:
  static bool IsRangeMark(char c) { return c == '-' || c == ':' || c == '.' || c == 'T'; }

  void SkipBlanks() {
    while (at_ < text_.size() && text_[at_] == ' ') ++at_;
  }

  int Number() {
    const int value = StringToInt(text_.substr(at_));
    while (at_ < text_.size() && IsDigitChar(text_[at_])) ++at_;
    return value;
  }

  std::string_view text_;
  std::size_t at_ = 0;
};

}  // namespace

bool PageInRange(std::string_view range, int number) {
  const std::string text = ToUpperCase(range.substr(0, range.find('|')));
  if (text.find("EVEN") != text.npos && number % 2 != 0) return false;
  if (text.find("ODD") != text.npos && number % 2 == 0) return false;
  if (text.find_first_of("0123456789") == text.npos) return true;

  RangeReader ranges(text);
  for (int first, last; ranges.Next(first, last);) {
    if (number >= std::min(first, last) && number <= std::max(first, last)) return true;
  }
  return false;
}

}  // namespace quorvex
