#pragma once

#include <ranges>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "translation/road.h"

namespace quorvex {

/// The stroke that begins and ends a word which is spelled letter by letter.
inline const std::string kSpellMode = "STKPWHRFRPBLGTS";

/// The strokes of a random job, and one entry that the dictionary lacks at first. That of a phrase
/// has several strokes, which have entries of their own.
struct Story {
  explicit Story(unsigned seed, bool lacks_phrase = false);

  DixEntry entry;
  std::string strokes;
  std::string later;  ///< strokes that follow the correction if the job goes on
  std::string told;
  bool converts_numbers;  ///< some reporters' dictionaries write all numbers themselves
};

/// Whether an entry joins with its neighbours to one number. The strokes of such a number can't be
/// separated again.
bool BelongsToNumber(std::string_view idiom);

/// The paragraphs as text, with their labels, times and codes and the strokes behind them.
std::string Readable(const CEngDoc& document);

/// Writes stories with a dictionary that mixes the styles of many schools of reporters. The test's
/// parameter says whether the job goes on live after `Begin`.
class RandomJobs : public testing::TestWithParam<bool> {
 protected:
  RandomJobs();
  ~RandomJobs() override;

  /// The seeds of the jobs to try. For longer runs by hand, `QUORVEX_ROUNDS` sets their number and
  /// `QUORVEX_FIRST_ROUND` the first one.
  static std::ranges::iota_view<unsigned, unsigned> Rounds(unsigned usual = 60);

  bool GoesOn() const { return GetParam(); }
  void Begin(const Story& story);
  std::string Finish(const Story& story);
  /// Ends the session without saving, which would take most of the time.
  void End();

  Road road;
};

}  // namespace quorvex
