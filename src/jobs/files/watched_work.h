#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

#include "core/files/watched_copy.h"
#include "core/prompts.h"
#include "core/result.h"

namespace quorvex {

/// Long work on files under one progress window. Each step runs on a thread of its own while the
/// caller's thread keeps the window alive, so strokes are translated however slow the disk is.
/// Questions are asked between the steps.
class WatchedWork {
 public:
  /// Without a number of bytes the window only shows that something goes on.
  WatchedWork(int caption_id, int text_id, std::uint64_t bytes);

  /// The step must leave documents, settings and prompts alone.
  using Step = std::function<Result(const ByteWatch& watch)>;
  Result Run(std::string_view name, const Step& step);

  /// Counts bytes as done that no step will tell of.
  void Pass(std::uint64_t bytes) { done_ += bytes; }
  bool IsCancelled() const { return cancelled_; }

 private:
  void Show(std::string_view name);

  std::unique_ptr<Progress> progress_;
  std::atomic<std::uint64_t> done_ = 0;
  std::atomic<bool> cancelled_ = false;
};

}  // namespace quorvex
