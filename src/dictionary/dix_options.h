#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "dictionary/dix_entry.h"
#include "settings/rules/one_stroke_rule.h"

namespace quorvex {

class CUserSet;

/// The user's settings for dictionaries, and functions that code above them provides.
struct DixOptions {
  bool make_conflicts = false;  ///< "MakeConflicts": ask the user when steno would get another text
  bool compose = true;          ///< "IntegralTran": read unknown strokes by the one-stroke rules
  bool mark_composed = false;   ///< "PreSufUntrans": show composed words as untranslates
  std::vector<OneStrokeRule> one_stroke_rules;

  /// Reads a file of the older block format and keeps a copy of it where the user finds it again.
  /// Without this function such files are refused.
  std::function<bool(const std::filesystem::path& file, std::vector<DixEntry>& entries)>
      convert_old;

  /// The entries of the dictionary that comes with the program.
  std::function<std::vector<DixEntry>()> built_in;
};

/// The options by the present settings. The functions are left empty.
DixOptions MakeDixOptions(const CUserSet& user);

}  // namespace quorvex
