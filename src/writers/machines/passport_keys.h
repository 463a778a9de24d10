#pragma once

#include <string_view>

#include "writers/writer_options.h"

namespace quorvex {

/// A Passport tells how far each key went down, from 0 to 15; it counts from this depth on.
inline constexpr int kPassportKeyDown = 8;
/// Its keys, in the order in which its notes keep them.
inline constexpr std::string_view kPassportLetters = "!#^+SCTKPWHRAO*~EUFQNBLGYXDZ";

/// `key` is a place in `kPassportLetters`.
void PressPassportKey(std::size_t key, const WriterOptions& options, StenoKeys& keys);

}  // namespace quorvex
