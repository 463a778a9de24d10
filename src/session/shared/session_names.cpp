#include "session/shared/session_names.h"

#include <algorithm>
#include <random>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "session/shared/session_message.h"
#include "settings/user_set.h"

namespace quorvex {

bool IsValidSessionName(std::u16string_view name) {
  constexpr std::size_t kMostBytes = 200;  // leaves room for the endings of a job's files
  return !name.empty() && WideToUtf8(name).size() <= kMostBytes &&
         name.find_first_of(kInvalidInSessionName) == name.npos &&
         std::ranges::none_of(name, [](char16_t unit) { return unit < u' '; });
}

std::u16string SuggestSessionName(const CEngDoc& document) {
  const std::u16string name = Utf8ToWide(document.GetPath().stem().string());
  // Guests look for a recording of the session's name in a folder that all of them can reach.
  return document.user().IsNamedFolderDefined("WAVREC") ? name : u"ED-" + name;
}

std::optional<std::filesystem::path> GetSessionTranscriptPath(CUserSet& user,
                                                              const std::u16string& name) {
  if (!IsValidSessionName(name)) return {};
  return user.ResolveFolder("JOB") / (WideToUtf8(name) + ".qvx");
}

std::vector<ListedSession> ReadSessionList(const SessionMessage& list, int flag) {
  std::vector<ListedSession> sessions;
  for (const auto& [name, text] : list) {
    const int flags = WStringToInt(text);
    if (flags & flag) sessions.push_back({name, (flags & kSessionHasPassword) != 0});
  }
  return sessions;
}

std::u16string GetInstallationId(CUserSet& user) {
  constexpr std::string_view kKey = "LicenseId";
  constexpr int kBytes = 12;
  std::string id = user.profile.ReadText(Profile::kUserInfo, kKey);
  if (id.empty()) {
    std::random_device random;
    for (int i = 0; i < kBytes; ++i) id += ByteToHex(static_cast<std::uint8_t>(random()));
    // An id that can't be saved serves for this run.
    static_cast<void>(user.profile.WriteText(Profile::kUserInfo, kKey, id));
  }
  return StdStringToWString(id);
}

}  // namespace quorvex
