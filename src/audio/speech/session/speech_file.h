#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "audio/files/sound_reader.h"
#include "audio/speech/session/dictated_text.h"
#include "core/result.h"

namespace quorvex {

/// The ".dra" file of a transcript: the sound of its dictation, the words and their other readings.
///
/// Behind a head stand records that are only ever added: a kind ('U' utterance, 'C' correction),
/// the sizes of a description and of the sound, and these two. A crash costs the last seconds of
/// the utterance that was being said. What the disk refuses waits in memory.
class SpeechFile {
 public:
  /// An empty session. Nothing is written yet; a file that is there then is kept as ".dra.old".
  explicit SpeechFile(std::filesystem::path path = {}) : path_(std::move(path)) {}

  /// Goes on with what the file holds.
  Result Load();
  const std::filesystem::path& path() const { return path_; }
  void OnRenamed(std::filesystem::path path) { path_ = std::move(path); }
  const DictatedText& text() const { return text_; }

  void Add(const Utterance& utterance, const Samples& sound);
  /// Writes an utterance that still goes on. What is written next takes its place.
  void KeepSoFar(const Utterance& utterance, const Samples& sound);
  /// See DictatedText.
  bool Correct(DictatedRange range, const std::string& text);
  Result Write();
  /// Writes, and waits until it would outlast a power cut.
  Result Save();
  /// Whether something was added since the last Save.
  bool IsModified() const { return modified_; }

 private:
  std::int64_t AddRecord(char kind, const std::string& description, std::string_view sound);
  bool ReadRecord(char kind, std::string_view description, SpokenSound sound);

  std::filesystem::path path_;
  DictatedText text_;
  std::int64_t written_ = 0;  ///< bytes of whole records in the file, with the head
  std::string waiting_;
  bool has_unfinished_ = false;  ///< behind these stands an utterance that goes on
  bool modified_ = false;
};

/// The sound of these pieces of a speech file, one after the other.
std::unique_ptr<SoundReader> OpenSpokenSound(const std::filesystem::path& file,
                                             std::vector<SpokenSound> pieces);

}  // namespace quorvex
