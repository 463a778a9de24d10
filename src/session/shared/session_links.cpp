#include "session/shared/session_links.h"

#include <vector>

#include "core/files/path_text.h"
#include "core/post.h"
#include "core/text/code_page.h"
#include "writers/links/packet_link.h"

namespace quorvex {

namespace {

std::vector<SharedSession*>& StrokeOutputs() {
  static std::vector<SharedSession*> sessions;
  return sessions;
}

}  // namespace

// An output ---------------------------------------------------------------------------------------

SessionOutputLink::SessionOutputLink(std::shared_ptr<SessionService> service,
                                     const OutputSession& wanted,
                                     std::function<void(std::string_view)> take_global)
    : receiver_("session " + wanted.name), shared_(std::make_shared<Shared>(std::move(service))) {
  SharedSession& session = shared_->session;
  session.SetName(Utf8ToWide(NameFromText(wanted.name)));
  session.SetFlags(wanted.flags);
  if (!(wanted.flags & kStrokeSession)) return;
  StrokeOutputs().push_back(&session);
  if (!take_global) return;
  // Defining a global takes time and may ask the user, so it waits until the message is handled.
  session.on_global = [take_global](std::string packet) {
    Post::Get().Send([take_global, packet] { take_global(packet); });
  };
}

SessionOutputLink::~SessionOutputLink() {
  std::erase(StrokeOutputs(), &shared_->session);
  shared_->session.Close();
}

std::function<void()> SessionOutputLink::MakeOpener(Edit edit) const {
  return [weak = std::weak_ptr(shared_), edit] {
    const std::shared_ptr<Shared> shared = weak.lock();
    if (!shared) return;
    const bool is_wanted = edit(shared->session);
    shared->was_asked = true;
    const bool link_lives = shared.use_count() > 1;
    if (is_wanted && link_lives) shared->session.Create(nullptr);
  };
}

OutputLink::State SessionOutputLink::state() const {
  if (shared_->session.IsOnline()) return State::kConnected;
  return shared_->was_asked && !shared_->session.IsOpen() ? State::kEnded : State::kConnecting;
}

std::string SessionOutputLink::DescribeFailure() const {
  if (!shared_->session.IsOpen()) return "the session is not open";
  return shared_->session.service().IsConnected() ? "" : "no connection to the server";
}

bool SessionOutputLink::Send(std::string_view bytes) {
  if (!shared_->session.IsOnline()) return false;
  shared_->session.stream().AppendStream(bytes);
  Flush();
  return true;
}

void SessionOutputLink::SendGlobal(std::string_view packet) {
  for (SharedSession* const session : StrokeOutputs()) {
    if (session->CanSend()) return session->SendGlobal(packet);
  }
}

// A writer ----------------------------------------------------------------------------------------

SessionWriterLink::SessionWriterLink(std::shared_ptr<SessionService> service)
    : session_(std::make_shared<SharedSession>(std::move(service))) {
  const auto passing = [this](int command) {
    return [weak = std::weak_ptr(handler_), command](std::string packet) {
      Post::Get().Send([weak, command, packet] {
        if (const auto handler = weak.lock(); handler && *handler) (*handler)(command, packet);
      });
    };
  };
  session_->stream().on_strokes = passing(CEdSocket::kStroke);
  session_->on_global = passing(CEdSocket::kEntry);
}

bool SessionWriterLink::SendCommand(int command, std::string payload) {
  if (command != CEdSocket::kEntry || !session_->CanSend()) return false;
  session_->SendGlobal(payload);
  return true;
}

}  // namespace quorvex
