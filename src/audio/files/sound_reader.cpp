#include "audio/files/sound_reader.h"

#include <algorithm>
#include <fstream>

#include <sndfile.h>

#include "audio/files/wave_head.h"
#include "core/files/paths.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Reads what we record ourselves. The sound library would believe the sizes in the head, and stop
/// at 4 GB.
class PlainReader final : public SoundReader {
 public:
  PlainReader(const fs::path& path, const WaveHead& head)
      : path_(path), file_(path, std::ios::binary), head_(head) {
    rate = static_cast<int>(head.format.rate);
    channels = head.format.channels;
  }

  std::optional<std::int64_t> CountFrames() override { return head_.length / head_.format.block; }
  void Seek(std::int64_t frame) override { at_ = frame * head_.format.block; }

  std::optional<Samples> Read(int frames) override {
    const std::int64_t wanted = std::int64_t{frames} * head_.format.block;
    if (at_ + wanted > head_.length) head_.length = ReadWaveHead(path_).value_or(head_).length;
    std::string bytes(std::clamp<std::int64_t>(head_.length - at_, 0, wanted), '\0');
    file_.seekg(head_.start + at_);
    file_.read(bytes.data(), std::ssize(bytes));
    bytes.resize(file_.gcount());
    at_ += std::ssize(bytes);
    return head_.format.Decode(bytes);
  }

 private:
  fs::path path_;
  std::ifstream file_;
  WaveHead head_;
  std::int64_t at_ = 0;
};

bool IsMp3(const fs::path& file) { return MatchesPattern(PathText(file.filename()), "*.mp3"); }

class CodecReader final : public SoundReader {
 public:
  explicit CodecReader(const fs::path& path) : file_(sf_open(path.c_str(), SFM_READ, &info_)) {
    if (file_ == nullptr) return;
    // To scale, the library reads the whole file first; MP3 needs no scaling.
    if (!IsMp3(path)) sf_command(file_, SFC_SET_SCALE_FLOAT_INT_READ, nullptr, SF_TRUE);
    rate = info_.samplerate;
    channels = info_.channels;
  }
  ~CodecReader() override {
    if (file_ != nullptr) sf_close(file_);
  }

  std::optional<std::int64_t> CountFrames() override { return info_.frames; }

  /// Goes to this frame. Sound that can't be entered anywhere, such as GSM, is decoded up to there.
  void Seek(std::int64_t frame) override {
    if (info_.seekable && sf_seek(file_, frame, SEEK_SET) >= 0) return;
    for (; frame > 0; frame -= rate) {
      if (Read(static_cast<int>(std::min<std::int64_t>(frame, rate)))->empty()) return;
    }
  }

  std::optional<Samples> Read(int frames) override {
    Samples samples(static_cast<std::size_t>(frames) * channels);
    const sf_count_t count = sf_readf_short(file_, samples.data(), frames);
    samples.resize(std::max<sf_count_t>(count, 0) * channels);
    return samples;
  }

 private:
  SF_INFO info_{};
  SNDFILE* file_;
};

}  // namespace

std::unique_ptr<SoundReader> OpenSound(const fs::path& file) {
  const auto head = ReadWaveHead(file);
  if (!head && !IsMp3(file)) return nullptr;
  if (head && head->format.IsPlain()) return std::make_unique<PlainReader>(file, *head);
  auto reader = std::make_unique<CodecReader>(file);
  if (!WaveFormat::Plain(WaveFormat::kPcm, 16, reader->channels, reader->rate).IsPlain()) return {};
  return reader;
}

}  // namespace quorvex
