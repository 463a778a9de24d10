#include "translation/session/emptied_copy.h"

#include <algorithm>
#include <vector>

#include "core/files/paths.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/files/case_files.h"
#include "document/files/earlier_jobs.h"
#include "document/files/job_files.h"
#include "document/files/named_recordings.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
#include "document/model/text_codes.h"
#include "document/notes/redacted_strokes.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The job that has all that was ever written in a transcript, also in its notes. A job whose text
/// was moved to a volume has the only ones.
fs::path FindOriginal(const CEngDoc& transcript) {
  const std::vector<fs::path> jobs =
      FindJobsCreatedAt(transcript.GetInfoString(DocInfoKey::kDateTime));
  const auto found = std::ranges::find_if(jobs, [&](const fs::path& job) {
    return !IsSameFile(job, transcript.GetPath()) && HasAllStrokesOf(job, transcript);
  });
  return found == jobs.end() ? fs::path() : *found;
}

void ForgetStrokes(CParagraph& paragraph) {
  for (int code = 0; (code = paragraph.text().FindCode(code, kStrokesCode)) != -1;) {
    const auto at = static_cast<std::size_t>(code);
    paragraph.EraseText(code, ReadCode(paragraph.GetText(), at).length);
  }
  paragraph.SetStrokes(0);
  paragraph.RemoveUnitsFrom(0);
}

/// From now on this is a job of its own, which begins today.
void ForgetOtherJob(const fs::path& original, CEngDoc& copy) {
  const auto& listed = copy.header().dictionaries;
  const bool has_its_words = !listed.empty() && listed.front().name == NameOwnDictionary(original);
  if (has_its_words) TakeOwnDictionary(copy);
  for (CParagraph* at = &copy.GetFirstParagraph(); at; at = at->Next()) ForgetStrokes(*at);
  for (const DocInfoKey key : {DocInfoKey::kNotesInText, DocInfoKey::kLiveState}) {
    copy.SetInfoString(key, {});
  }
  for (const std::u16string_view name : {kOthersRecording, kEarlierRecordings}) {
    copy.SetUserData(name, {});
  }
  copy.EditHeaderKeepingLayout().layout.time_start = 0;
  copy.SetInfoInt(DocInfoKey::kDateTime, GetUnixTime());
}

}  // namespace

fs::path BeginEmptiedCopy(const fs::path& transcript) {
  // Outside of the jobs, a copy uses the notes of its own job.
  const auto read = IsJob(transcript) ? ReadJobQuietly(transcript) : nullptr;
  if (!read || DocumentRegistry::Get().notes.FindOpen(GetNotesOfJob(transcript))) return {};
  read->SetPath(transcript);
  if (WasInterrupted(*read) || HasWordsOfStrokes(*read)) return {};
  const fs::path original = FindOriginal(*read);
  if (original.empty()) return {};
  auto& transcripts = DocumentRegistry::Get().transcripts;
  auto copy = transcripts.Open(transcript);
  if (!copy) return {};
  fs::path aside;
  // Others in a session count the strokes, too.
  if (!copy->IsSavingDisabled() && !copy->TakesLiveStrokes() && !copy->GetSendingSession()) {
    aside = PutAllAside(transcript, false);
    ForgetOtherJob(original, *copy);
    copy->Get<Saving>().Finish(false);
  }
  transcripts.Close(copy);
  return aside;
}

}  // namespace quorvex
