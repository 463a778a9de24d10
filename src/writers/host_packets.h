#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "writers/writer.h"

namespace quorvex {

/// Stands in the layout of a stroke's record when the sender has kept strokes before it to itself.
/// A station doesn't use the sender's layout otherwise, so older ones take the stroke as any other.
inline constexpr LayoutId kBehindHeldBack = 0x80;

/// A dictionary entry on its way between two stations.
struct HostEntry {
  int kind = 0;      ///< where the sender stored it
  std::string keys;  ///< a run of strokes
  std::string text;
};

/// The payload of an entry; nothing when keys or text are longer than 127 bytes.
std::optional<std::string> PackHostEntry(const HostEntry& entry);
std::optional<HostEntry> UnpackHostEntry(std::string_view payload);

/// Whether an entry from another station may be used here: it may write text, but run no command,
/// type no keys, and reach for no file.
bool IsHarmlessEntryText(std::string_view text);

/// Audio that another station records, in a file of its own beside the transcript.
class HostAudio {
 public:
  /// `transcript` names the file; an existing recording is never touched.
  explicit HostAudio(std::filesystem::path transcript) : transcript_(std::move(transcript)) {}

  /// Writes a block at its place. False when it was refused or could not be written.
  bool Write(std::uint32_t offset, std::string_view bytes);
  /// Empty until audio has come.
  const std::filesystem::path& path() const { return path_; }

 private:
  std::filesystem::path transcript_;
  std::filesystem::path path_;
};

/// What a translation session does with the messages of another station.
class HostPacketTarget {
 public:
  virtual ~HostPacketTarget() = default;
  /// Null when the session has no writer.
  virtual CWriter* StrokeWriter() = 0;
  /// The entry goes into the session's own dictionary and nowhere else.
  virtual void DefineSessionEntry(const HostEntry& entry) = 0;
  /// Null when the session records audio itself.
  virtual HostAudio* AudioFile() = 0;
};

/// Carries out a message of another station. What is cut short, unknown or not allowed is dropped.
void HandleHostPacket(int command, std::string_view payload, HostPacketTarget& target);
/// Lets a writer take the strokes of another station, and nothing else, where no translation
/// session listens to it.
void TakeHostStrokes(CWriter& writer);

}  // namespace quorvex
