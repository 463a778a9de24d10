#pragma once

#include <filesystem>

#include "dictionary/dix_registry.h"

namespace quorvex {

class DixList;

// Copies or moves entries to another dictionary. A moved entry is only deleted here once the other
// dictionary has it on the disk.

enum class Transfer { kCopy, kMove };

/// True, with a message to the user, when the file is that of the dictionary itself, even under
/// another name.
bool RefuseOwnFile(const CDixDoc& dictionary, const std::filesystem::path& file);

/// Adds the marked entries to the dictionary in `file`, which is made if it doesn't exist.
void WriteSelection(DixList& list, const std::filesystem::path& file, Transfer transfer,
                    DixRegistry& registry);

/// The dictionary file in which all dictionary windows keep their clipboard.
std::filesystem::path ClipboardDictionary();
void WriteSelectionToClipboard(DixList& list, Transfer transfer);

/// Deletes every entry whose key the other dictionary has, even if its text is another one.
void UnmergeDictionary(CDixDoc& dictionary, const std::filesystem::path& file,
                       DixRegistry& registry);

}  // namespace quorvex
