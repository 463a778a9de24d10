#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace quorvex {

/// Follows a sentence word by word and decides what ends it: a subject before its verb makes a
/// statement, a question word or an auxiliary verb before its subject a question. `state` starts at
/// 0. Returns the mark as soon as it is known, else nothing.
std::string FollowSentence(std::string_view word, int word_class, int& state);

/// Whether a paragraph is short: only there is that mark trusted.
constexpr bool IsShortParagraph(std::size_t length) { return length < 100; }

}  // namespace quorvex
