#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// The first three bytes of StenoKeys as one number, which is all that other systems know of a
/// stroke. From bit 23 down: command, number bar, STKPWH RAO*EUFR PBLGTSDZ.
using EnglishKeys = std::uint32_t;

inline constexpr EnglishKeys kCommandKeyBit = 0x800000;
inline constexpr EnglishKeys kNumberBarKeyBit = 0x400000;

/// The lowest eight bits of each.
constexpr EnglishKeys JoinKeyBytes(unsigned first, unsigned second, unsigned third) {
  return (first & 0xFF) << 16 | (second & 0xFF) << 8 | (third & 0xFF);
}

// The orders in which files keep the keys. Missing bytes count as 0.

/// Three bytes in our own order.
EnglishKeys KeysInOrder(std::string_view bytes);
/// Four bytes with six bits each.
EnglishKeys KeysOfSixBitBytes(std::string_view bytes);
/// Three bytes that have number bar and command mark behind the keys.
EnglishKeys KeysOfOmniCatBytes(std::string_view bytes);
/// Three bytes that have the star in front of the vowels and the number bar twice.
EnglishKeys KeysOfTomCatBytes(std::string_view bytes);

/// Premier Power has a byte for each bank of keys that a stroke uses; the banks of a stroke rise.
std::vector<EnglishKeys> UnpackKeyBanks(std::string_view bytes);
std::string StenoTextToPackedKeys(std::string_view steno);

StenoKeys ToStenoKeys(EnglishKeys keys);
/// Strokes between slashes. One that names no key has none; of a command only the mark is kept.
std::vector<EnglishKeys> ReadEnglishSteno(std::string_view steno);
/// "STK-", "#1-RZ", "M800102"
std::string KeyBytesToSteno(EnglishKeys keys);
/// With slashes between the strokes.
std::string KeyBytesToSteno(const std::vector<EnglishKeys>& strokes);

}  // namespace quorvex
