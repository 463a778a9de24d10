#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "dictionary/dix_doc.h"
#include "dictionary/dix_registry.h"

namespace quorvex {

struct DictionaryImport {
  LayoutId layout = kStandardLayout;  ///< of the steno in the file
  /// The strokes of a transcript become entries, the last text of an outline holds, and nobody is
  /// asked or told.
  bool is_lesson = false;
  /// What messages call the file, when it is only a step on the way from another one.
  std::filesystem::path origin = {};
};

/// Adds the entries of a file: one of our own dictionaries, version 8, RTF/CRE, SDF or text, by its
/// ending. What was left out or replaced is told in one message at the end. False when none came of
/// it; the user knows why.
bool ImportDictionary(CDixDoc& dictionary, const std::filesystem::path& file, DixRegistry& registry,
                      const DictionaryImport& options);

}  // namespace quorvex
