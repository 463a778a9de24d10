#include "audio/speech/session/speech_file.h"

#include <algorithm>
#include <cerrno>
#include <fstream>

#include <fcntl.h>
#include <unistd.h>

#include "audio/speech/recognizer/packing.h"
#include "core/files/files.h"
#include "core/files/paths.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kHead = "Quorvex speech\r\n";
constexpr char kUtterance = 'U';
constexpr char kCorrection = 'C';
constexpr int kRecordHeadSize = 1 + 2 * kPackedNumberSize;
constexpr std::int64_t kLongestDescription = 1 << 20;

bool ReadBytes(std::ifstream& file, std::int64_t at, std::int64_t size, std::string& bytes) {
  bytes.resize(size);
  return !file.seekg(at).read(bytes.data(), size).fail();
}

/// Writes the bytes at this place, which is behind the last whole record. What follows there is a
/// torn record, and goes. Returns errno, or 0.
int WriteAtEnd(const fs::path& path, std::int64_t at, std::string_view bytes) {
  constexpr mode_t kEverybodys = 0666;
  if (FileStepFails("write", path)) return errno;
  const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, kEverybodys);
  if (file < 0) return errno;
  int error = ftruncate(file, at) == 0 ? 0 : errno;
  while (error == 0 && !bytes.empty()) {
    const ssize_t done = pwrite(file, bytes.data(), bytes.size(), at);
    if (done < 0) error = errno;
    if (done > 0) bytes.remove_prefix(done), at += done;
  }
  return close(file) != 0 && error == 0 ? errno : error;
}

std::string BytesOfSound(const Samples& sound) {
  std::string bytes;
  bytes.reserve(sound.size() * 2);
  for (const std::uint16_t sample : sound) {
    bytes += static_cast<char>(sample);
    bytes += static_cast<char>(sample >> 8);
  }
  return bytes;
}

std::string RecordHead(char kind, const std::string& description, std::string_view sound) {
  return kind + PackNumber(std::ssize(description)) + PackNumber(std::ssize(sound)) + description;
}

class SpokenSoundReader final : public SoundReader {
 public:
  SpokenSoundReader(const fs::path& file, std::vector<SpokenSound> pieces)
      : file_(file, std::ios::binary), pieces_(std::move(pieces)) {
    rate = kSpeechRate;
    channels = 1;
  }
  bool IsOpen() const { return file_.is_open(); }

  std::optional<std::int64_t> CountFrames() override {
    std::int64_t frames = 0;
    for (const SpokenSound& piece : pieces_) frames += piece.samples;
    return frames;
  }
  void Seek(std::int64_t frame) override { piece_ = 0, frame_ = frame; }
  std::optional<Samples> Read(int frames) override {
    while (piece_ < pieces_.size() && frame_ >= pieces_[piece_].samples) {
      frame_ -= pieces_[piece_++].samples;
    }
    if (piece_ == pieces_.size()) return Samples();
    const std::int64_t count = std::min<std::int64_t>(frames, pieces_[piece_].samples - frame_);
    std::string bytes;
    if (!ReadBytes(file_, pieces_[piece_].offset + frame_ * 2, count * 2, bytes)) return Samples();
    frame_ += count;
    return WaveFormat::Plain(WaveFormat::kPcm, 16, channels, rate).Decode(bytes);
  }

 private:
  std::ifstream file_;
  const std::vector<SpokenSound> pieces_;
  std::size_t piece_ = 0;
  std::int64_t frame_ = 0;  ///< from the start of that piece
};

}  // namespace

