#pragma once

#include <chrono>
#include <deque>
#include <filesystem>
#include <future>
#include <string>

#include "audio/files/wave_format.h"
#include "core/files/home_folder.h"
#include "core/result.h"

namespace quorvex {

/// Adds sound behind what a WAV file holds. The file is whole after every `Write`, so a crash costs
/// only what was not handed over yet. What the disk refuses waits in memory, also while the disk is
/// away. A file that somebody deletes meanwhile comes back.
class WaveAppender {
 public:
  /// The most bytes that may wait in memory. Beyond them, silence takes the place of the sound.
  static constexpr std::int64_t kMostWaiting = 128 << 20;

  /// A recording that is there keeps its own format. Nothing is written yet.
  WaveAppender(std::filesystem::path path, const WaveFormat& format_of_new_file);
  ~WaveAppender();
  WaveAppender(const WaveAppender&) = delete;
  WaveAppender& operator=(const WaveAppender&) = delete;

  const WaveFormat& format() const { return format_; }
  /// The length of the recording, with the sound that still waits.
  std::int64_t GetMilliseconds() const { return format_.MillisecondsOf(length_); }
  std::int64_t GetWaitingMilliseconds() const { return format_.MillisecondsOf(length_ - written_); }

  void Add(std::string bytes);
  void AddSilence(std::int64_t ms);
  Result Write();
  /// Writes, and waits until the sound would outlast a power cut. More may be added afterwards.
  Result Finish();

  /// The new name of a file that stood in the way and couldn't be appended to. It is given only
  /// once.
  std::filesystem::path TakePutAside() { return std::exchange(put_aside_, {}); }

 private:
  struct Piece {
    std::string bytes;
    std::int64_t silence = 0;  ///< how many bytes of silence follow
  };

  bool Open();
  void Close();
  bool FindEnd();
  bool BringBackDeleted();
  bool MakeRoom();
  bool WriteWaiting();
  std::size_t Append(std::string_view bytes);
  bool WriteAt(std::int64_t at, std::string_view bytes);
  bool WriteSizes(int padding);
  bool FlushNowAndThen();
  Result Outcome(bool worked) const;

  std::filesystem::path path_;
  HomeFolder home_;
  std::filesystem::path put_aside_;
  WaveFormat format_;
  int file_ = -1;
  bool was_open_ = false;
  std::int64_t start_ = 0;  ///< where the sound begins in the file; 0 while there is no head
  std::int64_t written_ = 0;
  std::int64_t length_ = 0;
  std::deque<Piece> waiting_;
  std::int64_t bytes_waiting_ = 0;
  std::future<int> flush_;  ///< gives errno
  std::chrono::steady_clock::time_point next_flush_;
};

}  // namespace quorvex
