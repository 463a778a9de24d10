#include "editor/listening/dictated_jobs.h"

#include <algorithm>

#include "audio/speech/sp_engine.h"
#include "core/files/paths.h"
#include "document/files/job_files.h"
#include "document/files/notes_owner.h"
#include "document/files/transcript_file.h"
#include "document/model/stroke_identity.h"

namespace quorvex {

namespace fs = std::filesystem;

CEngDoc* DictatedJobs::Find(const ParagraphUnit& stroke) {
  const std::string wanted = IdentifyStroke(stroke);
  const auto has_it = [&wanted](const Job& job) { return job.strokes.contains(wanted); };
  const auto known = std::ranges::find_if(jobs_, has_it);
  if (known != jobs_.end()) return known->document.get();
  if (unknown_.contains(wanted)) return nullptr;

  for (const fs::path& notes : ListOtherNotes(GetNotesOfJob(document_.GetPath()))) {
    const fs::path transcript = GetTranscriptOf(notes);
    if (std::ranges::count(jobs_, notes, &Job::notes) > 0) continue;
    Job job{notes, {}, std::make_unique<CEngDoc>(document_.user())};
    job.document->SetPath(transcript);
    if (!PathExists(GetSpeechFile(*job.document))) continue;
    for (const TimedStroke& each : ReadNotesFile(notes)) {
      job.strokes.insert(IdentifyStroke(ParagraphUnit(each)));
    }
    TranscriptData data;
    if (!has_it(job) || !ReadTranscriptHeader(transcript, data)) continue;
    job.document->EditHeader().time_positions = std::move(data.header.time_positions);
    return jobs_.emplace_back(std::move(job)).document.get();
  }
  unknown_.insert(wanted);
  return nullptr;
}

}  // namespace quorvex
