#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

/// A person who speaks, in the user's speaker list and in transcripts. Only transcripts know
/// earlier names.
struct SpeakerEntry {
  std::string master;   ///< the name first registered, for example by a dictionary command
  std::string current;  ///< the name that the transcript shows
  std::uint32_t color = 0;
  std::string hotkey;
  std::int32_t group = 0;
  std::int32_t x = 0;
  std::int32_t y = 0;
  /// Further names that dictionaries have for whoever has his place, each followed by "}". See
  /// `document/model/speakers.h`.
  std::string earlier = {};
  /// The same for himself: who takes his place later doesn't get them.
  std::string own = {};
  /// What the transcript has shown for him before he was renamed from a place on: each name with
  /// the last stroke for which it holds, both followed by "}". See `document/model/name_places.h`.
  std::string past = {};
  /// The same while notes are translated again, for names that hold further on: each stroke with
  /// the name that follows it.
  std::string later = {};

  /// The stored form: current name, master name, group, colour, hot key, x and y between commas. A
  /// comma inside a name stands as the byte 0xB2. Missing fields keep their initial values.
  static SpeakerEntry FromText(std::string_view text);
  std::string ToText() const;

  bool operator==(const SpeakerEntry&) const = default;
};

}  // namespace quorvex
