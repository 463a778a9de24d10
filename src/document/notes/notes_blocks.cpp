#include "document/notes/notes_blocks.h"

#include <algorithm>
#include <array>

#include "command_ids.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "document/model/redaction.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"
#include "string_ids/notes.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Strokes of a job with another recording have no place in this one's.
bool HaveOtherSound(const fs::path& source, const fs::path& target) {
  return std::ranges::all_of(std::array{source, target}, [](const fs::path& notes) {
    return PathExists(FindFileOfJob(GetTranscriptOf(notes), "WAVPLAY", ".wav"));
  });
}

bool CopyStrokes(const CNoteDoc& source, int first, int end, CNoteDoc& target,
                 std::unique_ptr<Progress> progress) {
  constexpr int kStrokesAtATime = 4096;
  progress->SetRange(first, end);
  const bool have_other_sound = HaveOtherSound(source.path(), target.path());
  Result result;
  for (int at = first; result && at < end; at += kStrokesAtATime) {
    if (!progress->Advance(at)) return false;
    const int count = std::min(kStrokesAtATime, end - at);
    std::vector<TimedStroke> strokes = source.ReadStrokes(at, count);
    for (TimedStroke& stroke : strokes) {
      stroke.stroke.flags |= kReadIn;
      if (have_other_sound) stroke.milliseconds = LeaveSound(stroke.milliseconds);
      if (IsKeptForJob(stroke)) stroke.stroke.flags &= ~kChosenMode;  // that was another job
    }
    // Nobody knows whether the one who spoke last before them goes on. The mark also tells where
    // they come from (`FindSources`).
    const bool follows_others = first > 0 || target.GetStrokeCount() > 0;
    if (at == first && !strokes.empty() && follows_others) {
      strokes.front().stroke.flags |= kBehindGap;
    }
    result = std::ssize(strokes) == count
                 ? target.AppendStrokes(strokes)
                 : Result::Failure(PathText(source.path()) + " could not be read.");
  }
  progress = nullptr;
  if (!result) ShowAlert(str::kNotAllStrokesCopied, Buttons::kOk, result.reason());
  return static_cast<bool>(result);
}

bool TranscriptHidesAnything(const fs::path& path) {
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(path)) {
    return HidesAnything(*open);
  }
  std::string file;
  TranscriptData data;
  if (!ReadWholeFile(path, file) || !ReadTranscript(file, data)) return false;
  CEngDoc transcript;
  LoadSnapshot(transcript, std::move(data));
  return HidesAnything(transcript);
}

}  // namespace

bool WriteMarkedStrokes(NoteTape& tape, const fs::path& path) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto target = open.Open(path);
  if (!target) return false;
  const int end = std::min(tape.last_marked() + 1, tape.notes().GetStrokeCount());
  const bool copied = CopyStrokes(tape.notes(), tape.first_marked(), end, *target,
                                  StartProgress(cmd::kWriteBlock, str::kExtractingNotes));
  open.Close(target);
  if (copied) {
    tape.top_stroke = tape.cursor;
    tape.Unmark();
  }
  return copied;
}

bool AppendNotesFile(CNoteDoc& notes, const fs::path& path) {
  if (!IsRegularFile(path)) {
    ShowAlert(str::kFileDidNotOpen, Buttons::kOk, PathText(path));
    return false;
  }
  if (std::error_code ignored; fs::equivalent(path, notes.path(), ignored)) {
    ShowAlert(str::kReadIntoItself);
    return false;
  }
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto source = open.Open(path);
  if (!source) return false;
  const bool copied = CopyStrokes(*source, 0, source->GetStrokeCount(), notes,
                                  StartProgress(cmd::kOpenNotes, str::kImporting));
  open.Close(source);
  return copied;
}

fs::path GetNotesClipboard() { return GetTempEnvironmentFolder() / "$clipbrd.not"; }

bool CopyMarkedStrokes(NoteTape& tape) {
  DeleteFileForced(GetNotesClipboard());
  if (WriteMarkedStrokes(tape, GetNotesClipboard())) return true;
  DeleteFileForced(GetNotesClipboard());  // a part must not be pasted for the whole
  return false;
}

bool MayGoOut(const fs::path& notes) {
  return !TranscriptHidesAnything(GetTranscriptOf(notes)) ||
         ShowAlert(str::kNotesHoldRedacted, Buttons::kYesNoSafe, PathText(notes.filename())) ==
             Answer::kYes;
}

fs::path GetJobDictionaryOf(const CNoteDoc& notes) {
  CUserSet& user = GetUserSet();
  const EditSettings& edit = user.settings.edit;
  if (edit.use_master_job && !edit.dictionaries.empty() && !edit.dictionaries[0].name.empty()) {
    return user.ResolveFolder("DIXJOB", SetFileExtension(edit.dictionaries[0].name, "dix"));
  }
  const fs::path own = GetTranscriptOf(notes.path()).replace_extension(".dix");
  const fs::path among_jobs = GetDictionaryFolder(0) / own.filename();
  return PathExists(among_jobs) ? among_jobs : own;
}

}  // namespace quorvex
