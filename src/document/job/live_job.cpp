#include "document/job/live_job.h"

#include <string>
#include <string_view>

#include "core/log.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr std::string_view kLiveJobs = "Live jobs";

std::string GetUserName() { return GetUserSet().user_file().stem().native(); }

}  // namespace

std::filesystem::path FindLiveJob() {
  return GetUserSet().profile.ReadText(kLiveJobs, GetUserName());
}

void KeepLiveJob(const std::filesystem::path& transcript) {
  const Result kept = GetUserSet().profile.WriteText(kLiveJobs, GetUserName(), transcript.native());
  if (!kept) WriteLog("After a crash, this job won't be offered. " + kept.reason());
}

}  // namespace quorvex
