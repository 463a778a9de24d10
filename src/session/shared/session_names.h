#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "session/net/requests.h"

namespace quorvex {

class CEngDoc;
class CUserSet;

inline constexpr std::u16string_view kInvalidInSessionName = u"#<$+%>!'&*|{?\"=}/:\\@";

/// Whether a session may have this name, which becomes that of a file on every guest's computer.
bool IsValidSessionName(std::u16string_view name);

/// What is offered when a transcript is to be shared.
std::u16string SuggestSessionName(const CEngDoc& document);

/// Where a guest keeps its copy; nothing for a name that isn't valid.
std::optional<std::filesystem::path> GetSessionTranscriptPath(CUserSet& user,
                                                              const std::u16string& name);

struct ListedSession {
  std::u16string name;
  bool has_password = false;
};
/// Those of the server's list that have one of the SessionFlags.
std::vector<ListedSession> ReadSessionList(const SessionMessage& list, int flag);

/// What this installation calls itself before the server: made up once, and kept in the profile.
std::u16string GetInstallationId(CUserSet& user);

}  // namespace quorvex
