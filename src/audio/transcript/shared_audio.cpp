#include "audio/transcript/shared_audio.h"

#include <algorithm>
#include <fstream>
#include <mutex>
#include <set>

#include "audio/files/wave_head.h"
#include "core/files/paths.h"
#include "core/post.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::int64_t kBlock = SharedAudio::kBlockSize;
constexpr int kMostBlocks = 1 << 19;  // 8 GB
constexpr int kBlocksAhead = 4;

std::string ReadBytes(const fs::path& path, std::int64_t at, std::int64_t count) {
  std::ifstream file(path, std::ios::binary);
  std::string bytes(count, '\0');
  file.seekg(at);
  file.read(bytes.data(), count);
  bytes.resize(file.gcount());
  return bytes;
}

bool WriteBytes(const fs::path& path, std::int64_t at, std::string_view bytes) {
  std::ofstream(path, std::ios::app).close();
  std::fstream file(path, std::ios::binary | std::ios::in | std::ios::out);
  file.seekp(at);
  return file.write(bytes.data(), std::ssize(bytes)).flush().good();
}

}  // namespace

/// What the playing thread shares with the engine's.
struct SharedAudio::Cache : std::enable_shared_from_this<Cache> {
  fs::path path;
  SharedAudio* owner = nullptr;  ///< for the engine's thread alone

  std::mutex mutex;
  std::vector<bool> arrived;
  std::set<int> asked;
  std::int64_t end = INT64_MAX;  ///< of the host's file, once a short block has shown it

  bool Has(int block) const { return block >= 0 && block < std::ssize(arrived) && arrived[block]; }

  /// Asks the host for those of the bytes that are missing. Returns how many of them the host has;
  /// nothing until they are here.
  std::optional<std::int64_t> Fetch(std::int64_t at, std::int64_t count) {
    const std::lock_guard locked(mutex);
    count = std::clamp<std::int64_t>(std::min(end, kMostBlocks * kBlock) - at, 0, count);
    if (count == 0) return 0;
    const int last = static_cast<int>((at + count - 1) / kBlock);
    bool is_here = true;
    for (int block = static_cast<int>(at / kBlock); block <= last + kBlocksAhead; ++block) {
      if (Has(block) || block >= end / kBlock || block >= kMostBlocks) continue;
      if (block <= last) is_here = false;
      if (asked.insert(block).second) Ask(block);
    }
    return is_here ? std::optional(count) : std::nullopt;
  }

  void Ask(int block) {
    Post::Get().Send([self = shared_from_this(), block] {
      if (self->owner && self->owner->send_play) self->owner->send_play(block);
    });
  }
};

class SharedAudio::Reader final : public SoundReader {
 public:
  Reader(std::shared_ptr<Cache> cache, const WaveHead& head)
      : cache_(std::move(cache)), head_(head) {
    rate = static_cast<int>(head.format.rate);
    channels = head.format.channels;
  }

  std::optional<std::int64_t> CountFrames() override { return {}; }
  void Seek(std::int64_t frame) override { at_ = head_.start + frame * head_.format.block; }
  std::optional<Samples> Read(int frames) override {
    const auto count = cache_->Fetch(at_, std::int64_t{frames} * head_.format.block);
    if (!count) return {};
    const std::string bytes = ReadBytes(cache_->path, at_, *count);
    at_ += *count;
    return head_.format.Decode(bytes);
  }

 private:
  std::shared_ptr<Cache> cache_;
  WaveHead head_;
  std::int64_t at_ = 0;
};

SharedAudio::SharedAudio(CEngDoc& document) : document_(document) {}

SharedAudio::~SharedAudio() {
  if (cache_) cache_->owner = nullptr;
}

std::string SharedAudio::ReadAudioBlock(int block) const {
  if (block < 0) return {};
  const fs::path file = streamed_.empty() ? FindRecording(document_) : streamed_;
  return ReadWaveHead(file) ? ReadBytes(file, block * kBlock, kBlock) : std::string();
}

void SharedAudio::StreamNewAudio(const fs::path& recording) {
  std::error_code error;
  const auto size = static_cast<std::int64_t>(fs::file_size(recording, error));
  if (error || !send_audio) return;
  if (std::exchange(streamed_, recording) != recording) last_block_sent_ = 0;
  const int newest = static_cast<int>(size / kBlock) - 1;
  // Guests ask for what lies further back.
  for (int block = std::max(last_block_sent_ + 1, newest - kBlocksAhead); block <= newest;
       ++block) {
    if (const std::string bytes = ReadAudioBlock(block); !bytes.empty()) send_audio(bytes, block);
    last_block_sent_ = block;
  }
}

fs::path SharedAudio::GetCachePath() const {
  return GetUserSet().ResolveFolder("JOB") / document_.GetPath().stem().concat(" (session).wav");
}

SharedAudio::Cache& SharedAudio::GetCache() {
  if (cache_) return *cache_;
  cache_ = std::make_shared<Cache>();
  cache_->owner = this;
  cache_->path = GetCachePath();
  if (!PathExists(cache_->path)) document_.SetAudioBlocks({});
  cache_->arrived = document_.audio_blocks();
  return *cache_;
}

void SharedAudio::ForgetBlocks() {
  if (cache_) cache_->owner = nullptr;
  cache_.reset();
  document_.SetAudioBlocks({});
  std::error_code ignored;
  fs::remove(GetCachePath(), ignored);
}

bool SharedAudio::WriteAudioBlock(std::string_view bytes, int block) {
  if (block < 0 || block >= kMostBlocks || std::ssize(bytes) > kBlock) return false;
  Cache& cache = GetCache();
  const std::lock_guard locked(cache.mutex);
  const bool is_whole = std::ssize(bytes) == kBlock;
  if (cache.asked.erase(block) == 0 && !(is_whole && cache.Has(block - 1))) return false;
  const bool written = WriteBytes(cache.path, block * kBlock, bytes);
  if (!written || !is_whole) {
    cache.end = std::min(cache.end, block * kBlock + (written ? std::ssize(bytes) : 0));
    return written;
  }
  document_.SetIndexBit(block);
  if (block >= std::ssize(cache.arrived)) cache.arrived.resize(block + 1);
  cache.arrived[block] = true;
  if (block == cache.end / kBlock) cache.end = INT64_MAX;
  return true;
}

SoundOpener SharedAudio::MakeOpener() {
  // The recording may have grown, and answers may have been lost.
  const std::lock_guard locked(GetCache().mutex);
  cache_->end = INT64_MAX;
  cache_->asked.clear();
  return [cache = cache_]() -> std::optional<std::unique_ptr<SoundReader>> {
    if (!cache->Fetch(0, kBlock)) return std::nullopt;
    const auto head = ReadWaveHead(cache->path);
    if (!head || !head->format.IsPlain()) return std::unique_ptr<SoundReader>();
    return std::unique_ptr<SoundReader>(std::make_unique<Reader>(cache, *head));
  };
}

}  // namespace quorvex
