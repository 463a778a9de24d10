#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

/// Makes an entry from English steno. Steno in double quotes is a text key.
inline DixEntry Entry(std::string_view steno, std::string_view text = {}) {
  DixEntry entry;
  if (steno.starts_with('"')) {
    entry.SetTextKey(true);
    entry.key = steno.substr(1, steno.size() - 2);
  } else {
    entry.key = EncodeStenoText(kStandardLayout, steno);
  }
  entry.text = text;
  return entry;
}

/// Makes steno of one to three strokes, a different one for each of some millions of numbers.
inline std::string MadeSteno(int number) {
  static constexpr std::array<std::string_view, 18> kLeft = {
      "S",  "T",  "K",  "P",  "W",  "H",  "R",  "ST",   "SK",
      "TK", "TP", "KP", "KR", "PW", "PH", "HR", "TKPW", "SKWR"};
  static constexpr std::array<std::string_view, 15> kVowels = {
      "A", "O", "E", "U", "AO", "AE", "AU", "OE", "OU", "EU", "AOE", "AEU", "OEU", "AOU", "AOEU"};
  static constexpr std::array<std::string_view, 16> kRight = {
      "F", "R", "P", "B", "L", "G", "T", "S", "D", "Z", "FR", "PB", "PL", "LG", "TS", "PBG"};
  constexpr int kStrokes = kLeft.size() * kVowels.size() * kRight.size();
  const auto stroke = [](int i) {
    i %= kStrokes;
    return std::string(kLeft[i % kLeft.size()])
        .append(kVowels[i / kLeft.size() % kVowels.size()])
        .append(kRight[i / kLeft.size() / kVowels.size()]);
  };
  const int first = number % kStrokes;
  const int round = number / kStrokes;
  std::string steno = stroke(first);
  if (round > 0) steno += " " + stroke(31 * first + 97 * round);
  if (round > 0 && number % 5 == 0) steno += " " + stroke(7 * number);
  return steno;
}

/// A word or a short phrase.
inline std::string MadeText(int number) {
  static constexpr std::array<std::string_view, 12> kParts = {
      "an", "ti", "dis", "est", "ab", "lish", "ment", "ar", "ian", "con", "ver", "sa"};
  std::string text;
  for (int rest = number; rest > 0 || text.empty(); rest /= 12) text += kParts[rest % 12];
  if (number % 7 == 0) text += " of the " + text;
  if (number % 50 == 0) text[0] = static_cast<char>(text[0] - 'a' + 'A');
  return text;
}

}  // namespace quorvex
