#include "windows/jobs/file_release.h"

#include <QPointer>
#include <utility>

#include "audio/files/recording_names.h"
#include "audio/mm_thread.h"
#include "command_ids.h"
#include "core/files/file_lock.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dictionary/dix_copying.h"
#include "document/document_registry.h"
#include "document/files/job_naming.h"
#include "document/files/saving.h"
#include "document/files/saving_for_copy.h"
#include "document/job/job_dictionaries.h"
#include "string_ids/audio.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "windows/frame/failures.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/frame/services/multimedia.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool AsksToClose(const fs::path& file) {
  return ShowAlert(str::kCloseOpenFile, Buttons::kYesNo, PathText(file)) == Answer::kYes;
}

bool IsChannelOf(const fs::path& file, const fs::path& first_channel) {
  for (int channel = 1; channel < kAudioChannels; ++channel) {
    if (IsSameFile(file, ChannelFileName(first_channel, channel))) return true;
  }
  return IsSameFile(file, first_channel);
}

bool ReleaseAudio(const fs::path& file) {
  constexpr int kStopLabel = 1;
  constexpr std::chrono::milliseconds kLookEvery{5};
  CMMThread* const audio = GetMultimediaThread();
  if (audio == nullptr) return true;
  const bool is_playing = audio->IsPlaying() || audio->IsPlaybackPaused();
  if (is_playing && IsChannelOf(file, audio->GetPlayFileName())) audio->StopPlayback();
  if (!audio->IsRecording() || !IsChannelOf(file, audio->GetRecordingName())) return true;
  if (ShowAlert(str::kStopRecording, Buttons::kOwnLabels) != kStopLabel) return false;
  audio->StopRecording();
  // The last seconds of the recording are still being written.
  const std::future<void> written = audio->WhenRecordersAreDone();
  const auto progress = StartProgress(cmd::kStop, str::kWriting);
  while (written.wait_for(kLookEvery) != std::future_status::ready) {
    if (!progress->Advance(0)) return false;
  }
  return true;
}

/// The windows that use a file. For most commands that is every job of this name, in any folder.
/// For a file that is overwritten it is only the windows of this very file: the source of the copy
/// may be an open job of the same name.
std::vector<QPointer<ChildFrame>> FindWindows(const fs::path& file, FileUse use) {
  CMainFrame* const frame = GetMainFrame();
  if (frame == nullptr) return {};
  const auto name_of = [](const fs::path& path) { return ToUpperCase(PathText(path.filename())); };
  std::vector<ChildFrame*> windows =
      use == FileUse::kReplace ? frame->windows().FindByPath(file) : frame->windows().all();
  std::erase_if(windows, [&](ChildFrame* window) {
    return window->isHidden() ||
           (use != FileUse::kReplace && name_of(window->path()) != name_of(file));
  });
  return {windows.begin(), windows.end()};
}

bool CloseWindows(const fs::path& file, FileUse use) {
  for (const QPointer<ChildFrame>& window : FindWindows(file, use)) {
    if (!window) continue;
    if (!AsksToClose(window->path())) return false;
    if (window && !CloseUnderItsName(*window)) return false;
  }
  return true;
}

/// Whether a translation, a session or another program still has the file open and would go on
/// writing it.
bool IsStillHeld(const fs::path& file) {
  DocumentRegistry& open = DocumentRegistry::Get();
  return open.transcripts.FindOpen(file) || open.notes.FindOpen(file) ||
         open.dictionaries.FindOpen(file) || FileLock::TryLock(file).IsBusy();
}

/// Whether the file is as new as its open transcript. If saving has failed, the user has been told.
bool HoldsAllOf(const fs::path& file) {
  const auto open = DocumentRegistry::Get().transcripts.FindOpen(file);
  return !open || open->IsSavingDisabled() || !open->Get<Saving>().IsUnsaved();
}

}  // namespace

bool CloseUnderItsName(ChildFrame& window) {
  const fs::path path = window.path();
  const auto may_ask = [&path](bool on) {
    const auto open = DocumentRegistry::Get().transcripts.FindOpen(path);
    if (open) open->Get<JobNaming>().is_asked = on;
  };
  may_ask(false);
  const bool is_closed = window.CloseWindow();
  may_ask(true);
  return is_closed;
}

FileRelease::~FileRelease() {
  RunOrTell("Opening the dictionaries again", [this] { OpenAgain(); });
}

void FileRelease::OpenAgain() {
  auto* const main = FindService<MainDictionary>();
  if (main && std::exchange(closed_main_dictionary_, false)) main->OpenMainDictionary();
  for (const std::weak_ptr<CEngDoc>& kept : std::exchange(without_dictionaries_, {})) {
    if (const std::shared_ptr<CEngDoc> document = kept.lock()) ReopenJobDictionaries(*document);
  }
}

bool FileRelease::ReleaseOpenFile(const fs::path& file, FileUse use) {
  // A file that is only read may stay open. It is saved first, so that the command reads its
  // present state.
  if (!ReleaseAudio(file) || (!CloseWindows(file, use) && use != FileUse::kRead)) return false;
  if (KindOfFile(file) == DocumentKind::kDictionary && !ReleaseDictionary(file, use)) return false;
  if (use != FileUse::kReplace && KindOfFile(file) == DocumentKind::kTranscript) {
    SaveTranscriptForCopy(file);
  }
  if (use == FileUse::kRead) return HoldsAllOf(file);
  if (!IsStillHeld(file)) return true;
  ShowAlert(str::kFileIsInUse, Buttons::kOk, PathText(file));
  return false;
}

bool FileRelease::ReleaseDictionary(const fs::path& file, FileUse use) {
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  if (!dictionaries.FindOpen(file)) return SaveForCopy(file, dictionaries);
  if (use == FileUse::kRead) return SaveForCopy(file, dictionaries);
  const CMainFrame* const frame = GetMainFrame();
  if (frame && frame->IsTranslating() && !AsksToClose(file)) return false;
  auto* const main = FindService<MainDictionary>();
  if (main && main->document() && main->document() == dictionaries.FindOpen(file).get()) {
    main->CloseForReplacement();
    closed_main_dictionary_ = true;
  }
  if (dictionaries.FindOpen(file)) CloseOpenJobDictionaries();
  // If others still use the dictionary, closing the window hasn't written it. Its journal stays
  // behind when the file is copied or moved, or would be applied to another dictionary, so the file
  // is saved now.
  return dictionaries.FindOpen(file) || SaveForCopy(file, dictionaries);
}

void FileRelease::CloseOpenJobDictionaries() {
  // A copy of the list: saving shows progress, during which transcripts may be opened or closed.
  const auto transcripts = DocumentRegistry::Get().transcripts.all();
  without_dictionaries_.assign(transcripts.begin(), transcripts.end());
  for (const auto& document : transcripts) CloseJobDictionaries(*document);
}

}  // namespace quorvex
