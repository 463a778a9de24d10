#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// The text in the user's code page, for readers outside of this program. A letter that the code
/// page lacks is replaced by the nearest one and not by "?": "Łódź" becomes "Lódz". Every character
/// gives one byte. A letter without any near one is a "?" after all, and is added to `lost` unless
/// it is there, so that the user can be told.
std::string ToNearestLetters(std::u16string_view text, std::u16string* lost = nullptr);
/// The nearest ASCII letter, for receivers that know no others; "?" if none is near.
char ToNearestAscii(char16_t character);
/// Capital letters as people look them up in an alphabetical list: "ÉMILE" is "EMILE" there, and
/// "ŒUVRE" is "OEUVRE".
std::u16string ToAlphabet(std::u16string_view capitals);

}  // namespace quorvex
