#pragma once

#include <memory>

namespace quorvex {

class CEngDoc;
class HostLink;
class OutputLink;
class ProgramSessions;
struct OutputSession;

// The commands that open or join a session, with their questions to the user.

void OnShareDocument(ProgramSessions& sessions, CEngDoc& document);
void OnEditSharedDocument(ProgramSessions& sessions);
/// Sends one message after another, until the user cancels.
void OnSendMessage(ProgramSessions& sessions);

// These are called while a translation is starting, which must not wait. The user is asked
// afterwards.
std::unique_ptr<OutputLink> OpenOutputSession(ProgramSessions& sessions,
                                              const OutputSession& wanted);
/// Null when there is no connection to the server.
std::unique_ptr<HostLink> OpenWriterSession(ProgramSessions& sessions);

}  // namespace quorvex
