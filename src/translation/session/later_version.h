#pragma once

#include <filesystem>
#include <memory>

namespace quorvex {

class CEngDoc;
class CNoteDoc;

/// The last version of the transcript at `path` that had text for strokes of its notes which it
/// lacks itself, since it has come back from somebody who got it earlier. The notes before `first`
/// are taken for known. Null when no backup copy knows more.
std::shared_ptr<CEngDoc> ReadLaterVersion(const std::filesystem::path& path,
                                          const CEngDoc& transcript, const CNoteDoc& notes,
                                          int first);

/// To be called before the notes bring back what the transcript lacks: they don't tell what was
/// redacted there. Redacts what was redacted later in the text that is there, too.
void TakeOverRedactions(CEngDoc& transcript, const CNoteDoc& notes, int first);

}  // namespace quorvex
