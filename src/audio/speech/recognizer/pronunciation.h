#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// How an English speaker would say a word, by its letters, in the phones of the recogniser's
/// dictionary: "K AE T". Empty for a word without letters, and where flite isn't installed.
std::string GuessPhones(std::string_view word);

}  // namespace quorvex
