#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// The letters that a receiver can show.
enum class ShownLetters { kCodePage, kAll };

/// Text as a receiver reads it, in as many units, so that each backspace finds its letter. Letters
/// that it lacks are the nearest ones: see `ToNearestLetters`.
std::u16string ToReceiversLetters(std::u16string_view text, ShownLetters letters,
                                  std::u16string* lost = nullptr);

/// The capital of a letter. One of the code page stays there, so "ƒ" has none.
char16_t ToCapital(char16_t letter);

}  // namespace quorvex
