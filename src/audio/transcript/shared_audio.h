#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "audio/playback/mci_player.h"

namespace quorvex {

class CEngDoc;

/// The recording of a shared transcript, which travels as blocks of its file, head included. It is
/// `document.Get<SharedAudio>()`, and used on the engine's thread.
class SharedAudio {
 public:
  static constexpr int kBlockSize = 16384;

  explicit SharedAudio(CEngDoc& document);
  ~SharedAudio();

  // Set by the session while it is open.
  std::function<void(int block)> send_play;                           ///< asks the host
  std::function<void(std::string_view bytes, int block)> send_audio;  ///< to all guests

  // The host --------------------------------------------------------------------------------------

  /// A block of the recording, for a guest who asks. It is short at the end of the recording, and
  /// empty behind it.
  std::string ReadAudioBlock(int block) const;
  /// Sends the blocks that have become whole since the last call.
  void StreamNewAudio(const std::filesystem::path& recording);

  // A guest ---------------------------------------------------------------------------------------

  /// Drops the blocks that have been kept: they may be of another recording than that of the
  /// session which begins.
  void ForgetBlocks();
  /// Keeps a block that was asked for, or that follows one which is here; others are refused.
  bool WriteAudioBlock(std::string_view bytes, int block);
  /// Opens the recording for a player, which asks for the blocks that it lacks and waits for them.
  SoundOpener MakeOpener();
  /// The file that keeps the blocks, apart from any recording of the guest's own.
  std::filesystem::path GetCachePath() const;

 private:
  struct Cache;
  class Reader;

  Cache& GetCache();

  CEngDoc& document_;
  std::shared_ptr<Cache> cache_;
  std::filesystem::path streamed_;
  int last_block_sent_ = 0;
};

}  // namespace quorvex
