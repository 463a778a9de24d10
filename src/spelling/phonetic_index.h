#pragma once

#include <stop_token>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "spelling/phonetic_rules.h"

namespace quorvex {

/// An index of words, sorted by how they sound.
class PhoneticIndex {
 public:
  PhoneticIndex() = default;
  /// The index stays empty when `stop` is requested meanwhile.
  PhoneticIndex(const PhoneticRules& rules, std::vector<std::string> words,
                std::stop_token stop = {});

  /// Adds the words with exactly this code to `words`. True when the index also has longer codes
  /// that begin with it.
  bool Find(std::string_view code, std::vector<std::string>& words) const;

 private:
  std::vector<std::pair<std::string, std::string>> entries_;  ///< code and word
};

}  // namespace quorvex
