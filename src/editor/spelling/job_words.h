#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>

namespace quorvex {

class CDixDoc;
class EditSession;

/// The words of the job's dictionary, mostly names, for windows that mark misspelled words. Unlike
/// the spelling check, this never asks what to do with a large dictionary but leaves it out.
class JobWords {
 public:
  /// The present words; none if the dictionary isn't open.
  const std::unordered_set<std::u16string>& Find(EditSession& edit);

 private:
  std::unordered_set<std::u16string> words_;
  const CDixDoc* dictionary_ = nullptr;
  std::uint64_t revision_ = 0;
};

/// From this number of entries on, a job dictionary may well contain misspellings.
inline constexpr std::size_t kLargeJobDictionary = 1000;

}  // namespace quorvex
