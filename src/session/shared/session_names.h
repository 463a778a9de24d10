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

/// The name that is suggested when a transcript is to be shared.
std::u16string SuggestSessionName(const CEngDoc& document);

/// Where a guest keeps its copy of the transcript; nothing when the name isn't valid.
std::optional<std::filesystem::path> GetSessionTranscriptPath(CUserSet& user,
                                                              const std::u16string& name);

struct ListedSession {
  std::u16string name;
  bool has_password = false;
};
/// The sessions of the server's list that have `flag`, one of the SessionFlags.
std::vector<ListedSession> ReadSessionList(const SessionMessage& list, int flag);

/// The id of this installation before the server: made up once, and kept in the profile.
std::u16string GetInstallationId(CUserSet& user);

}  // namespace quorvex
