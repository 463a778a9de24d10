#include "jobs/files/watched_work.h"

#include <chrono>
#include <future>

namespace quorvex {
namespace {

constexpr std::chrono::milliseconds kLookEvery{5};
constexpr std::uint64_t kKilobyte = 1024;

}  // namespace

WatchedWork::WatchedWork(int caption_id, int text_id, std::uint64_t bytes)
    : progress_(StartProgress(caption_id, text_id)) {
  progress_->SetRange(0, static_cast<std::int64_t>(bytes / kKilobyte));
}

void WatchedWork::Show(std::string_view name) {
  if (!progress_->Advance(static_cast<std::int64_t>(done_ / kKilobyte), name)) cancelled_ = true;
}

Result WatchedWork::Run(std::string_view name, const Step& step) {
  Show(name);
  if (cancelled_) return GivenUp();
  const ByteWatch watch = [this](std::size_t bytes) {
    done_ += bytes;
    return !cancelled_;
  };
  std::future<Result> outcome = std::async(std::launch::async, [&] { return step(watch); });
  while (outcome.wait_for(kLookEvery) != std::future_status::ready) Show(name);
  return outcome.get();
}

}  // namespace quorvex
