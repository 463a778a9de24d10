#include "jobs/reports/timekeeper.h"

#include <algorithm>
#include <map>
#include <optional>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/names_in_labels.h"
#include "jobs/reports/draft_transcript.h"

namespace quorvex {
namespace {

/// A paragraph that would last longer is followed by a recess, and doesn't count.
constexpr int kLongestParagraph = 30 * 60 * 1000;

/// Hours go on beyond a day: a report may cover a week.
std::u16string DurationText(std::int64_t milliseconds) {
  constexpr int kSixty = 60;
  const std::int64_t seconds = milliseconds / 1000;
  const std::int64_t hours = seconds / (kSixty * kSixty);
  return StdStringToWString((hours < 10 ? "0" : "") + IntToString(hours) + ':' +
                            FormatTwoDigits(static_cast<int>(seconds / kSixty % kSixty)) + ':' +
                            FormatTwoDigits(static_cast<int>(seconds % kSixty)));
}

/// When the paragraph begins, as a time of the day; 0 for one without a time.
int BeginOf(const CParagraph& paragraph) {
  return TimeBytesToMs(paragraph.CountEntries() > 0 ? paragraph.GetStrokeUnit(0).time
                                                    : paragraph.GetTimeStamp().time);
}

int EndOf(const CParagraph& paragraph) {
  const int strokes = paragraph.CountEntries();
  return strokes > 0 ? TimeBytesToMs(paragraph.GetStrokeUnit(strokes - 1).time)
                     : BeginOf(paragraph);
}

class Timekeeper {
 public:
  Timekeeper(const CUserSet& user, const ReportScope& scope, const std::vector<int>& formats)
      : user_(user), scope_(scope), formats_(formats) {}

  void Count(CEngDoc& document) {
    const bool has_by_lines = !user_.settings.document.sq_by_template.empty();
    const int speaker_format = has_by_lines ? kByLineSQFormat : kSpeakerFormat;
    for (CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
         paragraph = paragraph->Next()) {
      const CDocHandle at(document, *paragraph);
      if (paragraph->GetFormat() == speaker_format) {
        speaker_ = at.GetLabelText();
        group_ = FindSpeakerGroupInText(document, *speaker_);
      }
      if (!scope_.HoldsVolumeOf(at)) continue;
      if (paragraph->GetFormat() == speaker_format) TimeOf(*speaker_);
      if (IsTimed(*paragraph)) CountParagraph(*paragraph);
    }
  }

  std::vector<std::u16string> Report() {
    std::vector<std::u16string> lines;
    for (const Row& row : rows_) lines.push_back(row.name + DurationText(row.time));
    lines.push_back(u"Total: " + DurationText(total_));
    int group = 0;
    for (const std::string& name : user_.settings.edit.speaker_groups) {
      const std::int64_t time = groups_[group++];
      if (!name.empty()) lines.push_back(StdStringToWString(name) + u": " + DurationText(time));
    }
    return lines;
  }

 private:
  struct Row {
    std::u16string name;
    std::int64_t time = 0;
  };

  bool IsTimed(const CParagraph& paragraph) const {
    return std::ranges::count(formats_, paragraph.GetFormat()) > 0;
  }

  std::int64_t& TimeOf(const std::u16string& name) {
    const auto row = std::ranges::find(rows_, name, &Row::name);
    return row != rows_.end() ? row->time : rows_.emplace_back(Row{name}).time;
  }

  /// Adds the time of a paragraph, which lasts until the next one that is counted begins.
  void CountParagraph(const CParagraph& paragraph) {
    const int begin = BeginOf(paragraph) != 0 ? BeginOf(paragraph) : previous_end_;
    const CParagraph* next = paragraph.Next();
    // An index item or a page break takes no time and is no pause.
    while (next && next->IsPrintCommand()) next = next->Next();
    int end = next && IsTimed(*next) && BeginOf(*next) != 0 ? BeginOf(*next) : EndOf(paragraph);
    if (end == 0) end = begin;
    previous_end_ = end;
    if (begin == 0) return;
    // Times are those of a day, and a session may go on beyond midnight.
    const int lasted = end < begin ? end + kDayMs - begin : end - begin;
    const int duration = lasted > kLongestParagraph ? 0 : lasted;
    TimeOf(speaker_.value_or(u"Unknown:  ")) += duration;
    total_ += duration;
    if (speaker_) groups_[group_] += duration;
  }

  const CUserSet& user_;
  const ReportScope& scope_;
  const std::vector<int>& formats_;
  std::vector<Row> rows_;
  std::map<int, std::int64_t> groups_;
  std::int64_t total_ = 0;
  std::optional<std::u16string> speaker_;
  int group_ = 0;
  int previous_end_ = 0;
};

}  // namespace

std::vector<int> GetTimedFormats(const CUserSet& user) {
  const auto& stored = user.settings.document.time_keeper_pghs;
  if (!stored.empty()) return {stored.begin(), stored.end()};
  return {kQuestionFormat,     kAnswerFormat,        kSpeakerFormat,  kQuestionContinuation,
          kAnswerContinuation, kSpeakerContinuation, kByLineSQFormat, kByLineQSFormat};
}

std::vector<std::u16string> MakeTimekeeperReport(CEngDoc& document, const ReportScope& scope,
                                                 const std::vector<int>& formats) {
  Timekeeper keeper(document.user(), scope, formats);
  scope.ForEachTranscript(document, [&keeper](CEngDoc& counted) { keeper.Count(counted); });
  return keeper.Report();
}

void InsertTimekeeperReport(EditSession& edit, const std::vector<std::u16string>& report) {
  DraftTranscript draft(edit.document());
  for (const std::u16string& line : report) draft.AddParagraph(kFixedFormat, line);
  draft.AddParagraph(kFixedFormat);
  edit.Change([&] { draft.InsertAt(edit.cursor); });
}

}  // namespace quorvex
