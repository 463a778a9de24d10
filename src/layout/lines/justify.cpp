#include "layout/lines/justify.h"

#include <algorithm>
#include <iterator>

namespace quorvex {
namespace {

/// Where the last letter ends.
int FindTextEnd(const std::vector<CTextUnit>& units, std::size_t first_unit) {
  for (std::size_t i = units.size(); i-- > first_unit;) {
    if (const int end = units[i].EndOfLetters(); end > units[i].x) return end;
  }
  return 0;
}

void MoveText(PageLine& line, std::size_t first_unit, int distance) {
  for (std::size_t i = first_unit; i < line.units.size(); ++i) line.units[i].x += distance;
  for (CharPlace& place : line.places) place.x += distance;
}

/// Widens the blanks between the words of a line.
class Justifier {
 public:
  Justifier(PageLine& line, std::size_t first_unit) : line_(line), first_unit_(first_unit) {
    std::size_t between_words = 0;
    for (std::size_t i = first_unit; i < line.units.size(); ++i) {
      const CTextUnit& unit = line.units[i];
      in_columns_ = in_columns_ && unit.advance != 0;
      for (std::size_t k = 0; k < unit.text.size(); ++k) {
        if (unit.text[k] != u' ' || unit.concealed) {
          after_letter_ = true;
          between_words = gaps_.size();
        } else if (after_letter_) {
          gaps_.push_back({unit.PlaceOf(k + 1)});
        }
      }
    }
    gaps_.resize(between_words);  // not those behind the last letter
  }

  /// Fixed-pitch text keeps to whole columns. The last gaps get what can't be shared out evenly.
  void Fill(int free, int column_width) {
    const int unit = in_columns_ ? column_width : 1;
    const int units = free / unit;
    const int gaps = static_cast<int>(gaps_.size());
    if (gaps == 0 || units <= 0) return;
    int more = 0;
    for (int i = 0; i < gaps; ++i) {
      more += (units / gaps + (i >= gaps - units % gaps ? 1 : 0)) * unit;
      gaps_[static_cast<std::size_t>(i)].move = more;
    }
    CutIntoWords();
    for (CharPlace& place : line_.places) place.x += MoveOf(place.x);
  }

 private:
  struct Gap {
    int end = 0;   ///< x
    int move = 0;  ///< of what stands behind it
  };

  int MoveOf(int x) const {
    const auto next = std::partition_point(gaps_.begin(), gaps_.end(),
                                           [&](const Gap& gap) { return gap.end <= x; });
    return next == gaps_.begin() ? 0 : next[-1].move;
  }

  void CutIntoWords() {
    const auto first = line_.units.begin() + static_cast<std::ptrdiff_t>(first_unit_);
    const std::vector<CTextUnit> whole(std::make_move_iterator(first),
                                       std::make_move_iterator(line_.units.end()));
    line_.units.resize(first_unit_);
    for (const CTextUnit& unit : whole) {
      for (std::size_t begin = 0, end; begin < unit.text.size(); begin = end) {
        end = unit.concealed ? unit.text.size()
                             : std::min(unit.text.find(u' ', begin), unit.text.size() - 1) + 1;
        CTextUnit& word = line_.units.emplace_back(unit);
        word.text = unit.text.substr(begin, end - begin);
        word.x = unit.PlaceOf(begin);
        word.width = unit.PlaceOf(end) - word.x;
        if (unit.advance == 0) {
          word.ends.assign(unit.ends.begin() + static_cast<std::ptrdiff_t>(begin),
                           unit.ends.begin() + static_cast<std::ptrdiff_t>(end));
          for (int& place : word.ends) place -= word.x - unit.x;
        }
        word.x += MoveOf(word.x);
      }
    }
  }

  PageLine& line_;
  std::size_t first_unit_;
  std::vector<Gap> gaps_;
  bool after_letter_ = false;
  bool in_columns_ = true;
};

}  // namespace

int AlignText(const LayoutContext& context, PageLine& line, std::size_t first_unit,
              TextAlignment alignment, int right) {
  if (alignment == TextAlignment::kLeft || first_unit == line.units.size()) return 0;
  const int free = right - FindTextEnd(line.units, first_unit);
  if (free <= 0) return 0;
  switch (alignment) {
    case TextAlignment::kCentered:
      MoveText(line, first_unit, free / 2);
      return free / 2;
    case TextAlignment::kRight:
      MoveText(line, first_unit, free);
      return free;
    case TextAlignment::kJustified:
      if (!context.options().justify || line.last) return 0;
      Justifier(line, first_unit).Fill(free, context.layout().twips_per_unit);
      return free;
    default:
      return 0;
  }
}

}  // namespace quorvex
