#pragma once

namespace quorvex {

class CEngDoc;

/// A transcript that has come back from somebody who got it earlier lacks the later sittings. Takes
/// them from the version whose place it has taken, with all that was typed and corrected there and
/// with who was named, if the user wants that. False, without any change, when they have to come
/// from the notes. The user is told if corrections stay behind because of that.
bool TakeLaterSittings(CEngDoc& transcript);

/// To be called when a transcript has been opened whose notes have nothing more. If an earlier copy
/// has taken the place of a later version, the user is offered what was corrected or written there
/// since. Where both have changed the same words, those of the copy stay, and she is told.
void OfferLaterVersion(CEngDoc& transcript);

}  // namespace quorvex
