#pragma once

#include <chrono>
#include <future>
#include <thread>

#include "spelling/master_words.h"
#include "spelling/phonetic_index.h"

namespace quorvex {

/// The words of a main dictionary, found by how they sound. The index is built in the background,
/// once for as long as the program runs. User-interface thread only.
class MasterSounds {
 public:
  /// The index of a dictionary. The first call for each dictionary begins to build it.
  static MasterSounds& Of(const DictionaryNames& dictionary);
  explicit MasterSounds(const DictionaryNames& dictionary);

  /// The finished index. A caller who is too early waits for it, but no longer than ten seconds
  /// after its start; from then on it gets an empty index until the real one is ready.
  const PhoneticIndex& Index();

 private:
  std::chrono::steady_clock::time_point patience_ends_;
  std::shared_future<PhoneticIndex> index_;
  std::jthread worker_;  ///< destroyed first, since the other members must outlive the thread
};

}  // namespace quorvex
