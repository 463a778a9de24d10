#include "realtime/jobs_on_air.h"

#include <filesystem>
#include <string>
#include <string_view>

#include "core/files/paths.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

constexpr std::string_view kSection = "Jobs On Air";
constexpr std::string_view kJobs = "Today";
constexpr char kNextJob = '\t';

struct JobOnAir {
  int begin;  ///< in milliseconds of the day
  std::filesystem::path path;
};

/// The times of a day on air in their order: it goes on behind midnight.
int CountOfDay(int time) { return (time + kDayMs - kEndOfDayOnAir) % kDayMs; }

/// The jobs of this day up to now. A clock that was set back has others behind that.
std::vector<JobOnAir> ListJobs() {
  std::vector<JobOnAir> jobs;
  const std::string text = GetUserSet().profile.ReadText(kSection, kJobs);
  if (!text.starts_with(DescribeDayOnAir())) return jobs;
  const int now = CountOfDay(GetTimeOfDayMs());
  for (const std::string& job : SplitString(text, kNextJob)) {
    const std::size_t path = job.find(' ');
    if (path == job.npos) continue;
    const int begin = StringToInt(job);
    if (CountOfDay(begin) <= now) jobs.push_back({begin, job.substr(path + 1)});
  }
  return jobs;
}

/// The job may have got another folder since.
bool IsSame(const std::filesystem::path& job, const std::filesystem::path& now) {
  return job == now || (job.filename() == now.filename() && !PathExists(job));
}

}  // namespace

void NoteJobOnAir(const CEngDoc& document) {
  std::vector<JobOnAir> jobs = ListJobs();
  const std::filesystem::path path = GetPathOnAir(document);
  if (jobs.empty() || jobs.back().path != path) jobs.push_back({GetTimeOfDayMs(), path});
  std::string text = DescribeDayOnAir();
  for (const JobOnAir& job : jobs) {
    text += kNextJob + IntToString(job.begin) + ' ' + PathText(job.path);
  }
  // A failure does little harm: corrections may take lines of another job along.
  static_cast<void>(GetUserSet().profile.WriteText(kSection, kJobs, text));
}

TimesOnAir FindTimesOnAir(const CEngDoc& document) {
  const std::filesystem::path path = GetPathOnAir(document);
  const std::vector<JobOnAir> jobs = ListJobs();
  TimesOnAir times;
  for (std::size_t i = 0; i < jobs.size(); ++i) {
    if (IsSame(jobs[i].path, path)) {
      if (!times.begin) times.begin = jobs[i].begin;
    } else if (i + 1 < jobs.size()) {
      times.of_others.emplace_back(jobs[i].begin, jobs[i + 1].begin);
    }
  }
  return times;
}

bool WasOtherJobOnAirSince(const CEngDoc& document, StrokeTime time) {
  const auto others = FindTimesOnAir(document).of_others;
  return !others.empty() && CountOfDay(TimeBytesToMs(time)) < CountOfDay(others.back().second);
}

}  // namespace quorvex
