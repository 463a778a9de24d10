#include "document/files/close_transcript.h"

#include <chrono>
#include <filesystem>
#include <memory>

#include "core/prompts.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/files/close_renaming.h"
#include "document/files/job_naming.h"
#include "document/files/saving.h"
#include "document/job/edit_time.h"
#include "document/job/job_dictionaries.h"
#include "document/job/pending_globals.h"
#include "document/job/statistics.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

void SaveSpeech(const CEngDoc& document) {
  const auto& save = DocumentRegistry::Get().hooks.save_speech;
  if (!save || !HasVoiceData(document)) return;
  save(GetUserSet().ResolveFolder("VOICE") / (document.GetPath().stem().native() + ".dra"));
}

/// Ends the translation, after asking the user if it is still running. False when he wants it to go
/// on.
bool EndTranslation(CEngDoc& document) {
  if (document.translation() == nullptr) return true;
  if (!document.translation()->HasStopped() &&
      ShowAlert(str::kStopTranslation, Buttons::kYesNoSafe) != Answer::kYes) {
    return false;
  }
  DetachRealtime(document);
  return true;
}

/// Finishes counting the statistics. A progress window only appears when it takes long. If the user
/// cancels there, the earlier numbers stay.
void FinishStatistics(CEngDoc& document) {
  const auto begin = Clock::Get().Steady();
  std::unique_ptr<Progress> progress;
  while (IsCountingStatistics(document)) {
    if (!progress && Clock::Get().Steady() - begin > std::chrono::seconds(1)) {
      progress = StartProgress(str::kUpdatingJobStatistics, str::kProcessing);
      progress->SetRange(0, GetInfoLines(document));
    }
    if (progress && !progress->Advance(GetStatisticsLine(document))) return;
    UpdateStatisticsStep(document, false);
  }
}

/// Saves for the last time, and asks for a name if the job still has an automatic one.
bool CloseJob(CEngDoc& document) {
  const DocumentHooks& hooks = DocumentRegistry::Get().hooks;
  if (hooks.stop_playback) hooks.stop_playback(document.GetPath());
  UpdateTimeEdited(document);
  Saving& saving = document.Get<Saving>();
  if (document.IsSavingDisabled()) {
    // The job's files may belong to another program, so they aren't renamed.
    if (!saving.OfferCopyOfChanges()) return false;
    CloseJobDictionaries(document);
    return true;
  }
  // Even a job that was open for a few minutes gets a backup copy, so that the user can go back to
  // it.
  if (!saving.Finish(true)) return false;
  const std::uint64_t finished = document.revision();
  CloseJobDictionaries(document);
  const TranslationSettings& settings = document.user().settings.translation;
  // The job is only renamed after the user has had it in a window. Code that reads or delivers it
  // goes on using its files by their names.
  const bool has_window = document.cursor() != nullptr;
  // It isn't renamed while its changes are only in the change log, which would not be found under
  // the new name.
  if (has_window && document.Get<JobNaming>().is_asked && !saving.IsUnsaved() &&
      settings.auto_rename && settings.division_interval == 0 &&
      HasAutomaticName(document.GetPath())) {
    AskForJobName(document);
  }
  // While the user was asked, peers may have made more changes; a new name changes the header, too.
  return document.revision() == finished || saving.Finish(false);
}

}  // namespace

void DetachRealtime(CEngDoc& document) {
  if (document.translation() == nullptr) return;
  document.translation()->Finish();
  document.SetTranslation(nullptr);
  CountTranslation(document);
  const auto& ended = DocumentRegistry::Get().hooks.translation_ended;
  if (ended) ended();
  SaveSpeech(document);
}

bool OnCloseDocument(CEngDoc& document) {
  if (HasGlobalTask(document)) {
    WaitForGlobalTask(document);
    return false;
  }
  if (!EndTranslation(document)) return false;
  FinishStatistics(document);
  if (!CloseJob(document)) return false;
  SaveSpeech(document);
  const auto& closed = DocumentRegistry::Get().hooks.transcript_closed;
  if (closed) closed();
  return true;
}

}  // namespace quorvex
