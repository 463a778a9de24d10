#include "windows/session/session_commands.h"

#include <optional>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "session/shared/session_links.h"
#include "session/shared/session_names.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/session.h"
#include "windows/frame/main_frame.h"
#include "windows/session/connection_dialog.h"
#include "windows/session/program_sessions.h"

namespace quorvex {
namespace {

struct ChosenSession {
  std::u16string name;
  std::u16string password;
};

std::optional<std::u16string> AskForWords(int prompt) {
  std::string text;
  if (!AskForName(prompt, text)) return {};
  return FromQtWide(NameToQt(text));
}

/// Lets the user choose a session and asks for its password if it has one. Nothing when cancelled.
std::optional<ChosenSession> ChooseSession(const SessionMessage& list, int flag) {
  const std::vector<ListedSession> listed = ReadSessionList(list, flag);
  std::vector<std::string> items = {"[Join a session not listed]"};
  for (const ListedSession& session : listed) items.push_back(NameFromQt(ToQt(session.name)));
  const int row = Prompts::Get().PickFromList(str::kChooseSession, items);
  if (row < 0) return {};

  const std::optional name = row == 0 ? AskForWords(str::kSessionName) : listed[row - 1].name;
  if (!name || name->empty()) return {};
  if (!IsValidSessionName(*name)) {
    ShowAlert(str::kInvalidCharacters, Buttons::kOk, std::u16string(kInvalidInSessionName));
    return {};
  }
  if (row > 0 && !listed[row - 1].has_password) return ChosenSession{*name, {}};
  const std::optional password = AskForWords(str::kPassword);
  if (!password) return {};
  return ChosenSession{*name, *password};
}

/// Asks the server for its sessions and the user for one of them, which is given to `join`; nothing
/// if the user cancels. False when there is no connection.
bool AskWhichSession(ProgramSessions& sessions, int flag,
                     std::function<void(const std::optional<ChosenSession>&)> join) {
  return sessions.service()->AskForList([&sessions, flag, join](const SessionMessage& list) {
    sessions.Later([list, flag, join] { join(ChooseSession(list, flag)); });
  });
}

/// Makes a new session for a document. An earlier one that has been closed is removed, together
/// with its password.
SharedSession& MakeSession(ProgramSessions& sessions, CEngDoc& document) {
  document.companions().Remove<SharedSession>();
  return document.companions().Add<SharedSession>(sessions.service());
}

void JoinSessionDocument(ProgramSessions& sessions, const ChosenSession& chosen) {
  const auto path = GetSessionTranscriptPath(GetUserSet(), chosen.name);
  if (!path) return;
  const auto open = DocumentRegistry::Get().transcripts.FindOpen(*path);
  // Joining replaces the paragraphs of the transcript by those of the host, so it must not be in
  // use.
  const bool is_in_use = open && (open->translation() || FindOpenSession(*open));
  if (is_in_use || sessions.service()->FindPeerByName(chosen.name)) {
    ShowAlert(str::kSessionTranscriptInUse, Buttons::kOk, chosen.name);
    return;
  }
  const bool is_new = !open && !PathExists(*path);
  ChildFrame* const window = sessions.frame().windows().Open(*path, DocumentKind::kTranscript);
  if (!window) return;
  if (is_new) sessions.NoteAsMadeForJoining(window->transcript()->GetPath());
  SharedSession& session = MakeSession(sessions, *window->transcript());
  session.SetPassword(chosen.password);
  session.Join(chosen.name, window->transcript(), !open);
}

/// Joins a session from which the strokes of a translation come. After a wrong password the user is
/// asked again, since no stroke can come without a session.
bool JoinStrokes(ProgramSessions& sessions, const std::weak_ptr<SharedSession>& writers) {
  const auto join = [&sessions, writers](const std::optional<ChosenSession>& chosen) {
    if (writers.expired()) return;  // the translation has ended meanwhile
    if (!chosen) return sessions.frame().StopTranslation();
    const std::shared_ptr<SharedSession> session = writers.lock();
    session->on_refused = [&sessions, writers] { JoinStrokes(sessions, writers); };
    session->SetPassword(chosen->password);
    session->Join(chosen->name, nullptr);
  };
  return AskWhichSession(sessions, kStrokeSession, join);
}

}  // namespace

void OnShareDocument(ProgramSessions& sessions, CEngDoc& document) {
  if (!sessions.service()->IsConnected()) {
    ShowAlert(str::kNoServerConnection);
    return;
  }
  SharedSession& session = MakeSession(sessions, document);
  session.SetName(SuggestSessionName(document));
  session.SetFlags(kTranscriptSession);
  if (sessions.EditSession(session)) session.Create(&document);
}

void OnEditSharedDocument(ProgramSessions& sessions) {
  const bool asked = AskWhichSession(sessions, kTranscriptSession, [&sessions](const auto& chosen) {
    if (chosen) JoinSessionDocument(sessions, *chosen);
  });
  if (!asked) ShowAlert(str::kNoServerConnection);
}

void OnSendMessage(ProgramSessions& sessions) {
  while (sessions.window().session()) {
    const std::u16string name = sessions.window().session()->GetName();
    const std::optional text = AskForWords(cmd::kSendMessage);
    if (!text) return;
    // The session may have ended while the user was typing. The message must not go to another one
    // then.
    SharedSession* const session = sessions.service()->FindPeerByName(name);
    if (!session) return sessions.service()->Report(*text + u" (not sent)");
    if (!text->empty()) session->SendChat(*text);
  }
}

std::unique_ptr<OutputLink> OpenOutputSession(ProgramSessions& sessions,
                                              const OutputSession& wanted) {
  const auto& take_global = sessions.frame().host().outputs()->host().take_peer_entry;
  auto link = std::make_unique<SessionOutputLink>(sessions.service(), wanted, take_global);
  sessions.Later(link->MakeOpener(
      [&sessions](SharedSession& session) { return sessions.EditSession(session); }));
  return link;
}

std::unique_ptr<HostLink> OpenWriterSession(ProgramSessions& sessions) {
  auto link = std::make_unique<SessionWriterLink>(sessions.service());
  if (!JoinStrokes(sessions, link->session())) return nullptr;
  return link;
}

}  // namespace quorvex
