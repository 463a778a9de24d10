#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "core/net/json_value.h"

namespace quorvex {

/// The least that the program expects of a session server, without a network: sessions with
/// passwords, their users, and messages between those.
class SessionHub {
 public:
  using Deliver = std::function<void(const std::string& reply)>;

  /// The client's number. In sessions its id is "u" and that number.
  int Connect(Deliver deliver);
  void Receive(int client, std::string_view request);
  /// The connection is gone. A session waits for its host, who opens it again with its password.
  void Drop(int client);
  /// Sessions whose host is away end.
  void GiveUpOnHosts();
  /// As the server says it: without a sender.
  void Announce(const std::u16string& text);

  /// A message from one user to another is lost when this says so.
  std::function<bool()> loses;
  /// How many of each "msgtype" were sent.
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
