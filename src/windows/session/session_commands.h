#pragma once

#include <memory>

namespace quorvex {

class CEngDoc;
class HostLink;
class OutputLink;
class ProgramSessions;
struct OutputSession;

// The ways into a session, and what the user is asked on each.

void OnShareDocument(ProgramSessions& sessions, CEngDoc& document);
void OnEditSharedDocument(ProgramSessions& sessions);
/// Asks for one line after the other, until the user cancels.
void OnSendMessage(ProgramSessions& sessions);

// A translation is just starting, and must not wait: the user is asked afterwards.
std::unique_ptr<OutputLink> OpenOutputSession(ProgramSessions& sessions,
                                              const OutputSession& wanted);
/// None without a connection.
std::unique_ptr<HostLink> OpenWriterSession(ProgramSessions& sessions);

}  // namespace quorvex
