#pragma once

#include <optional>
#include <string_view>

#include "translation/entries/tran_entry.h"

namespace quorvex {

// Rules of the metadictionary say what a unit is by three letters, as in "/?PGH".

/// What a unit with these letters does; letters without a meaning leave it text.
TranCode CodeOfMnemonic(std::string_view mnemonic);

/// "TXU" and its like say what kind of text it is (TextRunType).
std::optional<int> TextTypeOfMnemonic(std::string_view mnemonic);

/// "GRN" and "FRS" say what class of word it is.
std::optional<int> WordClassOfMnemonic(std::string_view mnemonic);

}  // namespace quorvex
