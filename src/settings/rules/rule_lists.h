#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

using StringList = std::vector<std::string>;

/// The lists that the user edits as text. Their numbers are stored and shown, and never change.
enum class SettingsList : int {
  kAutoReplace = 0,   ///< text = replacement
  kEntryFormat = 1,   ///< the metadictionary: what an entry says = what the translator does
  kPhonetic = 2,      ///< steno = spelling | other spellings
  kPreSuf = 3,        ///< affix = how it changes when it is joined
  kOnestroke = 4,     ///< affix = added keys, tested keys
  kNorm = 5,          ///< separators, then groups of steno that stand for each other
  kStenoRegex = 6,    ///< name = pattern
  kTextRegex = 7,     ///< name = pattern
  kLocalTrack = 8,    ///< word = what the user typed over it
  kSuf = 9,           ///< ending of a word + start of a suffix = new ending
  kSpellAux = 10,     ///< accepted by the spell check, in capitals
  kCommon = 11,       ///< words too common to index
  kSlop = 12,         ///< steno = the steno that was meant
  kQuoted = 13,       ///< paragraph format = its form inside a quotation
  kABCommon = 14,     ///< words that never get a brief
  kABTheory = 15,     ///< how briefs are made
  kPaths = 16,        ///< folder name = path
  kContraction = 17,  ///< word + word = contraction
  kTranArdelis = 18,  ///< what the Ardelis search leaves alone
  kCoverPage = 19,
};
inline constexpr int kSettingsListCount = 20;

/// Whether a list is kept in the order of its keys, so that entries are found by halving.
bool IsSorted(SettingsList list);
/// Whether a line of this list may be a word or rule without "=". Other lists drop such lines.
bool TakesAnyLine(SettingsList list);

class RuleLists {
 public:
  StringList& operator[](SettingsList list) { return lists_[static_cast<std::size_t>(list)]; }
  const StringList& operator[](SettingsList list) const {
    return lists_[static_cast<std::size_t>(list)];
  }
  bool operator==(const RuleLists&) const = default;

 private:
  std::array<StringList, kSettingsListCount> lists_;
};

/// The text before the first "=", or the whole line when it has none.
std::string_view LineKey(std::string_view line);
/// The text behind the first "="; empty when there is none.
std::string_view LineValue(std::string_view line);

/// Sorts lines by character codes. Of two lines that have an "=", only the keys are compared.
void SortSettingsLines(StringList& lines, int kind = 0);

/// Merges two lists by their keys; where both have one, the new line stays. A list whose lines have
/// no keys, or whose order matters, becomes `new_lines`.
StringList MergeLines(SettingsList list, StringList old_lines, StringList new_lines);

/// The index of the line with this key, or -1. A line without "=" is a key as a whole. `sorted`
/// lists are searched by halving.
int FindLine(const StringList& lines, std::string_view key, bool sorted);
/// As FindLine, for a sorted list whose keys may be patterns such as "un*". A line with the very
/// key comes first, then the longest pattern whose text before the "*" begins the key.
int FindPatternLine(const StringList& lines, std::string_view key);

}  // namespace quorvex
