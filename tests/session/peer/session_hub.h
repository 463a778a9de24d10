#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "core/net/json_value.h"

namespace quorvex {

/// The least that the program expects of a session server, without a network: sessions with
/// passwords, their users, and the messages that these send each other.
class SessionHub {
 public:
  using Deliver = std::function<void(const std::string& reply)>;

  /// Returns the client's number. In sessions its id is "u" and this number.
  int Connect(Deliver deliver);
  void Receive(int client, std::string_view request);
  /// Handles a lost connection. The session stays open until its host opens it again with its
  /// password.
  void Drop(int client);
  /// Ends the sessions whose host is away.
  void GiveUpOnHosts();
  /// Sends a message of the server itself, which has no sender.
  void Announce(const std::u16string& text);

  /// Decides whether a message from one user to another is lost.
  std::function<bool()> loses;
  /// The number of messages sent, by their "msgtype".
  std::map<std::u16string, int> counts;

 private:
  struct Session {
    int flags = 0;
    std::u16string password;
    std::map<int, std::u16string> names;
    std::set<int> hosts;
  };
  using Object = JsonValue::Object;

  void Open(int client, const std::u16string& name, const JsonValue& data);
  void Command(int client, const std::u16string& name, const JsonValue& request);
  void Relay(int client, const std::u16string& name, const JsonValue& request);
  void Leave(int client, const std::u16string& name);
  void End(std::u16string name);
  void TellUsers(const std::u16string& name);
  void TellGuests(const std::u16string& name, const std::u16string& text);
  void Reply(int client, const std::u16string& request, const std::u16string& session,
             const std::u16string& error = {}, const std::u16string& command = {},
             const Object& data = {});

  std::map<int, Deliver> clients_;
  std::map<std::u16string, Session> sessions_;
  int last_client_ = 0;
};

}  // namespace quorvex
