#pragma once

#include <stop_token>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "spelling/phonetic_rules.h"

namespace quorvex {

/// Words in the order of how they sound.
class PhoneticIndex {
 public:
  PhoneticIndex() = default;
  /// Stays empty when it is stopped.
  PhoneticIndex(const PhoneticRules& rules, std::vector<std::string> words,
                std::stop_token stop = {});

  /// Adds the words of exactly this code. True when other words go on beyond it.
  bool Find(std::string_view code, std::vector<std::string>& words) const;

 private:
  std::vector<std::pair<std::string, std::string>> entries_;  ///< code and word
};

}  // namespace quorvex
