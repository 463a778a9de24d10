#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace quorvex {

// What the program and the session server say to each other, as JSON.

/// The parameters or the data of a message. Numbers are decimal text, bytes Base64.
using SessionMessage = std::map<std::u16string, std::u16string, std::less<>>;

inline constexpr std::string_view kKeepAliveRequest = "{\"func\":\"connection_keepalive\"}\n";
/// Never sent: it is put among the replies when the server can't be reached.
inline constexpr std::string_view kLocalFailureReply =
    "{\"func\":\"connection_start\", \"status\":1}\n";

std::string BuildRequest(std::u16string_view name, const SessionMessage& parameters = {},
                         const SessionMessage* data = nullptr);
std::string BuildSessionCommand(const std::u16string& session, std::u16string_view command,
                                const SessionMessage* data);

struct ServiceReply {
  std::u16string request;
  bool ok = false;
  std::u16string error;
  std::u16string session;
  std::u16string command;
  SessionMessage data;
};
/// Nothing when the text is no reply.
std::optional<ServiceReply> ParseReply(std::string_view text);

}  // namespace quorvex
