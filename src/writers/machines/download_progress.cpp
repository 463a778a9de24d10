#include "writers/machines/download_progress.h"

#include <atomic>

#include "command_ids.h"
#include "core/post.h"
#include "core/prompts.h"
#include "string_ids/core.h"

namespace quorvex {

struct DownloadProgress::Window {
  std::atomic<std::int64_t> position = 0;
  std::atomic<std::int64_t> total = 0;
  std::atomic<bool> is_cancelled = false;
  std::atomic<bool> has_ended = false;
  std::atomic<bool> is_update_due = false;
  std::shared_ptr<Progress> shown;  ///< on the engine's thread

  void Update() {
    if (has_ended) return;
    if (!shown) shown = StartProgress(cmd::kReadNotes, str::kReading);
    // The window runs the event loop, in which the download's end may arrive.
    const auto progress = shown;
    progress->SetRange(0, total);
    if (!progress->Advance(position)) is_cancelled = true;
    is_update_due = false;
  }
};

DownloadProgress::DownloadProgress() : window_(std::make_shared<Window>()) { KeepAlive(); }

DownloadProgress::~DownloadProgress() {
  window_->has_ended = true;
  Post::Get().Send([window = window_] { window->shown = nullptr; });
}

void DownloadProgress::Show(std::int64_t position, std::int64_t total) {
  window_->position = position;
  window_->total = total;
  KeepAlive();
}

void DownloadProgress::KeepAlive() {
  if (window_->is_update_due.exchange(true)) return;
  Post::Get().Send([window = window_] { window->Update(); });
}

bool DownloadProgress::IsCancelled() const { return window_->is_cancelled; }

}  // namespace quorvex
