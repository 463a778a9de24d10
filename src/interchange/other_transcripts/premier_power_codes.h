#pragma once

#include <string_view>

namespace quorvex::premier {

// A transcript of Premier Power has records of strokes and of text in turn, each behind a byte that
// counts it. These are the codes inside a text.

inline constexpr char kCorrection = 0;
inline constexpr char kForceCase = 15;
inline constexpr char kLockedBlank = 17;
inline constexpr char kParagraphEnd = 18;
inline constexpr char kTabulator = 19;
inline constexpr char kDeleteSpace = 21;
inline constexpr char kParagraph = 22;
inline constexpr char kIgnoredWithArgument = 23;
inline constexpr char kIgnored = 26;
inline constexpr char kAttribute = 28;
inline constexpr char kFormat = 29;
inline constexpr char kPlainParagraph = 30;
inline constexpr char kCommand = 31;

enum ParagraphClass { kAnswer = 0, kQuestion = 1, kColloquy = 2, kOther = 3 };

/// Set in the byte that counts a record: the record is text without strokes.
inline constexpr unsigned kWithoutStrokes = 0x80;
inline constexpr std::string_view kSeparator = "\xFA\xFC";
inline constexpr std::string_view kBetweenChoices = " ^ ";

/// Whether a word that begins so needs no blank in front.
constexpr bool IsClosingMark(char c) {
  return std::string_view("-,;)%*='`\"<>/.:?!]}").find(c) != std::string_view::npos;
}

}  // namespace quorvex::premier
