#include "document/files/partial_texts.h"

#include <algorithm>

#include "core/log.h"
#include "core/text/strings.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kTexts = "Texts";
constexpr std::string_view kPartial = "Partial";

/// The size and time of a file, which a new name leaves as they are.
std::string MakeMark(const fs::path& file) {
  std::error_code error;
  const auto size = fs::file_size(file, error);
  const auto time = fs::last_write_time(file, error).time_since_epoch().count();
  return error ? std::string() : std::to_string(size) + '/' + std::to_string(time);
}

}  // namespace

void KeepAsPartialText(const fs::path& file) {
  constexpr std::size_t kMost = 500;
  std::vector<std::string> marks =
      SplitString(GetUserSet().profile.ReadText(kTexts, kPartial), ' ');
  if (marks.size() >= kMost) marks.erase(marks.begin());
  marks.push_back(MakeMark(file));
  const Result kept = GetUserSet().profile.WriteText(kTexts, kPartial, JoinStrings(marks, ' '));
  if (!kept) WriteLog("A part of a transcript may go out as the whole one. " + kept.reason());
}

PartialTexts::PartialTexts()
    : marks_(SplitString(GetUserSet().profile.ReadText(kTexts, kPartial), ' ')) {}

bool PartialTexts::Hold(const fs::path& file) const {
  const std::string mark = MakeMark(file);
  return !mark.empty() && std::ranges::count(marks_, mark) > 0;
}

}  // namespace quorvex
