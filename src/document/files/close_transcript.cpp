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

/// False when the user wants the translation to go on.
bool EndTranslation(CEngDoc& document) {
  if (document.translation() == nullptr) return true;
  if (!document.translation()->HasStopped() &&
      ShowAlert(str::kStopTranslation, Buttons::kYesNoSafe) != Answer::kYes) {
    return false;
  }
  DetachRealtime(document);
  return true;
}

/// Counts to the end. The user only sees it when it takes long, and may keep the old numbers then.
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

/// The last save, and the name of a job that has none yet.
bool CloseJob(CEngDoc& document) {
  const DocumentHooks& hooks = DocumentRegistry::Get().hooks;
  if (hooks.stop_playback) hooks.stop_playback(document.GetPath());
  UpdateTimeEdited(document);
  Saving& saving = document.Get<Saving>();
  if (document.IsSavingDisabled()) {
    // Its files may be another program's, and keep their names.
    if (!saving.OfferCopyOfChanges()) return false;
    CloseJobDictionaries(document);
    return true;
  }
  // Whoever wants to revert a job of a few minutes needs a copy of it, too.
  if (!saving.Finish(true)) return false;
  const std::uint64_t finished = document.revision();
  CloseJobDictionaries(document);
  const TranslationSettings& settings = document.user().settings.translation;
  // Who only reads a job, or delivers it, goes on with its files under their names.
  const bool has_window = document.cursor() != nullptr;
  // A change log that still waits would not find a transcript with another name.
  if (has_window && document.Get<JobNaming>().is_asked && !saving.IsUnsaved() &&
      settings.auto_rename && settings.division_interval == 0 &&
      HasAutomaticName(document.GetPath())) {
    AskForJobName(document);
  }
  // Peers may have written on while the user was asked, and a new name changes the header.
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
