#pragma once

#include <filesystem>

#include "dictionary/dix_registry.h"

namespace quorvex {

class DixList;

// Entries on their way from one dictionary to another. An entry that is moved leaves only after the
// other dictionary has it on the disk.

enum class Transfer { kCopy, kMove };

/// Says so when the file is the dictionary's own, under whatever name.
bool RefuseOwnFile(const CDixDoc& dictionary, const std::filesystem::path& file);

/// Adds the marked entries to a dictionary, which is made if there is none.
void WriteSelection(DixList& list, const std::filesystem::path& file, Transfer transfer,
                    DixRegistry& registry);

/// The clipboard of all dictionary windows is a dictionary of its own.
std::filesystem::path ClipboardDictionary();
void WriteSelectionToClipboard(DixList& list, Transfer transfer);

/// Deletes every key that the other dictionary has, whatever the texts.
void UnmergeDictionary(CDixDoc& dictionary, const std::filesystem::path& file,
                       DixRegistry& registry);

}  // namespace quorvex
