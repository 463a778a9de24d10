#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "session/net/server_connection.h"
#include "session/shared/sharing_host.h"
#include "session/shared/entry_offers.h"

namespace quorvex {

class CUserSet;

/// The program's sessions on its one connection: who gets which reply, and what follows when the
/// connection breaks and comes back. Every session keeps it alive.
class SessionService {
 public:
  SessionService(const CUserSet& user, SharingHost& host);
  SessionService(const SessionService&) = delete;
  SessionService& operator=(const SessionService&) = delete;

  /// Closes all sessions and the connection. The host isn't called any more.
  void Stop();

  /// Handles what has arrived and sends what is due. To be called all the time.
  void Pump();

  ServerConnection& connection() { return connection_; }
  bool IsConnected() const { return connection_.IsConnected(); }
  const CUserSet& user() const { return user_; }
  SharingHost& host() const { return *host_; }
  /// What this installation calls itself.
  std::u16string own_id;
  /// Of guests, until the user has answered them.
  EntryOffers entry_offers;

  using Sessions = std::map<std::u16string, SharedSession*>;
  /// The open ones, by name.
  const Sessions& sessions() const { return sessions_; }
  SharedSession* FindPeerByName(const std::u16string& name) const;

  /// `take` gets the public sessions and their flags, under the same rules as the host's calls.
  /// When the connection breaks first, the list is asked for again.
  bool AskForList(std::function<void(const SessionMessage& list)> take);

  /// A grey line among the server's messages.
  void Report(const std::u16string& text) const;

 private:
  friend class SharedSession;  // comes and goes

  void OnStatus(bool connected);
  void OnSessionReply(const ServiceReply& reply);
  void OnCommandReply(const ServiceReply& reply, SharedSession* session);
  void ForEachSession(const std::function<void(SharedSession&)>& action);
  /// What a session that has closed had yet to say.
  void SendLastWords();

  const CUserSet& user_;
  SharingHost* host_;
  ServerConnection connection_;
  Sessions sessions_;
  std::deque<std::string> last_words_;
  std::deque<std::function<void(const SessionMessage&)>> list_takers_;
  bool is_pumping_ = false;
  std::chrono::steady_clock::time_point next_look_at_offers_;
};

}  // namespace quorvex
