#pragma once

#include <string_view>

#include "settings/user_settings.h"
#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

// Numbers are said word by word: "five", "hundred", "and", "twenty", "dollars". The words are
// collected in the held unit until one comes that doesn't belong to them; then the number is
// written in the form that the user wants: "$520".

/// Makes number words and digits numbers, or parts of them. True for a French word ("cent") that
/// begins a number and needs "un" in front of it.
bool ApplyNumberRules(CTranEntry& unit, TranState& state, const UserSettings& settings);

/// Whether a unit goes on with the held number.
bool JoinNumber(const CTranEntry& unit, TranState& state, const UserSettings& settings);
/// Adds the unit to the held number and returns the longer one.
CTranEntry MergeNumbers(const CTranEntry& unit, TranState& state, const UserSettings& settings);

/// Whether what is held as the first word of a number is none. "point" begins decimals in "it was
/// point five" and "point oh eight", but not in "at that point five men came".
bool IsOrdinaryWord(const CTranEntry& held, const CTranEntry& next, const TranState& state,
                    const UserSettings& settings);

/// Parts the held number from the letters that were spelled before it where `next` shows that it
/// isn't theirs: "hepatitis C five years ago" and "the CEO ten thirty a.m.", but "vitamin B12".
void PartFromLetters(std::string_view letters, const CTranEntry& next, TranState& state);

/// Writes the held number out, which `next` has ended. Returns the form that was chosen, a
/// CNumStr::Form.
int ConvertNumber(const CTranEntry& next, TranState& state, const UserSettings& settings);

}  // namespace quorvex
