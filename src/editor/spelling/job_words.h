#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>

namespace quorvex {

class CDixDoc;
class EditSession;

/// The words of the job's dictionary, mostly names, for a window that marks misspelled words. A
/// spelling check asks about a large dictionary and adds its words to the speller; this asks
/// nothing and leaves it out.
class JobWords {
 public:
  /// As they are now, if the dictionary is open.
  const std::unordered_set<std::u16string>& Find(EditSession& edit);

 private:
  std::unordered_set<std::u16string> words_;
  const CDixDoc* dictionary_ = nullptr;
  std::uint64_t revision_ = 0;
};

/// A job dictionary with so many entries may hold misspellings, too.
inline constexpr std::size_t kLargeJobDictionary = 1000;

}  // namespace quorvex
