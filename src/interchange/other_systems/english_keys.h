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

/// Joins the three bytes of a stroke, of which only the lowest eight bits count.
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

/// Premier Power stores a stroke as one byte for each bank of six keys that it uses. Within a
/// stroke the numbers of the banks rise; one that doesn't begins the next stroke.
std::vector<EnglishKeys> UnpackKeyBanks(std::string_view bytes);
std::string StenoTextToPackedKeys(std::string_view steno);

StenoKeys ToStenoKeys(EnglishKeys keys);
/// Reads strokes with slashes between them. Text that names no key becomes a stroke without keys;
/// of a command only the mark is kept.
std::vector<EnglishKeys> ReadEnglishSteno(std::string_view steno);
/// Spells a stroke: "STK-", "#1-RZ", or "M800102" for a command.
std::string KeyBytesToSteno(EnglishKeys keys);
/// Spells strokes, with slashes between them.
std::string KeyBytesToSteno(const std::vector<EnglishKeys>& strokes);

}  // namespace quorvex
