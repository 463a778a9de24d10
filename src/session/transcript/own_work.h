#pragma once

#include <vector>

#include "session/transcript/edit_delivery.h"

namespace quorvex {

class CEngDoc;
class SharedSession;

// The host's text takes the place of a guest's, but never unnoticed.

/// Says which edits the host has not taken, and shows the text as the user had it.
void TellOfRefusedEdits(const SharedSession& session, CEngDoc& document,
                        const std::vector<EditOutbox::Edit>& refused);

/// Notes that the host has all that this copy holds.
void RememberAsHostsText(const CEngDoc& document);
/// Whether nothing has been written in the copy since then. Never true of a job of the user's own
/// that merely has a session's name.
bool IsHostsText(const CEngDoc& document);

/// Puts the transcript beside its file and tells the user. False when that failed, which the user
/// has been told too.
bool KeepOwnText(const SharedSession& session, const CEngDoc& document);

}  // namespace quorvex
