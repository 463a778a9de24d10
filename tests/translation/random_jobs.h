#pragma once

#include <ranges>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "translation/road.h"

namespace quorvex {

/// Some strokes of a job, and one entry that is missing from the dictionary at first.
struct Story {
  explicit Story(unsigned seed);

  DixEntry entry;
  std::string strokes;
  std::string later;  ///< written after the correction, if the job goes on
  std::string told;
};

/// Whether an idiom makes a number with its neighbours, whose strokes aren't parted again.
bool BelongsToNumber(std::string_view idiom);

/// Paragraphs with their labels, times and codes, and the strokes behind them.
std::string Readable(const CEngDoc& document);

/// Writes stories with a dictionary that has what reporters of many schools have in theirs. The
/// parameter says whether the job goes on live after `Begin`.
class RandomJobs : public testing::TestWithParam<bool> {
 protected:
  RandomJobs();
  ~RandomJobs() override;

  /// The seeds of the jobs that are tried. For trials by hand `QUORVEX_ROUNDS` says how many, and
  /// `QUORVEX_FIRST_ROUND` from which on.
  static std::ranges::iota_view<unsigned, unsigned> Rounds(unsigned usual = 60);

  bool GoesOn() const { return GetParam(); }
  void Begin(const Story& story);
  std::string Finish(const Story& story);
  /// An orderly end saves, which would take most of the time.
  void End();

  Road road;
};

}  // namespace quorvex
