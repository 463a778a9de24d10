// Myers' difference algorithm, in the form that needs linear space.

#include "audio/speech/words/sequence_difference.h"

#include <algorithm>
#include <utility>

namespace quorvex {
namespace {

using Sequence = std::span<const int>;

/// How far the paths from one end have come on each diagonal, with the edits that were made so far.
class Front {
 public:
  Front(Sequence a, Sequence b, bool backward)
      : a_(a),
        b_(b),
        n_(static_cast<int>(a.size())),
        m_(static_cast<int>(b.size())),
        backward_(backward),
        reach_(a.size() + b.size() + 1, kNowhere) {}

  static constexpr int kNowhere = -1;

  /// Elements of `a` that are passed on the diagonal where `k` more of them are than of `b`.
  int Reach(int k) const { return k < -m_ || k > n_ ? kNowhere : reach_[k + m_]; }

  int Advance(int k, bool is_start) {
    if (k < -m_ || k > n_) return kNowhere;
    int x = is_start ? 0 : Reach(k);
    if (const int left = Reach(k - 1); left != kNowhere && left < n_) x = std::max(x, left + 1);
    if (const int above = Reach(k + 1); above != kNowhere && above - k <= m_)
      x = std::max(x, above);
    if (x == kNowhere) return x;
    while (x < n_ && x - k < m_ && IsSame(x, x - k)) ++x;
    return reach_[k + m_] = x;
  }

 private:
  bool IsSame(int x, int y) const {
    return backward_ ? a_[n_ - 1 - x] == b_[m_ - 1 - y] : a_[x] == b_[y];
  }

  const Sequence a_, b_;
  const int n_, m_;
  const bool backward_;
  std::vector<int> reach_;
};

/// A point half-way along a shortest way, for sequences that differ at both ends.
std::pair<int, int> FindMiddle(Sequence a, Sequence b) {
  const int n = static_cast<int>(a.size());
  const int delta = n - static_cast<int>(b.size());
  Front forward(a, b, false), backward(a, b, true);
  const auto meet = [n](int x, int other) {
    return x != Front::kNowhere && other != Front::kNowhere && x + other >= n;
  };
  for (int edits = 0;; ++edits) {
    for (int k = -edits; k <= edits; k += 2) {
      const int x = forward.Advance(k, edits == 0);
      if (meet(x, backward.Reach(delta - k))) return {x, x - k};
    }
    for (int k = -edits; k <= edits; k += 2) {
      const int x = backward.Advance(k, edits == 0);
      if (meet(x, forward.Reach(delta - k))) return {n - x, n - x - (delta - k)};
    }
  }
}

void AddRun(std::vector<DiffRun>& runs, DiffRun::Op op, std::size_t count) {
  if (count > 0) runs.push_back({op, static_cast<int>(count)});
}

}  // namespace

int DiffSequences(Sequence a, Sequence b, std::vector<DiffRun>& runs) {
  const std::size_t prefix = std::ranges::mismatch(a, b).in1 - a.begin();
  a = a.subspan(prefix);
  b = b.subspan(prefix);
  const std::size_t suffix =
      std::mismatch(a.rbegin(), a.rend(), b.rbegin(), b.rend()).first - a.rbegin();
  a = a.first(a.size() - suffix);
  b = b.first(b.size() - suffix);

  AddRun(runs, DiffRun::kEqual, prefix);
  int edits = static_cast<int>(a.size() + b.size());
  if (a.empty() || b.empty()) {
    AddRun(runs, DiffRun::kRemove, a.size());
    AddRun(runs, DiffRun::kInsert, b.size());
  } else {
    const auto [x, y] = FindMiddle(a, b);
    edits = DiffSequences(a.first(x), b.first(y), runs);
    edits += DiffSequences(a.subspan(x), b.subspan(y), runs);
  }
  AddRun(runs, DiffRun::kEqual, suffix);
  return edits;
}

}  // namespace quorvex
