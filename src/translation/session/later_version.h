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

/// The last version of a transcript in whose place another copy has come that doesn't go on from
/// it. Its path is that of the backup copy. Null when the transcript has all that was done there.
std::shared_ptr<CEngDoc> ReadReplacedVersion(const CEngDoc& transcript);
/// The version from which the transcript and that one have come. Null when no backup copy is old
/// enough.
std::shared_ptr<CEngDoc> ReadCommonVersion(const CEngDoc& transcript, const CEngDoc& later);

/// To be called when the user has decided about them, or has put another text there herself.
void ForgetReplacedVersions(CEngDoc& transcript);

/// Redacts what is redacted in a later version. Where both have been merged, that is done, and the
/// transcript only keeps what may come again from the notes.
void RedactLike(const CEngDoc& later, CEngDoc& transcript, bool are_merged = false);
/// To be called before the notes bring back what the transcript lacks: they don't tell what was
/// redacted there. Redacts what was redacted later in the text that is there, too.
void TakeOverRedactions(CEngDoc& transcript, const CNoteDoc& notes, int first);

}  // namespace quorvex
