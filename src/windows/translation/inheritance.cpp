#include "windows/translation/inheritance.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/document_registry.h"
#include "document/files/backup_copies.h"
#include "document/files/job_files.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/model/speakers.h"
#include "document/notes/notes_blocks.h"
#include "settings/user_set.h"
#include "string_ids/translation.h"
#include "translation/blocks/quiet_reading.h"
#include "windows/translation/translation_choice.h"
#include "writers/notes/stroke_places.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::vector<TimedStroke> ReadStrokes(const fs::path& path) {
  auto notes = PathExists(path) ? DocumentRegistry::Get().notes.Open(path) : nullptr;
  if (!notes) return {};
  std::vector<TimedStroke> strokes = notes->ReadStrokes(0, notes->GetStrokeCount());
  DocumentRegistry::Get().notes.Close(notes);
  return strokes;
}

/// Whether most strokes of a transcript are in the notes, or the other way round. An earlier job
/// may have had the same name.
bool IsOfNotes(const CEngDoc& transcript, const std::vector<TimedStroke>& notes) {
  std::vector<TimedStroke> strokes;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) strokes.push_back(unit.ToStroke());
  }
  const std::size_t shared = FindPlaces(strokes, notes).known.size();
  return shared > 0 && 2 * shared >= std::min(strokes.size(), notes.size());
}

/// The notes from which the text comes again. Before realtime goes on, these are the job's own.
fs::path GetTranslatedNotes(const TranslationChoice& choice) {
  return choice.mode == TranslationMode::kRealtime ? GetNotesOfJob(choice.text) : choice.notes;
}

/// Whether the notes tell a new translation which words to redact. What a machine sends again has
/// other times, and not every machine says which strokes these are.
bool TellRedacted(const TranslationChoice& choice, const RedactedStrokes& redacted) {
  const fs::path path = GetTranslatedNotes(choice);
  // Otherwise nothing comes of the translation.
  if (!PathExists(path)) return choice.mode != TranslationMode::kRealtime;
  auto notes = DocumentRegistry::Get().notes.Open(path);
  const bool are_found = notes && redacted.AreIn(*notes);
  DocumentRegistry::Get().notes.Close(notes);
  return are_found;
}

}  // namespace

std::shared_ptr<CEngDoc> ReadJobOfNotes(const fs::path& notes) {
  const fs::path path = GetTranscriptOf(notes);
  if (auto transcript = ReadQuietly(path)) return transcript;
  const std::vector<TimedStroke> strokes = ReadStrokes(notes);
  for (const auto& copy : BackupCopies(GetUserSet().ResolveFolder("BACKUP"), path, {}).Find()) {
    auto transcript = copy.is_certain ? ReadQuietly(copy.file) : nullptr;
    if (transcript && IsOfNotes(*transcript, strokes)) return transcript;
  }
  return nullptr;
}

bool Inheritance::ReadReplaced(const TranslationChoice& choice) {
  auto transcript = OpenForReading(choice.text);
  if (!transcript) return true;
  interrupted_session_ = FindLiveSwitches(*transcript);
  Read(*transcript);
  CloseAfterReading(transcript);
  return redacted_->IsEmpty() || TellRedacted(choice, *redacted_) ||
         ShowAlert(str::kRetranslationOpensRedacted, Buttons::kYesNoSafe) == Answer::kYes;
}

void Inheritance::ReadJob(const TranslationChoice& choice) {
  if (header_ || choice.mode == TranslationMode::kRealtime) return;
  if (const auto job = ReadJobOfNotes(choice.notes)) Read(*job);
}

void Inheritance::Read(const CEngDoc& transcript) {
  header_ = transcript.header();
  redacted_.emplace(transcript).Follow(transcript);
}

void Inheritance::PassOn(CEngDoc& document, bool is_new, const TranslationChoice& choice) {
  if (!header_) return;
  if (is_new) TakeSpeakers(document, *header_);
  redacted_->AddInserted(GetTranslatedNotes(choice));
  redacted_->KeepIn(document);
  // A crash may come before the next regular time.
  if (!redacted_->IsEmpty()) document.Get<Saving>().Finish(false);
}

}  // namespace quorvex
