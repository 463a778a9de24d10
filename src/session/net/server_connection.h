#pragma once

#include <functional>
#include <memory>
#include <string>

#include "session/net/message_ring.h"
#include "session/net/requests.h"
#include "session/net/service_options.h"

namespace quorvex {

class SocketLoop;

/// The program's one link to the session server, as the engine's thread sees it. No call waits.
class ServerConnection {
 public:
  using StatusCallback = std::function<void(bool connected)>;
  using SessionCallback = std::function<void(const ServiceReply& reply)>;

  ServerConnection();
  ~ServerConnection();

  void SetStatusCallback(StatusCallback callback) { on_status_ = std::move(callback); }
  void SetSessionCallback(SessionCallback callback) { on_session_ = std::move(callback); }

  /// `reply_arrived` is called on another thread, and may only see to it that ProcessReplies is
  /// called. Without a server's address nothing is started.
  void Start(ServiceOptions options, std::function<void()> reply_arrived);
  /// Ends the connection. Requests that are still queued have a second to leave.
  void Stop();
  /// The requests and replies, for whoever carries them in place of the network thread.
  ServiceChannel& channel() { return *channel_; }

  bool IsConnected() const { return channel_->connected; }
  bool IsMute() const { return channel_->is_mute; }
  bool IsSendRingFull() const { return channel_->requests.IsFull(); }
  bool IsSendBacklogged() const { return channel_->requests.HasBacklog(); }
  int CountWaiting() const { return channel_->requests.size(); }

  // These return false when the request could not be queued.

  bool QueueMessage(std::string request);
  bool SessionCheck(const std::u16string& session);
  bool SessionOpen(const std::u16string& session, const std::u16string& user,
                   const std::u16string& password, int flags);
  bool SessionCmd(const std::u16string& session, std::u16string_view command,
                  const SessionMessage* data = nullptr);

  /// Hands what has arrived to the callbacks. A flood is left for the next call.
  void ProcessReplies();

 private:
  bool SendSessionRequest(std::string request);

  const std::shared_ptr<ServiceChannel> channel_;
  std::unique_ptr<SocketLoop> socket_;
  StatusCallback on_status_;
  SessionCallback on_session_;
};

}  // namespace quorvex
