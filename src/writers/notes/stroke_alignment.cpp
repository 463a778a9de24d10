#include "writers/notes/stroke_alignment.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <deque>
#include <optional>
#include <utility>

#include "core/time/clock.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

constexpr std::int64_t kMostCells = 10'000'000;
constexpr int kShortestStroke = 100;  ///< in ms
constexpr int kUsualStroke = 350;     ///< with the pauses between sentences
constexpr int kLongPause = 10'000;

/// How long nobody was heard before a stroke. Nothing where another sitting begins, and for strokes
/// without a time.
std::optional<int> FindPause(const std::vector<TimedStroke>& job, int index) {
  if (IsBreak(job, index)) return std::nullopt;
  const StrokeTime& before = job[index - 1].time;
  const StrokeTime& time = job[index].time;
  if (before == StrokeTime() && time == StrokeTime()) return std::nullopt;
  return (TimeBytesToMs(time) - TimeBytesToMs(before) + kDayMs) % kDayMs;
}

/// Judges gaps before a stroke: by how far the number of missed strokes is from what the pause
/// makes likely.
class Gap {
 public:
  Gap(const std::vector<TimedStroke>& job, int index) {
    constexpr float kWeight = 10;
    const std::optional<int> pause = FindPause(job, index);
    if (!pause) return;
    is_silence_ = *pause > kLongPause;
    likely_ = *pause / kUsualStroke;
    cost_of_stroke_ = kWeight / static_cast<float>(likely_ + 5);
  }
  int likely() const { return likely_; }
  float cost_of_stroke() const { return cost_of_stroke_; }
  float CostOf(int missed) const {
    if (missed == 0) return is_silence_ ? 0.5F : 0;
    return 1 + cost_of_stroke_ * static_cast<float>(std::abs(missed - likely_));
  }

 private:
  bool is_silence_ = false;
  int likely_ = 0;
  float cost_of_stroke_ = 0;
};

/// Finds the cheapest place before a gap for each place behind it, one after the other.
class GapFinder {
 public:
  GapFinder(const std::vector<float>& costs, const Gap& gap) : costs_(costs), gap_(gap) {}

  /// The place before, for a stroke in this column. Negative: there is none.
  int Find(int column) {
    const int behind = column - 2;
    if (behind < 0) return -1;
    // Less missed than likely: the later the better. More: the earlier the worse.
    while (!near_.empty() && CostNear(near_.back()) >= CostNear(behind)) near_.pop_back();
    near_.push_back(behind);
    const int last_far = column - 1 - gap_.likely();
    for (; next_far_ <= std::min(last_far, behind); ++next_far_) {
      if (far_ < 0 || CostFar(next_far_) < CostFar(far_)) far_ = next_far_;
    }
    while (!near_.empty() && near_.front() < last_far) near_.pop_front();
    if (near_.empty()) return far_;
    return far_ < 0 || CostFrom(near_.front(), column) <= CostFrom(far_, column) ? near_.front()
                                                                                 : far_;
  }
  float CostFrom(int place, int column) const {
    return costs_[place] + gap_.CostOf(column - place - 1);
  }

 private:
  float CostNear(int place) const {
    return costs_[place] + gap_.cost_of_stroke() * static_cast<float>(place);
  }
  float CostFar(int place) const {
    return costs_[place] - gap_.cost_of_stroke() * static_cast<float>(place);
  }

  const std::vector<float>& costs_;
  const Gap& gap_;
  std::deque<int> near_;  ///< the cheapest first
  int far_ = -1;
  int next_far_ = 0;
};

/// Finds the cheapest way through a table of strokes of the job and of the file.
class Aligner {
 public:
  Aligner(const std::vector<TimedStroke>& job, const Stretch& stretch, const StrokeDoubt& doubt)
      : job_(job),
        stretch_(stretch),
        doubt_(doubt),
        rows_(stretch.end - stretch.first),
        width_(stretch.before - stretch.behind - 1),
        costs_(width_, kOtherStroke),
        from_(static_cast<std::size_t>(rows_) * width_) {}

  std::vector<int> Run() {
    for (int row = 0; row < rows_; ++row) AddRow(row);
    const Gap gap(job_, stretch_.end);
    float least = kOtherStroke;
    int column = 0;
    for (int i = 0; i < width_; ++i) {
      const float cost = costs_[i] + gap.CostOf(width_ - 1 - i);
      if (cost < least) least = cost, column = i;
    }
    if (least == kOtherStroke) return {};
    std::vector<int> places(rows_);
    for (int row = rows_ - 1; row >= 0; column = From(row--, column)) {
      places[row] = stretch_.behind + 1 + column;
    }
    return places;
  }

 private:
  int& From(int row, int column) { return from_[static_cast<std::size_t>(row) * width_ + column]; }

  void AddRow(int row) {
    const int index = stretch_.first + row;
    const Gap gap(job_, index);
    GapFinder gaps(costs_, gap);
    std::vector<float> costs(width_, kOtherStroke);
    for (int column = 0; column < width_; ++column) {
      const int before_gap = row > 0 ? gaps.Find(column) : -1;
      const float doubt = doubt_(index, stretch_.behind + 1 + column);
      if (doubt == kOtherStroke) continue;
      if (row == 0) {
        costs[column] = doubt + gap.CostOf(column);
        continue;
      }
      int& from = From(row, column);
      if (column > 0) costs[column] = costs_[from = column - 1] + gap.CostOf(0);
      if (before_gap >= 0 && gaps.CostFrom(before_gap, column) < costs[column]) {
        costs[column] = gaps.CostFrom(from = before_gap, column);
      }
      costs[column] += doubt;
    }
    costs_ = std::move(costs);
  }

  const std::vector<TimedStroke>& job_;
  const Stretch stretch_;
  const StrokeDoubt& doubt_;
  const int rows_;
  const int width_;
  std::vector<float> costs_;  ///< of the last stroke, for each place
  std::vector<int> from_;     ///< the place of the stroke before, for each stroke and place
};

}  // namespace

std::vector<int> AlignStrokes(const std::vector<TimedStroke>& job, const Stretch& stretch,
                              const StrokeDoubt& doubt) {
  const std::int64_t rows = stretch.end - stretch.first;
  const std::int64_t width = stretch.before - stretch.behind - 1;
  if (rows > width || rows * width > kMostCells) return {};
  return Aligner(job, stretch, doubt).Run();
}

bool IsBreak(const std::vector<TimedStroke>& job, int index) {
  return index == 0 || index == std::ssize(job) || (job[index].stroke.flags & kBeginsSitting);
}

bool HasTimeFor(const std::vector<TimedStroke>& job, int index, int strokes) {
  return FindPause(job, index).value_or(kDayMs) / kShortestStroke >= strokes;
}

}  // namespace quorvex
