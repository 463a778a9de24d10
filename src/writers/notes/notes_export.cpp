#include "writers/notes/notes_export.h"

#include <algorithm>
#include <functional>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "string_ids/core.h"
#include "writers/notes/tape_text.h"

namespace quorvex {
namespace {

/// Writes the times of one kind, leaving out the leading fields that a reader knows already.
class RtfTimes {
 public:
  explicit RtfTimes(std::string_view word) : word_(word) {}

  std::string Group(const StrokeTime& time) {
    const std::string whole = std::to_string(time.hour) + ':' + std::to_string(time.minute) + ':' +
                              std::to_string(time.second) + ':' +
                              std::to_string(HundredthsToFrames(time.hundredths));
    if (whole == known_) return {};
    std::size_t same = 0;
    for (std::size_t i = 0; i < std::min(whole.size(), known_.size()) && whole[i] == known_[i];
         ++i) {
      if (whole[i] == ':') same = i + 1;
    }
    const std::string changed = whole.substr(same);
    if (changed == kNoTime) {
      if (known_.empty()) known_ = whole;
      return {};
    }
    known_ = whole;
    return "{\\*\\" + word_ + ' ' + changed + '}';
  }

 private:
  static constexpr std::string_view kNoTime = "0:0:0:0";

  std::string word_;
  std::string known_;
};

using NextLine = std::function<bool(std::string& line)>;

/// Writes all lines into the file. When the user cancels, `cancelled` tells it, and the result is
/// no failure.
Result WriteAll(FileReplacement& file, int count, const NextLine& next, bool& cancelled) {
  constexpr int kLinesAtATime = 1024;
  const auto progress = StartProgress(cmd::kExportFile, str::kExporting);
  progress->SetRange(0, count);
  for (int done = 0; done < count;) {
    cancelled = !progress->Advance(done);
    if (cancelled) return Result::Ok();
    std::string piece;
    for (const int end = std::min(done + kLinesAtATime, count); done < end; ++done) {
      std::string line;
      if (!next(line)) return Result::Failure("The notes could not be read.");
      piece += line + "\r\n";
    }
    if (!file.Write(piece)) break;
  }
  return file.Commit();
}

bool WriteLines(const std::filesystem::path& path, int count, const NextLine& next) {
  FileReplacement file(path);
  if (!file.Write({})) {
    ShowAlert(str::kFileDidNotOpen, Buttons::kOk, PathText(path));
    return false;
  }
  bool cancelled = false;
  const Result written = WriteAll(file, count, next, cancelled);
  ShowExceptionMessage("", written);
  return written && !cancelled;
}

}  // namespace

NoteLines::NoteLines(const CNoteDoc& notes, const NotesColumns& columns, int time_size,
                     StrokeDictionary* dictionary)
    : notes_(notes),
      columns_(columns),
      time_size_(time_size),
      dictionary_(dictionary),
      count_(notes.GetStrokeCount()) {}

bool NoteLines::Next(std::string& line) {
  TimedStroke stroke;
  if (next_ == count_ || !notes_.ReadStroke(next_, stroke)) return false;
  line = ToTapeLine(stroke.stroke);
  if (columns_.absolute_timecodes) line += ' ' + FormatClockTime(stroke.time, time_size_);
  if (columns_.relative_timecodes) line += ' ' + FormatTimecode(ShownElapsed(stroke.milliseconds));
  if (columns_.translation) line += ' ' + Translation(stroke.stroke);
  ++next_;
  return true;
}

std::string NoteLines::Translation(const StenoStroke& stroke) {
  if (dictionary_ == nullptr) return StrokeToStenoText(stroke, StenoForm::kPhonetic);
  bool from_job = false;
  std::string text = notes_.TranslationAt(next_, covered_, from_job, *dictionary_);
  if (covered_ == 0) return ' ' + StrokeToStenoText(stroke, StenoForm::kPhonetic);
  // A second line would be read back as a stroke.
  std::ranges::replace_if(
      text, [](unsigned char c) { return c < ' '; }, ' ');
  return text;
}

int NoteLines::Width() const {
  constexpr std::string_view kTape = " #STKPWHRAO*EUFRPBLGTSDZ";
  constexpr std::string_view kTime = " 00:00:00:00";
  constexpr std::string_view kText = " AAAAAAAAAAAAAAAAAAAA";
  constexpr std::size_t kBeforeTape = 2;
  constexpr StrokeTime kWidestTime{22, 0, 0, 0};
  TimedStroke first;
  notes_.ReadStroke(0, first);
  std::size_t width = std::max(kTape.size(), kBeforeTape + ToTapeLine(first.stroke).size());
  if (columns_.absolute_timecodes) {
    width += std::max(kTime.size(), 1 + FormatClockTime(kWidestTime, time_size_).size());
  }
  if (columns_.relative_timecodes) width += kTime.size();
  if (columns_.translation) width += kText.size();
  return static_cast<int>(width);
}

bool ExportNotesAsText(NoteLines lines, const std::filesystem::path& path) {
  return WriteLines(path, lines.count(), [&lines](std::string& line) { return lines.Next(line); });
}

bool ExportNotesAsRtf(const CNoteDoc& notes, const std::filesystem::path& path) {
  RtfTimes times_of_day("cxt");
  RtfTimes elapsed_times("cxe");
  int next = 0;
  return WriteLines(path, notes.GetStrokeCount(), [&](std::string& line) {
    TimedStroke stroke;
    if (!notes.ReadStroke(next++, stroke)) return false;
    line = "{\\*\\cxs " + StrokeToStenoText(stroke.stroke) + '}' + times_of_day.Group(stroke.time) +
           elapsed_times.Group(MsToTimeBytes(std::max(stroke.milliseconds, 0)));
    return true;
  });
}

}  // namespace quorvex
