#include "session/net/server_connection.h"

#include "core/log.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "session/net/socket_loop.h"

namespace quorvex {

using namespace std::chrono_literals;

ServerConnection::ServerConnection() : channel_(std::make_shared<ServiceChannel>()) {}

ServerConnection::~ServerConnection() = default;

void ServerConnection::Start(ServiceOptions options, std::function<void()> reply_arrived) {
  if (socket_ || options.server.empty()) return;
  WriteLog("Open server connection");
  socket_ = std::make_unique<SocketLoop>(channel_, std::move(options), std::move(reply_arrived));
  WriteLog("Server connection opened");
}

void ServerConnection::Stop() { socket_.reset(); }

bool ServerConnection::QueueMessage(std::string request) {
  if (!IsConnected()) return false;
  if (!channel_->requests.Push(std::move(request))) {
    WriteLog("send buffer full");
    return false;
  }
  if (socket_) socket_->Wake();
  return true;
}

bool ServerConnection::SendSessionRequest(std::string request) {
  const bool queued = QueueMessage(std::move(request));
  if (!queued) WriteLog("Failed to send session message");
  return queued;
}

bool ServerConnection::SessionCheck(const std::u16string& session) {
  return SendSessionRequest(BuildRequest(u"session_check", {{u"sessionid", session}}));
}

bool ServerConnection::SessionOpen(const std::u16string& session, const std::u16string& user,
                                   const std::u16string& password, int flags) {
  const SessionMessage data = {
      {u"sessionflags", IntToWideText(flags)}, {u"username", user}, {u"password", password}};
  return SendSessionRequest(BuildRequest(u"session_open", {{u"sessionid", session}}, &data));
}

bool ServerConnection::SessionCmd(const std::u16string& session, std::u16string_view command,
                                  const SessionMessage* data) {
  return SendSessionRequest(BuildSessionCommand(session, command, data));
}

void ServerConnection::ProcessReplies() {
  // However many messages come, the strokes must not wait for them.
  constexpr auto kLongest = 5ms;
  const auto end = Clock::Get().Steady() + kLongest;
  constexpr int kInOneCall = 256;
  std::string text;
  for (int count = 0;
       count < kInOneCall && Clock::Get().Steady() < end && channel_->replies.Pop(text); ++count) {
    if (socket_) socket_->Wake();
    const std::optional<ServiceReply> reply = ParseReply(text);
    if (!reply) continue;
    if (reply->request == u"connection_start") {
      if (on_status_) on_status_(reply->ok);
    } else if (on_session_) {
      on_session_(*reply);
    }
  }
}

}  // namespace quorvex
