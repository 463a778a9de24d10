#include "session/peer/session_hub.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

constexpr int kJoins = 2;
constexpr int kListed = 4;

std::u16string IdOf(int client) { return u"u" + IntToWideText(client); }

}  // namespace

int SessionHub::Connect(Deliver deliver) {
  clients_[++last_client_] = std::move(deliver);
  return last_client_;
}

void SessionHub::Reply(int client, const std::u16string& request, const std::u16string& session,
                       const std::u16string& error, const std::u16string& command,
                       const Object& data) {
  Object reply = {{u"func", request}, {u"status", error.empty() ? 0 : 1}, {u"sessionid", session}};
  if (!error.empty()) reply[u"err"] = error;
  if (!command.empty()) reply[u"cmd"] = command;
  if (!data.empty()) reply[u"data"] = data;
  clients_.at(client)(WideToUtf8(JsonValue(std::move(reply)).Stringify()));
}

void SessionHub::Receive(int client, std::string_view text) {
  const auto parsed = ParseJson(text);
  if (!parsed || !clients_.contains(client)) return;
  const JsonValue& request = *parsed;
  const std::u16string& func = request[u"func"].AsString();
  const std::u16string& name = request[u"sessionid"].AsString();
  if (func == u"connection_start") {
    Reply(client, func, {});
  } else if (func == u"session_check") {
    Reply(client, func, name, sessions_.contains(name) ? u"NAME_IN_USE" : u"");
  } else if (func == u"session_open") {
    Open(client, name, request[u"data"]);
  } else if (func == u"session_disconnect") {
    Leave(client, name);
  } else if (func == u"session_cmd") {
    Command(client, name, request);
  }
}

void SessionHub::Open(int client, const std::u16string& name, const JsonValue& data) {
  const int flags = WStringToInt(data[u"sessionflags"].AsString());
  const std::u16string& password = data[u"password"].AsString();
  if (!sessions_.contains(name)) {
    if (flags & kJoins) return Reply(client, u"session_open", name, u"NO_SUCH_SESSION");
    sessions_[name] = {flags, password, {}, {}};
  }
  Session& session = sessions_[name];
  if (password != session.password) return Reply(client, u"session_open", name, u"BAD_PASSWORD");
  std::u16string user = data[u"username"].AsString();
  while (ReplaceAllW(user, u"(host)", u"")) continue;
  if (!(flags & kJoins)) session.hosts.insert(client);
  session.names[client] = flags & kJoins ? user : user + u" (host)";
  Reply(client, u"session_open", name);
  TellUsers(name);
}

void SessionHub::Command(int client, const std::u16string& name, const JsonValue& request) {
  const std::u16string& command = request[u"cmd"].AsString();
  if (name == u"ALL_SESSIONS") {
    for (const auto& [each, session] : sessions_) {
      if (!session.hosts.contains(client)) continue;
      TellGuests(each, request[u"lag"].AsString() == u"1" ? u"HOST_LAGGING" : u"HOST_NORMAL");
    }
  } else if (command == u"list") {
    Object list;
    for (const auto& [each, session] : sessions_) {
      if (session.flags & kListed) list[each] = session.flags;
    }
    Reply(client, u"session_cmd", name, {}, command, list);
  } else if (!sessions_.contains(name) || !sessions_[name].names.contains(client)) {
    Reply(client, u"session_cmd", name, u"NOT_IN_THIS_SESSION", command);
  } else if (command == u"revoke" && sessions_[name].hosts.contains(client)) {
    Leave(WStringToInt((request[u"data"][u"licenseid"].AsString() + u' ').substr(1)), name);
  } else if (command == u"broadcast" || command == u"send") {
    Relay(client, name, request);
  }
}

void SessionHub::Relay(int client, const std::u16string& name, const JsonValue& request) {
  const std::u16string& command = request[u"cmd"].AsString();
  const std::u16string& recipient = request[u"data"][u"licenseid"].AsString();
  Object data = request[u"data"].AsObject();
  data[u"licenseid"] = IdOf(client);
  ++counts[request[u"data"][u"msgtype"].AsString()];
  const Session& session = sessions_[name];
  for (const auto& [other, other_name] : session.names) {
    const bool is_meant = command == u"broadcast"
                              ? other != client
                              : recipient == IdOf(other) || (recipient == u"SESSION_OWNER" &&
                                                             session.hosts.contains(other));
    if (is_meant && !(loses && loses())) Reply(other, u"session_cmd", name, {}, command, data);
  }
}

void SessionHub::Leave(int client, const std::u16string& name) {
  const auto found = sessions_.find(name);
  if (found == sessions_.end() || found->second.names.erase(client) == 0) return;
  Reply(client, u"session_disconnect", name, {}, u"session_disconnect");
  const bool was_last_host = found->second.hosts.erase(client) && found->second.hosts.empty();
  was_last_host ? End(name) : TellUsers(name);
}

void SessionHub::Drop(int client) {
  for (auto& [name, session] : sessions_) {
    session.hosts.erase(client);
    if (session.names.erase(client)) TellUsers(name);
  }
  clients_.erase(client);
}

void SessionHub::GiveUpOnHosts() {
  for (const auto& [name, session] : std::map(sessions_)) {
    if (session.hosts.empty()) End(name);
  }
}

void SessionHub::Announce(const std::u16string& text) {
  for (const auto& [name, session] : sessions_) TellGuests(name, text);
}

void SessionHub::End(std::u16string name) {
  TellGuests(name, u"HOST_DISCONNECTED");
  sessions_.erase(name);
}

void SessionHub::TellUsers(const std::u16string& name) {
  Object users;
  for (const auto& [client, user] : sessions_[name].names) users[IdOf(client)] = user;
  for (const auto& [client, user] : sessions_[name].names) {
    Reply(client, u"session_cmd", name, {}, u"users", users);
  }
}

void SessionHub::TellGuests(const std::u16string& name, const std::u16string& text) {
  for (const auto& [client, user] : sessions_[name].names) {
    if (sessions_[name].hosts.contains(client)) continue;
    Reply(client, u"session_cmd", name, {}, u"broadcast", {{u"message", text}});
  }
}

}  // namespace quorvex
