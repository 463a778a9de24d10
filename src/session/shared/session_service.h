#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "session/net/server_connection.h"
#include "session/shared/entry_offers.h"
#include "session/shared/sharing_host.h"
#include "session/shared/stream_ends.h"

namespace quorvex {

class CUserSet;

/// Runs the program's sessions over one connection to the server: hands each reply to its session,
/// and tells all of them when the connection breaks or comes back. Every session keeps this alive.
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
  /// The id of this installation before the server.
  std::u16string own_id;
  /// Dictionary entries that guests have offered and the user hasn't answered yet.
  EntryOffers entry_offers;
  StreamEnds stream_ends;

  using Sessions = std::map<std::u16string, SharedSession*>;
  /// The open sessions, by name.
  const Sessions& sessions() const { return sessions_; }
  SharedSession* FindPeerByName(const std::u16string& name) const;

  /// Asks the server for the public sessions. `take` gets their names and flags; like the functions
  /// of SharingHost, it may neither wait for the user nor close a document. When the connection
  /// breaks first, the list is asked for again.
  bool AskForList(std::function<void(const SessionMessage& list)> take);

  /// Shows a grey line among the server's messages.
  void Report(const std::u16string& text) const;

 private:
  friend class SharedSession;  // enters and leaves `sessions_`, and fills the next one

  void OnStatus(bool connected);
  void OnSessionReply(const ServiceReply& reply);
  void OnCommandReply(const ServiceReply& reply, SharedSession* session);
  void ForEachSession(const std::function<void(SharedSession&)>& action);
  /// Sends what closed sessions still had to say.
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