Result SpeechFile::Load() {
  std::ifstream file(path_, std::ios::binary);
  if (!file) return FailureAt(path_, "read", errno);
  std::error_code error;
  const auto size = static_cast<std::int64_t>(fs::file_size(path_, error));
  if (size == 0) return Result::Ok();
  std::string bytes;
  if (error || !ReadBytes(file, 0, std::ssize(kHead), bytes) || bytes != kHead) {
    return Result::Failure(PathText(path_) + " is no speech file of this program.");
  }
  written_ = std::ssize(kHead);
  while (ReadBytes(file, written_, kRecordHeadSize, bytes)) {
    const char kind = bytes[0];
    const std::int64_t described = NumberAt(bytes, 1, kPackedNumberSize);
    const std::int64_t sound_size = NumberAt(bytes, 1 + kPackedNumberSize, kPackedNumberSize);
    const std::int64_t sound_at = written_ + kRecordHeadSize + described;
    if (described > kLongestDescription || sound_at + sound_size > size ||
        !ReadBytes(file, written_ + kRecordHeadSize, described, bytes) ||
        !ReadRecord(kind, bytes, {sound_at, sound_size / 2})) {
      break;
    }
    written_ = sound_at + sound_size;
  }
  return file.bad() ? FailureAt(path_, "read", errno) : Result::Ok();
}

bool SpeechFile::ReadRecord(char kind, std::string_view description, SpokenSound sound) {
  Unpacker from(description);
  if (kind == kUtterance) {
    Utterance utterance = UnpackUtterance(from);
    if (!from.failed()) text_.Add(std::move(utterance), sound);
  } else if (kind == kCorrection) {
    const DictatedRange range{from.Number(), from.Number()};
    const std::string text = from.Text();
    if (!from.failed()) text_.Correct(range, text);
  } else {
    return false;
  }
  return !from.failed();
}

/// Adds a record. Returns the place of its sound in the file.
std::int64_t SpeechFile::AddRecord(char kind, const std::string& description,
                                   std::string_view sound) {
  if (written_ == 0 && waiting_.empty()) waiting_ = kHead;
  waiting_ += RecordHead(kind, description, sound);
  const std::int64_t sound_at = written_ + std::ssize(waiting_);
  waiting_ += sound;
  modified_ = true;
  return sound_at;
}

void SpeechFile::Add(const Utterance& utterance, const Samples& sound) {
  const std::string bytes = BytesOfSound(sound);
  text_.Add(utterance, {AddRecord(kUtterance, PackUtterance(utterance), bytes), std::ssize(sound)});
}

void SpeechFile::KeepSoFar(const Utterance& utterance, const Samples& sound) {
  if (path_.empty()) return;
  if (written_ == 0 && waiting_.empty()) waiting_ = kHead;
  if (!Write()) return;  // the whole utterance will be told of that
  const std::string bytes = BytesOfSound(sound);
  has_unfinished_ = true;
  WriteAtEnd(path_, written_, RecordHead(kUtterance, PackUtterance(utterance), bytes) + bytes);
}

bool SpeechFile::Correct(DictatedRange range, const std::string& text) {
  if (!text_.Correct(range, text)) return false;
  AddRecord(kCorrection, PackNumber(range.start) + PackNumber(range.end) + PackText(text), {});
  return true;
}

Result SpeechFile::Write() {
  if ((waiting_.empty() && !has_unfinished_) || path_.empty()) return Result::Ok();
  std::error_code error;
  if (written_ == 0 && IsRegularFile(path_) && fs::file_size(path_, error) > 0) {
    fs::path aside = fs::path(path_).concat(".old");
    if (PathExists(aside)) aside = FindNameBeside(path_, "earlier");
    fs::rename(path_, aside, error);
    if (error) return FailureAt(path_, "put aside", error.value());
  }
  if (const int failure = WriteAtEnd(path_, written_, waiting_)) {
    fs::resize_file(path_, written_, error);  // gives back room, which the notes need more
    return FailureAt(path_, "written", failure);
  }
  written_ += std::ssize(waiting_);
  waiting_ = {};
  has_unfinished_ = false;
  return Result::Ok();
}

Result SpeechFile::Save() {
  if (Result written = Write(); !written) return written;
  if (std::exchange(modified_, false)) FlushFile(path_);
  return Result::Ok();
}

std::unique_ptr<SoundReader> OpenSpokenSound(const fs::path& file,
                                             std::vector<SpokenSound> pieces) {
  auto reader = std::make_unique<SpokenSoundReader>(file, std::move(pieces));
  return reader->IsOpen() ? std::move(reader) : nullptr;
}

}  // namespace quorvex
