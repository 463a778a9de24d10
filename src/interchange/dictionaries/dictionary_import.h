#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "dictionary/dix_doc.h"
#include "dictionary/dix_registry.h"

namespace quorvex {

struct DictionaryImport {
  LayoutId layout = kStandardLayout;  ///< of the steno in the file
  bool ask_about_trimming = true;
  bool ask_about_conflicts = true;  ///< else the last text of an outline holds
  /// What messages call the file, when it is only a step on the way from another one.
  std::filesystem::path origin = {};
};

/// Adds the entries of a file: one of our own dictionaries, version 8, RTF/CRE, SDF or text, by its
/// ending. False when none came of it; the user knows why.
bool ImportDictionary(CDixDoc& dictionary, const std::filesystem::path& file, DixRegistry& registry,
                      const DictionaryImport& options);

}  // namespace quorvex
