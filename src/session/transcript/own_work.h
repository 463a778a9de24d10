#pragma once

#include <vector>

#include "session/transcript/edit_delivery.h"

namespace quorvex {

class CEngDoc;
class SharedSession;

// When a guest's text gives way to the host's, the user is told and nothing is lost.

/// Says which edits the host has not taken, and shows the text as the user had it.
void TellOfRefusedEdits(const SharedSession& session, CEngDoc& document,
                        const std::vector<EditOutbox::Edit>& refused);

/// Notes that the host has all that this copy holds.
void RememberAsHostsText(const CEngDoc& document);
/// Whether nothing has been written in the copy since then. Never true of a job of the user's own
/// that merely has a session's name.
bool IsHostsText(const CEngDoc& document);

/// Saves the transcript under a new name beside its file and tells the user, also whether the edits
/// in which it differs are on their way. False when that failed; the user has been told that, too.
bool KeepOwnText(const SharedSession& session, const CEngDoc& document, bool is_on_its_way);

}  // namespace quorvex
