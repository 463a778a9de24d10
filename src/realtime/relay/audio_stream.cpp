#include "realtime/relay/audio_stream.h"

#include <algorithm>
#include <fstream>
#include <string>

#include "core/files/bytes.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr auto kLookEvery = 1s;
constexpr auto kHeadEvery = 10s;
/// So long after a recorder was stopped, its file is closed.
constexpr auto kClosingTime = 500ms;
constexpr std::size_t kHeadSize = 1024;

}  // namespace

void AudioStream::Follow(const std::filesystem::path& recording, Time now) {
  if (recording.empty()) {
    if (!ended_) ended_ = next_look_ = now + kClosingTime;
    return;
  }
  ended_.reset();
  is_complete_ = false;
  if (recording == file_) return;
  file_ = recording;
  StartAgain();
}

void AudioStream::StartAgain() {
  sent_ = size_ = 0;
  next_look_ = next_head_ = {};
  is_complete_ = file_.empty();
}

void AudioStream::StreamAudio(Time now) {
  if (is_complete_ || now < next_look_) return;
  const bool is_last = ended_ && now >= *ended_;
  std::error_code error;
  size_ = std::filesystem::file_size(file_, error);
  if (error) size_ = 0;
  sent_ = std::min(sent_, size_);

  if ((is_last && sent_ == size_) || now >= next_head_) {
    if (!SendBlock(0, kHeadSize)) return;
    next_head_ = now + kHeadEvery;
    is_complete_ = is_last && sent_ == size_;
  }
  while (sent_ < size_) {
    const auto count =
        SendBlock(sent_, std::min<std::uintmax_t>(CEdSocket::kAudioBlock, size_ - sent_));
    if (!count) return;
    if (*count == 0) break;
    sent_ += *count;
  }
  if (!is_last) next_look_ = ended_.value_or(now + kLookEvery);
}

/// Sends a part of the file. Returns how much the file had there; nothing when the socket takes no
/// more for now.
std::optional<std::size_t> AudioStream::SendBlock(std::uintmax_t offset, std::size_t most) {
  constexpr std::size_t kOffsetSize = 4;
  std::string payload = NumberBytes(offset, kOffsetSize);
  payload.resize(kOffsetSize + most);
  std::ifstream file(file_, std::ios::binary);
  file.seekg(static_cast<std::streamoff>(offset));
  file.read(payload.data() + kOffsetSize, static_cast<std::streamsize>(most));
  const auto count = static_cast<std::size_t>(file.gcount());
  payload.resize(kOffsetSize + count);
  hide_(file_, offset, std::span(payload).subspan(kOffsetSize));
  if (count > 0 && !socket_.SendCommand(CEdSocket::kAudio, std::move(payload))) return {};
  return count;
}

std::uintmax_t AudioStream::CountRest() const {
  return is_complete_ ? 0 : size_ - sent_ + kHeadSize;
}

}  // namespace quorvex
