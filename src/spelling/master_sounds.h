#pragma once

#include <chrono>
#include <future>
#include <thread>

#include "spelling/master_words.h"
#include "spelling/phonetic_index.h"

namespace quorvex {

/// The words of a main dictionary by how they sound. They are listed in the background, once for as
/// long as the program runs. User-interface thread only.
class MasterSounds {
 public:
  /// The first call for a dictionary begins its list.
  static MasterSounds& Of(const DictionaryNames& dictionary);
  explicit MasterSounds(const DictionaryNames& dictionary);

  /// The words by sound. Whoever asks too early waits for them, but never for long after the list
  /// was begun: then the index is empty until it's ready.
  const PhoneticIndex& Index();

 private:
  std::chrono::steady_clock::time_point patience_ends_;
  std::shared_future<PhoneticIndex> index_;
  std::jthread worker_;  ///< goes first
};

}  // namespace quorvex
