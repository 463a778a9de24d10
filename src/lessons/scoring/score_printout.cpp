#include "lessons/scoring/score_printout.h"

namespace quorvex {

std::vector<ScoreLinePlace> PlaceScoreLines(int count, int column_width, int line_height,
                                            const PageLayout& page) {
  constexpr int kBottomMargin = 1440;
  constexpr int kRightMargin = 400;
  const int top = 2 * line_height;
  std::vector<ScoreLinePlace> places;
  ScoreLinePlace next{0, page.left_offset, top};
  while (std::ssize(places) < count) {
    places.push_back(next);
    next.y += line_height;
    if (next.y <= page.page_length - kBottomMargin) continue;
    next = {next.page, next.x + column_width, top};
    if (next.x + column_width > page.page_width - kRightMargin) {
      next = {next.page + 1, page.left_offset, top};
    }
  }
  return places;
}

}  // namespace quorvex
