#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "dictionary/dix_doc.h"
#include "dictionary/dix_registry.h"

namespace quorvex {

struct DictionaryImport {
  LayoutId layout = kStandardLayout;  ///< of the steno in the file
  /// The file belongs to a lesson: the strokes of a transcript become entries, the last of several
  /// texts for an outline holds, and the user is neither asked nor told anything.
  bool is_lesson = false;
  /// The file that messages name, when the imported one was only made from it on the way.
  std::filesystem::path origin = {};
  /// With which the program had begun the dictionary. Those that another system's dictionary lacks
  /// write words between its own, so the user is asked whether they go.
  std::vector<DixEntry> first_entries = {};
};

/// Adds the entries of a file: one of our own dictionaries, version 8, RTF/CRE, SDF or text, by its
/// ending. One message at the end tells what was left out or replaced. False when nothing was
/// imported; the user knows why.
bool ImportDictionary(CDixDoc& dictionary, const std::filesystem::path& file, DixRegistry& registry,
                      const DictionaryImport& options);

}  // namespace quorvex
