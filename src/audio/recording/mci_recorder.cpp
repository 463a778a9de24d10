#include "audio/recording/mci_recorder.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/log.h"
#include "string_ids/audio.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr auto kFirstWatch = 300ms;
constexpr auto kWatch = 2s;
constexpr auto kRetry = 500ms;
constexpr auto kLongestSilence = 5s;
/// A lag beyond this is sound that never came; a smaller one is the drift of two clocks.
constexpr std::int64_t kDropoutMs = 100;

}  // namespace

CMCIRecorder::CMCIRecorder(int channel, const std::filesystem::path& file, const WaveFormat& format,
                           std::string device, SoundSystem& sound, AudioReports& reports)
    : channel_(channel),
      device_(std::move(device)),
      sound_(sound),
      reports_(reports),
      file_(file, format) {}

bool CMCIRecorder::StartCapture(std::shared_ptr<Timeline> timeline) {
  timeline_ = std::move(timeline);
  return OpenInput(Timeline::Now());
}

bool CMCIRecorder::OpenInput(Timeline::Moment now) {
  next_try_ = now + kRetry;
  input_ = sound_.OpenInput(device_, file_.format(), [this](std::string_view bytes) {
    OnInputBufferDone(bytes, Timeline::Now());
  });
  if (!input_) return false;
  // Keep to this microphone: the default one may be another later.
  if (device_.empty()) device_ = input_->GetDeviceName();
  last_heard_ = now;
  is_placed_ = false;
  return true;
}

void CMCIRecorder::OnInputBufferDone(std::string_view bytes, Timeline::Moment arrival) {
  const std::lock_guard locked(mutex_);
  fragments_.push_back({std::string(bytes), arrival});
}

void CMCIRecorder::Step(Timeline::Moment now) {
  const std::string heard = TakeFragments();
  if (timeline_ && now < timeline_->end()) WatchInput(now);
  if (timeline_ || !write_trouble_.empty()) NoteWriting(file_.Write());
  Report(MeasureInput(file_.format().Decode(heard), file_.format().channels));
}

void CMCIRecorder::WatchInput(Timeline::Moment now) {
  if (input_ && input_->IsLost()) {
    input_.reset();
    TakeFragments();
    KeepInStep();
  }
  if (!input_ || now - last_heard_ > kLongestSilence) NoteHearing(false);
  if (input_) return;
  file_.AddSilence(timeline_->At(now) - file_.GetMilliseconds());
  if (now >= next_try_) OpenInput(now);
}

std::string CMCIRecorder::TakeFragments() {
  std::unique_lock locked(mutex_);
  const std::vector<Fragment> fragments = std::exchange(fragments_, {});
  locked.unlock();
  std::string heard;
  for (const Fragment& fragment : fragments) {
    if (!timeline_ || fragment.arrival > timeline_->end()) break;
    Take(fragment);
    heard += fragment.bytes;
  }
  return heard;
}

void CMCIRecorder::Take(const Fragment& fragment) {
  last_heard_ = fragment.arrival;
  NoteHearing(true);
  if (is_placed_) {
    file_.Add(fragment.bytes);
  } else {
    unplaced_ += fragment.bytes;
  }
  const std::int64_t lag = timeline_->At(fragment.arrival) - file_.GetMilliseconds() -
                           file_.format().MillisecondsOf(std::ssize(unplaced_));
  if (!watch_) watch_ = Watch{fragment.arrival, lag};
  watch_->least_lag = std::min(watch_->least_lag, lag);
  if (fragment.arrival - watch_->begin >= (is_placed_ ? kWatch : kFirstWatch)) KeepInStep();
}

/// Makes up for the lag of a channel, by silence or by moving the timeline. No sound is cut out.
void CMCIRecorder::KeepInStep() {
  if (!watch_) return;
  const std::int64_t lag = std::exchange(watch_, std::nullopt)->least_lag;
  if (lag > (is_placed_ ? kDropoutMs : 0)) {
    file_.AddSilence(lag);
  } else if (channel_ == 0) {
    timeline_->Shift(-lag);
  }
  file_.Add(std::exchange(unplaced_, {}));
  is_placed_ = true;
}

void CMCIRecorder::StopCapture() {
  if (!timeline_) return;
  input_.reset();
  TakeFragments();
  // A watch that was cut short may have seen nothing but delays.
  if (!is_placed_) KeepInStep();
  watch_.reset();
  timeline_.reset();
  NoteWriting(file_.Finish());
  Report({});
}

void CMCIRecorder::StopRecording() {
  StopCapture();
  if (const Result result = file_.Finish(); !result && file_.GetWaitingMilliseconds() > 0) {
    const std::int64_t seconds = (file_.GetWaitingMilliseconds() + 999) / 1000;
    WriteLog("Audio: " + std::to_string(seconds) + " seconds could not be written.");
    reports_.Tell(str::kAudioLost,
                  result.reason() + "\n\nSeconds missing at its end: " + std::to_string(seconds));
  }
  reports_.SetChannel(channel_, {}, {});
}

void CMCIRecorder::NoteHearing(bool hears) {
  if (std::exchange(hears_, hears) == hears) return;
  const std::string number = std::to_string(channel_ + 1);
  WriteLog("Audio " + number + (hears ? ": the microphone is back." : ": no microphone."));
  if (!hears) reports_.Tell(str::kMicrophoneLost, number);
}

void CMCIRecorder::NoteWriting(const Result& result) {
  if (const auto other = file_.TakePutAside(); !other.empty()) {
    reports_.Tell(str::kRecordingPutAside, PathText(other));
  }
  const bool worked_before = std::exchange(write_trouble_, result.reason()).empty();
  if (worked_before == static_cast<bool>(result)) return;
  WriteLog("Audio " + std::to_string(channel_ + 1) + ": " +
           (result ? "written again." : result.reason()));
  if (!result) reports_.Tell(str::kAudioNotWritten, result.reason());
}

void CMCIRecorder::Report(InputMeter meter) {
  reports_.SetChannel(channel_, std::move(meter), hears_ ? write_trouble_ : "no microphone");
}

}  // namespace quorvex
